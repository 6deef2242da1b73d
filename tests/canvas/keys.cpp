/*
 * Sends keystrokes to frames full of controls and checks where the focus goes, which button Enter
 * would press and which commands arrive. Form is the dialog that many of the tests share: its
 * method after sends keys and sums up the state in a short string, while Commands writes down the
 * command ids. Other tests build smaller frames for special cases, such as controls that are
 * disabled, hidden or deleted while they have the focus. Focus changes may need messages to take
 * effect, so testRun usually comes between an action and its check.
 */
#include "check.h"
#include "icheckbx.hpp"
#include "icmdhdr.hpp"
#include "ictlhdr.hpp"
#include "icustbut.hpp"
#include "ientryfd.hpp"
#include "ilistbox.hpp"
#include "imle.hpp"
#include "inotebk.hpp"
#include "ipainhdr.hpp"
#include "iprogind.hpp"
#include "ipushbut.hpp"
#include "iradiobt.hpp"
#include "iscrobar.hpp"
#include "isetcv.hpp"
#include "ispintxt.hpp"
#include "istattxt.hpp"
#include "tests/frame/testframe.h"
#include "tests/platform/window/user.h"
#include <functional>
#include <memory>

// Given alone as a style this replaces a class's default style, so it has to contain visible as
// well.
static const IStyleBits tabStop = IWindow::visible | IControl::tabStop;
static const IStyleBits radio = IRadioButton::classDefaultStyle;

namespace {
// Joins the ids without a separator in the order of arrival: 5 and then 6 give "56", 12 and 13
// give "1213". It returns true, so a command ends here.
class Commands : public ICommandHandler
{
public:
    std::string heard;

protected:
    Boolean command(ICommandEvent& event) override
    {
        heard += std::to_string(event.commandId());
        return true;
    }
};

// Two canvases one below the other in a canvas that fills the frame.
//
//   Name: [check 1]  (2) (3) (4)
//   [OK 5] [Cancel 6] [Help 7]
struct Form
{
    Form()
    {
        client.setDeckOrientation(ISetCanvas::vertical);
        name.setText("~Name");
        check.setText("Chec~k");
        two.setText("T~wo");
        two.select();
        cancel.setText("~Cancel");
        help.disable();
        frame.setClient(&client);
        commands.handleEventsFor(&frame);
        frame.show();
        frame.setFocus();
        CHECK(testRun());
    }
    // The window with the focus after the keys, and the button that Enter would press.
    std::string after(const char* keys)
    {
        // The result reads focus, then default button: "6!6" means that window 6 has the focus and
        // button 6 is the default. Each button that calls itself the default adds its id, so two
        // at once would show as "1!5!6". A key such as Shift_L moves nothing and just asks for the
        // state.
        testStroke(keys);
        CHECK(testRun());
        const IWindow* focus = IWindow::windowWithHandle(WinQueryFocus(WINDOW_DESKTOP));
        std::string state = focus ? std::to_string(focus->id()) : "none";
        for (const IPushButton* button : {&ok, &cancel, &help})
            if (button->isDefault())
                state += "!" + std::to_string(button->id());
        return state;
    }

    TestFrame frame;
    ISetCanvas client{100, &frame, &frame};
    ISetCanvas upper{101, &client, &client}, lower{102, &client, &client};
    IStaticText name{110, &upper, &upper, {}, IStaticText::defaultStyle() | IStaticText::mnemonic};
    ICheckBox check{1, &upper, &upper, {}, ICheckBox::defaultStyle() | tabStop};
    IRadioButton two{2, &upper, &upper, {}, radio | IControl::group | tabStop};
    IRadioButton three{3, &upper, &upper, {}, radio};
    IRadioButton four{4, &upper, &upper, {}, radio | IRadioButton::noCursorSelect};
    IPushButton ok{5, &lower, &lower, {}, IPushButton::defaultButton | IControl::group | tabStop};
    IPushButton cancel{6, &lower, &lower, {}, tabStop};
    IPushButton help{7, &lower, &lower, {}, tabStop};
    Commands commands;
};
}

TEST("the tab key goes through all canvases and round, and the default button follows")
{
    Form form;
    CHECK_EQUAL(form.after("Shift_L"), "1!5");
    CHECK_EQUAL(form.after("Tab"), "2!5");
    // three and four are no tab stops, so Tab goes from 2 to 5. After 6 comes 1 again because help
    // is disabled. A push button with the focus becomes the default, hence "6!6"; on other
    // controls it is 5.
    CHECK_EQUAL(form.after("Tab"), "5!5");
    CHECK_EQUAL(form.after("Tab"), "6!6");
    CHECK_EQUAL(form.after("Tab"), "1!5");
    CHECK_EQUAL(form.after("Shift+Tab"), "6!6");
    CHECK_EQUAL(form.after("Shift+Tab"), "5!5");
    CHECK_EQUAL(form.after("Shift+Tab"), "2!5");
}

TEST("a control of a program's own, which is a canvas without tab stops, takes the focus and keeps "
     "it")
{
    struct Own : ICanvas
    {
        Own(unsigned long id, IWindow* parent) : ICanvas(id, parent, parent) { enableTabStop(); }
        Boolean isTabStop() const override { return true; }
        ISize calcMinimumSize() const override { return {20, 20}; }
    };
    TestFrame frame;
    ISetCanvas client(100, &frame, &frame);
    Own one(1, &client), other(2, &client);
    // The label gives other a child that is no tab stop; the focus must stay on other itself.
    IStaticText label(4, &other, &other);
    IPushButton button(3, &client, &client, {}, tabStop);
    frame.setClient(&client);
    frame.show();
    one.setFocus();
    CHECK(testRun());
    for (const IWindow* next : std::initializer_list<const IWindow*>{&one, &other, &button}) {
        CHECK(next->hasFocus());
        testStroke("Tab");
        CHECK(testRun());
    }
    CHECK(one.hasFocus());
    testStroke("Shift+Tab");
    testStroke("Shift+Tab");
    CHECK(testRun() && other.hasFocus());
}

TEST("the tab key leads back to a control of a program's own that fills the frame")
{
    struct Own : ICanvas, IPaintHandler
    {
        explicit Own(IWindow* frame) : ICanvas(1, frame, frame) { handleEventsFor(this); }
        // The window is its own handler. IPaintHandler is the later base and is destroyed before
        // ICanvas, so it has to be detached here, while both still exist.
        ~Own() { stopHandlingEventsFor(this); }
        Boolean isTabStop() const override { return true; }
        ISize calcMinimumSize() const override { return {20, 20}; }
        Boolean paintWindow(IPaintEvent& event) override
        {
            return event.clearBackground(IColor::white), true;
        }
    };
    TestFrame frame;
    Own own(&frame);
    IEntryField field(2, &frame, &frame, {}, IEntryField::defaultStyle() | tabStop);
    frame.setClient(&own).addExtension(&field, IFrameWindow::belowClient).show();
    own.setFocus();
    CHECK(testRun());
    for (const char* key : {"Tab", "Shift+Tab"})
        for (const IWindow* next : std::initializer_list<IWindow*>{&field, &own}) {
            testStroke(key);
            CHECK(testRun());
            CHECK(next->hasFocus());
        }
}

TEST("the tab key finds what became a tab stop after the layout, and stays put without any")
{
    TestFrame frame;
    ISetCanvas client(100, &frame, &frame), inner(101, &client, &client);
    IPushButton one(1, &inner, &inner), two(2, &inner, &inner);
    frame.setClient(&client);
    frame.show();
    one.setFocus();
    auto pressTab = [] {
        testStroke("Tab");
        CHECK(testRun());
    };
    // Neither button is a tab stop yet, so the focus has nowhere to go and must stay on one.
    pressTab();
    CHECK(one.hasFocus() && one.isDefault());
    // The frame has been shown and laid out by now, so a tab order worked out at that time would
    // miss these changes.
    one.enableTabStop();
    two.enableTabStop();
    pressTab();
    CHECK(two.hasFocus());
    pressTab();
    CHECK(one.hasFocus());
}

TEST("a bar that is put away with the focus comes back without a default button")
{
    TestFrame frame;
    IEntryField field(1, &frame, &frame);
    ISetCanvas bar(100, &frame, &frame);
    IPushButton button(2, &bar, &bar);
    Commands commands;
    commands.handleEventsFor(&frame);
    frame.setClient(&field).addExtension(&bar, IFrameWindow::belowClient).show();
    button.setFocus();
    CHECK(testRun() && button.isDefault());
    // No messages run between the two calls. The button must lose its default state together with
    // the focus, or Return in field would press it.
    frame.removeExtension(&bar).addExtension(&bar, IFrameWindow::belowClient);
    CHECK(testRun() && field.hasFocus() && !button.isDefault());
    testStroke("Return");
    CHECK(testRun());
    CHECK_EQUAL(commands.heard, "");
}

TEST("the default button is seen again after a button has gone that had the focus")
{
    Form form;
    auto undo = std::make_unique<IPushButton>(8, &form.upper, &form.upper);
    // A push button is the default while it has the focus, so ok gives up that role here and must
    // get it back when the other is deleted.
    undo->setFocus();
    CHECK(testRun() && undo->isDefault() && !form.ok.isDefault());
    undo.reset();
    CHECK(testRun() && form.ok.isDefault());
}

TEST("who closes a bar that he was in goes on in the field where he was before")
{
    TestFrame frame;
    ISetCanvas form(100, &frame, &frame), bar(101, &frame, &frame);
    IEntryField first(1, &form, &form), second(2, &form, &form);
    IEntryField search(3, &bar, &bar);
    IPushButton next(4, &bar, &bar);
    for (IControl* item : std::initializer_list<IControl*>{&first, &second, &search, &next})
        item->enableTabStop();
    frame.setClient(&form).addExtension(&bar, IFrameWindow::aboveClient).show();
    second.setText("Hello").setFocus();
    CHECK(testRun());
    testType("!");
    // Two controls of the bar have the focus in turn, so going back by one step would not be
    // enough. On the return second must not be selected, or the next letter would replace its
    // text.
    search.setFocus();
    next.setFocus();
    CHECK(testRun());
    frame.removeExtension(&bar);
    bar.hide();
    CHECK(testRun() && second.hasFocus() && !second.hasSelectedText());
}

TEST("who removes a row of a form goes on beside it, and his next letter replaces nothing")
{
    struct Row : ISetCanvas
    {
        Row(unsigned long id, IWindow* form)
            : ISetCanvas(id, form, form), text(id + 1, this, this), remove(id + 2, this, this)
        {
            text.setText("Gold");
            text.enableTabStop();
            remove.enableTabStop();
        }
        IEntryField text;
        IPushButton remove;
    };
    TestFrame frame;
    ISetCanvas form(100, &frame, &frame);
    Row first(10, &form), second(20, &form);
    auto third = std::make_unique<Row>(30, &form), last = std::make_unique<Row>(40, &form);
    frame.setClient(&form).show();
    second.remove.setFocus();
    CHECK(testRun());

    // Hiding the row leads to the next one, 30, and not to the first. The "!" typed there must
    // join "Gold" instead of replacing it.
    second.hide();
    CHECK(testRun() && third->text.hasFocus());
    testType("!");
    CHECK(testRun() && third->text.text().includes("Gold") && first.text.text() == "Gold");
    third.reset();
    CHECK(testRun() && last->text.hasFocus());
    last->remove.setFocus();
    // No row follows 40, while 20 is hidden and 30 deleted, so the way goes round to the first.
    last.reset();
    CHECK(testRun() && first.text.hasFocus() && !first.text.hasSelectedText());
}

TEST("who wrote a name in a control of the program's own goes on in that control")
{
    struct Plan : ICanvas
    {
        using ICanvas::ICanvas;
        Boolean isTabStop() const override { return true; }
    };
    TestFrame frame, other;
    ISetCanvas form(100, &frame, &frame);
    Plan plan(10, &form, &form);
    IEntryField owner(20, &form, &form);
    owner.enableTabStop();
    frame.setClient(&form).show();
    other.show();
    // In the second round another frame has the focus while the field is deleted. The place must
    // be remembered all the same: when the frame gets the focus again it goes to plan, which held
    // the field, and not to owner.
    for (const bool isAway : {false, true}) {
        check::Case label(isAway);
        frame.setFocus();
        auto name = std::make_unique<IEntryField>(11, &plan, &plan, IRectangle(0, 0, 80, 20));
        name->setFocus();
        CHECK(testRun() && name->hasFocus());
        if (isAway)
            other.setFocus();
        name.reset();
        frame.setFocus();
        CHECK(testRun() && plan.hasFocus());
    }
}

TEST("a frame that has the focus before it shows gives it to its client")
{
    TestFrame frame;
    ISetCanvas client(100, &frame, &frame);
    IPushButton button(1, &client, &client);
    button.setText("~Go");
    frame.setClient(&client);
    Commands commands;
    commands.handleEventsFor(&frame);
    // The focus is given before the frame is visible. That the button's mnemonic works afterwards
    // shows that the keys arrive in the client.
    frame.setFocus().show();
    CHECK(testRun());
    testStroke("Alt+g");
    CHECK(testRun());
    CHECK_EQUAL(commands.heard, "1");
    commands.stopHandlingEventsFor(&frame);
}

TEST("a frame gives the focus to what lies in its canvases, also when none of them is its client")
{
    TestFrame frame;
    ISetCanvas canvas(100, &frame, &frame, {0, 0, 200, 100});
    IEntryField field(1, &canvas, &canvas, {}, IEntryField::defaultStyle() | tabStop);
    frame.show();
    CHECK(testRun() && field.hasFocus());
}

TEST("a spin button that is disabled while the user is in it hands the keyboard on")
{
    TestFrame frame;
    ISetCanvas client(100, &frame, &frame);
    ITextSpinButton spin(1, &client, &client);
    IPushButton button(2, &client, &client);
    spin.enableTabStop();
    button.enableTabStop();
    frame.setClient(&client);
    frame.show();
    spin.setFocus();
    CHECK(testRun() && !button.hasFocus());
    spin.disable();
    CHECK(testRun() && button.hasFocus());
}

TEST("who presses Tab in a form while that is disabled goes on there where he was")
{
    Form form;
    for (IWindow* row : {&form.upper, &form.lower})
        row->disable();
    // With both rows disabled no tab stop is left and the client itself holds the focus. The later
    // Shift_L only asks for the state: check box 1 has the focus back without another Tab.
    form.after("Tab");
    CHECK(form.client.hasFocus());
    for (IWindow* row : {&form.upper, &form.lower})
        row->enable();
    CHECK_EQUAL(form.after("Shift_L"), "1!5");
}

TEST("who is in a control that is out of use for a while goes on there afterwards, and what he "
     "types "
     "meanwhile replaces nothing")
{
    TestFrame frame, other;
    ISetCanvas client(100, &frame, &frame);
    IEntryField first(1, &client, &client), field(2, &client, &client);
    IListBox list(3, &client, &client);
    ITextSpinButton spin(4, &client, &client);
    IEntryField last(5, &client, &client);
    const std::initializer_list<IControl*> form = {&first, &field, &list, &spin, &last};
    for (IControl* control : form)
        control->enableTabStop();
    first.setText("Ada");
    last.setText("Gold");
    frame.setClient(&client).show();

    // WinIsChild is also true for the window itself, so this covers controls that have the focus
    // themselves as well as those where an inner window has it.
    const auto isIn = [](const IWindow& control) {
        return WinIsChild(WinQueryFocus(WINDOW_DESKTOP), control.handle());
    };
    for (IControl* control : {form.begin()[1], form.begin()[2], form.begin()[3]}) {
        const check::Case name(control->id());
        control->setFocus();
        CHECK(testRun() && isIn(*control));
        for (IControl* each : form)
            each->disable();
        CHECK(testRun());
        for (IControl* each : form)
            each->enable();
        CHECK(testRun() && isIn(*control));
        // No messages run between hiding and showing, and the focus must still be in the control
        // afterwards.
        control->hide().show();
        CHECK(testRun() && isIn(*control));

        control->disable();
        last.setFocus();
        control->enable();
        CHECK(testRun() && last.hasFocus()); // as the program says
        control->setFocus();
    }

    // The loop has left the focus in spin, and last follows it. The "!" must join "Gold" there; as
    // the user has gone on in last, enabling spin doesn't take the focus back.
    spin.disable();
    CHECK(testRun());
    testType("!");
    CHECK(testRun());
    spin.enable();
    CHECK(testRun() && last.hasFocus());
    CHECK(last.text().includes("Gold") && last.text().includes("!"));

    list.setFocus();
    other.show().setFocus();
    CHECK(testRun());
    // list is disabled while the other frame has the focus, so a new place is needed when this
    // frame gets it back: spin, the next after list.
    list.disable();
    frame.setFocus();
    CHECK(testRun() && isIn(spin)); // not in the first field, whose text is selected there
    CHECK(first.text() == "Ada" && !first.hasFocus());
    spin.setFocus();
    other.setFocus();
    CHECK(testRun());
    // With list and last disabled and spin hidden, only first and field are left, and the focus
    // goes to field, the nearer one.
    spin.hide();
    last.disable();
    frame.setFocus();
    CHECK(testRun() && field.hasFocus());
}

TEST("who presses a button once more that is disabled or hidden now changes nothing")
{
    Form form;
    ICustomButton custom(8, &form.lower, &form.lower);
    // The buttons stay out of use as the loop goes on, so after the last round none is left in
    // lower. Space must neither press the button nor reach the check box, and Tab must lead to a
    // control rather than to a canvas.
    for (IButton* button : std::initializer_list<IButton*>{&custom, &form.cancel, &form.ok}) {
        button->setFocus();
        CHECK(testRun() && button->hasFocus());
        button == &form.ok ? button->hide() : button->disable();
        form.after("space");
        CHECK(!form.check.isSelected());
        CHECK_EQUAL(form.commands.heard, "");
        form.after("Tab");
        CHECK(!form.lower.hasFocus() && !form.client.hasFocus());
    }
    form.ok.show();
    form.cancel.enable().setFocus();
    CHECK(testRun());
    form.cancel.disable();
    CHECK_EQUAL(form.after("Left"), "5!5");
    form.help.enable();
    form.cancel.enable().setFocus();
    CHECK(testRun());
    form.cancel.disable();
    CHECK_EQUAL(form.after("Tab"), "7!7"); // what follows it, not the first one
}

TEST("the keys go on from a button that is disabled or hidden now, whoever owns it")
{
    Form form;
    form.help.enable();
    // Only the owner changes here; cancel stays in lower, so its neighbours 5 and 7 must be found
    // by its place there. Three owners, two ways to put it out of use and three keys give 18
    // cases.
    for (IWindow* owner : std::initializer_list<IWindow*>{&form.lower, &form.client, &form.frame})
        for (const bool hides : {false, true})
            for (const auto& [key, place] :
                 {std::pair{"Tab", "7!7"}, {"Shift+Tab", "5!5"}, {"Left", "5!5"}}) {
                const std::string label =
                    std::to_string(owner->id()) + (hides ? " hides " : " ") + key;
                const check::Case name(label.c_str());
                form.cancel.setOwner(owner).enable().show().setFocus();
                CHECK(testRun() && form.cancel.hasFocus());
                hides ? form.cancel.hide() : form.cancel.disable();
                CHECK(testRun());
                CHECK_EQUAL(form.after(key), place);
            }

    // The same without a canvas: the controls lie directly in the frame, and Tab has to go on from
    // the disabled button to last, not to first.
    TestFrame plain;
    IEntryField first(1, &plain, &plain, {0, 60, 90, 80}, IEntryField::defaultStyle() | tabStop);
    IPushButton button(2, &plain, &plain, {0, 30, 90, 50}, tabStop);
    IEntryField last(3, &plain, &plain, {0, 0, 90, 20}, IEntryField::defaultStyle() | tabStop);
    plain.show();
    button.setFocus();
    CHECK(testRun());
    button.disable();
    testStroke("Tab");
    CHECK(testRun() && last.hasFocus());
}

TEST("a button that is disabled while it works has the keyboard again afterwards, unless the user "
     "has gone on")
{
    Form form;
    TestFrame plain;
    IEntryField field(1, &plain, &plain, {0, 0, 90, 20}, IEntryField::defaultStyle() | tabStop);
    IPushButton inFrame(2, &plain, &plain, {0, 30, 90, 60}, tabStop);
    plain.show();
    // One button lies in a canvas, the other directly in a frame. takesLong decides whether
    // messages run while the button is disabled. The second disable must not wipe out the memory
    // that the button had the focus.
    for (IPushButton* button : {&form.cancel, &inFrame})
        for (const bool takesLong : {false, true}) {
            button->setFocus();
            CHECK(testRun());
            button->disable().disable();
            CHECK(!takesLong || testRun());
            button->enable();
            CHECK(testRun() && button->hasFocus());
        }
    inFrame.disable();
    // Tab is the user's own move, so enabling the button afterwards leaves the focus in field.
    testStroke("Tab");
    CHECK(testRun() && field.hasFocus());
    inFrame.enable();
    CHECK(testRun() && field.hasFocus());
    inFrame.setFocus();
    inFrame.disable().hide().enable();
    CHECK(testRun() && !inFrame.hasFocus());
}

TEST("the arrow keys stay in a group and select radio buttons")
{
    Form form;
    form.after("Tab");
    // Focus and selection part at four, which has noCursorSelect: the arrow key leads there, but
    // three stays selected. The next step goes round to two and selects it, index 0 of the group.
    CHECK_EQUAL(form.after("Right"), "3!5");
    CHECK(form.three.isSelected() && !form.two.isSelected());
    CHECK_EQUAL(form.after("Down"), "4!5");
    CHECK(form.three.isSelected() && !form.four.allowsCursorSelect());
    CHECK_EQUAL(form.after("Down"), "2!5");
    CHECK(form.two.isSelected());
    CHECK_EQUAL(form.two.selectedIndex(), 0);
    CHECK_EQUAL(form.after("Left"), "4!5");

    // Num_Lock toggles, so it is pressed twice: in between KP_4 is a digit and moves nothing,
    // afterwards it works as the left arrow, from 4 to 3.
    testStroke("Num_Lock");
    CHECK_EQUAL(form.after("KP_4"), "4!5"); // a digit
    testStroke("Num_Lock");
    CHECK_EQUAL(form.after("KP_4"), "3!5");
}

TEST("the arrow keys pass over what only shows something, disabled controls and canvases")
{
    TestFrame frame;
    ISetCanvas client(100, &frame, &frame);
    IStaticText name(10, &client, &client), street(11, &client, &client);
    IProgressIndicator progress(12, &client, &client, {}, 10);
    IScrollBar bar(13, &client, &client, {0, 9}, 1);
    IEntryField first(1, &client, &client, {}, IEntryField::defaultStyle() | tabStop);
    IEntryField second(2, &client, &client, {}, IEntryField::defaultStyle() | tabStop);
    IRadioButton three(3, &client, &client, {}, radio), four(4, &client, &client, {}, radio);
    ISetCanvas row(14, &client, &client);
    IEntryField inRow(15, &row, &row, {}, IEntryField::defaultStyle() | tabStop);
    row.disableGroup();
    IWindow* const order[] = {&name, &first,  &street, &progress, &bar,
                              &row,  &second, &three,  &four};
    // Each call puts a window behind its siblings, so in the end they stand in the order of the
    // array, whatever order they were created in.
    for (IWindow* window : order)
        window->positionBehindSiblings();
    three.disable();
    frame.setClient(&client);
    frame.show();
    first.setFocus();
    const struct
    {
        const char* key;
        const IWindow& focus;
    } strokes[] = {{"Down", second}, {"Down", four}, {"Down", first}, {"Up", four}, {"Up", second}};
    // From first, Down passes street, progress, bar and row with its field to second, then the
    // disabled three to four, and goes round past name to first.
    for (const auto& expected : strokes) {
        testStroke(expected.key);
        CHECK(testRun());
        CHECK(expected.focus.hasFocus());
    }
    CHECK(four.isSelected() && !three.isSelected());
}

TEST("the tab key leaves the choice in a canvas of radio buttons as it is")
{
    TestFrame frame;
    ISetCanvas client(100, &frame, &frame), choices(101, &client, &client);
    IRadioButton one(1, &choices, &choices, {}, radio | IControl::group | tabStop);
    IRadioButton two(2, &choices, &choices, {}, radio);
    IPushButton next(3, &client, &client, {}, tabStop);
    frame.setClient(&client);
    frame.show();
    frame.setFocus();
    CHECK(testRun());
    CHECK(one.hasFocus() && one.isSelected()); // nothing was selected before
    // Down selects two, the first Tab leads to next, and the second goes round to the canvas,
    // where two is entered because it is selected, though the tab stop is one.
    for (const char* key : {"Down", "Tab", "Tab"}) {
        testStroke(key);
        CHECK(testRun());
    }
    CHECK(two.hasFocus() && two.isSelected());
    // Through these pointers enable and show are each tried with false and then true. While two is
    // out of use Tab goes to one but must not select it: two remains the choice, and gets the
    // focus again once it is back.
    IWindow& (IWindow::*const changes[])(IBase::Boolean) = {&IWindow::enable, &IWindow::show};
    for (const auto change : changes)
        for (const bool isInUse : {false, true}) {
            next.setFocus();
            (two.*change)(isInUse);
            testStroke("Tab");
            CHECK(testRun() && (isInUse ? two : one).hasFocus() && two.isSelected());
        }
}

TEST("the tab key answers no question that has a canvas of its own")
{
    TestFrame frame;
    ISetCanvas client(100, &frame, &frame);
    IPushButton before(1, &client, &client, {}, tabStop);
    ISetCanvas answers(101, &client, &client);
    IRadioButton yes(2, &answers, &answers, {}, radio | IControl::group | tabStop);
    IRadioButton no(3, &answers, &answers, {}, radio);
    IPushButton after(4, &client, &client, {}, tabStop);
    frame.setClient(&client).show();
    // From either side the focus lands on yes, which is the tab stop, even backwards, where no is
    // nearer. Arriving by these keys must not select anything.
    for (const char* key : {"Tab", "Shift+Tab"}) {
        (key == IString("Tab") ? before : after).setFocus();
        testStroke(key);
        CHECK(testRun() && yes.hasFocus() && !yes.isSelected() && !no.isSelected());
    }
}

TEST("the tab key leads to the selected radio button of each group, however that came about")
{
    TestFrame frame;
    ISetCanvas client(100, &frame, &frame);
    IPushButton before(1, &client, &client, {}, tabStop);
    IRadioButton one(2, &client, &client);
    auto two = std::make_unique<IRadioButton>(3, &client, &client);
    IRadioButton three(4, &client, &client), four(5, &client, &client);
    two->select();
    one.enableTabStop();
    // enableGroup on three starts a second group. The tab stops are one and three, but Tab must
    // enter the groups at the selected two and four.
    three.enableTabStop().enableGroup();
    four.disableAutoSelect().select();
    frame.setClient(&client).show();
    CHECK(testRun() && before.hasFocus());
    const auto checkNext = [](const IWindow& expected) {
        testStroke("Tab");
        CHECK(testRun() && expected.hasFocus());
    };
    checkNext(*two);
    checkNext(four);
    checkNext(before);
    // With two deleted the first group has no selected button, and its tab stop counts again.
    two.reset();
    checkNext(one);
}

TEST("a radio button may end its frame when the arrow keys select it")
{
    auto frame = std::make_unique<TestFrame>();
    auto client = std::make_unique<ISetCanvas>(100, frame.get(), frame.get());
    auto one = std::make_unique<IRadioButton>(1, client.get(), client.get(), IRectangle(),
                                              radio | IControl::group | tabStop);
    auto two = std::make_unique<IRadioButton>(2, client.get(), client.get(), IRectangle(), radio);
    frame->setClient(client.get());
    frame->show();
    frame->setFocus();
    CHECK(testRun());
    struct Ending : ISelectHandler
    {
        Boolean selected(IControlEvent&) override { return end(), true; }
        std::function<void()> end;
    } ending;
    // Deletes the windows from the inside out while the key that led here is still being handled,
    // so the code that called the handler must not touch them afterwards. The handler itself is a
    // local object and outlives them.
    ending.end = [&] {
        two.reset();
        one.reset();
        client.reset();
        frame.reset();
    };
    ending.handleEventsFor(two.get());
    testStroke("Down");
    testRun();
    CHECK(!frame);
}

TEST("a control may go as soon as it gets the focus")
{
    TestFrame frame;
    ISetCanvas client(100, &frame, &frame);
    auto shy = std::make_unique<IPushButton>(1, &client, &client, IRectangle(), tabStop);
    TestHandler ending(WM_SETFOCUS, [&](IEvent&) {
        // Deletes the button inside its own WM_SETFOCUS. Returning false doesn't end the event
        // here, so what follows must cope with a window that has gone.
        shy.reset();
        return false;
    });
    ending.handleEventsFor(shy.get());
    frame.setClient(&client);
    frame.show();
    frame.setFocus();
    CHECK(testRun());
    CHECK(!shy);
}

TEST("Enter presses the button with the focus, else the frame's default button")
{
    Form form;
    // The ids add up over the test. Check box 1 has the focus at first, so Return presses the
    // default button, 5. Shift+Tab goes round to cancel, which is pressed itself, 6; Tab leads
    // back to 1, and Return gives 5 again.
    form.after("Return");
    CHECK_EQUAL(form.commands.heard, "5");
    form.after("Shift+Tab");
    form.after("Return");
    CHECK_EQUAL(form.commands.heard, "56");
    form.after("Tab");
    form.after("Return");
    CHECK_EQUAL(form.commands.heard, "565");
    form.after("Shift+Tab");
    click(middleOf(form.check.handle()));
    form.after("Return");
    CHECK_EQUAL(form.commands.heard, "5655");

    form.after("Shift+Tab");
    // ok is made the default while cancel has the focus, yet Return still presses cancel. Once ok
    // is hidden, Return on the check box presses nothing.
    form.ok.enableDefault();
    form.after("Return");
    CHECK_EQUAL(form.commands.heard, "56556");
    form.ok.hide();
    form.after("Tab");
    form.after("Return");
    CHECK_EQUAL(form.commands.heard, "56556");
    form.cancel.setFocus();
    form.client.disable(); // while the program works
    form.after("Return");
    CHECK_EQUAL(form.commands.heard, "56556");
}

TEST("Enter in a field doesn't press the button that had the focus while the canvas was laid out")
{
    for (const bool isDefault : {false, true}) {
        TestFrame frame;
        ISetCanvas client(100, &frame, &frame);
        IEntryField field(1, &client, &client, {}, IEntryField::defaultStyle() | tabStop);
        IPushButton button(2, &client, &client, {},
                           isDefault ? tabStop | IPushButton::defaultButton : tabStop);
        Commands commands;
        commands.handleEventsFor(&frame);
        frame.setClient(&client);
        // The button has the focus during the first layout and again when the longer text calls
        // for another one. Neither may leave it as the default after the focus has moved on.
        button.setFocus();
        frame.show();
        CHECK(testRun());
        click(middleOf(button.handle()));
        button.setText("Another text"); // which takes more room
        CHECK(testRun());
        click(middleOf(field.handle()));
        testStroke("Return");
        CHECK(testRun());
        // The click gives the first 2. Return in field adds another only if the button is the
        // default by its style.
        CHECK_EQUAL(commands.heard, isDefault ? "22" : "2");
        commands.stopHandlingEventsFor(&frame);
    }
}

TEST("Enter presses the default button of the notebook page in sight, whatever other pages have")
{
    struct Page : ISetCanvas
    {
        explicit Page(unsigned long number, INotebook& book)
            : ISetCanvas(number * 10, &book, &book), field(number * 10 + 1, this, this),
              add(number * 10 + 2, this, this), remove(number * 10 + 3, this, this)
        {
            field.enableTabStop();
            add.enableTabStop();
            remove.enableTabStop();
        }
        IEntryField field;
        IPushButton add, remove;
    };
    TestFrame frame;
    INotebook book(9, &frame, &frame);
    // Each Page is built in place in the array; since C++17 nothing is copied here, which matters
    // because the controls have been given their page's address.
    Page pages[] = {Page(1, book), Page(2, book), Page(3, book)};
    using Settings = INotebook::PageSettings;
    for (Page& page : pages)
        book.addLastPage(Settings("Page", nullptr, Settings::autoPageSize), &page);
    pages[0].add.enableDefault();
    pages[1].add.enableDefault();
    Commands commands;
    commands.handleEventsFor(&frame);
    frame.setClient(&book).show();

    // Each time the page is left with the focus on the other button.
    auto pressOn = [&](int number) {
        Page& page = pages[number - 1];
        IPageHandle handle = book.firstPage();
        for (int i = 1; i < number; ++i)
            handle = book.nextPage(handle);
        book.turnToPage(handle);
        page.field.setFocus();
        // On page 1 Return in the field presses add, 12; two Tabs lead past add to remove, and
        // Return presses that, 13. Page 3 has no default button, so only 33 comes.
        for (const char* key : {"Return", "Tab", "Tab", "Return"}) {
            testStroke(key);
            CHECK(testRun());
        }
        return std::exchange(commands.heard, "");
    };
    // The second round comes back to pages that were left with the focus on remove, which must not
    // have become their default.
    for (int round = 0; round < 2; ++round) {
        CHECK_EQUAL(pressOn(1), "1213");
        CHECK_EQUAL(pressOn(2), "2223");
        CHECK_EQUAL(pressOn(3), "33");
    }
    commands.stopHandlingEventsFor(&frame);
}

TEST("mnemonics reach the controls in use in all canvases, and a text's the control after it")
{
    Form form;
    form.after("Tab");
    // Ctrl+c is no mnemonic and changes nothing, while the plain letter moves the focus to cancel
    // and presses it. The mnemonic of the text "~Name" goes to the control after it, check, which
    // is toggled as well.
    CHECK_EQUAL(form.after("Ctrl+c"), "2!5");
    CHECK_EQUAL(form.after("c"), "6!6");
    CHECK_EQUAL(form.commands.heard, "6");
    CHECK_EQUAL(form.after("Alt+w"), "2!5");
    CHECK_EQUAL(form.after("n"), "1!5");
    CHECK(form.check.isSelected());
    form.after("k");
    CHECK(!form.check.isSelected());
    form.commands.heard = "";
    // Hidden, in a disabled canvas, or disabled itself: in each state the letter must leave the
    // focus on 1 and send no command.
    form.cancel.hide();
    CHECK_EQUAL(form.after("c"), "1!5");
    form.cancel.show();
    form.lower.disable();
    CHECK_EQUAL(form.after("c"), "1!5");
    form.lower.enable();
    form.cancel.disable();
    CHECK_EQUAL(form.after("c"), "1!5");
    CHECK_EQUAL(form.commands.heard, "");
    // This is the code of the letter marked in ok's new text. It is shifted by 32 bits below, so
    // unsigned long must have 64. Sent once as a character and once with Alt, it presses ok both
    // times: "55".
    static constexpr unsigned long umlaut = 0xF6;
    form.ok.setText("~\u00F6ffnen");
    form.commands.heard = "";
    for (unsigned long flags : {KEY_CHARACTER, KEY_ALT})
        form.client.sendEvent(WM_CHAR, flags, umlaut << 32 | 0xB6C3);
    CHECK(testRun());
    CHECK_EQUAL(form.commands.heard, "55");
}

TEST("the mnemonic of a disabled field neither presses a button behind it nor leads there")
{
    TestFrame frame;
    ISetCanvas client(100, &frame, &frame);
    ICheckBox first(4, &client, &client, {}, ICheckBox::defaultStyle() | tabStop);
    IStaticText name(1, &client, &client, {}, IStaticText::defaultStyle() | IStaticText::mnemonic);
    IEntryField field(2, &client, &client, {}, IEntryField::defaultStyle() | tabStop);
    IPushButton remove(3, &client, &client, {}, tabStop);
    name.setText("~Name");
    field.disable();
    Commands commands;
    commands.handleEventsFor(&frame);
    frame.setClient(&client).show();
    // The mnemonic of name belongs to field, the control after it. As that is disabled, the search
    // must end there instead of going on to remove, and the focus stays on first.
    for (const char* key : {"n", "Alt+n"}) {
        testStroke(key);
        CHECK(testRun() && first.hasFocus());
        CHECK_EQUAL(commands.heard, "");
    }
    commands.stopHandlingEventsFor(&frame);
}

TEST("a letter that is typed into a locked text is no mnemonic")
{
    TestFrame frame;
    ISetCanvas client(100, &frame, &frame);
    IEntryField line(1, &client, &client);
    IMultiLineEdit lines(2, &client, &client);
    ITextSpinButton months(3, &client, &client);
    IPushButton remove(4, &client, &client);
    months.addAsLast("May").spinTo(0);
    line.disableDataUpdate();
    lines.disableDataUpdate();
    months.disableDataUpdate();
    remove.setText("Re~move");
    Commands commands;
    commands.handleEventsFor(&frame);
    frame.setClient(&client).show();
    for (IWindow* text : std::initializer_list<IWindow*>{&line, &lines, &months}) {
        text->setFocus();
        // The focus may lie in a window inside the control, so its handle is taken here and
        // compared after each key.
        const WindowHandle focus = WinQueryFocus(WINDOW_DESKTOP);
        for (const char* key : {"m", "Ctrl+m"}) {
            testStroke(key);
            CHECK(testRun());
            CHECK_EQUAL(commands.heard, "");
            CHECK_EQUAL(WinQueryFocus(WINDOW_DESKTOP), focus);
        }
        // With Alt the letter is a mnemonic even in a text and presses remove, 4. That may move
        // the focus, so each round sets it anew.
        testStroke("Alt+m");
        CHECK(testRun());
        CHECK_EQUAL(std::exchange(commands.heard, ""), "4");
    }
    commands.stopHandlingEventsFor(&frame);
}

TEST("Tab selects a field's text, and Esc cancels what is shown modally")
{
    TestFrame owner;
    IFrameWindow dialog(TestFrame::screenId(), nullptr, &owner, {100, 100, 500, 400});
    ISetCanvas client(100, &dialog, &dialog);
    IEntryField one(1, &client, &client, {}, IEntryField::defaultStyle() | tabStop);
    IEntryField two(2, &client, &client, {}, IEntryField::defaultStyle() | tabStop);
    one.setText("20");
    two.setText("20");
    dialog.setClient(&client);

    struct Closer : ICommandHandler
    {
        Boolean command(ICommandEvent& event) override
        {
            static_cast<IFrameWindow*>(event.window())->dismiss(event.commandId());
            return true;
        }
    } closer;
    closer.handleEventsFor(&dialog);
    const auto stroke = [](const char* keys) { return [=] { testStroke(keys); }; };
    // showModally returns only after the dialog has been dismissed, so the user's steps have to be
    // lined up before the call.
    const BusyUser user({stroke("5"), stroke("Tab"), stroke("6"), [&] { two.setFocus(); },
                         stroke("7"), stroke("Escape")});
    CHECK_EQUAL(dialog.showModally(), 2);
    // Fields are entered with their text selected: 5 replaces the 20 in one, and after Tab 6
    // replaces that in two. The program's setFocus on two, which has the focus already, selects
    // nothing, so 7 is added: "67". Escape arrives as command 2.
    CHECK_EQUAL(one.text() + " " + two.text(), "5 67");

    // Nor does the user have to press a key first, unless the program has chosen a place.
    for (const unsigned long place : {0, 1}) {
        one.setText("20").setFocus();
        // With the cursor at 0 the text is selected when the dialog shows, and 5 replaces it. A
        // cursor at 1 is kept, so 5 goes between 2 and 0: "250".
        one.setCursorPosition(place);
        const BusyUser typist({stroke("5"), stroke("Escape")});
        CHECK_EQUAL(dialog.showModally(), 2);
        CHECK_EQUAL(one.text(), place ? "250" : "5");
    }
}
