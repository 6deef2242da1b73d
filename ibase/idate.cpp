#include "idate.hpp"
#include "platform/kernel/system.h"
#include "runtel.hpp"
#include "timetext.hpp"

namespace {

constexpr long LAST_JULIAN_DAY = 2361221;

struct YearMonthDay
{
    long year; // counted through 0
    int month, day;
};

// Years that are counted through 0, from those that skip it and back.
long countedYear(int year) { return year > 0 ? year : year + 1L; }
int namedYear(long year) { return static_cast<int>(year > 0 ? year : year - 1); }

// Both calendars begin their years in March, so that the leap day is the last one, and count from
// the March of this year.
constexpr long FIRST_YEAR = -4800, JULIAN_START = 32083, GREGORIAN_START = 32045;
constexpr long DAYS_IN_FIVE_MONTHS = 153, DAYS_IN_FOUR_YEARS = 1461, DAYS_IN_400_YEARS = 146097;

// How many days of the year are over when so many months are.
long daysBefore(long months) { return (DAYS_IN_FIVE_MONTHS * months + 2) / 5; }

// Day and month may lie outside their ranges. Days that were skipped in 1752 are the last one
// before them.
long dayNumber(long year, int month, long day)
{
    long january = month < 3;
    long passed = year - FIRST_YEAR - january;
    long days = day + daysBefore(month + 12 * january - 3) + 365 * passed + passed / 4;
    long julian = days - JULIAN_START;
    if (julian <= LAST_JULIAN_DAY)
        return julian;
    long gregorian = days - passed / 100 + passed / 400 - GREGORIAN_START;
    return gregorian > LAST_JULIAN_DAY ? gregorian : LAST_JULIAN_DAY;
}

// The way back. Dividing 4 * days + 3 by the days of four years or centuries leaves the leap day to
// the last of them.
YearMonthDay dateOf(long number)
{
    long days = number + JULIAN_START - 1;
    if (number > LAST_JULIAN_DAY) {
        days = number + GREGORIAN_START - 1;
        const long centuries = (4 * days + 3) / DAYS_IN_400_YEARS;
        days += centuries - centuries / 4; // with the leap days that they went without
    }
    const long passed = (4 * days + 3) / DAYS_IN_FOUR_YEARS;
    const long inYear = days - passed * DAYS_IN_FOUR_YEARS / 4;
    const long months = (5 * inYear + 2) / DAYS_IN_FIVE_MONTHS;
    const long january = months >= 10;
    return {FIRST_YEAR + passed + january, static_cast<int>(months + 3 - 12 * january),
            static_cast<int>(inYear - daysBefore(months) + 1)};
}

}

IDate::IDate(Month month, int day, int year)
    : days(static_cast<std::uint32_t>(dayNumber(countedYear(year), month, day)))
{}

IDate::IDate(int year, int dayOfYear) : IDate(january, 1, year) { *this += dayOfYear - 1; }

IDate IDate::today()
{
    long now = runtel::time(nullptr);
    const runtel::tm* local = runtel::localtime(&now);
    return IDate(local->tm_year + 1900, local->tm_yday + 1);
}

int IDate::year() const { return namedYear(dateOf(days).year); }
IDate::Month IDate::monthOfYear() const { return static_cast<Month>(dateOf(days).month); }
int IDate::dayOfMonth() const { return dateOf(days).day; }
int IDate::dayOfYear() const { return static_cast<int>(*this - IDate(january, 1, year()) + 1); }

IDate::operator CellDate() const
{
    return {static_cast<std::uint8_t>(dayOfMonth()), static_cast<std::uint8_t>(monthOfYear()),
            static_cast<std::uint16_t>(year())};
}

IString IDate::monthName() const { return monthName(monthOfYear()); }
IString IDate::dayName() const { return dayName(dayOfWeek()); }

IString IDate::monthName(Month month)
{
    runtel::tm time = {};
    time.tm_mon = month - 1;
    return timeText("%B", time);
}

IString IDate::dayName(DayOfWeek day)
{
    runtel::tm time = {};
    time.tm_wday = (day + 1) % 7;
    return timeText("%A", time);
}

// Not known for years before the clock's first.
static bool isSummerTime(runtel::tm time)
{
    time.tm_isdst = -1;
    return runtel::mktime(&time) != -1 && time.tm_isdst;
}

IString IDate::asString(const char* format) const
{
    runtel::tm time = {};
    time.tm_year = year() - 1900;
    time.tm_mon = monthOfYear() - 1;
    time.tm_mday = dayOfMonth();
    time.tm_wday = (dayOfWeek() + 1) % 7;
    time.tm_yday = dayOfYear() - 1;
    time.tm_isdst = isSummerTime(time);
    return timeText(format, time);
}

IString IDate::asString(YearStyle style) const
{
    static constexpr const char* orders[] = {"%m-%d-%y", "%d-%m-%y", "%y-%m-%d"};
    const CountryCode own = {0, 0};
    CountryInfo country;
    size_t length;
    DosQueryCtryInfo(sizeof country, &own, &country, &length);
    IString format = orders[country.fsDateFmt < 3 ? country.fsDateFmt : 0];
    format[3] = format[6] = country.dateSeparator[0];
    if (style == yyyy)
        format.change("y", "Y");
    return asString(static_cast<const char*>(format));
}

IBase::Boolean IDate::isLeapYear(int year) { return daysInMonth(february, year) == 29; }

int IDate::daysInYear(int year)
{
    long counted = countedYear(year);
    return static_cast<int>(dayNumber(counted + 1, january, 1) - dayNumber(counted, january, 1));
}

int IDate::daysInMonth(Month month, int year)
{
    long counted = countedYear(year);
    long next =
        month == december ? dayNumber(counted + 1, january, 1) : dayNumber(counted, month + 1, 1);
    return static_cast<int>(next - dayNumber(counted, month, 1));
}

IBase::Boolean IDate::isValid(Month month, int day, int year)
{
    if (month < january || month > december || !year)
        return false;
    IDate date(month, day, year);
    return date.year() == year && date.monthOfYear() == month && date.dayOfMonth() == day;
}

IBase::Boolean IDate::isValid(int year, int dayOfYear)
{
    return year && dayOfYear > 0 && dayOfYear <= daysInYear(year);
}
