/*
 * Answers the time of day, a steady millisecond count, the host's time zone and a few system
 * values. Local times all come from hostLocalTime, and setHostZone changes the TZ variable under
 * hostZoneLock. The host counts offsets east of UTC while the records here count west, so each
 * offset changes its sign on the way.
 */
#include "platform/kernel/base/localtime.h"
#include "platform/kernel/system.h"
#include "platform/kernel/threads/processinfo.h"
#include <algorithm>
#include <cerrno>
#include <cstdlib>
#include <cstring>
#include <unistd.h>

int64_t utcSeconds() { return time(nullptr); }

ReturnCode utcTime(UtcTime* now)
{
    timespec time;
    clock_gettime(CLOCK_REALTIME, &time);
    *now = {time.tv_sec, static_cast<uint32_t>(time.tv_nsec)};
    return NO_ERROR;
}

ZoneOffset zoneOffset(int64_t utc)
{
    tm local = {};
    hostLocalTime(utc, local);
    return {static_cast<int32_t>(-local.tm_gmtoff), local.tm_isdst > 0};
}

// Looks at twelve moments, 30 days apart and going back from now, to meet both standard and
// daylight time. The latest name of each kind is kept; one that is never met stays "".
HostZone hostZone()
{
    constexpr int MONTH = 30 * 86400;
    HostZone zone = {0, "", ""};
    const time_t now = time(nullptr);
    for (int month = 0; month < 12; ++month) {
        tm local = {};
        hostLocalTime(now - month * MONTH, local);
        const char*& name = local.tm_isdst > 0 ? zone.daylightName : zone.standardName;
        if (*name)
            continue;
        name = local.tm_zone;
        if (local.tm_isdst == 0)
            zone.secondsWest = -local.tm_gmtoff;
    }
    return zone;
}

// The environment is a row of zero-terminated strings that an empty one ends.
static const char* zoneAtStart()
{
    const char* entry = processInfo().environment;
    while (*entry && strncmp(entry, "TZ=", 3) != 0)
        entry += strlen(entry) + 1;
    return *entry ? entry + 3 : "";
}

void setHostZone(const char* value)
{
    Locked lock(hostZoneLock);
    // With no news, the zone stays that the program may have chosen by the host's own functions.
    static char* known = strdup(zoneAtStart());
    // A failed strdup leaves null here, and the next call then sets the variable again.
    if (!known || strcmp(known, value) != 0) {
        free(known);
        known = strdup(value);
        *value ? setenv("TZ", value, true) : unsetenv("TZ");
    }
    // Runs without news as well, so that a TZ which the program changed itself takes effect.
    tzset();
}

ReturnCode DosGetDateTime(DateTime* now)
{
    UtcTime utc;
    utcTime(&utc);
    tm local;
    hostLocalTime(utc.seconds, local);
    now->year = local.tm_year + 1900;
    now->month = local.tm_mon + 1;
    now->day = local.tm_mday;
    now->weekday = local.tm_wday;
    now->hours = local.tm_hour;
    now->minutes = local.tm_min;
    // A leap second may come as 60.
    now->seconds = std::min(local.tm_sec, 59);
    now->hundredths = utc.nanoseconds / 10'000'000;
    // An offset of 5:30 hours east is 19800 seconds and becomes -330.
    now->minutesWest = -local.tm_gmtoff / 60;
    return NO_ERROR;
}

int64_t millisecondCount()
{
    timespec time;
    // This clock doesn't jump when somebody sets the time of day.
    clock_gettime(CLOCK_MONOTONIC, &time);
    return time.tv_sec * 1000 + time.tv_nsec / 1'000'000;
}

static uint32_t systemValue(uint32_t value)
{
    switch (value) {
    case QSV_VERSION_MAJOR:
        return 1;
    case QSV_VERSION_MINOR:
        return 0;
    case QSV_VERSION_REVISION:
        return 0;
    case QSV_MS_COUNT:
        // Cut to 32 bits, so 4294967295 is followed by 0.
        return millisecondCount();
    case QSV_TIME_LOW:
        return time(nullptr);
    case QSV_BOOT_DRIVE:
        return 3; // C:
    case QSV_NUMPROCESSORS:
        return sysconf(_SC_NPROCESSORS_ONLN);
    // Only QSV_PAGE_SIZE gets here, as DosQuerySysInfo refuses values outside the enumeration's
    // range.
    default:
        return sysconf(_SC_PAGESIZE);
    }
}

ReturnCode DosQuerySysInfo(SystemValue first, SystemValue last, uint32_t* values, size_t size)
{
    if (first < QSV_VERSION_MAJOR || last > QSV_PAGE_SIZE || first > last)
        return ERROR_INVALID_PARAMETER;
    // Values 11 to 12 need (12 - 11 + 1) * 4 = 8 bytes.
    if (size < (last - first + 1) * sizeof *values)
        return ERROR_BUFFER_OVERFLOW;
    for (uint32_t value = first; value <= last; ++value)
        *values++ = systemValue(value);
    return NO_ERROR;
}
