// Bitmaps, pointers and icons as they lie in resources: a count, then for each size this header and
// its pels, alpha, red, green and blue in 32 bits, the bottom row first.
#pragma once
#include "platform/graphics/records.h"
#include <stddef.h>

struct ResourcePictureHeader
{
    uint32_t width, height;
    int32_t hotSpotX, hotSpotY; // of pointers; NO_HOTSPOT for icons
    uint32_t bits;              // of bitmaps: 1, 4, 8 or 24
};
constexpr int32_t NO_HOTSPOT = -1;
// Bitmaps have no alpha: what shines through is white paper. Where nothing else is, it has this
// white, and no other pel does.
constexpr uint32_t BARE_PAPER = 0xFFFFFEFF;

struct ResourcePicture
{
    ResourcePictureHeader header;
    const uint32_t* pels;
};

// The picture whose size comes nearest; the first one for no size. False when the resource holds
// none or is damaged.
bool findResourcePicture(const void* data, size_t size, PelSize wanted, ResourcePicture& picture);
