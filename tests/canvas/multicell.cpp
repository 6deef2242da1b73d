/*
 * Checks how a multi-cell canvas sizes its columns and rows, places the children in its cells,
 * draws its lines and lets the user drag them. Most tests build a TestGrid, put static texts with
 * a set minimum size in the cells and compare widths and rectangles with numbers worked out by
 * hand. Where messages, painting or the mouse matter, the frame is shown and testRun() is called
 * before anything is read back. Coordinates count from the bottom left, while rows count from the
 * top, so row 1 has the highest y values.
 */
#include "check.h"
#include "ibidiset.hpp"
#include "icolor.hpp"
#include "icombobx.hpp"
#include "ientryfd.hpp"
#include "ifont.hpp"
#include "imcelcv.hpp"
#include "ipushbut.hpp"
#include "isplitcv.hpp"
#include "istattxt.hpp"
#include "tests/frame/testframe.h"
#include <deque>
#include <memory>

namespace {
// The order of the members matters: the canvas is built with the frame as parent and owner, and
// the children go first at destruction, then the canvas, then the frame.
class TestGrid
{
public:
    explicit TestGrid(const IMultiCellCanvas::Style& style = IMultiCellCanvas::defaultStyle(),
                      const IRectangle& place = {})
        : canvas(1, &frame, &frame, place, style)
    {}
    IStaticText& add(const ISize& size, unsigned long column, unsigned long row,
                     unsigned long columns = 1, unsigned long rows = 1)
    {
        // Ids run from 10 upwards, which keeps them apart from the 2, 98 and 99 that tests give to
        // their own windows. A deque leaves references to earlier children valid when it grows at
        // the end, so callers can hold on to the result.
        IStaticText& child = children.emplace_back(10 + children.size(), &canvas, &canvas);
        child.setMinimumSize(size);
        canvas.addToCell(&child, column, row, columns, rows);
        return child;
    }
    // "30 50 = 80"
    std::string widths()
    {
        std::string text;
        // Asked for before the loop, so that the widths are read after the canvas has worked out
        // its needs. Tests that never show the frame rely on this call in the same way before they
        // read rectangles.
        const long needed = canvas.minimumSize().width();
        // The list ends at the first column that reports a width of 0.
        for (unsigned long column = 1; canvas.columnWidth(column) != 0; ++column)
            text += std::to_string(canvas.columnWidth(column)) + " ";
        return text + "= " + std::to_string(needed);
    }
    TestFrame frame;
    IMultiCellCanvas canvas;
    std::deque<IStaticText> children;
};
}

TEST("a control of a program's own that measures by letters grows with them")
{
    struct Lines : ICanvas
    {
        using ICanvas::ICanvas;
        ISize calcMinimumSize() const override { return characterSize() * IPair(4); }
    };
    TestGrid grid;
    grid.add({10, 10}, 1, 1);
    Lines lines(2, &grid.canvas, &grid.canvas);
    grid.canvas.addToCell(&lines, 1, 2);
    grid.frame.setClient(&grid.canvas).show();
    CHECK(testRun());
    const ISize before = lines.size();
    // The font is set on the canvas alone; the child has to follow it. The first check below would
    // also hold if nothing had changed, so the second compares with the size from before.
    grid.canvas.setFont(IFont("Helv", 24));
    CHECK(testRun());
    CHECK(lines.size() == lines.characterSize() * IPair(4));
    CHECK(lines.size() != before);
}

TEST("columns and rows take what their children need")
{
    TestGrid grid;
    IStaticText& a = grid.add({30, 20}, 1, 1);
    IStaticText& b = grid.add({50, 10}, 3, 1);
    IStaticText& c = grid.add({40, 15}, 1, 3);
    // Column 1 takes the wider of 30 and 40, so the width is 40 + 10 + 50, and the height is 20 +
    // 10 + 15.
    CHECK(grid.canvas.minimumSize() == ISize(100, 45)); // with a default column and row
    CHECK(a.rect() == IRectangle(0, 25, 40, 45));
    CHECK(b.rect() == IRectangle(50, 25, 100, 45));
    CHECK(c.rect() == IRectangle(0, 0, 40, 15));
    // A set size is a lower limit: column 1 grows from 40 to 60, but row 3 stays at 15 because its
    // child needs that, not 5.
    grid.canvas.setColumnWidth(1, 60).setRowHeight(3, 5);
    CHECK(grid.canvas.minimumSize() == ISize(120, 45));
    b.setMinimumSize({70, 10});
    CHECK(grid.canvas.minimumSize() == ISize(140, 45));
}

TEST("a child in several columns gets its room from the first, the last or the expandable ones")
{
    const IStyleBits visible = IWindow::visible;
    for (bool growsLast : {false, true}) {
        TestGrid grid(growsLast ? visible | IMultiCellCanvas::spanGrowsLast : visible);
        grid.add({30, 10}, 1, 1);
        grid.add({50, 10}, 2, 1);
        IStaticText& wide = grid.add({100, 10}, 1, 2, 2);
        // The wide child needs 100 and its columns offer 30 + 50, so 20 are missing. They go to
        // column 1 by default and to column 2 with spanGrowsLast.
        CHECK_EQUAL(grid.widths(), growsLast ? "30 70 = 100" : "50 50 = 100");
        CHECK_EQUAL(wide.size().width(), 100);
        // Once column 2 is expandable it takes the missing 20 under either style.
        grid.canvas.setColumnWidth(2, 50, true);
        CHECK_EQUAL(grid.widths(), "30 70 = 100");
    }
}

TEST("expandable columns and rows share the room that is left")
{
    TestGrid grid(IMultiCellCanvas::defaultStyle(), {0, 0, 200, 100});
    IStaticText& one = grid.add({20, 10}, 1, 1);
    grid.add({80, 30}, 2, 2);
    CHECK_EQUAL(grid.widths(), "20 80 = 100");
    CHECK(one.rect() == IRectangle(0, 90, 20, 100));
    // The 100 left over are shared in proportion to the widths: 20 and 80 become 40 and 160, where
    // equal shares would give 70 and 130. The needed size stays 100. Row 2 alone expands, from 30
    // to 100 - 10 = 90.
    grid.canvas.setColumnWidth(1, 0, true).setColumnWidth(2, 0, true).setRowHeight(2, 0, true);
    CHECK_EQUAL(grid.widths(), "40 160 = 100");
    CHECK_EQUAL(grid.canvas.rowHeight(2), 90);
    CHECK(grid.canvas.isColumnExpandable(1) && !grid.canvas.isRowExpandable(1));
    grid.canvas.sizeTo({300, 100});
    CHECK(testRun());
    CHECK_EQUAL(grid.widths(), "60 240 = 100");

    // Without children and with set widths of 0 there is no proportion to share by, yet each
    // column must still get some room.
    TestGrid empty(IMultiCellCanvas::defaultStyle(), {0, 0, 10, 100});
    for (unsigned long column : {1, 2, 3})
        empty.canvas.setColumnWidth(column, 0, true);
    CHECK_EQUAL(empty.widths(), "5 4 4 = 0");
}

// Where the letter H begins that the window shows, on the screen.
static long topOfLetter(const IWindow& window)
{
    static constexpr int dark = 0x909090;
    // The mapped point lies just above the window's top row of pels, so the search starts one
    // below it and goes down 29 rows, 15 pels wide. The result is 0 if nothing dark is found.
    const IPoint corner =
        IWindow::mapPoint({0, window.size().height()}, window.handle(), WINDOW_DESKTOP);
    for (long y = corner.y() - 1; y > corner.y() - 30; --y)
        for (long x = corner.x(); x < corner.x() + 15; ++x)
            if (testPixel(x, y) < dark)
                return y;
    return 0;
}

TEST("what stands in one row stands on one line")
{
    TestFrame frame;
    IMultiCellCanvas canvas(1, &frame, &frame, {0, 0, 390, 200});
    IStaticText label(2, &canvas, &canvas), high(3, &canvas, &canvas);
    IEntryField field(4, &canvas, &canvas), second(5, &canvas, &canvas);
    IComboBox box(6, &canvas, &canvas, {}, IWindow::visible | IBaseComboBox::dropDownType);
    IPushButton button(7, &canvas, &canvas);
    // The casts give the list one element type, which the loop needs to deduce it.
    for (ITextControl* control :
         {static_cast<ITextControl*>(&label), static_cast<ITextControl*>(&field),
          static_cast<ITextControl*>(&box)})
        control->setText("H");
    canvas.addToCell(&label, 1, 1).addToCell(&field, 2, 1).addToCell(&box, 3, 1);
    canvas.addToCell(&button, 4, 1).addToCell(&high, 1, 2).addToCell(&second, 2, 2);
    canvas.setRowHeight(2, 100);
    frame.show();
    CHECK(testRun());
    CHECK_EQUAL(topOfLetter(label), topOfLetter(field));
    CHECK_EQUAL(topOfLetter(label), topOfLetter(box));
    // The field keeps its own height and is moved to the common line, whereas the label is
    // stretched to the height of the row.
    CHECK(field.size().height() == field.minimumSize().height());
    CHECK(label.size().height() == button.size().height()); // its colour fills the cell
    CHECK(second.rect().top() == high.rect().top()); // a row for several lines begins at the top
}

TEST("a canvas that its frame asks for its size during the layout shares out the room once")
{
    TestGrid grid;
    IStaticText text(2, &grid.canvas, &grid.canvas);
    grid.canvas.addToCell(&text, 1, 1).setColumnWidth(1, 0, true);
    const IStaticText& last = grid.add({50, 20}, 2, 1);
    grid.frame.addExtension(&grid.canvas, IFrameWindow::belowClient);
    grid.frame.show();
    CHECK(testRun());
    text.setText("A text that needs more room");
    CHECK(testRun());
    // If the spare room were handed to column 1 twice, the last child would end beyond the
    // canvas's right edge.
    CHECK_EQUAL(last.rect().right(), grid.canvas.size().width());
}

TEST("a cell is taken by one child, which may leave it or go")
{
    TestGrid grid;
    IStaticText& child = grid.add({10, 10}, 1, 1, 2, 2);
    // A child over several cells is found only by the cell it starts in; the others it covers
    // report nothing.
    CHECK(grid.canvas.windowFromCell(1, 1) == &child && !grid.canvas.windowFromCell(2, 2));
    IPushButton other(99, &grid.canvas, &grid.canvas);
    CHECK_THROWS(IInvalidRequest, grid.canvas.addToCell(&other, 1, 1));
    CHECK_THROWS(IInvalidParameter, grid.canvas.addToCell(&other, 0, 1));
    CHECK_THROWS(IInvalidParameter, grid.canvas.addToCell(&other, 1, 1, 1, 0));
    CHECK_THROWS(IInvalidParameter, grid.canvas.addToCell(nullptr, 1, 1));
    // The refused calls have left no trace of the button in the canvas.
    CHECK(!grid.canvas.removeFromCell(&other));
    CHECK(grid.canvas.removeFromCell(1, 1) == &child && !grid.canvas.removeFromCell(1, 1));
    {
        // Destroyed while still in its cell. The canvas must forget it, or the layout below would
        // reach a dead window and the cell would stay taken.
        IStaticText brief(98, &grid.canvas, &grid.canvas);
        grid.canvas.addToCell(&brief, 1, 1);
        CHECK(grid.canvas.minimumSize().width() > 0);
    }
    grid.canvas.setRowHeight(1, 7).minimumSize();
    CHECK(grid.canvas.addToCell(&other, 1, 1).windowFromCell(1, 1) == &other);
}

TEST("the user drags the lines between cells")
{
    TestGrid grid(IWindow::visible | IMultiCellCanvas::dragLines);
    grid.add({100, 60}, 1, 1);
    grid.add({50, 40}, 2, 2);
    grid.frame.setClient(&grid.canvas);
    grid.frame.show();
    CHECK(testRun());
    // A copy from before the first drag; later starting points are reckoned from it.
    const IRectangle first = grid.children[0].rect();
    auto drag = [&](const IPoint& from, const IPoint& by) {
        const IPoint start = IWindow::mapPoint(from, grid.canvas.handle(), WINDOW_DESKTOP);
        testPointerTo(start.x(), start.y());
        // The pointer's shape changes only once the move has been processed, so messages run
        // before it is read.
        CHECK(testRun());
        const PointerHandle pointer = testPointerShape();
        testButton(1, true);
        testPointerTo(start.x() + by.x(), start.y() + by.y());
        testButton(1, false);
        CHECK(testRun());
        return pointer;
    };
    // The column grows by the distance the pointer travels, 100 + 10, not to where the pointer
    // ends, and the 5 upwards do not count.
    const PointerHandle sideways = drag({first.right() + 2, 20}, {10, 5}); // nearly on the line
    CHECK_EQUAL(grid.canvas.columnWidth(1), 110);
    // Downwards is negative, so -15 makes the top row taller: 60 + 15 = 75.
    const PointerHandle upDown = drag({20, first.bottom() - 1}, {3, -15});
    CHECK_EQUAL(grid.canvas.rowHeight(1), 75);
    CHECK(grid.children[0].size() == ISize(110, 75));
    // The columns now end at 110 + 50 = 160, so a drag from 180 meets no line: the shape differs
    // and column 2 keeps its width.
    CHECK(sideways != upDown && drag({180, 20}, {10, 10}) != sideways);
    CHECK_EQUAL(grid.canvas.columnWidth(2), 50);
    grid.canvas.disableDragLines();
    drag({first.right() + 10, 20}, {10, 0});
    CHECK_EQUAL(grid.canvas.columnWidth(1), 110);
}

TEST("lines between cells have no holes where they cross")
{
    TestFrame frame;
    IMultiCellCanvas canvas(1, &frame, &frame, {0, 0, 100, 100},
                            IWindow::visible | IMultiCellCanvas::gridLines);
    canvas.setColumnWidth(1, 30).setRowHeight(1, 40).setBackgroundColor(IColor::white);
    frame.show();
    CHECK(testRun());
    const IPoint corner = IWindow::mapPoint({0, 0}, canvas.handle(), WINDOW_DESKTOP);
    // Column 1 covers x 0 to 29 and row 1 covers y 60 to 99, so the lines run at x 30 and y 59.
    // Checked are the crossing and the far end of each line; the pel at 31, 60 next to the
    // crossing is background again.
    for (const IPoint& pel : {IPoint(30, 59), IPoint(30, 0), IPoint(99, 59)})
        CHECK_EQUAL(testPixel(corner.x() + pel.x(), corner.y() + pel.y()), 0);
    CHECK_EQUAL(testPixel(corner.x() + 31, corner.y() + 60), 0xFFFFFF);
}

TEST("where text runs from right to left, the columns and their lines hang from the right")
{
    TestGrid grid(IWindow::visible | IMultiCellCanvas::dragLines);
    const IStaticText& first = grid.add({100, 60}, 1, 1);
    const IStaticText& second = grid.add({50, 40}, 2, 1);
    grid.frame.setClient(&grid.canvas);
    grid.canvas.setBidiSettings(IWindow::BidiSettings(grid.canvas).setShapeOption(1));
    grid.frame.show();
    CHECK(testRun());
    // Distances from the canvas's right edge to the left edge of each child. They stay the same
    // when the frame gets wider only if the children move along with that edge.
    const auto places = [&] {
        const long width = grid.canvas.size().width();
        return IRange(width - first.rect().left(), width - second.rect().left());
    };
    CHECK(places() == IRange(100, 150));
    grid.frame.sizeTo(grid.frame.size() + ISize(60, 0));
    CHECK(testRun() && places() == IRange(100, 150));

    const IPoint line =
        IWindow::mapPoint({first.rect().left() - 1, 5}, grid.canvas.handle(), WINDOW_DESKTOP);
    testPointerTo(line.x(), line.y());
    testButton(1, true);
    // Columns grow to the left here, so 30 to the left widens the first from 100 to 130 and pushes
    // the second along to 180.
    testPointerTo(line.x() - 30, line.y());
    testButton(1, false);
    CHECK(testRun() && places() == IRange(130, 180));
}

TEST("a canvas may go while the user drags a line in it")
{
    struct Ender : IHandler
    {
        Boolean dispatchHandlerEvent(IEvent& event) override
        {
            // The message is posted, not sent, so the canvas can begin its drag before it is
            // deleted. It goes to the owner, the frame, because the window that handles it has to
            // outlive the canvas. Returning false lets the button event go on to the canvas.
            if (event.eventId() == WM_BUTTON1DOWN)
                event.window()->owner()->postEvent(TestHandler::testMessage);
            else if (event.eventId() == TestHandler::testMessage)
                canvas.reset();
            return false;
        }
        std::unique_ptr<ICanvas> canvas;
    } ender;
    TestFrame frame;
    ender.handleEventsFor(&frame);
    // Takes ownership of the canvas, which must be gone when the messages have run; the caller may
    // not use the pointer afterwards.
    const auto dragIn = [&](ICanvas* canvas, const IPoint& point) {
        ender.canvas.reset(canvas);
        ender.handleEventsFor(canvas);
        const IPoint start = IWindow::mapPoint(point, canvas->handle(), WINDOW_DESKTOP);
        testPointerTo(start.x(), start.y());
        testButton(1, true);
        testButton(1, false);
        CHECK(testRun() && !ender.canvas);
    };
    frame.show();
    const auto lines = IWindow::visible | IMultiCellCanvas::dragLines;
    auto* cells = new IMultiCellCanvas(1, &frame, &frame, {0, 0, 200, 100}, lines);
    cells->setColumnWidth(1, 50).setRowHeight(1, 20);
    CHECK(testRun());
    // x 50 is the line right of column 1, and y 50 is well clear of the line below row 1, near 79.
    dragIn(cells, {50, 50});

    auto* parts = new ISplitCanvas(2, &frame, &frame, {0, 0, 200, 100});
    // These two objects outlive the canvas that is their parent, since it is deleted during the
    // drag.
    IStaticText left(2, parts, parts), right(3, parts, parts);
    // The split canvas has to lay out its parts first, as the starting point comes from the left
    // one's rectangle.
    CHECK(testRun());
    dragIn(parts, {left.rect().right() + 1, 50});
}
