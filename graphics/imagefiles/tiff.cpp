// TIFF files of either byte order: strips of black and white, grey, numbered or full colours,
// plain or packed as runs, as codes, as a fax or by "Deflate".
#include "imagefile.h"
#include "librarymessages.h"
#include "platform/graphics/deflate.h"
#include <algorithm>
#include <map>

namespace {
enum Field : unsigned {
    WIDTH = 256,
    HEIGHT,
    BITS,
    COMPRESSION,
    MEANING = 262,
    FILL_ORDER = 266,
    STRIP_PLACES = 273,
    ORIENTATION,
    SAMPLES = 277,
    STRIP_HEIGHT,
    STRIP_SIZES,
    PLANES = 284,
    GROUP_3_OPTIONS = 292,
    PREDICTION = 317,
    COLORS = 320,
    TILE_WIDTH = 322,
};
// Whole numbers of 2 and 4 bytes.
enum FieldType : unsigned { HALF = 3, WORD = 4 };
enum Compression : unsigned {
    PLAIN = 1,
    FAX_RUNS,
    GROUP_3,
    GROUP_4,
    CODES,
    DEFLATED = 8,
    RUNS = 32773,
    OLD_DEFLATED = 32946,
};
enum Meaning : unsigned { WHITE_IS_ZERO, BLACK_IS_ZERO, FULL_COLORS, NUMBERED_COLORS };

using Values = std::vector<std::uint32_t>;

// Reads a field only when it is asked for: damaged files may have many that claim to be long.
class Directory
{
public:
    Directory(IByteView file, bool isBigEndian);

    bool has(Field field) const { return fields.contains(field); }
    std::uint32_t value(Field field, std::uint32_t standard) const
    {
        // Reads just the first of several values, so three equal depths for red, green and blue
        // give one. There is always a first, as empty fields aren't kept.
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
        // Where the values themselves lie, be it inside the directory's entry or elsewhere in the
        // file.
        std::size_t start;
        unsigned size; // of a value
        std::uint32_t count;
    };
    Values read(const Place& place, std::uint32_t count) const;

    // Keeps the byte order. Its position matters only in the constructor, as read works on a copy.
    IByteReader reader;
    std::map<unsigned, Place> fields;
};
}

Directory::Directory(IByteView file, bool isBigEndian) : reader(file, isBigEndian)
{
    constexpr unsigned version = 42, byteType = 1;
    // Passes the two letters of the byte order.
    if (reader.skip(2).half() != version)
        throw IImageError{LibraryMessage::tiffVersion};
    // Only the first directory is read, so of several pictures the first counts.
    const std::size_t start = reader.word();
    if (start >= file.size())
        throw IImageError{LibraryMessage::tiffWithoutDirectory};
    const unsigned count = reader.seek(start).half();
    for (unsigned i = 0; i < count; ++i) {
        // Entries of 12 bytes follow the 2 bytes of the count. The place is set anew each time
        // because an entry isn't always read to its end.
        reader.seek(start + 2 + 12 * i);
        const unsigned field = reader.half(), type = reader.half();
        const std::uint32_t length = reader.word();
        // Fields of other types get the size 0 and are treated as if they were absent.
        const unsigned size = type == HALF ? 2 : type == WORD ? 4 : type == byteType ? 1 : 0;
        if (!size || !length)
            continue;
        // No field can have more values than fit into the file: 1000 bytes hold at most 250 words.
        // This bounds what read allocates later, and keeps the product below from overflowing.
        if (length > file.size() / size)
            throw IImageError{LibraryMessage::tiffFieldLength};
        // Up to 4 bytes of values stand in the entry itself; more stand at the place that it
        // names. One HALF is at hand, while three take 6 bytes and lie elsewhere.
        const std::size_t place = length * size > 4 ? reader.word() : reader.position();
        fields[field] = {place, size, length};
    }
}

Values Directory::read(const Place& place, std::uint32_t count) const
{
    // A copy, so that a const Directory can be read in any order.
    IByteReader values(reader);
    values.seek(place.start);
    Values result(count);
    for (std::uint32_t& value : result)
        value = place.size == 1 ? values.byte() : place.size == 2 ? values.half() : values.word();
    return result;
}

// Fills the first 2^bits colours, from the file's table or as steps of grey. readTiff doesn't call
// it for full colours.
static void readPalette(const Directory& directory, unsigned meaning, unsigned bits, IImage& image)
{
    const unsigned count = 1u << bits;
    if (meaning == NUMBERED_COLORS) {
        // All reds come first, then all greens, then all blues. With 4 bits, colour 5 has its red
        // at 5, its green at 21 and its blue at 37.
        const Values colors = directory.values(COLORS, LibraryMessage::tiffWithoutColorTable);
        if (colors.size() < 3 * count)
            throw IImageError{LibraryMessage::tiffColorTable};
        for (unsigned i = 0; i < count; ++i) // the high halves of 16 bits
            image.palette[i] = (colors[i] >> 8 & 0xFF) << 16 |
                               (colors[count + i] >> 8 & 0xFF) << 8 |
                               (colors[2 * count + i] >> 8 & 0xFF);
        return;
    }
    for (unsigned i = 0; i < count; ++i) {
        // Spreads the numbers evenly from black to white: 2 bits give 0, 85, 170 and 255.
        const unsigned grey = i * 0xFF / (count - 1);
        image.palette[i] = 0x010101 * (meaning == WHITE_IS_ZERO ? 0xFF - grey : grey);
    }
}

namespace {
// How the pels lie in the strips. The first samples are the colours, more are left out.
struct Layout
{
    long width, height;
    // Bits are those of one sample, not of a pel. A prediction of 2 stores differences, planes of
    // 2 give each colour strips of its own, and a fill order of 2 puts the first bit lowest.
    unsigned bits, samples, meaning, prediction, planes, fillOrder;
    Compression compression;
    bool hasMixedRows; // of faxes

    bool hasFullColors() const { return meaning == FULL_COLORS; }
    bool hasPlanes() const { return planes == 2; }
    bool isReversed() const { return fillOrder == 2; }
    unsigned colors() const { return hasFullColors() ? 3 : 1; }
    // With planes, a row has one sample for each pel; otherwise it has all of them, also those
    // that are left out.
    unsigned samplesInRow() const { return hasPlanes() ? 1 : samples; }
    // Two bits are widened to 4; the palette then uses only its first four colours.
    unsigned imageBits() const { return hasFullColors() ? 24 : bits == 2 ? 4 : bits; }
    // Rows end with a whole byte: 10 pels of one bit take 2 bytes.
    std::size_t rowSize() const { return (width * bits * samplesInRow() + 7) / 8; }
};
}

// Collects the fields and refuses what the functions below can't unpack, so that these needn't
// check again. Width, height and meaning must be there; the others have a standard value.
static Layout layoutOf(const Directory& directory)
{
    if (directory.has(TILE_WIDTH))
        throw IImageError{LibraryMessage::tiffTiles};
    const Layout layout{
        .width = directory.values(WIDTH, LibraryMessage::tiffWithoutWidth)[0],
        .height = directory.values(HEIGHT, LibraryMessage::tiffWithoutHeight)[0],
        .bits = directory.value(BITS, 1),
        .samples = directory.value(SAMPLES, 1),
        .meaning = directory.values(MEANING, LibraryMessage::tiffWithoutColorMeaning)[0],
        .prediction = directory.value(PREDICTION, 1),
        .planes = directory.value(PLANES, 1),
        .fillOrder = directory.value(FILL_ORDER, 1),
        .compression = static_cast<Compression>(directory.value(COMPRESSION, PLAIN)),
        .hasMixedRows = (directory.value(GROUP_3_OPTIONS, 0) & 1) != 0,
    };
    const unsigned bits = layout.bits, samples = layout.samples;
    // Relies on the three fax kinds having numbers next to each other.
    const bool isFax = layout.compression >= FAX_RUNS && layout.compression <= GROUP_4;
    if (layout.meaning > NUMBERED_COLORS)
        throw IImageError{LibraryMessage::tiffColorMeaning};
    if (layout.hasFullColors() ? bits != 8 : bits != 1 && bits != 2 && bits != 4 && bits != 8)
        throw IImageError{LibraryMessage::tiffBitsPerColor};
    // Full colours need at least three samples. Further ones, such as transparency, are allowed
    // and passed over.
    if (samples < layout.colors() || samples > 8)
        throw IImageError{LibraryMessage::tiffColorsPerPixel};
    if (isFax && (bits != 1 || layout.samplesInRow() != 1))
        throw IImageError{LibraryMessage::tiffCompression};
    if (layout.planes < 1 || layout.planes > 2)
        throw IImageError{LibraryMessage::tiffPlanes};
    if (layout.fillOrder < 1 || layout.fillOrder > 2)
        throw IImageError{LibraryMessage::tiffBitOrder};
    // Differences are undone byte by byte in takeRow, so they need samples of 8 bits. 0 is taken
    // like 1, as no prediction.
    if (layout.prediction > 2 || (layout.prediction == 2 && bits != 8))
        throw IImageError{LibraryMessage::tiffPrediction};
    return layout;
}

// Unpacks one strip. The caller steps through the result by rowSize, so it has to cover the asked
// number of rows.
static IBytes unpackedStrip(IByteView strip, const Layout& layout, long rows)
{
    const std::size_t length = layout.rowSize() * rows;
    IByteReader reader(strip);
    switch (layout.compression) {
    case PLAIN: {
        const IByteView plain = reader.take(length);
        return IBytes(plain.begin(), plain.end());
    }
    case FAX_RUNS:
        return unpackedFax(strip, IFaxCode::wholeBytes, layout.width, rows);
    case GROUP_3:
        return unpackedFax(strip, layout.hasMixedRows ? IFaxCode::group3Mixed : IFaxCode::group3,
                           layout.width, rows);
    case GROUP_4:
        return unpackedFax(strip, IFaxCode::group4, layout.width, rows);
    case CODES:
        return unpackedCodes(strip, 8, ICodeOrder::highestFirst, length);
    case DEFLATED:
    case OLD_DEFLATED: {
        // Deflate can't make more than about 1032 bytes out of one. A strip too short for its
        // claimed length is refused before memory is taken: 10 packed bytes can't give 20,000,
        // since 20,000 / 1032 is 19.
        constexpr std::size_t mostFromOne = 1032;
        IBytes bytes(length / mostFromOne > strip.size() ? 0 : length);
        if (bytes.empty() || !unpackDeflated(strip.data(), strip.size(), bytes.data(), length))
            throw IImageError{LibraryMessage::faxEndsEarly};
        return bytes;
    }
    case RUNS:
        return unpackedRuns(reader, length);
    }
    // The kind was cast from the file's number, so values without a name get here.
    throw IImageError{LibraryMessage::tiffCompression};
}

// Turns the order of the bits round: 0x01 becomes 0x80 and 0x03 becomes 0xC0.
static std::uint8_t reversed(std::uint8_t byte)
{
    unsigned result = 0;
    for (unsigned bit = 0; bit < 8; ++bit)
        result |= (byte >> bit & 1u) << (7 - bit);
    return static_cast<std::uint8_t>(result);
}

// A row holds one plane's colour or, from plane 0 on, all of them.
static void takeRow(std::uint8_t* row, const Layout& layout, unsigned plane, long y, IImage& image)
{
    // Of four samples together, the colours 0 to 2 are taken and the fourth is left. With planes,
    // only the colour with the plane's own number is taken.
    const unsigned samples = layout.samplesInRow(),
                   last = std::min(plane + samples, layout.colors());
    // Goes from left to right, since each sum needs the finished value of the same colour one pel
    // before. Sums wrap at 256, so 250 and 10 give 4.
    if (layout.prediction == 2) // each number is the difference to the one before
        for (std::size_t i = samples; i < layout.rowSize(); ++i)
            row[i] = static_cast<std::uint8_t>(row[i] + row[i - samples]);
    for (long x = 0; x < layout.width; ++x) {
        // Later planes add to what the earlier ones have put into the image, so plane 0 has to
        // come first.
        std::uint32_t pel = plane ? image.pel(x, y) : 0;
        for (unsigned color = plane; color < last; ++color)
            pel |= packedNumber(row, x * samples + color - plane, layout.bits)
                   << 8 * (layout.colors() - 1 - color);
        image.setPel(x, y, pel);
    }
}

static void readStrips(IByteView file, const Directory& directory, const Layout& layout,
                       IImage& image)
{
    const long height = layout.height;
    const Values places = directory.values(STRIP_PLACES, LibraryMessage::tiffWithoutPixelPlaces);
    const Values sizes = directory.values(STRIP_SIZES, LibraryMessage::tiffWithoutStripLengths);
    // Without this field the whole picture is one strip. A larger value than the height is cut to
    // it.
    const long stripHeight = std::min<long>(directory.value(STRIP_HEIGHT, height), height);
    // Planes beyond the three colours aren't read.
    const unsigned planes = layout.hasPlanes() ? layout.colors() : 1;
    // A strip height of 0 is refused before the division. 100 rows in strips of 30 need 129 / 30 =
    // 4 strips, and with three planes 12.
    if (!stripHeight || sizes.size() < places.size() ||
        places.size() < planes * ((height + stripHeight - 1ul) / stripHeight))
        throw IImageError{LibraryMessage::tiffStrip};
    // Runs on over the planes: the strips of the first plane come first, then those of the second.
    std::size_t number = 0;
    for (unsigned plane = 0; plane < planes; ++plane)
        for (long top = 0; top < height; top += stripHeight, ++number) {
            // The last strip may be shorter: of 100 rows in strips of 30 it has 10.
            const long rows = std::min(stripHeight, height - top);
            // Subtracts instead of adding place and size, so that no sum can overflow.
            if (places[number] > file.size() || sizes[number] > file.size() - places[number])
                throw IImageError{LibraryMessage::tiffStripOutside};
            IByteView packed = file.subspan(places[number], sizes[number]);
            // Has to live as long as packed, which may point into it.
            IBytes straight;
            // The bits are put right before unpacking, because the packed codes are themselves
            // read bit by bit.
            if (layout.isReversed()) {
                std::ranges::transform(packed, std::back_inserter(straight), reversed);
                packed = straight;
            }
            IBytes strip = unpackedStrip(packed, layout, rows);
            for (long y = 0; y < rows; ++y)
                takeRow(&strip[layout.rowSize() * y], layout, plane, height - 1 - top - y, image);
        }
}

// Cameras and scanners tell where the picture's upper left corner lies, and leave the turning to
// the reader.
static IImage upright(IImage image, unsigned orientation)
{
    // 1 means that the picture is upright already, and unknown values are treated alike.
    if (orientation < 2 || orientation > 8)
        return image;
    const bool isTurned = orientation > 4; // rows hold what are columns
    // 0 to 3 stand for upper left, upper right, lower right and lower left, both for 1 to 4 and
    // for 5 to 8.
    const unsigned corner = (orientation - 1) % 4;
    const bool isFromRight = corner == 1 || corner == 2, isFromBelow = corner >= 2;
    const long width = isTurned ? image.height() : image.width();
    const long height = isTurned ? image.width() : image.height();
    // Gives for each place in the new picture the place in the old one. With 6, the new upper left
    // pel (0, height - 1) comes from (0, 0), the old lower left: a quarter turn to the right.
    return image.rearranged(width, height, [&](long x, long y) {
        // These count from the corner where the stored picture begins, and down goes from its top.
        const long across = isFromRight ? width - 1 - x : x;
        const long down = isFromBelow ? y : height - 1 - y;
        return isTurned ? std::array{down, image.height() - 1 - across}
                        : std::array{across, image.height() - 1 - down};
    });
}

IImage readTiff(IByteView file)
{
    const IByteReader start(file);
    const bool isBigEndian = start.startsWith("MM");
    if (!isBigEndian && !start.startsWith("II"))
        throw IImageError{LibraryMessage::notTiff};
    // The directory comes first, as the layout, the palette and the strips all ask it for fields.
    // The image can be made only when the layout has passed its checks.
    const Directory directory(file, isBigEndian);
    const Layout layout = layoutOf(directory);
    IImage image(layout.width, layout.height, layout.imageBits());
    if (!layout.hasFullColors())
        readPalette(directory, layout.meaning, layout.bits, image);
    readStrips(file, directory, layout, image);
    return upright(std::move(image), directory.value(ORIENTATION, 1));
}

// ---- Writing

static IBytes packedRows(const IImage& image)
{
    const unsigned bits = image.bits();
    IByteWriter data;
    // From the top row down, which is how a file without ORIENTATION is read.
    for (long y = image.height() - 1; y >= 0; --y) {
        IBytes row((image.width() * bits + 7) / 8);
        for (long x = 0; x < image.width(); ++x) {
            const std::uint32_t pel = image.pel(x, y);
            if (bits == 24)
                for (unsigned i = 0; i < 3; ++i)
                    row[3 * x + i] = static_cast<std::uint8_t>(pel >> 8 * (2 - i));
            else
                row[x * bits / 8] |= static_cast<std::uint8_t>(pel << (8 - bits - x * bits % 8));
        }
        // Each row is packed by itself, so no run joins two rows.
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
    // The header's length: the byte order, the version and the directory's place.
    constexpr std::uint32_t dataStart = 8;
    // The strip is filled up to an even length, and three depths of 2 bytes follow. A strip of 101
    // bytes puts these at 110 and the colours at 116; with 4 bits the directory starts at 116 + 96
    // = 212.
    const std::uint32_t bitsStart = dataStart + size + size % 2, colorStart = bitsStart + 6;
    const unsigned colors = samples == 3 ? 0 : 1u << bits;
    file.text("II").half(42).word(colorStart + 6 * colors).data(strip).zeros(size % 2);
    // Only full colours refer to these three depths, but they are written for all pictures because
    // colorStart counts them in.
    file.half(8).half(8).half(8);
    // All reds, then greens, then blues, as readPalette expects. Multiplying by 0x101 widens to 16
    // bits: 0xAB becomes 0xABAB.
    for (unsigned shift : {16, 8, 0})
        for (unsigned i = 0; i < colors; ++i)
            file.half((image.palette[i] >> shift & 0xFF) * 0x101);

    // TIFF wants the entries in rising order of their numbers. COLORS has to stay last, so that it
    // can be left off.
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
    // Full colours have no table, so the count stops before COLORS.
    const unsigned count = std::size(fields) - !colors;
    file.half(count);
    // A HALF can go out as a word here: with the low byte first, its two bytes are the first of
    // the four, where a reader looks for them.
    for (unsigned i = 0; i < count; ++i)
        file.half(fields[i].field).half(fields[i].type).word(fields[i].count).word(fields[i].value);
    // No further directory follows.
    file.word(0);
}
