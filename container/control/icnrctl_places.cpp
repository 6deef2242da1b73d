// Where things are in a container.
#include "icnrcol.hpp"
#include "icnrctl.hpp"
#include "icoordsy.hpp"
#include "iexcept.hpp"
#include "ifont.hpp"
#include "objectrecords.h"
#include <algorithm>

// Works out where the container's window, workspace, objects and columns lie, and which column a
// point falls in. Rectangles are asked for by message in the window system's coordinates, and this
// function turns them into the application's, using the container's current size. The places of
// columns are not asked for but computed in columnPlaces() from column widths and the font. Both
// the rectangle of a single cell and the search by point build on that computation, so they agree
// with each other.
static IRectangle fromNative(const ICnrCtl& container, const PelRect& rectangle)
{
    return ICoordinateOrigin::toApplication(IRectangle(rectangle), container.size());
}

static void requireState(bool holds, const char* condition, const char* function,
                         unsigned long line)
{
    if (!holds)
        IException::assertState(condition, IExceptionLocation::in("icnrctl2", function, line));
}
static void requireParameter(bool holds, const char* condition, const char* function,
                             unsigned long line)
{
    if (!holds)
        IException::assertParameter(condition, IExceptionLocation::in("icnrctl2", function, line));
}

// ---- Window and workspace

IRectangle ICnrCtl::viewport(unsigned long which, Boolean rightOfSplit) const
{
    PelRect place{};
    if (!sendEvent(CM_QUERYVIEWPORTRECT, &place, countAndFlags(which, rightOfSplit)))
        IException::throwGUIError(
            "CM_QUERYVIEWPORT",
            IExceptionLocation::in("icnrctl2",
                                   "ICnrCtl::viewport(unsigned long,IBase::Boolean) const", 110));
    return fromNative(*this, place);
}
IRectangle ICnrCtl::windowRectangle(Boolean rightOfSplit) const
{
    return viewport(VIEWPORT_WINDOW, rightOfSplit);
}
IRectangle ICnrCtl::workspaceRectangle(Boolean rightOfSplit) const
{
    return viewport(VIEWPORT_WORKSPACE, rightOfSplit);
}

IRectangle ICnrCtl::windowToWorkspace(const IRectangle& rectangle, Boolean rightOfSplit) const
{
    // Shifts by the distance between the two lower left corners: with the window's at (10,20) and
    // the workspace's at (110,220), a rectangle at (10,20) moves to (110,220).
    return rectangle.movedBy(workspaceRectangle(rightOfSplit).bottomLeft() -
                             windowRectangle(rightOfSplit).bottomLeft());
}

// ---- Objects

IRectangle ICnrCtl::rectangleOf(const ICnrObj* object, unsigned long parts, bool rightOfSplit) const
{
    // The record is read without a test for null, so callers must have checked the object. If the
    // message fails, they get an empty rectangle rather than an exception, and can test its
    // height.
    const RecordRectQuery query{sizeof query, object->recordCore(), rightOfSplit,
                                static_cast<std::uint32_t>(parts)};
    PelRect place{};
    return sendEvent(CM_QUERYRECORDRECT, &place, &query) ? fromNative(*this, place) : IRectangle();
}

static constexpr char holdsObject[] = "object!=0 && containsObject(object)";

IRectangle ICnrCtl::iconRectangle(const ICnrObj* object, Boolean withText) const
{
    requireState(object && containsObject(object), holdsObject,
                 "ICnrCtl::iconRectangle(const ICnrObj*,IBase::Boolean) const", 439);
    // In text view the icon's bit is left out, so that at most the text is asked for.
    const std::uint32_t icon = bitsIf(!isTextView(), PART_ICON);
    return rectangleOf(object, icon | bitsIf(withText, PART_TEXT), false);
}

IRectangle ICnrCtl::textRectangle(const ICnrObj* object) const
{
    requireState(object && containsObject(object), holdsObject,
                 "ICnrCtl::textRectangle(const ICnrObj*) const", 486);
    return rectangleOf(object, PART_TEXT, false);
}

IRectangle ICnrCtl::detailsObjectRectangle(const ICnrObj* object, Boolean rightOfSplit) const
{
    requireState(object && containsObject(object), holdsObject,
                 "ICnrCtl::detailsObjectRectangle(const ICnrObj*,IBase::Boolean) const", 524);
    return rectangleOf(object, 0, rightOfSplit);
}

// Writes the position into the object's own record. An object that is not in this container may be
// given a place too: then just the record changes and no message is sent. One that is here must
// have no parent.
ICnrCtl& ICnrCtl::moveIconTo(ICnrObj* object, const IPoint& position)
{
    static constexpr char function[] = "ICnrCtl::moveIconTo(ICnrObj*,const IPoint&)";
    requireParameter(object, "object!=0", function, 388);
    const bool isHere = containsObject(object);
    requireState(!isHere || !parentObject(object), "parentObject(object)==0", function, 394);
    // The record holds the window system's coordinates, hence the way back from the application's.
    const IPoint native = ICoordinateOrigin::toNative(position, size());
    object->recordCore()->position = {static_cast<std::int32_t>(native.x()),
                                      static_cast<std::int32_t>(native.y())};
    if (isHere &&
        !sendEvent(CM_INVALIDATERECORD, IRecordArray(*object), countAndFlags(1, CHANGE_REDRAW)))
        IException::throwGUIError("CM_INVALIDATERECORD",
                                  IExceptionLocation::in("icnrctl2", function, 420));
    return *this;
}

// ---- Columns, as the window system lays them out

struct ICnrCtl::ColumnPlace
{
    IContainerColumn* column;
    long left, right; // in the container
};

// Lays the visible columns of one side end to end, each beginning where the one before it ends.
// The result is in display order, which the search in columnUnderPoint() relies on.
std::vector<ICnrCtl::ColumnPlace> ICnrCtl::columnPlaces(bool rightOfSplit) const
{
    const long character = font().avgCharWidth();
    // A character 7 wide gives 10 before and 11 behind; subtracting instead of halving twice keeps
    // the sum at exactly 21.
    const long before = 3 * character / 2, behind = 3 * character - before;
    // With the window's left edge at 0 and the workspace's at 100, the columns begin at -100,
    // partly scrolled out of sight.
    const long start =
        windowRectangle(rightOfSplit).left() - workspaceRectangle(rightOfSplit).left();

    std::vector<ColumnPlace> places;
    // Null if there is no split. No column equals it then, so all count as left and the right side
    // stays empty.
    const IContainerColumn* const lastLeft = detailsViewSplitColumn();
    bool isRight = false;
    ColumnCursor columns(*this);
    while (IContainerColumn* column = columns.next()) {
        if (column->isVisible() && isRight == rightOfSplit) {
            const long left = places.empty() ? start : places.back().right;
            // With that character of 7, a first column 50 wide starting at 0 gets 18 more and ends
            // at 68; a second one 40 wide gets 21 and ends at 129.
            const long room = places.empty() ? behind + character : 3 * character;
            places.push_back(
                {column, left, left + static_cast<long>(column->displayWidth()) + room});
        }
        // Comes after the test above, so the split column itself still belongs to the left. Hidden
        // columns pass here too, so a hidden split column divides the sides all the same.
        isRight |= column == lastLeft;
    }
    // The last column has less room behind it: 7 - 11 takes 4 away, and the 129 from above becomes
    // 125.
    if (!places.empty())
        places.back().right += character - behind;
    return places;
}

// Takes top and bottom from the object's row and left and right from the column. A column that
// columnPlaces() leaves out, such as a hidden one, gives a rectangle without width but with the
// height of the row.
IRectangle ICnrCtl::detailsObjectRectangle(const ICnrObj* object,
                                           const IContainerColumn* column) const
{
    static constexpr char function[] =
        "ICnrCtl::detailsObjectRectangle(const ICnrObj*,const IContainerColumn*) const";
    requireParameter(column && object, "column!=0 && object!=0", function, 566);
    requireState(containsObject(object), "containsObject(object) && column->pfieldinfoCl", function,
                 567);
    const IRectangle row = detailsObjectRectangle(object, false);
    const auto places = columnPlaces(isColumnRight(column));
    const auto place = std::ranges::find(places, column, &ColumnPlace::column);
    return place == places.end() ? IRectangle(0, row.bottom(), 0, row.top())
                                 : IRectangle(place->left, row.bottom(), place->right, row.top());
}

// Looks at the horizontal position alone; the height of the point is not checked. Returns null if
// the chosen side has no visible column.
IContainerColumn* ICnrCtl::columnUnderPoint(const IPoint& point) const
{
    static constexpr char function[] = "ICnrCtl::columnUnderPoint(const IPoint&) const";
    requireState(isDetailsView(), "isDetailsView()", function, 802);
    const bool isSplit = detailsViewSplitColumn();
    const IRectangle left = windowRectangle(), right = isSplit ? windowRectangle(true) : left;
    requireParameter(point.x() >= left.left() && point.x() <= right.right(),
                     isSplit ? "((point.x() >= lRectLeftViewportWindow.left()) && (point.x() <= "
                               "lRectRightViewportWindow.right()))"
                             : "(point.x() >= lRectLeftViewportWindow.left()) && (point.x() <= "
                               "lRectLeftViewportWindow.right())",
                     function, isSplit ? 819 : 842);

    // A point exactly on the left edge of the right window still counts as left.
    const auto places = columnPlaces(isSplit && point.x() > right.left());
    // The first column whose right edge is not passed wins: with edges at 68 and 125, a point at
    // 68 is in the first and one at 69 in the second.
    const auto place = std::ranges::find_if(
        places, [&](const ColumnPlace& place) { return place.right >= point.x(); });
    // Beyond the last edge, say at 130, the last column answers.
    return place != places.end() ? place->column : places.empty() ? nullptr : places.back().column;
}
