/*
 * Checks how a split canvas shares its area among its children, and how it and the other canvases
 * lay out anew while they show. TestSplit shows a canvas with bars of known thickness, and its
 * places() asks for a new layout, runs the messages and gives the extent of each child along the
 * direction of the split. The tests set values, sizes or colours, or drag a bar with the pointer,
 * and compare places, since the shares a bar leaves have to survive later changes of size.
 */
#include "check.h"
#include "imcelcv.hpp"
#include "isetcv.hpp"
#include "islider.hpp"
#include "isplitcv.hpp"
#include "istattxt.hpp"
#include "tests/frame/testframe.h"
#include <deque>
#include <memory>

namespace {
// Its children are as high as the canvas when they lie side by side, as wide when they do not.
class TestSplit
{
public:
    // The canvas gets its size here instead of being the client, so the numbers do not depend on
    // the frame.
    TestSplit(unsigned count, const ISize& size,
              const ISplitCanvas::Style& style = ISplitCanvas::defaultStyle())
        : canvas(1, &frame, &frame, IRectangle(size), style)
    {
        // A bar has an edge on both sides of its middle, so it is 1 + 3 + 1 = 5 wide. The expected
        // places below rest on that.
        canvas.setSplitBarThickness(ISplitCanvas::edge, 1);
        canvas.setSplitBarThickness(ISplitCanvas::middle, 3);
        // Ids run downwards: with a count of 2 the first child gets 11 and the second 10. The
        // children lie in the order in which they were made.
        while (count--)
            children.emplace_back(10 + count, &canvas, &canvas);
        frame.show();
        CHECK(testRun());
    }
    // "0-100 105-400"
    std::string places()
    {
        // Asks for the layout even when no setting has changed. Tests also call this for its
        // effect alone, as a child without a value gets one during the layout.
        canvas.setLayoutChanged(IWindow::layoutNeeded).refresh();
        CHECK(testRun());
        std::string text;
        for (const IStaticText& child : children) {
            const IRectangle place = child.rect();
            const bool isVertical =
                canvas.orientation() == ISplitCanvas::Orientation::verticalSplit;
            // With horizontal bars the numbers count from the lower edge, so the first child,
            // which lies on top, has the higher ones.
            text += std::to_string(isVertical ? place.left() : place.bottom()) + "-" +
                    std::to_string(isVertical ? place.right() : place.top()) + " ";
        }
        return text;
    }
    TestFrame frame;
    ISplitCanvas canvas;
    std::deque<IStaticText> children;
};
}

TEST("a canvas that shows follows its settings")
{
    TestFrame frame;
    frame.show();
    ISplitCanvas split(1, &frame, &frame, {0, 0, 205, 100});
    IStaticText left(2, &split, &split), right(3, &split, &split);
    IMultiCellCanvas grid(4, &frame, &frame, {0, 100, 205, 200});
    IStaticText cell(5, &grid, &grid);
    grid.addToCell(&cell, 1, 1);
    CHECK(testRun());
    split.setSplitWindowPercentage(&left, 10).setSplitWindowPercentage(&right, 30);
    grid.setColumnWidth(1, 150);
    CHECK(testRun());
    // Values of 10 and 30 make the right child about three times as wide. The looser limit leaves
    // room for bars of default thickness and for rounding.
    CHECK(right.size().width() > 2 * left.size().width());
    CHECK_EQUAL(cell.size().width(), 150);
}

TEST("canvases that show lay out anew when a child comes, goes or moves to another one")
{
    TestFrame frame;
    ISplitCanvas split(1, &frame, &frame);
    IMultiCellCanvas grid(2, &split, &split);
    ISetCanvas set(3, &split, &split);
    auto first = std::make_unique<IStaticText>(4, &grid, &grid);
    auto second = std::make_unique<IStaticText>(5, &grid, &grid);
    IStaticText third(6, &grid, &grid);
    first->setMinimumSize({100, 20});
    second->setMinimumSize({60, 20});
    grid.addToCell(first.get(), 1, 1).addToCell(second.get(), 2, 1).addToCell(&third, 3, 1);
    frame.setClient(&split).show();
    CHECK(testRun());
    // The columns are as wide as their windows: 100 + 60.
    CHECK_EQUAL(third.position().x(), 160);

    first->setParent(&set).setOwner(&set);
    // The grid still has a cell for this window and must forget it when the window is destroyed.
    second.reset();
    CHECK(testRun());
    // Columns 1 and 2 are empty now and fall back to the width of a default cell, instead of
    // keeping 100 and 60.
    CHECK_EQUAL(third.position().x(), 2 * IMultiCellCanvas::defaultCell().width());
    CHECK(first->size() == first->minimumSize());

    const long width = set.size().width();
    const ISlider inSet(7, &set, &set, {}, 10), inSplit(8, &split, &split, {}, 10);
    CHECK(testRun());
    CHECK(inSet.size() == inSet.minimumSize());
    // The slider is a third child of the split canvas and takes its share from the two others, so
    // the set canvas gets narrower.
    CHECK(inSplit.size().width() > 0 && set.size().width() < width);
}

TEST("children share the area by their values")
{
    TestSplit split(2, {405, 100});
    // The bar takes 5, and the 400 that are left are halved.
    CHECK_EQUAL(split.places(), "0-200 205-405 ");
    split.canvas.setSplitWindowPercentage(&split.children[0], 1);
    split.canvas.setSplitWindowPercentage(&split.children[1], 3);
    // The values are weights and need not add up to 100: 1 and 3 share 400 as 100 and 300.
    CHECK_EQUAL(split.places(), "0-100 105-405 ");
    CHECK_EQUAL(split.canvas.adjustedSplitWindowPercentage(&split.children[1]), 75);
    split.canvas.sizeTo({205, 100});
    CHECK_EQUAL(split.places(), "0-50 55-205 ");
    split.canvas.setOrientation(ISplitCanvas::Orientation::horizontalSplit);
    // Of the height of 100 the bar leaves 95, shared as 24 and 71. The first child lies on top,
    // from 100 down to 76.
    CHECK_EQUAL(split.places(), "76-100 0-71 ");
    for (IStaticText& child : split.children)
        split.canvas.setSplitWindowPercentage(&child, 0);
    // When all values are 0 the children share equally, and the odd pixel of 95 goes to the first:
    // 48 and 47.
    CHECK_EQUAL(split.places(), "52-100 0-47 ");
}

TEST("a child without a value gets the average, and percentages add up")
{
    TestSplit split(3, {300, 100},
                    IWindow::visible | ISplitCanvas::verticalSplit | ISplitCanvas::noSplitBars);
    CHECK_EQUAL(split.places(), "0-100 100-200 200-300 ");
    // A third is 33, and the last child gets what is missing to 100: 100 - 33 - 33 = 34.
    CHECK_EQUAL(split.canvas.adjustedSplitWindowPercentage(&split.children[2]), 34);
    split.canvas.setSplitWindowPercentage(&split.children[0], 20);
    split.canvas.setSplitWindowPercentage(&split.children[1], 40);
    IStaticText late(50, &split.canvas, &split.canvas);
    CHECK_EQUAL(split.canvas.splitWindowPercentage(&late), 0);
    // Called for the layout, which gives the late child its value; until then the value is 0.
    split.places();
    // The fraction is dropped: 70 / 3 = 23.
    CHECK_EQUAL(split.canvas.splitWindowPercentage(&late), 23); // of 20, 40 and 10
}

TEST("what rounding leaves is shared out, too")
{
    TestSplit split(10, {199, 100},
                    IWindow::visible | ISplitCanvas::verticalSplit | ISplitCanvas::noSplitBars);
    for (IStaticText& child : split.children)
        split.canvas.setSplitWindowPercentage(&child, 1);
    // The values now add up to 100, so the plain shares of 199 are 181 for the first child and 1
    // for each of the nine others. That leaves 9 pixels over.
    split.canvas.storeSplitWindowValue(&split.children[0], 91);
    split.places();
    // The first child gets 8 of the 9 pixels left over and the last child 1. The eight between
    // them keep 1 each, and the width of 199 is filled.
    CHECK_EQUAL(split.children.front().size().width(), 189);
    CHECK_EQUAL(split.children.back().size().width(), 2);
}

TEST("the user moves the bars")
{
    for (bool isVertical : {true, false}) {
        check::Case label(isVertical);
        TestSplit split(2, {205, 205});
        split.canvas.setOrientation(static_cast<ISplitCanvas::Orientation>(isVertical));
        CHECK_EQUAL(split.places(), isVertical ? "0-100 105-205 " : "105-205 0-100 ");
        // The bar covers 100 to 105 in either direction, so (102, 102) is in its middle whichever
        // way it runs.
        const IPoint bar = IWindow::mapPoint({102, 102}, split.canvas.handle(), WINDOW_DESKTOP);
        CHECK_EQUAL(testPixel(bar.x(), bar.y()), IColor(IColor::paleGray).asRGBLong());
        testPointerTo(bar.x(), bar.y());
        testButton(1, true);
        // Moves by 40 both ways, so that one test does for both directions; the bar follows the
        // part that is across it.
        testPointerTo(bar.x() + 40, bar.y() + 40);
        testButton(1, false);
        CHECK(testRun());
        const char* const moved = isVertical ? "0-140 145-205 " : "145-205 0-140 ";
        CHECK_EQUAL(split.places(), moved);
        // The pointer is still at 142, where the bar lies after the move, so this is the shape
        // shown over a bar.
        const unsigned long onBar = testPointerShape();
        testClick(bar.x(), bar.y(), 1); // on a child now, a label that takes no clicks
        CHECK(testRun());
        CHECK(testPointerShape() != onBar);
        CHECK_EQUAL(split.places(), moved);
        split.canvas.sizeTo({405, 405});
        // The bar left 140 of 200, which is 70 percent, and 70 percent of 400 is 280.
        CHECK_EQUAL(split.places(), isVertical ? "0-280 285-405 " : "285-405 0-280 ");
    }
}

TEST("a bar may be moved while the canvas gets another size")
{
    struct Growing : IHandler
    {
        Boolean dispatchHandlerEvent(IEvent& event) override
        {
            static constexpr unsigned long grow = 0x1000;
            // Posted and not called directly, so the canvas handles the press first and changes
            // its size when the bar has been taken hold of.
            if (event.eventId() == WM_BUTTON1DOWN)
                event.window()->postEvent(grow);
            if (event.eventId() == grow)
                event.window()->sizeTo({405, 305});
            // False lets the canvas handle the event as well; without that no bar would move.
            return false;
        }
    } growing;
    TestSplit split(2, {205, 205});
    growing.handleEventsFor(&split.canvas);
    const IPoint bar = IWindow::mapPoint({102, 102}, split.canvas.handle(), WINDOW_DESKTOP);
    testPointerTo(bar.x(), bar.y());
    testButton(1, true);
    testPointerTo(bar.x() + 40, bar.y());
    testButton(1, false);
    CHECK(testRun());
    // The move of 40 counts in the old size: 140 of 200 is 70 percent, and of the 400 in the new
    // size that makes 280.
    CHECK(split.children.front().rect() == IRectangle(0, 0, 280, 305));
    CHECK(split.children.back().rect() == IRectangle(285, 0, 405, 305));
    growing.stopHandlingEventsFor(&split.canvas);
}

TEST("bars have colours of their own, and one direction")
{
    TestSplit split(2, {205, 205});
    split.canvas.setColor(ISplitCanvas::edge, IColor::pink).setSplitBarMiddleColor(IColor::cyan);
    CHECK(split.canvas.color(ISplitCanvas::middle) == IColor::cyan);
    // The bar starts at 100, and its first pixel is the edge of thickness 1.
    const IPoint edge = IWindow::mapPoint({100, 20}, split.canvas.handle(), WINDOW_DESKTOP);
    CHECK(testRun());
    CHECK_EQUAL(testPixel(edge.x(), edge.y()), IColor(IColor::pink).asRGBLong());
    CHECK(split.canvas.resetSplitBarEdgeColor().splitBarEdgeColor() == IColor::darkGray);
    CHECK_THROWS(IInvalidParameter,
                 ISplitCanvas(2, &split.frame, &split.frame, {},
                              ISplitCanvas::verticalSplit | ISplitCanvas::horizontalSplit));
    CHECK_THROWS(IInvalidParameter, split.canvas.color(static_cast<ISplitCanvas::SplitBarArea>(2)));
}
