/*
 * Holds the one origin for the whole program; the conversions to and from it are the same flip,
 * since flipping twice restores a point: y 30 in height 100 gives 70, then 30.
 */
#include "icoordsy.hpp"

constinit unsigned char ICoordinateOrigin::origin = nativeOrigin();

unsigned char ICoordinateOrigin::setApplicationOrigin(unsigned char newOrigin)
{
    return origin = newOrigin;
}

IPoint ICoordinateOrigin::flip(const IPoint& point, const ISize& size)
{
    return isConversionNeeded() ? IPoint(point.x(), size.height() - point.y()) : point;
}

IRectangle ICoordinateOrigin::flipRectangle(const IRectangle& rectangle, const ISize& size)
{
    return {flip(rectangle.bottomLeft(), size), flip(rectangle.topRight(), size)};
}
