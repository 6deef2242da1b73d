#ifndef ORVIK_TIME_H
#define ORVIK_TIME_H
#include <_bind.h>
#define __need_size_t
#define __need_NULL
#include <stddef.h>

#define CLOCKS_PER_SEC 1000

_RT_BEGIN

typedef long clock_t;
typedef long time_t; /* seconds since 1970 in UTC */

struct tm
{
    int tm_sec;
    int tm_min;
    int tm_hour;
    int tm_mday;
    int tm_mon;   /* 0 to 11 */
    int tm_year;  /* since 1900 */
    int tm_wday;  /* from Sunday */
    int tm_yday;  /* 0 to 365 */
    int tm_isdst; /* positive while daylight saving time is in force, negative when there is none */
};

/* The milliseconds that have passed since the program's start, whether it worked or waited */
clock_t clock(void) _RT(clock);
time_t time(time_t* now) _RT(time);
double difftime(time_t end, time_t start) _RT(difftime);
time_t mktime(struct tm* local) _RT(mktime);

/* The results stay until the thread's next call. */
struct tm* gmtime(const time_t* time) _RT(gmtime);
struct tm* localtime(const time_t* time) _RT(localtime);
char* asctime(const struct tm* time) _RT(asctime);
char* ctime(const time_t* time) _RT(ctime);

/* The locale's texts. Answers 0 when the result does not fit. "%V" is "%W" with 1 for 0, not the
   week of ISO 8601. */
size_t strftime(char* text, size_t size, const char* format, const struct tm* time) _RT(strftime);
/* Sets what the format reads. Answers where the text goes on, or null when it does not match.
   Numbers may have any length, so "%Y%m%d" doesn't read "20260102". Names of days and months are
   the locale's; setlocale(LC_TIME, "C") brings the English ones. There is no %z and no %s. */
char* strptime(const char* text, const char* format, struct tm* time) _RT(strptime);

/* The date as "mm/dd/yy" and the time as "hh:mm:ss", nine bytes each */
char* _strdate(char* text) _RT(_strdate);
char* _strtime(char* text) _RT(_strtime);

/* Takes the time zone from the variable TZ, as the first function that needs it does: "CET-1CEST",
   with a rule for daylight saving time if it differs from the default:
   ",3,-1,0,7200,10,-1,0,10800,3600" are month, week, weekday and second of its start, the same for
   its end, and the shift in seconds. The default is what America had until 2006, from the first
   Sunday of April to the last one of October. What it has had since 2007 is "America/New_York", or
   "EST5EDT,3,2,0,7200,11,1,0,7200,3600". What else the host understands, as in "Europe/Berlin",
   means the same here. Without TZ the machine's zone holds, and the variables keep their first
   values. */
void _tzset(void) _RT(_tzset);
extern long _timezone _RT(_timezone); /* seconds west of UTC */
extern int _daylight _RT(_daylight);
extern char* _tzname[2] _RT(_tzname);

_RT_END
#endif
