// Makes sound higher or lower without changing how long it takes: it is read again from a little
// earlier, faster or slower, by two readers in turn.
#pragma once
#include <stddef.h>
#include <stdint.h>
#include <vector>

class PitchShifter
{
public:
    PitchShifter(uint32_t samplesPerSecond, size_t channels)
        : channels(channels), past(samplesPerSecond / 20, std::vector<double>(channels))
    {}

    // The factor is that of the frequencies.
    void apply(int16_t* samples, size_t frames, double factor);

private:
    double pastSample(double framesAgo, size_t channel) const;

    const size_t channels;
    std::vector<std::vector<double>> past; // the latest frames, in a circle
    size_t latest = 0;
    double age = 0; // of what the first reader reads, in frames
};
