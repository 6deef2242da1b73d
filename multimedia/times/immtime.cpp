/*
 * Converts times between a stored 32-bit count and milliseconds, seconds or packed bytes. The
 * format constructors turn a command value into that count and hand it to IMMTime, so times made
 * from different formats can be added and compared directly. In the packed classes the field
 * methods split what the virtual commandValue() returns, so the rounding done there carries into
 * their text. Arithmetic and comparison first check that both times are valid and raise otherwise,
 * while assignment copies an invalid time as it is.
 */
#include "immtime.hpp"
#include "iexcept.hpp"
#include "istring.hpp"
#include "platform/media/sound/mediatime.h"

// ---- Any time

IMMTime::IMMTime(unsigned long mediaTime)
    : value(static_cast<std::uint32_t>(mediaTime)), valid(value != invalidValue)
{
    // An invalid time still holds 0, so mediaTime() and the field methods give zeros for it; only
    // the flag tells it from a real time of 0.
    if (!valid)
        value = 0;
}

IMMTime& IMMTime::operator=(const IMMTime& other)
{
    // Only the count and the flag are copied, both read through virtual calls. A derived object
    // keeps its own data, such as a frame rate.
    if (this != &other) {
        setMediaTime(other.mediaTime());
        valid = other.isValid();
    }
    return *this;
}

static constexpr unsigned long hourInMs = 3600000, minuteInMs = 60000, secondInMs = 1000;

// Adding 1 before dividing by 3 rounds to the nearest millisecond: 4 units give 5 / 3 = 1, and 5
// units give 6 / 3 = 2.
static std::uint32_t asMilliseconds(std::uint32_t mediaTime) { return (mediaTime + 1) / 3; }
static std::uint32_t fromMilliseconds(unsigned long milliseconds)
{
    // 0x55555555 is the largest number whose triple fits in 32 bits. The test comes before the
    // multiplication, so a larger count becomes 0 instead of wrapping.
    return milliseconds <= 0x55555555 ? static_cast<std::uint32_t>(3 * milliseconds) : 0;
}

unsigned long IMMTime::hours() const { return asMilliseconds(value) / hourInMs; }
// Each field takes the remainder of the next larger unit first: 270000 units are 90000 ms, which
// leaves 1 minute here and 30 in seconds().
unsigned long IMMTime::minutes() const { return asMilliseconds(value) % hourInMs / minuteInMs; }
unsigned long IMMTime::seconds() const { return asMilliseconds(value) % minuteInMs / secondInMs; }
unsigned long IMMTime::milliseconds() const { return asMilliseconds(value) % secondInMs; }
// Rounds to the nearest hundredth: 994 ms give 99 and 995 ms give 100, so the result runs from 0
// to 100.
unsigned long IMMTime::hundredths() const { return (milliseconds() + 5) / 10; }
unsigned long IMMTime::count() const { return asMilliseconds(value); }
// Leaves the valid flag as it was; setting a count does not by itself make an invalid time valid.
void IMMTime::setCount(unsigned long count) { value = fromMilliseconds(count); }

static IString digits(unsigned long number, unsigned width)
{
    return IString(number).rightJustify(width, '0');
}

IString IMMTime::asString() const
{
    // The qualified calls bypass overrides, so all four fields come from the same millisecond
    // count even in a derived class that rounds to its own units. 270000 units give "0:01:30.000".
    return IString(IMMTime::hours()) + ":" + digits(IMMTime::minutes(), 2) + ":" +
           digits(IMMTime::seconds(), 2) + "." + digits(IMMTime::milliseconds(), 3);
}

// ---- Calculating and comparing

void IMMTime::requireValid(const IMMTime& other, const ICaller& caller) const
{
    // The caller's name and number go into the exception, so it points at the operator that was
    // used and not at this helper.
    if (!isValid() || !other.isValid())
        IException::assertState("isValid() && time.isValid()",
                                IExceptionLocation::in("immtime", caller));
}

IMMTime IMMTime::operator+(const IMMTime& time) const
{
    requireValid(time, {"IMMTime::operator+(const IMMTime&) const", 257});
    // The constructor cuts the sum to 32 bits, and a sum that comes to invalidValue makes the
    // result invalid. The result is a plain IMMTime, whatever the operands were.
    return IMMTime(value + time.mediaTime());
}
IMMTime IMMTime::operator-(const IMMTime& time) const
{
    requireValid(time, {"IMMTime::operator-(const IMMTime&) const", 268});
    // Unsigned subtraction: if the other time is later, the difference wraps modulo 2^32 and does
    // not become negative.
    return IMMTime(value - time.mediaTime());
}
IMMTime& IMMTime::operator+=(const IMMTime& time)
{
    requireValid(time, {"IMMTime::operator+=(const IMMTime&)", 279});
    // Changes the count in place, so the object keeps its class and format, and the flag stays
    // true from the check above.
    setMediaTime(value + time.mediaTime());
    return *this;
}
IMMTime& IMMTime::operator-=(const IMMTime& time)
{
    requireValid(time, {"IMMTime::operator-=(const IMMTime&)", 291});
    setMediaTime(value - time.mediaTime());
    return *this;
}

IBase::Boolean IMMTime::operator<(const IMMTime& time) const
{
    requireValid(time, {"IMMTime::operator<(const IMMTime&) const", 303});
    // Both sides are in the same unit, so no conversion is needed: 1000 ms and 1 second both hold
    // 3000.
    return value < time.value;
}
IBase::Boolean IMMTime::operator>(const IMMTime& time) const
{
    requireValid(time, {"IMMTime::operator>(const IMMTime&) const", 314});
    return value > time.value;
}
IBase::Boolean IMMTime::operator==(const IMMTime& time) const
{
    requireValid(time, {"IMMTime::operator==(const IMMTime&) const", 325});
    return value == time.value;
}
IBase::Boolean IMMTime::operator!=(const IMMTime& time) const
{
    requireValid(time, {"IMMTime::operator!=(const IMMTime&) const", 336});
    return value != time.value;
}
IBase::Boolean IMMTime::operator<=(const IMMTime& time) const
{
    requireValid(time, {"IMMTime::operator<=(const IMMTime&) const", 347});
    return value <= time.value;
}
IBase::Boolean IMMTime::operator>=(const IMMTime& time) const
{
    requireValid(time, {"IMMTime::operator>=(const IMMTime&) const", 358});
    return value >= time.value;
}

// ---- Formats

// A command value that says that there is no time, or the time that its fields make.
static unsigned long timeOr(unsigned long commandValue, std::uint32_t time)
{
    // Compares the low 32 bits only, so the mark is also found where unsigned long is wider.
    // Returned unchanged, it makes the IMMTime constructor mark the time as invalid.
    return static_cast<std::uint32_t>(commandValue) == IMMTime::invalidValue ? commandValue : time;
}

// Without timeOr, 0xFFFFFFFF would be treated as a count that is too large and become a valid time
// of 0.
IMMMillisecondTime::IMMMillisecondTime(unsigned long milliseconds)
    : IMMTime(timeOr(milliseconds, fromMilliseconds(milliseconds)))
{}
unsigned long IMMMillisecondTime::commandValue() const { return IMMTime::count(); }

// The mask drops the highest byte, leaving hours, minutes and seconds; 1:02:03 is 0x030201. timeOr
// gets the unmasked value, as the mask would hide the invalid mark.
IMMHourMinSecTime::IMMHourMinSecTime(unsigned long commandValue)
    : IMMTime(timeOr(commandValue, unpackHours(commandValue & 0xFFFFFF)))
{}
// Adds 50 units, 1/60 second, before packing, so the fields can differ from those of the bare
// count.
unsigned long IMMHourMinSecTime::commandValue() const { return packHours(mediaTime() + 50); }
unsigned long IMMHourMinSecTime::hours() const { return fieldOf(commandValue(), 0); }
unsigned long IMMHourMinSecTime::minutes() const { return fieldOf(commandValue(), 1); }
unsigned long IMMHourMinSecTime::seconds() const { return fieldOf(commandValue(), 2); }
unsigned long IMMHourMinSecTime::count() const
{
    return 3600 * hours() + 60 * minutes() + seconds();
}
void IMMHourMinSecTime::setCount(unsigned long seconds)
{
    // The limit is the largest number of seconds whose product fits in 32 bits; the division tests
    // this without overflowing.
    setMediaTime(seconds <= invalidValue / MEDIA_SECOND ? MEDIA_SECOND * seconds : 0);
}
IString IMMHourMinSecTime::asString() const
{
    return IString(hours()) + ":" + digits(minutes(), 2) + ":" + digits(seconds(), 2);
}

IMMMinSecFrameTime::IMMMinSecFrameTime(unsigned long commandValue)
    : IMMTime(timeOr(commandValue, unpackDiscTime(commandValue)))
{}
unsigned long IMMMinSecFrameTime::commandValue() const { return packDiscTime(mediaTime()); }
unsigned long IMMMinSecFrameTime::minutes() const { return fieldOf(commandValue(), 0); }
unsigned long IMMMinSecFrameTime::seconds() const { return fieldOf(commandValue(), 1); }
unsigned long IMMMinSecFrameTime::frames() const { return fieldOf(commandValue(), 2); }
IString IMMMinSecFrameTime::asString() const
{
    return IString(minutes()) + ":" + digits(seconds(), 2) + "." + digits(frames(), 3);
}

// ---- Films

unsigned long packedHMSFFromMediaTime(unsigned long mediaTime, unsigned long framesPerSecond)
{
    // packHours takes the units in one frame, for example 3000 / 25 = 120. The rate must not be 0,
    // and above 3000 the quotient would be 0.
    return packHours(mediaTime + 63, MEDIA_SECOND / framesPerSecond);
}
unsigned long mediaTimeFromPackedHMSF(unsigned long packed, unsigned long framesPerSecond)
{
    // Unlike packHours, unpackHours takes the frame rate itself and not the units in a frame.
    return unpackHours(packed, static_cast<std::uint32_t>(framesPerSecond));
}

// The base is built before rate is set, so the conversion has to use the parameter and not the
// member.
IMMHourMinSecFrameTime::IMMHourMinSecFrameTime(unsigned long commandValue,
                                               unsigned long framesPerSecond)
    : IMMTime(timeOr(commandValue, mediaTimeFromPackedHMSF(commandValue, framesPerSecond))),
      rate(framesPerSecond)
{}
unsigned long IMMHourMinSecFrameTime::commandValue() const
{
    return packedHMSFFromMediaTime(mediaTime(), rate);
}
unsigned long IMMHourMinSecFrameTime::hours() const { return fieldOf(commandValue(), 0); }
unsigned long IMMHourMinSecFrameTime::minutes() const { return fieldOf(commandValue(), 1); }
unsigned long IMMHourMinSecFrameTime::seconds() const { return fieldOf(commandValue(), 2); }
unsigned long IMMHourMinSecFrameTime::frames() const { return fieldOf(commandValue(), 3); }
unsigned long IMMHourMinSecFrameTime::count() const
{
    // At 25 frames a second, 0:01:02 and 3 frames give 25 * 62 + 3 = 1553.
    return rate * (3600 * hours() + 60 * minutes() + seconds()) + frames();
}
void IMMHourMinSecFrameTime::setCount(unsigned long frames)
{
    // The reverse of count(): at 25 frames a second, 1553 frames are 62 seconds and 3 frames,
    // packed as 0, 1, 2 and 3.
    const unsigned long seconds = frames / rate;
    const auto packed =
        packFields(seconds / 3600, seconds % 3600 / 60, seconds % 60, frames % rate);
    setMediaTime(mediaTimeFromPackedHMSF(packed, rate));
    // Here a new count also makes a time valid that was made without one.
    setValid(true);
}
IString IMMHourMinSecFrameTime::asString() const
{
    return IString(hours()) + ":" + digits(minutes(), 2) + ":" + digits(seconds(), 2) + "." +
           digits(frames(), 2);
}

// These round to their nearest frame.
IMMHourMinSecFrame24Time::IMMHourMinSecFrame24Time(unsigned long commandValue)
    : IMMHourMinSecFrameTime(commandValue, 24)
{}
unsigned long IMMHourMinSecFrame24Time::commandValue() const
{
    return packHours(mediaTime() + 63, 125);
}
IMMHourMinSecFrame25Time::IMMHourMinSecFrame25Time(unsigned long commandValue)
    : IMMHourMinSecFrameTime(commandValue, 25)
{}
unsigned long IMMHourMinSecFrame25Time::commandValue() const
{
    // A frame has 120 units at this rate and 60 is half of it, where the base class would add 63.
    // The inherited fields, count() and asString() follow, since they call commandValue()
    // virtually.
    return packHours(mediaTime() + 60, 120);
}
IMMHourMinSecFrame30Time::IMMHourMinSecFrame30Time(unsigned long commandValue)
    : IMMHourMinSecFrameTime(commandValue, 30)
{}
unsigned long IMMHourMinSecFrame30Time::commandValue() const
{
    return packHours(mediaTime() + 50, 100);
}
