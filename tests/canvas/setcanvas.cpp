/*
 * Checks where a set canvas puts its children and how much room it says it needs. Several tests
 * build a TestSet, change the settings of its canvas and compare the text from places() with
 * places worked out by hand; there the frame is not shown, and asking for the minimum size is what
 * lays the children out. The tests on growing canvases, neighbours and painted frames show a frame
 * instead and call testRun() before they measure, so that waiting messages are handled first.
 */
#include "check.h"
#include "icolor.hpp"
#include "icoordsy.hpp"
#include "ifont.hpp"
#include "imcelcv.hpp"
#include "ipushbut.hpp"
#include "isetcv.hpp"
#include "istattxt.hpp"
#include "tests/frame/testframe.h"
#include <deque>

namespace {
// A set canvas with children of given sizes. Places are told from the upper left corner.
class TestSet
{
public:
    // Margin and pad are nothing unless a test gives them, so the defaults of the canvas do not
    // enter the expected numbers.
    TestSet(std::initializer_list<ISize> sizes, const ISize& margin = {}, const ISize& pad = {})
        : canvas(1, &frame, &frame)
    {
        canvas.setMargin(margin).setPad(pad);
        for (const ISize& size : sizes) {
            // The size is read before the child is added, so the ids are 10, 11, 12 and so on. A
            // deque leaves earlier children at their address as it grows, which a vector would
            // not.
            children.emplace_back(10 + children.size(), &canvas, &canvas);
            children.back().setMinimumSize(size);
        }
    }
    // "4,2 27,2 ": and the sizes where they are not the minimum.
    std::string places()
    {
        // Has to come before the children are asked for their places, since it lays them out. The
        // result also serves as the height of a canvas that has no size yet.
        const ISize needed = canvas.minimumSize();
        const long height = canvas.size().height() ? canvas.size().height() : needed.height();
        std::string text;
        for (const IStaticText& child : children) {
            const IRectangle place = child.rect();
            // Positions count from the lower left corner, so the top edge is taken from the
            // height: in a canvas 14 high, a child whose top is at 12 is written as 2.
            text += std::to_string(place.left()) + "," + std::to_string(height - place.top()) + " ";
            if (place.size() != child.minimumSize())
                text += "(" + std::to_string(place.width()) + "x" + std::to_string(place.height()) +
                        ") ";
        }
        return text + "= " + std::to_string(needed.width()) + "x" + std::to_string(needed.height());
    }
    // Members are destroyed in reverse order: the children first, then the canvas, then the frame.
    TestFrame frame;
    ISetCanvas canvas;
    std::deque<IStaticText> children;
};
}

TEST("children are shared out among the decks")
{
    TestSet set({{20, 10}, {20, 10}, {20, 10}, {20, 10}, {20, 10}}, {4, 2}, {3, 1});
    // Each child starts 20 + 3 after the one before. The last ends at 96 + 20, and the margin of 4
    // makes 120.
    CHECK_EQUAL(set.places(), "4,2 27,2 50,2 73,2 96,2 = 120x14");
    set.canvas.setDeckCount(2);
    // Five children in two decks are split three and two. The second deck starts at 2 + 10 + 1 =
    // 13.
    CHECK_EQUAL(set.places(), "4,2 27,2 50,2 4,13 27,13 = 74x25");
    set.canvas.setDeckCount(9);
    // No deck stays empty: a count of 9 gives five decks of one child each, 4 + 20 + 4 = 28 wide.
    CHECK_EQUAL(set.places(), "4,2 4,13 4,24 4,35 4,46 = 28x58");
    set.canvas.setDeckCount(2).setDeckOrientation(ISetCanvas::vertical);
    // Vertical decks are columns, filled from top to bottom with three children and then two.
    CHECK_EQUAL(set.places(), "4,2 4,13 4,24 27,2 27,13 = 51x36");
}

TEST("a group may start a deck, or have more room before it")
{
    TestSet set({{10, 10}, {10, 10}, {10, 10}, {10, 10}, {10, 10}});
    set.children[1].enableGroup();
    set.children[3].enableGroup();
    set.canvas.setGroupPad(7);
    // The room of 7 comes before children 1 and 3, which begin groups: 10 + 7 = 17 and 37 + 7 =
    // 44.
    CHECK_EQUAL(set.places(), "0,0 17,0 27,0 44,0 54,0 = 64x10");
    ISetCanvas byGroup(2, &set.frame, &set.frame, {},
                       ISetCanvas::defaultStyle() | ISetCanvas::decksByGroup);
    byGroup.setMargin({}).setPad({});
    for (IStaticText& child : set.children)
        child.setParent(&byGroup);
    // The groups make decks of one, two and two children, so the widest is 2 * 10 and the height 3
    // * 10. The group pad was set on the other canvas and does not count here.
    CHECK(byGroup.minimumSize() == ISize(20, 30));
}

TEST("children line up in columns, or all get the size of the largest")
{
    TestSet set({{10, 10}, {30, 20}, {20, 10}, {5, 10}});
    set.canvas.setDeckCount(2);
    // Each deck is packed by itself, so child 3 starts at 20, right after child 2, and not under
    // child 1. A deck is as high as its highest child, here 20 and 10.
    CHECK_EQUAL(set.places(), "0,0 10,0 0,20 20,20 = 40x30");
    set.canvas.setPackType(ISetCanvas::even);
    // Columns now run through both decks and take their widest child: 20 from 10 and 20, 30 from
    // 30 and 5.
    CHECK_EQUAL(set.places(), "0,0 20,0 0,20 20,20 = 50x30");
    set.canvas.setAlignment(ISetCanvas::centerCenter);
    // Child 3 has 30 - 5 = 25 to spare in its column, and half of that without the fraction gives
    // 20 + 12 = 32.
    CHECK_EQUAL(set.places(), "5,5 20,0 0,20 32,20 = 50x30");
    set.canvas.setAlignment(ISetCanvas::bottomRight);
    CHECK_EQUAL(set.places(), "10,10 20,0 0,20 45,20 = 50x30");
    set.canvas.setPackType(ISetCanvas::tight);
    // A tight deck has no width to spare, so the first child moves down by 20 - 10 but not to the
    // right.
    CHECK_EQUAL(set.places(), "0,10 10,0 0,20 20,20 = 40x30");
    set.canvas.setPackType(ISetCanvas::expanded);
    // The common size is 30x20. Child 1 has it as its minimum, so places() writes no size for it.
    CHECK_EQUAL(set.places(), "0,0 (30x20) 30,0 0,20 (30x20) 30,20 (30x20) = 60x40");
}

TEST("a title makes room for itself")
{
    TestSet set({{10, 10}}, {4, 2});
    Listener listener(set.canvas);
    const ISize plain = set.canvas.minimumSize();
    set.canvas.setText("A title wider than the child").setText("A title wider than the child");
    // Setting the same text again is not announced a second time.
    CHECK_EQUAL(listener.heard, "ISetCanvas::text;");
    const ISize titled = set.canvas.minimumSize();
    const long line = set.canvas.characterSize().height();
    // The child, the margin above and below it, the line of the title with 3 under it, and 2 more
    // at the bottom.
    CHECK_EQUAL(titled.height(), 10 + 2 * 2 + line + 3 + 2);
    CHECK(titled.width() > 100);
    CHECK_EQUAL(titled.height() - set.children[0].rect().top(), 2 + line + 3);
    CHECK(set.canvas.setText(nullptr).minimumSize() == plain);
}

CHILD(leavesFrameFreeOnFineScreen)
{
    TestSet set({{10, 10}});
    set.canvas.setText("Title").minimumSize();
    // The margin is 0, so the distance of 2 is the room kept for the line of the frame.
    return set.children[0].rect().left() == 2 ? 0 : 1;
}
TEST("children leave the frame of the title free where its line is thicker")
{
    // The scale goes to a process of its own and leaves the other tests as they are.
    const char* variables[] = {"ORVIK_SCALE=150", nullptr};
    CHECK_EQUAL(check::run(leavesFrameFreeOnFineScreen, "", variables).exitCode, 0);
}

TEST("children keep their distance from the top when the canvas grows")
{
    TestSet set({{10, 10}}, {4, 2});
    set.frame.setClient(&set.canvas);
    set.frame.show();
    CHECK(testRun());
    // As positions count from below, the child must be moved up when the canvas grows and down
    // when it shrinks to stay 2 from the top.
    for (long growth : {60, -30}) {
        set.frame.moveSizeTo({100, 100, 500, 400 + growth});
        CHECK(testRun());
        CHECK_EQUAL(set.canvas.size().height() - set.children[0].rect().top(), 2);
    }
}

TEST("a layout looks the same when positions are measured from the upper left corner")
{
    const unsigned char usual = ICoordinateOrigin::applicationOrigin();
    // The block below ends before the origin is set back, so its windows live with one origin from
    // first to last.
    ICoordinateOrigin::setApplicationOrigin(0);
    {
        TestSet set({{20, 10}, {20, 10}, {20, 10}}, {4, 2}, {3, 1});
        set.canvas.setDeckCount(2).sizeTo({200, 100});
        set.canvas.minimumSize();
        CHECK(set.children[0].position() == IPoint(4, 2));
        CHECK(set.children[2].position() == IPoint(4, 13));
        set.canvas.sizeTo({200, 50});
        CHECK(testRun());
        CHECK(set.children[2].position() == IPoint(4, 13));
    }
    ICoordinateOrigin::setApplicationOrigin(usual);
}

TEST("a child that needs more room moves its neighbours, through all canvases")
{
    TestFrame frame;
    // The text lies in inner, inner in middle, and middle beside the neighbour in outer. A new
    // size of the text has to pass through all of these before the neighbour moves.
    ISetCanvas outer(1, &frame, &frame), middle(5, &outer, &outer), inner(2, &middle, &middle);
    IStaticText text(3, &inner, &inner), neighbour(4, &outer, &outer);
    text.setText("short");
    neighbour.setText("next");
    frame.setClient(&outer);
    frame.show();
    for (const unsigned long points : {9, 20}) { // also after all have got another font
        outer.setFont(IFont("Liberation Sans", points));
        CHECK(testRun());
        CHECK(middle.size() == middle.minimumSize());
        const long before = neighbour.position().x(), width = text.minimumSize().width();
        text.setText("not so short any more");
        CHECK(testRun());
        CHECK(text.size() == text.minimumSize());
        CHECK_EQUAL(neighbour.position().x() - before, text.minimumSize().width() - width);
        text.setText("short");
        CHECK(testRun());
        CHECK_EQUAL(neighbour.position().x(), before);
    }
}

TEST("the frame around children stays in sight when one of them needs another size")
{
    TestFrame frame;
    IMultiCellCanvas form(1, &frame, &frame);
    ISetCanvas inner(2, &form, &form);
    IStaticText text(3, &inner, &inner);
    inner.setText("Group");
    form.addToCell(&inner, 1, 1).setColumnWidth(1, 0, true).setRowHeight(1, 0, true);
    frame.setClient(&form);
    frame.show();
    const auto colorOfFrame = [&] {
        CHECK(testRun());
        const IPoint edge =
            IWindow::mapPoint({0, inner.size().height() / 2}, inner.handle(), WINDOW_DESKTOP);
        return testPixel(edge.x(), edge.y());
    };
    const long before = colorOfFrame();
    // Makes sure that the point is on the line of the frame. Otherwise the last check could
    // compare background with background.
    CHECK(before != inner.backgroundColor().asRGBLong());
    text.setText("longer");
    CHECK_EQUAL(colorOfFrame(), before);
}

TEST("settings that make no sense change nothing")
{
    // A pad of -1 is accepted, while -2 below is refused. With one child the pad does not enter
    // the size, which is 4 + 10 + 4 by 2 + 10 + 2.
    TestSet set({{10, 10}}, {4, 2}, {-1, -1});
    CHECK_THROWS(IInvalidParameter, set.canvas.setDeckCount(0));
    CHECK_THROWS(IInvalidParameter, set.canvas.setMargin({-1, 0}));
    CHECK_THROWS(IInvalidParameter, set.canvas.setPad({-2, 0}));
    CHECK_THROWS(IInvalidParameter, set.canvas.setPackType(static_cast<ISetCanvas::PackType>(3)));
    CHECK_THROWS(IInvalidParameter, set.canvas.setAlignment(static_cast<ISetCanvas::Alignment>(9)));
    CHECK_THROWS(IInvalidParameter, ISetCanvas(2, &set.frame, &set.frame, {},
                                               ISetCanvas::packTight | ISetCanvas::packEven));
    CHECK_EQUAL(set.places(), "4,2 = 18x14");
    for (int alignment = 0; alignment <= ISetCanvas::bottomRight; ++alignment)
        CHECK_EQUAL(
            set.canvas.setAlignment(static_cast<ISetCanvas::Alignment>(alignment)).alignment(),
            alignment);
}
