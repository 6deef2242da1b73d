// Days and years.
#pragma once
#include <stdint.h>
#include <time.h>

enum : int64_t {
    SECONDS_PER_DAY = 86400,
    EARLIEST_LOCAL_TIME = -SECONDS_PER_DAY, // in the west 1969 goes on while 1970 has begun in UTC
};

int64_t daysBeforeYear(int64_t year); // since 1970
// How many days of the year lie before a month, counted from 0.
int daysBeforeMonth(int64_t year, int month);
inline int weekdayOf(int64_t day) { return (day % 7 + 11) % 7; } // 1970 began on a Thursday

// Fills all but tm_isdst. False for a time before the earliest, or a year that does not fit.
bool breakDown(int64_t seconds, struct tm* time);
// Fields may lie outside their ranges. All years before 1969 are the same.
int64_t secondsOf(const struct tm& time);
