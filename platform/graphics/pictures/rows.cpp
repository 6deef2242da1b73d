/*
 * Converts between pictures and packed bitmap rows of 1, 4, 8 or 24 bits, with each row filled up
 * to four bytes. readHeader turns either header layout into a PictureFormat, which readRows uses
 * to unpack rows, through a colour table up to 8 bits. writeRows goes the other way: below 24 bits
 * it builds a Palette from the picture, writes that as the colour table, and packs each pel as an
 * index into it. Pictures with more colours than the depth allows get evenly spaced ones.
 */
#include "platform/graphics/pictures/rows.h"
#include "platform/graphics/pels/ink.h"
#include <algorithm>
#include <string.h>
#include <vector>

namespace graphics {
namespace {

// The leftmost pel has the highest bits: with 4 bits, x = 0 is shifted by 4 and x = 1 by 0.
uint32_t indexAt(const uint8_t* row, uint32_t x, uint32_t bits)
{
    const uint32_t perByte = 8 / bits, shift = 8 - bits * (x % perByte + 1);
    return row[x / perByte] >> shift & ((1u << bits) - 1);
}

void putIndex(uint8_t* row, uint32_t x, uint32_t bits, uint32_t index)
{
    const uint32_t perByte = 8 / bits, shift = 8 - bits * (x % perByte + 1);
    // This can set bits but not clear them, so the row must be zero before, and index must fit
    // into bits.
    row[x / perByte] |= static_cast<uint8_t>(index << shift);
}

BitmapColor bitmapColor(uint32_t color)
{
    return {static_cast<uint8_t>(color), static_cast<uint8_t>(color >> 8),
            static_cast<uint8_t>(color >> 16), 0};
}

// The colours of a picture in rising order, so that black comes first and white last.
class Palette
{
public:
    // Takes the whole picture and not just the rows to be written, so that writing it in parts
    // gives the same table each time.
    Palette(const Picture& picture, uint32_t bits)
    {
        const size_t most = size_t{1} << bits;
        if (bits == 1) {
            colors = {BLACK, WHITE};
            return;
        }
        const uint32_t* pels = picture.pels.get();
        const size_t count = picture.pelCount();
        for (size_t i = 0; i < count; ++i) {
            if (i && pels[i] == pels[i - 1])
                continue;
            auto place = std::lower_bound(colors.begin(), colors.end(), pels[i]);
            if (place != colors.end() && *place == pels[i])
                continue;
            colors.insert(place, pels[i]);
            // The 17th colour at 4 bits ends the search for an exact table.
            if (colors.size() > most) {
                colors = evenColors(bits);
                isExact = false;
                return;
            }
        }
    }

    uint32_t indexOf(uint32_t color) const
    {
        // Holds for colours that are in the table; another one would give its neighbour's index or
        // one past the end.
        if (isExact)
            return static_cast<uint32_t>(std::lower_bound(colors.begin(), colors.end(), color) -
                                         colors.begin());
        auto nearest = std::min_element(colors.begin(), colors.end(), [&](uint32_t a, uint32_t b) {
            return distance(a, color) < distance(b, color);
        });
        return static_cast<uint32_t>(nearest - colors.begin());
    }

    void write(BitmapColor* table, uint32_t bits) const
    {
        // The table gets its full length: 216 even colours at 8 bits leave 40 black entries.
        std::fill_n(table, size_t{1} << bits, BitmapColor{});
        std::transform(colors.begin(), colors.end(), table, bitmapColor);
    }

private:
    // For pictures with more colours than the depth has: as many steps of each as fit.
    static std::vector<uint32_t> evenColors(uint32_t bits)
    {
        // 6 steps make 216 colours of 256, 2 steps make 8 of 16. With 6, i = 8 gives red 0, green
        // 51 and blue 102.
        const uint32_t steps = bits == 8 ? 6 : 2;
        std::vector<uint32_t> made;
        for (uint32_t i = 0; i < steps * steps * steps; ++i) {
            auto level = [&](uint32_t step) { return step % steps * 255 / (steps - 1); };
            made.push_back(level(i / steps / steps) << 16 | level(i / steps) << 8 | level(i));
        }
        return made;
    }

    static int32_t distance(uint32_t a, uint32_t b)
    {
        int32_t sum = 0;
        for (int shift = 0; shift < 24; shift += 8) {
            int32_t part =
                static_cast<int32_t>(a >> shift & 0xFF) - static_cast<int32_t>(b >> shift & 0xFF);
            sum += part * part;
        }
        return sum;
    }

    std::vector<uint32_t> colors;
    bool isExact = true;
};

}

bool readHeader(const void* header, PictureFormat& format)
{
    if (!header)
        return false;
    uint32_t length;
    memcpy(&length, header, sizeof length);
    if (length == sizeof(BitmapHeaderShort)) {
        BitmapHeaderShort given;
        memcpy(&given, header, sizeof given);
        format = {given.width, given.height, given.bits, 0};
        return given.planes == 1;
    }
    // A header that ends before dataSize is accepted too; dataSize then stays 0, which readRows
    // takes as no limit.
    if (length != sizeof(BitmapHeader) && length != offsetof(BitmapHeader, dataSize))
        return false;
    BitmapHeader given{};
    memcpy(&given, header, length);
    format = {given.width, given.height, given.bits, given.dataSize};
    return given.planes == 1;
}

size_t rowSize(uint32_t width, uint32_t bits) { return (size_t{width} * bits + 31) / 32 * 4; }

void readRows(Picture& picture, const PictureFormat& format, const void* data,
              const BitmapColor* colors)
{
    const size_t size = rowSize(format.width, format.bits);
    const auto width = std::min(format.width, static_cast<uint32_t>(picture.width));
    auto height = std::min<size_t>(format.height, static_cast<size_t>(picture.height));
    // Reads just the rows that are there in full: 40 bytes with rows of 16 give 2, and the others
    // stay as they were.
    if (format.dataSize)
        height = std::min(height, format.dataSize / size);

    uint32_t table[256] = {BLACK, WHITE};
    // From one bit to one bit the given colours don't count: 0 stays black and 1 white.
    const bool keepsBits = format.bits == 1 && picture.bits == 1;
    if (colors && format.bits <= 8 && !keepsBits)
        for (uint32_t i = 0; i < 1u << format.bits; ++i)
            table[i] = rgbOf(colors[i]);

    for (size_t y = 0; y < height; ++y) {
        const uint8_t* from = static_cast<const uint8_t*>(data) + y * size;
        uint32_t* to = picture.row(static_cast<int32_t>(y));
        if (format.bits == 24)
            for (uint32_t x = 0; x < width; ++x, from += 3)
                to[x] = uint32_t{from[2]} << 16 | uint32_t{from[1]} << 8 | from[0];
        else
            for (uint32_t x = 0; x < width; ++x)
                to[x] = table[indexAt(from, x, format.bits)];
        if (picture.bits == 1)
            std::transform(to, to + width, to, blackOrWhite);
    }
}

void writeRows(const Picture& picture, int32_t first, int32_t count, uint32_t bits, void* data,
               BitmapColor* colors)
{
    const auto width = static_cast<uint32_t>(picture.width);
    const size_t size = rowSize(width, bits);
    if (bits == 24) {
        for (int32_t y = 0; y < count; ++y) {
            uint8_t* to = static_cast<uint8_t*>(data) + static_cast<size_t>(y) * size;
            for (const uint32_t *pel = picture.row(first + y), *end = pel + width; pel < end;
                 ++pel) {
                *to++ = static_cast<uint8_t>(*pel);
                *to++ = static_cast<uint8_t>(*pel >> 8);
                *to++ = static_cast<uint8_t>(*pel >> 16);
            }
            // 24-bit rows aren't cleared beforehand, so the filling bytes are zeroed here.
            memset(to, 0, size - 3 * size_t{width});
        }
        return;
    }

    memset(data, 0, size * static_cast<size_t>(count));
    const Palette palette(picture, bits);
    palette.write(colors, bits);
    // The picture's own colours replace black and white in the table; the indexes below stay the
    // same.
    if (picture.colors && bits == 1)
        std::transform(picture.colors->begin(), picture.colors->end(), colors, bitmapColor);
    for (int32_t y = 0; y < count; ++y) {
        uint8_t* to = static_cast<uint8_t*>(data) + static_cast<size_t>(y) * size;
        const uint32_t* from = picture.row(first + y);
        // An index is looked up again just when the colour changes. With one bit the palette knows
        // black and white alone, so pels are reduced to these first.
        uint32_t known = from[0], index = palette.indexOf(bits == 1 ? blackOrWhite(known) : known);
        for (uint32_t x = 0; x < width; ++x) {
            if (from[x] != known) {
                known = from[x];
                index = palette.indexOf(bits == 1 ? blackOrWhite(known) : known);
            }
            putIndex(to, x, bits, index);
        }
    }
}

}
