// Dates and times as text and back, in the "C" locale.
#include "check.h"
#include <stdlib.h>
#include <string.h>
#include <time.h>
#include <wchar.h>

// Works out the expected date without the library. Month counts from 1 and the year is the full
// one, while struct tm wants 0 to 11 and years since 1900. tm_isdst stays 0.
static struct tm at(int year, int month, int day, int hour = 0, int minute = 0, int second = 0)
{
    struct tm time = {second, minute, hour, day, month - 1, year - 1900, 0, 0, 0};
    static constexpr int before[] = {0, 31, 59, 90, 120, 151, 181, 212, 243, 273, 304, 334};
    bool isLeap = (year % 4 == 0 && year % 100 != 0) || year % 400 == 0;
    // 1 March 2024 is day 59 + 0 + 1 = 60, counted from 0; the leap day matters only after
    // February.
    time.tm_yday = before[month - 1] + day - 1 + (isLeap && month > 2);
    int past = year - 1;
    // Each past year moves the weekday by one, each leap year by one more. For 5 March 2023 the
    // sum is 2022 + 505 - 20 + 5 + 63 + 1 = 2576, which 7 divides, so the result is 0, a Sunday.
    time.tm_wday = (past + past / 4 - past / 100 + past / 400 + time.tm_yday + 1) % 7;
    return time;
}

TEST("strftime writes each conversion")
{
    struct
    {
        const char* format;
        struct tm time;
        const char* text;
    } cases[] = {
        {"%a %b %e", at(2023, 3, 5), "Sun Mar  5"},
        {"%A, %d %B %Y", at(1999, 12, 31), "Friday, 31 December 1999"},
        {"%c|%x|%X|%r", at(2024, 2, 29, 13, 5, 9),
         "Thu Feb 29 13:05:09 2024|02/29/24|13:05:09|01:05:09 PM"},
        {"%I%p %H%M%S %R %T %D", at(2001, 7, 4), "12AM 000000 00:00 00:00:00 07/04/01"},
        {"%U %W %V", at(2023, 1, 1), "01 00 01"},
        {"%U %W", at(2023, 1, 2), "01 01"},
        {"%C %y %j %u %w %h", at(1895, 12, 29), "18 95 363 7 0 Dec"},
        {"%EC%Ey %EY %Ex %EX %Ec", at(2005, 1, 2, 3, 4, 5),
         "2005 2005 01/02/05 03:04:05 Sun Jan 02 03:04:05 2005"},
        {"%Od %OH", at(2005, 1, 2, 3), "02 03"},
        {"%Od", at(2005, 1, -2), "-02"},
        {"%q %Eq %Oq %n%t%% %", at(2005, 1, 2), "%q %Eq %Oq \n\t% %"},
    };
    char text[200];
    // Unknown conversions such as %q and a lone % at the end are to be copied as they stand.
    for (auto& row : cases) {
        check::Case label(row.format);
        CHECK_EQUAL(strftime(text, sizeof text, row.format, &row.time), strlen(row.text));
        CHECK_EQUAL(text, row.text);
    }
}

TEST("strftime answers 0 for a text that does not fit, and ends what it has stored")
{
    struct tm time = at(2023, 3, 5);
    char text[8] = "......";
    // The year and the zero fill all five places, so the minus sign no longer fits.
    CHECK_EQUAL(strftime(text, 5, "%Y-%m", &time), 0);
    CHECK_EQUAL(text, "2023");
    CHECK_EQUAL(strftime(text, 8, "%Y-%m", &time), 7);
    // With no room at all nothing may be written, not even a zero; the text of the call before
    // stays.
    CHECK_EQUAL(strftime(text, 0, "%Y", &time), 0);
    CHECK_EQUAL(text, "2023-03");

    wchar_t wide[8];
    CHECK_EQUAL(wcsftime(wide, 8, L"%Y-%m", &time), 7);
    CHECK_EQUAL(wcscmp(wide, L"2023-03"), 0);
    // The size counts wide characters, and seven leave no place for the zero.
    CHECK_EQUAL(wcsftime(wide, 7, L"%Y-%m", &time), 0);
}

TEST("%Z names the zone of TZ")
{
    static char zone[] = "TZ=GMT0";
    _putenv(zone);
    _tzset();
    time_t now = 1'000'000'000;
    char text[20];
    strftime(text, sizeof text, "%Z", localtime(&now));
    CHECK_EQUAL(text, "GMT");
}

TEST("strptime reads what the format says and leaves the rest alone")
{
    struct
    {
        const char *format, *text, *rest;
        int year, month, day, hour;
    } cases[] = {
        {"%Y-%m-%d %H", "2024-2-29 17!", "!", 124, 1, 29, 17},
        {" %b %d", "  June 30", "", -1, 5, 30, -1},
        {"%a %B", "wednesday SEPTEMBER", "", -1, 8, -1, -1},
        {"%I %p", "12 AM", "", -1, -1, -1, 0},
        {"%p %I", "AM 12", "", -1, -1, -1, 0},
        {"%I:%p", "4:pm", "", -1, -1, -1, 16},
        {"%y", "05", "", 5, -1, -1, -1},
        {"%D", "07/04/76", "", 76, 6, 4, -1},
        {"%c", "Thu Feb 29 13:05:09 2024", "", 124, 1, 29, 13},
        {"%Ey %Om", "12 11", "", 12, 10, -1, -1},
    };
    for (auto& row : cases) {
        check::Case label(row.text);
        // A field that still holds -1 afterwards was not set by the format.
        struct tm time = {-1, -1, -1, -1, -1, -1, -1, -1, -1};
        const char* rest = strptime(row.text, row.format, &time);
        CHECK_EQUAL(rest, row.rest);
        CHECK_EQUAL(time.tm_year, row.year);
        CHECK_EQUAL(time.tm_mon, row.month);
        CHECK_EQUAL(time.tm_mday, row.day);
        CHECK_EQUAL(time.tm_hour, row.hour);
    }
    struct tm time = {};
    CHECK(strptime("2024-12-31", "%Y-%m-%d", &time));
    // Nothing in the format names the day of the year; it has to follow from the date, and the
    // last day of a leap year is 365.
    CHECK_EQUAL(time.tm_yday, 365);
    // Null is expected for conversions with nothing between them, numbers out of range, unknown
    // names, texts that end early, and formats that are unknown or cut off.
    static constexpr const char* mismatches[][2] = {
        {"%H%M", "1230"}, {"%d", "32"},
        {"%b", "Jux"},    {"%p %I", "AM 13"},
        {"%p%H", "AM13"}, {"%Y-%m", "2024-"},
        {"%q", "q"},      {"%", "%"},
        {"%Eq", "1"},     {"%Y", "99999999999999999999"}};
    for (auto [format, text] : mismatches) {
        check::Case label(format);
        CHECK(!strptime(text, format, &time));
    }
}

TEST("strptime reads back what strftime writes")
{
    for (int year = 1900; year < 2100; year += 7)
        for (int month = 1; month <= 12; ++month) {
            struct tm time = at(year, month, month * 2, month + 8, 59, year % 60), read = {};
            char text[100];
            CHECK(strftime(text, sizeof text, "%A %e %b %C %Y %r %j %Z", &time));
            // Replaces the longer text, which only had to fit, by one with enough in it to restore
            // every field.
            CHECK(strftime(text, sizeof text, "%A %e %b %Y %r", &time));
            CHECK(strptime(text, "%A %e %b %Y %r", &read));
            CHECK(memcmp(&read, &time, sizeof time) == 0);
        }
}
