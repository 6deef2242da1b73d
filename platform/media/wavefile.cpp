/*
 * Reads and writes PCM sound in RIFF files. Reading checks the file's head and walks from chunk to
 * chunk until the samples, needing the format before them; measuring stops there, while reading
 * goes on to fetch the bytes. Writing puts one fixed header and the pieces of the sound into a
 * temporary file, which takes the old one's name only when it is complete.
 */
#include "platform/media/wavefile.h"
#include "platform/media/mediaservices.h"
#include <algorithm>
#include <errno.h>
#include <stdio.h>
#include <string.h>
#include <string>
#include <sys/stat.h>
#include <unistd.h>

namespace {

struct ChunkHeader
{
    char name[4];
    uint32_t size;
    // The name has no terminating zero, so exactly 4 characters are compared; the wanted one needs
    // that many, as in "fmt " with its space.
    bool is(const char* wanted) const { return memcmp(name, wanted, sizeof name) == 0; }
};

struct FormatChunk
{
    uint16_t tag, channels;
    uint32_t samplesPerSecond, bytesPerSecond;
    uint16_t blockAlignment, bitsPerSample;
};
// Follows the plain chunk when the tag is FORMAT_EXTENDED. The true tag then stands at offset 24,
// as the first two bytes of a longer identifier.
struct ExtendedFormatChunk : FormatChunk
{
    uint16_t extraSize, validBits;
    uint32_t speakers;
    uint16_t realTag; // the rest is the same for all
};
enum : uint16_t { FORMAT_EXTENDED = 0xFFFE };

struct FileHeader
{
    ChunkHeader riff;
    char wave[4];
    ChunkHeader formatHeader;
    FormatChunk format;
    ChunkHeader dataHeader;
};
// The header is written straight from memory, so padding between the fields would spoil the file.
static_assert(sizeof(FileHeader) == 44);

struct FileCloser
{
    void operator()(FILE* file) const { fclose(file); }
};
using File = std::unique_ptr<FILE, FileCloser>;

}

template <class Record>
static bool readRecord(FILE* file, Record& record)
{
    return fread(&record, sizeof record, 1, file) == 1;
}

static bool readFormat(FILE* file, uint32_t size, SoundFormat& format)
{
    // Zeroed, because a plain chunk of 16 bytes fills only the first part. Of a chunk longer than
    // this record the rest stays unread, and the caller skips it.
    ExtendedFormatChunk chunk{};
    if (size < sizeof(FormatChunk) ||
        fread(&chunk, std::min<size_t>(size, sizeof chunk), 1, file) != 1)
        return false;
    const uint16_t tag = chunk.tag == FORMAT_EXTENDED ? chunk.realTag : chunk.tag;
    format = {chunk.samplesPerSecond, chunk.channels, chunk.bitsPerSample};
    // The alignment must match the frame size computed from channels and bits, as the samples are
    // later cut into frames of that size.
    return tag == FORMAT_PCM && format.isPossible() && chunk.blockAlignment == format.frameSize();
}

// Leaves the file at its samples. A file that was cut off plays as far as it goes.
static uint32_t openWaveFile(const char* path, File& file, SoundFormat& format, size_t& size)
{
    file.reset(fopen(path, "rbe"));
    // A missing file is told apart from one that can't be opened, since WaveAudio::load() takes
    // the first for a new sound.
    if (!file)
        return errno == ENOENT ? MEDIA_FILE_NOT_FOUND : MEDIA_FILE_DAMAGED;
    struct stat status;
    // A directory can be opened for reading too, and a pipe has no size or place to seek to.
    if (fstat(fileno(file.get()), &status) != 0 || !S_ISREG(status.st_mode))
        return MEDIA_FILE_DAMAGED;

    ChunkHeader chunk;
    char kind[4];
    if (!readRecord(file.get(), chunk) || !chunk.is("RIFF") || !readRecord(file.get(), kind) ||
        memcmp(kind, "WAVE", sizeof kind) != 0)
        return MEDIA_FILE_DAMAGED;

    bool hasFormat = false;
    while (readRecord(file.get(), chunk)) {
        const off_t start = ftello(file.get());
        if (chunk.is("data")) {
            // If the chunk claims 1000 bytes but 600 are left in the file, the size is 600, less
            // an incomplete last frame.
            size = std::min<size_t>(chunk.size, status.st_size - start);
            size -= size % format.frameSize();
            return hasFormat ? MEDIA_OK : MEDIA_FILE_DAMAGED;
        }
        if (chunk.is("fmt ") && !(hasFormat = readFormat(file.get(), chunk.size, format)))
            return MEDIA_BAD_FORMAT;
        // Goes on from the start of the content, however much of it was read. Chunks begin at even
        // offsets, so one of 7 bytes takes up 8.
        fseeko(file.get(), start + off_t{chunk.size} + chunk.size % 2, SEEK_SET);
    }
    return MEDIA_FILE_DAMAGED;
}

uint32_t measureWaveFile(const char* path, SoundFormat& format, size_t& size)
{
    File file;
    return openWaveFile(path, file, format, size);
}

uint32_t readWaveFile(const char* path, Recording& result)
{
    File file;
    size_t size = 0;
    // The format goes straight into the result and may be changed even on an error.
    if (const uint32_t error = openWaveFile(path, file, result.format, size))
        return error;
    std::vector<char> bytes(size);
    if (fread(bytes.data(), 1, size, file.get()) != size)
        return MEDIA_FILE_DAMAGED;
    result.sound = soundOf(std::move(bytes));
    return MEDIA_OK;
}

static FileHeader headerFor(const SoundFormat& format, uint32_t size)
{
    // The first size counts all that follows its own 8 bytes. For 1001 bytes of sound it is 36 +
    // 1001 + 1 = 1038, while the data chunk says 1001 without the padding.
    return {{{'R', 'I', 'F', 'F'},
             static_cast<uint32_t>(sizeof(FileHeader) - sizeof(ChunkHeader)) + size + size % 2},
            {'W', 'A', 'V', 'E'},
            {{'f', 'm', 't', ' '}, sizeof(FormatChunk)},
            {FORMAT_PCM, format.channels, format.samplesPerSecond, format.bytesPerSecond(),
             static_cast<uint16_t>(format.frameSize()), format.bitsPerSample},
            {{'d', 'a', 't', 'a'}, size}};
}

static bool writeAll(FILE* file, const Recording& content)
{
    const FileHeader header =
        headerFor(content.format, static_cast<uint32_t>(content.sound.size()));
    bool isWritten = fwrite(&header, sizeof header, 1, file) == 1;
    for (const Sound::Piece& piece : content.sound)
        isWritten = isWritten &&
                    fwrite(piece.source->data() + piece.from, 1, piece.size, file) == piece.size;
    if (content.sound.size() % 2)
        isWritten = isWritten && fputc(0, file) == 0;
    // Flushing comes first, so it happens in any case. It shows errors of buffered writes, which
    // would be lost later because FileCloser ignores what fclose() returns.
    return fflush(file) == 0 && isWritten;
}

uint32_t writeWaveFile(const char* path, const Recording& content)
{
    // Leaves room for the header and a padding byte, so that the sizes in the header fit into 32
    // bits.
    constexpr size_t largest = UINT32_MAX - sizeof(FileHeader) - 1;
    if (content.sound.size() > largest)
        return MEDIA_FILE_NOT_WRITTEN;
    // Beside the old file, hence on the same file system, where rename() replaces a file in one
    // step.
    const std::string temporary = std::string(path) + ".new";
    File file(fopen(temporary.c_str(), "wbe"));
    if (!file)
        return MEDIA_FILE_NOT_WRITTEN;

    struct stat before;
    // The new file takes over the permissions of the one it replaces, without the set-user and
    // set-group bits.
    if (stat(path, &before) == 0)
        fchmod(fileno(file.get()), before.st_mode & 0777);
    const bool isWritten = writeAll(file.get(), content);
    // Closed before the renaming. When anything failed, only the temporary file is removed and the
    // old one remains.
    file.reset();
    if (isWritten && rename(temporary.c_str(), path) == 0)
        return MEDIA_OK;
    unlink(temporary.c_str());
    return MEDIA_FILE_NOT_WRITTEN;
}
