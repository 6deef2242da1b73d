/*
 * Compares two clock calls with each other, and checks that a run of system values is written only
 * as far as the buffer reaches.
 */
#include "check.h"
#include "platform/kernel/system.h"
#include <ctime>

TEST("the two clocks tell the same moment")
{
    UtcTime utc;
    DateTime local;
    CHECK_EQUAL(utcTime(&utc), NO_ERROR);
    CHECK_EQUAL(DosGetDateTime(&local), NO_ERROR);
    // timegm carries the surplus: 23:30 with 300 minutes west becomes minute 330, which is 04:30
    // on the next day.
    tm fields = {.tm_sec = local.seconds,
                 .tm_min = local.minutes + local.minutesWest,
                 .tm_hour = local.hours,
                 .tm_mday = local.day,
                 .tm_mon = local.month - 1,
                 .tm_year = local.year - 1900};
    CHECK(timegm(&fields) - utc.seconds <= 1);
}

TEST("system values come in runs and never overrun the buffer")
{
    // Eight bytes hold two values, so the 77 behind them has to stay.
    uint32_t values[3] = {0, 0, 77};
    CHECK_EQUAL(DosQuerySysInfo(QSV_BOOT_DRIVE, QSV_NUMPROCESSORS, values, 8), NO_ERROR);
    CHECK_EQUAL(values[0], 3);
    CHECK(values[1] >= 1);
    CHECK_EQUAL(values[2], 77);
    CHECK_EQUAL(DosQuerySysInfo(QSV_VERSION_MAJOR, QSV_TIME_LOW, values, 8), ERROR_BUFFER_OVERFLOW);
}
