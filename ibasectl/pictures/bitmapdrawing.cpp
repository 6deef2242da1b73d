/*
 * Measures a bitmap, stretches rows of it over a window and veils the picture on a disabled
 * button: the steps that a paint handler puts together.
 */
#include "bitmapdrawing.h"
#include "ibutton.hpp"
#include "icolor.hpp"
#include "platform/window/drawing.h"
#include <iterator>

ISize sizeOf(BitmapHandle bitmap)
{
    // The query needs the length filled in beforehand. A null bitmap or a failed query gives an
    // empty size, which callers take as nothing to draw.
    BitmapHeaderShort header{.length = sizeof header};
    return bitmap && GpiQueryBitmapParameters(bitmap, &header) ? ISize(header.width, header.height)
                                                               : ISize();
}

void drawOver(const ISize& window, SpaceHandle space, BitmapHandle bitmap, long firstRow,
              const ISize& part, std::int32_t operation)
{
    // Target corners first, then source corners. The target includes its last pixel, the source
    // does not: a 16 by 16 part from row 0 over a 32 by 32 window gives (0,0), (31,31), (0,0),
    // (16,16).
    const PelPoint points[] = {
        {0, 0},
        IPoint(window - ISize(1, 1)).asPOINTL(),
        IPoint(0, firstRow).asPOINTL(),
        IPoint(part.width(), firstRow + part.height()).asPOINTL(),
    };
    GpiWCBitBlt(space, bitmap, std::size(points), points, operation, SHRINK_IGNORE);
}

void fadeWithButton(const IWindow& picture, SpaceHandle space)
{
    const auto* const button = dynamic_cast<const IButton*>(picture.parent());
    if (button && !button->isEnabled())
        drawVeil(space, IRectangle(picture.size()).asRECTL(),
                 static_cast<int32_t>(button->backgroundColor().asRGBLong()));
}
