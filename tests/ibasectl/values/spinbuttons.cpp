/*
 * Drives spin buttons in a test window and checks the values, texts, styles and exceptions that
 * come of it. Each test builds its own parent window and works on it either through the methods of
 * the buttons or through testClick, whose effect is checked only after testRun. Numeric buttons
 * are tried on range and wrapping, text buttons on their list and its cursors, and ISpinButton on
 * both, since it switches between the two kinds. The tests on size and font also ask the field
 * inside the button, under the id SPIN_FIELD.
 */
#include "check.h"
#include "icolor.hpp"
#include "ientryfd.hpp"
#include "iexcept.hpp"
#include "ifont.hpp"
#include "iobservr.hpp"
#include "ispinbut.hpp"
#include "ispinhdr.hpp"
#include "ispinnum.hpp"
#include "ispintxt.hpp"
#include "platform/controls/entryfield.h"
#include "platform/controls/spinbutton.h"
#include "tests/window/testwindow.h"
#include <string>

TEST("a numeric spin button keeps to its range, whoever spins it")
{
    TestWindow parent(nullptr, {0, 0, 300, 200});
    struct : ISpinHandler
    {
        // The comma operator adds the event to the log and still returns true, by which a handler
        // says that the event is dealt with.
        Boolean upArrow(IControlEvent&) override { return heard += "up ", true; }
        Boolean spinEnded(IControlEvent&) override { return heard += "end ", true; }
        std::string heard;
    } handler;
    handler.handleEventsFor(&parent);
    INumericSpinButton spin(5, &parent, &parent, {10, 10, 100, 40});
    // The range comes first, because spinTo refuses a number outside the range that is set at that
    // moment.
    spin.setRange({1, 12}).spinTo(11);
    CHECK(spin.range() == IRange(1, 12) && spin.value() == 11 && spin.isValid());
    testClick(93, 30, 1);
    testClick(93, 30, 1);
    testRun();
    // Two clicks lead from 11 to 12 and then round to 1. Each click logs one "up " and one "end ".
    CHECK(spin.value() == 1 && handler.heard == "up end up end "); // round
    // Down from 1 wraps as well: 12, then 11.
    spin.spinDown(2);
    CHECK_EQUAL(spin.value(), 11);
    // Unlike spinTo, setValue takes a number outside the range, and only isValid tells.
    spin.setValue(99);
    CHECK(spin.value() == 99 && !spin.isValid());
    // With true as second argument 50 is no error. The button leaves 99 and is back at 11, the
    // last number within the range that it had.
    spin.spinTo(50, true);
    CHECK_EQUAL(spin.value(), 11);
    CHECK_THROWS(IInvalidParameter, spin.spinTo(50));
    // This is 2 to the power of 32, plus 5. Cut to 32 bits it would be 5 and pass as within 1 to
    // 12, so the test must be made on the whole long.
    CHECK_THROWS(IInvalidParameter, spin.spinTo(0x100000005)); // not 5
    // The second number is one more than a signed 32-bit integer holds. Both must be refused with
    // the same error id.
    for (const long refused : {50L, 0x80000000L})
        try {
            spin.spinTo(refused);
        } catch (const IInvalidParameter& error) {
            CHECK_EQUAL(error.errorId(), 4100);
        }
    CHECK_THROWS(IInvalidParameter, spin.setRange({3, 2}));

    INumericSpinButton servant(6, &parent, &parent, {110, 10, 200, 40},
                               IBaseSpinButton::servant | INumericSpinButton::defaultStyle());
    servant.setRange({0, 59}).spinTo(30);
    servant.setMaster(spin);
    CHECK(servant.isServant() && spin.isMaster());
    // The two are already tied the other way round, so a servant cannot become the master of its
    // own master.
    CHECK_THROWS(IInvalidRequest, spin.setMaster(servant));
    servant.setFocus();
    // The click hits the master's rectangle, but the servant has the focus. So the servant goes
    // from 30 to 31 and the master stays at 11.
    testClick(93, 30, 1);
    testRun();
    CHECK(servant.value() == 31 && spin.value() == 11);
    CHECK_THROWS(IInvalidRequest, ITextSpinButton(5, &parent));

    INumericSpinButton minute(7, &parent, &parent, {210, 10, 290, 40},
                              INumericSpinButton::padWithZeros |
                                  INumericSpinButton::defaultStyle());
    // value() gives only the number, so the zeros in front have to be read from the entry field.
    const IEntryField minuteField(minute.id(), &minute);
    CHECK_EQUAL(minute.setRange({0, 59}).setValue(5).value(), 5);
    CHECK_EQUAL(minuteField.text(), "05");
    // 75 is outside 0 to 59 but setValue takes it, and with two digits it needs no zero.
    minute.setValue(75);
    CHECK_EQUAL(minuteField.text(), "75");

    // The smallest width depends on the limit, so it is taken before the limit becomes 3.
    const long width = spin.minimumSize().width();
    spin.setLimit(3).setAlignment(IBaseSpinButton::center).disableDataUpdate().disableBorder();
    CHECK(spin.minimumSize().width() < width && spin.alignment() == IBaseSpinButton::center);
    CHECK(!spin.isWriteable() && !spin.hasBorder());
    // The handler is declared after the parent and so is destroyed before it. It must be detached
    // while both exist.
    handler.stopHandlingEventsFor(&parent);
}

TEST("a text spin button leads through its texts, which cursors change")
{
    TestWindow parent(nullptr, {0, 0, 300, 200});
    ITextSpinButton spin(5, &parent, &parent, {10, 10, 100, 40});
    // Walks the list with a cursor of its own and puts a blank after each text, so that one string
    // shows both order and number.
    const auto all = [&] {
        std::string texts;
        ITextSpinButton::Cursor cursor(spin);
        for (bool more = cursor.setToFirst(); more; more = cursor.setToNext())
            texts += std::string(spin.elementAt(cursor)) + " ";
        return texts;
    };
    const char* const first[] = {"b", "c", "d"};
    // The three texts go in at index 0, before "e". Index 99 is past the end and puts "z" last.
    spin.addAsLast("e").add(first, 0, 3).addAsFirst("a").add("z", 99);
    CHECK_EQUAL(all(), "a b c d e z ");
    // With false, case does not count: "D" finds "d", and one step up is "e". Without it "D" is
    // refused, as checked below.
    spin.spinTo("D", false).spinUp();
    CHECK_EQUAL(spin.text(), "e");
    CHECK_EQUAL(spin.spinTo(1u).spinTo(0).text(), "a");
    CHECK_THROWS(IInvalidParameter, spin.spinTo("D"));
    CHECK(spin.isValid(true) && !spin.setText("other").isValid(true));

    // A new cursor stands nowhere. From there setToNext goes to the first text and setToPrevious
    // to the last.
    ITextSpinButton::Cursor one(spin), other(spin);
    CHECK(one.setToNext() && other.setToPrevious());
    spin.replaceAt("A", one).replaceAt("Z", other);
    CHECK(one.isValid() && other.isValid() && spin.elementAt(one) == "A");
    // The list now begins A, a1, a2, b. The cursor that was handed in follows the text added last,
    // while the other one becomes invalid.
    spin.addAsNext("a2", one).add("a1", one);
    CHECK(spin.elementAt(one) == "a1" && !other.isValid());
    // Removing moves the cursor on to the text that follows, here "a2".
    spin.removeAt(one);
    CHECK_EQUAL(spin.elementAt(one), "a2");
    CHECK_EQUAL(all(), "A a2 b c d e Z ");
    // Behind the last text nothing follows, so here the cursor becomes invalid.
    CHECK(one.setToLast());
    spin.removeAt(one);
    CHECK(!one.isValid());
    CHECK_THROWS(IInvalidParameter, spin.removeAt(one));
    // Six texts are left, with indexes 0 to 5, so 6 is the first one outside.
    CHECK_THROWS(IInvalidParameter, spin.elementAt(6));
    CHECK(spin.removeAll().text() == "" && !one.setToFirst());
}

TEST("a text that only the limit cuts is one of the spin button's own")
{
    TestWindow parent(nullptr, {0, 0, 300, 200});
    ITextSpinButton spin(5, &parent, &parent, {10, 10, 100, 40});
    spin.setLimit(4);
    spin.addAsLast("May").addAsLast("Sept. 1").addAsLast("Sept. 2").spinTo("Sept. 2");
    CHECK(spin.text() == "Sept" && spin.isValid() && spin.isValid(true));
    // Both September texts show as "Sept", so the field cannot tell which is current. Two steps
    // down from the third text must reach the first.
    spin.spinDown(2);
    CHECK_EQUAL(spin.text(), "May");
    // "Sep" is shorter than the limit of 4, so it cannot be a text that the limit has cut.
    CHECK(!spin.setText("Sep").isValid() && !spin.isValid(true));
}

TEST("a spin button of its smallest size shows numbers as long as its limit")
{
    TestWindow parent(nullptr, {0, 0, 300, 200});
    for (const long number : {8, 888, 88888, 8888888, 888888888}) {
        const check::Case row(number);
        INumericSpinButton spin(5, &parent, &parent, {10, 10, 100, 40});
        spin.setRange({0, number}).spinTo(number).setLimit(IString(number).length());
        // The limit must be set before this, as the smallest size depends on it.
        spin.sizeTo(spin.minimumSize());
        CHECK(WinSendMsg(WinWindowFromID(spin.handle(), SPIN_FIELD), EM_QUERYFITS, 0, 0));
    }
}

TEST("a spin button of its smallest size shows its texts whole, also wide ones that come later")
{
    TestWindow parent(nullptr, {0, 0, 300, 200});
    ITextSpinButton spin(5, &parent, &parent);
    ISpinButton either(6, &parent, &parent);
    ISpinButton::Cursor cursor(either.setInputType(ISpinButton::alphanumeric));
    spin.setLimit(9);
    either.setLimit(9);
    // Nine Ws are as many characters as "Wednesday" but wider, so counting characters is not
    // enough. The twelve Ws exceed the limit of 9.
    for (const char* text : {"Monday", "Wednesday", "WWWWWWWWW", "WWWWWWWWWWWW"}) {
        const check::Case row(text);
        spin.addAsLast(text).spinTo(text);
        either.addAsLast(text, cursor).spinTo(cursor);
        for (IBaseSpinButton* each :
             {static_cast<IBaseSpinButton*>(&spin), static_cast<IBaseSpinButton*>(&either)}) {
            each->sizeTo(each->minimumSize());
            CHECK(WinSendMsg(WinWindowFromID(each->handle(), SPIN_FIELD), EM_QUERYFITS, 0, 0));
        }
    }
}

TEST("a font that is given to the field is for the whole spin button")
{
    TestWindow parent(nullptr, {0, 0, 300, 200});
    const INumericSpinButton spin(5, &parent, &parent, {10, 10, 100, 40});
    const char font[] = "20.Helv";
    // The size includes the zero that ends the string. The font is set on the field alone and then
    // read from the button as a whole.
    WinSetPresParam(WinWindowFromID(spin.handle(), SPIN_FIELD), PP_FONT, sizeof font, font);
    CHECK_EQUAL(IFont(&spin).pointSize(), 20);
}

TEST("a spin button for either gives its texts to the window when told to")
{
    TestWindow parent(nullptr, {0, 0, 300, 200});
    ISpinButton spin(5, &parent, &parent, {10, 10, 100, 40});
    struct : IObserver
    {
        IObserver& dispatchNotificationEvent(const INotificationEvent& event) override
        {
            changes += event.id() == IBaseSpinButton::textId;
            return *this;
        }
        int changes = 0;
    } observer;
    observer.handleNotificationsFor(spin);
    spin.enableNotification();

    ISpinButton::Cursor cursor(spin), other(spin);
    // With false the texts enter the list but not the window, so text() stays empty until
    // setCurrent. The order is a, a2, b.
    spin.addAsLast("b", cursor, false).addAsFirst("a", cursor, false).add("a2", cursor, false);
    CHECK(spin.elementAt(cursor) == "a2" && spin.text() == "" && other.setToFirst());
    spin.setCurrent(cursor);
    CHECK_EQUAL(spin.text(), "a2");
    testClick(93, 30, 1);
    testRun();
    CHECK_EQUAL(spin.text(), "b");

    // "c" takes the place of "b", where the button stands. Adding "d" then makes the other cursor
    // invalid.
    cursor.setToLast();
    spin.replaceAt("c", cursor, false).addAsNext("d", cursor);
    CHECK(spin.elementAt(cursor) == "d" && !other.isValid());
    CHECK_THROWS(IInvalidParameter, spin.elementAt(other));
    CHECK(!other.setToNext() && other.setToNext()); // the walk ends, then begins anew
    // Here removing the last text moves the cursor back to "c", where a cursor of ITextSpinButton
    // becomes invalid.
    spin.removeAt(cursor);
    CHECK_EQUAL(spin.elementAt(cursor), "c");
    spin.setText("free").setText("free");
    // The count runs from the start of the test, so one is the total for setCurrent, the click and
    // both calls of setText.
    CHECK(observer.changes == 1 && !spin.isValid());
    // The order matters: isValid(true) answers for "free" and also puts the current text of the
    // list, "c", back into the field.
    CHECK(spin.isValid(true) == false && spin.text() == "c");

    CHECK_THROWS(IInvalidRequest, spin.setRange({1, 5}));
    CHECK_THROWS(IInvalidRequest, spin.value());
    spin.setInputType(ISpinButton::numeric).setRange({1, 5}).setCurrent(4);
    // Three steps up from 4 within 1 to 5 are 5, 1 and 2.
    spin.spinUp(3);
    CHECK(spin.value() == 2 && spin.range() == IRange(1, 5));
    CHECK_THROWS(IInvalidParameter, spin.setCurrent(6));
    CHECK_THROWS(IInvalidRequest, spin.text());
    CHECK_THROWS(IInvalidRequest, spin.addAsFirst("x", cursor));
    CHECK_THROWS(IInvalidRequest, ISpinButton::Cursor(spin));
    // After the switch to numbers and back the list has no first text: the old ones are gone.
    CHECK(!spin.setInputType(ISpinButton::alphanumeric).isReadOnly() && !cursor.setToFirst());
    observer.stopHandlingNotificationsFor(spin);
}

TEST("options of a spin button for either that the window does not know become others")
{
    TestWindow parent(nullptr, {0, 0, 300, 200});
    const ISpinButton::Style style = ISpinButton::classDefaultStyle | ISpinButton::numericOnly;
    ISpinButton servant(5, &parent, &parent, {},
                        style | ISpinButton::servant | ISpinButton::centerAlign);
    ISpinButton master(6, &parent, &parent, {}, style);
    CHECK(servant.isServant() && servant.alignment() == IBaseSpinButton::center);
    CHECK_EQUAL(servant.style() & 0xFFFF, 0xDul);
    CHECK_EQUAL(servant.inputTypeAllowed(), ISpinButton::numeric);
    servant.setMaster(master);
    // A spin button cannot be its own master.
    CHECK_THROWS(IInvalidParameter, servant.setMaster(servant));
    // When both kinds are asked for, characterData wins over numericOnly.
    const ISpinButton texts(7, &parent, &parent, {}, style | ISpinButton::characterData);
    CHECK_EQUAL(texts.inputTypeAllowed(), ISpinButton::alphanumeric);
    master.setLimit(3).setAlignment(IBaseSpinButton::right).setRange({1, 9});
    master.setColor(ISpinButton::hiliteForeground, IColor::yellow);
    CHECK(master.hiliteForegroundColor() == master.color(ISpinButton::hiliteForeground));
}
