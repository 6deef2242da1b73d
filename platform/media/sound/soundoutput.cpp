/*
 * Sends blocks of samples through tone, pitch, volume and master audio to a sink, changing them in
 * place. The settings are read anew for each block, so a change is heard from the next one on.
 * Filters and pitch carry their state from block to block, which therefore have to come in order.
 */
#include "platform/media/sound/soundoutput.h"
#include "platform/media/sound/masteraudio.h"
#include <algorithm>
#include <math.h>
#include <numbers>

static constexpr double bassBelow = 250, trebleAbove = 4000; // in Hz

Amplifier& amplifier()
{
    // It is never destroyed, so a thread that still plays while the program exits can use it.
    static Amplifier& only = *new Amplifier;
    return only;
}

static double shareFor(double frequency, const SoundFormat& format)
{
    // A filter moves this share of the way to each new sample: about 0.035 for 250 Hz at 44100
    // samples a second.
    return 1 - exp(-2 * std::numbers::pi * frequency / format.samplesPerSecond);
}

SoundOutput::SoundOutput(const SoundFormat& format)
    : format(format), lowShare(shareFor(bassBelow, format)),
      middleShare(shareFor(trebleAbove, format)), channels(format.channels),
      shifter(format.samplesPerSecond, format.channels), sink(openSink(format))
{}

// From a quarter to four times.
static double factorOf(uint32_t setting)
{
    return pow(4, (double(setting) - Amplifier::middle) / Amplifier::middle);
}

void SoundOutput::write(int16_t* samples, size_t frames)
{
    amplify(samples, frames);
    if (const uint32_t pitch = amplifier().pitch; pitch != Amplifier::middle)
        shifter.apply(samples, frames, sqrt(factorOf(pitch))); // an octave up or down
    amplifier().volume.apply(samples, frames, format.channels);
    applyMasterAudio(samples, frames * format.channels);
    // A sink that fails is replaced for good, and later blocks still pass at the pace of the
    // sound.
    if (!sink->write(samples, frames))
        sink = openSilentSink(format);
}

void SoundOutput::amplify(int16_t* samples, size_t frames)
{
    const Amplifier& wanted = amplifier();
    const uint32_t balance = wanted.balance;
    const double bass = factorOf(wanted.bass), treble = factorOf(wanted.treble),
                 gain = factorOf(wanted.gain);
    if (balance == Amplifier::middle && bass == 1 && treble == 1 && gain == 1)
        return;

    // Balance only turns a side down: at 80 the left gets 0.4 and the right keeps 1.
    const double sides[] = {
        gain * std::min(1.0, double(Amplifier::most - balance) / Amplifier::middle),
        gain * std::min(1.0, double(balance) / Amplifier::middle)};
    const size_t count = channels.size();
    for (size_t i = 0; i < frames * count; ++i) {
        auto& [low, middle] = channels[i % count];
        const double sample = samples[i];
        low += lowShare * (sample - low);
        middle += middleShare * (sample - middle);
        // The bass is in low, the treble in sample - middle. A factor of 1 adds nothing.
        const double toned = sample + (bass - 1) * low + (treble - 1) * (sample - middle);
        const double factor = count > 1 ? sides[i % count % 2] : gain;
        samples[i] =
            static_cast<int16_t>(std::clamp<double>(lround(toned * factor), INT16_MIN, INT16_MAX));
    }
}
