/*
 * Changes the vector of points in place and returns the array, so that calls can be chained.
 */
#include "iptarray.hpp"
#include <algorithm>

IPointArray::IPointArray(unsigned long count, const IPoint* given) : points(count)
{
    if (given)
        std::copy_n(given, count, points.begin());
}

IPointArray& IPointArray::resize(unsigned long count)
{
    points.resize(count);
    return *this;
}

IPointArray& IPointArray::add(const IPoint& point)
{
    points.push_back(point);
    return *this;
}

IPointArray& IPointArray::insert(unsigned long index, const IPoint& point)
{
    // An index equal to size() is allowed and appends.
    points.insert(points.begin() + index, point);
    return *this;
}

IPointArray& IPointArray::remove(unsigned long index)
{
    // Needs an index below size(), so the array can't be empty.
    points.erase(points.begin() + index);
    return *this;
}

IPointArray& IPointArray::reverse()
{
    std::reverse(points.begin(), points.end());
    return *this;
}
