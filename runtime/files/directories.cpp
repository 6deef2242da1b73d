// Drives and directories.
#include "runtime/core/crtlocaldata.hpp"
#include "runtime/core/platformcall.hpp"
#include <direct.h>
#include <stdlib.h>

int _chdir(const char* path) { return DosSetCurrentDir(path) == NO_ERROR ? 0 : failWith(ENOENT); }

// Only a missing path is told apart; other failures count as refused access.
static int answer(ReturnCode code)
{
    return code == NO_ERROR               ? 0
           : code == ERROR_PATH_NOT_FOUND ? failWith(ENOENT)
                                          : failWith(EACCES);
}

int _mkdir(const char* path) { return answer(DosCreateDir(path)); }
int _rmdir(const char* path) { return answer(DosDeleteDir(path)); }

static bool succeeds(ReturnCode code)
{
    if (code != NO_ERROR)
        setPlatformError(code);
    return code == NO_ERROR;
}

int _chdrive(int drive) { return succeeds(DosSetDefaultDisk(drive)) ? 0 : -1; }

int _getdrive()
{
    uint32_t drive;
    return succeeds(DosQueryCurrentDisk(&drive)) ? static_cast<int>(drive) : -1;
}

constexpr size_t PREFIX = 3; // "C:\"

// Gets a buffer that is large enough, and its size.
static char* makeBuffer(int drive, size_t* size)
{
    // Asking with no room makes the platform tell the length, so ERROR_BUFFER_OVERFLOW is the
    // expected answer here and anything else a failure.
    size_t needed = 0;
    ReturnCode code = DosQueryCurrentDir(drive, nullptr, &needed);
    if (code != ERROR_BUFFER_OVERFLOW) {
        setPlatformError(code);
        return nullptr;
    }
    // The caller's size is a minimum: if 10 bytes are needed, a size of 5 grows to 13, while 260
    // stays.
    if (*size < needed + PREFIX)
        *size = needed + PREFIX;
    auto* buffer = static_cast<char*>(malloc(*size));
    if (!buffer)
        errno = ENOMEM;
    return buffer;
}

char* _getdcwd(int drive, char* buffer, int size)
{
    size_t room = size > 0 ? size : 0;
    bool isOurs = !buffer;
    if (isOurs) {
        buffer = makeBuffer(drive, &room);
        if (!buffer)
            return nullptr;
    }
    // The platform leaves out drive and root, so three bytes are kept for them. A size of 3 or
    // less leaves nothing and fails with ERANGE.
    size_t rest = room > PREFIX ? room - PREFIX : 0;
    if (rest == 0 || DosQueryCurrentDir(drive, buffer + PREFIX, &rest) != NO_ERROR) {
        if (isOurs)
            free(buffer);
        errno = ERANGE;
        return nullptr;
    }
    // Drives count from 1, and 0 means the current one: 3 gives 'C'. A buffer made here is the
    // caller's to free.
    buffer[0] = 'A' + (drive ? drive : _getdrive()) - 1;
    buffer[1] = ':';
    buffer[2] = '\\';
    return buffer;
}

char* _getcwd(char* buffer, int size)
{
    int drive = _getdrive();
    return drive > 0 ? _getdcwd(drive, buffer, size) : nullptr;
}
