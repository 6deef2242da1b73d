// PCX files. Each row has its planes one behind the other.
#include "imagefile.h"
#include "librarymessages.h"
#include <algorithm>

// A byte from runMark up holds a count in its low six bits, and the value follows: 0xC5 0x07
// stands for five bytes of 7. The palette mark stands before the 256 colours at the file's end.
static constexpr unsigned runMark = 0xC0, paletteMark = 12;
static constexpr std::size_t headerSize = 128, paletteSize = 768;

static std::uint32_t colorFrom(IByteView table, unsigned index)
{
    return table[3 * index] << 16 | table[3 * index + 1] << 8 | table[3 * index + 2];
}

// Those of files without a table.
static constexpr std::uint32_t standardColors[16] = {
    0x000000, 0x0000AA, 0x00AA00, 0x00AAAA, 0xAA0000, 0xAA00AA, 0xAA5500, 0xAAAAAA,
    0x555555, 0x5555FF, 0x55FF55, 0x55FFFF, 0xFF5555, 0xFF55FF, 0xFFFF55, 0xFFFFFF,
};

// Up to 4 bits, the 16 colours come from the header; above that, 256 come from the end of the
// file.
static void readPalette(IByteView file, unsigned bits, IImage& image)
{
    constexpr unsigned versionWithoutTable = 3;
    if (bits <= 4) {
        const bool hasTable = file[1] != versionWithoutTable;
        for (unsigned i = 0; i < 16; ++i)
            image.palette[i] = hasTable ? colorFrom(file.subspan(16, 48), i) : standardColors[i];
        // Two equal colours would leave nothing to see, so such a picture becomes black and white.
        if (bits == 1 && (!hasTable || image.palette[0] == image.palette[1]))
            image.palette = {0, 0xFFFFFF};
    } else {
        // The length is tested first, as the mark's place is counted back from the end.
        if (file.size() < headerSize + paletteSize + 1 ||
            file[file.size() - paletteSize - 1] != paletteMark)
            throw IImageError{LibraryMessage::pcxWithoutColorTable};
        for (unsigned i = 0; i < 256; ++i)
            image.palette[i] = colorFrom(file.last(paletteSize), i);
    }
}

IImage readPcx(IByteView file)
{
    constexpr unsigned mark = 10, runs = 1;
    IByteReader reader(file);
    if (file.size() < headerSize || reader.byte() != mark)
        throw IImageError{LibraryMessage::notPcx};
    const bool hasRuns = reader.skip(1).byte() == runs;
    const unsigned planeBits = reader.byte();
    const unsigned left = reader.half(), top = reader.half();
    // The edges belong to the picture: 0 and 639 make a width of 640.
    const long width = reader.half() + 1L - left, height = reader.half() + 1L - top;
    const unsigned planes = reader.seek(65).byte();
    const std::size_t planeSize = reader.half();

    const unsigned bits = planeBits * planes;
    const bool isFull = planeBits == 8 && planes == 3;
    // Besides three planes of 8 bits, this leaves one plane of 1, 2, 4 or 8 bits, or up to eight
    // planes of one bit. The test for 0 bits has to come before the division by planeBits.
    if (!isFull && (bits == 0 || bits > 8 || (planeBits != 1 && planes != 1) || planeBits > 8 ||
                    8 % planeBits))
        throw IImageError{LibraryMessage::pcxColors};
    // Depths between are widened: 2 and 3 bits are kept as 4, and 5 to 7 as 8.
    IImage image(width, height, isFull ? 24 : bits == 1 ? 1 : bits <= 4 ? 4 : 8);
    // A plane's row may be longer than its pels need but not shorter, or the loop below would read
    // past it. 640 pels of one bit need 80 bytes.
    if (planeSize * 8 < static_cast<std::size_t>(width) * planeBits)
        throw IImageError{LibraryMessage::pcxPixels};
    if (!isFull)
        readPalette(file, bits, image);

    reader.seek(headerSize);
    IBytes row(planeSize * planes);
    unsigned count = 0, value = 0; // of a run, which may go on in the next row
    // The file starts with the top row, while y counts from the bottom.
    for (long y = height - 1; y >= 0; --y) {
        for (std::uint8_t& byte : row) {
            if (!count) {
                count = 1;
                value = reader.byte();
                if (hasRuns && value >= runMark) {
                    count = value - runMark;
                    value = reader.byte();
                }
                // A count of 0, from the byte 0xC0, would wrap round in the subtraction below.
                if (!count)
                    throw IImageError{LibraryMessage::pcxPixels};
            }
            byte = static_cast<std::uint8_t>(value);
            --count;
        }
        for (long x = 0; x < width; ++x) {
            std::uint32_t pel = 0;
            for (unsigned plane = 0; plane < planes; ++plane) {
                const unsigned part = packedNumber(&row[plane * planeSize], x, planeBits);
                // Full colours come as red, green and blue planes, so plane 0 moves up 16 bits.
                // Otherwise each plane gives one bit of the number: planes with 1, 0, 1, 0 make 5.
                pel |= part << (isFull ? 8 * (2 - plane) : plane);
            }
            image.setPel(x, y, pel);
        }
    }
    return image;
}

// Gets one plane's row at a time, so no run goes beyond it.
static void writeRow(IByteView row, IByteWriter& file)
{
    // The most that six bits can count: 0xC0 + 63 is 0xFF.
    constexpr unsigned longestRun = 63;
    for (std::size_t place = 0; place < row.size();) {
        const std::uint8_t value = row[place];
        unsigned count = 1;
        while (place + count < row.size() && count < longestRun && row[place + count] == value)
            ++count;
        // A single byte below 0xC0 stands for itself. A higher one would be taken for a count, so
        // it is written as a run of one: 0xC8 becomes 0xC1 0xC8.
        if (count > 1 || value >= runMark)
            file.byte(runMark + count);
        file.byte(value);
        place += count;
    }
}

static bool isBlackAndWhite(const IImage& image)
{
    return image.bits() == 1 && std::min(image.palette[0], image.palette[1]) == 0 &&
           std::max(image.palette[0], image.palette[1]) == 0xFFFFFF;
}

// Many programs take one bit for black and white, whatever the table says.
void writePcx(const IImage& image, IByteWriter& file)
{
    // Two other colours would be lost with one bit, so such a picture goes out with 4.
    const unsigned bits = isBlackAndWhite(image) ? 1 : std::max(image.bits(), 4u);
    // 4 bits are written as four planes of one bit, 8 as a single plane and 24 as three planes of
    // 8.
    const unsigned planes = bits == 24 ? 3 : bits == 4 ? 4 : 1, planeBits = bits / planes;
    // Rounded up to an even number of bytes: 17 pels of one bit take 4.
    const std::size_t planeSize = (image.width() * planeBits + 15) / 16 * 2;
    file.byte(10).byte(5).byte(1).byte(planeBits).half(0).half(0);
    file.half(image.width() - 1).half(image.height() - 1).half(96).half(96);
    for (unsigned i = 0; i < 16; ++i)
        file.color(bits > 1 ? image.palette[i] : i == 1 ? 0xFFFFFF : 0);
    // The zeros fill the header up to its 128 bytes, where the rows begin.
    file.byte(0).byte(planes).half(planeSize).half(1).zeros(58);

    for (long y = image.height() - 1; y >= 0; --y)
        for (unsigned plane = 0; plane < planes; ++plane) {
            IBytes row(planeSize);
            for (long x = 0; x < image.width(); ++x) {
                // With one bit, 1 has to mean white as in the table above, whichever way round the
                // picture's own palette is.
                const std::uint32_t pel = bits == 1 ? image.isLightAt(x, y) : image.pel(x, y);
                const unsigned part = bits == 24  ? pel >> 8 * (2 - plane) & 0xFF
                                      : bits == 4 ? pel >> plane & 1
                                                  : pel;
                // The first pel lies in the highest bits: with one bit, x = 0 is shifted by 7 and
                // x = 9 by 6, in the second byte.
                const unsigned shift = 8 - planeBits - x * planeBits % 8;
                row[x * planeBits / 8] |= static_cast<std::uint8_t>(part << shift);
            }
            writeRow(row, file);
        }
    if (bits == 8) {
        file.byte(paletteMark);
        for (std::uint32_t color : image.palette)
            file.color(color);
    }
}
