/*
 * Drives a combo box in a frame window with keystrokes, clicks and direct calls, then checks its
 * text, its selection, its list and the news that others receive of them. A Fixture fills the box
 * with three fruits, shows the frame and hands the box the focus, so a test can send keys at once.
 * Keys go through stroke(), which calls testRun() before it returns, and the checks come after
 * that. Tests that need another type of combo box pass its style to the Fixture.
 */
#include "platform/controls/combobox.h"
#include "check.h"
#include "icombobx.hpp"
#include "ictlhdr.hpp"
#include "ifont.hpp"
#include "iobservr.hpp"
#include "ipopmenu.hpp"
#include "ispinbut.hpp"
#include "ispinnum.hpp"
#include "tests/frame/testframe.h"

// The members are built in this order and destroyed in reverse: the frame must exist before the
// controls that name it as parent and owner.
struct Fixture
{
    TestFrame frame;
    IComboBox box;
    IEntryField next{
        2, &frame, &frame, {10, 200, 200, 230}, IEntryField::defaultStyle() | IControl::tabStop};

    explicit Fixture(const IComboBox::Style& type)
        : box(1, &frame, &frame, {10, 10, 200, 150}, type | IWindow::visible | IControl::tabStop)
    {
        static const char* const fruit[] = {"apple", "banana", "cherry"};
        // The tests count on these indexes: apple 0, banana 1, cherry 2.
        box.add(0, fruit, 3);
        frame.show();
        box.setFocus();
        CHECK(testRun());
    }
};

static void stroke(const char* key)
{
    testStroke(key);
    CHECK(testRun());
}

TEST("the user chooses from the list, and observers and handlers hear of it")
{
    // Static, since the member functions of a local struct cannot use an automatic variable of the
    // test around it.
    static std::string heard;
    heard.clear();
    struct ListHandler : IShowListHandler
    {
        Boolean listShown(IControlEvent&) override { return heard += "list ", true; }
    } lists;
    struct Choices : ISelectHandler
    {
        Boolean selected(IControlEvent&) override { return heard += "selected ", true; }
        Boolean enter(IControlEvent&) override { return heard += "enter ", true; }
    } choices;
    Fixture f(IComboBox::dropDownType);
    // The handlers sit on the frame, which owns the box, and not on the box itself.
    lists.handleEventsFor(&f.frame);
    choices.handleEventsFor(&f.frame);
    Listener listener(f.box);
    // Alt+Down opens the list, the first Down selects item 0, the second item 1, and Return
    // chooses it. That gives one "list", two "selected" and one "enter".
    for (const char* key : {"Alt+Down", "Down", "Down", "Return"})
        stroke(key);
    CHECK_EQUAL(heard, "list selected selected enter ");
    CHECK(f.box.selection() == 1 && f.box.text() == "banana" && !f.box.isListShowing());
    for (const char* id : {"ITextControl::text", "IBaseComboBox::select", "IBaseComboBox::enter"})
        CHECK(listener.hasHeard(id));

    // The typed letter takes the place of the whole text "banana", and as "x" is no item, nothing
    // stays selected.
    testType("x");
    CHECK(testRun());
    CHECK(f.box.text() == "x" && f.box.numberOfSelections() == 0);
    CHECK_EQUAL(f.box.select(2).text(), "cherry");
}

TEST("observers hear when the user comes to a control with a field of its own, and when he leaves")
{
    Fixture f(IComboBox::dropDownType);
    INumericSpinButton count(3, &f.frame, &f.frame, {10, 240, 100, 270},
                             INumericSpinButton::defaultStyle() | IControl::tabStop);
    ISpinButton either(4, &f.frame, &f.frame, {150, 240, 240, 270},
                       ISpinButton::defaultStyle() | IControl::tabStop);
    struct Focus : IObserver
    {
        IObserver& dispatchNotificationEvent(const INotificationEvent& event) override
        {
            // The event data tells the direction: nonzero when the focus arrives, zero when it
            // leaves.
            if (event.id() == IWindow::focusId)
                heard += event.eventData() ? "in " : "out ";
            return *this;
        }
        std::string heard;
    } focus;
    f.next.setFocus();
    for (IWindow* control : std::initializer_list<IWindow*>{&f.box, &count, &either}) {
        control->enableNotification().addObserver(focus);
        control->setFocus();
        f.next.setFocus();
        // Heights count from the lower edge, so this point lies 10 pels below the top, where a
        // combo box has its field and not its list.
        const IPoint inField(10, control->size().height() - 10);
        click(IWindow::mapPoint(inField, control->handle(), WINDOW_DESKTOP).asPOINTL());
        f.next.setFocus();
        // One "in out" comes from setFocus() and one from the click. The exchange also empties the
        // record for the next control.
        CHECK_EQUAL(std::exchange(focus.heard, {}), "in out in out ");
        // The observer is destroyed before the controls, so none of them may keep it.
        control->removeObserver(focus);
        f.next.setFocus();
    }
}

TEST("an item that is longer than the field's limit stays selected")
{
    for (const auto& type :
         {IComboBox::simpleType, IComboBox::dropDownType, IComboBox::readOnlyDropDownType}) {
        Fixture f(type);
        // With four characters "banana" shows as "bana", yet item 1 stays selected, and Down goes
        // on from there to item 2. A text set by the program that is no cut item, such as "che",
        // does end the selection.
        f.box.setLimit(4);
        CHECK(f.box.select(1).selection() == 1 && f.box.text() == "bana");
        stroke("Down");
        CHECK(f.box.selection() == 2 && f.box.text() == "cher");
        f.box.setText("che");
        CHECK_EQUAL(f.box.selection(), -1);
    }
}

TEST("a list drops down with the selected item in sight")
{
    Fixture f(IComboBox::dropDownType);
    for (int item = 0; item < 50; ++item)
        f.box.addAsLast("item");
    f.box.select(40).showList();
    // With 53 items, item 40 is in sight only if the top row is not below it and not far above it.
    CHECK(f.box.top() > 20 && f.box.top() <= 40);
}

TEST("each type has its own list")
{
    const struct
    {
        IComboBox::Style style;
        IComboBox::ComboType type;
        bool isWriteable;
    } cases[] = {
        {IComboBox::simpleType, IComboBox::simple, true},
        {IComboBox::dropDownType, IComboBox::dropDown, true},
        {IComboBox::readOnlyDropDownType, IComboBox::readOnlyDropDown, false},
    };
    for (const auto& one : cases) {
        check::Case name(one.type);
        Fixture f(one.style);
        const bool isSimple = one.type == IComboBox::simple;
        f.box.enableAutoScroll().enableMargin(); // other meanings of the same bits
        CHECK_EQUAL(f.box.comboType(), one.type);
        CHECK_EQUAL(f.box.isWriteable(), one.isWriteable);
        CHECK_EQUAL(f.box.isListShowing(), isSimple);
        CHECK(f.box.showList().isListShowing());
        // The list of the simple type is part of the window, so hideList() leaves it showing; the
        // other two types close theirs.
        CHECK_EQUAL(f.box.hideList().isListShowing(), isSimple);
        CHECK_THROWS(IInvalidRequest, f.box.setAlignment(IEntryField::right));
    }
    TestFrame frame;
    try {
        IComboBox(1, &frame, &frame).setAlignment(IEntryField::right);
    } catch (const IInvalidRequest& error) {
        // The message names IBaseComboBox, although the call is made on an IComboBox.
        CHECK(std::string(error.text()).starts_with("IBaseComboBox "));
    }
    // A style without one of the three types is refused, and so is a box without a parent and
    // owner.
    CHECK_THROWS(IInvalidParameter, IComboBox(1, &frame, &frame, {}, IWindow::visible));
    CHECK_THROWS(IInvalidParameter, IComboBox(1, nullptr, nullptr));
}

TEST("items come and go without the text, unless it is told to follow")
{
    Fixture f(IComboBox::simpleType);
    Listener listener(f.box);
    // An index past the end means the end, here 3. "avocado" then sorts in between apple and
    // banana, at 1.
    CHECK(f.box.add(1000, "end") == 3 && f.box.addAscending("avocado") == 1);
    // The item becomes "Apple" while the field keeps the "apple" that it took when the item was
    // selected; the third argument below makes the field follow.
    CHECK(f.box.select(0).setItemText(0, "Apple").text() == "apple");
    f.box.select(1).setItemText(0, "APPLE", true).setItemText(1, "Avocado", true);
    CHECK_EQUAL(f.box.text(), "Avocado");
    IComboBox::Cursor cursor(f.box, IComboBox::Cursor::allItems);
    // After the removal the cursor stands on the item that moved up into the gap.
    CHECK(cursor.setToFirst() && f.box.removeAt(cursor).elementAt(cursor) == "Avocado");
    CHECK(f.box.removeAll().isEmpty() && !cursor.isValid() && f.box.text() == "Avocado");
    CHECK(listener.hasHeard("IComboBox::add") && listener.hasHeard("IComboBox::remove"));
    CHECK_THROWS(IInvalidParameter, f.box.itemText(0));
}

TEST("without a selection a field that shows only items is empty, and others keep their text")
{
    Fixture choice(IComboBox::readOnlyDropDownType), free(IComboBox::dropDownType);
    CHECK_EQUAL(choice.box.select(1).deselectAll().text(), "");
    CHECK_EQUAL(choice.box.select(1).deselect(1).text(), "");
    CHECK_EQUAL(free.box.select(1).deselectAll().text(), "banana");
}

TEST("a list that drops down takes no room in a layout")
{
    Fixture simple(IComboBox::simpleType), drop(IComboBox::dropDownType);
    const long line = IFont(&drop.box).maxCharHeight();
    // The list hangs below the window's origin, four rows and one pel deep by default: with
    // letters 16 high, from -65 to 0. The simple type counts the same amount in its minimum height
    // instead.
    CHECK(drop.box.defaultEmptyRectangle() == IRectangle(0, -4 * line - 1, 0, 0));
    CHECK_EQUAL(simple.box.minimumSize().height() - drop.box.minimumSize().height(), 4 * line + 1);
    drop.box.setMinimumRows(6);
    CHECK(drop.box.defaultEmptyRectangle() == IRectangle(0, -6 * line - 1, 0, 0));

    // The place in a layout keeps the window's top, left and right edges but is only as high as
    // the field.
    const IRectangle window = drop.box.rect(), place = drop.box.layoutRectangle();
    CHECK(place.topRight() == window.topRight() && place.left() == window.left());
    CHECK_EQUAL(place.height(), drop.box.minimumSize().height());

    // All rows are in sight in a window of the smallest size.
    simple.box.sizeTo(simple.box.minimumSize());
    // "date" is the fourth item; if fewer than four rows fitted, selecting it would scroll the
    // list and top() would not be 0.
    simple.box.select(simple.box.addAsLast("date"));
    CHECK_EQUAL(simple.box.top(), 0);
    CHECK(simple.box.layoutRectangle() == simple.box.rect());
}

TEST("a font that is given to the field is for the whole combo box")
{
    Fixture f(IComboBox::simpleType);
    const WindowHandle field = WinWindowFromID(f.box.handle(), CBID_EDIT);
    const char font[] = "20.Helv";
    // The size includes the closing zero of the font name.
    WinSetPresParam(field, PP_FONT, sizeof font, font);
    CHECK_EQUAL(IFont(&f.box).pointSize(), 20);
    char own[100];
    // A length of zero means that the field holds no font of its own: it takes the one that went
    // to the combo box.
    CHECK(!WinQueryPresParam(field, PP_FONT, 0, nullptr, sizeof own, own, PRESPARAM_OWN));
}

TEST("a combo box that is disabled hands the focus on")
{
    Fixture f(IComboBox::dropDownType);
    // The fixture gave the box the focus, so disabling it must pass the focus to the other tab
    // stop.
    f.box.disable();
    CHECK(f.next.hasFocus() && !f.box.isWriteable());
    CHECK(f.box.enable().isWriteable());
}

TEST("a menu that comes up closes the list that is down")
{
    Fixture f(IComboBox::dropDownType);
    IPopUpMenu menu(&f.frame, 1);
    menu.addText(11, "Print");
    stroke("F4");
    CHECK(f.box.isListShowing());
    menu.show({300, 300});
    CHECK(!f.box.isListShowing());
    stroke("Escape");
    // Once the menu is gone, no window may still hold the mouse.
    CHECK_EQUAL(WinQueryCapture(WINDOW_DESKTOP), 0);
}
