// Opening, copying and closing file handles.
#include "runtime/core/crtglobaldata.hpp"
#include "runtime/core/crtlocaldata.hpp"
#include "runtime/core/platformcall.hpp"
#include "runtime/files/handleflags.hpp"
#include <fcntl.h>
#include <io.h>
#include <share.h>
#include <stdarg.h>
#include <sys/stat.h>

static constinit int maskedPermissions = 0;

// Zero is no permission here, so a mask of 0 makes _umask fail with EINVAL.
static bool isPermission(int bits) { return bits && !(bits & ~(S_IREAD | S_IWRITE)); }

int _umask(int mask)
{
    if (!isPermission(mask))
        return failWith(EINVAL);
    // Reading the old mask and storing the new one are one step under the lock that isReadOnly
    // takes too.
    CrtSemGuard guard(crtGlobal.locks.handles);
    int before = maskedPermissions;
    maskedPermissions = mask;
    return before;
}

// A file is read-only when its permission lacks S_IWRITE or the mask takes it away: S_IREAD |
// S_IWRITE under a mask of S_IWRITE gives a read-only file.
static bool isReadOnly(int permission)
{
    CrtSemGuard guard(crtGlobal.locks.handles);
    return !(permission & S_IWRITE & ~maskedPermissions);
}

// O_EXCL counts only together with O_CREAT, where it wins over O_TRUNC. Alone it opens an existing
// file, and with O_TRUNC it changes nothing.
static OpenAction openAction(int flags)
{
    switch (flags & (O_CREAT | O_TRUNC | O_EXCL)) {
    case O_CREAT:
        return OPEN_OR_CREATE;
    case O_TRUNC:
    case O_TRUNC | O_EXCL:
        return REPLACE_EXISTING;
    case O_CREAT | O_TRUNC:
        return REPLACE_OR_CREATE;
    case O_CREAT | O_EXCL:
    case O_CREAT | O_EXCL | O_TRUNC:
        return CREATE_NEW;
    default:
        return OPEN_EXISTING;
    }
}

constexpr int ACCESS_FLAGS = O_RDONLY | O_WRONLY | O_RDWR;

static bool isSensible(int flags, int share, int permission)
{
    int access = flags & ACCESS_FLAGS;
    if (access != O_RDONLY && access != O_WRONLY && access != O_RDWR)
        return false;
    bool isNew = (flags & (O_CREAT | O_EXCL)) == (O_CREAT | O_EXCL);
    // A handle that can only read may neither empty a file nor insist on making a new one. O_CREAT
    // without O_EXCL is allowed.
    if (access == O_RDONLY && (flags & O_TRUNC || isNew))
        return false;
    if (flags & O_CREAT && !(permission & (S_IREAD | S_IWRITE)))
        return false;
    bool isShare =
        share == SH_DENYRW || share == SH_DENYWR || share == SH_DENYRD || share == SH_DENYNO;
    return isShare && (flags & (O_TEXT | O_BINARY)) != (O_TEXT | O_BINARY);
}

// Adding to a text needs a look at its end.
static uint32_t platformAccess(int flags)
{
    switch (flags & ACCESS_FLAGS) {
    case O_RDONLY:
        return ACCESS_READ;
    case O_WRONLY:
        return flags & O_APPEND && !(flags & O_BINARY) ? ACCESS_READ_WRITE : ACCESS_WRITE;
    default:
        return ACCESS_READ_WRITE;
    }
}

static int failToOpen(ReturnCode code, int flags)
{
    // The platform has one code, ERROR_OPEN_FAILED, for a file that is there but must not be and
    // for one that is missing. The flags tell which: O_CREAT | O_EXCL gives EEXIST, O_RDWR alone
    // ENOENT. The table depends on them and so is built for each call.
    bool mustBeNew = (flags & (O_CREAT | O_EXCL)) == (O_CREAT | O_EXCL);
    const ErrorMeaning meanings[] = {
        {ERROR_FILE_NOT_FOUND, ENOENT},
        {ERROR_PATH_NOT_FOUND, ENOENT},
        {ERROR_INVALID_NAME, ENOENT},
        {ERROR_TOO_MANY_OPEN_FILES, EMFILE},
        {ERROR_ACCESS_DENIED, EACCES},
        {ERROR_SHARING_VIOLATION, EACCES},
        {ERROR_SHARING_BUFFER_EXCEEDED, EACCES},
        {ERROR_DEVICE_IN_USE, EACCES},
        {ERROR_DISK_FULL, EACCES},
        {ERROR_OPEN_FAILED, mustBeNew ? EEXIST : ENOENT},
    };
    return failWith(code, meanings);
}

// Shared by _open, _sopen and _creat. It checks the arguments before the platform sees them, opens
// the file, and last records what reads and writes must know of the handle.
static int openHandle(const char* name, int flags, int share, int permission)
{
    if (!isSensible(flags, share, permission))
        return failWith(EINVAL);
    if (!name || !*name)
        return failWith(ENOENT);

    // The share value goes into the mode unchanged, so the SH_ constants must be the platform's
    // own bits.
    uint32_t mode = platformAccess(flags) | share | ERRORS_RETURNED;
    if (flags & O_NOINHERIT)
        mode |= NOT_INHERITED;
    uint32_t attributes = flags & O_CREAT && isReadOnly(permission) ? FILE_READ_ONLY : FILE_NORMAL;
    OpenedFile file;
    ReturnCode code = withEnoughHandles(
        [&] { return openFile(name, &file, attributes, openAction(flags), mode); });
    if (code != NO_ERROR)
        return failToOpen(code, flags);

    // Text is the default: without O_BINARY a file counts as text even if O_TEXT is not given.
    bool isText = !(flags & O_BINARY);
    uint16_t known = HANDLE_NAMED | (file.type != HANDLE_DISK_FILE ? HANDLE_DEVICE : 0) |
                     (isText ? HANDLE_TEXT : 0) | (flags & O_APPEND ? HANDLE_APPEND : 0);
    // Only an old disk text that may be added to loses its Ctrl-Z, for otherwise new text would
    // stand behind the mark. HANDLE_END_CUT then tells dropCtrlZ to leave a later Ctrl-Z at the
    // end alone, as the file's own was already removed.
    if (file.taken == FILE_EXISTED && isText && flags & (O_RDWR | O_APPEND) &&
        !(known & HANDLE_DEVICE) && cutCtrlZ(file.handle))
        known |= HANDLE_END_CUT;
    // This replaces the whole set, so nothing remains of a file that had the same number before.
    setHandleFlags(file.handle, known);
    return file.handle;
}

// Reads the permission, which is only there for a file that may have to be made.
#define PERMISSION_BEHIND(last)                                                                    \
    int permission = 0;                                                                            \
    if (flags & O_CREAT) {                                                                         \
        va_list arguments;                                                                         \
        va_start(arguments, last);                                                                 \
        permission = va_arg(arguments, int);                                                       \
        va_end(arguments);                                                                         \
    }

int _open(const char* name, int flags, ...)
{
    PERMISSION_BEHIND(flags)
    return openHandle(name, flags, SH_DENYWR, permission);
}

int _sopen(const char* name, int flags, int share, ...)
{
    PERMISSION_BEHIND(share)
    return openHandle(name, flags, share, permission);
}

int _creat(const char* name, int permission)
{
    // O_CREAT is among the flags, so a permission with neither S_IREAD nor S_IWRITE fails with
    // EINVAL. An existing file is emptied.
    return openHandle(name, O_TEXT | O_CREAT | O_TRUNC | O_RDWR, SH_DENYWR, permission);
}

int _close(int handle)
{
    // The number may belong to another file as soon as it is free.
    uint16_t flags = handleFlags(handle);
    setHandleFlags(handle, 0);
    if (DosClose(handle) == NO_ERROR)
        return 0;
    // The handle was not closed, so it gets back the flags that were cleared above.
    setHandleFlags(handle, flags);
    return failWith(EBADF);
}

// On entry the target holds the number that the copy shall have, or 0xFFFFFFFF for a new one; on
// success it holds the copy's number.
static int copyHandle(int handle, uint32_t* target)
{
    static constexpr ErrorMeaning meanings[] = {
        {ERROR_TOO_MANY_OPEN_FILES, EMFILE},
        {ERROR_INVALID_HANDLE, EBADF},
        {ERROR_INVALID_TARGET_HANDLE, EBADF},
    };
    ReturnCode code = withEnoughHandles([&] { return DosDupHandle(handle, target); });
    if (code != NO_ERROR)
        return failWith(code, meanings);
    // The copy keeps text and append mode but not HANDLE_NAMED. A named text copied to handle 1
    // therefore gets plain line feeds like a standard handle, while a copy with number 5 still
    // gets carriage returns on disk, because writesReturns looks at the number first.
    setHandleFlags(*target, handleFlags(handle) & ~HANDLE_NAMED);
    return 0;
}

int _dup(int handle)
{
    uint32_t copy = 0xFFFFFFFF;
    return copyHandle(handle, &copy) == 0 ? static_cast<int>(copy) : -1;
}

int _dup2(int handle, int target)
{
    // As an unsigned number, -1 would be 0xFFFFFFFF and ask for a new handle instead of a certain
    // one.
    if (target < 0)
        return failWith(EBADF);
    uint32_t copy = target;
    // Success is 0 here, not the number of the copy as in _dup.
    return copyHandle(handle, &copy);
}

// Answers 1 only for a character device; a disk file, a pipe and a handle that cannot be queried
// give 0.
int _isatty(int handle)
{
    uint32_t type;
    return DosQueryHType(handle, &type) == NO_ERROR && type == HANDLE_CHARACTER_DEVICE;
}

int _setmode(int handle, int mode)
{
    if (mode != O_BINARY && mode != O_TEXT)
        return failWith(EINVAL);
    uint32_t type;
    if (DosQueryHType(handle, &type) != NO_ERROR)
        return failWith(EBADF);
    uint16_t before = handleFlags(handle);
    // Text and device are worked out anew, the latter from the platform's answer, and
    // HANDLE_END_DROPPED is forgotten. With flags 0x42, a named text on disk, a change to O_BINARY
    // leaves 0x40 and answers O_TEXT, the mode before.
    uint16_t kept = before & (HANDLE_NAMED | HANDLE_APPEND | HANDLE_ENDED | HANDLE_END_CUT);
    setHandleFlags(handle, kept | (type == HANDLE_DISK_FILE ? 0 : HANDLE_DEVICE) |
                               (mode == O_TEXT ? HANDLE_TEXT : 0));
    return before & HANDLE_TEXT ? O_TEXT : O_BINARY;
}
