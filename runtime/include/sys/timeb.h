/*
 * Reads the clock as seconds plus milliseconds, with the time zone beside them.
 */
#ifndef ORVIK_SYS_TIMEB_H
#define ORVIK_SYS_TIMEB_H
#include <_bind.h>
#include <time.h>
_RT_BEGIN

struct timeb
{
    time_t time;
    unsigned short millitm;
    short timezone; /* minutes west of UTC */
    short dstflag;
};

void _ftime(struct timeb* now) _RT(_ftime);

_RT_END
#endif
