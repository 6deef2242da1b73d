/*
 * Gives a picture zeroed memory and turns its pels into colours. Sizes are checked before memory
 * is taken, and failures leave as IImageError.
 */
#include "image.h"
#include "librarymessages.h"
#include <utility>

// Rounds up to whole 32 bits: 10 pels at 4 bits are 40 bits, so 8 bytes.
static long strideOf(long width, unsigned bits) { return (width * bits + 31) / 32 * 4; }

void IImage::refuseTooLarge(long width, long height)
{
    constexpr long longestSide = 0xFFFF, mostPels = 1 << 28; // as bitmaps
    if (width > longestSide || height > longestSide || width * height > mostPels)
        throw IImageError{LibraryMessage::imageTooLarge};
}

IImage::IImage(long width, long height, unsigned bits)
    : columns(width), rows(height), depth(bits), stride(0)
{
    constexpr IImageError noMemory{LibraryMessage::noMemory},
        empty{LibraryMessage::imageFileNotRead};
    if (width < 1 || height < 1)
        throw empty;
    refuseTooLarge(width, height);
    // fullRow() reads 32 bits for each pel of 24.
    stride = strideOf(width, bits == 24 ? 32 : bits);
    bytes.reset(static_cast<std::uint8_t*>(std::calloc(height, stride)));
    if (!bytes)
        throw noMemory;
}

std::uint32_t IImage::colorAt(long x, long y) const
{
    return depth < 24 ? palette[pel(x, y)] : pel(x, y);
}

static unsigned brightness(std::uint32_t color)
{
    return (color >> 16 & 0xFF) * 3 + (color >> 8 & 0xFF) * 6 + (color & 0xFF);
}

bool IImage::isLightAt(long x, long y) const
{
    const unsigned number = pel(x, y);
    const std::uint32_t color = palette[number], other = palette[!number];
    // Neither is darker, so both are light from 1275 of 2550 on.
    if (color == other)
        return brightness(color) >= brightness(0xFFFFFF) / 2;
    // At equal brightness the larger colour value wins, so exactly one of the two is light.
    return std::pair(brightness(color), color) > std::pair(brightness(other), other);
}
