/*
 * Reads and writes wave files. openWaveFile walks the chunks up to the samples; measuring stops
 * there, reading copies a range into memory, and following keeps a long file open and reads from
 * it through BytesInFile. Floating point samples become whole numbers of 32 bits as they are read,
 * so users of a Recording don't meet them.
 */
#include "platform/media/sound/wavefile.h"
#include "platform/media/mediaservices.h"
#include "platform/media/sound/riff.h"
#include <algorithm>
#include <cmath>
#include <errno.h>
#include <string.h>
#include <unistd.h>

namespace {

struct FileHeader
{
    ChunkHeader riff;
    char wave[4];
    ChunkHeader formatHeader;
    SoundChunk format;
    ChunkHeader dataHeader;
};
// The struct is written as it lies in memory, so padding between its fields would end up in the
// file.
static_assert(sizeof(FileHeader) == 44);

// The service knows samples as whole numbers only.
void makeWhole(char* samples, size_t size)
{
    // 1 would become 2147483648, one more than 32 bits with a sign can hold, so the largest value
    // is a step below. 0.5 becomes 1073741824.
    constexpr double one = 0x1p31, largest = 1 - 1 / one;
    for (float value; size >= sizeof value; samples += sizeof value, size -= sizeof value) {
        memcpy(&value, samples, sizeof value);
        const auto whole = static_cast<int32_t>(
            std::isnan(value) ? 0 : std::clamp<double>(value, -1, largest) * one);
        memcpy(samples, &whole, sizeof whole);
    }
}

class BytesInFile : public SoundBytes
{
public:
    // The file has to stand at its first sample, since offsets are counted from there.
    BytesInFile(File file, bool isFloating)
        : file(std::move(file)), start(ftello(this->file.get())), isFloating(isFloating)
    {}
    bool copy(char* target, size_t from, size_t count) const override
    {
        const bool isThere = read(target, from, count);
        // Floats are taken four bytes at a time from the start of the target, so from and count
        // have to fall on whole samples.
        if (isFloating)
            makeWhole(target, count);
        return isThere;
    }

private:
    bool read(char* target, size_t from, size_t count) const
    {
        off_t place = start + static_cast<off_t>(from);
        while (count > 0) {
            // Leaves the file's own position alone, so copies on several threads don't disturb
            // each other. It may give less than was asked for, hence the loop, and 0 at the end of
            // the file.
            const ssize_t size = pread(fileno(file.get()), target, count, place);
            if (size < 0 && errno == EINTR)
                continue;
            if (size <= 0)
                break;
            target += size;
            place += size;
            count -= static_cast<size_t>(size);
        }
        std::fill_n(target, count, '\0');
        return count == 0;
    }

    const File file;
    const off_t start;
    const bool isFloating;
};

}

// Leaves the file at its samples. A file that was cut off plays as far as it goes.
static uint32_t openWaveFile(const char* path, File& file, SoundFormat& format, size_t& size,
                             bool& isFloating)
{
    uint64_t fileSize = 0;
    if (const uint32_t error = openRiffFile(path, "WAVE", file, fileSize))
        return error;
    ChunkHeader chunk;
    bool hasFormat = false;
    while (readRecord(file.get(), chunk)) {
        const off_t start = ftello(file.get());
        if (chunk.is("data")) {
            // A chunk that claims 9000 bytes where the file has 5002 left gives 5002, and with
            // frames of 4 bytes 5000.
            size = std::min<size_t>(chunk.size, fileSize - start);
            size -= size % format.frameSize();
            return hasFormat ? MEDIA_OK : MEDIA_FILE_DAMAGED;
        }
        if (chunk.is("fmt ") &&
            !(hasFormat = readSoundChunk(file.get(), chunk.size, format, &isFloating)))
            return MEDIA_BAD_FORMAT;
        // Counted from start, as readSoundChunk may have read just a part. A chunk of odd size is
        // followed by one more byte: 5 takes up 6.
        fseeko(file.get(), start + off_t{chunk.size} + chunk.size % 2, SEEK_SET);
    }
    return MEDIA_FILE_DAMAGED;
}

uint32_t measureWaveFile(const char* path, SoundFormat& format, size_t& size)
{
    File file;
    bool isFloating = false;
    return openWaveFile(path, file, format, size, isFloating);
}

uint32_t readWaveFile(const char* path, Recording& result, size_t from, size_t most)
{
    File file;
    size_t size = 0;
    bool isFloating = false;
    if (const uint32_t error = openWaveFile(path, file, result.format, size, isFloating))
        return error;
    // A start beyond the end gives an empty recording.
    from = std::min(from, size);
    std::vector<char> bytes(std::min(most, size - from));
    if (!BytesInFile(std::move(file), isFloating).copy(bytes.data(), from, bytes.size()))
        return MEDIA_FILE_DAMAGED;
    result.sound = soundOf(std::move(bytes));
    return MEDIA_OK;
}

uint32_t followWaveFile(const char* path, Recording& result)
{
    constexpr size_t shortSize = 4 << 20; // a program may write such a file anew while it plays
    File file;
    size_t size = 0;
    bool isFloating = false;
    if (const uint32_t error = openWaveFile(path, file, result.format, size, isFloating))
        return error;
    // A short file is opened again and taken into memory as a whole. With two channels of 16 bits
    // at 44100, 4 MiB last almost 24 seconds.
    if (size <= shortSize)
        return readWaveFile(path, result);
    result.sound = {std::make_shared<const BytesInFile>(std::move(file), isFloating), 0, size};
    return MEDIA_OK;
}

static FileHeader headerFor(const SoundFormat& format, uint32_t size)
{
    // Counts what follows the first 8 bytes: 5 bytes of samples give 36 + 5 + 1 = 42, while the
    // data chunk says 5.
    return {{{'R', 'I', 'F', 'F'},
             static_cast<uint32_t>(sizeof(FileHeader) - sizeof(ChunkHeader)) + size + size % 2},
            {'W', 'A', 'V', 'E'},
            {{'f', 'm', 't', ' '}, sizeof(SoundChunk)},
            soundChunkFor(format),
            {{'d', 'a', 't', 'a'}, size}};
}

uint32_t writeWaveFile(const char* path, const Recording& content)
{
    // Leaves room for the header and the byte after an odd size, so the sum in headerFor fits in
    // 32 bits.
    constexpr size_t largest = UINT32_MAX - sizeof(FileHeader) - 1;
    if (content.size() > largest)
        return MEDIA_FILE_NOT_WRITTEN;
    return replaceFile(path, [&](FILE* file) {
        bool isWritten =
            writeRecord(file, headerFor(content.format, static_cast<uint32_t>(content.size())));
        std::vector<char> bytes;
        for (const Sound::Piece& piece : content.sound)
            for (size_t done = 0; done < piece.size && isWritten; done += bytes.size()) {
                // 1 MiB is a multiple of 4, so a piece that begins at a whole sample has no float
                // split between two blocks.
                bytes.resize(std::min<size_t>(piece.size - done, 1 << 20));
                isWritten = piece.source->copy(bytes.data(), piece.from + done, bytes.size()) &&
                            fwrite(bytes.data(), 1, bytes.size(), file) == bytes.size();
            }
        return isWritten && (content.size() % 2 == 0 || fputc(0, file) == 0);
    });
}
