/*
 * Finds out whether a graphic can show in the area that a context draws in. ask() measures the
 * graphic as a box, or for a string as a starting point with the reach of its letters, lets the
 * context place it, and leaves the verdict to isInSight. What can't be measured is answered with
 * unknown, not hidden. The area and the usual pen width are read once, when the object is made.
 */
#include "igrafctx_sight.h"
#include "igrafctx_data.h"
#include "igshapes.hpp"
#include "igstring.hpp"
#include <typeinfo>

// Members are initialized in the order of the class, where sight stands before isLimited. The
// other way round, sight{} would wipe out what querySight has just filled in. penWidth must follow
// isLimited, which it reads.
IGraphicContext::ListSight::ListSight(const IGraphicContext& context)
    : context(context), isLimited(typeid(context) == typeid(IGraphicContext) &&
                                  querySight(context.data->space, &sight)),
      penWidth(isLimited ? context.penWidth() : 1)
{}

// Whole numbers may put the middle of an ellipse beside that of its rectangle.
static Extent extentOf(const IRectangle& around)
{
    return {{static_cast<double>(around.left() - 1), static_cast<double>(around.bottom() - 1)},
            {static_cast<double>(around.right() + 1), static_cast<double>(around.top() + 1)}};
}

static std::optional<IRectangle> boxOf(const IGPolyline& polyline)
{
    if (polyline.numberOfPoints() < 2) // it draws nothing, and leaves the current position alone
        return {};
    IPoint low = polyline.point(0), high = low;
    for (const IPoint& point : polyline.points()) {
        low = low.minimum(point);
        high = high.maximum(point);
    }
    return IRectangle(low, high);
}

// Each class by itself: a program may have derived another one that draws more.
static std::optional<IRectangle> boxOf(const IGraphic& graphic)
{
    const std::type_info* const type = &typeid(graphic);
    if (type == &typeid(IGLine)) {
        const auto& line = static_cast<const IGLine&>(graphic);
        return IRectangle(line.startPoint(), line.endPoint());
    }
    if (type == &typeid(IGRectangle))
        return static_cast<const IGRectangle&>(graphic).enclosingRect();
    if (type == &typeid(IGEllipse))
        return static_cast<const IGEllipse&>(graphic).enclosingRect();
    if (type == &typeid(IGPolygon) || type == &typeid(IGPolyline))
        return boxOf(static_cast<const IGPolyline&>(graphic));
    return {};
}

// Null when nobody knows what the program has made of the letters.
const IFont* IGraphicContext::ListSight::usualFont() const
{
    if (context.data->font)
        return &*context.data->font;
    // Made at the first string that needs it and then kept, so a long list pays for it once.
    if (!standardFont && !context.hasFont())
        standardFont.emplace(context.handle());
    return standardFont ? &*standardFont : nullptr;
}

std::optional<Extent> IGraphicContext::ListSight::extentOf(const IGString& string) const
{
    const IFont* const font = string.ownFont ? &*string.ownFont : usualFont();
    if (!font)
        return {};
    Extent extent = ::extentOf(IRectangle(context.placed(string.start), ISize()));
    extent.letters = font->reachOf(string.characters);
    return extent;
}

std::optional<Extent> IGraphicContext::ListSight::extentOf(const IGraphic& graphic) const
{
    if (&typeid(graphic) == &typeid(IGString))
        return extentOf(static_cast<const IGString&>(graphic));
    const std::optional<IRectangle> box = boxOf(graphic);
    if (!box)
        return {};
    Extent extent = ::extentOf(context.placed(*box));
    // A width in the graphic's own bundle goes before that of the context.
    const bool hasOwnPen = graphic.bundle && graphic.bundle->hasPenWidth();
    extent.penWidth = static_cast<double>(hasOwnPen ? graphic.bundle->penWidth() : penWidth);
    return extent;
}

IGraphicContext::ListSight::Answer IGraphicContext::ListSight::ask(const IGraphic& graphic) const
{
    if (!isLimited)
        return seen;
    const std::optional<Extent> extent = extentOf(graphic);
    if (!extent)
        return unknown;
    TransformMatrix own;
    // A graphic that replaces the transform counts even without a matrix of its own, since the
    // present transform doesn't hold for it. For others without a matrix isInSight gets null.
    const bool hasOwn = graphic.matrix || graphic.method == IGraphic::replace;
    if (hasOwn)
        own = graphic.transformMatrix().asMatrixRecord();
    return isInSight(&sight, &*extent, hasOwn ? &own : nullptr, graphic.method) ? seen : hidden;
}
