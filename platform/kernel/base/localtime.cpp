#include "platform/kernel/base/localtime.h"
#include <atomic>

// To look for a change takes many times as long as to convert a time.
static void followZoneEachSecond()
{
    static std::atomic<time_t> lastLook;
    const time_t now = time(nullptr);
    if (lastLook != now) {
        lastLook = now;
        tzset();
    }
}

bool hostLocalTime(time_t seconds, tm& local)
{
    followZoneEachSecond();
    return localtime_r(&seconds, &local);
}
