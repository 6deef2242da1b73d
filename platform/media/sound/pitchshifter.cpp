/*
 * Each frame goes into a circle of the last twentieth of a second and is replaced by a mix of two
 * older moments, whose distance from the newest frame slides by 1 - factor a frame.
 */
#include "platform/media/sound/pitchshifter.h"
#include <math.h>

// Between two frames there is some of both.
double PitchShifter::pastSample(double framesAgo, size_t channel) const
{
    const auto whole = static_cast<size_t>(framesAgo);
    const size_t place = latest + 2 * past.size() - whole;
    const double share = framesAgo - static_cast<double>(whole);
    return past[place % past.size()][channel] * (1 - share) +
           past[(place - 1) % past.size()][channel] * share;
}

void PitchShifter::apply(int16_t* samples, size_t frames, double factor)
{
    const auto most = static_cast<double>(past.size() - 1);
    for (size_t frame = 0; frame < frames; ++frame, samples += channels) {
        latest = (latest + 1) % past.size();
        past[latest].assign(samples, samples + channels);
        age = fmod(age + 1 - factor + most, most);
        // The share is 1 at age 0, where the first reader jumps, and 0 halfway, where the other
        // one does, so a jump isn't heard.
        const double other = fmod(age + most / 2, most), share = fabs(2 * age / most - 1);
        for (size_t i = 0; i < channels; ++i)
            samples[i] = static_cast<int16_t>(
                lround(pastSample(age, i) * (1 - share) + pastSample(other, i) * share));
    }
}
