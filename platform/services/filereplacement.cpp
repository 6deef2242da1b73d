#include "platform/services/filereplacement.h"
#include "platform/services/filehandle.h"
#include <fcntl.h>
#include <filesystem>
#include <stdio.h>
#include <string>
#include <sys/sendfile.h>
#include <sys/stat.h>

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

// ---- In the old one's place

// Beside the file, under a name that nobody has, not even as a link.
static int makeDraft(const std::string& path, mode_t mode, std::string& name)
{
    constexpr int mostTries = 1000;
    int file = -1;
    for (int i = 0; i < mostTries && file < 0; ++i) {
        name = path + '.' + std::to_string(getpid() + i) + ".new";
        file = open(name.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, mode);
        if (file < 0 && errno != EEXIST)
            break;
    }
    return file;
}

static bool replace(const std::string& path, mode_t mode, const struct stat* before,
                    const std::function<bool(int file)>& write)
{
    std::string draft;
    FileHandle file(makeDraft(path, mode, draft));
    if (!file.isOpen())
        return false;
    if (before) {
        const bool isKept = fchown(file, before->st_uid, before->st_gid) == 0;
        fchmod(file, before->st_mode & (isKept ? 0777 : 0707));
    }
    if (write(file) && file.close() && rename(draft.c_str(), path.c_str()) == 0)
        return true;
    const int error = errno;
    unlink(draft.c_str());
    errno = error;
    return false;
}

// ---- Over the old one

static bool copy(int from, int to)
{
    const off_t size = lseek(from, 0, SEEK_END);
    const bool hasRoom = size == 0 || fallocate(to, FALLOC_FL_KEEP_SIZE, 0, size) == 0 ||
                         (errno != ENOSPC && errno != EDQUOT && errno != EFBIG);
    if (!hasRoom)
        return false;
    for (off_t at = 0; at < size;) {
        const ssize_t sent = sendfile(to, from, &at, static_cast<size_t>(size - at));
        if (sent == 0 || (sent < 0 && errno != EINTR))
            return false;
    }
    return ftruncate(to, size) == 0;
}

// The new text is made elsewhere first, so the old one goes only when all is there.
static bool writeOver(const std::string& path, const std::function<bool(int file)>& write)
{
    std::error_code error;
    const std::filesystem::path elsewhere = std::filesystem::temp_directory_path(error);
    const FileHandle draft(open(elsewhere.c_str(), O_RDWR | O_TMPFILE | O_CLOEXEC, 0600));
    if (!draft.isOpen() || !write(draft))
        return false;
    FileHandle file(open(path.c_str(), O_WRONLY | O_NOFOLLOW | O_CLOEXEC));
    return file.isOpen() && copy(draft, file) && file.close();
}

// Links that the user made stay. Where others may have laid one, it gives way to the new file.
static std::string behindOwnLink(const char* path)
{
    struct stat link;
    std::error_code error;
    const bool isOwn = lstat(path, &link) == 0 && S_ISLNK(link.st_mode) && link.st_uid == geteuid();
    const std::string file = isOwn ? std::filesystem::canonical(path, error).string() : path;
    return error ? path : file;
}

bool writeFileAnew(const char* name, mode_t mode, const std::function<bool(int file)>& write)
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
    return replace(path, mode, isThere ? &before : nullptr, write);
}

bool writeTextAnew(const char* path, mode_t mode, std::string_view text)
{
    return writeFileAnew(path, mode, [=](int file) { return writeAll(file, text); });
}
