/*
 * Turns the host's statx record into a FileInfo, with each time both in UTC seconds and as a
 * packed local date and time. A time that can't be packed becomes an empty record, not an error.
 */
#include "platform/kernel/files/fileinfo.h"
#include "platform/kernel/base/hosterrors.h"
#include "platform/kernel/base/localtime.h"
#include <fcntl.h>
#include <sys/stat.h>

PackedTime packTime(int64_t utc)
{
    enum { FIRST_YEAR = 1980, LAST_YEAR = FIRST_YEAR + 127 };
    tm local;
    if (!hostLocalTime(utc, local))
        return {};
    int year = local.tm_year + 1900;
    if (year < FIRST_YEAR || year > LAST_YEAR)
        return {};
    // Day, month and year take 5, 4 and 7 bits: 15 March 2024 is 15 + 3 * 32 + 44 * 512 = 22639.
    // Seconds are halved to fit into 5 bits, so odd ones are lost.
    int date = local.tm_mday | (local.tm_mon + 1) << 5 | (year - FIRST_YEAR) << 9;
    int time = local.tm_sec / 2 | local.tm_min << 5 | local.tm_hour << 11;
    return {uint16_t(date), uint16_t(time)};
}

static uint32_t attributesOf(mode_t mode)
{
    uint32_t attributes = mode & 0222 ? FILE_NORMAL : FILE_READ_ONLY;
    if (S_ISDIR(mode))
        return attributes | FILE_DIRECTORY;
    return S_ISREG(mode) ? attributes : attributes | FILE_NEITHER;
}

ReturnCode queryFileInfo(int handle, const char* path, FileInfo* info, int flags)
{
    struct statx status;
    if (statx(handle, path, AT_EMPTY_PATH | flags, STATX_BASIC_STATS | STATX_BTIME, &status) != 0)
        return lastHostError();
    bool knowsCreation = status.stx_mask & STATX_BTIME;
    // Not every file system keeps a creation time. The 0 lies before 1980, so its packed form is
    // empty, too.
    info->createdUtc = knowsCreation ? status.stx_btime.tv_sec : 0;
    info->accessedUtc = status.stx_atime.tv_sec;
    info->writtenUtc = status.stx_mtime.tv_sec;
    info->created = packTime(info->createdUtc);
    info->accessed = packTime(info->accessedUtc);
    info->written = packTime(info->writtenUtc);
    info->size = status.stx_size;
    info->attributes = attributesOf(status.stx_mode);
    return NO_ERROR;
}
