/*
 * Keeps the text of a profile in memory and in step with its file. Reading compares the file's
 * status with the one in known and parses the file again only when they differ. A change takes the
 * write lock, reads afresh, lets the caller edit the text, saves it and remembers the new status.
 * Content that is no profile is moved aside under the same lock. Failures leave as
 * filesystem_error with the errno value, by which EBADMSG is told from the rest.
 */
#include "platform/services/profilefile.h"
#include "platform/services/filehandle.h"
#include "platform/services/filereplacement.h"
#include "platform/services/plainfiles.h"
#include <chrono>
#include <fcntl.h>
#include <filesystem>
#include <stdio.h>
#include <sys/file.h>
#include <sys/fsuid.h>
#include <system_error>
#include <thread>

namespace {

[[noreturn]] void raise(int error, const std::string& path)
{
    throw std::filesystem::filesystem_error("profile", path, {error, std::generic_category()});
}

int opened(int file, const std::string& path)
{
    if (file < 0)
        raise(errno, path);
    return file;
}

// Other processes that save wait until the scope ends. The lock lies on a file that only those can
// open who may write the profile, as anybody can lock what he may read. A profile that can't be
// replaced is locked itself.
class WriteLock
{
public:
    explicit WriteLock(const std::string& path)
        : isBeside(mayBeReplaced(path.c_str())),
          file(opened(isBeside ? open(nameBeside(path, ".lock").c_str(),
                                      O_RDWR | O_CREAT | O_NOFOLLOW | O_CLOEXEC, 0600)
                               : open(path.c_str(), O_RDWR | O_CLOEXEC),
                      path))
    {
        if (isBeside)
            admitWriters(path);
        using namespace std::chrono;
        const auto end = steady_clock::now() + seconds(5);
        // Asks without blocking and sleeps between tries, since a plain flock would have no time
        // limit. After five seconds the caller gets EWOULDBLOCK.
        while (flock(file, LOCK_EX | LOCK_NB) != 0) {
            if (errno != EINTR && errno != EWOULDBLOCK)
                raise(errno, path);
            if (steady_clock::now() >= end)
                raise(EWOULDBLOCK, path);
            std::this_thread::sleep_for(milliseconds(1));
        }
    }

private:
    void admitWriters(const std::string& path) const
    {
        struct stat profile;
        if (stat(path.c_str(), &profile) != 0)
            return;
        const uid_t owner = geteuid() == 0 ? profile.st_uid : -1; // others can't give files away
        if (fchown(file, owner, profile.st_gid) != 0)
            return;
        // Whoever may write also gets the read bit, as the lock is opened for both: 0664 gives
        // writers 0220, shifted 0440, together 0660.
        const mode_t writers = profile.st_mode & 0222;
        fchmod(file, 0600 | writers | writers << 1);
    }

    // Has to stay before file, whose initializer uses it.
    const bool isBeside;
    const FileHandle file;
};

// What the superuser makes belongs to whoever has the folder, whose programs have to change it
// later.
class AsOwnerOf
{
public:
    explicit AsOwnerOf(const std::filesystem::path& folder)
    {
        // Only the ids for file access change, so the destructor can restore them from the
        // effective ones.
        struct stat info;
        if (geteuid() != 0 || stat(folder.c_str(), &info) != 0)
            return;
        setfsgid(info.st_gid);
        setfsuid(info.st_uid);
    }
    ~AsOwnerOf()
    {
        setfsuid(geteuid());
        setfsgid(getegid());
    }
};

}

// A replaced file has another inode, one written in place another time or size.
static bool isSameFile(const struct stat& one, const struct stat& other)
{
    return one.st_ino == other.st_ino && one.st_size == other.st_size &&
           one.st_mtim.tv_sec == other.st_mtim.tv_sec &&
           one.st_mtim.tv_nsec == other.st_mtim.tv_nsec;
}

void ProfileFile::makeIfMissing()
{
    std::error_code error;
    const std::filesystem::path folder = std::filesystem::path(path).parent_path();
    std::filesystem::path above = folder;
    // Finds the nearest folder that exists, whose owner shall also own the new ones: for /a/b/c
    // with only /a there, it is /a. This must come before anything is created.
    while (above.has_relative_path() && !std::filesystem::exists(above, error))
        above = above.parent_path();
    const AsOwnerOf user(above);
    std::filesystem::create_directories(folder, error);
    if (error)
        raise(error.value(), folder);
    // Without O_EXCL and O_TRUNC, a file that another program makes in the meantime is kept as it
    // is.
    if (!std::filesystem::exists(path, error))
        FileHandle(
            opened(open(path.c_str(), O_WRONLY | O_CREAT | O_NONBLOCK | O_CLOEXEC, 0600), path));
}

const ProfileText& ProfileFile::read()
{
    struct stat now;
    if (stat(path.c_str(), &now) != 0) {
        if (errno != ENOENT)
            raise(errno, path);
        known = {};
        return text = ProfileText();
    }
    if (isSameFile(now, known))
        return text;
    // Fills now again, from the open file, so size and status belong to what is read even if the
    // name has got another file since.
    const FileHandle file(opened(openPlainFile(path.c_str(), &now), path));
    std::string contents(static_cast<size_t>(now.st_size), '\0');
    const ssize_t length = readAll(file, contents.data(), contents.size());
    if (length < 0)
        raise(errno, path);
    contents.resize(static_cast<size_t>(length));
    if (contents.find_first_not_of('\0') == contents.npos) // what a power failure may leave
        contents.clear();
    // Parsed apart, so that text and known stay as they were when this is no profile.
    ProfileText found(contents);
    if (!found.isProfile())
        raise(EBADMSG, path);
    text = std::move(found);
    known = now;
    return text;
}

bool ProfileFile::holdsOtherText()
{
    try {
        read();
        return false;
    } catch (const std::system_error& error) {
        // Other errors, such as missing rights, answer false, so that such a file isn't moved
        // aside.
        return error.code() == std::errc::bad_message;
    }
}

void ProfileFile::setAsideOtherText()
{
    if (!holdsOtherText())
        return;
    const WriteLock lock(path);
    // The first look was without the lock. A failed read leaves known alone, so this one looks at
    // the file again.
    if (!holdsOtherText()) // another program was faster
        return;
    const std::string aside = path + ".damaged";
    std::filesystem::rename(path, aside);
    makeIfMissing();
    fprintf(stderr, "%s held no settings but something else, which is kept as %s.\n", path.c_str(),
            aside.c_str());
}

void ProfileFile::save() const
{
    if (!writeTextAnew(path.c_str(), 0600, text.text()))
        raise(errno, path);
}

void ProfileFile::change(const std::function<void(ProfileText& text)>& change)
{
    if (wasNeverMade) {
        // Comes before the lock, which needs the folder to be there.
        makeIfMissing(); // or tells what is in the way
        wasNeverMade = false;
    }
    const WriteLock lock(path);
    // Under the lock, so that what others saved before isn't lost.
    read();
    // If the change or the saving throws, text may differ from the file; the cleared status makes
    // the next read fetch it again.
    known = {}; // until it is saved
    change(text);
    save();
    // Still under the lock, so that no other program that takes it can have saved in between.
    if (stat(path.c_str(), &known) != 0)
        known = {};
}
