// Pairs of coordinates: points, sizes and ranges. Plain values; an array of points lies in memory
// as the drawing calls take it.
//
//   const IPoint corner = IPoint(10, 20) + ISize(100, 50); // 110, 70
//   const bool isIn = IRange(1, 6).includes(4);
#pragma once
#include "istring.hpp"
#include "platform/graphics/pelrecords.h"

// Stores its coordinates in 32 bits but computes with long, which is wider. Results that are
// stored pass through the constructor or a setter, which clamp them, so 2147483647 + 1 stays
// 2147483647 instead of wrapping.
class IPair : public IBase
{
public:
    // Coordinates have 32 bits: what is too large for them becomes the largest.
    template <class Number>
    static constexpr std::int32_t nearest(Number value)
    {
        // The tests come before the cast, which needs a value in range. 3000000000 becomes
        // 2147483647 and -2.7 becomes -2; a NaN fails both tests and becomes the smallest number.
        return value > INT32_MAX    ? INT32_MAX
               : value >= INT32_MIN ? static_cast<std::int32_t>(value)
                                    : INT32_MIN;
    }

    constexpr IPair() = default;
    // Implicit, so that an amount of 5 means (5, 5) wherever a pair is asked for.
    constexpr IPair(long both) : IPair(both, both) {}
    constexpr IPair(long first, long second) : first(nearest(first)), second(nearest(second)) {}

    constexpr long coord1() const { return first; }
    constexpr long coord2() const { return second; }
    constexpr IPair& setCoord1(long value) { return first = nearest(value), *this; }
    constexpr IPair& setCoord2(long value) { return second = nearest(value), *this; }

    constexpr bool operator==(const IPair& other) const
    {
        return first == other.first && second == other.second;
    }
    // Both coordinates must compare so: this is no total order.
    constexpr bool operator<(const IPair& other) const
    {
        // (1, 5) and (2, 3) are neither smaller, larger nor equal, so std::sort or std::map must
        // not order pairs by this; keyOrder() is for that.
        return first < other.first && second < other.second;
    }
    // More than < or ==: (1, 2) <= (1, 3) holds although neither of those does.
    constexpr bool operator<=(const IPair& other) const
    {
        return first <= other.first && second <= other.second;
    }
    constexpr bool operator>(const IPair& other) const { return other < *this; }
    constexpr bool operator>=(const IPair& other) const { return other <= *this; }
    // How collections sort them as keys: by the first coordinate, then by the second.
    constexpr std::strong_ordering keyOrder(const IPair& other) const
    {
        // (1, 9) comes before (2, 0), and (1, 2) before (1, 9). The order is equal exactly when ==
        // holds.
        return first != other.first ? first <=> other.first : second <=> other.second;
    }

    constexpr IPair& operator+=(const IPair& by)
    {
        return *this = {coord1() + by.coord1(), coord2() + by.coord2()};
    }
    constexpr IPair& operator-=(const IPair& by)
    {
        return *this = {coord1() - by.coord1(), coord2() - by.coord2()};
    }
    // The long products are clamped on the way back: 100000 * 100000 is stored as 2147483647.
    constexpr IPair& operator*=(const IPair& by)
    {
        return *this = {coord1() * by.coord1(), coord2() * by.coord2()};
    }
    // No coordinate of the divisor may be 0. Quotients are cut toward zero, so -7 / 2 is -3.
    constexpr IPair& operator/=(const IPair& by)
    {
        return *this = {coord1() / by.coord1(), coord2() / by.coord2()};
    }
    // Takes the sign of the left side, -7 % 4 is -3, and needs a right side without 0.
    constexpr IPair& operator%=(const IPair& by)
    {
        return *this = {coord1() % by.coord1(), coord2() % by.coord2()};
    }
    // The explicit IPair picks the overload above; a plain number would call this one again
    // without end.
    constexpr IPair& operator%=(long by) { return *this %= IPair(by); }
    // Truncated toward zero.
    constexpr IPair& operator*=(double by)
    {
        return *this = {nearest(first * by), nearest(second * by)};
    }
    constexpr IPair& operator/=(double by)
    {
        return *this = {nearest(first / by), nearest(second / by)};
    }

    // The smaller or larger value of each coordinate.
    constexpr IPair minimum(const IPair& other) const
    {
        // The result can be neither of the two: (1, 8) and (5, 3) give (1, 3).
        return {first < other.first ? first : other.first,
                second < other.second ? second : other.second};
    }
    constexpr IPair maximum(const IPair& other) const
    {
        return {first > other.first ? first : other.first,
                second > other.second ? second : other.second};
    }
    constexpr long dotProduct(const IPair& other) const
    {
        return coord1() * other.coord1() + coord2() * other.coord2();
    }
    double distanceFrom(const IPair& other) const;
    constexpr IPair& transpose() { return *this = IPair(second, first); }

    IString asString() const;
    IString asDebugInfo() const;

private:
    std::int32_t first = 0, second = 0;
};

// Arithmetic keeps the kind of the left side: a point plus a pair is a point.
template <std::derived_from<IPair> Pair>
constexpr Pair operator+(Pair left, const IPair& right)
{
    left += right;
    return left;
}
// A plain number works as well: IPoint(10, 20) - 5 is the IPoint (5, 15).
template <std::derived_from<IPair> Pair>
constexpr Pair operator-(Pair left, const IPair& right)
{
    left -= right;
    return left;
}
template <std::derived_from<IPair> Pair>
constexpr Pair operator*(Pair left, const IPair& right)
{
    left *= right;
    return left;
}
template <std::derived_from<IPair> Pair>
constexpr Pair operator/(Pair left, const IPair& right)
{
    left /= right;
    return left;
}
template <std::derived_from<IPair> Pair>
constexpr Pair operator%(Pair left, const IPair& right)
{
    left %= right;
    return left;
}
// Named as a result, it keeps these away from products of plain numbers with any compiler.
template <std::derived_from<IPair> Pair>
using PairOnly = Pair;
template <class Pair>
constexpr PairOnly<Pair> operator*(Pair left, double right)
{
    left *= right;
    return left;
}
// A whole number on the right comes here too, since its conversion to double is preferred to one
// to IPair: IPoint(7, 5) / 2 is (3, 2).
template <class Pair>
constexpr PairOnly<Pair> operator/(Pair left, double right)
{
    left /= right;
    return left;
}
template <std::derived_from<IPair> Pair>
constexpr Pair operator-(const Pair& pair)
{
    // Negating the smallest coordinate gives 2147483648 as a long, which the constructor clamps to
    // 2147483647.
    return Pair(-pair.coord1(), -pair.coord2());
}
template <std::derived_from<IPair> Pair>
constexpr Pair transpose(Pair pair)
{
    pair.transpose();
    return pair;
}

template <std::derived_from<IPair> Pair>
struct std::hash<Pair>
{
    std::size_t operator()(const IPair& pair) const noexcept
    {
        // The casts drop the upper sign bits of the long: -1 becomes 4294967295, so a negative
        // second coordinate touches the low half only. Just the first is multiplied before the two
        // meet, so (1, 2) and (2, 1) mix differently.
        const auto first = static_cast<std::uint32_t>(pair.coord1());
        const auto second = static_cast<std::uint32_t>(pair.coord2());
        return (first * 0x9E3779B97F4A7C15u ^ second) * 0xD6E8FEB86659FD93u >> 32;
    }
};

class IPoint : public IPair
{
public:
    constexpr IPoint() = default;
    constexpr IPoint(long x, long y) : IPair(x, y) {}
    // Lets the plain pairs that minimum() and maximum() return pass as points.
    constexpr IPoint(const IPair& pair) : IPair(pair) {}
    IPoint(const PelPoint& point);

    constexpr long x() const { return coord1(); }
    constexpr long y() const { return coord2(); }
    constexpr IPoint& setX(long value) { return setCoord1(value), *this; }
    constexpr IPoint& setY(long value) { return setCoord2(value), *this; }
    PelPoint asPOINTL() const;
};

class ISize : public IPair
{
public:
    constexpr ISize() = default;
    constexpr ISize(long width, long height) : IPair(width, height) {}
    constexpr ISize(const IPair& pair) : IPair(pair) {}
    ISize(const PelSize& size);

    constexpr long width() const { return coord1(); }
    constexpr long height() const { return coord2(); }
    constexpr ISize& setWidth(long value) { return setCoord1(value), *this; }
    constexpr ISize& setHeight(long value) { return setCoord2(value), *this; }
    PelSize asSIZEL() const;
};

// Both bounds belong to the range. They aren't sorted, so a range from 6 to 1 includes nothing.
class IRange : public IPair
{
public:
    constexpr IRange() = default;
    constexpr IRange(long lowerBound, long upperBound) : IPair(lowerBound, upperBound) {}
    constexpr IRange(const IPair& pair) : IPair(pair) {}

    constexpr long lowerBound() const { return coord1(); }
    constexpr long upperBound() const { return coord2(); }
    constexpr IRange& setLowerBound(long value) { return setCoord1(value), *this; }
    constexpr IRange& setUpperBound(long value) { return setCoord2(value), *this; }
    constexpr bool includes(long value) const
    {
        return lowerBound() <= value && value <= upperBound();
    }
};
