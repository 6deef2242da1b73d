// Sound in memory. Copies and parts share the samples, so that cutting, pasting and going back to
// how it was are cheap.
#pragma once
#include <memory>
#include <stddef.h>
#include <stdint.h>
#include <vector>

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

// Places are offsets in bytes.
class Sound
{
public:
    Sound() = default;
    explicit Sound(std::vector<char> bytes);

    size_t size() const { return length; }
    Sound part(size_t from, size_t to) const;
    // With something else in the place of a part.
    Sound with(size_t from, size_t to, const Sound& other) const;
    void copyTo(char* target, size_t from, size_t count) const;

    // Calls with the address and size of each stretch, in their order.
    template <class Use>
    void forEachStretch(const Use& use) const
    {
        for (const Piece& piece : pieces)
            use(piece.bytes->data() + piece.from, piece.size);
    }

private:
    struct Piece
    {
        std::shared_ptr<const std::vector<char>> bytes;
        size_t from, size;
    };
    void append(const Sound& other);

    std::vector<Piece> pieces;
    size_t length = 0;
};

struct Recording
{
    SoundFormat format;
    Sound sound;
};

// Between the samples of a format and those of 16 bits that sound devices take.
void toShortSamples(const SoundFormat& format, const char* bytes, int16_t* samples, size_t count);
void fromShortSamples(const SoundFormat& format, const int16_t* samples, char* bytes, size_t count);

// The same sound in another format, from the samples that come nearest.
Recording converted(const Recording& recording, const SoundFormat& format);
std::vector<int16_t> shortSamplesOf(const Recording& recording);
