#include "irect.hpp"
#include "istring.hpp"
#include "platform/graphics/records.h"

IRectangle::IRectangle(const PelRect& rectangle)
    : IRectangle(rectangle.left, rectangle.bottom, rectangle.right, rectangle.top)
{}

IRectangle& IRectangle::emptyIfInverted()
{
    if (!(origin <= corner))
        *this = IRectangle();
    return *this;
}

IRectangle& IRectangle::operator&=(const IRectangle& other)
{
    origin = origin.maximum(other.origin);
    corner = corner.minimum(other.corner);
    return emptyIfInverted();
}

IRectangle& IRectangle::operator|=(const IRectangle& other)
{
    origin = origin.minimum(other.origin);
    corner = corner.maximum(other.corner);
    return *this;
}

IRectangle& IRectangle::moveBy(const IPair& distance)
{
    origin += distance;
    corner += distance;
    return *this;
}

IRectangle& IRectangle::sizeTo(const ISize& size)
{
    corner = origin + size;
    return *this;
}

IRectangle& IRectangle::expandBy(const IPair& amount)
{
    origin -= amount;
    corner += amount;
    return emptyIfInverted();
}

IRectangle& IRectangle::scaleBy(double xFactor, double yFactor)
{
    auto scaled = [=](const IPoint& point) {
        return IPoint(static_cast<long>(point.x() * xFactor),
                      static_cast<long>(point.y() * yFactor));
    };
    origin = scaled(origin);
    corner = scaled(corner);
    return *this;
}

IRectangle& IRectangle::scaleBy(const IPair& factors)
{
    origin *= factors;
    corner *= factors;
    return *this;
}

IRectangle& IRectangle::scaleSizeBy(double xFactor, double yFactor)
{
    IPoint place = origin;
    return moveTo(IPoint()).scaleBy(xFactor, yFactor).moveTo(place);
}

IRectangle& IRectangle::scaleSizeBy(const IPair& factors)
{
    IPoint place = origin;
    return moveTo(IPoint()).scaleBy(factors).moveTo(place);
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
    return "IRectangle(" + IBase::asDebugInfo() + "origin=" + origin.asString() +
           "corner=" + corner.asString();
}
