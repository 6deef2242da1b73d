// How points get from a program's coordinates to the device.
#pragma once
#include "platform/graphics/pels/outline.h"
#include "platform/graphics/shapes.h"

namespace graphics {

inline constexpr TransformMatrix IDENTITY = {FIXED_ONE, 0, 0, 0, FIXED_ONE, 0, 0, 0, 1};

// x' = x a + y c + e, y' = x b + y d + f.
struct Transform
{
    double a = 1, b = 0, c = 0, d = 1, e = 0, f = 0;

    static Transform of(const TransformMatrix& matrix);
    TransformMatrix matrix() const;
    Transform then(const Transform& next) const;
    Transform inverse() const; // of one that loses nothing

    Vector direction(Vector v) const { return {v.x * a + v.y * c, v.x * b + v.y * d}; }
    Vector point(Vector v) const { return direction(v) + Vector{e, f}; }
    Vector point(PelPoint p) const { return point(Vector{double(p.x), double(p.y)}); }
    double area() const { return a * d - b * c; }

    bool isIdentity() const { return a == 1 && b == 0 && c == 0 && d == 1 && e == 0 && f == 0; }
    // Boxes stay boxes, maybe turned by a quarter.
    bool keepsBoxes() const { return (b == 0 && c == 0) || (a == 0 && d == 0); }
};

PelPoint nearestPoint(Vector v);

}
