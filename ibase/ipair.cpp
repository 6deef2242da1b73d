/*
 * Measures, prints and converts pairs, and checks at compile time that points and sizes are as
 * large as the system's records, so that arrays of them can pass as arrays of records.
 */
#include "ipair.hpp"
#include "platform/graphics/records.h"
#include <cmath>

static_assert(sizeof(IPoint) == sizeof(PelPoint) && sizeof(ISize) == sizeof(PelSize));

double IPair::distanceFrom(const IPair& other) const
{
    // The differences are long, so distant coordinates don't overflow; (0, 0) to (3, 4) gives 5.
    return std::hypot(coord1() - other.coord1(), coord2() - other.coord2());
}

IString IPair::asString() const { return "(" + IString(coord1()) + "," + IString(coord2()) + ")"; }

IString IPair::asDebugInfo() const
{
    return "IPair(" + IBase::asDebugInfo() + "coord1=" + IString(coord1()) +
           "coord2=" + IString(coord2());
}

IPoint::IPoint(const PelPoint& point) : IPair(point.x, point.y) {}
PelPoint IPoint::asPOINTL() const { return {static_cast<int32_t>(x()), static_cast<int32_t>(y())}; }

ISize::ISize(const PelSize& size) : IPair(size.cx, size.cy) {}
PelSize ISize::asSIZEL() const
{
    return {static_cast<int32_t>(width()), static_cast<int32_t>(height())};
}
