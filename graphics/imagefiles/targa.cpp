// Targa files.
#include "imagefile.h"
#include "librarymessages.h"

namespace {
// RUNS is a bit added to the other kinds: 10 is full colours packed as runs.
enum Kind : unsigned { NUMBERED = 1, FULL, GREY, RUNS = 8 };
// With neither flag, pels go from left to right and rows from the bottom up.
enum Flag : unsigned { FROM_RIGHT = 0x10, FROM_TOP = 0x20 };
}

// 15 and 16 bits hold five for each colour.
static std::uint32_t colorFrom(IByteView bytes)
{
    // The bytes are blue, green and red; a fourth is left out.
    if (bytes.size() >= 3)
        return bytes[2] << 16 | bytes[1] << 8 | bytes[0];
    const unsigned value = bytes[1] << 8 | bytes[0];
    // Stretches 0 to 31 over 0 to 255, so that 31 becomes 255 and 16 becomes 131.
    const auto wide = [=](unsigned shift) { return (value >> shift & 31) * 255 / 31; };
    return wide(10) << 16 | wide(5) << 8 | wide(0);
}

IImage readTarga(IByteView file)
{
    IByteReader reader(file);
    // The length of a text between the header and the colours, which is passed over below.
    const unsigned idLength = reader.byte();
    const bool hasColors = reader.byte() == 1;
    const unsigned kind = reader.byte();
    const unsigned firstColor = reader.half(), colorCount = reader.half();
    const unsigned colorSize = (reader.byte() + 7) / 8;
    const long width = reader.skip(4).half(), height = reader.half();
    const unsigned bits = reader.byte(), flags = reader.byte();

    const unsigned plainKind = kind & ~RUNS;
    if (plainKind < NUMBERED || plainKind > GREY || kind > (GREY | RUNS))
        throw IImageError{LibraryMessage::notTarga};
    const bool isFull = plainKind == FULL;
    if (isFull ? bits < 15 || bits > 32 : bits != 8)
        throw IImageError{LibraryMessage::targaColors};
    if (plainKind == NUMBERED && (!hasColors || colorSize < 2 || colorSize > 4))
        throw IImageError{LibraryMessage::targaColors};

    IImage image(width, height, isFull ? 24 : 8);
    reader.skip(idLength);
    if (plainKind == GREY)
        for (unsigned i = 0; i < 256; ++i)
            image.palette[i] = 0x010101 * i;
    // The table lies before the pels, so it is read past even if the kind has no use for it.
    // Colours from number 256 on are read but not kept.
    if (hasColors)
        for (unsigned i = firstColor; i < firstColor + colorCount; ++i) {
            const IByteView color = reader.take(colorSize);
            if (plainKind == NUMBERED && i < 256)
                image.palette[i] = colorFrom(color);
        }

    const unsigned pelSize = (bits + 7) / 8;
    // Kept outside the loops, as a packet may go on in the next row.
    unsigned count = 0; // of pels that the latest packet still has
    bool isRun = false;
    IByteView pel;
    for (long row = 0; row < height; ++row)
        for (long column = 0; column < width; ++column) {
            const bool isNew = count == 0;
            if (isNew && kind & RUNS) {
                const unsigned packet = reader.byte();
                // 0x83 is followed by one pel that counts four times, 0x03 by four pels of their
                // own.
                isRun = packet & 0x80;
                count = (packet & 0x7F) + 1;
            } else if (isNew) {
                count = 1;
            }
            // A run takes its pel once and uses it again. Files without packets come here with a
            // count of 1 for each pel and so take each one.
            if (isNew || !isRun)
                pel = reader.take(pelSize);
            --count;
            // The image counts y from the bottom as the file does, so only the flags turn anything
            // round.
            image.setPel(flags & FROM_RIGHT ? width - 1 - column : column,
                         flags & FROM_TOP ? height - 1 - row : row,
                         isFull ? colorFrom(pel) : pel[0]);
        }
    return image;
}

void writeTarga(const IImage& image, IByteWriter& file)
{
    const bool isFull = image.bits() == 24;
    // Pictures with fewer than 24 bits are written as numbers with a table of 256 colours, so they
    // need 8 bits for a pel. fitted sees to that through the depths in the types table.
    file.byte(0).byte(!isFull).byte(isFull ? FULL : NUMBERED);
    file.half(0).half(isFull ? 0 : 256).byte(isFull ? 0 : 24);
    // The last 0 leaves both direction flags unset, which agrees with the loop below from row 0
    // up.
    file.half(0).half(0).half(image.width()).half(image.height()).byte(image.bits()).byte(0);
    const auto writeColor = [&](std::uint32_t color) {
        file.byte(color).byte(color >> 8).byte(color >> 16);
    };
    if (!isFull)
        for (std::uint32_t color : image.palette)
            writeColor(color);
    for (long y = 0; y < image.height(); ++y)
        for (long x = 0; x < image.width(); ++x)
            if (isFull)
                writeColor(image.pel(x, y));
            else
                file.byte(image.pel(x, y));
}
