/*
 * Converts transforms between fixed-point matrices and doubles, and chains and inverts them.
 * Results that return to whole numbers pass through one rounding that also keeps them within 32
 * bits.
 */
#include "platform/graphics/pels/transform.h"
#include "platform/graphics/pels/area.h"
#include <algorithm>
#include <cmath>

using namespace graphics;

namespace graphics {

static int32_t nearest(double value)
{
    // Halves go up, so -2.5 becomes -2. What is not a number fails the next comparison and becomes
    // INT32_MIN.
    double rounded = std::floor(value + 0.5);
    return rounded >= INT32_MIN ? static_cast<int32_t>(std::min(rounded, double{INT32_MAX}))
                                : INT32_MIN;
}

PelPoint nearestPoint(Vector v) { return {bounded(nearest(v.x)), bounded(nearest(v.y))}; }

Transform Transform::of(const TransformMatrix& m)
{
    auto number = [](Fixed value) { return double(value) / FIXED_ONE; };
    return {number(m.m11), number(m.m12), number(m.m21),
            number(m.m22), double(m.m31), double(m.m32)};
}

TransformMatrix Transform::matrix() const
{
    auto fixed = [](double value) { return Fixed{nearest(value * FIXED_ONE)}; };
    return {fixed(a), fixed(b), 0, fixed(c), fixed(d), 0, nearest(e), nearest(f), 1};
}

Transform Transform::then(const Transform& next) const
{
    // The axes are only turned and scaled by the next transform; the shift is a point and takes up
    // its shift as well.
    Vector x = next.direction({a, b}), y = next.direction({c, d}), shift = next.point(Vector{e, f});
    return {x.x, x.y, y.x, y.y, shift.x, shift.y};
}

Transform Transform::inverse() const
{
    // Must not be zero, as everything is divided by it.
    double size = area();
    Transform back = {d / size, -b / size, -c / size, a / size, 0, 0};
    // Where the old shift would land, taken back below so that (e, f) returns to the origin.
    Vector shift = back.direction({e, f});
    back.e = -shift.x;
    back.f = -shift.y;
    return back;
}

}
