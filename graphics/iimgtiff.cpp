// TIFF files of either byte order: strips of black and white, grey, numbered or full colours,
// plain, as runs or as codes.
#include "iimgfile.h"
#include <algorithm>
#include <map>

namespace {
// The values are the tag numbers used in the file. Those without a number count on from the one
// before, so HEIGHT is 257 and STRIP_SIZES is 279, and the order must not change.
enum Field : unsigned {
    WIDTH = 256,
    HEIGHT,
    BITS,
    COMPRESSION,
    MEANING = 262,
    FILL_ORDER = 266,
    STRIP_PLACES = 273,
    SAMPLES = 277,
    STRIP_HEIGHT,
    STRIP_SIZES,
    PLANES = 284,
    PREDICTION = 317,
    COLORS = 320,
    TILE_WIDTH = 322,
};
// Numbers of the file format for values of 16 and 32 bits.
enum FieldType : unsigned { HALF = 3, WORD = 4 };
// As stored in the file: CODES is LZW and RUNS is PackBits.
enum Compression : unsigned { PLAIN = 1, CODES = 5, RUNS = 32773 };
// Counted from 0 as in the file. layoutOf rejects whatever lies above the last one.
enum Meaning : unsigned { WHITE_IS_ZERO, BLACK_IS_ZERO, FULL_COLORS, NUMBERED_COLORS };

using Values = std::vector<std::uint32_t>;

// Reads a field only when it is asked for: damaged files may have many that claim to be long.
class Directory
{
public:
    Directory(IByteView file, bool isBigEndian);

    bool has(Field field) const { return fields.contains(field); }
    // Gives the first value of a field even if it has several: bits stored as 8, 8, 8 yield 8.
    // There is at least one, as the constructor skips empty fields.
    std::uint32_t value(Field field, std::uint32_t standard) const
    {
        return has(field) ? read(fields.at(field), 1)[0] : standard;
    }
    // The error is for files without the field.
    Values values(Field field, unsigned long error) const
    {
        if (!has(field))
            throw IImageError{error};
        const Place& place = fields.at(field);
        return read(place, place.count);
    }

private:
    struct Place
    {
        std::size_t start;
        unsigned size; // of a value
        std::uint32_t count;
    };
    // The count is separate from the one in place, so value can read a single number from a long
    // field.
    Values read(const Place& place, std::uint32_t count) const;

    IByteReader reader;
    std::map<unsigned, Place> fields;
};
}

Directory::Directory(IByteView file, bool isBigEndian) : reader(file, isBigEndian)
{
    // The version follows the two letters that give the byte order. Read in the wrong order, 42
    // would come out as 10752.
    constexpr unsigned version = 42, byteType = 1;
    if (reader.skip(2).half() != version)
        throw IImageError{317};
    const std::size_t start = reader.word();
    if (start >= file.size())
        throw IImageError{318};
    const unsigned count = reader.seek(start).half();
    for (unsigned i = 0; i < count; ++i) {
        // An entry has 12 bytes and the first follows the 2 bytes of the count, so entry 1 is at
        // start + 14. Seeking anew is needed because the loop reads a different number of bytes
        // from one entry to the next.
        reader.seek(start + 2 + 12 * i);
        const unsigned field = reader.half(), type = reader.half();
        const std::uint32_t length = reader.word();
        // Other types get size 0 and are skipped, so a field of such a type counts as absent.
        const unsigned size = type == HALF ? 2 : type == WORD ? 4 : type == byteType ? 1 : 0;
        if (!size || !length)
            continue;
        // Limits the length by the size of the file, which also bounds the memory that read asks
        // for later. Dividing avoids an overflow in length * size.
        if (length > file.size() / size)
            throw IImageError{321};
        // Values of up to 4 bytes in total stand in the entry itself, others elsewhere in the
        // file. Two halves fit, while three need 6 bytes and are reached through an offset.
        const std::size_t place = length * size > 4 ? reader.word() : reader.position();
        fields[field] = {place, size, length};
    }
}

Values Directory::read(const Place& place, std::uint32_t count) const
{
    // A copy keeps the byte order but has its own position, so reading does not disturb the member
    // and the method can be const.
    IByteReader values(reader);
    values.seek(place.start);
    Values result(count);
    for (std::uint32_t& value : result)
        value = place.size == 1 ? values.byte() : place.size == 2 ? values.half() : values.word();
    return result;
}

// Returns the bytes of one strip; length is their number after unpacking, which the caller works
// out from the rows. An unknown compression falls out of the switch to the error.
static IBytes unpackedStrip(IByteView strip, unsigned compression, std::size_t length)
{
    IByteReader reader(strip);
    switch (compression) {
    case PLAIN: {
        const IByteView plain = reader.take(length);
        return IBytes(plain.begin(), plain.end());
    }
    case RUNS:
        return unpackedRuns(reader, length);
    case CODES:
        return unpackedCodes(strip, 8, ICodeOrder::highestFirst, length);
    }
    throw IImageError{328};
}

static void readPalette(const Directory& directory, unsigned meaning, IImage& image)
{
    // layoutOf has limited the bits to 1, 4 or 8 here, so there are 2, 16 or 256 colours.
    const unsigned count = 1u << image.bits();
    if (meaning == NUMBERED_COLORS) {
        const Values colors = directory.values(COLORS, 330);
        // The field lists the reds first, then the greens, then the blues. With 16 colours, those
        // of colour 5 are at 5, 21 and 37.
        if (colors.size() < 3 * count)
            throw IImageError{331};
        for (unsigned i = 0; i < count; ++i) // the high halves of 16 bits
            image.palette[i] = (colors[i] >> 8 & 0xFF) << 16 |
                               (colors[count + i] >> 8 & 0xFF) << 8 |
                               (colors[2 * count + i] >> 8 & 0xFF);
        return;
    }
    for (unsigned i = 0; i < count; ++i) {
        // Spreads the numbers evenly from 0 to 255: with 16 greys, 5 becomes 5 * 255 / 15 = 85.
        // Multiplying by 0x010101 copies that into the three colour parts, giving 0x555555, or
        // 0xAAAAAA if white is zero.
        const unsigned grey = i * 0xFF / (count - 1);
        image.palette[i] = 0x010101 * (meaning == WHITE_IS_ZERO ? 0xFF - grey : grey);
    }
}

namespace {
// How the pels lie in the strips.
struct Layout
{
    long width, height;
    unsigned bits, samples, meaning, prediction;

    bool hasFullColors() const { return meaning == FULL_COLORS; }
    // Rows start on whole bytes, so the bits are rounded up: 10 pels of 1 bit take (10 + 7) / 8 =
    // 2 bytes.
    std::size_t rowSize() const { return (width * bits * samples + 7) / 8; }
};
}

// Collects the layout and refuses what the rest can't read, so later functions rely on the ranges
// checked here.
static Layout layoutOf(const Directory& directory)
{
    if (directory.has(TILE_WIDTH))
        throw IImageError{336};
    const Layout layout{.width = directory.values(WIDTH, 322)[0],
                        .height = directory.values(HEIGHT, 323)[0],
                        .bits = directory.value(BITS, 1),
                        .samples = directory.value(SAMPLES, 1),
                        .meaning = directory.values(MEANING, 324)[0],
                        .prediction = directory.value(PREDICTION, 1)};
    // Bound by position, so the names must keep the order of the members of Layout.
    const auto [width, height, bits, samples, meaning, prediction] = layout;
    const bool isFull = layout.hasFullColors();
    if (meaning > NUMBERED_COLORS)
        throw IImageError{325};
    if (isFull ? bits != 8 : bits != 1 && bits != 4 && bits != 8)
        throw IImageError{326};
    // Full colours may carry further samples, such as opacity; takeRow steps over them.
    if (isFull ? samples < 3 || samples > 8 : samples != 1)
        throw IImageError{327};
    // Samples in separate planes matter just when a pel has more than one.
    if (directory.value(PLANES, 1) != 1 && samples > 1)
        throw IImageError{329};
    if (directory.value(FILL_ORDER, 1) != 1)
        throw IImageError{340};
    // The differences are undone byte by byte, which fits numbers of 8 bits alone.
    if (prediction > 2 || (prediction == 2 && bits != 8))
        throw IImageError{341};
    return layout;
}

static void takeRow(std::uint8_t* row, const Layout& layout, long y, IImage& image)
{
    // Goes from left to right because it builds on numbers already restored, and starts after the
    // first pel, which is stored whole. With one sample, 10, 2, 255 becomes 10, 12, 11, as sums
    // wrap at 256.
    if (layout.prediction == 2) // each number is the difference to the one before
        for (std::size_t i = layout.samples; i < layout.rowSize(); ++i)
            row[i] = static_cast<std::uint8_t>(row[i] + row[i - layout.samples]);
    for (long x = 0; x < layout.width; ++x) {
        const std::uint8_t* pel = &row[layout.hasFullColors() ? x * layout.samples : 0];
        image.setPel(x, y,
                     layout.hasFullColors() ? pel[0] << 16 | pel[1] << 8 | pel[2]
                                            : packedNumber(row, x, layout.bits));
    }
}

static void readStrips(IByteView file, const Directory& directory, const Layout& layout,
                       IImage& image)
{
    const long height = layout.height;
    const std::size_t rowSize = layout.rowSize();
    const Values places = directory.values(STRIP_PLACES, 332);
    const Values sizes = directory.values(STRIP_SIZES, 333);
    // Without the field, one strip holds the whole picture.
    const long stripHeight = std::min<long>(directory.value(STRIP_HEIGHT, height), height);
    // A strip height of 0 would keep the loop below from advancing. The strips must also cover the
    // picture: 100 rows in strips of 30 need 4 places.
    if (!stripHeight || places.size() * stripHeight < static_cast<std::size_t>(height) ||
        sizes.size() < places.size())
        throw IImageError{335};
    for (long top = 0, number = 0; top < height; top += stripHeight, ++number) {
        // The last strip may be shorter: 10 rows in that example.
        const long rows = std::min(stripHeight, height - top);
        // Comparing with what remains after the place avoids adding two numbers from the file,
        // which could overflow.
        if (places[number] > file.size() || sizes[number] > file.size() - places[number])
            throw IImageError{334};
        IBytes strip = unpackedStrip(file.subspan(places[number], sizes[number]),
                                     directory.value(COMPRESSION, PLAIN), rowSize * rows);
        // The file starts with the top row, the image with the bottom one. Of 100 rows, row 5 of
        // the strip that starts at 30 goes to 99 - 30 - 5 = 64.
        for (long y = 0; y < rows; ++y)
            takeRow(&strip[rowSize * y], layout, height - 1 - top - y, image);
    }
}

IImage readTiff(IByteView file)
{
    const IByteReader start(file);
    const bool isBigEndian = start.startsWith("MM");
    if (!isBigEndian && !start.startsWith("II"))
        throw IImageError{316};
    const Directory directory(file, isBigEndian);
    const Layout layout = layoutOf(directory);
    // Created after the checks, so its size and bits are accepted ones. Extra samples don't count:
    // full colours take 24 bits.
    IImage image(layout.width, layout.height, layout.hasFullColors() ? 24 : layout.bits);
    if (!layout.hasFullColors())
        readPalette(directory, layout.meaning, image);
    readStrips(file, directory, layout, image);
    return image;
}

// ---- Writing

static IBytes packedRows(const IImage& image)
{
    const unsigned bits = image.bits();
    IByteWriter data;
    for (long y = image.height() - 1; y >= 0; --y) {
        IBytes row((image.width() * bits + 7) / 8);
        for (long x = 0; x < image.width(); ++x) {
            const std::uint32_t pel = image.pel(x, y);
            // Full colours are written red first. Smaller numbers fill a byte from its high bits:
            // at 4 bits, pel 3 goes to byte 1 with shift 8 - 4 - 4 = 0.
            if (bits == 24)
                for (unsigned i = 0; i < 3; ++i)
                    row[3 * x + i] = static_cast<std::uint8_t>(pel >> 8 * (2 - i));
            else
                row[x * bits / 8] |= static_cast<std::uint8_t>(pel << (8 - bits - x * bits % 8));
        }
        // Packed row by row, as the format lets no run cross from one row into the next.
        packRuns(row, data);
    }
    return data.bytes;
}

void writeTiff(const IImage& image, IByteWriter& file)
{
    const unsigned bits = image.bits(), samples = bits == 24 ? 3 : 1;
    const IBytes strip = packedRows(image);

    // The header, the strip, then what the directory refers to and the directory itself.
    const auto size = static_cast<std::uint32_t>(strip.size());
    constexpr std::uint32_t dataStart = 8;
    // An odd strip gets one byte of padding to keep what follows on even offsets: with 101 bytes,
    // bitsStart is 110 and colorStart 116.
    const std::uint32_t bitsStart = dataStart + size + size % 2, colorStart = bitsStart + 6;
    const unsigned colors = samples == 3 ? 0 : 1u << bits;
    file.text("II").half(42).word(colorStart + 6 * colors).data(strip).zeros(size % 2);
    // The three bit counts are written for numbered colours too, though just full colours refer to
    // them; this keeps colorStart fixed at 6 bytes further on.
    file.half(8).half(8).half(8);
    // Reds, greens and blues follow each other as readPalette expects. The factor 0x101 widens 8
    // bits to 16, so 0xAB becomes 0xABAB.
    for (unsigned shift : {16, 8, 0})
        for (unsigned i = 0; i < colors; ++i)
            file.half((image.palette[i] >> shift & 0xFF) * 0x101);

    // Entries must be sorted by tag. Writing a HALF as a word works because the file is
    // little-endian and its low half comes first. The three bit counts don't fit in 4 bytes, so
    // BITS then holds their offset.
    const struct
    {
        Field field;
        FieldType type;
        std::uint32_t count, value;
    } fields[] = {
        {WIDTH, WORD, 1, static_cast<std::uint32_t>(image.width())},
        {HEIGHT, WORD, 1, static_cast<std::uint32_t>(image.height())},
        {BITS, HALF, samples, samples == 3 ? bitsStart : bits},
        {COMPRESSION, HALF, 1, RUNS},
        {MEANING, HALF, 1, samples == 3 ? FULL_COLORS : NUMBERED_COLORS},
        {STRIP_PLACES, WORD, 1, dataStart},
        {SAMPLES, HALF, 1, samples},
        {STRIP_HEIGHT, WORD, 1, static_cast<std::uint32_t>(image.height())},
        {STRIP_SIZES, WORD, 1, size},
        {COLORS, HALF, 3 * colors, colorStart},
    };
    // COLORS is last, so counting one less leaves it out for full colours.
    const unsigned count = std::size(fields) - !colors;
    file.half(count);
    for (unsigned i = 0; i < count; ++i)
        file.half(fields[i].field).half(fields[i].type).word(fields[i].count).word(fields[i].value);
    // No further directory follows.
    file.word(0);
}
