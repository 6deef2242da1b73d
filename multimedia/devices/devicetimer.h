// Calls a device's own function at each tick of a timer.
#pragma once
#include "itimer.hpp"

template <class Device>
class IMMTimerFn : public ITimerFn
{
public:
    using Tick = void (Device::*)();

    IMMTimerFn(Device& device, Tick tick) : device(device), tick(tick) {}
    void run(unsigned long) override { (device.*tick)(); }

private:
    Device& device;
    const Tick tick;
};
