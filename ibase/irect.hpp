// A rectangle between its lower left origin and its upper right corner. The corner lies outside.
//
//   const IRectangle area({10, 10}, ISize(100, 50));
//   const IRectangle inside = area.shrunkBy(5);
//   const bool isHit = inside.contains(IPoint(20, 20));
#pragma once
#include "ipair.hpp"

// Two points or a size are sorted when a rectangle is made, so that left is at most right and
// bottom at most top. Later changes store what they compute without sorting.
class IRectangle : public IBase
{
public:
    constexpr IRectangle() = default;
    // Any two opposite corners.
    constexpr IRectangle(const IPoint& one, const IPoint& other)
    {
        // (30, 5) and (10, 20) become the origin (10, 5) and the corner (30, 20).
        place(one.minimum(other), one.maximum(other));
    }
    constexpr IRectangle(long x1, long y1, long x2, long y2)
        : IRectangle(IPoint(x1, y1), IPoint(x2, y2))
    {}
    // A negative size reaches to the left or down: (10, 10) with a size of (-4, 5) covers (6, 10,
    // 10, 15).
    constexpr IRectangle(const IPoint& point, const ISize& size) : IRectangle(point, point + size)
    {}
    // Explicit, so that no pair turns into a rectangle unasked.
    constexpr explicit IRectangle(const IPair& size) : IRectangle(IPoint(), IPoint(size)) {}
    constexpr IRectangle(long width, long height) : IRectangle(IPair(width, height)) {}
    IRectangle(const PelRect& rectangle);

    constexpr long left() const { return x1; }
    constexpr long bottom() const { return y1; }
    constexpr long right() const { return x2; }
    constexpr long top() const { return y2; }
    // The right edge lies outside, so this counts columns: from 10 to 12 are two, 10 and 11.
    constexpr long width() const { return right() - left(); }
    constexpr long height() const { return top() - bottom(); }
    constexpr long area() const { return width() * height(); }
    // ISize clamps: from -2000000000 to 2000000000 it tells 2147483647, while width() gives
    // 4000000000.
    constexpr ISize size() const { return {width(), height()}; }

    constexpr IPoint bottomLeft() const { return {left(), bottom()}; }
    constexpr IPoint bottomCenter() const { return {middleX(), bottom()}; }
    constexpr IPoint bottomRight() const { return {right(), bottom()}; }
    constexpr IPoint leftCenter() const { return {left(), middleY()}; }
    constexpr IPoint center() const { return {middleX(), middleY()}; }
    constexpr IPoint rightCenter() const { return {right(), middleY()}; }
    constexpr IPoint topLeft() const { return {left(), top()}; }
    constexpr IPoint topCenter() const { return {middleX(), top()}; }
    constexpr IPoint topRight() const { return {right(), top()}; }

    constexpr bool operator==(const IRectangle& other) const
    {
        return bottomLeft() == other.bottomLeft() && topRight() == other.topRight();
    }
    constexpr bool contains(const IPoint& point) const
    {
        // The origin is inside, the corner isn't: (0, 0, 10, 10) contains (0, 0) and (9, 9) but
        // not (10, 5). With no width or no height there is no point inside.
        return bottomLeft() <= point && point < topRight();
    }
    constexpr bool contains(const IRectangle& other) const
    {
        // Edges may coincide, so a rectangle contains itself.
        return bottomLeft() <= other.bottomLeft() && other.topRight() <= topRight();
    }
    constexpr bool intersects(const IRectangle& other) const
    {
        // Strict, so neighbours that share an edge don't meet: (0, 0, 10, 10) and (10, 0, 20, 10)
        // give false.
        return bottomLeft() < other.topRight() && other.bottomLeft() < topRight();
    }
    // The common part; all zero when there is none.
    IRectangle& operator&=(const IRectangle& other);
    // The smallest rectangle around both.
    IRectangle& operator|=(const IRectangle& other);
    // Changes a copy and returns it; so do the const forms from movedBy() on.
    IRectangle operator&(const IRectangle& other) const { return IRectangle(*this) &= other; }
    IRectangle operator|(const IRectangle& other) const { return IRectangle(*this) |= other; }

    IRectangle& moveBy(const IPair& distance);
    // The distance from the old origin to the new one moves both corners, which keeps the size
    // while no coordinate is clamped.
    IRectangle& moveTo(const IPoint& origin) { return moveBy(origin - bottomLeft()); }
    IRectangle& centerAt(const IPoint& point)
    {
        // Centering (0, 0, 3, 3) at (-5, -5) first moves it by -6 to (-6, -6, -3, -3), whose
        // center is (-4, -4); the second move, by -1, gets it to (-5, -5).
        moveBy(point - center());
        return moveBy(point - center()); // beyond 0 the center is rounded the other way
    }
    IRectangle& sizeTo(const ISize& size);
    // Each edge moves out by the amount; a rectangle that vanishes is all zero.
    IRectangle& expandBy(const IPair& amount);
    IRectangle& shrinkBy(const IPair& amount) { return expandBy(-amount); }
    // Coordinates are multiplied; the forms with "size" keep the origin in place.
    IRectangle& scaleBy(double xFactor, double yFactor);
    // A single whole number comes here rather than to the IPair form, as double is the preferred
    // conversion.
    IRectangle& scaleBy(double factor) { return scaleBy(factor, factor); }
    IRectangle& scaleBy(const IPair& factors);
    IRectangle& scaleSizeBy(double xFactor, double yFactor);
    IRectangle& scaleSizeBy(double factor) { return scaleSizeBy(factor, factor); }
    IRectangle& scaleSizeBy(const IPair& factors);

    IRectangle movedBy(const IPair& distance) const { return IRectangle(*this).moveBy(distance); }
    IRectangle movedTo(const IPoint& point) const { return IRectangle(*this).moveTo(point); }
    IRectangle centeredAt(const IPoint& point) const { return IRectangle(*this).centerAt(point); }
    IRectangle sizedTo(const ISize& size) const { return IRectangle(*this).sizeTo(size); }
    IRectangle expandedBy(const IPair& amount) const { return IRectangle(*this).expandBy(amount); }
    IRectangle shrunkBy(const IPair& amount) const { return IRectangle(*this).shrinkBy(amount); }
    IRectangle scaledBy(double xFactor, double yFactor) const
    {
        return IRectangle(*this).scaleBy(xFactor, yFactor);
    }
    IRectangle scaledBy(double factor) const { return IRectangle(*this).scaleBy(factor); }
    IRectangle scaledBy(const IPair& factors) const { return IRectangle(*this).scaleBy(factors); }
    IRectangle scaledSizeBy(double xFactor, double yFactor) const
    {
        return IRectangle(*this).scaleSizeBy(xFactor, yFactor);
    }
    IRectangle scaledSizeBy(double factor) const { return IRectangle(*this).scaleSizeBy(factor); }
    IRectangle scaledSizeBy(const IPair& factors) const
    {
        return IRectangle(*this).scaleSizeBy(factors);
    }

    PelRect asRECTL() const;
    IString asString() const;
    IString asDebugInfo() const;

private:
    // The sum is a long and can't overflow. The division cuts toward zero: 1 and 4 give 2, -4 and
    // -1 give -2.
    constexpr long middleX() const { return (left() + right()) / 2; }
    constexpr long middleY() const { return (bottom() + top()) / 2; }
    // Takes the corners as they are, even inverted. The casts lose nothing, as an IPoint holds
    // 32-bit coordinates.
    constexpr IRectangle& place(const IPoint& origin, const IPoint& corner)
    {
        x1 = static_cast<std::int32_t>(origin.x());
        y1 = static_cast<std::int32_t>(origin.y());
        x2 = static_cast<std::int32_t>(corner.x());
        y2 = static_cast<std::int32_t>(corner.y());
        return *this;
    }
    IRectangle& emptyIfInverted();

    // Arrays of rectangles lie in memory as the drawing calls take them. Points would not: no two
    // objects with the same base may share an address.
    std::int32_t x1 = 0, y1 = 0, x2 = 0, y2 = 0;
};
