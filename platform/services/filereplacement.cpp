#include "platform/services/filereplacement.h"
#include "platform/services/filehandle.h"
#include <algorithm>
#include <fcntl.h>
#include <filesystem>
#include <stdio.h>
#include <stdlib.h>
#include <sys/sendfile.h>
#include <sys/stat.h>
#include <sys/xattr.h>

bool writeAll(int file, std::string_view text)
{
    while (!text.empty()) {
        const ssize_t written = write(file, text.data(), text.size());
        if (written < 0 && errno != EINTR)
            return false;
        text.remove_prefix(written > 0 ? static_cast<size_t>(written) : 0);
    }
    return true;
}

static std::string folderOf(const std::string& path)
{
    const std::string folder = std::filesystem::path(path).parent_path();
    return folder.empty() ? "." : folder;
}

bool mayBeReplaced(const char* path)
{
    struct statx file, folder;
    const std::string around = folderOf(path);
    if (faccessat(AT_FDCWD, around.c_str(), W_OK | X_OK, AT_EACCESS) != 0 ||
        statx(AT_FDCWD, around.c_str(), 0, STATX_MODE | STATX_UID, &folder) != 0)
        return false;
    if (statx(AT_FDCWD, path, AT_SYMLINK_NOFOLLOW, STATX_UID, &file) != 0)
        return errno == ENOENT;
    const uid_t user = geteuid();
    const bool isOwn = user == 0 || user == file.stx_uid || user == folder.stx_uid;
    return !(file.stx_attributes & STATX_ATTR_MOUNT_ROOT) &&
           (isOwn || !(folder.stx_mode & S_ISVTX));
}

std::string behindOwnLink(const char* path)
{
    constexpr int mostLinks = 40; // as the host has it
    struct stat link;
    const bool isOwn = lstat(path, &link) == 0 && S_ISLNK(link.st_mode) && link.st_uid == geteuid();
    std::filesystem::path file = path;
    std::error_code error;
    for (int i = 0; isOwn && i < mostLinks && std::filesystem::is_symlink(file, error); ++i)
        file = file.parent_path() / std::filesystem::read_symlink(file, error);
    return file;
}

std::string nameBeside(const std::string& path, std::string_view ending)
{
    constexpr size_t longest = 255;
    const size_t start = path.rfind('/') + 1;
    size_t length = std::min(path.size() - start, longest - ending.size());
    while (length && (path[start + length] & 0xC0) == 0x80) // no half characters
        --length;
    return path.substr(0, start + length).append(ending);
}

// Some file systems tell only at the closing of a file that there was no room.
static bool hasArrived(int file) { return FileHandle(fcntl(file, F_DUPFD_CLOEXEC, 0)).close(); }

static bool copyPart(int from, int to, off_t at, off_t end)
{
    lseek(to, at, SEEK_SET);
    while (at < end) {
        const ssize_t sent = sendfile(to, from, &at, static_cast<size_t>(end - at));
        if (sent == 0 || (sent < 0 && errno != EINTR))
            return false;
    }
    return true;
}

// What lies behind the old end needs room, so it comes first: without any, the old text stays.
static bool copy(int from, int to)
{
    const off_t size = lseek(from, 0, SEEK_END), oldSize = lseek(to, 0, SEEK_END);
    const bool hasRoom = size == 0 || fallocate(to, FALLOC_FL_KEEP_SIZE, 0, size) == 0 ||
                         (errno != ENOSPC && errno != EDQUOT && errno != EFBIG);
    if (!hasRoom)
        return false;
    if (!copyPart(from, to, oldSize, size) || !hasArrived(to)) {
        const int error = errno;
        if (ftruncate(to, oldSize) == 0)
            errno = error;
        return false;
    }
    return copyPart(from, to, 0, std::min(oldSize, size)) && ftruncate(to, size) == 0;
}

// ---- In the old one's place

namespace {
using Writer = std::function<bool(int file)>;

class Replacement
{
public:
    // The old file is null for a name that is free so far.
    Replacement(const std::string& path, mode_t mode, const struct stat* old)
        : path(path), mode(mode), old(old)
    {}
    ~Replacement();
    Replacement(const Replacement&) = delete;
    bool make(const Writer& write);

private:
    bool makeNamed(const Writer& write);
    void takeRights(int file) const;
    // Calls for names beside the file until one is taken that nobody has, not even as a link.
    template <class Take>
    int takeFreeName(const Take& take);
    bool moveIn();

    const std::string& path;
    const mode_t mode;
    const struct stat* const old;
    std::string draft; // its name while it has one
};
}

Replacement::~Replacement()
{
    const int error = errno;
    if (!draft.empty())
        unlink(draft.c_str());
    errno = error;
}

template <class Take>
int Replacement::takeFreeName(const Take& take)
{
    constexpr int mostTries = 1000;
    for (int i = 0; i < mostTries; ++i) {
        const std::string name = nameBeside(path, '.' + std::to_string(getpid() + i) + ".new");
        const int result = take(name.c_str());
        if (result >= 0)
            draft = name;
        if (result >= 0 || errno != EEXIST)
            return result;
    }
    return -1;
}

bool Replacement::moveIn()
{
    if (rename(draft.c_str(), path.c_str()) != 0)
        return false;
    draft.clear();
    return true;
}

// Those of the old file. Where its group can't be kept, another one gets nothing.
void Replacement::takeRights(int file) const
{
    static constexpr char list[] = "system.posix_acl_access";
    if (!old)
        return;
    const bool isKept =
        fchown(file, old->st_uid, old->st_gid) == 0 || fchown(file, -1, old->st_gid) == 0;
    std::string rights(0x10000, '\0'); // the host's limit
    const ssize_t size = isKept ? lgetxattr(path.c_str(), list, rights.data(), rights.size()) : -1;
    if (size < 0 || fsetxattr(file, list, rights.data(), static_cast<size_t>(size), 0) != 0)
        fremovexattr(file, list);
    fchmod(file, old->st_mode & (isKept ? 0777 : 0707));
}

static int nameFile(int file, const char* name)
{
    const std::string itself = "/proc/self/fd/" + std::to_string(file);
    return linkat(AT_FDCWD, itself.c_str(), AT_FDCWD, name, AT_SYMLINK_FOLLOW);
}

// The draft gets its name when it is whole. So nothing of it stays when the program is killed.
bool Replacement::make(const Writer& write)
{
    const FileHandle file(open(folderOf(path).c_str(), O_RDWR | O_TMPFILE | O_CLOEXEC, mode));
    if (!file.isOpen())
        return makeNamed(write);
    takeRights(file);
    if (!write(file) || !hasArrived(file))
        return false;
    if (!old && nameFile(file, path.c_str()) == 0)
        return true;
    if (takeFreeName([&](const char* name) { return nameFile(file, name); }) == 0)
        return moveIn();
    return makeNamed([&](int named) { return copy(file, named); });
}

// Where files can't be without a name, or get none later.
bool Replacement::makeNamed(const Writer& write)
{
    FileHandle file(takeFreeName([this](const char* name) {
        return open(name, O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, mode);
    }));
    if (!file.isOpen())
        return false;
    takeRights(file);
    return write(file) && file.close() && moveIn();
}

// ---- Over the old one

static int makeNameless()
{
    std::error_code error;
    const std::filesystem::path folder = std::filesystem::temp_directory_path(error);
    int file = open(folder.c_str(), O_RDWR | O_TMPFILE | O_CLOEXEC, 0600);
    std::string name = folder / "XXXXXX";
    if (file < 0 && (file = mkostemp(name.data(), O_CLOEXEC)) >= 0)
        unlink(name.c_str());
    return file;
}

// The new text is made elsewhere first, so the old one goes only when all is there.
static bool writeOver(const std::string& path, const Writer& write)
{
    const FileHandle draft(makeNameless());
    if (!draft.isOpen() || !write(draft))
        return false;
    FileHandle file(open(path.c_str(), O_WRONLY | O_NOFOLLOW | O_CLOEXEC));
    return file.isOpen() && copy(draft, file) && file.close();
}

bool writeFileAnew(const char* name, mode_t mode, const Writer& write)
{
    const std::string path = behindOwnLink(name);
    struct stat before;
    const bool isThere = lstat(path.c_str(), &before) == 0 && !S_ISLNK(before.st_mode);
    if (isThere && S_ISCHR(before.st_mode)) { // a device stays
        FileHandle device(open(path.c_str(), O_WRONLY | O_CLOEXEC));
        return device.isOpen() && write(device) && device.close();
    }
    if (isThere && !S_ISREG(before.st_mode)) {
        errno = EINVAL;
        return false;
    }
    if (isThere && !mayBeReplaced(path.c_str()))
        return writeOver(path, write);
    return Replacement(path, mode, isThere ? &before : nullptr).make(write);
}

bool writeTextAnew(const char* path, mode_t mode, std::string_view text)
{
    return writeFileAnew(path, mode, [=](int file) { return writeAll(file, text); });
}
