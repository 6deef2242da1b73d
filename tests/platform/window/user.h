// A user who does one thing after the other while the program runs its own loops, as it does during
// a drag. Each step waits until the program has dealt with the last one.
#pragma once
#include "platform/window/testscreen.h"
#include <functional>
#include <vector>

class BusyUser
{
public:
    using Steps = std::vector<std::function<void()>>;

    explicit BusyUser(Steps steps) : steps(std::move(steps))
    {
        WinRegisterClass(0, "BusyUser", procedure, 0, 0);
        clock = WinCreateWindow(WINDOW_OBJECT, "BusyUser", "", 0, 0, 0, 0, 0, 0, WINDOW_TOP, 0,
                                nullptr, nullptr);
        current = this;
        WinStartTimer(0, clock, 1, 1);
    }
    ~BusyUser() { WinDestroyWindow(clock); }
    BusyUser(const BusyUser&) = delete;
    BusyUser& operator=(const BusyUser&) = delete;

    // Until all is done, and what came of it.
    void run()
    {
        while (next < steps.size())
            testRun();
        testRun();
    }

    // Picks something up, does the steps and lets go.
    static void drags(PelPoint from, Steps steps, int32_t button = 3)
    {
        steps.insert(steps.begin(),
                     {to(from), [=] { testButton(button, true); }, to({from.x + 10, from.y})});
        steps.push_back([=] { testButton(button, false); });
        BusyUser(std::move(steps)).run();
    }
    static void drags(PelPoint from, PelPoint target) { drags(from, Steps{to(target)}); }

    static std::function<void()> to(PelPoint place)
    {
        return [=] { testPointerTo(place.x, place.y); };
    }
    static std::function<void()> key(const char* name, bool down = true)
    {
        return [=] { testKey(name, down); };
    }

private:
    static MessageWord procedure(WindowHandle window, uint32_t message, MessageWord p1,
                                 MessageWord p2)
    {
        if (message != WM_TIMER)
            return WinDefWindowProc(window, message, p1, p2);
        if (current->next < current->steps.size())
            current->steps[current->next++]();
        return 0;
    }

    static inline BusyUser* current;
    const Steps steps;
    size_t next = 0;
    WindowHandle clock;
};
