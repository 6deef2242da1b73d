/*
 * Translates a SoundFormat to and from the chunk that describes it in a file, and lets a RIFF file
 * through when its first twelve bytes name the wanted kind.
 */
#include "platform/media/sound/riff.h"
#include "platform/media/mediaservices.h"
#include <algorithm>

namespace {

struct ExtendedSoundChunk : SoundChunk
{
    uint16_t extraSize, validBits;
    uint32_t speakers;
    uint16_t realTag; // the rest is the same for all
};
enum : uint16_t { FORMAT_FLOATING = 3, FORMAT_EXTENDED = 0xFFFE };

}

SoundChunk soundChunkFor(const SoundFormat& format)
{
    return {FORMAT_PCM,
            format.channels,
            format.samplesPerSecond,
            format.bytesPerSecond(),
            static_cast<uint16_t>(format.frameSize()),
            format.bitsPerSample};
}

bool readSoundChunk(FILE* file, uint32_t size, SoundFormat& format, bool* isFloating)
{
    // A chunk may end before the extended fields, which then stay zero. Of a longer one the rest
    // is left unread.
    ExtendedSoundChunk chunk{};
    if (size < sizeof(SoundChunk) ||
        fread(&chunk, std::min<size_t>(size, sizeof chunk), 1, file) != 1)
        return false;
    const uint16_t tag = chunk.tag == FORMAT_EXTENDED ? chunk.realTag : chunk.tag;
    format = {chunk.samplesPerSecond, chunk.channels, chunk.bitsPerSample};
    const bool floats = tag == FORMAT_FLOATING && chunk.bitsPerSample == 32;
    if (isFloating)
        *isFloating = floats;
    // Floats pass when the caller gave isFloating, since it then has to convert them. The
    // alignment must match: two channels of 16 bits take 4 bytes.
    return (tag == FORMAT_PCM || (floats && isFloating)) && format.isPossible() &&
           chunk.blockAlignment == format.frameSize();
}

uint32_t openRiffFile(const char* path, const char* kind, File& file, uint64_t& size)
{
    if (const uint32_t error = openMediaFile(path, file, size))
        return error;
    ChunkHeader chunk;
    char ownKind[4];
    return readRecord(file.get(), chunk) && chunk.is("RIFF") && readRecord(file.get(), ownKind) &&
                   memcmp(ownKind, kind, sizeof ownKind) == 0
               ? MEDIA_OK
               : MEDIA_FILE_DAMAGED;
}
