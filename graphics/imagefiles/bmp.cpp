// BMP files, with the long header or with the short one of old files.
#include "imagefile.h"
#include "librarymessages.h"
#include <algorithm>
#include <cstdlib>

// The length stored at the start of the header tells the two forms apart.
static constexpr std::uint32_t longHeader = 40, shortHeader = 12;
static constexpr std::uint32_t plain = 0, runsOf8 = 1, runsOf4 = 2, masks = 3;

// Runs of colour numbers; a run of length 0 is a command.
static void readRuns(IByteReader& reader, IImage& image)
{
    // Values 0, 1 and 2 as they stand in the file, so the order is fixed. Larger values announce
    // that many plain numbers.
    enum Command { lineEnd, pictureEnd, move };
    const unsigned bits = image.bits();
    long x = 0, y = 0;
    // Pels outside the picture are dropped but still advance x, so damaged runs can't write beyond
    // the image.
    const auto put = [&](unsigned number) {
        if (x < image.width() && y < image.height())
            image.setPel(x, y, number);
        ++x;
    };
    while (y < image.height()) {
        const unsigned count = reader.byte(), value = reader.byte();
        const std::uint8_t both = static_cast<std::uint8_t>(value);
        if (count) {
            // At 4 bits the byte holds two numbers used in turn: count 5 with 0x3A gives 3, 10, 3,
            // 10, 3.
            for (unsigned i = 0; i < count; ++i)
                put(packedNumber(&both, i % (8 / bits), bits));
        } else if (value == lineEnd) {
            x = 0;
            ++y;
        } else if (value == pictureEnd) {
            return;
        } else if (value == move) {
            x += reader.byte();
            y += reader.byte();
        } else {
            const std::size_t length = (value * bits + 7) / 8;
            const IByteView numbers = reader.take(length);
            for (unsigned i = 0; i < value; ++i)
                put(packedNumber(numbers.data(), i, bits));
            // Plain numbers are padded to an even length. Five of 4 bits take 3 bytes, so one more
            // is skipped.
            reader.skip(length % 2);
        }
    }
}

// Of 32 bits a pel, which ones are its red, green and blue.
static bool hasUsualMasks(IByteReader reader)
{
    // The reader is a copy, so the caller's position stays right after the packing. The masks
    // directly follow the long header.
    reader.seek(14 + longHeader);
    return reader.word() == 0xFF0000 && reader.word() == 0xFF00 && reader.word() == 0xFF;
}

// Pels of three or four bytes, blue first.
static void takeColors(const std::uint8_t* from, unsigned size, long count, std::uint32_t* to)
{
    for (long x = 0; x < count; ++x, from += size)
        to[x] = from[2] << 16 | from[1] << 8 | from[0];
}

IImage readBmp(IByteView file)
{
    IByteReader reader(file);
    if (!reader.startsWith("BM"))
        throw IImageError{LibraryMessage::notBmp};
    const std::size_t start = reader.skip(10).word();

    const std::uint32_t length = reader.word();
    const bool isShort = length == shortHeader;
    // Headers longer than 40 bytes are accepted, as they begin with the same fields; the palette
    // is later sought by the real length.
    if (!isShort && length < longHeader)
        throw IImageError{LibraryMessage::bmpHeader};
    const auto side = [&] {
        return static_cast<std::int32_t>(isShort ? reader.half() : reader.word());
    };
    const long width = side(), height = side(); // below 0: the top row comes first
    const unsigned bits = reader.skip(2).half();
    const std::uint32_t packing = isShort ? plain : reader.word();
    if (bits != 1 && bits != 4 && bits != 8 && bits != 24 && bits != 32)
        throw IImageError{LibraryMessage::bmpColors};
    // Runs are accepted just with the bit count they are meant for.
    const bool hasRuns = (packing == runsOf8 && bits == 8) || (packing == runsOf4 && bits == 4);
    if (packing != plain && !hasRuns && !(packing == masks && bits == 32 && hasUsualMasks(reader)))
        throw IImageError{LibraryMessage::bmpCompression};

    IImage image(width, std::abs(height), bits == 32 ? 24 : bits);
    if (bits <= 8) {
        // A count of 0 in the file means the full palette, and larger counts are cut to it. The
        // skip leads from the end of the packing, at 34, to the count at 46.
        std::uint32_t colors = 1u << bits;
        if (!isShort)
            if (const std::uint32_t used = reader.skip(12).word(); used && used < colors)
                colors = used;
        reader.seek(14 + length);
        for (std::uint32_t i = 0; i < colors; ++i) {
            // Old files store 3 bytes per colour, newer ones a fourth that is ignored.
            const IByteView color = reader.take(isShort ? 3 : 4);
            image.palette[i] = color[2] << 16 | color[1] << 8 | color[0];
        }
    }

    reader.seek(start);
    if (hasRuns) {
        readRuns(reader, image);
        return image;
    }
    const bool isUpsideDown = height < 0;
    for (long y = 0; y < image.height(); ++y) {
        // Rows are padded to 4 bytes: 5 pels of 24 bits need 15 and take 16.
        const IByteView pels = reader.take((width * bits + 31) / 32 * 4);
        // The usual file starts with the bottom row, as the image does. With a height of -10, the
        // first row read goes to place 9.
        const long place = isUpsideDown ? image.height() - 1 - y : y;
        if (bits <= 8)
            std::ranges::copy(pels, image.row(place));
        else
            takeColors(pels.data(), bits / 8, width, image.fullRow(place));
    }
    return image;
}

void writeBmp(const IImage& image, IByteWriter& file)
{
    const std::uint32_t colors = image.bits() < 24 ? 1u << image.bits() : 0;
    // For 8 bits this is 14 + 40 + 1024 = 1078.
    const std::uint32_t start = 14 + longHeader + 4 * colors;
    const std::size_t rowSize = (image.width() * image.bits() + 31) / 32 * 4;
    const auto size = static_cast<std::uint32_t>(rowSize * image.height());
    file.text("BM").word(start + size).word(0).word(start);
    file.word(longHeader).word(image.width()).word(image.height()).half(1).half(image.bits());
    file.word(plain).word(size).zeros(8).word(colors).word(0);
    for (std::uint32_t i = 0; i < colors; ++i)
        file.word(image.palette[i]);
    if (image.bits() < 24) {
        // Refers to the image's own bytes, whose rows already have the padding of the file. The
        // image must stay alive until the file has been written out.
        file.rest = {image.data(), size};
        return;
    }
    file.bytes.reserve(start + size);
    // Reused for the rows; the padding at its end is not touched by the loop. Blue is the lowest
    // byte of a pel and goes first.
    IBytes row(rowSize);
    for (long y = 0; y < image.height(); ++y) {
        for (long x = 0; x < image.width(); ++x)
            for (int part = 0; part < 3; ++part)
                row[3 * x + part] = static_cast<std::uint8_t>(image.fullRow(y)[x] >> 8 * part);
        file.data(row);
    }
}
