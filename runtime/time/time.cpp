// The time of day and its texts.
#include "platform/kernel/system.h"
#include "runtime/core/crtglobaldata.hpp"
#include "runtime/core/crtlocaldata.hpp"
#include "runtime/time/calendar.hpp"
#include "runtime/time/timezone.hpp"
#include <stdio.h>
#include <sys/timeb.h>

time_t time(time_t* result)
{
    time_t now = utcSeconds();
    if (result)
        *result = now;
    return now;
}

clock_t clock() { return millisecondCount() - crtGlobal.startMilliseconds; }

double difftime(time_t end, time_t start) { return static_cast<double>(end - start); }

// gmtime and localtime share this one record, so a later call overwrites what an earlier one
// returned. It can be null, and both callers check for that.
static struct tm* resultBuffer()
{
    return static_cast<struct tm*>(ownedBuffer(crtLocal.timeRecord, sizeof(struct tm)));
}

struct tm* gmtime(const time_t* time)
{
    struct tm* result = time ? resultBuffer() : nullptr;
    if (!result || *time < 0 || !breakDown(*time, result))
        return nullptr;
    result->tm_isdst = 0;
    return result;
}

static bool breakDownLocally(time_t time, struct tm* result)
{
    LocalTime local = localTime(time);
    result->tm_isdst = local.daylight;
    // East of UTC a time just before 1970 may already show 1970 locally: -1800 in a zone an hour
    // ahead gives 1800. -1 stays refused, as it is what mktime returns for failure.
    bool isSince1970 = time >= 0 || (local.seconds >= 0 && time != -1);
    return isSince1970 && breakDown(local.seconds, result);
}

struct tm* localtime(const time_t* time)
{
    struct tm* result = time ? resultBuffer() : nullptr;
    return result && breakDownLocally(*time, result) ? result : nullptr;
}

time_t mktime(struct tm* time)
{
    LocalTime local = {secondsOf(*time), time->tm_isdst};
    if (local.seconds < EARLIEST_LOCAL_TIME)
        return -1;
    time_t result = utcTimeOf(local);
    // utcTimeOf may have corrected local, so the fields are rewritten from it and brought into
    // range: 32 January becomes 1 February. breakDown leaves tm_isdst alone, so that is set
    // afterwards.
    if (result < 0 || !breakDown(local.seconds, time))
        return -1;
    time->tm_isdst = local.daylight;
    return result;
}

static const char* nameOf(const char* names, int number, int count)
{
    // The names are packed three letters each, so number 2 starts at offset 6, "Tue". The caller
    // must print only three letters, as no zero follows them.
    return number >= 0 && number < count ? names + number * 3 : "???";
}

char* asctime(const struct tm* time)
{
    constexpr int LONGEST = 80; // 26 with fields in their ranges
    char* text = time ? ownedBuffer(crtLocal.timeText, LONGEST) : nullptr;
    if (!text)
        return nullptr;
    sprintf(text, "%.3s %.3s %2d %.2d:%.2d:%.2d %.4ld\n",
            nameOf("SunMonTueWedThuFriSat", time->tm_wday, 7),
            nameOf("JanFebMarAprMayJunJulAugSepOctNovDec", time->tm_mon, 12), time->tm_mday,
            time->tm_hour, time->tm_min, time->tm_sec, 1900L + time->tm_year);
    return text;
}

// A time that localtime refuses reaches asctime as null and gives null.
char* ctime(const time_t* time) { return asctime(localtime(time)); }

char* _strdate(char* text)
{
    struct tm now;
    breakDownLocally(time(nullptr), &now);
    // Takes nine bytes with the terminator. tm_year counts from 1900, so 124 prints as 24.
    sprintf(text, "%.2d/%.2d/%.2d", now.tm_mon + 1, now.tm_mday, now.tm_year % 100);
    return text;
}

char* _strtime(char* text)
{
    struct tm now;
    breakDownLocally(time(nullptr), &now);
    sprintf(text, "%.2d:%.2d:%.2d", now.tm_hour, now.tm_min, now.tm_sec);
    return text;
}

void _ftime(struct timeb* result)
{
    UtcTime now;
    utcTime(&now);
    result->time = now.seconds;
    // Rounding down keeps 999'999'999 at 999 instead of a full second.
    result->millitm = now.nanoseconds / 1'000'000;
    result->timezone = minutesWest();
    result->dstflag = localTime(now.seconds).daylight;
}
