#include "platform/media/sound/riff.h"
#include "platform/media/mediaservices.h"
#include "platform/services/filereplacement.h"
#include <algorithm>
#include <errno.h>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

namespace {

struct ExtendedSoundChunk : SoundChunk
{
    uint16_t extraSize, validBits;
    uint32_t speakers;
    uint16_t realTag; // the rest is the same for all
};
enum : uint16_t { FORMAT_EXTENDED = 0xFFFE };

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

bool readSoundChunk(FILE* file, uint32_t size, SoundFormat& format)
{
    ExtendedSoundChunk chunk{};
    if (size < sizeof(SoundChunk) ||
        fread(&chunk, std::min<size_t>(size, sizeof chunk), 1, file) != 1)
        return false;
    const uint16_t tag = chunk.tag == FORMAT_EXTENDED ? chunk.realTag : chunk.tag;
    format = {chunk.samplesPerSecond, chunk.channels, chunk.bitsPerSample};
    return tag == FORMAT_PCM && format.isPossible() && chunk.blockAlignment == format.frameSize();
}

uint32_t openRiffFile(const char* path, const char* kind, File& file, uint64_t& size)
{
    const int handle = open(path, O_RDONLY | O_CLOEXEC | O_NONBLOCK); // it may be a pipe
    file.reset(handle < 0 ? nullptr : fdopen(handle, "rb"));
    if (!file)
        return errno == ENOENT ? MEDIA_FILE_NOT_FOUND : MEDIA_FILE_DAMAGED;
    struct stat status;
    if (fstat(fileno(file.get()), &status) != 0 || !S_ISREG(status.st_mode))
        return MEDIA_FILE_DAMAGED;
    size = static_cast<uint64_t>(status.st_size);

    ChunkHeader chunk;
    char ownKind[4];
    return readRecord(file.get(), chunk) && chunk.is("RIFF") && readRecord(file.get(), ownKind) &&
                   memcmp(ownKind, kind, sizeof ownKind) == 0
               ? MEDIA_OK
               : MEDIA_FILE_DAMAGED;
}

uint32_t replaceFile(const char* path, const std::function<bool(FILE*)>& write)
{
    const bool isReplaced = writeFileAnew(path, 0666, [&](int handle) {
        const File file(fdopen(fcntl(handle, F_DUPFD_CLOEXEC, 0), "wb"));
        return file && write(file.get()) && fflush(file.get()) == 0;
    });
    return isReplaced ? MEDIA_OK : MEDIA_FILE_NOT_WRITTEN;
}
