// Reckoning with places in pels.
#pragma once
#include "platform/graphics/pelrecords.h"

constexpr bool isEmpty(const PelRect& r) { return r.left >= r.right || r.bottom >= r.top; }
constexpr int32_t widthOf(const PelRect& r) { return r.right > r.left ? r.right - r.left : 0; }
constexpr int32_t heightOf(const PelRect& r) { return r.top > r.bottom ? r.top - r.bottom : 0; }
constexpr PelSize sizeOf(const PelRect& r) { return {widthOf(r), heightOf(r)}; }
constexpr bool isInside(const PelRect& r, PelPoint p)
{
    return p.x >= r.left && p.x < r.right && p.y >= r.bottom && p.y < r.top;
}

constexpr PelRect moved(const PelRect& r, PelPoint by)
{
    return {r.left + by.x, r.bottom + by.y, r.right + by.x, r.top + by.y};
}
// Smaller on all sides.
constexpr PelRect inset(const PelRect& r, int32_t by)
{
    return {r.left + by, r.bottom + by, r.right - by, r.top - by};
}
// Where the letters of rows of text may lie: those of some scripts are higher than a row, and reach
// into the ones beside it.
constexpr PelRect withReach(const PelRect& rows, int32_t rowHeight)
{
    const int32_t reach = rowHeight / 3;
    return {rows.left, rows.bottom - reach, rows.right, rows.top + reach};
}
// What both have in common; maybe empty.
constexpr PelRect intersect(const PelRect& a, const PelRect& b)
{
    return {a.left > b.left ? a.left : b.left, a.bottom > b.bottom ? a.bottom : b.bottom,
            a.right < b.right ? a.right : b.right, a.top < b.top ? a.top : b.top};
}
constexpr bool touches(const PelRect& a, const PelRect& b)
{
    return a.left < b.right && b.left < a.right && a.bottom < b.top && b.bottom < a.top;
}
// The smallest rectangle around both; an empty one counts for nothing.
constexpr PelRect around(const PelRect& a, const PelRect& b)
{
    if (isEmpty(a))
        return b;
    if (isEmpty(b))
        return a;
    return {a.left < b.left ? a.left : b.left, a.bottom < b.bottom ? a.bottom : b.bottom,
            a.right > b.right ? a.right : b.right, a.top > b.top ? a.top : b.top};
}

// Numbers from programs come within bounds, so that sums and differences never overflow.
constexpr int32_t bounded(int64_t value)
{
    constexpr int64_t farthest = 1 << 29;
    return static_cast<int32_t>(value < -farthest  ? -farthest
                                : value > farthest ? farthest
                                                   : value);
}
constexpr PelPoint bounded(PelPoint p) { return {bounded(p.x), bounded(p.y)}; }
constexpr PelRect bounded(const PelRect& r)
{
    return {bounded(r.left), bounded(r.bottom), bounded(r.right), bounded(r.top)};
}
