/*
 * Wraps a region of the window system as a graphic that owns its handle, and builds regions from
 * shapes. To combine with a shape, a context for the desktop is made, the shape's outline is drawn
 * there as a path, and the path is turned into a region. A temporary IGRegion owns that region
 * while it is combined with this one, and then destroys it. Checked calls report failure through
 * requireDone(), with the names of the call and of the method that made it.
 */
#include "igregion.hpp"
#include "ellipse.h"
#include "graphiclook.h"
#include "iexcept.hpp"
#include "igshapes.hpp"
#include "iwindow.hpp"
#include "platform/graphics/graphics.h"
#include "require.h"
#include "windowspace.h"
#include <span>
#include <vector>

static void requireDone(bool isDone, const char* call, const ICaller& caller,
                        IException::ExceptionType type = IException::invalidRequest)
{
    require(isDone, call, IExceptionLocation::in("igregion", caller), type);
}

static IRegionHandle emptyRegion(const ICaller& caller)
{
    // No rectangles make an empty region. Copying and querying need one, since those calls fill a
    // region that exists already and don't create it.
    const RegionHandle region = GpiCreateRegion(IWindowSpace(), 0, nullptr);
    requireDone(region, "GpiCreateRegion", caller, IException::accessError);
    return region;
}

IGRegion::IGRegion() : region(emptyRegion("IGRegion::IGRegion()")) {}

// Takes the handle over: the destructor destroys the region, so the caller must not, nor give the
// same handle to a second IGRegion.
IGRegion::IGRegion(const IRegionHandle& region) : region(region) {}

// By delegating, the object counts as constructed before the query runs. If that throws, the
// destructor still frees the region.
IGRegion::IGRegion(const IWindowHandle& window)
    : IGRegion(emptyRegion("IGRegion::IGRegion(const IWindowHandle&)"))
{
    requireDone(WinQueryUpdateRegion(window, region), "WinQueryUpdateRegion",
                "IGRegion::IGRegion(const IWindowHandle&)");
}

IGRegion::IGRegion(const IGraphicContext& context, const IRectangle& rectangle)
{
    const PelRect area = rectangle.asRECTL();
    // The comparison serves as the number of rectangles: 1 as a rule, but 0 for a rectangle
    // without area, such as 100 by 0, which gives an empty region.
    region = GpiCreateRegion(context.handle(), rectangle.area() != 0, &area);
    requireDone(region, "GpiCreateRegion",
                "IGRegion::IGRegion(const IGraphicContext&,const IRectangle&)");
}

// Makes a region of its own and copies the contents. A shared handle would be destroyed twice.
IGRegion::IGRegion(const IGRegion& other)
    : IGraphic(other), region(emptyRegion("IGRegion::IGRegion(const IGRegion&)"))
{
    // COMBINE_COPY takes the first source alone; the second is just there to fill the parameter.
    GpiCombineRegion(IWindowSpace(), region, other.region, other.region, COMBINE_COPY);
}

IGRegion& IGRegion::operator=(const IGRegion& other)
{
    IGraphic::operator=(other);
    // Replaces the contents under the handle that this object already has, so there is no old
    // region to destroy.
    GpiCombineRegion(IWindowSpace(), region, other.region, other.region, COMBINE_COPY);
    return *this;
}

IGRegion::~IGRegion()
{
    // The handle may be null if the constructor was given a null one; then there is nothing to
    // destroy.
    if (region)
        GpiDestroyRegion(IWindowSpace(), region);
}

IGraphicContext& IGRegion::drawOn(IGraphicContext& context) const { return context.draw(*this); }

// Shifts the region itself, while translateBy() only changes the transform that is used for
// drawing.
IGRegion& IGRegion::moveBy(const IPoint& distance)
{
    const PelPoint by = distance.asPOINTL();
    requireDone(GpiOffsetRegion(IWindowSpace(), region, &by), "GpiOffsetRegion",
                "IGRegion::moveBy(const IPoint&)");
    return *this;
}

IGRegion& IGRegion::clear()
{
    requireDone(GpiSetRegion(IWindowSpace(), region, 0, nullptr), "GpiSetRegion",
                "IGRegion::clear()");
    return *this;
}

// ---- Joining and cutting

IGRegion& IGRegion::combine(const IGRegion& other, Combination how)
{
    // This region is the target and also the first operand, which matters where the order does: in
    // a difference, the other is cut out of this one.
    GpiCombineRegion(IWindowSpace(), region, region, other.region, how);
    return *this;
}

// Runs one of the do functions below in a context that lasts only for this call. The result owns
// the new region; in the combine() methods it is a temporary that lives until the combining is
// done.
template <class Shape>
static IGRegion areaOf(const Shape& shape, IRegionHandle (*make)(IGraphicContext&, const Shape&))
{
    IGraphicContext desktop(IWindow::desktopWindow()->handle());
    return IGRegion(make(desktop, shape));
}

IGRegion& IGRegion::combine(const IGRectangle& rectangle, Combination how)
{
    return combine(areaOf(rectangle, doRect), how);
}
IGRegion& IGRegion::combine(const IGEllipse& ellipse, Combination how)
{
    return combine(areaOf(ellipse, doEllipse), how);
}
IGRegion& IGRegion::combine(const IGPolygon& polygon, Combination how)
{
    return combine(areaOf(polygon, doPolygon), how);
}
IGRegion& IGRegion::combine(const IGChord& chord, Combination how)
{
    return combine(areaOf(chord, doChord), how);
}
IGRegion& IGRegion::combine(const IGPie& pie, Combination how)
{
    return combine(areaOf(pie, doPie), how);
}

// ---- The areas of shapes

namespace {
// The outline of a shape, drawn as a path. Where the context stands when it begins, it starts.
class Outline
{
public:
    // The look keeps the shape's own attributes and transform in force on the context as long as
    // the outline lives, so a turned shape gives a turned region.
    Outline(IGraphicContext& context, const IGraphic& shape, const ICaller& caller)
        : space(context.handle()), caller(caller), look(context, shape)
    {}

    void require(bool isDone, const char* call) const { requireDone(isDone, call, caller); }
    void setArc(const ArcParams& arc) const
    {
        require(GpiSetArcParams(space, &arc), "GpiSetArcParams");
    }
    void begin() const { require(GpiBeginPath(space, path), "GpiBeginPath"); }
    // With the line that leads to its start.
    void addArc(const IEllipse& ellipse, double start, double sweep) const
    {
        // The multiplier of one leaves the arc at the size given to setArc(), which must therefore
        // be called first. Both angles are in degrees.
        require(GpiPartialArc(space, &ellipse.center, FIXED_ONE, ITransformMatrix::asFixed(start),
                              ITransformMatrix::asFixed(sweep)),
                "GpiPartialArc");
    }
    void addLines(std::span<const PelPoint> points) const
    {
        require(GpiPolyLine(space, static_cast<std::int32_t>(points.size()), points.data()),
                "GpiPolyLine");
    }
    // Must follow begin() and the drawing, since only a path that has ended can be converted. With
    // winding fill, a five-pointed star drawn in one stroke keeps its middle, which alternate fill
    // would leave out.
    IRegionHandle area() const
    {
        require(GpiEndPath(space), "GpiEndPath");
        return GpiPathToRegion(space, path, FILL_WINDING);
    }

    const SpaceHandle space;

private:
    // One number is enough for all outlines, as each path is converted before the next shape
    // begins.
    static constexpr std::int32_t path = 1;

    const ICaller caller;
    const IGraphicLook look;
};
}

IRegionHandle IGRegion::doRect(IGraphicContext& context, const IGRectangle& rectangle)
{
    const Outline outline(context, rectangle,
                          "IGRegion::doRect(IGraphicContext&,const IGRectangle&)");
    const IRectangle around = rectangle.enclosingRect();
    const PelPoint corner = around.topRight().asPOINTL();
    const PelSize rounding = rectangle.rounding().asSIZEL();

    // GpiBox draws from the current position to the opposite corner, so the lower left one is set
    // beforehand.
    context.setCurrentDrawingPosition(around.bottomLeft());
    outline.begin();
    outline.require(GpiBox(outline.space, SHAPE_OUTLINE, &corner, rounding.cx, rounding.cy),
                    "GpiBox");
    return outline.area();
}

IRegionHandle IGRegion::doEllipse(IGraphicContext& context, const IGEllipse& graphic)
{
    const Outline outline(context, graphic,
                          "IGRegion::doEllipse(IGraphicContext&,const IGEllipse&)");
    const IEllipse ellipse(graphic.enclosingRect());

    // GpiFullArc takes the current position as its center. For a rectangle from (0, 0) to (100,
    // 40) that is (50, 20), with axes of 50 and 20.
    context.setCurrentDrawingPosition(ellipse.center);
    outline.setArc(ellipse.asWhole());
    outline.begin();
    outline.require(GpiFullArc(outline.space, SHAPE_OUTLINE, FIXED_ONE), "GpiFullArc");
    return outline.area();
}

IRegionHandle IGRegion::doPolygon(IGraphicContext& context, const IGPolygon& polygon)
{
    const Outline outline(context, polygon,
                          "IGRegion::doPolygon(IGraphicContext&,const IGPolygon&)");
    std::vector<PelPoint> points;
    for (const IPoint& point : polygon.points())
        points.push_back(point.asPOINTL());

    outline.begin();
    // Fewer than two points make no line, and the path stays empty.
    if (points.size() > 1) {
        // Starting at the last point closes the polygon: for A, B, C the lines run from C to A, A
        // to B and B to C.
        context.setCurrentDrawingPosition(points.back());
        outline.addLines(points);
    }
    return outline.area();
}

IRegionHandle IGRegion::doChord(IGraphicContext& context, const IGChord& chord)
{
    const Outline outline(context, chord, "IGRegion::doChord(IGraphicContext&,const IGChord&)");
    const IEllipse ellipse(chord.enclosingRect());

    outline.setArc(ellipse.asArc());
    outline.begin();
    // With a sweep of 0 this only moves the current position to the arc's end. With a start of 30
    // and a sweep of 90 that is the point at 120 degrees.
    outline.addArc(ellipse, chord.startAngle() + chord.sweepAngle(), 0);
    outline.begin(); // anew, from the arc's end
    // The line that leads to the arc's start is the chord itself: in the example it runs from 120
    // to 30 degrees, and the arc leads back to 120.
    outline.addArc(ellipse, chord.startAngle(), chord.sweepAngle());
    return outline.area();
}

IRegionHandle IGRegion::doPie(IGraphicContext& context, const IGPie& pie)
{
    const Outline outline(context, pie, "IGRegion::doPie(IGraphicContext&,const IGPie&)");
    const IEllipse ellipse(pie.enclosingRect());

    outline.setArc(ellipse.asArc());
    // Starting at the center makes the line that leads to the arc the first straight edge of the
    // pie.
    context.setCurrentDrawingPosition(ellipse.center);
    outline.begin();
    outline.addArc(ellipse, pie.startAngle(), pie.sweepAngle());
    // A single point draws one line, from the arc's end back to the center: the second straight
    // edge.
    outline.addLines({&ellipse.center, 1});
    return outline.area();
}
