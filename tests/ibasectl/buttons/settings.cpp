/*
 * Puts check boxes, radio buttons and the two frame-like boxes on a real frame window and checks
 * their state, notifications, sizes and painted pels. A state is changed by a simulated click or
 * by a direct call, and testRun() stands between a change and a look at what it has brought about
 * on the screen or in an observer. The frame is declared before its controls, so it outlives them.
 */
#include "check.h"
#include "i3statbx.hpp"
#include "icheckbx.hpp"
#include "icolor.hpp"
#include "ictlhdr.hpp"
#include "ifont.hpp"
#include "igroupbx.hpp"
#include "ioutlbox.hpp"
#include "iradiobt.hpp"
#include "tests/frame/testframe.h"
#include <memory>

TEST("a click changes a button that selects itself, and only tells of any other")
{
    struct Selections : ISelectHandler
    {
        // Adds up the ids: 1 after the first click, 1 + 10 = 11 after the second. The sum thus
        // shows who has reported, and how often.
        Boolean selected(IControlEvent& event) override { return heard += event.controlId(), true; }
        unsigned long heard = 0;
    } selections;
    TestFrame frame;
    ICheckBox box(1, &frame, &frame, {10, 10, 90, 40});
    // A style of just visible leaves out the automatic selection that the default style gives the
    // box above.
    ICheckBox plain(10, &frame, &frame, {10, 50, 90, 80}, IWindow::visible);
    selections.handleEventsFor(&frame);
    frame.show();
    CHECK(testRun());
    Listener listener(box);
    click(middleOf(box.handle()));
    CHECK(box.isSelected() && selections.heard == 1);
    CHECK(listener.hasHeard("ISettingButton::select") && listener.hasHeard("IButton::buttonClick"));
    click(middleOf(plain.handle()));
    // The frame has heard of this click, yet the state is left to the program.
    CHECK(!plain.isSelected() && selections.heard == 11);
    CHECK(!plain.isAutoSelect() && plain.enableAutoSelect().isAutoSelect());
    click(middleOf(plain.handle()));
    CHECK(plain.isSelected() && !box.disableAutoSelect().isAutoSelect());
}

// All that a program's own class has to supply.
struct OwnSettingButton : ISettingButton
{
    OwnSettingButton& enableAutoSelect(Boolean) override { return *this; }
    OwnSettingButton& disableAutoSelect() override { return *this; }
    Boolean isAutoSelect() const override { return true; }
};
// This fails to compile if the base class has a pure virtual function that isn't overridden above,
// as an abstract class can't be constructed.
static_assert(std::is_default_constructible_v<OwnSettingButton>);

TEST("selecting a button tells its observers once")
{
    TestFrame frame;
    ICheckBox box(1, &frame, &frame);
    Listener listener(box);
    // The second call finds the box selected and must stay silent, or the list below would hold
    // the names twice.
    box.select().select();
    CHECK(testRun());
    CHECK_EQUAL(listener.heard, "IButton::buttonClick;ISettingButton::select;");
    CHECK(!box.deselect().isSelected());
}

TEST("a box with three states counts as selected in two of them")
{
    TestFrame frame;
    I3StateCheckBox box(1, &frame, &frame);
    CHECK(!box.isSelected() && !box.isIndeterminate());
    CHECK(box.setIndeterminate().isIndeterminate() && box.isSelected());
    box.deselect();
    CHECK(!box.isIndeterminate() && !box.isSelected());
    // The third state already answers isSelected() with true, so select() mustn't take that as a
    // reason to do nothing.
    box.setIndeterminate().select();
    CHECK(!box.isIndeterminate() && box.isSelected());
}

TEST("one radio button of a group is selected")
{
    TestFrame frame;
    // The group style opens the group here; the two buttons made next, without it, belong to the
    // same one.
    IRadioButton one(1, &frame, &frame, {}, IRadioButton::defaultStyle() | IControl::group);
    IRadioButton two(2, &frame, &frame), three(3, &frame, &frame, {}, IRadioButton::noCursorSelect);
    CHECK_EQUAL(one.selectedIndex(), -1);
    two.select();
    one.select();
    // The index counts from 0 within the group and is the same whichever member is asked: the
    // second button names the first.
    CHECK(!two.isSelected() && two.selectedIndex() == 0);
    // The style noCursorSelect shows in the answer once the button selects itself, not before.
    CHECK(three.allowsCursorSelect() && !three.enableAutoSelect().allowsCursorSelect());
    CHECK(three.enableCursorSelect().allowsCursorSelect());
}

TEST("a check box has room for its mark and its text")
{
    TestFrame frame;
    ICheckBox box(1, &frame, &frame);
    const ISize empty = box.minimumSize();
    box.setText("Sound");
    const ISize text = box.displaySize("Sound");
    // Besides the mark, a text takes its width and a fifth of it: one of 40 pels needs 40 + 8.
    // What remains must equal the room without a text.
    CHECK_EQUAL(box.minimumSize().width() - text.width() - text.width() / 5,
                empty.width() - box.displaySize("").width());
    CHECK(empty.width() > box.displaySize("").width() + 8);
    CHECK(box.backgroundColor() == IGUIColor(IColor::windowBackground));
}

TEST("beside large letters the box is large, too, and leaves them their room")
{
    TestFrame frame;
    ICheckBox box(1, &frame, &frame);
    // These letters have upright strokes, so the single row that isDrawn() reads crosses the last
    // of them, too.
    box.setText("lil").setFont(IFont("Helv", 28));
    frame.show();
    const auto isDrawn = [&](long x) { // anything but the ground, in the middle of the height
        const IPoint place = IWindow::mapPoint({x, box.size().height() / 2 - 5}, box.handle(),
                                               IWindow::desktopWindow()->handle());
        return testPixel(place.x(), place.y()) != box.backgroundColor().asRGBLong();
    };
    // Answers how many columns reach up to the last one drawn, or 0 if the row is bare.
    const auto end = [&](long width) {
        box.moveSizeTo({IPoint(10, 10), ISize(width, box.minimumSize().height())});
        CHECK(testRun());
        while (width > 0 && !isDrawn(width - 1))
            --width;
        return width;
    };
    // A text cut off at the minimum width would end sooner there than in a box of 300 pels.
    CHECK_EQUAL(end(box.minimumSize().width()), end(300));
    CHECK(isDrawn(2) && isDrawn(18) && !isDrawn(32));
}

TEST("boxes around controls take no room of their own")
{
    TestFrame frame;
    const IRectangle place(10, 20, 110, 80);
    IGroupBox group(1, &frame, &frame, place);
    group.setText("Title");
    // The layout rectangle shrinks to the lower left corner, with neither width nor height.
    CHECK(group.layoutRectangle() == IRectangle(10, 20, 10, 20));
    CHECK(group.minimumSize() ==
          group.displaySize("Title") + ISize(2 * group.characterSize().width(), 0));

    IOutlineBox outline(2, &frame, &frame, place, IOutlineBox::halftoneFrame | IWindow::visible);
    CHECK(outline.layoutRectangle() == IRectangle(10, 20, 10, 20));
    CHECK_EQUAL(outline.outlineType(), IOutlineBox::halftone);
    CHECK(outline.foregroundColor() == IGUIColor(IColor::halftoneFrame));
    for (auto type : {IOutlineBox::background, IOutlineBox::foreground, IOutlineBox::halftone})
        CHECK_EQUAL(outline.setOutlineType(type).outlineType(), type);
    CHECK_THROWS(IInvalidParameter,
                 outline.setOutlineType(static_cast<IOutlineBox::OutlineType>(3)));
    // A style that names no kind of frame is refused by the constructor.
    CHECK_THROWS(IInvalidParameter, IOutlineBox(3, &frame, &frame, place, IWindow::visible));
}
