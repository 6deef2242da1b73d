// A time of day in seconds. Arithmetic goes round at midnight.
//
//   const ITime start(8, 30), end = start + ITime(1, 15);
//   const IString text = end.asString("%H:%M"); // "09:45"
#pragma once
#include "istring.hpp"

struct CellTime // as containers keep it
{
    std::uint8_t hours, minutes, seconds, reserved;
};

class ITime : public IBase
{
public:
    ITime(long seconds) : count(withinDay(seconds)) {}
    // The 60L makes the sum a long. Values past their usual range carry over: 25 hours become 1
    // o'clock.
    ITime(unsigned hours, unsigned minutes, unsigned seconds = 0)
        : ITime((hours * 60L + minutes) * 60L + seconds)
    {}
    // The reserved byte is not looked at.
    ITime(const CellTime& time) : ITime(time.hours, time.minutes, time.seconds) {}
    static ITime now();

    long asSeconds() const { return count; }
    unsigned hours() const { return static_cast<unsigned>(count) / 3600; }
    unsigned minutes() const { return static_cast<unsigned>(count) % 3600 / 60; }
    unsigned seconds() const { return static_cast<unsigned>(count) % 60; }
    operator CellTime() const;

    // As strftime writes it in the current locale.
    IString asString(const char* format = "%X") const;

    auto operator<=>(const ITime& other) const { return count <=> other.count; }
    Boolean operator==(const ITime& other) const { return count == other.count; }

    // Both counts are below a day, so the sum is below 172800, and the constructor brings it back
    // into the day.
    ITime& operator+=(const ITime& other) { return *this = ITime(long{count} + other.count); }
    ITime& operator-=(const ITime& other) { return *this = ITime(long{count} - other.count); }
    ITime operator+(const ITime& other) const { return ITime(*this) += other; }
    ITime operator-(const ITime& other) const { return ITime(*this) -= other; }

private:
    static std::int32_t withinDay(long seconds)
    {
        constexpr long DAY = 86400;
        // The remainder of a negative number is negative or zero in C++, so a day is added before
        // the second one: -3600 becomes 82800, which is 23:00.
        return static_cast<std::int32_t>((seconds % DAY + DAY) % DAY);
    }

    // From 0 to 86399. The casts to unsigned rely on this, and so does comparison, as each time of
    // day has just one count.
    std::int32_t count;
};

template <>
struct std::hash<ITime>
{
    std::size_t operator()(const ITime& time) const noexcept
    {
        // Equal times have equal counts and so equal hashes.
        return static_cast<std::size_t>(time.asSeconds());
    }
};
