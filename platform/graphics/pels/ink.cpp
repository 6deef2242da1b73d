/*
 * Turns raster codes and mixes into masks and applies masks to rows of pels. rasterOf yields a
 * polynomial, so that combinePels needs the same few bit operations for any code.
 */
#include "platform/graphics/pels/ink.h"
#include <algorithm>

namespace graphics {

// The polynomial's factors are sums of the truth table over all smaller inputs; the pattern's value
// is then put in.
Raster rasterOf(uint8_t code, uint32_t pattern)
{
    uint8_t factors = code;
    // For 0xCC these steps give 0x44, 0x44 and 0x04. Only bit 2 is left, the factor s, so the
    // operation is a copy.
    factors ^= (factors & 0x55) << 1;
    factors ^= (factors & 0x33) << 2;
    factors ^= (factors & 0x0F) << 4;
    auto factor = [&](int term) {
        uint32_t plain = factors >> term & 1 ? PEL_BITS : 0;
        uint32_t withPattern = factors >> (term + 4) & 1 ? PEL_BITS : 0;
        return plain ^ (withPattern & pattern);
    };
    return {factor(0), factor(1), factor(2), factor(3)};
}

uint8_t codeOfMix(int32_t mix)
{
    static constexpr uint8_t codes[] = {0xCC, 0xEE, 0xCC, 0xCC, 0x66, 0xAA, 0x88, 0x22, 0x44,
                                        0x00, 0x11, 0x99, 0x55, 0xDD, 0x33, 0xBB, 0x77, 0xFF};
    // The mix is the index, so it must lie from 0 to 17.
    return codes[mix];
}

using EightPels [[gnu::vector_size(32), gnu::aligned(4), gnu::may_alias]] = uint32_t;

[[gnu::target_clones("avx2", "default")]] void paintPels(uint32_t* pels, size_t count, Ink ink)
{
    constexpr size_t lanes = 8;
    // With keep at 0 the old pel has no say, so writing some pels twice does no harm. For 10 pels
    // the loop fills 0 to 7 and the last store 2 to 9; with fewer than 8 that store would begin
    // before the row.
    if (ink.keep == 0 && count >= lanes) {
        const EightPels color = EightPels{} + ink.flip;
        for (size_t i = 0; i + lanes <= count; i += lanes)
            *reinterpret_cast<EightPels*>(pels + i) = color;
        // The last ones, some of them again.
        *reinterpret_cast<EightPels*>(pels + count - lanes) = color;
        return;
    }
    for (size_t i = 0; i < count; ++i)
        pels[i] = ink.on(pels[i]);
}

[[gnu::target_clones("avx2", "default")]] void combinePels(uint32_t* target, const uint32_t* source,
                                                           size_t count, Raster raster)
{
    for (size_t i = 0; i < count; ++i)
        target[i] = raster.on(source[i], target[i]);
}

}
