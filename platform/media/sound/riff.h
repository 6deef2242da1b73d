// Files that consist of chunks, each with a name of four letters and a size. Their lengths are not
// to be trusted.
#pragma once
#include "platform/media/sound/mediafile.h"
#include "platform/media/sound/sound.h"
#include <string.h>

struct ChunkHeader
{
    char name[4];
    uint32_t size;
    bool is(const char* wanted) const { return memcmp(name, wanted, sizeof name) == 0; }
};

// How samples lie in a file.
struct SoundChunk
{
    uint16_t tag, channels;
    uint32_t samplesPerSecond, bytesPerSecond;
    uint16_t blockAlignment, bitsPerSample;
};
SoundChunk soundChunkFor(const SoundFormat& format);
// False when the service doesn't play it. The chunk's header has been read. Samples may be floating
// point numbers of 32 bits for who asks whether they are.
bool readSoundChunk(FILE* file, uint32_t size, SoundFormat& format, bool* isFloating = nullptr);

// Opens a file whose first letters are "RIFF" and the kind, and answers a MediaError.
uint32_t openRiffFile(const char* path, const char* kind, File& file, uint64_t& size);

template <class Record>
bool readRecord(FILE* file, Record& record)
{
    return fread(&record, sizeof record, 1, file) == 1;
}
template <class Record>
bool writeRecord(FILE* file, const Record& record)
{
    return fwrite(&record, sizeof record, 1, file) == 1;
}
