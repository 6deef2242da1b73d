/*
 * Checks the calendar functions against known times in several zones. setZone puts TZ into the
 * environment and has the library read it again; the zone then holds for later conversions in the
 * process, so a test that depends on it sets its own first. Where the zone must be there from the
 * start, the checks run in a child process that is given TZ.
 */
#include "check.h"
#include "tests/runtime/randomvalues.h"
#include <initializer_list>
#include <stdlib.h>
#include <string.h>
#include <sys/timeb.h>
#include <time.h>

static void setZone(const char* zone)
{
    // Static, so that the text outlives the call, as putenv in POSIX needs. It has room for zones
    // of up to 96 characters.
    static char entry[100];
    strcpy(entry, "TZ=");
    strcat(entry, zone);
    _putenv(entry);
    _tzset();
}

TEST("the variable TZ sets names, offset and rule")
{
    struct
    {
        const char* zone;
        long seconds;
        int daylight;
        const char *standard, *summer;
    } cases[] = {
        {"EST5EDT", 18000, 1, "EST", "EDT"},
        {"GMT0", 0, 0, "GMT", ""},
        {"UTC", 0, 0, "UTC", ""},
        {"XYZ-1:30", -1800, 0, "XYZ", ""},
        {"ABC5555555", -1800, 0, "XYZ", ""}, // no zone is so far away
        {"<+03>-3", -10800, 0, "+03", ""},
        {"CET-1CEST,M3.5.0,M10.5.0/3", -3600, 1, "CET", "CEST"},
        {"CET-1CEST,13,-1,0,7200,10,-1,0,10800,3600", -3600, 1, "CET", "CES"},
        {"", 18000, 1, "EST", "EDT"},
    };
    // The order of the rows matters: the zone that is refused must leave all values as the row
    // before it set them.
    for (auto& row : cases) {
        check::Case label(row.zone);
        setZone(row.zone);
        CHECK_EQUAL(_timezone, row.seconds);
        CHECK_EQUAL(_daylight, row.daylight);
        CHECK_EQUAL(_tzname[0], row.standard);
        CHECK_EQUAL(_tzname[1], row.summer);
        struct timeb now;
        _ftime(&now);
        if (*row.zone)
            CHECK_EQUAL(now.timezone, row.seconds / 60);
    }
}

// After the names come month, week, weekday and second of the day for the start, the same for the
// end, and the shift in seconds. Week -1 is the last, weekday 0 Sunday, and 7200 two o'clock.
static constexpr char EUROPE[] = "CET-1CEST,3,-1,0,7200,10,-1,0,10800,3600";
static constexpr char WEDNESDAYS[] = "AAA0BBB,3,1,3,0,11,2,3,3600,3600";
// Summer lasts over the turn of the year, so January lies within it.
static constexpr char SOUTH[] = "AAA0BBB,10,1,0,7200,4,1,0,10800,3600";

TEST("local time follows the zone's rule")
{
    struct
    {
        const char* zone;
        time_t time;
        const char* text;
        // -1 is expected for GMT0, which has no summer time, and 0 outside the summer of a zone
        // that has one; both 1 and 2 occur within it.
        int daylight;
    } cases[] = {
        {"GMT0", 0, "Thu Jan  1 00:00:00 1970\n", -1},
        {"GMT0", 4102444800, "Fri Jan  1 00:00:00 2100\n", -1},
        {"EST5EDT", 0, "Wed Dec 31 19:00:00 1969\n", 0},
        {"EST5EDT", 1136073599, "Sat Dec 31 18:59:59 2005\n", 0},
        {"EST5EDT", 1143961199, "Sun Apr  2 02:59:59 2006\n", 1},
        {"CET-1CEST,M3.5.0,M10.5.0/3", 1143334800, "Sun Mar 26 03:00:00 2006\n", 1},
        {EUROPE, 1143334799, "Sun Mar 26 01:59:59 2006\n", 0},
        {EUROPE, 1143334800, "Sun Mar 26 03:00:00 2006\n", 1},
        {EUROPE, 1161997199, "Sat Oct 28 02:59:59 2006\n", 2},
        {EUROPE, 1162083599, "Sun Oct 29 02:59:59 2006\n", 2},
        {EUROPE, 1162083600, "Sun Oct 29 02:00:00 2006\n", 0},
        {WEDNESDAYS, 1772582400, "Wed Mar  4 01:00:00 2026\n", 1},
        {SOUTH, 1767225600, "Thu Jan  1 01:00:00 2026\n", 2},
    };
    // The EUROPE rows step over each change by one second: 01:59:59 is followed by 03:00:00 in
    // March, 02:59:59 by 02:00:00 in October.
    for (auto& row : cases) {
        check::Case label(row.text);
        setZone(row.zone);
        struct tm* local = localtime(&row.time);
        CHECK_EQUAL(local->tm_isdst, row.daylight);
        CHECK_EQUAL(ctime(&row.time), row.text);
    }
    time_t none = -1, early = -1000;
    CHECK(!localtime(&none));
    CHECK(!gmtime(nullptr));
    setZone("EST5EDT");
    // Time 0 is accepted above although it falls in 1969 in this zone, so it is the negative
    // number that is refused, not the year.
    CHECK(!localtime(&early));
    CHECK(!asctime(nullptr));
}

TEST("mktime undoes localtime, in each zone and the machine's own")
{
    static constexpr const char* zones[] = {EUROPE, WEDNESDAYS, SOUTH, "EST5EDT", "GMT0", ""};
    Random random;
    for (const char* zone : zones) {
        check::Case label(zone);
        setZone(zone);
        for (int i = 0; i < 20000; ++i) {
            // The first hundred times, a quarter of an hour apart, cover the day after time 0,
            // when a western zone can still be in 1969.
            time_t time = i < 100 ? i * 900 : random.word() % (100L * 365 * 86400);
            // A copy, since mktime changes its argument and the library may use its own struct
            // again.
            struct tm local = *localtime(&time);
            CHECK_EQUAL(mktime(&local), time);
        }
    }
}

TEST("mktime puts fields in order and knows hours that the clock skips or repeats")
{
    setZone(EUROPE);
    struct tm date = {0, 0, 12, 32, 0, 124, 0, 0, 0};
    mktime(&date);
    CHECK_EQUAL(asctime(&date), "Thu Feb  1 12:00:00 2024\n");
    // Month -10 of 2024 is March 2023, and one second before its first day is the end of February.
    date = {-1, 0, 0, 1, -10, 124, 0, 0, 0};
    mktime(&date);
    CHECK_EQUAL(asctime(&date), "Tue Feb 28 23:59:59 2023\n");
    // The clock skips 02:30 on this day. Taken as winter time it is 01:30 UTC, which the summer
    // clock shows as 03:30.
    date = {0, 30, 2, 26, 2, 106, 0, 0, 0};
    CHECK_EQUAL(mktime(&date), 1143336600);
    CHECK_EQUAL(asctime(&date), "Sun Mar 26 03:30:00 2006\n");
    date = {0, 30, 2, 29, 9, 106, 0, 0, 0};
    CHECK_EQUAL(mktime(&date), 1162085400);
    // The last field chooses between the two times of 02:30: 1 gives the summer one, 3600 seconds
    // earlier.
    date = {0, 30, 2, 29, 9, 106, 0, 0, 1};
    CHECK_EQUAL(mktime(&date), 1162081800);
    for (int year : {69, 70}) { // in Europe 1970 begins before time does
        date = {0, 0, 0, 1, 0, year, 0, 0, 0};
        CHECK_EQUAL(mktime(&date), -1);
    }
    setZone("IST-1GMT0,M10.5.0,M3.5.0/1"); // Ireland's winter time is the shifted one
    // Both read 01:30 on the clock, one before and one after the change, so only tm_isdst tells
    // mktime which is meant.
    for (const time_t time : {1729989000, 1729992600}) {
        date = *localtime(&time);
        CHECK_EQUAL(mktime(&date), time);
    }
}

CHILD(livesByItsVariable)
{
    time_t winter = 1710936000;
    // Nothing here has called _tzset; the zone comes from the child's environment.
    CHECK_EQUAL(ctime(&winter), "Wed Mar 20 13:00:00 2024\n");
    return 0;
}

TEST("TZ is read before a program asks for it")
{
    const char* variables[] = {"TZ=CET-1CEST,3,-1,0,7200,10,-1,0,10800,3600", nullptr};
    CHECK_EQUAL(check::run(livesByItsVariable, "", variables).errors, "");
}

// A rule that only the host understands.
CHILD(livesByTheHostsZone)
{
    time_t summer = 1143334800;
    CHECK_EQUAL(ctime(&summer), "Sun Mar 26 03:00:00 2006\n");
    _tzset();
    CHECK_EQUAL(ctime(&summer), "Sun Mar 26 03:00:00 2006\n");
    CHECK_EQUAL(localtime(&summer)->tm_isdst, 1);

    struct tm skipped = {0, 30, 2, 26, 2, 106, 0, 0, 0};
    CHECK_EQUAL(mktime(&skipped), 1143336600);
    CHECK_EQUAL(skipped.tm_hour, 3);
    for (int daylight = 0; daylight < 2; ++daylight) {
        struct tm repeated = {0, 30, 2, 29, 9, 106, 0, 0, daylight};
        CHECK_EQUAL(mktime(&repeated), daylight ? 1162081800 : 1162085400);
        CHECK_EQUAL(repeated.tm_isdst, daylight);
    }
    return 0;
}

TEST("without a zone of the program's own the machine's holds")
{
    const char* variables[] = {"TZ=CET-1CEST,M3.5.0,M10.5.0/3", nullptr};
    CHECK_EQUAL(check::run(livesByTheHostsZone, "", variables).errors, "");
}

TEST("the clock runs")
{
    time_t now;
    CHECK_EQUAL(time(&now), now);
    CHECK(now > 1'700'000'000);
    struct timeb exact;
    _ftime(&exact);
    CHECK(exact.time - now < 1000);
    CHECK(exact.millitm < 1000);
    CHECK(clock() >= 0 && clock() < 1'000'000);
    CHECK_EQUAL(difftime(5, 7), -2.0);
    char text[9];
    CHECK_EQUAL(strspn(_strdate(text), "0123456789/"), 8);
    CHECK_EQUAL(strspn(_strtime(text), "0123456789:"), 8);
}
