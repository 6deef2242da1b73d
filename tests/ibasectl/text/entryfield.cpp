/*
 * Drives entry fields the way a user does, with strokes and typed characters, and through their
 * methods, and compares text, selection, focus and notifications afterwards. Most tests begin with
 * Fixture, which shows a frame with two fields and puts the focus on the first; the second shows
 * where the focus goes next. Strokes arrive as messages, so testRun has to follow them before a
 * result is read. Limits count bytes in the code page of the process, and the tests for other code
 * pages therefore run in child processes.
 */
#include "check.h"
#include "iclipbrd.hpp"
#include "icolor.hpp"
#include "ictlhdr.hpp"
#include "ientryfd.hpp"
#include "imle.hpp"
#include "platform/controls/spinbutton.h"
#include "tests/frame/testframe.h"
#include <functional>

// The frame comes first because both fields are built on it. Both are tab stops, so that the focus
// can move from field to next when a test fills or disables the first.
struct Fixture
{
    TestFrame frame;
    IEntryField field{
        1, &frame, &frame, {10, 10, 200, 40}, IEntryField::defaultStyle() | IControl::tabStop};
    IEntryField next{
        2, &frame, &frame, {10, 50, 200, 80}, IEntryField::defaultStyle() | IControl::tabStop};

    Fixture()
    {
        frame.show();
        field.setFocus();
        CHECK(testRun());
    }
};

// Returns once the characters have been worked through, so the caller may check the text right
// away.
static void type(const char* text)
{
    testType(text);
    CHECK(testRun());
}

TEST("what the user types is the text, and observers and handlers hear of it")
{
    struct Edits : IEditHandler
    {
        // Adds up the numbers of the controls, so two edits in field 1 give 2. It returns false to
        // let the event go on to others.
        Boolean edit(IControlEvent& event) override { return heard += event.controlId(), false; }
        unsigned long heard = 0;
    } edits;
    Fixture f;
    // The handler sits on the frame and not on the field: the frame, as owner, gets word of edits
    // in its fields.
    edits.handleEventsFor(&f.frame);
    Listener listener(f.field);
    type("ab");
    CHECK(f.field.text() == "ab" && edits.heard == 2);
    CHECK_EQUAL(listener.heard, "ITextControl::text;ITextControl::text;");
    // isChanged only looks, so asking twice gives the same answer. wasChanged also takes the flag
    // back, which is why the next call of it says no.
    CHECK(f.field.isChanged() && f.field.isChanged() && f.field.wasChanged());
    CHECK(!f.field.wasChanged() && f.field.setChangedFlag().isChanged());

    listener.heard.clear();
    f.field.setText("new");
    CHECK_EQUAL(listener.heard, "ITextControl::text;");
    // The second removeAll finds the field empty and tells nobody, so together with setText there
    // are two notices.
    f.field.removeAll().removeAll();
    CHECK(f.field.isEmpty() && listener.heard == "ITextControl::text;ITextControl::text;");
}

TEST("the user writes on where he is while a program corrects what he types")
{
    struct Correction : IEditHandler
    {
        // Replaces the whole text after each character typed. The control has to find the cursor's
        // place in the new text, or the next character would land somewhere else.
        Boolean edit(IControlEvent& event) override
        {
            auto& control = dynamic_cast<ITextControl&>(*event.controlWindow());
            control.setText(corrected(control.text()));
            return false;
        }
        IString (*corrected)(IString) = nullptr;
    } correction;
    const auto capitals = [](IString text) { return text.upperCase(); };
    const auto digits = [](IString text) { return text.change("x", ""); };
    // Takes old commas out before it puts the new one in three characters from the end, as the
    // text it gets may have been grouped on the last key: "12345" becomes "12,345".
    const auto grouped = [](IString text) {
        text.change(",", "");
        return text.length() > 3 ? text.insert(",", text.length() - 3) : text;
    };
    const auto date = [](IString text) {
        text.change("/", "");
        return text.length() > 1 ? text.insert("/", 2) : text;
    };
    const auto withUnit = [](IString text) { return text.change(" kg", "") += " kg"; };
    // In the row with start "123" the cursor stands behind the 1. Typing 4 gives "1423", corrected
    // to "1,423", and the cursor has to follow the 4 past the new comma. Then 5 gives "1,4523" and
    // so "14,523". Had the cursor kept its old index, the 5 would come before the 4.
    const struct
    {
        IString (*corrected)(IString);
        const char *start, *keys, *text;
    } cases[] = {
        {capitals, "", "abc", "ABC"},     {capitals, "AZ", "bc", "ABCZ"},
        {digits, "", "1x2", "12"},        {grouped, "", "12345", "12,345"},
        {grouped, "123", "45", "14,523"}, {withUnit, "", "75", "75 kg"},
        {date, "", "2512", "25/12"},      {capitals, "X.", "ab", "XAB."},
    };
    Fixture f;
    IMultiLineEdit lines(3, &f.frame, &f.frame, {10, 100, 200, 200});
    for (const auto& one : cases) {
        const check::Case name(one.text);
        // Single-line and multi-line fields have to behave alike, so each row runs in both.
        for (ITextControl* control :
             {static_cast<ITextControl*>(&f.field), static_cast<ITextControl*>(&lines)}) {
            control->setText(one.start).setFocus();
            CHECK(testRun());
            // Puts the cursor at the front, or behind the first character if there is one, so that
            // text follows it and a cursor thrown to the end would show.
            testStroke("Home");
            if (*one.start)
                testStroke("Right");
            correction.corrected = one.corrected;
            // The handler comes in only now, so that the starting text isn't corrected, and it
            // leaves before the control gets the next row.
            correction.handleEventsFor(control);
            for (const char* key = one.keys; *key; ++key)
                type(std::string(1, *key).c_str());
            correction.stopHandlingEventsFor(control);
            CHECK_EQUAL(control->text(), one.text);
        }
    }
}

TEST("a selection is known by its first and last character")
{
    Fixture f;
    f.field.setText("abcdef");
    CHECK(!f.field.hasSelectedText() && f.field.selectedText() == "");
    // With nothing selected there is no range to give, and cut, copy, clear and discard refuse as
    // well instead of doing nothing.
    CHECK_THROWS(IInvalidRequest, f.field.selectedRange());
    CHECK_THROWS(IInvalidRequest, f.field.cut());
    CHECK_THROWS(IInvalidRequest, f.field.copy());
    CHECK_THROWS(IInvalidRequest, f.field.clear());
    CHECK_THROWS(IInvalidRequest, f.field.discard());

    // Both ends belong to the range, so 2 to 4 is three characters, "cde", and the cursor stands
    // behind them at 5.
    f.field.selectRange({2, 4});
    CHECK(f.field.selectedText() == "cde" && f.field.cursorPosition() == 5);
    // Neither a new alignment nor the read-only state may lose the selection.
    f.field.setAlignment(IEntryField::right).enableDataUpdate(false);
    CHECK(f.field.selectedRange() == IRange(2, 4));
    // clear writes blanks over the selection and keeps the length, while discard below takes the
    // characters out.
    f.field.enableDataUpdate().clear();
    CHECK_EQUAL(f.field.text(), "ab   f");
    f.field.selectRange({0, IEntryField::endOfText});
    CHECK(f.field.selectedRange() == IRange(0, 5));
    f.field.discard();
    CHECK(f.field.isEmpty());

    // Eight characters fit, so the field needn't scroll to show the cursor.
    f.field.setText("abcdefgh");
    CHECK_EQUAL(f.field.setCursorPosition(7).leftIndex(), 0);
    f.field.setLimit(100).setText(std::string(100, 'm').c_str());
    // In the long text the field scrolls so that character 6, the one before the cursor, is the
    // first in view.
    CHECK(f.field.setCursorPosition(7).cursorPosition() == 7 && f.field.leftIndex() == 6);
    CHECK_EQUAL(f.field.setCursorPosition(0).leftIndex(), 0);
    CHECK_THROWS(IAccessError, f.field.setLeftIndex(200));
}

TEST("text moves over the clipboard")
{
    Fixture f;
    f.field.setText("one two");
    // The range includes the blank at index 3, so "one " goes to the clipboard and "two" is left.
    f.field.selectRange({0, 3}).cut();
    CHECK(f.field.text() == "two" && ITextControl::clipboardHasTextFormat());
    f.next.paste().paste();
    CHECK_EQUAL(f.next.text(), "one one ");
    f.next.disableDataUpdate();
    CHECK_THROWS(IAccessError, f.next.paste());
}

TEST("pasting changes nothing where the clipboard has an empty text, or one that nobody gives")
{
    Fixture f;
    IMultiLineEdit letter(3, &f.frame, &f.frame);
    f.field.setText("one");
    letter.setText("one");
    IClipboard clipboard(f.frame.handle());
    // Each of these puts the text format on the clipboard, but with nothing in it that an entry
    // field could insert.
    const std::function<void()> fills[] = {
        [&] { clipboard.setText(""); },
        [&] { clipboard.setText("\n"); }, // a line end alone is none in an entry field
        [&] { clipboard.setData(IClipboard::textFormat, nullptr, 0); },
    };
    for (const auto& fill : fills) {
        clipboard.empty();
        fill();
        // Pasting would replace the selection, so a selection that still reads "one" shows that
        // nothing was taken out either.
        f.field.selectRange({0, 2});
        CHECK(ITextControl::clipboardHasTextFormat());
        CHECK_EQUAL(f.field.paste().selectedText(), "one");
    }
    // The clipboard still holds the last fill here, the format without data.
    letter.selectRange({0, 2});
    CHECK_EQUAL(letter.paste().selectedText(), "one");
}

TEST("a refused call tells why")
{
    Fixture f;
    IEntryField secret(3, &f.frame, &f.frame, {}, IEntryField::unreadable);
    // Both fields get text and a selection, so that a call is refused for the reason expected and
    // not because nothing is selected.
    for (IEntryField* field : {&f.field, &secret}) {
        field->setText("abc");
        field->selectRange({0, 3});
    }
    f.field.disableDataUpdate();
    // The pointer is now taken, which is what makes the call of capturePointer in the last case
    // fail.
    f.next.capturePointer();
    const struct
    {
        std::function<void()> call;
        const char* reason;
    } cases[] = {
        {[&] { f.field.cut(); }, "The field is read-only."},
        {[&] { secret.copy(); }, "The text is hidden, so nobody can copy it."},
        {[&] { secret.setLeftIndex(4); }, "A parameter has no valid value."},
        {[&] { f.field.capturePointer(); }, "A window has the pointer already."},
    };
    for (const auto& refused : cases) {
        const check::Case name(refused.reason);
        try {
            refused.call();
            // A string literal is never null, so its negation is false: the check fails whenever
            // the call returns instead of throwing.
            CHECK(!"refused");
        } catch (const IAccessError& refusal) {
            CHECK(IString(refusal.text()).includes(refused.reason));
        }
    }
}

TEST("the text keeps to its limit, which also tells how wide a field should be")
{
    Fixture f;
    Listener listener(f.field);
    f.field.disableMargin().setText("abc");
    // The text has three characters, so a limit of 2 is refused and the old one of 255 stays.
    CHECK_THROWS(IInvalidRequest, f.field.setLimit(2));
    CHECK_EQUAL(f.field.limit(), 255);
    const long character = f.field.characterSize().width();
    // The limit decides the width in three ways: 255 asks for 35 characters, 5 for five characters
    // with 5 pels more each, and 2 for six whole characters. With characters 6 wide these are 210,
    // 55 and 36 pels.
    CHECK_EQUAL(f.field.minimumSize().width(), 35 * character);
    f.field.setLimit(5).setLimit(5);
    CHECK_EQUAL(f.field.minimumSize().width(), 5 * (character + 5));
    CHECK_EQUAL(f.field.removeAll().setLimit(2).minimumSize().width(), 6 * character);
    const ISize plain = f.field.minimumSize();
    CHECK(f.field.enableMargin().hasMargin());
    // Asks for the least size to be worked out anew, now that the margin belongs to it.
    f.field.resetMinimumSize();
    CHECK(f.field.minimumSize() > plain);
    type("xyz");
    CHECK(f.field.text() == "xy" && listener.hasHeard("IEntryField::limit"));
}

// Each row has a field of its own with a limit of 4. The ß takes two bytes here: behind "ab" it
// fills the field exactly, but behind "abc" it would make 5 and is refused. A refused character
// doesn't move the focus, even where the field is full already, as with "abcd".
TEST("the character that fills a field moves the focus on, if the field asks for it")
{
    const struct
    {
        const char* start;
        char32_t typed;
        const char* text;
        bool movesOn;
    } cases[] = {
        {"ab", U'c', "abc", false},  {"abc", U'd', "abcd", true},   {"ab", U'ß', "abß", true},
        {"abc", U'ß', "abc", false}, {"abcd", U'e', "abcd", false},
    };
    for (const auto& one : cases) {
        check::Case name(one.text);
        Fixture f;
        f.field.enableAutoTab().setLimit(4).setText(one.start);
        f.field.setCursorPosition(f.field.textLength());
        // Sends the character itself, in the upper half of the second parameter, so that no
        // keyboard layout needs to have a key for it.
        f.field.sendEvent(WM_CHAR, KEY_CHARACTER, uint64_t{one.typed} << 32);
        CHECK_EQUAL(f.field.text(), one.text);
        CHECK_EQUAL(f.next.hasFocus(), one.movesOn);
    }
    Fixture f;
    f.field.enableAutoTab().setLimit(4).setText("abc");
    f.field.setCursorPosition(3);
    // None of these strokes adds a character, so the focus has to stay. BackSpace takes the c
    // away, and "cd" then fills the field.
    for (const char* key : {"Ctrl+c", "Return", "BackSpace"})
        testStroke(key);
    CHECK(testRun() && f.field.hasFocus() && f.field.text() == "ab");
    type("cd");
    CHECK(f.next.hasFocus());
    // The selected d is replaced by the e. The length stays 4, but the character typed fills the
    // field again, so the focus moves on.
    f.field.selectRange({3, 3}).setFocus(); // typed over
    type("e");
    CHECK(f.next.hasFocus() && f.field.text() == "abce");
}

// Takes the length of the expected text in bytes as the limit, so the typed character fits exactly
// if it is counted in the process's code page. The ü is one byte in 1252 and makes 3; in UTF-8 it
// would need two and be refused.
static void fillField(const char* start, char32_t typed, const char* text)
{
    Fixture f;
    f.field.enableAutoTab().setLimit(strlen(text)).setText(start);
    f.field.setCursorPosition(f.field.textLength());
    f.field.sendEvent(WM_CHAR, KEY_CHARACTER, uint64_t{typed} << 32);
    CHECK_EQUAL(f.field.text(), text);
    CHECK(f.next.hasFocus());
}
CHILD(fillsWesternField)
{
    fillField("\xE4\xF6", U'ü', "\xE4\xF6\xFC");
    return 0;
}
CHILD(fillsJapaneseField)
{
    // The a is one byte and each あ two, which makes 5 in all.
    fillField("a\x82\xA0", U'あ', "a\x82\xA0\x82\xA0");
    return 0;
}

TEST("a field is full when it is in the process's code page")
{
    const char* const western[] = {"ORVIK_CODEPAGE=1252", nullptr};
    const char* const japanese[] = {"ORVIK_CODEPAGE=932", nullptr};
    CHECK_EQUAL(check::run(fillsWesternField, "", western).exitCode, 0);
    CHECK_EQUAL(check::run(fillsJapaneseField, "", japanese).exitCode, 0);
}

TEST("a disabled field is read-only and hands the focus on until it is enabled")
{
    Fixture f;
    Listener listener(f.field);
    f.field.disable();
    // A disabled field can't keep the focus, so it goes to the next tab stop, and enabling the
    // field brings it back.
    CHECK(!f.field.isEnabled() && !f.field.isWriteable() && f.next.hasFocus());
    CHECK(f.field.foregroundColor() == IGUIColor(IColor::outputText));
    f.field.enable();
    CHECK(f.field.isEnabled() && f.field.isWriteable() && f.field.hasFocus());
    CHECK(testRun());
    // The order counts as well: both notices of dataUpdate stand behind the four for the state and
    // the focus.
    CHECK_EQUAL(listener.heard, "IWindow::enable;IWindow::focus;IWindow::enable;IWindow::focus;"
                                "IEntryField::dataUpdate;IEntryField::dataUpdate;");
    // A field that was read-only before it was disabled has to be so again afterwards; enabling it
    // must not make it writeable.
    f.field.disableDataUpdate().disable();
    CHECK(!f.field.enable().isWriteable());
}

TEST("characters are typed between the others or over them")
{
    Fixture f;
    Listener listener(f.field);
    f.field.setText("abc");
    CHECK(f.field.isInsertMode() && !f.field.disableInsertMode().isInsertMode());
    CHECK(listener.hasHeard("IEntryField::insertMode"));
    // The cursor is at the front, so the x takes the place of the a.
    type("x");
    CHECK_EQUAL(f.field.text(), "xbc");
    // The key switches back to inserting, and the y goes between x and b.
    testStroke("Insert");
    type("y");
    CHECK(f.field.text() == "xybc" && f.next.isInsertMode());
}

TEST("the looks of a field and the kinds of its characters")
{
    Fixture f;
    Listener listener(f.field);
    for (auto alignment : {IEntryField::right, IEntryField::center, IEntryField::left})
        CHECK_EQUAL(f.field.setAlignment(alignment).alignment(), alignment);
    for (auto type : {IEntryField::sbcs, IEntryField::dbcs, IEntryField::mixed, IEntryField::any})
        CHECK_EQUAL(f.field.setCharType(type).charType(), type);
    CHECK(listener.hasHeard("IEntryField::characterType"));
    // Numbers that stand for no alignment or character type are refused, not passed on to the
    // window.
    CHECK_THROWS(IInvalidParameter, f.field.setAlignment(static_cast<IEntryField::Alignment>(3)));
    CHECK_THROWS(IInvalidParameter, f.field.setCharType(static_cast<IEntryField::CharType>(4)));
    CHECK(f.field.isAutoScroll() && !f.field.disableAutoScroll().isAutoScroll());
    CHECK(!f.field.isCommand() && f.field.enableCommand().isCommand());
    // The kind of characters and the read-only state can come from the style too, and the getters
    // have to agree with it.
    const IEntryField mixed(3, &f.frame, &f.frame, {},
                            IEntryField::mixedData | IEntryField::readOnly);
    CHECK(mixed.charType() == IEntryField::mixed && !mixed.isWriteable());
    CHECK_THROWS(IInvalidParameter, IEntryField(4, nullptr, nullptr));
}

TEST("a field that exists is wrapped, also the one in a spin button")
{
    TestFrame frame;
    auto make = [&](ClassNumber kind, uint32_t id) {
        return WinCreateWindow(frame.handle(), className(kind), "", WS_VISIBLE, 10, 100, 100, 30,
                               frame.handle(), WINDOW_TOP, id, nullptr, nullptr);
    };
    // The text is set before the field is wrapped, and it doesn't count as a change by the user.
    WinSetWindowText(make(CLASS_ENTRYFIELD, 8), "abc");
    IEntryField field(8, &frame);
    CHECK(field.text() == "abc" && !field.isChanged());

    IWindow spin(IWindowHandle(make(CLASS_SPINBUTTON, 9)));
    // The number given is that of the spin button, but what gets wrapped is the field inside it,
    // which has the number SPIN_FIELD.
    const IEntryField inside(9, &spin);
    CHECK_EQUAL(inside.id(), SPIN_FIELD);
}
