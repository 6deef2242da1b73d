/*
 * Turns the host's errno values into the layer's return codes. Several host errors share one code,
 * so the way back is not possible and callers that need the exact cause must look at errno
 * themselves.
 */
#include "platform/kernel/base/hosterrors.h"
#include <cerrno>

ReturnCode fromHostError(int hostError)
{
    switch (hostError) {
    case 0:
        return NO_ERROR;
    case EINTR:
        return ERROR_INTERRUPT;
    case ENOENT:
        return ERROR_FILE_NOT_FOUND;
    case ENOTDIR:
    case ELOOP:
        return ERROR_PATH_NOT_FOUND;
    case ENAMETOOLONG:
        return ERROR_FILENAME_EXCED_RANGE;
    case EMFILE:
        return ERROR_TOO_MANY_OPEN_FILES;
    case ENFILE:
        return ERROR_SYSTEM_LIMIT;
    // Missing rights, a read-only disk, a name that exists and a directory that is not empty all
    // look alike to the caller from here on.
    case EACCES:
    case EPERM:
    case EROFS:
    case EISDIR:
    case ENOTEMPTY:
    case EEXIST:
        return ERROR_ACCESS_DENIED;
    case EBUSY:
    case ETXTBSY:
        return ERROR_DEVICE_IN_USE;
    case ENOSPC:
    case EDQUOT:
    case EFBIG:
        return ERROR_DISK_FULL;
    case EBADF:
        return ERROR_INVALID_HANDLE;
    case ESPIPE:
        return ERROR_SEEK_ON_DEVICE;
    case EXDEV:
        return ERROR_NOT_SAME_DEVICE;
    case ENOEXEC:
        return ERROR_BAD_FORMAT;
    case ENOMEM:
        return ERROR_NOT_ENOUGH_MEMORY;
    case EAGAIN:
        return ERROR_NO_PROC_SLOTS;
    case ECHILD:
        return ERROR_WAIT_NO_CHILDREN;
    case EFAULT:
        return ERROR_INVALID_ADDRESS;
    case EPIPE:
        return ERROR_BROKEN_PIPE;
    case EIO:
        return ERROR_READ_FAULT;
    case EINVAL:
        return ERROR_INVALID_PARAMETER;
    // A host error without a case still counts as a failure: ENOTTY, for one, ends here and not as
    // NO_ERROR.
    default:
        return ERROR_NOT_SUPPORTED;
    }
}

// Call it before any other host call, which may overwrite errno.
ReturnCode lastHostError() { return fromHostError(errno); }
