/*
 * Gives media time, which is the steady clock's multiplied by one speed for the whole run.
 */
#include "platform/media/sound/mediaclock.h"
#include <chrono>
#include <stdlib.h>
#include <thread>

double mediaSpeed()
{
    static const double speed = [] {
        const char* const wanted = getenv("ORVIK_MEDIA_SPEED");
        const double value = wanted ? atof(wanted) : 1;
        // Text that is no number reads as 0 and falls back to 1, so mediaSleep never divides by
        // zero.
        return value > 0 ? value : 1;
    }();
    return speed;
}

double mediaSeconds()
{
    const std::chrono::duration<double> now = std::chrono::steady_clock::now().time_since_epoch();
    return now.count() * mediaSpeed();
}

void mediaSleep(double seconds)
{
    std::this_thread::sleep_for(std::chrono::duration<double>(seconds / mediaSpeed()));
}
