// An array of points that grows, as polygons and polylines take it. Indexes count from 0,
// unchecked.
//
//   IPointArray corners{{0, 0}, {50, 80}};
//   corners.add({100, 0});
#pragma once
#include "ipair.hpp"
#include <vector>

class IPointArray
{
public:
    // Points at the origin, or copies of the ones given.
    explicit IPointArray(unsigned long count = 0, const IPoint* points = nullptr);
    IPointArray(std::initializer_list<IPoint> points) : points(points) {}

    unsigned long size() const { return points.size(); }
    IPoint& operator[](unsigned long index) { return points[index]; }
    const IPoint& operator[](unsigned long index) const { return points[index]; }
    const IPoint* begin() const { return points.data(); }
    const IPoint* end() const { return points.data() + points.size(); }
    bool operator==(const IPointArray& other) const = default;

    IPointArray& resize(unsigned long count);
    IPointArray& add(const IPoint& point);
    IPointArray& insert(unsigned long index, const IPoint& point);
    IPointArray& remove(unsigned long index);
    IPointArray& reverse();
    IPointArray reversed() const { return IPointArray(*this).reverse(); }

private:
    std::vector<IPoint> points;
};
