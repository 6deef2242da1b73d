// The pels of a bitmap.
#pragma once
#include "platform/graphics/bitmaps.h"
#include <array>
#include <memory>
#include <optional>
#include <stdlib.h>

namespace graphics {

inline bool isDepth(uint32_t bits) { return bits == 1 || bits == 4 || bits == 8 || bits == 24; }

// Every depth is kept as xRGB pels, top row first like a window's; the depth only counts when rows
// are handed out, and colours survive copies without a colour table. A one-bit picture holds black
// and white and nothing else, so that raster operations mean the same in it.
struct Picture
{
    int32_t width = 0, height = 0;
    uint16_t bits = 24;
    // From calloc: of large pictures, only what is drawn on takes memory.
    struct Free
    {
        void operator()(uint32_t* memory) const { free(memory); }
    };
    std::unique_ptr<uint32_t[], Free> pels;
    // What a one-bit picture shows for black and white. Else it takes the colours of its place.
    std::optional<std::array<uint32_t, 2>> colors;

    // Black all over. Null when the size or depth cannot be.
    static std::shared_ptr<Picture> make(uint32_t width, uint32_t height, uint32_t bits);
    // The same in this one's depth and colours.
    std::shared_ptr<Picture> makeSimilar(int32_t newWidth, int32_t newHeight) const;

    size_t pelCount() const { return static_cast<size_t>(width) * static_cast<size_t>(height); }
    // y grows upwards.
    uint32_t* row(int32_t y) const
    {
        return pels.get() + static_cast<size_t>(height - 1 - y) * static_cast<size_t>(width);
    }
};

// Whether a file of so many bytes can hold the pels: PNG packs best, 1032 bytes with 8 pels each
// into one. Damaged files claim more, and would take memory for it.
constexpr bool canHold(size_t fileSize, uint64_t pels) { return pels / (1032 * 8) <= fileSize; }

std::shared_ptr<Picture> oneBitCopy(const Picture& picture);
// As it is seen: a copy where a one-bit picture has other colours than black and white.
std::shared_ptr<Picture> inOwnColors(std::shared_ptr<Picture> picture);

// One-bit pictures take the nearer of black and white.
uint32_t blackOrWhite(uint32_t color);

}
