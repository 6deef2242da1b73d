/*
 * Scales samples by a factor for each side, which moves in a straight line to the level wanted,
 * and lets other threads change levels meanwhile under a lock.
 */
#include "platform/media/sound/volume.h"
#include "platform/media/mediaservices.h"
#include "platform/media/sound/mediaclock.h"
#include <algorithm>

double Volume::Side::now() const
{
    const double passed = mediaSeconds() - start;
    return passed >= duration ? wanted() : before + (wanted() - before) * passed / duration;
}

void Volume::Side::beginChange(uint32_t milliseconds)
{
    // Comes first, as now() needs the old start, duration and level. When a fade from 100 to 0 in
    // 1000 ms is changed after 250, the new one begins at 0.75.
    before = now();
    start = mediaSeconds();
    duration = milliseconds / 1000.0;
}

template <class Change>
void Volume::change(uint32_t channel, uint32_t milliseconds, const Change& change)
{
    const std::lock_guard guard(lock);
    for (const uint32_t side : {CHANNEL_LEFT, CHANNEL_RIGHT})
        if (channel == CHANNEL_ALL || channel == side) {
            sides[side - CHANNEL_LEFT].beginChange(milliseconds);
            change(sides[side - CHANNEL_LEFT]);
        }
}

void Volume::setLevel(uint32_t channel, uint32_t level, uint32_t milliseconds)
{
    change(channel, milliseconds, [=](Side& side) { side.level = std::min(level, 100u); });
}
void Volume::enable(uint32_t channel, bool enable, uint32_t milliseconds)
{
    change(channel, milliseconds, [=](Side& side) { side.isOn = enable; });
}

uint32_t Volume::levels() const
{
    const std::lock_guard guard(lock);
    return sides[0].level | sides[1].level << 16;
}

bool Volume::isEnabled(uint32_t channel) const
{
    const std::lock_guard guard(lock);
    return (channel == CHANNEL_RIGHT || sides[0].isOn) &&
           (channel == CHANNEL_LEFT || sides[1].isOn);
}

void Volume::apply(int16_t* samples, size_t frames, size_t channels) const
{
    std::unique_lock guard(lock);
    // One factor serves the whole block, so a fade goes in steps of a block.
    double factors[] = {sides[0].now(), sides[1].now()};
    guard.unlock();
    if (channels == 1) // which is heard on both sides
        factors[0] = std::max(factors[0], factors[1]);
    if (factors[0] == 1 && factors[1] == 1)
        return;
    // Further channels take turns: the third goes with the left. Levels are capped at 100, so no
    // sample grows beyond 16 bits.
    for (size_t i = 0; i < frames * channels; ++i)
        samples[i] = static_cast<int16_t>(samples[i] * factors[i % channels % 2]);
}
