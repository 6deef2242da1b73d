// Colours: RGB values, the table of indices, special values.
#include "platform/graphics/errors.h"
#include "platform/graphics/spaces/space.h"
#include <algorithm>

using namespace graphics;

namespace graphics {
namespace {

// Exactly these: programs compare colours with them.
constexpr uint32_t colorTable[16] = {0xFFFFFF, 0x0000FF, 0xFF0000, 0xFF00FF, 0x00FF00, 0x00FFFF,
                                     0xFFFF00, 0x000000, 0x838383, 0x0000AA, 0x800000, 0xAA00AA,
                                     0x009200, 0x0092AA, 0x808000, 0xCCCCCC};
// A colour outside the table is its own index with this mark, in every space.
constexpr int32_t directIndex = 0x01000000;

}

// Valid are the special values -1 to -3, and colours with the direct mark in either mode. Plain
// numbers from 16 up pass only in RGB mode.
bool Space::isColor(int32_t color) const
{
    if (color < 0)
        return color >= COLOR_DEFAULT;
    if (color >= directIndex)
        return color <= (directIndex | int32_t{PEL_BITS});
    return attributes.rgbColors || color < 16;
}

// The caller's standard stands in for COLOR_DEFAULT. In index mode 9 gives 0x0000AA; a marked
// colour such as 0x01123456 isn't below 16, so it just loses its mark and gives 0x123456.
uint32_t Space::rgbOf(int32_t color, uint32_t standard) const
{
    switch (color) {
    case COLOR_BLACK:
        return BLACK;
    case COLOR_WHITE:
        return WHITE;
    case COLOR_DEFAULT:
        return standard;
    }
    bool isIndex = !attributes.rgbColors && color >= 0 && color < 16;
    return isIndex ? colorTable[color] : static_cast<uint32_t>(color) & PEL_BITS;
}

}

// Only the format has an effect: COLOR_TABLE_RGB turns RGB mode on, and any other returns to the
// fixed table. The entries passed in are not read.
bool GpiCreateLogColorTable(SpaceHandle handle, uint32_t, int32_t format, int32_t, int32_t,
                            const int32_t*)
{
    Space* space = findSpace(handle);
    if (!space)
        return false;
    space->attributes.rgbColors = format == COLOR_TABLE_RGB;
    return true;
}

// Tells the mode alone and writes nothing to the table.
int32_t GpiQueryLogColorTable(SpaceHandle handle, uint32_t, int32_t, int32_t, int32_t*)
{
    const Space* space = findSpace(handle);
    if (!space)
        return -1;
    return space->attributes.rgbColors ? COLOR_TABLE_IS_RGB : 0;
}

int32_t GpiQueryRGBColor(SpaceHandle handle, uint32_t, int32_t color)
{
    const Space* space = findSpace(handle);
    if (!space)
        return -1;
    if (!space->isColor(color))
        return fail(GPIERR_INVALID_PARAMETER, -1);
    return static_cast<int32_t>(space->rgbOf(color, BLACK));
}

int32_t GpiQueryColorIndex(SpaceHandle handle, uint32_t, int32_t rgb)
{
    const Space* space = findSpace(handle);
    if (!space)
        return COLOR_ERROR;
    // Special values are resolved before the masking, which would turn -1, black, into 0xFFFFFF,
    // white.
    if (rgb >= COLOR_DEFAULT && rgb < 0)
        rgb = static_cast<int32_t>(space->rgbOf(rgb, BLACK));
    rgb &= PEL_BITS;
    if (space->attributes.rgbColors)
        return rgb;
    const uint32_t* found = std::find(std::begin(colorTable), std::end(colorTable), rgb);
    // 0xFF0000 is found at index 2, while 0x123456 isn't in the table and becomes 0x01123456,
    // which isColor() accepts in both modes.
    return found == std::end(colorTable) ? rgb | directIndex
                                         : static_cast<int32_t>(found - colorTable);
}
