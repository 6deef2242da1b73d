// How fast a device plays, in one of its speed formats.
//
//   #include <immdigvd.hpp>
//   IMMDigitalVideo player;
//   player.playAt(IMMSpeed(50)); // half as fast
#pragma once
#include "ivbase.hpp"

class IMMSpeed : public IVBase
{
public:
    // The device's own numbers.
    enum Format : std::uint8_t { percentFormat = 3 };

    explicit IMMSpeed(unsigned long speed) : IMMSpeed(percentFormat, speed) {}
    IMMSpeed(Format format, unsigned long speed)
        : speedFormat(format), speed(static_cast<std::uint32_t>(speed))
    {}

    virtual unsigned long value() const { return speed; }
    Format format() const { return speedFormat; }

private:
    Format speedFormat;
    std::uint32_t speed;
};
