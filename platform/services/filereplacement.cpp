#include "platform/services/filereplacement.h"
#include <errno.h>
#include <fcntl.h>
#include <filesystem>
#include <stdio.h>
#include <string>
#include <sys/stat.h>
#include <unistd.h>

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
    if (isThere && !S_ISREG(before.st_mode))
        return false; // a device stays
    std::string draft;
    const int file = makeDraft(path, mode, draft);
    if (file < 0)
        return false;
    if (isThere)
        fchmod(file, before.st_mode & 0777);
    const bool isWritten = write(file);
    if (close(file) == 0 && isWritten && rename(draft.c_str(), path.c_str()) == 0)
        return true;
    unlink(draft.c_str());
    return false;
}
