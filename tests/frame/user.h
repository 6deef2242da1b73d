// A user for modal windows, whose loops keep the test waiting.
#pragma once
#include "itimer.hpp"
#include <functional>
#include <utility>

// Acts as soon as the window waits for messages.
class User : public ITimerFn
{
public:
    static void does(std::function<void()> action)
    {
        static ITimer timer;
        timer.start(new User(std::move(action)), 1);
        current = &timer;
    }

private:
    explicit User(std::function<void()> action) : action(std::move(action)) {}
    void run(unsigned long) override
    {
        const auto once = std::move(action);
        current->stop();
        once();
    }
    static inline ITimer* current;
    std::function<void()> action;
};
