// Files that are read from wherever users point to.
#pragma once
#include "platform/kernel/files.h"
#include <fcntl.h>
#include <stdio.h>
#include <sys/stat.h>
#include <unistd.h>

LAYER_CALLS_BEGIN
// Opens it for reading, or answers -1 and says in errno why. Whatever is no ordinary file is
// refused: a pipe would keep its reader waiting, and some devices never end.
int openPlainFile(const char* path, struct stat* status);
// Reads up to the end of the file. Answers how much it got, -1 after an error.
ssize_t readAll(int file, void* buffer, size_t size);
LAYER_CALLS_END

// For calls that open a file by its name: the name here leads to what was looked at, whatever may
// take its place meanwhile.
class HeldFile
{
public:
    explicit HeldFile(const char* given)
    {
        if (hostPathAsGiven(given, path, sizeof path) != NO_ERROR)
            return;
        file = open(path, O_PATH | O_CLOEXEC);
        struct stat status;
        isPlain = file < 0 || (fstat(file, &status) == 0 && S_ISREG(status.st_mode));
        if (file >= 0)
            snprintf(path, sizeof path, "/proc/self/fd/%d", file);
    }
    ~HeldFile()
    {
        if (file >= 0)
            close(file);
    }
    HeldFile(const HeldFile&) = delete;

    // Null for what is no ordinary file. A file that isn't there keeps its name.
    const char* name() const { return isPlain ? path : nullptr; }

private:
    int file = -1;
    bool isPlain = false;
    char path[PATH_LIMIT] = "";
};
