// How a drawn pel and the one beneath it become a new one, bit by bit.
#pragma once
#include <stddef.h>
#include <stdint.h>

namespace graphics {

inline constexpr uint32_t BLACK = 0x000000, WHITE = 0xFFFFFF, PEL_BITS = 0xFFFFFF;
inline constexpr uint32_t PINK = 0xFF00FF;

// A fixed colour under any mix does this to a pel: (pel & keep) ^ flip.
struct Ink
{
    uint32_t keep, flip;

    uint32_t on(uint32_t pel) const { return (pel & keep) ^ flip; }
    bool leavesAlone() const { return keep == PEL_BITS && flip == 0; }
    // Drawing a pel twice is the same as drawing it once.
    bool repeatable() const { return (keep & flip) == 0; }
};

// A colour that covers so much of a pel, of 255.
inline uint32_t blend(uint32_t below, uint32_t color, uint32_t coverage)
{
    constexpr uint32_t redBlue = 0xFF00FF, green = 0x00FF00;
    const uint32_t part = coverage + (coverage >> 7), rest = 256 - part;
    return (((below & redBlue) * rest + (color & redBlue) * part) >> 8 & redBlue) |
           (((below & green) * rest + (color & green) * part) >> 8 & green);
}

// A raster operation as a polynomial: one ^ s S ^ d D ^ sd S D, with masks for factors. Any
// function of bits can be written so.
struct Raster
{
    uint32_t one, d, s, sd;

    uint32_t on(uint32_t source, uint32_t target) const
    {
        return one ^ (d & target) ^ (s & source) ^ (sd & source & target);
    }
    bool isCopy() const { return one == 0 && d == 0 && s == PEL_BITS && sd == 0; }
    Ink with(uint32_t source) const { return {d ^ (sd & source), one ^ (s & source)}; }
};

// Bit 4P + 2S + D of the code is the operation's result.
Raster rasterOf(uint8_t code, uint32_t pattern = 0);
uint8_t codeOfMix(int32_t mix);

void paintPels(uint32_t* pels, size_t count, Ink ink);
// Source and target do not overlap.
void combinePels(uint32_t* target, const uint32_t* source, size_t count, Raster raster);

}
