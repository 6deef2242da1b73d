/*
 * Checks the arithmetic of pairs while compiling, and rectangles and point arrays at run time.
 * Rectangles are compared through their text, so a failure shows the coordinates.
 */
#include "check.h"
#include "iptarray.hpp"
#include "irect.hpp"
#include "istring.hpp"

// One pair is less than another only if both coordinates are, so (3,6) and (5,5) are neither less
// nor greater.
static_assert(IPair(3, 4) < IPair(5, 5) && !(IPair(3, 6) < IPair(5, 5)) &&
              !(IPair(3, 6) > IPair(5, 5)));
// Halves are cut towards zero, and the remainder keeps the sign: -7 gives -3 and -1.
static_assert(IPair(7, -7) / IPair(2, 2) == IPair(3, -3) && IPair(7, -7) % 2 == IPair(1, -1));
static_assert(IPair(7, -7) * 0.5 == IPair(3, -3) && -IPair(1, 2) == IPair(-1, -2));
static_assert((IPoint(1, 2) + 3).x() == 4);
// Values out of range stop at the nearest limit instead of wrapping. The product 2e21 would
// overflow even 64 bits, so it must be limited before it becomes an integer.
static_assert(IPair(5'000'000'000, -3'000'000'000) == IPair(INT32_MAX, INT32_MIN) &&
              IPair(2'000'000'000, -2) * 1e12 == IPair(INT32_MAX, INT32_MIN));

TEST("rectangles order their corners and vanish rather than turn inside out")
{
    const IRectangle ten(10, 10, 0, 0), far(20, 20, 30, 30);
    struct
    {
        const char* what;
        IRectangle is, shouldBe;
    } cases[] = {
        {"corners are ordered", ten, {0, 0, 10, 10}},
        {"nothing in common", ten & far, {}},
        {"common part", ten & IRectangle(5, -5, 15, 5), {5, 0, 10, 5}},
        {"around both", ten | far, {0, 0, 30, 30}},
        {"shrunk to a point", ten.expandedBy(-5), {5, 5, 5, 5}},
        {"shrunk too far", ten.shrunkBy(6), {}},
        {"moved", far.movedTo({1, 2}), {1, 2, 11, 12}},
        {"centred", ten.centeredAt({0, 0}), {-5, -5, 5, 5}},
        {"scaled", far.scaledBy(0.5), {10, 10, 15, 15}},
        {"size scaled in place", far.scaledSizeBy(IPair(2, 3)), {20, 20, 40, 50}},
    };
    for (auto& row : cases) {
        check::Case label(row.what);
        CHECK_EQUAL(row.is.asString(), row.shouldBe.asString());
    }
}

TEST("places go to the drawing calls' records and back")
{
    CHECK_EQUAL(IPoint(3, 4).asPOINTL().y, 4);
    CHECK_EQUAL(ISize(IPoint(3, 4)).asSIZEL().cx, 3);
    CHECK(IRectangle(IRectangle(1, 2, 3, 4).asRECTL()) == IRectangle(1, 2, 3, 4));
}

TEST("a rectangle's corner lies outside it")
{
    const IRectangle ten(0, 0, 10, 10);
    CHECK(ten.contains(IPoint(0, 0)) && !ten.contains(IPoint(10, 10)) &&
          !ten.contains(IPoint(0, 10)));
    // The upper corner is no point of the rectangle, yet a rectangle contains itself, and those
    // that merely share an edge don't intersect.
    CHECK(ten.contains(ten) && !ten.contains(IRectangle(0, 0, 11, 10)));
    CHECK(!ten.intersects(IRectangle(10, 0, 20, 10)) && ten.intersects(IRectangle(9, 9, 20, 20)));
    CHECK_EQUAL(IRectangle(0, 0, 3, 3).center().asString(), "(1,1)");
    // The height of 11 puts the rectangle from -14 to -3. Halving that sum would give -8, so the
    // centre has to be the lower corner plus half the size, -14 + 5 = -9.
    CHECK_EQUAL(IRectangle(1, 2, 13, 13).centerAt({-7, -9}).center().asString(), "(-7,-9)");
    CHECK_EQUAL(IRectangle(0, 0, 3, 3).topCenter().asString(), "(1,3)");
}

TEST("point arrays keep their points in order")
{
    const IPoint a(1, 1), b(2, 2), c(3, 3);
    IPointArray points;
    points.add(a).add(b).insert(0, c);
    CHECK(points == IPointArray(3, std::initializer_list<IPoint>{c, a, b}.begin()));
    // Removing changes the array itself, which is left with c and b, while reversed() answers a
    // new one.
    CHECK(points.remove(1).reversed() ==
          IPointArray(2, std::initializer_list<IPoint>{b, c}.begin()));
    // The third point is new and must be (0,0).
    CHECK(points.resize(3)[2] == IPoint());
}
