/*
 * Answers the profile calls of programs from files that handles stand for. Standard handles get
 * their file in find() at first use, others in PrfOpenProfile, and names of one file lead to one
 * shared object. Queries run through valueOf() and textOf(), changes through write(), both inside
 * attempt(), which holds the process-wide lock and turns exceptions into window errors. The lock
 * isn't recursive, so work given to attempt() must not call it again, and find() and openFile()
 * must run under it.
 */
#include "platform/services/profiles.h"
#include "platform/graphics/errors.h"
#include "platform/kernel/characters.h"
#include "platform/kernel/modules.h"
#include "platform/kernel/textbuffer.h"
#include "platform/services/profilefile.h"
#include <algorithm>
#include <errno.h>
#include <filesystem>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <pwd.h>
#include <system_error>
#include <unistd.h>

namespace {

struct Profiles
{
    // Also guards the ProfileFile objects behind the maps, since attempt() holds it while they are
    // read and changed.
    std::mutex lock;
    // By canonical path. The pointers are weak, so an object ends with the last handle that owns
    // it; the expired entry stays until that path is opened again.
    std::map<std::string, std::weak_ptr<ProfileFile>> files;
    // Owns the files. Several handles may share one, and closing one leaves the others working.
    std::map<ProfileHandle, std::shared_ptr<ProfileFile>> open;
    // Goes up before each use, so the first handle is 1. That leaves 0 to mean failure and
    // negative numbers to the standard profiles.
    ProfileHandle latest = 0;
};

}

static Profiles& profiles()
{
    // Never destroyed, so destructors that run at exit can still use profiles.
    static Profiles& only = *new Profiles;
    return only;
}

// ---- Files

// A program with more rights than its user has keeps its settings with those who lent them.
static std::filesystem::path settingsFolder()
{
    const auto variable = [](const char* name) -> std::filesystem::path {
        const char* value = secure_getenv(name);
        return value ? value : "";
    };
    // The environment is the user's, so it has no say here: the folder follows from the effective
    // user id alone.
    if (hasMoreRightsThanUser()) {
        const passwd* account = getpwuid(geteuid());
        return std::filesystem::path(account ? account->pw_dir : "/") / ".config/orvik";
    }
    if (const auto folder = variable("ORVIK_PROFILES"); !folder.empty())
        return folder;
    const auto folder = variable("XDG_CONFIG_HOME");
    // With HOME=/home/a and no XDG_CONFIG_HOME this is /home/a/.config/orvik. ORVIK_PROFILES,
    // above, is taken as it is, with no folder added.
    return (folder.empty() ? variable("HOME") / ".config" : folder) / "orvik";
}

static std::string pathOf(ProfileHandle standard)
{
    return settingsFolder() / (standard == PROFILE_USER ? "user.profile" : "system.profile");
}

// Under the lock. Two names of one file give one object.
static std::shared_ptr<ProfileFile> openFile(const std::string& path)
{
    // Has to come first, as canonical() throws for a path that does not exist. The object for it
    // is a passing one, because the shared one is found by the canonical path.
    ProfileFile(path).makeIfMissing();
    const std::string realPath = std::filesystem::canonical(path);
    // A reference, so that the assignment below fills the map's own entry. A new entry and an
    // expired one both give null from lock().
    std::weak_ptr<ProfileFile>& known = profiles().files[realPath];
    std::shared_ptr<ProfileFile> file = known.lock();
    if (!file)
        known = file = std::make_shared<ProfileFile>(realPath);
    return file;
}

// One bad file or folder would keep all programs of the user from starting. So where no file can be
// made there are just no settings, and what is no profile goes out of the way.
static std::shared_ptr<ProfileFile> openStandard(ProfileHandle profile)
{
    const std::string path = pathOf(profile);
    try {
        std::shared_ptr<ProfileFile> file = openFile(path);
        file->setAsideOtherText();
        return file;
    } catch (const std::system_error&) {
        // A file that is there but can't be used is still an error. Only a missing one gets the
        // substitute, which stays out of the files map, as it has no canonical path.
        if (std::filesystem::exists(path))
            throw;
        const auto file = std::make_shared<ProfileFile>(path);
        file->wasNeverMade = true;
        return file;
    }
}

static bool isStandard(ProfileHandle profile)
{
    return profile == PROFILE_USER || profile == PROFILE_SYSTEM;
}

// A standard profile is opened here at its first use and, once closed, at the next one. If opening
// throws, the entry stays null and the next call tries again. Another handle without a file ends
// as WINERR_NOT_FOUND.
static ProfileFile& find(ProfileHandle profile)
{
    std::shared_ptr<ProfileFile>& file = profiles().open[profile];
    if (!file && isStandard(profile))
        file = openStandard(profile);
    if (!file)
        throw std::system_error(std::make_error_code(std::errc::no_such_file_or_directory));
    return *file;
}

static WindowError errorOf(const std::error_code& error)
{
    switch (error.value()) {
    case ENOENT:
    case ENOTDIR:
        return WINERR_NOT_FOUND;
    // The "bad message" that reading throws for a text that is no profile.
    case EBADMSG:
    case EINVAL:
    case EISDIR:
        return WINERR_NO_PROFILE;
    case EMFILE:
    case ENFILE:
        return WINERR_SYSTEM_LIMIT;
    case EWOULDBLOCK:
        return WINERR_FILE_LOCKED;
    case ENOSPC:
    case EDQUOT:
        return WINERR_DISK_FULL;
    case EACCES:
    case EPERM:
    case EROFS:
        return WINERR_FILE_DENIED;
    default:
        return WINERR_FILE_FAILED;
    }
}

// Works on the profiles; answers false when the files don't allow it.
template <class Work>
static bool attempt(const Work& work)
{
    std::lock_guard guard(profiles().lock);
    try {
        work();
        return true;
    } catch (const std::filesystem::filesystem_error& error) {
        // Must be caught before system_error, its base class, or the path that goes into the
        // message would be lost.
        return failAtFile(errorOf(error.code()), processText(error.path1()).c_str());
    } catch (const std::system_error& error) {
        return fail(errorOf(error.code()));
    }
}

ProfileHandle PrfOpenProfile(AnchorBlock, const char* fileName)
{
    char path[4096];
    if (!fileName)
        return fail(WINERR_INVALID_PARAMETER);
    if (hostPathAsGiven(fileName, path, sizeof path) != NO_ERROR)
        return failAtFile(WINERR_NOT_FOUND, fileName);
    ProfileHandle opened = 0;
    attempt([&] {
        const std::shared_ptr<ProfileFile> file = openFile(std::filesystem::absolute(path));
        // Throws for a text that is no profile before a number is given out, so opened stays 0.
        file->read();
        opened = ++profiles().latest;
        profiles().open[opened] = file;
    });
    return opened;
}

bool PrfCloseProfile(ProfileHandle profile)
{
    std::lock_guard guard(profiles().lock);
    // erase() answers 1 for a known handle, and then fail() isn't called.
    return profiles().open.erase(profile) || fail(WINERR_INVALID_PARAMETER);
}

bool PrfQueryProfile(AnchorBlock, ProfileNames* names)
{
    if (!names)
        return fail(WINERR_INVALID_PARAMETER);
    const std::string user = processText(pathOf(PROFILE_USER));
    const std::string system = processText(pathOf(PROFILE_SYSTEM));
    // A single 0 or null among the four is enough, and then both lengths are overwritten and
    // nothing is copied.
    const bool asksLengths =
        !names->userLength || !names->user || !names->systemLength || !names->system;
    if (asksLengths) {
        names->userLength = static_cast<uint32_t>(user.size() + 1);
        names->systemLength = static_cast<uint32_t>(system.size() + 1);
        return true;
    }
    copyText(user, names->user, names->userLength);
    copyText(system, names->system, names->systemLength);
    return true;
}

// ---- Reading

static std::string listOf(const std::vector<std::string>& names)
{
    // "a" and "bc" become a, NUL, b, c, NUL, NUL: 6 bytes.
    std::string list;
    for (const std::string& name : names)
        list += name + '\0';
    return list.empty() ? list : list + '\0';
}

// Nor do settings keep programs from starting that the user may not read, as when an administrator
// has begun the file. Saving fails then, so nothing in it is lost.
static const ProfileText& textOf(ProfileHandle profile)
{
    try {
        return find(profile).read();
    } catch (const std::system_error& error) {
        const int number = error.code().value();
        if (!isStandard(profile) || (number != EACCES && number != ENOTDIR))
            throw;
        // Lives on after the return, since callers hold a reference to it. Being empty, it makes
        // queries find no applications and no keys.
        static const ProfileText& none = *new ProfileText;
        return none;
    }
}

// Nothing when the profile or the key does not exist.
static std::optional<std::string> valueOf(ProfileHandle profile, const char* application,
                                          const char* key)
{
    std::optional<std::string> value;
    // attempt() answers true even when the key is missing, so callers go by the optional instead.
    // The value is copied under the lock, as a later change may free the text it came from.
    attempt([&] {
        const ProfileText& text = textOf(profile);
        // An unknown application has an empty list of keys, which is a value of size 0 and not a
        // failure.
        if (!application)
            value = listOf(text.applications());
        else if (!key)
            value = listOf(text.keysOf(application));
        else if (const std::string* found = text.valueOf(application, key))
            value = *found;
        else
            fail(WINERR_NOT_FOUND);
    });
    return value;
}

bool PrfQueryProfileSize(ProfileHandle profile, const char* application, const char* key,
                         uint32_t* size)
{
    if (!size)
        return fail(WINERR_INVALID_PARAMETER);
    const std::optional<std::string> value = valueOf(profile, application, key);
    if (!value)
        return false;
    *size = static_cast<uint32_t>(value->size());
    return true;
}

uint32_t PrfQueryProfileString(ProfileHandle profile, const char* application, const char* key,
                               const char* standard, void* buffer, uint32_t size)
{
    if (!buffer || !size)
        return fail(WINERR_INVALID_PARAMETER);
    // The standard text steps in for any failure, also for a file that can't be read, not just for
    // a missing key.
    const std::string value = valueOf(profile, application, key).value_or(standard ? standard : "");
    return static_cast<uint32_t>(copyText(value, static_cast<char*>(buffer), size));
}

bool PrfQueryProfileData(ProfileHandle profile, const char* application, const char* key,
                         void* buffer, uint32_t* size)
{
    if (!size)
        return fail(WINERR_INVALID_PARAMETER);
    const std::optional<std::string> value = valueOf(profile, application, key);
    if (!value)
        return false;
    // Nothing is copied in part: for a value of 10 bytes and room for 4, the size becomes 10 and
    // the call fails. A null buffer thus asks for the size.
    if (value->size() > *size || (!buffer && !value->empty())) {
        *size = static_cast<uint32_t>(value->size());
        return fail(WINERR_INVALID_PARAMETER);
    }
    *size = static_cast<uint32_t>(value->copy(static_cast<char*>(buffer), *size));
    return true;
}

// ---- Writing

static bool write(ProfileHandle profile, const char* application, const char* key,
                  const std::optional<std::string>& value)
{
    // A value needs a key to go to. Without both, the whole application is deleted.
    if (!application || !*application || (value && !key))
        return fail(WINERR_INVALID_PARAMETER);
    return attempt([&] {
        find(profile).change([&](ProfileText& text) {
            if (value)
                text.set(application, key, *value);
            else if (key)
                text.remove(application, key);
            else
                text.remove(application);
        });
    });
}

bool PrfWriteProfileData(ProfileHandle profile, const char* application, const char* key,
                         const void* data, uint32_t size)
{
    // Null data deletes, while data of size 0 stores an empty value.
    return write(profile, application, key,
                 data ? std::optional(std::string(static_cast<const char*>(data), size))
                      : std::nullopt);
}

bool PrfWriteProfileString(ProfileHandle profile, const char* application, const char* key,
                           const char* value)
{
    // Stored without its NUL, so "abc" has a size of 3 in later queries.
    return write(profile, application, key,
                 value ? std::optional<std::string>(value) : std::nullopt);
}
