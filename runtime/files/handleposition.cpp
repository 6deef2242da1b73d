// The position in a file and its size.
#include "runtime/core/crtlocaldata.hpp"
#include "runtime/core/platformcall.hpp"
#include "runtime/files/handleflags.hpp"
#include <io.h>
#include <stdio.h>

// An origin outside SEEK_SET to SEEK_END must be turned away first, since the cast to the
// platform's type checks nothing.
long _lseek(int handle, long offset, int origin)
{
    static constexpr ErrorMeaning meanings[] = {
        {ERROR_INVALID_HANDLE, EBADF},
        {ERROR_NEGATIVE_SEEK, EINVAL},
    };
    if (origin < SEEK_SET || origin > SEEK_END)
        return failWith(EINVAL);
    int64_t position;
    ReturnCode code = DosSetFilePtr(handle, offset, static_cast<SeekOrigin>(origin), &position);
    if (code == NO_ERROR)
        return position;
    // Remembering the device spares later appends the seek to the end and keeps carriage returns
    // out of what is written. This call still fails.
    if (code == ERROR_SEEK_ON_DEVICE)
        addHandleFlags(handle, HANDLE_DEVICE);
    return failWith(code, meanings);
}

long _tell(int handle) { return _lseek(handle, 0, SEEK_CUR); }

int __eof(int handle)
{
    long position = _tell(handle);
    // The end is found by going there, so the old position has to be restored before the two are
    // compared. Until then the handle really stands at the end.
    long end = position < 0 ? -1 : _lseek(handle, 0, SEEK_END);
    if (end < 0 || _lseek(handle, position, SEEK_SET) < 0)
        return -1;
    return position == end;
}

long _filelength(int handle)
{
    static constexpr ErrorMeaning meanings[] = {{ERROR_INVALID_HANDLE, EBADF}};
    FileInfo info;
    // Buffered data is written out first, so that the size asked for next takes it in.
    ReturnCode code = DosResetBuffer(handle);
    if (code == NO_ERROR)
        code = DosQueryFileInfo(handle, &info);
    return code == NO_ERROR ? static_cast<long>(info.size) : failWith(code, meanings);
}

// The host fills a file that grows with zeros.
int _chsize(int handle, long size)
{
    static constexpr ErrorMeaning meanings[] = {
        {ERROR_ACCESS_DENIED, EBADF},
        {ERROR_INVALID_HANDLE, EBADF},
        {ERROR_LOCK_VIOLATION, EACCES},
        {ERROR_DISK_FULL, ENOSPC},
    };
    ReturnCode code = DosSetFileSize(handle, size);
    return code == NO_ERROR ? 0 : failWith(code, meanings);
}
