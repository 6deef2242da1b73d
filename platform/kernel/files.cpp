/*
 * Writes to a host file and tells what sort of thing a handle stands for.
 */
#include "platform/kernel/files.h"
#include "platform/kernel/hosterrors.h"
#include <sys/stat.h>
#include <unistd.h>

ReturnCode DosWrite(uint32_t file, const void* buffer, size_t size, size_t* count)
{
    // May write less than size and still answer NO_ERROR, so callers must look at count.
    ssize_t written = write(file, buffer, size);
    *count = written < 0 ? 0 : written;
    return written < 0 ? lastHostError() : NO_ERROR;
}

ReturnCode DosQueryHType(uint32_t file, uint32_t* type)
{
    struct stat status;
    if (fstat(file, &status) != 0)
        return lastHostError();
    // Block devices and directories end up as disk files.
    if (S_ISCHR(status.st_mode))
        *type = HANDLE_CHARACTER_DEVICE;
    else if (S_ISFIFO(status.st_mode) || S_ISSOCK(status.st_mode))
        *type = HANDLE_PIPE;
    else
        *type = HANDLE_DISK_FILE;
    return NO_ERROR;
}
