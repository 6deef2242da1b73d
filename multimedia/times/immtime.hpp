// Positions and lengths as media devices have them. All times count units of 1/3000 second; each
// class writes and reads them in one of the formats that a device can be set to.
//
//   const IMMTime length = IMMMillisecondTime(90000);
//   const unsigned long minutes = length.minutes(), seconds = length.seconds(); // 1 and 30
#pragma once
#include "ivbase.hpp"

struct ICaller;

class IMMTime : public IVBase
{
public:
    // The device's own numbers.
    enum Format : std::uint32_t {
        millisecondFormat = 1,
        mediaTimeFormat,
        hourMinSecFormat,
        minSecFrameFormat,
        trackMinSecFrameFormat = 6,
        hourMinSecFrame24Format,
        hourMinSecFrame25Format,
        hourMinSecFrame30Format,
    };

    static constexpr std::uint32_t invalidValue = 0xFFFFFFFF; // stands for a time that isn't given

    explicit IMMTime(unsigned long mediaTime = invalidValue);
    IMMTime(const IMMTime& other) = default;
    IMMTime& operator=(const IMMTime& other);

    IString asString() const override;
    virtual Boolean isValid() const { return valid; }
    virtual unsigned long hours() const;
    virtual unsigned long minutes() const;
    virtual unsigned long seconds() const;
    virtual unsigned long hundredths() const;
    virtual unsigned long milliseconds() const;
    virtual unsigned long mediaTime() const { return value; }

    // What a command carries for the time.
    virtual unsigned long commandValue() const { return value; }
    // The whole time in the smallest unit of its format. A count that is too large becomes 0.
    virtual unsigned long count() const;
    virtual void setCount(unsigned long count);

    void setMediaTime(unsigned long mediaTime) { value = static_cast<std::uint32_t>(mediaTime); }
    void setValid(Boolean isValid) { valid = isValid; }

    // Times that are not valid raise an IInvalidRequest.
    IMMTime operator+(const IMMTime& time) const;
    IMMTime operator-(const IMMTime& time) const;
    IMMTime& operator+=(const IMMTime& time);
    IMMTime& operator-=(const IMMTime& time);
    Boolean operator<(const IMMTime& time) const;
    Boolean operator>(const IMMTime& time) const;
    Boolean operator==(const IMMTime& time) const;
    Boolean operator!=(const IMMTime& time) const;
    Boolean operator<=(const IMMTime& time) const;
    Boolean operator>=(const IMMTime& time) const;

private:
    void requireValid(const IMMTime& other, const ICaller& caller) const;

    std::uint32_t value;
    Boolean valid;
};

class IMMMillisecondTime : public IMMTime
{
public:
    explicit IMMMillisecondTime(unsigned long milliseconds);
    IMMMillisecondTime(const IMMTime& time) : IMMTime(time) {}

    unsigned long commandValue() const override;
};

// The command values of the other classes hold a field in each byte, the first in the lowest.

class IMMHourMinSecTime : public IMMTime
{
public:
    explicit IMMHourMinSecTime(unsigned long commandValue);
    IMMHourMinSecTime(const IMMTime& time) : IMMTime(time) {}

    IString asString() const override;
    unsigned long hours() const override;
    unsigned long minutes() const override;
    unsigned long seconds() const override;
    unsigned long commandValue() const override;
    unsigned long count() const override; // in seconds
    void setCount(unsigned long seconds) override;
};

// With 75 frames a second, as on discs.
class IMMMinSecFrameTime : public IMMTime
{
public:
    explicit IMMMinSecFrameTime(unsigned long commandValue);
    IMMMinSecFrameTime(const IMMTime& time) : IMMTime(time) {}

    IString asString() const override;
    unsigned long minutes() const override;
    unsigned long seconds() const override;
    unsigned long frames() const;
    unsigned long commandValue() const override;
};

// For films, with 1 to 3000 frames a second.
class IMMHourMinSecFrameTime : public IMMTime
{
public:
    IMMHourMinSecFrameTime(unsigned long commandValue, unsigned long framesPerSecond);

    unsigned long framesPerSecond() const { return rate; }

    IString asString() const override;
    unsigned long hours() const override;
    unsigned long minutes() const override;
    unsigned long seconds() const override;
    unsigned long commandValue() const override;
    unsigned long count() const override; // in frames
    void setCount(unsigned long frames) override;
    virtual unsigned long frames() const;

private:
    std::uint32_t rate;
};

class IMMHourMinSecFrame24Time : public IMMHourMinSecFrameTime
{
public:
    explicit IMMHourMinSecFrame24Time(unsigned long commandValue);
    unsigned long commandValue() const override;
};

class IMMHourMinSecFrame25Time : public IMMHourMinSecFrameTime
{
public:
    explicit IMMHourMinSecFrame25Time(unsigned long commandValue);
    unsigned long commandValue() const override;
};

class IMMHourMinSecFrame30Time : public IMMHourMinSecFrameTime
{
public:
    explicit IMMHourMinSecFrame30Time(unsigned long commandValue);
    unsigned long commandValue() const override;
};

// Between media time and the four fields of IMMHourMinSecFrameTime.
unsigned long packedHMSFFromMediaTime(unsigned long mediaTime, unsigned long framesPerSecond);
unsigned long mediaTimeFromPackedHMSF(unsigned long packed, unsigned long framesPerSecond);
