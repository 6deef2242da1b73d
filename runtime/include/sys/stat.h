/*
 * Tells a file's kind, permissions, size and times, by name or by open handle, through one struct
 * that both calls fill.
 */
#ifndef ORVIK_SYS_STAT_H
#define ORVIK_SYS_STAT_H
#include <_bind.h>
#include <time.h>

/* Each kind has a bit of its own, so one & tells them apart. */
#define S_IFREG 0x8000
#define S_IFDIR 0x4000
#define S_IFCHR 0x2000

#define S_IREAD 0x0100
#define S_IWRITE 0x0080
#define S_IEXEC 0x0040

_RT_BEGIN

struct stat
{
    short st_dev; /* the drive, from 0 for A */
    short st_ino;
    unsigned short st_mode;
    short st_nlink;
    short st_uid;
    short st_gid;
    short st_rdev;
    long st_size;
    time_t st_atime;
    time_t st_mtime;
    time_t st_ctime; /* when it was made */
};

int _stat(const char* name, struct stat* status) _RT(_stat);
int _fstat(int handle, struct stat* status) _RT(_fstat);

_RT_END
#endif
