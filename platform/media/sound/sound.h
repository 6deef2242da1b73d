// Sound as devices play, record and edit it.
#pragma once
#include "platform/media/sound/pieces.h"
#include <mutex>
#include <span>
#include <stdint.h>

struct SoundFormat
{
    uint32_t samplesPerSecond = 44100;
    uint16_t channels = 2, bitsPerSample = 16;

    uint32_t frameSize() const { return channels * (bitsPerSample / 8u); }
    uint32_t bytesPerSecond() const { return samplesPerSecond * frameSize(); }
    size_t frameAt(size_t time) const { return time * samplesPerSecond / 3000; } // in 1/3000 s
    // Whether the service plays it.
    bool isPossible() const;
    bool operator==(const SoundFormat&) const = default;
};

// In memory, or in a file that is read as the sound is wanted.
class SoundBytes
{
public:
    virtual ~SoundBytes() = default;
    // False when the file doesn't have them any more. They are zeros then.
    virtual bool copy(char* target, size_t from, size_t count) const = 0;
};

// Places are offsets in bytes.
using Sound = Pieces<SoundBytes>;

// Grows while it is recorded, and can be read meanwhile. What is there stays where it is: to move a
// recording of minutes takes longer than a sound device keeps what it hears.
class GrowingBytes : public SoundBytes
{
public:
    void add(std::span<const char> more);
    size_t size() const;
    bool copy(char* target, size_t from, size_t count) const override;

private:
    static constexpr size_t blockSize = 1 << 20;
    mutable std::mutex lock;
    std::vector<std::unique_ptr<char[]>> blocks;
    size_t used = 0;
};

Sound soundOf(std::vector<char> bytes);
void copySound(const Sound& sound, char* target, size_t from, size_t count);

struct Recording
{
    SoundFormat format;
    Sound sound;

    size_t size() const { return sound.size(); }
    Recording part(size_t from, size_t to) const { return {format, sound.part(from, to)}; }
    Recording with(size_t from, size_t to, const Recording& other) const
    {
        return {format, sound.with(from, to, other.sound)};
    }
};

// Between the samples of a format and those of 16 bits that sound devices take.
void toShortSamples(const SoundFormat& format, const char* bytes, int16_t* samples, size_t count);
void fromShortSamples(const SoundFormat& format, const int16_t* samples, char* bytes, size_t count);

// The same sound in another format, from the samples that come nearest.
Recording converted(const Recording& recording, const SoundFormat& format);
std::vector<int16_t> shortSamplesOf(const Recording& recording);
