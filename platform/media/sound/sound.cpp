/*
 * Keeps the bytes of sounds and turns their samples into other formats. The bytes are either fixed
 * in one vector or grow in blocks, and copySound gathers the ranges that a Sound refers to into
 * one buffer. Conversion goes through samples of 16 bits: shortSamplesOf unpacks a recording, and
 * converted picks frames and channels from that and packs them into new bytes.
 */
#include "platform/media/sound/sound.h"
#include <algorithm>

// At most 8 channels of 4 bytes at 384000 a second make 12288000 bytes, which fit in 32 bits.
// bitsPerSample / 8 is at least 1, as others divide by it.
bool SoundFormat::isPossible() const
{
    return samplesPerSecond >= 1000 && samplesPerSecond <= 384000 && channels >= 1 &&
           channels <= 8 && bitsPerSample >= 8 && bitsPerSample <= 32 && bitsPerSample % 8 == 0;
}

namespace {
class BytesInMemory : public SoundBytes
{
public:
    explicit BytesInMemory(std::vector<char> bytes) : bytes(std::move(bytes)) {}
    bool copy(char* target, size_t from, size_t count) const override
    {
        std::copy_n(bytes.data() + from, count, target);
        return true;
    }

private:
    const std::vector<char> bytes;
};
}

void GrowingBytes::add(std::span<const char> more)
{
    const std::lock_guard guard(lock);
    while (!more.empty()) {
        // The place is 0 at the start and when the last block is full, and a new block is due
        // then. With room for 10 bytes, 25 go in as 10 and 15.
        const size_t place = used % blockSize, count = std::min(more.size(), blockSize - place);
        if (place == 0)
            blocks.push_back(std::make_unique_for_overwrite<char[]>(blockSize));
        std::copy_n(more.data(), count, blocks.back().get() + place);
        used += count;
        more = more.subspan(count);
    }
}
size_t GrowingBytes::size() const
{
    const std::lock_guard guard(lock);
    return used;
}
bool GrowingBytes::copy(char* target, size_t from, size_t count) const
{
    // Keeps add from moving the list of blocks meanwhile. The range isn't checked, so it has to
    // lie within size().
    const std::lock_guard guard(lock);
    for (size_t part; count > 0; from += part, target += part, count -= part) {
        const size_t place = from % blockSize;
        part = std::min(count, blockSize - place);
        std::copy_n(blocks[from / blockSize].get() + place, part, target);
    }
    return true;
}

Sound soundOf(std::vector<char> bytes)
{
    // Taken first, as the vector is empty after the move.
    const size_t size = bytes.size();
    return {std::make_shared<const BytesInMemory>(std::move(bytes)), 0, size};
}

void copySound(const Sound& sound, char* target, size_t from, size_t count)
{
    // What lies beyond the end of the sound is cut off by part, and that much of the target stays
    // as it was.
    for (const Sound::Piece& piece : sound.part(from, from + count)) {
        piece.source->copy(target, piece.from, piece.size);
        target += piece.size;
    }
}

// The two upper bytes of a sample are what 16 bits can hold. Samples of 8 bits have no sign.

void toShortSamples(const SoundFormat& format, const char* bytes, int16_t* samples, size_t count)
{
    const size_t size = format.bitsPerSample / 8u;
    const auto* byte = reinterpret_cast<const uint8_t*>(bytes);
    for (size_t i = 0; i < count; ++i, byte += size)
        samples[i] = static_cast<int16_t>(size == 1 ? (byte[0] - 128) * 256
                                                    : byte[size - 2] | byte[size - 1] << 8);
}

void fromShortSamples(const SoundFormat& format, const int16_t* samples, char* bytes, size_t count)
{
    const size_t size = format.bitsPerSample / 8u;
    // The lower bytes of samples of 24 and 32 bits aren't written below.
    std::fill_n(bytes, count * size, 0);
    auto* byte = reinterpret_cast<uint8_t*>(bytes);
    for (size_t i = 0; i < count; ++i, byte += size) {
        const auto high = static_cast<uint8_t>(samples[i] >> 8);
        if (size > 1)
            byte[size - 2] = static_cast<uint8_t>(samples[i]);
        byte[size - 1] = size == 1 ? high ^ 0x80 : high;
    }
}

std::vector<int16_t> shortSamplesOf(const Recording& recording)
{
    std::vector<char> bytes(recording.sound.size());
    copySound(recording.sound, bytes.data(), 0, bytes.size());
    std::vector<int16_t> samples(bytes.size() / (recording.format.bitsPerSample / 8u));
    toShortSamples(recording.format, bytes.data(), samples.data(), samples.size());
    return samples;
}

Recording converted(const Recording& recording, const SoundFormat& format)
{
    const SoundFormat& old = recording.format;
    const std::vector<int16_t> samples = shortSamplesOf(recording);
    const size_t frames =
        samples.size() / old.channels * format.samplesPerSecond / old.samplesPerSecond;
    std::vector<int16_t> result(frames * format.channels);
    for (size_t i = 0; i < result.size(); ++i) {
        // From 22050 to 44100 samples a second, 100 frames become 200, and frame 51 is taken from
        // 25. Rounding down keeps it within the old frames. A channel that the old format lacks
        // repeats its last one.
        const size_t frame = i / format.channels * old.samplesPerSecond / format.samplesPerSecond;
        const size_t channel = std::min<size_t>(i % format.channels, old.channels - 1u);
        result[i] = samples[frame * old.channels + channel];
    }
    std::vector<char> bytes(frames * format.frameSize());
    fromShortSamples(format, result.data(), bytes.data(), result.size());
    return {format, soundOf(std::move(bytes))};
}
