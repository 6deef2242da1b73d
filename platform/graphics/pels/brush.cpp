/*
 * Builds brushes and paints rows of pels for those that are more than one plain ink. The symbols
 * are worked out at compile time into tiles of 8 by 8 bits, and a symbol brush only points to its
 * tile, while a picture brush shares ownership of its picture. paintPattern takes the origin off
 * the place, finds the row and column in the tile, and mixes each pel with what is there already.
 */
#include "platform/graphics/pels/brush.h"
#include "platform/graphics/spaces.h"
#include <array>

namespace graphics {
namespace {

constexpr int32_t tileSize = 8;
constexpr int32_t symbolCount = PATTERN_DIAGONAL_HATCH + 1;
using Tile = std::array<uint8_t, tileSize>; // the lowest row first, the lowest bit leftmost

constexpr bool symbolPel(int32_t symbol, int x, int y)
{
    // shadeRank gives each of the 64 places its own number, so a count here is just how many pels
    // of the tile take the first ink: 56 leaves 8 for the other.
    constexpr int denseCounts[] = {56, 48, 40, 32, 24, 16, 8, 4};
    switch (symbol) {
    case PATTERN_VERTICAL:
        return x % 4 == 0;
    case PATTERN_HORIZONTAL:
        return y % 4 == 0;
    case PATTERN_DIAGONAL1:
        // Rows count upwards, so places of equal x - y run up to the right, and those of equal x +
        // y, further below, run down to the right.
        return (x - y + 8) % 4 == 0;
    case PATTERN_DIAGONAL2:
        return (x - y + 8) % 8 == 0;
    case PATTERN_DIAGONAL3:
        return (x + y) % 4 == 3;
    case PATTERN_DIAGONAL4:
        return (x + y) % 8 == 7;
    case PATTERN_NO_SHADE:
        return false;
    case PATTERN_HALFTONE:
        return isHalftonePel(x, y);
    case PATTERN_HATCH:
        return x == 0 || y == 0;
    case PATTERN_DIAGONAL_HATCH:
        return (x - y + 8) % 8 == 0 || (x + y) % 8 == 0;
    }
    if (symbol >= PATTERN_DENSE1 && symbol <= PATTERN_DENSE8)
        return shadeRank(x, y) < denseCounts[symbol - PATTERN_DENSE1];
    return true;
}

constexpr std::array<Tile, symbolCount> tiles = [] {
    std::array<Tile, symbolCount> made{};
    for (int32_t symbol = 0; symbol < symbolCount; ++symbol)
        for (int y = 0; y < tileSize; ++y)
            for (int x = 0; x < tileSize; ++x)
                made[symbol][y] |= symbolPel(symbol, x, y) << x;
    return made;
}();

// The remainder that is never negative.
int32_t wrap(int32_t value, int32_t size)
{
    // For -1 and size 5 the remainder is -1, and adding the size gives 4, the last place.
    int32_t rest = value % size;
    return rest < 0 ? rest + size : rest;
}

}

Brush Brush::solid(Ink ink)
{
    Brush brush;
    brush.ink = ink;
    return brush;
}

Brush Brush::pattern(int32_t symbol, PelPoint origin, Ink ink, Ink backInk)
{
    Brush brush;
    brush.ink = ink;
    // Both become a solid brush, which needs neither back ink nor origin and lets paint go without
    // a tile.
    if (symbol == PATTERN_DEFAULT || symbol == PATTERN_SOLID)
        return brush;
    brush.kind = Kind::symbol;
    brush.backInk = backInk;
    // The symbol is the index as it comes, so it must lie from 0 to PATTERN_DIAGONAL_HATCH. The
    // tiles last as long as the program, so a bare pointer will do.
    brush.rows = tiles[symbol].data();
    brush.origin = origin;
    return brush;
}

Brush Brush::picture(std::shared_ptr<const Picture> picture, PelPoint origin, uint8_t code)
{
    Brush brush;
    brush.kind = Kind::picture;
    brush.tile = std::move(picture);
    brush.origin = origin;
    brush.raster = rasterOf(code);
    return brush;
}

Brush Brush::twoColorPicture(std::shared_ptr<const Picture> picture, PelPoint origin, Ink ink,
                             Ink backInk)
{
    Brush brush;
    brush.kind = Kind::twoColorPicture;
    brush.tile = std::move(picture);
    brush.origin = origin;
    brush.ink = ink;
    brush.backInk = backInk;
    return brush;
}

bool Brush::repeatable() const
{
    // A raster works on each bit by itself, and black and white give a source bit both its values.
    // What holds for these two holds for every colour.
    if (kind == Kind::picture)
        return raster.with(BLACK).repeatable() && raster.with(WHITE).repeatable();
    return ink.repeatable() && (kind == Kind::solid || backInk.repeatable());
}

void Brush::paintPattern(uint32_t* pels, int32_t x, int32_t y, int32_t count) const
{
    // Differences wrap around instead of overflowing; tile sizes of symbols divide 2^32.
    x = static_cast<int32_t>(static_cast<uint32_t>(x) - static_cast<uint32_t>(origin.x));
    y = static_cast<int32_t>(static_cast<uint32_t>(y) - static_cast<uint32_t>(origin.y));
    if (kind == Kind::symbol) {
        // The mask finds the right row for negative places too: y = -1 gives row 7.
        uint8_t row = rows[y & (tileSize - 1)];
        for (int32_t i = 0; i < count; ++i)
            pels[i] = (row >> ((x + i) & (tileSize - 1)) & 1 ? ink : backInk).on(pels[i]);
        return;
    }

    const uint32_t* row = tile->row(wrap(y, tile->height));
    int32_t column = wrap(x, tile->width);
    for (int32_t i = 0; i < count; ++i) {
        // In a picture of two colours only exactly WHITE takes the first ink; any other value
        // takes the second.
        pels[i] = kind == Kind::picture ? raster.on(row[column], pels[i])
                                        : (row[column] == WHITE ? ink : backInk).on(pels[i]);
        if (++column == tile->width)
            column = 0;
    }
}

}
