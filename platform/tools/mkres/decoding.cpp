#include "pictures.h"
#include <algorithm>
#include <cstdlib>
#include <png.h>
#include <string.h>

enum : uint32_t { LARGEST_SIDE = 0x2000, OPAQUE = 0xFF000000 };

static DecodedPicture decodePng(const std::string& file)
{
    constexpr size_t depthAt = 24, colorTypeAt = 25;
    png_image image{.version = PNG_IMAGE_VERSION};
    if (file.size() <= colorTypeAt ||
        !png_image_begin_read_from_memory(&image, file.data(), file.size()))
        return {};
    if (image.width > LARGEST_SIDE || image.height > LARGEST_SIDE) {
        png_image_free(&image);
        return {};
    }
    DecodedPicture picture{image.width, image.height};
    image.format = PNG_FORMAT_BGRA;
    picture.pels.resize(size_t{image.width} * image.height);
    const auto bottomFirst = -static_cast<png_int_32>(image.width * sizeof(uint32_t));
    if (!png_image_finish_read(&image, nullptr, picture.pels.data(), bottomFirst, nullptr))
        return {};

    const int depth = file[depthAt];
    if (file[colorTypeAt] == PNG_COLOR_TYPE_GRAY || file[colorTypeAt] == PNG_COLOR_TYPE_PALETTE)
        picture.bits = depth == 1 ? 1 : depth <= 4 ? 4 : 8;
    return picture;
}

namespace {

// A BMP file without compression.
class Bmp
{
public:
    explicit Bmp(const std::string& file) : file(file) {}

    DecodedPicture decode() const
    {
        constexpr uint32_t plain = 0, withMasks = 3;
        const uint32_t headerSize = number(14, 4), bits = number(28, 2),
                       compression = number(30, 4);
        const auto height = static_cast<int32_t>(number(22, 4));
        const bool isUnpacked = compression == plain || (compression == withMasks && bits == 32);
        DecodedPicture picture{number(18, 4), static_cast<uint32_t>(std::abs(int64_t{height}))};
        if (headerSize < 40 || !isUnpacked || !picture.width || !height ||
            picture.width > LARGEST_SIDE || picture.height > LARGEST_SIDE ||
            (bits != 1 && bits != 4 && bits != 8 && bits != 24 && bits != 32))
            return {};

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
        return byte >> (8 - bits - x * bits % 8) & ((1u << bits) - 1);
    }

    // Files without alpha have zeros in its place.
    static void makeOpaque(std::vector<uint32_t>& pels)
    {
        if (std::ranges::none_of(pels, [](uint32_t pel) { return pel & OPAQUE; }))
            for (uint32_t& pel : pels)
                pel |= OPAQUE;
    }

    const std::string& file;
};

}

static bool isBlackOrWhite(uint32_t pel)
{
    return pel >> 24 == 0 || pel == OPAQUE || pel == (OPAQUE | 0xFFFFFF);
}

// One-bit pictures are drawn in the colors of their place. Two colors of their own need more bits.
DecodedPicture decodePicture(const std::string& file)
{
    DecodedPicture picture = file.starts_with("BM") ? Bmp(file).decode() : decodePng(file);
    if (picture.bits == 1 && !std::ranges::all_of(picture.pels, isBlackOrWhite))
        picture.bits = 4;
    return picture;
}
