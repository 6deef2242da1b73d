// How the time of day differs from UTC.
#pragma once
#include <localeobjects.h>

// Another zone than the one of TZ, as a locale brings it. It holds until the next one, until null
// sends it away, or until _tzset does.
void bringZone(const TodRule* rule);

struct LocalTime
{
    int64_t seconds; // since 1970 on the local clock
    int daylight;    // as in tm_isdst
};

LocalTime localTime(int64_t utc);
// For a time that the local clock shows twice, daylight says which is meant. Corrects one that it
// never shows.
int64_t utcTimeOf(LocalTime& local);

// Minutes of standard time west of UTC.
int minutesWest();

// What the zone in force is called. Without daylight saving time it has one name.
const char* nameOfZone(bool isDaylight);
