/*
 * Checks dates as day numbers, calendar fields and text, and times as seconds of a day. The
 * calendar tests turn numbers into fields and back through the different constructors, so both
 * directions must agree, also across the days left out in September 1752. What depends on the time
 * zone or on the user's locale runs in a child process, whose environment is given when it starts
 * and whose output is compared by the parent.
 */
#include "check.h"
#include "idate.hpp"
#include "istring.hpp"
#include "itime.hpp"
#include "runtel.hpp"
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <sstream>

TEST("days are counted through both calendars")
{
    struct
    {
        unsigned long number;
        int year, month, day, dayOfYear;
        IDate::DayOfWeek weekday;
    } cases[] = {
        {0, -4713, 1, 1, 1, IDate::monday},           {1721423, -1, 12, 31, 366, IDate::friday},
        {1721424, 1, 1, 1, 1, IDate::saturday},       {2361221, 1752, 9, 2, 246, IDate::wednesday},
        {2361222, 1752, 9, 14, 247, IDate::thursday}, {2361330, 1752, 12, 31, 355, IDate::sunday},
        {2440588, 1970, 1, 1, 1, IDate::thursday},    {2460370, 2024, 2, 29, 60, IDate::thursday},
        {3182088, 4000, 2, 28, 59, IDate::monday},
    };
    for (auto& row : cases) {
        check::Case label(row.number);
        IDate date(row.number);
        CHECK_EQUAL(date.year(), row.year);
        CHECK_EQUAL(date.monthOfYear(), row.month);
        CHECK_EQUAL(date.dayOfMonth(), row.day);
        CHECK_EQUAL(date.dayOfYear(), row.dayOfYear);
        CHECK_EQUAL(date.dayOfWeek(), row.weekday);
        auto month = static_cast<IDate::Month>(row.month);
        CHECK_EQUAL(IDate(month, row.day, row.year).julianDate(), row.number);
        CHECK_EQUAL(IDate(row.day, month, row.year).julianDate(), row.number);
        CHECK_EQUAL(IDate(row.year, row.dayOfYear).julianDate(), row.number);
    }
    // 8 September 1752 never existed and falls back to the last day before the gap, the 2nd.
    CHECK_EQUAL(IDate(IDate::september, 8, 1752).julianDate(), 2361221);
    // A day number past the end of its year runs on into the next one.
    CHECK(IDate(2023, 366) == IDate(IDate::january, 1, 2024));
}

TEST("every day follows the one before")
{
    IDate before(0UL);
    // The step changes with the number, giving 1, 3, 7, 15, 18 and so on. Strides of 1 to 12 days
    // keep the loop short without settling on one weekday or day of the month.
    for (unsigned long number = 1; number < 3'000'000; number += 1 + number % 13) {
        IDate date(number);
        IDate again(date.monthOfYear(), date.dayOfMonth(), date.year());
        if (again != date || !IDate::isValid(date.monthOfYear(), date.dayOfMonth(), date.year()) ||
            date <= before)
            CHECK_EQUAL(again.julianDate(), number);
        before = date;
    }
}

TEST("years, months and days are known to be valid")
{
    // Until 1752 every fourth year is a leap year, so 1700 is one and 1800 isn't. As there is no
    // year 0, year -1 takes its place in the cycle.
    CHECK(IDate::isLeapYear(-1) && IDate::isLeapYear(1700) && IDate::isLeapYear(2000));
    CHECK(!IDate::isLeapYear(1800) && !IDate::isLeapYear(1900) && !IDate::isLeapYear(2023));
    CHECK_EQUAL(IDate::daysInYear(1752), 355);
    CHECK_EQUAL(IDate::daysInYear(2024), 366);
    CHECK_EQUAL(IDate::daysInMonth(IDate::september, 1752), 19);
    CHECK_EQUAL(IDate::daysInMonth(IDate::december, -1), 31);
    CHECK(IDate::isValid(IDate::february, 29, 2024) && !IDate::isValid(IDate::february, 29, 2023));
    CHECK(!IDate::isValid(IDate::september, 10, 1752) && !IDate::isValid(IDate::may, 1, 0));
    CHECK(!IDate::isValid(IDate::may, 0, 2000) &&
          !IDate::isValid(static_cast<IDate::Month>(13), 1, 1));
    CHECK(IDate::isValid(2024, 366) && !IDate::isValid(2023, 366) && !IDate::isValid(0, 1));
}

TEST("dates move by days and are apart by days")
{
    IDate date(IDate::december, 31, 1999);
    CHECK((date + 1) == IDate(IDate::january, 1, 2000));
    CHECK_EQUAL((date - 365).year(), 1998);
    // The difference is signed: the left date is one day earlier.
    CHECK_EQUAL(date - IDate(IDate::january, 1, 2000), -1);
    CellDate cell = date;
    CHECK(cell.day == 31 && cell.month == 12 && cell.year == 1999 && IDate(cell) == date);
}

CHILD(namesZones)
{
    for (IDate::Month month : {IDate::january, IDate::july})
        std::puts(IDate(month, 1, 2025).asString("%H %Z"));
    return 0;
}

TEST("a date knows whether it is summer time")
{
    // The rule is spelt out in the variable, from the last Sunday of March to that of October, so
    // January and July fall on different sides without any zone file.
    const char* variables[] = {"TZ=CET-1CEST,M3.5.0,M10.5.0/3", nullptr};
    CHECK_EQUAL(check::run(namesZones, "", variables).output, "00 CET\n00 CEST\n");
}

// Runs as a child because it changes the time zone of its whole process.
CHILD(choosesZone)
{
    setenv("TZ", "JST-9", true);
    tzset();
    const std::time_t start = 0;
    std::puts(IDate(IDate::january, 1, 2025).asString("%Z"));
    // The zone is nine hours east of UTC, so second 0 is 9 o'clock. Any other hour would mean that
    // asString() had left a different zone behind.
    std::printf("%d\n", std::localtime(&start)->tm_hour);
    return 0;
}

TEST("dates leave the program in the time zone that it has chosen")
{
    CHECK_EQUAL(check::run(choosesZone, "").output, "JST\n9\n");
}

TEST("dates are written in any year, with the locale's names")
{
    IDate date(IDate::march, 5, 2001);
    CHECK_EQUAL(date.asString("%A, %e %B %Y (%j)"), "Monday,  5 March 2001 (064)");
    CHECK_EQUAL(date.asString(""), "");
    CHECK_EQUAL(date.asString("%"), "%");
    CHECK_EQUAL(IDate(IDate::july, 4, 1776).asString("%a %d %b %y %Y"), "Thu 04 Jul 76 1776");
    CHECK_EQUAL(IDate(IDate::january, 1, 2500).asString("%A %j"), "Friday 001");
    // 200 characters of format grow to 600 of text, so neither a fixed buffer nor the length of
    // the format would do for the result.
    IString longFormat = IString::replicate("%A", 100);
    CHECK_EQUAL(date.asString(static_cast<const char*>(longFormat)),
                IString::replicate("Monday", 100));
    CHECK_EQUAL(date.asString(IDate::yyyy).length(), 10);
    CHECK_EQUAL(date.asString().length(), 8);
    std::ostringstream out;
    out << date << ' ' << ITime(13, 5, 9);
    CHECK_EQUAL(out.str().c_str(), date.asString() + " 13:05:09");

    CHECK(runtel::setlocale(runtel::DATES, "de_DE"));
    CHECK_EQUAL(date.monthName() + IDate::dayName(IDate::sunday), "MärzSonntag");
    CHECK_EQUAL(ITime(13, 5).asString("%p"), "");
    // The locale outlasts the test, so the names have to be set back for whatever runs next in
    // this process.
    runtel::setlocale(runtel::DATES, "C");
}

TEST("times go round at midnight")
{
    // 86340 + 90 is 86430 seconds, and taking off a day of 86400 leaves 30.
    CHECK_EQUAL((ITime(23, 59, 0) + 90).asSeconds(), 30);
    CHECK_EQUAL(ITime(-1).asSeconds(), 86399);
    CHECK_EQUAL(ITime(-86400).asSeconds(), 0);
    CHECK((ITime(23, 0) + ITime(2, 0)) == ITime(1, 0));
    CHECK((ITime(1, 0) - ITime(2, 0)) == ITime(23, 0));
    // Each field may overflow: 90000 + 3660 + 61 is 93721 seconds, less a day 7321, which is
    // 2:02:01.
    ITime time(25, 61, 61);
    CHECK(time.hours() == 2 && time.minutes() == 2 && time.seconds() == 1);
    CellTime cell = time;
    CHECK(cell.hours == 2 && cell.reserved == 0 && ITime(cell) == time && time < ITime(3, 0));
}

CHILD(writesDate)
{
    std::puts(IDate(IDate::april, 1, 2024).asString());
    return 0;
}

TEST("dates are written as the user's country does, also where the host lacks its locale")
{
    const char* const japanese[] = {"LC_ALL=ja_JP.UTF-8", nullptr};
    const char* const german[] = {"LC_ALL=de_DE.UTF-8", nullptr};
    CHECK_EQUAL(check::run(writesDate, "", japanese).output, "24/04/01\n");
    CHECK_EQUAL(check::run(writesDate, "", german).output, "01.04.24\n");
}
