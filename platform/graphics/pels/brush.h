// What fills a shape: one colour, a pattern of two, or the pels of a tagged bitmap.
#pragma once
#include "platform/graphics/pels/ink.h"
#include "platform/graphics/pels/picture.h"

namespace graphics {

class Brush
{
public:
    static Brush solid(Ink ink);
    // The pattern's 1 pels take the first ink, its 0 pels the second.
    static Brush pattern(int32_t symbol, PelPoint origin, Ink ink, Ink backInk);
    static Brush picture(std::shared_ptr<const Picture> picture, PelPoint origin, uint8_t code);
    static Brush twoColorPicture(std::shared_ptr<const Picture> picture, PelPoint origin, Ink ink,
                                 Ink backInk);

    // Paints a row of pels whose first lies at (x, y) of the space.
    void paint(uint32_t* pels, int32_t x, int32_t y, int32_t count) const
    {
        constexpr int32_t few = 4;
        if (kind != Kind::solid)
            paintPattern(pels, x, y, count);
        else if (count > few)
            paintPels(pels, static_cast<size_t>(count), ink);
        else
            for (int32_t i = 0; i < count; ++i)
                pels[i] = ink.on(pels[i]);
    }

    bool repeatable() const;
    bool leavesAlone() const { return kind == Kind::solid && ink.leavesAlone(); }

private:
    void paintPattern(uint32_t* pels, int32_t x, int32_t y, int32_t count) const;

    enum class Kind { solid, symbol, picture, twoColorPicture };

    Kind kind = Kind::solid;
    Ink ink{}, backInk{};
    const uint8_t* rows = nullptr;
    std::shared_ptr<const Picture> tile;
    Raster raster{};
    PelPoint origin{};
};

// 0 to 63 for the pels of a tile: those below any number are spread evenly over it.
inline constexpr int shadeRank(int x, int y)
{
    int rank = 0;
    for (int bit = 0; bit < 3; ++bit)
        rank |= ((x ^ y) >> bit & 1) << (5 - 2 * bit) | (y >> bit & 1) << (4 - 2 * bit);
    return rank;
}

// Whether the halftone paints the pel; the alternating line takes the others.
inline constexpr bool isHalftonePel(int32_t x, int32_t y) { return ((x ^ y) & 1) == 0; }

}
