/*
 * Paints the bitmap, four pels from each side, on a filled and framed rectangle in a context of
 * its own, and makes the drag image from that.
 */
#include "buttonimage.h"
#include "igbitmap.hpp"
#include "igrafctx.hpp"
#include "igshapes.hpp"

IDMImage buttonImage(const IBitmapHandle& bitmap, const IColor& background,
                     const std::optional<IColor>& transparent)
{
    constexpr long margin = 4;
    IGBitmap picture(bitmap);
    if (transparent)
        picture.setTransparentColor(*transparent);
    const ISize size = picture.size() + ISize(2 * margin, 2 * margin);
    // A 20 by 20 bitmap gives a size of 28 by 28.
    const IRectangle all({}, size + ISize(1, 1));
    IGraphicContext context(all.size());
    context.setPenColor(IGUIColor(IColor::buttonDarkEdge));
    context.setFillColor(background);
    context.draw(IGRectangle(IRectangle({}, size)));
    picture.moveTo({margin, margin}).drawOn(context);
    return IDMImage(IGBitmap(context, all).handle());
}
