/*
 * Combines, moves and scales rectangles by computing both corners anew and storing them through
 * place(), which doesn't sort them. Intersecting and expanding can carry the origin past the
 * corner, so they end with emptyIfInverted(). scaleSizeBy() scales at (0, 0) and moves the result
 * back.
 */
#include "irect.hpp"
#include "platform/graphics/records.h"

static_assert(sizeof(IRectangle) == sizeof(PelRect));

// The record's corners are sorted on the way, so they may be swapped.
IRectangle::IRectangle(const PelRect& rectangle)
    : IRectangle(rectangle.left, rectangle.bottom, rectangle.right, rectangle.top)
{}

IRectangle& IRectangle::emptyIfInverted()
{
    // A rectangle of no width passes, as <= lets equal edges through.
    return bottomLeft() <= topRight() ? *this : *this = IRectangle();
}

IRectangle& IRectangle::operator&=(const IRectangle& other)
{
    return place(bottomLeft().maximum(other.bottomLeft()), topRight().minimum(other.topRight()))
        .emptyIfInverted();
}

IRectangle& IRectangle::operator|=(const IRectangle& other)
{
    return place(bottomLeft().minimum(other.bottomLeft()), topRight().maximum(other.topRight()));
}

IRectangle& IRectangle::moveBy(const IPair& distance)
{
    return place(bottomLeft() + distance, topRight() + distance);
}

IRectangle& IRectangle::sizeTo(const ISize& size)
{
    return place(bottomLeft(), bottomLeft() + size);
}

IRectangle& IRectangle::expandBy(const IPair& amount)
{
    // Shrinking (0, 0, 8, 20) by 5 gives 5 and 3 as left and right, so all becomes zero.
    return place(bottomLeft() - amount, topRight() + amount).emptyIfInverted();
}

IRectangle& IRectangle::scaleBy(double xFactor, double yFactor)
{
    auto scaled = [=](const IPoint& point) {
        return IPoint(IPair::nearest(point.x() * xFactor), IPair::nearest(point.y() * yFactor));
    };
    return place(scaled(bottomLeft()), scaled(topRight()));
}

IRectangle& IRectangle::scaleBy(const IPair& factors)
{
    return place(bottomLeft() * factors, topRight() * factors);
}

IRectangle& IRectangle::scaleSizeBy(double xFactor, double yFactor)
{
    const IPoint origin = bottomLeft();
    // From (10, 10, 30, 20), a factor of 2 makes (0, 0, 20, 10), then (0, 0, 40, 20), then (10,
    // 10, 50, 30).
    return moveTo(IPoint()).scaleBy(xFactor, yFactor).moveTo(origin);
}

IRectangle& IRectangle::scaleSizeBy(const IPair& factors)
{
    const IPoint origin = bottomLeft();
    return moveTo(IPoint()).scaleBy(factors).moveTo(origin);
}

PelRect IRectangle::asRECTL() const
{
    return {static_cast<int32_t>(left()), static_cast<int32_t>(bottom()),
            static_cast<int32_t>(right()), static_cast<int32_t>(top())};
}

IString IRectangle::asString() const
{
    return "IRectangle(" + IString(left()) + "," + IString(bottom()) + "," + IString(right()) +
           "," + IString(top()) + ")";
}

IString IRectangle::asDebugInfo() const
{
    return "IRectangle(" + IBase::asDebugInfo() + "origin=" + bottomLeft().asString() +
           "corner=" + topRight().asString();
}
