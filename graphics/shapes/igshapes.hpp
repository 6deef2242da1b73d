// The simple shapes. Angles are degrees, counter-clockwise from the right.
//
//   IGLine({0, 0}, {100, 50}).drawOn(context);
//   IGPie({0, 0, 100, 100}, 90, 45).drawOn(context);
//   IGPolygon(IPointArray{{0, 0}, {50, 80}, {100, 0}}).drawOn(context);
#pragma once
#include "igraphic.hpp"
#include "iptarray.hpp"

// A straight line between two points. Their order counts: swapping two different ends leaves
// midPoint() as it is, but the line no longer equals the one before.
class IGLine : public IGraphic
{
public:
    IGLine(const IPoint& start, const IPoint& end) : from(start), to(end) {}
    Boolean operator==(const IGLine& other) const;
    IGraphicContext& drawOn(IGraphicContext& context) const override;

    // The assignment comes first, then the comma operator yields the object, so that calls can be
    // chained. The other setters in these classes work the same way.
    virtual IGLine& setStartPoint(const IPoint& point) { return from = point, *this; }
    virtual IGLine& setEndPoint(const IPoint& point) { return to = point, *this; }
    virtual IPoint startPoint() const { return from; }
    virtual IPoint endPoint() const { return to; }
    // Halves the sum of the ends in each coordinate: (0, 0) and (100, 50) give (50, 25).
    virtual IPoint midPoint() const { return (from + to) / IPair(2); }
    double slope() const;

private:
    IPoint from, to;
};

// Its corner is drawn, too: one that is 9 wide covers 10 pels.
class IGRectangle : public IGraphic
{
public:
    explicit IGRectangle(const IRectangle& rectangle) : around(rectangle) {}
    Boolean operator==(const IGRectangle& other) const;
    IGraphicContext& drawOn(IGraphicContext& context) const override;

    // Width and height of the ellipse in each corner.
    virtual IGRectangle& setRounding(const ISize& rounding) { return corners = rounding, *this; }
    virtual ISize rounding() const { return corners; }
    // Replaces the rectangle only; the rounding of the corners stays and is not fitted to the new
    // size.
    virtual IGRectangle& setEnclosingRect(const IRectangle& rectangle)
    {
        return around = rectangle, *this;
    }
    // The rectangle as it was given, without the extra pel that drawing covers.
    virtual IRectangle enclosingRect() const { return around; }

private:
    IRectangle around;
    ISize corners;
};

// Its center is a whole pel: where a side of the rectangle is odd, the ellipse reaches one pel
// beyond it, on the left or below.
class IGEllipse : public IGraphic
{
public:
    explicit IGEllipse(const IRectangle& rectangle) : around(rectangle) {}
    // Turns center and radii into the enclosing rectangle, the only form that is kept: center (50,
    // 50) with radii 40 and 20 becomes (10, 30) to (90, 70). The sides are twice the radii and so
    // always even, which keeps the center on a whole pel.
    IGEllipse(const IPoint& center, long xRadius, long yRadius)
        : around(center - IPair(xRadius, yRadius), center + IPair(xRadius, yRadius))
    {}
    IGEllipse(const IPoint& center, long radius) : IGEllipse(center, radius, radius) {}
    Boolean operator==(const IGEllipse& other) const;
    IGraphicContext& drawOn(IGraphicContext& context) const override;

    virtual IGEllipse& setEnclosingRect(const IRectangle& rectangle)
    {
        return around = rectangle, *this;
    }
    virtual IRectangle enclosingRect() const { return around; }

private:
    IRectangle around;
};

// A piece of the outline of the ellipse that fits the rectangle. It begins at the start angle and
// runs on by the sweep angle, so the second angle is a length, not an end.
class IGArc : public IGraphic
{
public:
    IGArc(const IRectangle& rectangle, double startAngle, double sweepAngle)
        : around(rectangle), start(startAngle), sweep(sweepAngle)
    {}
    // Construction from another arc takes the direction along, unlike the assignment below.
    IGArc(const IGArc&) = default;
    // The direction stays.
    IGArc& operator=(const IGArc& other);
    Boolean operator==(const IGArc& other) const;
    IGraphicContext& drawOn(IGraphicContext& context) const override;

    virtual IGArc& setEnclosingRect(const IRectangle& rectangle)
    {
        return around = rectangle, *this;
    }
    virtual IRectangle enclosingRect() const { return around; }
    // The sweep stays, so the end moves along: an arc from 90 with a sweep of 45 ends at 135, and
    // after setStartAngle(0) it ends at 45.
    virtual IGArc& setStartAngle(double angle) { return start = angle, *this; }
    virtual IGArc& setSweepAngle(double angle) { return sweep = angle, *this; }
    virtual double startAngle() const { return start; }
    virtual double sweepAngle() const { return sweep; }
    // 0 turns the other way round.
    virtual IGArc& setDirection(unsigned char direction) { return turn = direction, *this; }
    virtual unsigned char direction() const { return turn; }

private:
    IRectangle around;
    // Kept exactly as given, neither rounded nor brought into 0 to 360. Equality therefore sees 0
    // and 360 as different starts.
    double start, sweep;
    unsigned char turn = 1;
};

// The arc through three points.
class IG3PointArc : public IGraphic
{
public:
    // The order matters: the arc runs from the first point through the second to the third. The
    // points are stored unchecked, also when they coincide or lie on one line.
    IG3PointArc(const IPoint& start, const IPoint& middle, const IPoint& end)
        : from(start), through(middle), to(end)
    {}
    Boolean operator==(const IG3PointArc& other) const;
    IGraphicContext& drawOn(IGraphicContext& context) const override;

    virtual IG3PointArc& setStartPoint(const IPoint& point) { return from = point, *this; }
    virtual IG3PointArc& setMiddlePoint(const IPoint& point) { return through = point, *this; }
    virtual IG3PointArc& setEndPoint(const IPoint& point) { return to = point, *this; }
    virtual IPoint startPoint() const { return from; }
    virtual IPoint middlePoint() const { return through; }
    virtual IPoint endPoint() const { return to; }

private:
    IPoint from, through, to;
};

// Keeps its angles to 1/65536 degree.
class IGPie : public IGraphic
{
public:
    // Both angles become whole numbers of 1/65536 degree: 45 is stored as 45 * 65536 = 2949120.
    IGPie(const IRectangle& rectangle, double startAngle, double sweepAngle)
        : around(rectangle), start(ITransformMatrix::asFixed(startAngle)),
          sweep(ITransformMatrix::asFixed(sweepAngle))
    {}
    Boolean operator==(const IGPie& other) const;
    IGraphicContext& drawOn(IGraphicContext& context) const override;

    virtual IGPie& setEnclosingRect(const IRectangle& rectangle)
    {
        return around = rectangle, *this;
    }
    virtual IRectangle enclosingRect() const { return around; }
    virtual IGPie& setStartAngle(double angle)
    {
        return start = ITransformMatrix::asFixed(angle), *this;
    }
    virtual IGPie& setSweepAngle(double angle)
    {
        return sweep = ITransformMatrix::asFixed(angle), *this;
    }
    // Dividing by a power of two loses nothing in a double, so this is exactly the stored angle.
    // It can differ from the one that was set by what the fixed form cannot hold.
    virtual double startAngle() const { return start / 65536.0; }
    virtual double sweepAngle() const { return sweep / 65536.0; }

private:
    IRectangle around;
    // As 32-bit numbers of 1/65536 degree these reach from -32768 to just under 32768 degrees.
    // Being integers, they compare exactly.
    std::int32_t start, sweep;
};

// The part of an ellipse between an arc and the line between the arc's ends.
class IGChord : public IGPie
{
public:
    using IGPie::IGPie;
    // All else, from the constructors to the comparison, is that of IGPie. Without this override a
    // chord would be drawn by the pie's drawOn().
    IGraphicContext& drawOn(IGraphicContext& context) const override;
};

// Indexes count from 0.
class IGPolyline : public IGraphic
{
public:
    explicit IGPolyline(const IPointArray& points) : corners(points) {}
    Boolean operator==(const IGPolyline& other) const;
    IGraphicContext& drawOn(IGraphicContext& context) const override;

    // Refers to the shape's own array, not to a copy: later changes of the points show through it,
    // and it must not be used after the shape is gone.
    const IPointArray& points() const { return corners; }
    const IPoint& point(unsigned long index) const { return corners[index]; }
    virtual unsigned long numberOfPoints() const { return corners.size(); }
    // Answers an IGPolyline, also when called for a polygon. In a chain, setFillMode() has to come
    // before this and the other point setters.
    virtual IGPolyline& setPoints(const IPointArray& points) { return corners = points, *this; }
    virtual IGPolyline& setPoint(unsigned long index, const IPoint& point)
    {
        // Overwrites a point that is already there, so the number of points stays the same;
        // insertPoint() and addPoint() are the ways to get more.
        return corners[index] = point, *this;
    }
    virtual IGPolyline& insertPoint(unsigned long index, const IPoint& point)
    {
        return corners.insert(index, point), *this;
    }
    virtual IGPolyline& addPoint(const IPoint& point) { return corners.add(point), *this; }
    virtual IGPolyline& removePoint(unsigned long index) { return corners.remove(index), *this; }
    // The points stay where they are and only their order turns. Equality compares the arrays, so
    // the result usually differs from the shape before.
    virtual IGPolyline& reversePoints() { return corners.reverse(), *this; }

private:
    IPointArray corners;
};

// A polyline taken as a closed area. It adds only the fill mode to the points, and its own
// drawOn() makes the context see a polygon.
class IGPolygon : public IGPolyline
{
public:
    using IGPolyline::IGPolyline;
    Boolean operator==(const IGPolygon& other) const;
    IGraphicContext& drawOn(IGraphicContext& context) const override;

    // 0: what lies inside an odd number of turns is filled, else all that lies inside any.
    virtual IGPolygon& setFillMode(unsigned char fillMode) { return mode = fillMode, *this; }
    virtual unsigned char fillMode() const { return mode; }

private:
    // A five-pointed star drawn in one stroke shows the difference: its middle lies inside two
    // turns, so mode 0 leaves it empty and any other mode fills it.
    unsigned char mode = 0;
};
