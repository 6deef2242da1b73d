#ifndef ORVIK_SYS_UTIME_H
#define ORVIK_SYS_UTIME_H
#include <_bind.h>
#include <time.h>
_RT_BEGIN

struct utimbuf
{
    time_t actime; /* not used */
    time_t modtime;
};

/* Sets when the file was written last; without times, to now. */
int _utime(const char* name, const struct utimbuf* times) _RT(_utime);

_RT_END
#endif
