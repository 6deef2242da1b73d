#include "platform/services/filereplacement.h"
#include <errno.h>
#include <fcntl.h>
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

bool writeFileAnew(const char* path, mode_t mode, const std::function<bool(int file)>& write)
{
    std::string draft;
    const int file = makeDraft(path, mode, draft);
    if (file < 0)
        return false;
    struct stat before;
    if (stat(path, &before) == 0)
        fchmod(file, before.st_mode & 0777);
    const bool isWritten = write(file);
    if (close(file) == 0 && isWritten && rename(draft.c_str(), path) == 0)
        return true;
    unlink(draft.c_str());
    return false;
}
