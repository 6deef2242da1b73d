#include "platform/kernel/base/localtime.h"

Lock hostZoneLock;

// To look for a change takes many times as long as to convert a time.
static void followZoneEachSecond()
{
    static time_t lastLook;
    const time_t now = time(nullptr);
    if (lastLook != now) {
        lastLook = now;
        tzset();
    }
}

bool hostLocalTime(time_t seconds, tm& local)
{
    Locked lock(hostZoneLock);
    followZoneEachSecond();
    return localtime_r(&seconds, &local);
}
