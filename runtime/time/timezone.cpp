#include "runtime/time/timezone.hpp"
#include "platform/kernel/system.h"
#include "runtime/core/crtglobaldata.hpp"
#include "runtime/time/calendar.hpp"
#include <stdlib.h>
#include <string.h>

static constinit char standardName[4] = "EST";
static constinit char daylightName[4] = "EDT";
static constinit TodRule fromVariable = {
    .minutesWest = 300,
    .standardName = standardName,
    .daylightName = daylightName,
    .startMonth = 4,
    .endMonth = 10,
    .startWeek = 1,
    .endWeek = -1,
    .startDay = 0,
    .endDay = 0,
    .startTime = 3600,
    .endTime = 7200,
    .shift = 3600,
};
static constinit const TodRule* chosenRule = nullptr; // null for the host's zone
static constinit bool isZoneChosen = false;

constinit long _timezone = 18000;
constinit int _daylight = 1;
constinit char* _tzname[2] = {standardName, daylightName};

static bool hasDaylightTime(const TodRule& rule) { return rule.daylightName && *rule.daylightName; }

// Where in the year a rule's day begins, in seconds.
static int64_t startOfDay(int64_t year, int month, int week, int day)
{
    int first = daysBeforeMonth(year, month - 1), end = daysBeforeMonth(year, month);
    int found = first + day - 1;
    if (week > 0)
        found = first + (day + 7 - weekdayOf(daysBeforeYear(year) + first)) % 7 + (week - 1) * 7;
    else if (week < 0)
        found =
            end - 1 - (weekdayOf(daysBeforeYear(year) + end - 1) + 7 - day) % 7 + (week + 1) * 7;
    return found * SECONDS_PER_DAY;
}

// A time of the standard clock in the year of daylight saving time. The clock that people use skips
// the first of these and shows the last one twice.
enum DaylightState { STANDARD, FIRST_SHIFT, DAYLIGHT, LAST_SHIFT };

static DaylightState stateAt(const TodRule& rule, int64_t seconds)
{
    struct tm date;
    if (!breakDown(seconds, &date))
        return STANDARD;
    int64_t year = int64_t{date.tm_year} + 1900;
    int64_t now = seconds - daysBeforeYear(year) * SECONDS_PER_DAY;
    int64_t start =
        startOfDay(year, rule.startMonth, rule.startWeek, rule.startDay) + rule.startTime;
    int64_t end = startOfDay(year, rule.endMonth, rule.endWeek, rule.endDay) + rule.endTime;
    if (now >= start && now < start + rule.shift)
        return FIRST_SHIFT;
    if (now >= end - rule.shift && now < end)
        return LAST_SHIFT;
    bool isWithin = start < end ? now >= start && now < end : now >= start || now < end;
    return isWithin ? DAYLIGHT : STANDARD;
}

static LocalTime localTimeBy(const TodRule& rule, int64_t utc)
{
    int64_t standard = utc - rule.minutesWest * 60L;
    if (!hasDaylightTime(rule))
        return {standard, -1};
    DaylightState state = stateAt(rule, standard);
    if (state == STANDARD || state == LAST_SHIFT)
        return {standard, STANDARD};
    return {standard + rule.shift, state};
}

static int64_t utcTimeBy(const TodRule& rule, LocalTime& local)
{
    int64_t utc = local.seconds + rule.minutesWest * 60L;
    if (!hasDaylightTime(rule)) {
        local.daylight = -1;
        return utc;
    }
    DaylightState state = stateAt(rule, local.seconds);
    if (state == LAST_SHIFT && local.daylight == 0)
        state = STANDARD;
    local.daylight = state;
    if (state == FIRST_SHIFT)
        local.seconds += rule.shift;
    return state == DAYLIGHT || state == LAST_SHIFT ? utc - rule.shift : utc;
}

static LocalTime machineTime(int64_t utc)
{
    ZoneOffset offset = zoneOffset(utc);
    return {utc - offset.secondsWest, offset.isDaylight};
}

// The offset is the one of the day before or of the day after, and in doubt the earlier one.
static int64_t utcOfMachineTime(LocalTime& local)
{
    ZoneOffset before = zoneOffset(local.seconds - SECONDS_PER_DAY);
    ZoneOffset after = zoneOffset(local.seconds + SECONDS_PER_DAY);
    int64_t earlier = local.seconds + before.secondsWest;
    int64_t later = local.seconds + after.secondsWest;
    bool isLater = machineTime(later).seconds == local.seconds;
    bool isEarlier = machineTime(earlier).seconds == local.seconds;
    // Some zones, as Ireland's, take their winter time for the one with another shift.
    bool saysLater = local.daylight >= 0 && (local.daylight > 0) == after.isDaylight;
    bool meansLater = isLater && (!isEarlier || saysLater);
    int64_t utc = meansLater ? later : earlier;
    local = machineTime(utc);
    return utc;
}

// The host's zone holds where TZ names none.
static void startWithHostZone()
{
    chosenRule = nullptr;
    _tzset();
}

// The program need not have called _tzset. The lock is held over forks, unlike one of the
// compiler's.
static const TodRule* ruleInForce()
{
    static constinit bool isStarted = false;
    if (!__atomic_load_n(&isStarted, __ATOMIC_ACQUIRE)) {
        CrtSemGuard guard(crtGlobal.locks.timeZone);
        if (!isZoneChosen)
            startWithHostZone();
        __atomic_store_n(&isStarted, true, __ATOMIC_RELEASE);
    }
    return chosenRule;
}

LocalTime localTime(int64_t utc)
{
    const TodRule* const rule = ruleInForce();
    return rule ? localTimeBy(*rule, utc) : machineTime(utc);
}

int64_t utcTimeOf(LocalTime& local)
{
    const TodRule* const rule = ruleInForce();
    return rule ? utcTimeBy(*rule, local) : utcOfMachineTime(local);
}

int minutesWest() { return (ruleInForce() ? _timezone : hostZone().secondsWest) / 60; }

const char* nameOfZone(bool isDaylight)
{
    const TodRule* const rule = ruleInForce();
    const HostZone host = rule ? HostZone{0, rule->standardName, rule->daylightName} : hostZone();
    const char* const daylight = host.daylightName;
    return isDaylight && daylight && *daylight ? daylight : host.standardName;
}

// Hours, minutes and seconds, each with a sign of its own. Passes over what it has read. False for
// more than a day.
static bool readOffset(const char*& text, long (&parts)[3])
{
    for (long& part : parts) {
        char* end;
        part = strtol(text, &end, 10);
        if (part < -SECONDS_PER_DAY || part > SECONDS_PER_DAY)
            return false;
        text = end;
        if (*text != ':')
            break;
        ++text;
    }
    const long seconds = parts[0] * 3600 + parts[1] * 60 + parts[2];
    return seconds >= -SECONDS_PER_DAY && seconds <= SECONDS_PER_DAY;
}

static bool isDayValid(int month, int week, int day)
{
    bool isDay = week == 0 ? day >= 1 && day <= 31 : day >= 0 && day <= 6;
    return month >= 1 && month <= 12 && week >= -4 && week <= 4 && isDay;
}

// Nine numbers, each behind a comma. A rule that is not whole changes nothing.
static void readRule(const char* text)
{
    int32_t numbers[9];
    for (int32_t& number : numbers) {
        char* end;
        if (*text++ != ',')
            return;
        const long value = strtol(text, &end, 10);
        number = static_cast<int32_t>(value);
        if (end == text || number != value)
            return;
        text = end;
    }
    auto [startMonth, startWeek, startDay, startTime, endMonth, endWeek, endDay, endTime, shift] =
        numbers;
    if (*text || !isDayValid(startMonth, startWeek, startDay) ||
        !isDayValid(endMonth, endWeek, endDay))
        return;
    fromVariable.startMonth = startMonth;
    fromVariable.startWeek = startWeek;
    fromVariable.startDay = startDay;
    fromVariable.startTime = startTime;
    fromVariable.endMonth = endMonth;
    fromVariable.endWeek = endWeek;
    fromVariable.endDay = endDay;
    fromVariable.endTime = endTime;
    fromVariable.shift = shift;
}

// Takes a rule, or the host's zone, and what the program's variables say of it.
static void chooseZone(const TodRule* rule, const char* standard, const char* daylight,
                       long secondsWest)
{
    chosenRule = rule;
    isZoneChosen = true;
    _timezone = secondsWest;
    _daylight = *daylight != '\0';
    _tzname[0] = const_cast<char*>(standard);
    _tzname[1] = const_cast<char*>(daylight);
}

// Names keep three letters.
static const char* passName(const char* text, char (&name)[4])
{
    size_t length = strspn(text, "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz");
    size_t kept = length < 3 ? length : 3;
    memcpy(name, text, kept);
    name[kept] = '\0';
    return text + length;
}

// Names of the host's files with zones, and rules as the host writes them.
static bool isMeantForHost(const char* value)
{
    char name[4];
    bool isLongName = !*passName(value, name) && strlen(value) > 3;
    return isLongName || strpbrk(value, "/_<") || *value == ':' || strstr(value, ",M") ||
           strstr(value, ",J");
}

static void chooseHostZone(const char* value)
{
    setHostZone(value);
    if (!*value) {
        chooseZone(nullptr, "EST", "EDT", 18000);
        return;
    }
    const HostZone host = hostZone();
    chooseZone(nullptr, host.standardName, host.daylightName, host.secondsWest);
}

void _tzset()
{
    const char* const value = getenv("TZ") ?: "";
    if (!*value || isMeantForHost(value)) {
        chooseHostZone(value);
        return;
    }
    char standard[4], daylight[4];
    long parts[3] = {};
    const char* rest = passName(value, standard);
    if (strlen(value) < 3 || !readOffset(rest, parts))
        return;
    rest = passName(rest, daylight);
    if (*rest)
        readRule(rest);
    auto [hours, minutes, seconds] = parts;
    fromVariable.minutesWest = hours * 60 + minutes + (seconds + 30) / 60;
    strcpy(standardName, standard);
    strcpy(daylightName, daylight);
    chooseZone(&fromVariable, standardName, daylightName, hours * 3600 + minutes * 60 + seconds);
}

void bringZone(const TodRule* rule)
{
    if (rule)
        chooseZone(rule, rule->standardName, rule->daylightName ?: "", rule->minutesWest * 60L);
    else if (chosenRule && chosenRule != &fromVariable)
        startWithHostZone();
}
