/*
 * Opens ordinary files only and reads them to the end, going on after short or interrupted reads.
 * The caller has to close the file.
 */
#include "platform/services/plainfiles.h"
#include <errno.h>
#include <fcntl.h>
#include <unistd.h>

int openPlainFile(const char* path, struct stat* status)
{
    // Without O_NONBLOCK, opening a pipe would wait for a writer before fstat could tell what it
    // is.
    const int file = open(path, O_RDONLY | O_CLOEXEC | O_NONBLOCK);
    if (file < 0 || (fstat(file, status) == 0 && S_ISREG(status->st_mode)))
        return file;
    close(file);
    errno = EINVAL;
    return -1;
}

ssize_t readAll(int file, void* buffer, size_t size)
{
    size_t length = 0;
    while (length < size) {
        const ssize_t count = read(file, static_cast<char*>(buffer) + length, size - length);
        if (count == 0)
            break;
        if (count < 0 && errno != EINTR)
            return -1;
        length += count > 0 ? static_cast<size_t>(count) : 0;
    }
    return static_cast<ssize_t>(length);
}
