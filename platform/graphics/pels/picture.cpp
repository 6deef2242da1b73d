/*
 * Makes pictures and copies them between depths. Each copy goes through Picture::make, which
 * checks size and depth and gives cleared memory. One-bit copies are brought to black and white
 * pel by pel, and a one-bit picture with colours of its own can be turned into a 24-bit one that
 * shows them.
 */
#include "platform/graphics/pels/picture.h"
#include "platform/graphics/pels/ink.h"
#include <algorithm>

namespace graphics {

std::shared_ptr<Picture> Picture::make(uint32_t width, uint32_t height, uint32_t bits)
{
    // The area is limited too: 16384 by 16384 just passes, which is one gigabyte at four bytes a
    // pel.
    constexpr uint64_t largestSide = 0xFFFF, largestArea = 1 << 28;
    if (!isDepth(bits) || width == 0 || height == 0 || width > largestSide ||
        height > largestSide || uint64_t{width} * height > largestArea)
        return nullptr;

    auto picture = std::make_shared<Picture>();
    picture->width = static_cast<int32_t>(width);
    picture->height = static_cast<int32_t>(height);
    picture->bits = static_cast<uint16_t>(bits);
    picture->pels.reset(static_cast<uint32_t*>(calloc(size_t{width} * height, sizeof(uint32_t))));
    return picture->pels ? picture : nullptr;
}

std::shared_ptr<Picture> Picture::makeSimilar(int32_t newWidth, int32_t newHeight) const
{
    auto picture = make(static_cast<uint32_t>(newWidth), static_cast<uint32_t>(newHeight), bits);
    if (picture)
        picture->colors = colors;
    return picture;
}

std::shared_ptr<Picture> oneBitCopy(const Picture& picture)
{
    auto copy = Picture::make(static_cast<uint32_t>(picture.width),
                              static_cast<uint32_t>(picture.height), 1);
    std::transform(picture.pels.get(), picture.pels.get() + picture.pelCount(), copy->pels.get(),
                   blackOrWhite);
    return copy;
}

std::shared_ptr<Picture> inOwnColors(std::shared_ptr<Picture> picture)
{
    // With no colours set, the picture takes those of its place, so there is nothing to fix in a
    // copy yet.
    if (!picture || !picture->colors || picture->colors == std::array{BLACK, WHITE})
        return picture;
    auto copy = Picture::make(static_cast<uint32_t>(picture->width),
                              static_cast<uint32_t>(picture->height), 24);
    if (copy)
        std::transform(picture->pels.get(), picture->pels.get() + picture->pelCount(),
                       copy->pels.get(),
                       [&](uint32_t pel) { return (*picture->colors)[pel == WHITE]; });
    return copy;
}

uint32_t blackOrWhite(uint32_t color)
{
    uint32_t red = color >> 16 & 0xFF, green = color >> 8 & 0xFF, blue = color & 0xFF;
    // The weights add up to ten, and the limit is half of 2550. Full green gives 1530 and becomes
    // white, full red gives 765 and becomes black.
    return 3 * red + 6 * green + blue >= 5 * 255 ? WHITE : BLACK;
}

}
