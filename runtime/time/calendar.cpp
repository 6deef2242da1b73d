/*
 * Turns seconds since 1970 into calendar fields and back, knowing nothing of zones. breakDown
 * estimates the year and the month low and then corrects them. Both directions rest on
 * daysBeforeYear and daysBeforeMonth, which count from 1970 and from 1 January.
 */
#include "runtime/time/calendar.hpp"
#include <limits.h>
#include <stdint.h>

enum { FIRST_YEAR = 1970, TM_YEAR_0 = 1900, DAYS_BEFORE_1970 = 719162 };

int64_t daysBeforeYear(int64_t year)
{
    int64_t passed = year - 1;
    return passed * 365 + passed / 4 - passed / 100 + passed / 400 - DAYS_BEFORE_1970;
}

int daysBeforeMonth(int64_t year, int month)
{
    static constexpr short days[] = {0, 31, 59, 90, 120, 151, 181, 212, 243, 273, 304, 334, 365};
    bool isLeap = year % 4 == 0 && (year % 100 != 0 || year % 400 == 0);
    return days[month] + (isLeap && month > 1);
}

static int64_t yearOf(int64_t day)
{
    int64_t year = FIRST_YEAR - (day < 0) + day / 366;
    while (daysBeforeYear(year + 1) <= day)
        year += 1 + (day - daysBeforeYear(year + 1)) / 366;
    return year;
}

bool breakDown(int64_t seconds, struct tm* time)
{
    if (seconds < EARLIEST_LOCAL_TIME)
        return false;
    // Division rounds toward zero, so a remainder below zero takes one day more: second -1 is day
    // -1 with 86399 seconds left, 23:59:59.
    int64_t day = seconds / SECONDS_PER_DAY - (seconds % SECONDS_PER_DAY < 0);
    int rest = seconds - day * SECONDS_PER_DAY;
    int64_t year = yearOf(day);
    if (year - TM_YEAR_0 > INT_MAX)
        return false;

    time->tm_year = year - TM_YEAR_0;
    time->tm_yday = day - daysBeforeYear(year);
    time->tm_wday = weekdayOf(day);
    // No month is longer than 31 days, so this is right or one too low. Day 59 of 2023 gives 1,
    // and as 59 days lie before March, it becomes 2.
    time->tm_mon = time->tm_yday / 31;
    time->tm_mon += time->tm_yday >= daysBeforeMonth(year, time->tm_mon + 1);
    time->tm_mday = time->tm_yday - daysBeforeMonth(year, time->tm_mon) + 1;
    time->tm_hour = rest / 3600;
    time->tm_min = rest / 60 % 60;
    time->tm_sec = rest % 60;
    return true;
}

int64_t secondsOf(const struct tm& time)
{
    int64_t year = int64_t{time.tm_year} + TM_YEAR_0 + time.tm_mon / 12;
    int month = time.tm_mon % 12;
    // Month -1 is December of the year before.
    if (month < 0) {
        month += 12;
        --year;
    }
    if (year < FIRST_YEAR - 1)
        return INT64_MIN;
    int64_t day = daysBeforeYear(year) + daysBeforeMonth(year, month) + time.tm_mday - 1;
    return day * SECONDS_PER_DAY + int64_t{time.tm_hour} * 3600 + int64_t{time.tm_min} * 60 +
           time.tm_sec;
}
