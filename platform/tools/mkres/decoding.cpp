/*
 * Turns the bytes of a picture file into 32-bit pels, with a color depth beside them. A leading
 * "BM" picks the BMP decoder, and anything else goes through libpng. Failure shows as a picture
 * without pels, so callers test for that.
 */
#include "pictures.h"
#include <algorithm>
#include <png.h>
#include <string.h>

constexpr uint32_t OPAQUE = 0xFF000000;

static bool isTooLarge(uint32_t width, uint32_t height)
{
    constexpr uint32_t largestSide = 0x2000;
    return width > largestSide || height > largestSide;
}

static DecodedPicture decodePng(const std::string& file)
{
    constexpr size_t depthAt = 24, colorTypeAt = 25;
    png_image image{.version = PNG_IMAGE_VERSION};
    if (file.size() <= colorTypeAt ||
        !png_image_begin_read_from_memory(&image, file.data(), file.size()))
        return {};
    // Refusing before the pels are allocated caps them at 8192 * 8192 * 4 bytes, which is 256 MiB.
    // The image is freed by hand, as no finishing read follows.
    if (isTooLarge(image.width, image.height)) {
        png_image_free(&image);
        return {};
    }
    DecodedPicture picture{image.width, image.height};
    image.format = PNG_FORMAT_BGRA;
    picture.pels.resize(size_t{image.width} * image.height);
    // The negative stride stores the bottom row first: a width of 16 gives -64, and the file's
    // last row starts at pels[0].
    const auto bottomFirst = -static_cast<png_int_32>(image.width * sizeof(uint32_t));
    if (!png_image_finish_read(&image, nullptr, picture.pels.data(), bottomFirst, nullptr))
        return {};

    const int depth = file[depthAt];
    // A depth of 2 becomes 4, and 16 becomes 8.
    if (file[colorTypeAt] == PNG_COLOR_TYPE_GRAY || file[colorTypeAt] == PNG_COLOR_TYPE_PALETTE)
        picture.bits = depth == 1 ? 1 : depth <= 4 ? 4 : 8;
    return picture;
}

static bool isBlackOrWhite(uint32_t pel)
{
    return pel >> 24 == 0 || pel == OPAQUE || pel == (OPAQUE | 0xFFFFFF);
}

// One-bit pictures are drawn in the colors of their place. Two colors of their own need more bits.
DecodedPicture decodePicture(const std::string& file)
{
    DecodedPicture picture = file.starts_with("BM") ? decodeBmp(file) : decodePng(file);
    if (isTooLarge(picture.width, picture.height))
        return {};
    if (picture.bits == 1 && !std::ranges::all_of(picture.pels, isBlackOrWhite))
        picture.bits = 4;
    return picture;
}
