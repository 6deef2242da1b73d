/*
 * Keeps the cue points and the step interval, and posts messages when a stretch that a device went
 * through touches them. Commands change these settings while a run reports its progress on another
 * thread, so each method takes the lock.
 */
#include "platform/media/devices/positionwatch.h"
#include "platform/media/mediaservices.h"

void PositionWatch::addCuePoint(uint32_t time, Listener listener)
{
    const std::lock_guard guard(lock);
    // A second point at the same time replaces the first.
    cuePoints[time] = listener;
}

bool PositionWatch::removeCuePoint(uint32_t time)
{
    const std::lock_guard guard(lock);
    return cuePoints.erase(time) > 0;
}

void PositionWatch::setInterval(uint32_t newInterval, Listener listener)
{
    const std::lock_guard guard(lock);
    interval = newInterval;
    stepListener = listener;
}

static void tell(const PositionWatch::Listener& listener, MediaMessage message, uint32_t time)
{
    if (listener.window)
        WinPostMsg(listener.window, message, listener.userWord, time);
}

void PositionWatch::pass(uint32_t from, uint32_t to)
{
    const std::lock_guard guard(lock);
    // A point at from is told and one at to is not, so adjoining stretches tell it once.
    for (auto cue = cuePoints.lower_bound(from); cue != cuePoints.end() && cue->first < to; ++cue)
        tell(cue->second, MM_CUE_POINT, cue->first);
    // Only the last step crossed is told: with an interval of 3000, going from 2990 to 6010 posts
    // 6000 and leaves out 3000.
    if (interval && from / interval != to / interval)
        tell(stepListener, MM_POSITION, to / interval * interval);
}

void PositionWatch::jumpTo(uint32_t time)
{
    const std::lock_guard guard(lock);
    if (interval)
        tell(stepListener, MM_POSITION, time);
}
