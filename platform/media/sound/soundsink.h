// Where sound is heard, and where it is recorded. Both go at the pace of the sound, with samples of
// 16 bits.
#pragma once
#include <memory>
#include <stddef.h>
#include <stdint.h>

struct SoundFormat;

class SoundSink
{
public:
    virtual ~SoundSink() = default; // what was not heard yet is lost
    // Returns when it can soon take more. False when the device is gone.
    virtual bool write(const int16_t* samples, size_t frames) = 0;
    virtual size_t waiting() = 0; // frames that will still be heard
    virtual void finish() = 0;    // returns when all has been heard
};

class SoundSource
{
public:
    virtual ~SoundSource() = default;
    virtual bool read(int16_t* samples, size_t frames) = 0;
};

// The host's, or one that is silent when there is none. ORVIK_SOUND chooses: "none", or a file that
// all samples are added to.
std::unique_ptr<SoundSink> openSink(const SoundFormat& format);
std::unique_ptr<SoundSink> openSilentSink(const SoundFormat& format);

// The host's, or null when there is none. It is silent where media have another pace.
// ORVIK_MICROPHONE names a file that is heard instead.
std::unique_ptr<SoundSource> openSource(const SoundFormat& format);

// Null when the host has no such device.
std::unique_ptr<SoundSink> openHostSink(const SoundFormat& format);
std::unique_ptr<SoundSource> openHostSource(const SoundFormat& format);
