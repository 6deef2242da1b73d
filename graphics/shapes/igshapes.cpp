/*
 * Gives the simple shapes their drawing and their comparison. Drawing hands the shape itself to
 * the graphic context, which does the work. Two shapes are equal when both their own geometry and
 * the part that IGraphic compares are equal.
 */
#include "igshapes.hpp"
#include "igrafctx.hpp"

// Each class needs its own copy, because the static type of *this picks the draw() to call: with
// the function inherited from IGPie, a chord would be handed over as a pie.
#define DRAWN_BY_CONTEXT(Shape)                                                                    \
    IGraphicContext& Shape::drawOn(IGraphicContext& context) const { return context.draw(*this); }
DRAWN_BY_CONTEXT(IGLine)
DRAWN_BY_CONTEXT(IGRectangle)
DRAWN_BY_CONTEXT(IGEllipse)
DRAWN_BY_CONTEXT(IGArc)
DRAWN_BY_CONTEXT(IG3PointArc)
DRAWN_BY_CONTEXT(IGPie)
DRAWN_BY_CONTEXT(IGChord)
DRAWN_BY_CONTEXT(IGPolyline)
DRAWN_BY_CONTEXT(IGPolygon)

double IGLine::slope() const
{
    // From (0, 0) to (100, 50) this is 0.5. The division is done in floating point, so a vertical
    // line gives an infinity and two equal points give NaN.
    return static_cast<double>(to.y() - from.y()) / static_cast<double>(to.x() - from.x());
}

IBase::Boolean IGLine::operator==(const IGLine& other) const
{
    return IGraphic::operator==(other) && from == other.from && to == other.to;
}

IBase::Boolean IGRectangle::operator==(const IGRectangle& other) const
{
    return around == other.around && corners == other.corners && IGraphic::operator==(other);
}

IBase::Boolean IGEllipse::operator==(const IGEllipse& other) const
{
    return around == other.around && IGraphic::operator==(other);
}

IGArc& IGArc::operator=(const IGArc& other)
{
    IGraphic::operator=(other);
    around = other.around;
    start = other.start;
    sweep = other.sweep;
    return *this;
}

IBase::Boolean IGArc::operator==(const IGArc& other) const
{
    // The direction takes no part: arcs that differ only in turn are equal here.
    return IGraphic::operator==(other) && around == other.around && start == other.start &&
           sweep == other.sweep;
}

IBase::Boolean IG3PointArc::operator==(const IG3PointArc& other) const
{
    return IGraphic::operator==(other) && from == other.from && through == other.through &&
           to == other.to;
}

IBase::Boolean IGPie::operator==(const IGPie& other) const
{
    return around == other.around && start == other.start && sweep == other.sweep &&
           IGraphic::operator==(other);
}

IBase::Boolean IGPolyline::operator==(const IGPolyline& other) const
{
    return corners == other.corners && IGraphic::operator==(other);
}

IBase::Boolean IGPolygon::operator==(const IGPolygon& other) const
{
    return mode == other.mode && IGPolyline::operator==(other);
}
