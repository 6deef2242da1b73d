/*
 * Checks regions against the shapes they are made from, against each other, and as clipping areas
 * and update areas of windows. Most results are read as pictures: a region is painted on a Sheet
 * and compared with the filled shape or with a drawn pattern. The operators change their left side
 * and return it, so they can be chained and drawn in one expression.
 */
#include "iexcept.hpp"
#include "igregion.hpp"
#include "sheet.h"
#include "window/testwindow.h"

static const IRectangle around(3, 2, 25, 16);

// An L with an inward corner at (9, 8), so a region that took only the outer bounds would not
// match.
static IPointArray corner()
{
    IPointArray points;
    points.add({4, 4}).add({24, 4}).add({24, 8}).add({9, 8}).add({9, 18}).add({4, 18});
    return points;
}

// The region made of a shape, and the shape itself, filled.
template <class Shape>
static void checkArea(const char* name, const Shape& shape, bool isMirrored = false)
{
    check::Case label(name);
    Sheet drawn(30, 20), painted(30, 20);
    // With 20 rows the height to count from is 19, so row 2 becomes row 17.
    if (isMirrored) {
        drawn.setRecoordHeight(19);
        painted.setRecoordHeight(19);
    }
    IGRegion region;
    drawn.setDrawOperation(Bundle::fill).draw(shape);
    painted.draw(region += shape);
    // Two empty sheets would be equal as well, so the shape must first be seen.
    CHECK(drawn.picture().find('#') != std::string::npos);
    CHECK_EQUAL(painted.picture(), drawn.picture());
}

TEST("the region of a shape covers what the shape does")
{
    TestWindow window;
    IGRectangle rounded(around);
    rounded.setRounding({8, 6});
    IGPie moved(around, 0, 90);
    // Moved by its transform and not by its rectangle, so the region has to apply the transform.
    moved.translateBy({3, -2});
    checkArea("rectangle", IGRectangle(around));
    checkArea("rounded rectangle", rounded);
    checkArea("ellipse", IGEllipse(around));
    checkArea("polygon", IGPolygon(corner()));
    checkArea("chord", IGChord(around, 20, 130));
    checkArea("pie", IGPie(around, 200, 100));
    checkArea("moved pie", moved);

    // From here to the end of the test; the shapes above are checked counting upwards.
    const CountingDownwards downwards;
    checkArea("mirrored ellipse", IGEllipse(around), true);
    checkArea("mirrored polygon", IGPolygon(corner()), true);
}

TEST("regions are joined, cut, moved and copied")
{
    TestWindow window;
    // They share columns 3 and 4 of row 2, the only pels on which the four operators disagree
    // about a common part.
    const IGRectangle first(IRectangle(1, 1, 4, 2)), second(IRectangle(3, 2, 6, 3));
    const struct
    {
        IGRegion& (*combine)(IGRegion&, const IGRegion&);
        const char* picture;
    } cases[] = {
        {[](IGRegion& a, const IGRegion& b) -> IGRegion& { return a += b; },
         "\n........\n...####.\n.######.\n.####...\n........"},
        {[](IGRegion& a, const IGRegion& b) -> IGRegion& { return a &= b; },
         "\n........\n........\n...##...\n........\n........"},
        {[](IGRegion& a, const IGRegion& b) -> IGRegion& { return a -= b; },
         "\n........\n........\n.##.....\n.####...\n........"},
        {[](IGRegion& a, const IGRegion& b) -> IGRegion& { return a ^= b; },
         "\n........\n...####.\n.##..##.\n.####...\n........"},
    };
    // The right side of every case, so no operator may change it.
    IGRegion other;
    other += second;
    for (const auto& [combine, picture] : cases) {
        Sheet sheet(8, 5);
        IGRegion region;
        sheet.draw(combine(region += first, other));
        CHECK_EQUAL(sheet.picture(), picture);
    }

    IGRegion copy(other);
    // None of these transforms shows in the picture. Only moveBy does: columns 3 to 6 and rows 2
    // to 3 become 0 to 3 and 0 to 1. Taking away an empty region changes nothing.
    copy.translateBy({1, 1}).rotateBy(90).scaleBy(2, 2);
    copy.setTransformMatrix(ITransformMatrix().translateBy({5, 5}));
    copy.moveBy({-3, -2}) -= IGRegion();
    Sheet sheet(8, 5);
    sheet.setPenColor(red).draw(copy);
    CHECK_EQUAL(sheet.picture(), "\n........\n........\n........\nrrrr....\nrrrr....");
    sheet.wipe();
    copy = other;
    // A region combined with itself by ^= is empty, although the right side changes along with the
    // left.
    sheet.draw(copy ^= copy).draw(other.clear());
    CHECK(sheet.picture().find('r') == std::string::npos);
}

TEST("a region clips, comes from a window, and is hit where it is")
{
    TestWindow window;
    Sheet sheet(8, 5);
    // Right and top are excluded here, so 2,1,5,3 covers columns 2 to 4 and rows 1 to 2, and
    // 2,1,2,9 further down covers nothing.
    IGRegion area(sheet, IRectangle(2, 1, 5, 3));
    CHECK(area.containsPoint(sheet, {2, 1}) && !area.containsPoint(sheet, {5, 1}));
    CHECK_EQUAL(area.boundingRect(sheet).asString(), "IRectangle(2,1,4,2)");
    sheet.setClipRegion(area).draw(IGRectangle(IRectangle(0, 0, 7, 4)));
    sheet.clearClipRegion();
    CHECK_EQUAL(sheet.picture(), "\n........\n........\n..###...\n..###...\n........");
    CHECK(IGRegion(sheet, IRectangle(2, 1, 2, 9)).boundingRect(sheet) == IRectangle());
    IGRegion far;
    // Too large for 16 bits, so a narrowed coordinate would show. Made from a shape, the region
    // keeps 200010 and 100005 as its last column and row.
    far += IGRectangle(IRectangle(200000, 100000, 200010, 100005));
    CHECK(far.boundingRect(sheet) == IRectangle(200000, 100000, 200010, 100005));

    // A region made from a window is the part that waits to be painted: first all of it, then
    // nothing once it is validated.
    WinInvalidateRect(window.handle(), nullptr, false);
    CHECK_EQUAL(IGRegion(window.handle()).boundingRect(sheet).asString(), "IRectangle(0,0,99,99)");
    WinValidateRect(window.handle(), nullptr, false);
    CHECK(IGRegion(window.handle()).boundingRect(sheet) == IRectangle());
    CHECK_THROWS(IInvalidRequest, IGRegion(IWindowHandle(12345)));
}
