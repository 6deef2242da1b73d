// Days and years.
#pragma once
#include <stdint.h>
#include <time.h>

enum : int64_t { SECONDS_PER_DAY = 86400 };

int64_t daysBeforeYear(int64_t year); // since 1970
// How many days of the year lie before a month, counted from 0.
int daysBeforeMonth(int64_t year, int month);
inline int weekdayOf(int64_t day) { return (day + 4) % 7; } // 1970 began on a Thursday

// Fills all but tm_isdst. False for a time before 1970, or a year that does not fit.
bool breakDown(int64_t seconds, struct tm* time);
// Fields may lie outside their ranges. A negative result means a time before 1970.
int64_t secondsOf(const struct tm& time);
