// A calendar date, held as the number of days since 1 January 4713 BC. The calendar is the Julian
// one until 2 September 1752 and the Gregorian one from the next day, 14 September, on. No year is
// 0: -1 is 1 BC.
//
//   const IDate birthday(10, IDate::december, 1815);
//   const long days = IDate::today() - birthday;
//   const IString text = birthday.asString("%d %B %Y");
#pragma once
#include "istring.hpp"

struct CellDate // as containers keep it
{
    std::uint8_t day, month;
    std::uint16_t year;
};

class IDate : public IBase
{
public:
    enum Month {
        january = 1,
        february,
        march,
        april,
        may,
        june,
        july,
        august,
        september,
        october,
        november,
        december
    };
    enum DayOfWeek { monday, tuesday, wednesday, thursday, friday, saturday, sunday };
    enum YearStyle : std::uint8_t { yy, yyyy };

    // Days that the month doesn't have go on into the next: 31 February is 2 or 3 March. isValid()
    // tells before.
    IDate(Month month, int day, int year);
    IDate(int day, Month month, int year) : IDate(month, day, year) {}
    IDate(int year, int dayOfYear);
    explicit IDate(unsigned long julianDate) : days(static_cast<std::uint32_t>(julianDate)) {}
    IDate(const CellDate& date) : IDate(static_cast<Month>(date.month), date.day, date.year) {}
    static IDate today();

    unsigned long julianDate() const { return days; }
    DayOfWeek dayOfWeek() const { return static_cast<DayOfWeek>(days % 7); }
    int year() const;
    Month monthOfYear() const;
    int dayOfMonth() const;
    int dayOfYear() const;
    operator CellDate() const;

    // Names and texts are English until runtel::setlocale(), of runtel.hpp, takes another locale;
    // std::setlocale() doesn't reach them. Formats are strftime's, where "%V" counts weeks from the
    // first Monday of the year. The week of ISO 8601, often one more, is
    // ((date + (IDate::thursday - date.dayOfWeek())).dayOfYear() + 6) / 7.
    IString monthName() const;
    IString dayName() const;
    static IString monthName(Month month);
    static IString dayName(DayOfWeek day);
    IString asString(const char* format) const;
    // In the order and with the separator of the country in the environment (LC_ALL, LC_TIME or
    // LANG), which runtel::setlocale() doesn't change.
    IString asString(YearStyle style = yy) const;

    static Boolean isLeapYear(int year);
    static int daysInYear(int year);
    static int daysInMonth(Month month, int year);
    static Boolean isValid(Month month, int day, int year);
    static Boolean isValid(int day, Month month, int year) { return isValid(month, day, year); }
    static Boolean isValid(int year, int dayOfYear);

    auto operator<=>(const IDate& other) const { return days <=> other.days; }
    Boolean operator==(const IDate& other) const { return days == other.days; }

    IDate& operator+=(long count) { return days += static_cast<std::uint32_t>(count), *this; }
    IDate& operator-=(long count) { return *this += -count; }
    IDate operator+(long count) const { return IDate(*this) += count; }
    IDate operator-(long count) const { return IDate(*this) -= count; }
    long operator-(const IDate& other) const { return long{days} - long{other.days}; }

private:
    std::uint32_t days;
};

template <>
struct std::hash<IDate>
{
    std::size_t operator()(const IDate& date) const noexcept
    {
        return static_cast<std::size_t>(date.julianDate());
    }
};
