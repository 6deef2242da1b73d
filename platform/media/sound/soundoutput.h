// The way out for everything that the program plays: through its amplifier, whose settings all
// devices of that kind share, and the system's master audio to the sound device.
#pragma once
#include "platform/media/sound/pitchshifter.h"
#include "platform/media/sound/sound.h"
#include "platform/media/sound/soundsink.h"
#include "platform/media/sound/volume.h"
#include <atomic>

// The settings go from 0 to 100. In the middle they leave the sound as it is.
struct Amplifier
{
    static constexpr uint32_t middle = 50, most = 100;

    std::atomic<uint32_t> balance = middle, bass = middle, treble = middle, gain = middle,
                          pitch = middle;
    Volume volume;
};
Amplifier& amplifier();

class SoundOutput
{
public:
    explicit SoundOutput(const SoundFormat& format);

    // Returns when it can soon take more. Changes the samples.
    void write(int16_t* samples, size_t frames);
    size_t waiting() const { return sink->waiting(); }
    void finish() { sink->finish(); }

private:
    void amplify(int16_t* samples, size_t frames);

    // What is left of a channel when only slow changes pass, and when all but quick ones do.
    struct Channel
    {
        double low = 0, middle = 0;
    };
    const SoundFormat format;
    const double lowShare, middleShare; // of each new sample
    std::vector<Channel> channels;
    PitchShifter shifter;
    std::unique_ptr<SoundSink> sink;
};
