// A user who does one thing after the other while the program runs its own loops, as it does during
// a drag. Each step waits until the program has dealt with the last one.
#pragma once
#include "tests/platform/window/recorder.h"
#include <vector>

class BusyUser
{
public:
    explicit BusyUser(std::vector<std::function<void()>> steps) : steps(std::move(steps))
    {
        clock.on([this](uint32_t message, MessageWord, MessageWord) {
            if (message != WM_TIMER)
                return false;
            if (next < this->steps.size())
                this->steps[next++]();
            else
                WinStopTimer(0, clock, 1);
            return true;
        });
        WinStartTimer(0, clock, 1, 1);
    }

    bool isDone() const { return next == steps.size(); }

private:
    const std::vector<std::function<void()>> steps;
    size_t next = 0;
    TestWindow clock{"clock", WINDOW_DESKTOP, {0, 0, 0, 0}, 0};
};
