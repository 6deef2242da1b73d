/*
 * Reads a regular file with a single read into a block from malloc, once its size is within the
 * caller's limit.
 */
#include "platform/kernel/wholefile.h"
#include <cstdlib>
#include <sys/stat.h>
#include <unistd.h>

char* readWholeFile(int file, size_t largest, size_t* size)
{
    struct stat status;
    if (fstat(file, &status) != 0 || !S_ISREG(status.st_mode) || size_t(status.st_size) > largest)
        return nullptr;
    // With room for the NUL, even an empty file gives a block.
    char* bytes = static_cast<char*>(malloc(status.st_size + 1));
    ssize_t got = bytes ? read(file, bytes, status.st_size) : -1;
    if (got < 0) {
        free(bytes);
        return nullptr;
    }
    bytes[got] = '\0';
    *size = got;
    return bytes;
}
