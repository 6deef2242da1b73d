/*
 * Turns the bytes of a BMP file into 32-bit pels. decode reads the header fields, turns down what
 * it can't show, and then walks the pels row by row, taking colours from the table or straight
 * from the row. It reads bytes through number, which stops at the end of the string, so a short
 * colour table gives zeros there. A refused file gives a picture without pels.
 */
#include "platform/graphics/pictures/bmpfile.h"
#include <algorithm>
#include <cstdlib>

namespace {

class Bmp
{
public:
    explicit Bmp(const std::string& file) : file(file) {}

    DecodedPicture decode() const
    {
        constexpr uint32_t plain = 0, withMasks = 3, largestSide = 0xFFFF;
        const uint32_t headerSize = number(14, 4), bits = number(28, 2),
                       compression = number(30, 4);
        // A negative height means that the file has its top row first. The absolute value is taken
        // in 64 bits because the lowest int32_t has no positive counterpart in 32.
        const auto height = static_cast<int32_t>(number(22, 4));
        const bool isUnpacked = compression == plain || (compression == withMasks && bits == 32);
        DecodedPicture picture{number(18, 4), static_cast<uint32_t>(std::abs(int64_t{height}))};
        if (headerSize < 40 || !isUnpacked || !picture.width || !height ||
            picture.width > largestSide || picture.height > largestSide ||
            (bits != 1 && bits != 4 && bits != 8 && bits != 24 && bits != 32))
            return {};

        // Rows are filled up to four bytes: 5 pels of 24 bits are 15 bytes and take 16.
        const size_t start = number(10, 4), rowSize = (size_t{picture.width} * bits + 31) / 32 * 4;
        if (start + rowSize * picture.height > file.size())
            return {};
        const size_t colors = 14 + headerSize;
        for (uint32_t y = 0; y < picture.height; ++y) {
            const size_t row = start + rowSize * (height > 0 ? y : picture.height - 1 - y);
            for (uint32_t x = 0; x < picture.width; ++x)
                picture.pels.push_back(bits <= 8 ? number(colors + 4 * index(row, x, bits), 3)
                                                 : number(row + x * (bits / 8), bits / 8));
        }
        picture.bits = std::min(bits, 24u);
        makeOpaque(picture.pels);
        return picture;
    }

private:
    // Zeros lie behind the end.
    uint32_t number(size_t at, uint32_t bytes) const
    {
        uint32_t value = 0;
        for (uint32_t i = 0; i < bytes && at + i < file.size(); ++i)
            value |= uint32_t{static_cast<unsigned char>(file[at + i])} << 8 * i;
        return value;
    }

    uint32_t index(size_t row, uint32_t x, uint32_t bits) const
    {
        const uint32_t byte = number(row + size_t{x} * bits / 8, 1);
        // The first pel lies in the highest bits: with 4 bits, x = 3 is in byte 1, shifted by 0.
        return byte >> (8 - bits - x * bits % 8) & ((1u << bits) - 1);
    }

    // Files without alpha have zeros in its place.
    static void makeOpaque(std::vector<uint32_t>& pels)
    {
        constexpr uint32_t opaque = 0xFF000000;
        if (std::ranges::none_of(pels, [](uint32_t pel) { return pel & opaque; }))
            for (uint32_t& pel : pels)
                pel |= opaque;
    }

    const std::string& file;
};

}

DecodedPicture decodeBmp(const std::string& file) { return Bmp(file).decode(); }
