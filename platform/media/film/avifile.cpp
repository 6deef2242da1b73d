/*
 * Reads and writes films in AVI files with plain 24-bit pictures. Reading scans the chunks once:
 * the headers give the format, and the data chunks only leave their places in the file, from which
 * an AviReader later fetches pictures and sound on demand. Writing goes the other way: AviWriter
 * puts down a provisional start, then each picture followed by its sound, then the index, and at
 * last the start again with the final sizes. The header structures are shared by both directions.
 */
#include "platform/media/film/avifile.h"
#include "platform/graphics/pels/picture.h"
#include "platform/media/mediaservices.h"
#include "platform/media/sound/mediatime.h"
#include "platform/media/sound/riff.h"
#include <algorithm>
#include <string>
#include <unistd.h>

namespace {

struct MainHeader // "avih"
{
    uint32_t microsecondsPerPicture, bytesPerSecond, padding, flags, pictures, firstPictures,
        streams, bufferSize, width, height, reserved[4];
};
// Rate divided by scale gives the units per second: pictures in a picture stream, frames in the
// sound stream written below.
struct StreamHeader // "strh"
{
    char type[4], coding[4];
    uint32_t flags, priority, firstPictures, scale, rate, start, length, bufferSize, quality,
        sampleSize;
    uint16_t left, top, right, bottom;

    // The type has four letters and no closing zero, so it is compared by size.
    bool is(const char* wanted) const { return memcmp(type, wanted, sizeof type) == 0; }
};
struct PictureHeader // "strf" of pictures
{
    uint32_t size;
    int32_t width, height;
    uint16_t planes, bits;
    uint32_t compression, dataSize, pelsPerMetre[2], colors[2];
};
// The structures are read and written byte for byte, so padding between fields would shift
// everything behind it.
static_assert(sizeof(MainHeader) == 56 && sizeof(StreamHeader) == 56 &&
              sizeof(PictureHeader) == 40);

struct IndexEntry
{
    char name[4];
    uint32_t flags, place, size;
};
// Equal values for different fields: HAS_INDEX goes into the flags of the MainHeader,
// WHOLE_PICTURE into those of an IndexEntry.
enum : uint32_t { HAS_INDEX = 0x10, WHOLE_PICTURE = 0x10 };

// The digits are the stream's number, so they must match the order in which headersFor describes
// the streams: pictures first, then sound.
constexpr char pictureChunk[] = "00db", soundChunk[] = "01wb";

// ---- Reading

struct Stretch
{
    uint64_t start;
    size_t from, size; // in the sound
};

class AviFile : public FilmSource
{
public:
    explicit AviFile(File file) : file(std::move(file)) {}

    uint32_t scan(uint64_t fileSize);
    FilmFormat format;
    // Place 0 can mark a missing picture because the file's own header stands there.
    std::vector<uint64_t> pictures; // where they start; 0: as the one before
    std::vector<Stretch> sound;
    size_t length() const { return format.timeOf(pictures.size()); }

    // pread leaves the position of the file alone, so readers that share the file don't disturb
    // one another. After a failed read the target is all zeros.
    void read(void* target, size_t size, uint64_t place) const
    {
        if (pread(fileno(file.get()), target, size, static_cast<off_t>(place)) < 0)
            memset(target, 0, size);
    }
    std::unique_ptr<FilmReader> open() const override;

private:
    bool scanList(uint64_t end, int depth);
    bool scanStream(const ChunkHeader& chunk);
    void scanData(const ChunkHeader& chunk, uint64_t start, uint64_t end);

    const File file;
    // Filled by "strh" and kept for the "strf" that follows, which can't be understood without the
    // type.
    StreamHeader stream{}; // that is being described
    int streams = 0;
    int pictureStream = -1, soundStream = -1;
    bool isPlain = false;
};

class AviReader : public FilmReader
{
public:
    explicit AviReader(const AviFile& film) : film(film) {}

    void readPicture(size_t number, Picture& picture) override
    {
        number = std::min(number, film.pictures.size() - 1);
        // Goes back to the last picture that is really stored: with places 500, 0, 0, picture 2 is
        // read from 500. If there is none, the caller's picture stays as it is.
        while (number > 0 && !film.pictures[number])
            --number;
        if (film.pictures[number])
            film.read(picture.data(), picture.size(), film.pictures[number]);
    }
    void readSound(size_t firstFrame, int16_t* samples, size_t frames) override;

private:
    // Only a reference: the source must outlive its readers.
    const AviFile& film;
    std::vector<char> bytes;
};

}

void AviReader::readSound(size_t firstFrame, int16_t* samples, size_t frames)
{
    const SoundFormat& format = film.format.sound;
    const size_t from = firstFrame * format.frameSize(), to = from + frames * format.frameSize();
    // Starts as silence, which remains wherever the film has no sound. Samples of 8 bits are
    // unsigned, with their middle at 0x80.
    bytes.assign(to - from, static_cast<char>(format.bitsPerSample == 8 ? 0x80 : 0));
    // Finds the first stretch that starts after the wanted byte; the one before it may hold that
    // byte. With stretches from 0, 1000 and 2000, byte 1500 finds 2000 and steps back to 1000. If
    // that stretch starts at 9000 in the file, reading begins at 9000 + 1500 - 1000 = 9500.
    auto next = std::ranges::upper_bound(film.sound, from, {}, &Stretch::from);
    if (next != film.sound.begin())
        --next;
    for (; next != film.sound.end() && next->from < to; ++next) {
        const size_t first = std::max(from, next->from),
                     end = std::min(to, next->from + next->size);
        if (first < end)
            film.read(bytes.data() + first - from, end - first, next->start + first - next->from);
    }
    toShortSamples(format, bytes.data(), samples, frames * format.channels);
}

std::unique_ptr<FilmReader> AviFile::open() const { return std::make_unique<AviReader>(*this); }

uint32_t AviFile::scan(uint64_t fileSize)
{
    // Bounds the recursion in a file whose lists are nested without end. The stream headers need
    // two levels, "hdrl" and "strl".
    constexpr int deepest = 4;
    const bool isWhole = scanList(fileSize, deepest) && pictureStream >= 0;
    // A picture stream that was found but isn't plain is a matter of format; other failures of the
    // scan count as damage.
    if (!isWhole)
        return pictureStream >= 0 && !isPlain ? MEDIA_BAD_FORMAT : MEDIA_FILE_DAMAGED;
    return graphics::canHold(fileSize, uint64_t{format.width} * format.height) ? MEDIA_OK
                                                                               : MEDIA_FILE_DAMAGED;
}

// What follows in the file, up to the end of a list. False when the film can't be played.
bool AviFile::scanList(uint64_t end, int depth)
{
    ChunkHeader chunk;
    char kind[4];
    while (static_cast<uint64_t>(ftello(file.get())) + sizeof chunk <= end &&
           readRecord(file.get(), chunk)) {
        const auto start = static_cast<uint64_t>(ftello(file.get()));
        // A chunk that claims to be longer than the list around it is cut off at the list's end.
        const uint64_t next = std::min(end, start + chunk.size);
        if (chunk.is("LIST")) {
            if (!readRecord(file.get(), kind) || depth == 0 || !scanList(next, depth - 1))
                return false;
        } else if (chunk.is("strh") || chunk.is("strf")) {
            if (!scanStream(chunk))
                return false;
        } else {
            scanData(chunk, start, end);
        }
        // Counted from the start of the chunk, so it doesn't matter how much the branches above
        // have read. Chunks begin at even places: 5 bytes from 100 end at 105, and the next chunk
        // is at 106.
        fseeko(file.get(), static_cast<off_t>(next + next % 2), SEEK_SET);
    }
    return true;
}

// Only the first stream of either kind counts.
bool AviFile::scanStream(const ChunkHeader& chunk)
{
    if (chunk.is("strh")) {
        ++streams;
        // A longer header is accepted, and its surplus is skipped by scanList.
        return chunk.size >= sizeof stream && readRecord(file.get(), stream);
    }
    if (stream.is("vids") && pictureStream < 0) {
        PictureHeader header;
        if (chunk.size < sizeof header || !readRecord(file.get(), header))
            return false;
        // Set before the format is judged, since scan needs it to tell compressed pictures from a
        // damaged file.
        pictureStream = streams - 1;
        format.width = static_cast<uint32_t>(header.width);
        // A negative height becomes a huge number here, -240 turning into 4294967056, and
        // isPossible then refuses the film.
        format.height = static_cast<uint32_t>(header.height);
        // The rate is kept as a fraction and so stays exact: 30000 pictures in 1001 seconds are
        // about 29.97 per second.
        format.pictures = stream.rate;
        format.seconds = stream.scale;
        isPlain = header.compression == 0 && header.bits == 24;
        return isPlain && format.isPossible();
    }
    if (stream.is("auds") && soundStream < 0) {
        SoundFormat own;
        // Sound that can't be read doesn't spoil the film: soundStream stays at -1, and a later
        // sound stream may still be taken.
        if (readSoundChunk(file.get(), chunk.size, own)) {
            soundStream = streams - 1;
            format.sound = own;
        }
    }
    return true;
}

// Chunks of a stream are named after its number.
void AviFile::scanData(const ChunkHeader& chunk, uint64_t start, uint64_t end)
{
    constexpr size_t most = 10'000'000;
    const auto isOf = [&](int number) {
        // For a stream not found yet, -1 gives '0' and '/', which spell no stream number.
        return chunk.name[0] == '0' + number / 10 && chunk.name[1] == '0' + number % 10;
    };
    if (isOf(pictureStream) && chunk.name[2] == 'd' && pictures.size() < most) {
        // A picture that is too short or runs past the end still gets an entry, so the later ones
        // keep their times.
        const bool isWhole =
            chunk.size >= format.pictureSize() && start + format.pictureSize() <= end;
        pictures.push_back(isWhole ? start : 0);
    } else if (isOf(soundStream) && chunk.name[2] == 'w' && sound.size() < most) {
        // Stretches join without gaps in the sound, however far apart they are in the file: chunks
        // of 1000 and 600 bytes start at 0 and 1000, and a third at 1600.
        const size_t before = sound.empty() ? 0 : sound.back().from + sound.back().size;
        sound.push_back({start, before, std::min<uint64_t>(chunk.size, end - start)});
    }
}

uint32_t readAviFile(const char* path, Film& film)
{
    File file;
    uint64_t size = 0;
    if (const uint32_t error = openRiffFile(path, "AVI ", file, size))
        return error;
    const auto source = std::make_shared<AviFile>(std::move(file));
    if (const uint32_t error = source->scan(size))
        return error;
    // Set only after a successful scan, so the caller's film is unchanged on an error. The film
    // shares ownership of the source and with it the open file.
    film = {source->format, {source, 0, source->length()}};
    return MEDIA_OK;
}

// ---- Writing

template <class Record>
static std::string bytesOf(const Record& record)
{
    return {reinterpret_cast<const char*>(&record), sizeof record};
}
static std::string chunk(const char* name, const std::string& content)
{
    // Adds no padding byte, so the content must have an even length, as the header structures of
    // 56 and 40 bytes do.
    return name + bytesOf(static_cast<uint32_t>(content.size())) + content;
}
static std::string list(const char* kind, const std::string& content)
{
    // The kind belongs to the content, so the size of the list includes its four letters.
    return chunk("LIST", kind + content);
}

static std::string headersFor(const FilmFormat& format, size_t pictures, size_t soundFrames)
{
    const auto pictureSize = static_cast<uint32_t>(format.pictureSize()),
               count = static_cast<uint32_t>(pictures);
    const SoundFormat& sound = format.sound;
    MainHeader main{};
    // The time of one picture: 25 pictures in 1 second give 1 * 1000000 / 25 = 40000. It is
    // multiplied in 64 bits, since the product can pass 32.
    main.microsecondsPerPicture =
        static_cast<uint32_t>(uint64_t{format.seconds} * 1'000'000 / format.pictures);
    main.flags = HAS_INDEX;
    main.pictures = count;
    main.streams = 2;
    main.bufferSize = pictureSize;
    main.width = format.width;
    main.height = format.height;

    StreamHeader pictureStream{{'v', 'i', 'd', 's'}, {'D', 'I', 'B', ' '}};
    pictureStream.scale = format.seconds;
    pictureStream.rate = format.pictures;
    pictureStream.length = count;
    pictureStream.bufferSize = pictureSize;
    const PictureHeader picture{sizeof picture,
                                static_cast<int32_t>(format.width),
                                static_cast<int32_t>(format.height),
                                1,
                                24,
                                0,
                                pictureSize,
                                {},
                                {}};

    StreamHeader soundStream{{'a', 'u', 'd', 's'}, {}};
    // With the frame size as scale, one unit is one frame, and the length is counted in frames
    // too. For 44100 samples of 16 bits in stereo, 176400 / 4 gives 44100 units per second.
    soundStream.scale = soundStream.sampleSize = sound.frameSize();
    soundStream.rate = sound.bytesPerSecond();
    soundStream.length = static_cast<uint32_t>(soundFrames);

    return list("hdrl", chunk("avih", bytesOf(main)) +
                            list("strl", chunk("strh", bytesOf(pictureStream)) +
                                             chunk("strf", bytesOf(picture))) +
                            list("strl", chunk("strh", bytesOf(soundStream)) +
                                             chunk("strf", bytesOf(soundChunkFor(sound)))));
}

namespace {

class AviWriter
{
public:
    AviWriter(FILE* file, const Film& film) : file(file), film(film), format(film.format) {}
    bool write();

private:
    bool writeStart();
    bool writeChunk(const char* name, const std::vector<char>& bytes);
    std::vector<char> soundBetween(size_t from, size_t to);
    bool writeSound(size_t from, size_t to);

    FILE* const file;
    const Film& film;
    const FilmFormat& format;
    FilmStream stream{film};
    std::vector<IndexEntry> index;
    // Also the place of the next chunk for the index, counted from the letters "movi". The first
    // chunk is therefore at 4.
    uint32_t dataSize = 4; // with the name of the list
};

}

// What stands in front of the pictures, with the sizes as they are known by now.
bool AviWriter::writeStart()
{
    // The headers must have the same length in both calls, or the second would run into the first
    // picture or leave a gap before it. Only numbers inside them may change.
    const std::string headers =
        headersFor(format, format.picturesIn(film.size()), format.sound.frameAt(film.size()));
    // Counts what follows the first 8 bytes of the file: the letters "AVI ", the headers, the list
    // with its own header, and the index.
    const size_t indexSize = sizeof(ChunkHeader) + index.size() * sizeof index[0],
                 whole = 4 + headers.size() + sizeof(ChunkHeader) + dataSize + indexSize;
    const std::string start = "RIFF" + bytesOf(static_cast<uint32_t>(whole)) + "AVI " + headers +
                              "LIST" + bytesOf(dataSize) + "movi";
    return fseeko(file, 0, SEEK_SET) == 0 && fwrite(start.data(), start.size(), 1, file) == 1;
}

bool AviWriter::writeChunk(const char* name, const std::vector<char>& bytes)
{
    const size_t padding = bytes.size() % 2, room = sizeof(ChunkHeader) + bytes.size() + padding;
    // dataSize starts at 4 and never passes INT32_MAX because of this test, so the subtraction
    // can't wrap.
    if (room > INT32_MAX - dataSize) // players stop reading there
        return false;
    // Takes dataSize before it grows, as that is where this chunk begins. The size leaves out the
    // padding byte, while dataSize includes it.
    IndexEntry entry{{}, WHOLE_PICTURE, dataSize, static_cast<uint32_t>(bytes.size())};
    ChunkHeader header{{}, entry.size};
    memcpy(entry.name, name, sizeof entry.name);
    memcpy(header.name, name, sizeof header.name);
    index.push_back(entry);
    dataSize += static_cast<uint32_t>(room);
    return writeRecord(file, header) &&
           (bytes.empty() || fwrite(bytes.data(), 1, bytes.size(), file) == bytes.size()) &&
           (padding == 0 || fputc(0, file) == 0);
}

std::vector<char> AviWriter::soundBetween(size_t from, size_t to)
{
    const SoundFormat& sound = format.sound;
    // Both ends are rounded by frameAt, and the count is their difference, so neighbouring pieces
    // meet without a lost or doubled frame.
    const size_t first = sound.frameAt(from), frames = sound.frameAt(to) - first;
    std::vector<int16_t> samples(frames * sound.channels);
    stream.readSound(first, samples.data(), frames);
    std::vector<char> bytes(frames * sound.frameSize());
    fromShortSamples(sound, samples.data(), bytes.data(), samples.size());
    return bytes;
}

// In pieces: a picture may last very long.
bool AviWriter::writeSound(size_t from, size_t to)
{
    bool isWritten = true;
    for (size_t next; from < to && isWritten; from = next) {
        // At most one second for each chunk: two and a half seconds become chunks of 1, 1 and a
        // half.
        next = std::min(from + MEDIA_SECOND, to);
        isWritten = writeChunk(soundChunk, soundBetween(from, next));
    }
    return isWritten;
}

bool AviWriter::write()
{
    bool isWritten = writeStart();
    Picture latest(format.pictureSize());
    const size_t pictures = format.picturesIn(film.size());
    for (size_t i = 0; i < pictures && isWritten; ++i) {
        // No picture means that nothing has changed, so the latest one is written again.
        if (const Picture* const next = stream.pictureAt(format.timeOf(i)))
            latest = *next;
        isWritten = writeChunk(pictureChunk, latest) &&
                    writeSound(format.timeOf(i), format.timeOf(i + 1));
    }
    const ChunkHeader indexHeader{{'i', 'd', 'x', '1'},
                                  static_cast<uint32_t>(index.size() * sizeof index[0])};
    // The second writeStart comes last, because only now are dataSize and the size of the index
    // final.
    return isWritten && writeRecord(file, indexHeader) &&
           (index.empty() ||
            fwrite(index.data(), sizeof index[0], index.size(), file) == index.size()) &&
           writeStart();
}

uint32_t writeAviFile(const char* path, const Film& film)
{
    return replaceFile(path, [&](FILE* file) { return AviWriter(file, film).write(); });
}
