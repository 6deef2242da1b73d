/*
 * Drives a multi-line edit field from both sides, with keystrokes as a user would send them and
 * calls as a program would make them, then compares text, cursor, selection, scrolling, undo
 * steps, files and notifications. All tests but the last build a Fixture, whose field has the
 * focus, and typed text goes through type(), which runs the messages before anything is checked.
 * Positions and lengths count a line break as one character, while text read back spells it "\r\n"
 * until a call with noTranslate makes it "\n". The file test works on a single path and removes it
 * at both ends.
 */
#include "check.h"
#include "icolor.hpp"
#include "ictlhdr.hpp"
#include "ientryfd.hpp"
#include "ifont.hpp"
#include "imle.hpp"
#include "tests/frame/testframe.h"
#include "tests/fulldisk.h"
#include <fstream>
#include <iterator>
#include <sys/stat.h>
#include <utility>

// The frame is declared first because it is parent and owner of the field: members are destroyed
// in reverse order, so the field goes before its frame.
struct Fixture
{
    TestFrame frame;
    IMultiLineEdit edit{1, &frame, &frame, {10, 10, 300, 150}};

    // The field needs the focus before any typing, or the keystrokes would not reach it.
    Fixture()
    {
        frame.show();
        edit.setFocus();
        CHECK(testRun());
    }
    // Both ends belong to the selection, so select(0, 2) takes three characters. The order matters
    // too: the cursor ends up behind the last character, or at the front when first is the larger
    // number.
    void select(long first, long last) { edit.selectRange({first, last}); }
};

// Without the run after the keystrokes, a check that follows could still see the old text.
static void type(const char* text)
{
    testType(text);
    CHECK(testRun());
}

TEST("what the user types is the text, which the program may set, read by lines and give back")
{
    Fixture f;
    Listener listener(f.edit);
    type("ab");
    testStroke("Return");
    type("c");
    // "ab", the break and "c" make 4, although text() returns five characters for them.
    CHECK(f.edit.cursorPosition() == 4 && f.edit.textLength() == 4);
    CHECK(f.edit.text() == "ab\r\nc" && f.edit.text(0) == "ab\r\n" && f.edit.text(1) == "c");
    CHECK(f.edit.isChanged() && !f.edit.resetChangedFlag().isChanged());
    CHECK(listener.hasHeard("ITextControl::text"));
    // Each keystroke is an undo step of its own, Return included, so four steps empty the field.
    CHECK(f.edit.isUndoable() && f.edit.undo().undo().undo().undo().textLength() == 0);
    CHECK(!f.edit.isUndoable());

    f.edit.setText("one\ntwo\n");
    // A break at the very end starts no further line in the count, yet asking for the line behind
    // it is allowed and gives an empty string.
    CHECK(f.edit.numberOfLines() == 2 && f.edit.text(1) == "two\r\n" && f.edit.text(2) == "");
    CHECK(f.edit.setText(static_cast<const char*>(nullptr)).text() == "");
    CHECK_EQUAL(f.edit.numberOfLines(), 0);
}

TEST("text comes in at the cursor, at a position, at the end, and in lines")
{
    Fixture f;
    // The arguments after the text are a position and a count of characters, where 0 takes the
    // whole text. "bc" goes in at 1, ahead of the cursor at 2, which therefore moves on to 4.
    f.edit.add("ad").add("bc", 1, 0);
    CHECK(f.edit.text() == "abcd" && f.edit.cursorPosition() == 4);
    // The count of 1 takes only "x", and adding at the end leaves the cursor where it was.
    f.edit.setCursorPosition(1).addAsLast("xyz", 1);
    CHECK(f.edit.text() == "abcdx" && f.edit.cursorPosition() == 1);

    f.edit.removeAll().addLineAsLast("one").addLineAsLast("three").addLine("two", 1);
    CHECK_EQUAL(f.edit.text(), "one\r\ntwo\r\nthree");
    f.select(0, 2);
    // The range stays 0 to 2 although the text moved: it covered "one" and now covers "zer". From
    // here on text() returns bare "\n" breaks because of noTranslate.
    f.edit.addLine("zero", 0, IMultiLineEdit::noTranslate);
    CHECK(f.edit.text() == "zero\none\ntwo\nthree" && f.edit.selectedRange() == IRange(0, 2));
    // Lines count from 0, so numberOfLines() is one past the last line, and removing it changes
    // nothing.
    f.edit.removeLine(1).removeLine(f.edit.numberOfLines());
    CHECK(f.edit.text() == "zero\ntwo\nthree" && f.edit.addAsLast("!").text(2) == "three!");
    CHECK_EQUAL(f.edit.removeAll().text(), "");
}

// Each "new" line puts four characters before the cursor, which has to move along by four. If it
// stayed at 9 after the first round, "b" would land behind the "n" of "note".
TEST("the user types on in his line while the program adds lines above and below it")
{
    Fixture f;
    f.edit.setText("old\nnote").setCursorPosition(8);
    for (const char* letter : {"a", "b", "c"}) {
        type(letter);
        f.edit.addLine("new", 0).addLineAsLast("last");
    }
    CHECK_EQUAL(f.edit.text(), "new\r\nnew\r\nnew\r\nold\r\nnoteabc\r\nlast\r\nlast\r\nlast");
}

TEST("the user reads on, and keeps what he selected, while the program adds text above it")
{
    Fixture f;
    for (int line = 10; line < 99; ++line)
        f.edit.addLineAsLast(IString(line));
    // Compares the text of the top line and not its number, since the number has to grow by one
    // when a line is inserted above.
    const auto top = [&] { return f.edit.text(f.edit.top()); };
    f.edit.setCursorPosition(60).setTop(50);
    f.edit.add("new\n", 0, 0, IMultiLineEdit::noTranslate);
    CHECK(top() == "60\n" && f.edit.cursorPosition() == 64);
    for (const bool isBack : {false, true}) {
        f.edit.setText("one two\nthree");
        // A forward selection has its cursor at 7 and a backward one at 4; four inserted
        // characters make that 11 and 8. The direction of the selection must survive the
        // insertion.
        isBack ? f.select(6, 4) : f.select(4, 6);
        f.edit.add("new\n", 0, 0, IMultiLineEdit::noTranslate);
        CHECK_EQUAL(f.edit.selectedText(), "two");
        CHECK_EQUAL(f.edit.cursorPosition(), isBack ? 8 : 11);
    }
}

TEST("the user reads on while the program writes the same text again")
{
    Fixture f;
    IString text;
    for (int line = 10; line < 99; ++line)
        text += IString(line) + "\n";
    f.edit.setText(text);
    f.select(30, 35);
    f.edit.setTop(50);
    // Setting an equal text must leave scroll position and selection alone; a different one, as at
    // the end of this test, sends both top and cursor back to 0.
    f.edit.setText(text);
    CHECK(f.edit.top() == 50 && f.edit.selectedRange() == IRange(30, 35));
    type("x");
    // Writing back what the field already holds must not drop the undo step of the typed "x",
    // which replaced the six selected characters.
    f.edit.setText(f.edit.text());
    CHECK_EQUAL(f.edit.undo().text(), text.change("\n", "\r\n"));
    f.edit.setText(text + "99");
    CHECK(f.edit.top() == 0 && f.edit.cursorPosition() == 0);
}

TEST("a selection is known by its first and last character")
{
    Fixture f;
    f.edit.setText("abc\r\ndef");
    // Without a selection, selectedText() is merely empty, but calls that need a range or act on
    // one throw.
    CHECK(!f.edit.hasSelectedText() && f.edit.selectedText() == "");
    CHECK_THROWS(IInvalidRequest, f.edit.selectedRange());
    CHECK_THROWS(IInvalidRequest, f.edit.cut());
    CHECK_THROWS(IInvalidRequest, f.edit.copy());
    CHECK_THROWS(IInvalidRequest, f.edit.clear());
    CHECK_THROWS(IInvalidRequest, f.edit.discard());
    CHECK_THROWS(IInvalidRequest, f.edit.exportSelectedTextToFile("/dev/null"));

    f.select(1, 4);
    CHECK(f.edit.selectedText() == "bc\r\nd" && f.edit.cursorPosition() == 5);
    // clear() overwrites the selected characters with blanks and keeps the break, so "bc", break,
    // "d" becomes two blanks, break, one blank. discard() below takes the characters out.
    CHECK_EQUAL(f.edit.clear().text(), "a  \r\n ef");
    f.select(4, 2);
    CHECK(f.edit.selectedRange() == IRange(2, 4) && f.edit.cursorPosition() == 2);
    f.select(4, IMultiLineEdit::endOfText);
    f.edit.discard();
    CHECK_EQUAL(f.edit.text(), "a  \r\n");

    f.edit.setText("one two");
    // Takes "one " with its blank. Each paste leaves the cursor behind what it inserted, so the
    // second one follows the first.
    f.select(0, 3);
    f.edit.cut().paste().paste();
    CHECK_EQUAL(f.edit.text(), "one one two");
}

TEST("texts of any length pass, up to the limit")
{
    Fixture f;
    std::string text;
    for (int line = 0; text.size() < 200000; ++line)
        text += "line " + std::to_string(line) + "\r\n";
    f.edit.setText(text.c_str());
    CHECK(f.edit.text() == text.c_str());

    Listener listener(f.edit);
    f.edit.setText("abc").setLimit(5).setLimit(5);
    // Three and three characters exceed the limit of 5. A text that doesn't fit is refused whole,
    // and the old one stays.
    CHECK_THROWS(IInvalidParameter, f.edit.add("def"));
    CHECK_THROWS(IInvalidParameter, f.edit.setText("abcdef"));
    CHECK_EQUAL(f.edit.text(), "abc");
    // Six characters in the string, but five in the field, as the break counts once.
    CHECK(f.edit.setText("ab\r\nxy").text() == "ab\r\nxy" &&
          f.edit.setText("abc").textLength() == 3);
    // Typing, unlike add(), is cut off at the limit: "x" and "y" fit, "z" doesn't.
    type("xyz");
    CHECK(f.edit.textLength() == 5 && f.edit.limit() == 5);
    CHECK(!f.edit.disableDataUpdate().isWriteable());
    CHECK(f.edit.foregroundColor() == IGUIColor(IColor::outputText));
    type("a");
    CHECK_EQUAL(f.edit.textLength(), 5);
    CHECK(listener.hasHeard("IMultiLineEdit::limit"));
    CHECK(listener.hasHeard("IMultiLineEdit::dataUpdate"));
}

static const char path[] = "multilineedit.txt";

// Reads in binary mode so that "\r" and the "\x1A" at the end are compared as they stand in the
// file.
static std::string fileText()
{
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

// The temporary stream is closed at the end of the statement, so the content is in the file before
// the next call reads it.
static void write(const char* text) { std::ofstream(path, std::ios::binary) << text; }

TEST("texts go to files and come back")
{
    Fixture f;
    std::remove(path);
    // An empty text creates no file where none exists. Over an existing file, as further down, it
    // leaves just the end mark "\x1A".
    CHECK(f.edit.exportToFile(path) == 0 && !std::ifstream(path));
    CHECK_THROWS(IAccessError, f.edit.importFromFile(path));

    f.edit.setText("one\ntwo");
    // The end mark is written but not counted: 3 + 2 + 3 gives 8, and with noTranslate 3 + 1 + 3
    // gives 7. Importing drops the mark again.
    CHECK(f.edit.exportToFile(path) == 8 && fileText() == "one\r\ntwo\x1A");
    CHECK_EQUAL(f.edit.removeAll().importFromFile(path), 8);
    CHECK_EQUAL(f.edit.text(), "one\r\ntwo");
    CHECK_EQUAL(f.edit.exportToFile(path, IMultiLineEdit::noTranslate), 7);
    CHECK_EQUAL(fileText(), "one\ntwo\x1A");
    f.select(4, 6);
    CHECK(f.edit.exportSelectedTextToFile(path) == 3 && fileText() == "two\x1A");
    // Failed exports report 0 and don't throw, whereas failed imports throw IAccessError.
    CHECK_EQUAL(f.edit.exportToFile("/no/such/folder/file"), 0);
    CHECK_EQUAL(f.edit.exportToFile("/dev/full"), 0);

    {
        const FullDisk full;
        CHECK_EQUAL(f.edit.exportToFile(path), 0);
    }
    // The export that ran out of space must leave the previous content of the file untouched.
    CHECK_EQUAL(fileText(), "two\x1A");

    // The end mark is optional when reading; files of no bytes and of a single byte are tried
    // below as well.
    write("whole");
    CHECK(f.edit.removeAll().importFromFile(path) == 5 && f.edit.text() == "whole");
    CHECK(f.edit.removeAll().exportToFile(path) == 0 && fileText() == "\x1A");
    CHECK(f.edit.importFromFile(path) == 0 && f.edit.text() == "");
    for (const char* text : {"", "x"}) {
        write(text);
        f.edit.removeAll().importFromFile(path);
        CHECK_EQUAL(f.edit.text(), text);
    }
    std::remove(path);
    // The name has to be free, or mkfifo would fail. Opening a pipe for reading normally waits for
    // a writer, so the import has to refuse it instead of hanging.
    mkfifo(path, 0600);
    try {
        f.edit.importFromFile(path);
        // A string literal is never null, so this check fails whenever it is reached.
        CHECK(!"imported");
    } catch (const IAccessError& refusal) { // though the pipe is there
        CHECK(!IString(refusal.text()).includes("No such file"));
    }
    std::remove(path);
}

TEST("lines are as high as the font, and as wide as the window or the region given")
{
    Fixture f;
    for (const char* face : {"Helv", "Courier"}) {
        check::Case name(face);
        f.edit.setFont(IFont(face, 24));
        const unsigned long large = f.edit.numberOfVisibleLines();
        f.edit.setFont(IFont(face, 8));
        CHECK(large > 0 && f.edit.numberOfVisibleLines() > 2 * large);
    }
    for (const bool isScalable : {false, true}) {
        check::Case kind(isScalable ? "scalable" : "of one size");
        const IFont font("Helv", 24, false, isScalable);
        f.edit.setFont(IFont(font).setBold());
        const IFont shown = f.edit.font();
        CHECK(shown.pointSize() == 24 && shown.isBold() && shown.name() == "Helv");
        CHECK_EQUAL(shown.maxCharHeight(), font.maxCharHeight());
        // Integer division: a line that is only partly in view isn't counted.
        CHECK_EQUAL(f.edit.numberOfVisibleLines(),
                    f.edit.editRegionHeight() / font.maxCharHeight());
    }
    const unsigned long plain = f.edit.numberOfVisibleLines();
    // Line height depends on the text as well as the font, and it shrinks back once the tall
    // letters are gone.
    CHECK(f.edit.setText("\u1019\u103C\u102D\u102F\u1037").numberOfVisibleLines() <
          plain); // high letters
    CHECK_EQUAL(f.edit.setText("plain").numberOfVisibleLines(), plain);
    const unsigned long width = f.edit.editRegionWidth();
    CHECK(width > 200 && width < 300);
    f.edit.setEditRegion({90, 80});
    CHECK(f.edit.editRegionWidth() == 90 && f.edit.editRegionHeight() == 80);
    const unsigned long height = f.edit.setEditRegion().editRegionHeight();
    CHECK_EQUAL(f.edit.editRegionWidth(), width);
    // Setting one side gives the other back to the window: the width set here is dropped as soon
    // as only the height is set.
    f.edit.setEditRegionWidth(70);
    CHECK(f.edit.editRegionWidth() == 70 && f.edit.editRegionHeight() == height);
    f.edit.setEditRegionHeight(60);
    CHECK(f.edit.editRegionWidth() == width && f.edit.editRegionHeight() == 60);
    CHECK_THROWS(IInvalidParameter, f.edit.setEditRegion({-5, -5}));
    f.edit.setEditRegion();

    CHECK(f.edit.isWordWrap() && !f.edit.disableWordWrap().isWordWrap());
    CHECK_THROWS(IAccessError, f.edit.setTab(-1));
    for (int line = 0; line < 50; ++line)
        f.edit.addLineAsLast("line");
    CHECK(f.edit.setTop(20).top() == 20 && f.edit.setCursorLinePosition(3).top() == 3);
    CHECK(f.edit.cursorLinePosition() == 3 && f.edit.setCursorPosition(51).top() == 10);
}

TEST("whoever hears of a new text hears of it once, when all is in, and may ask for it")
{
    Fixture f;
    struct : IEditHandler
    {
        Boolean edit(IControlEvent& event) override
        {
            // Reads the field during the event itself, so a half-inserted text or a second event
            // for one change would show up in the list.
            heard.push_back(static_cast<IMultiLineEdit*>(event.controlWindow())->text());
            return false;
        }
        std::vector<IString> heard;
    } reader;
    reader.handleEventsFor(&f.frame);
    const IString large(std::string(200000, 'x').c_str());
    f.edit.setText("old").setText(large).add("x", 0, 1).removeAll();
    CHECK(reader.heard == std::vector<IString>({"old", large, "x" + large, ""}));
    // The reader is destroyed before the fixture's frame, which must not keep a handler that is
    // gone.
    reader.stopHandlingEventsFor(&f.frame);
}

TEST("what the program inserts and removes can be undone, back to the text that it set")
{
    Fixture f;
    const IString large(std::string(200000, 'x').c_str());
    f.edit.setText("one\ntwo\n");
    CHECK(!f.edit.isUndoable());
    type("a");
    // With the typed "a" these are five steps, and the large text is one of them despite its size.
    // "three" follows an empty line because the text already ended in a break.
    f.edit.add("b", 0, 1).removeLine(0).addLineAsLast("three").add(large, 0, 0);
    CHECK(f.edit.undo().text() == "two\r\n\r\nthree" && f.edit.undo().text() == "two\r\n");
    CHECK(f.edit.undo().text() == "baone\r\ntwo\r\n" && f.edit.undo().text() == "aone\r\ntwo\r\n");
    CHECK(f.edit.undo().text() == "one\r\ntwo\r\n" && !f.edit.isUndoable());
    // removeAll() clears the undo steps, as setText() does.
    f.edit.add("x").removeAll();
    CHECK(!f.edit.isUndoable());
}

TEST("whoever hears of a new text may delete the field")
{
    TestFrame frame;
    struct : IEditHandler
    {
        Boolean edit(IControlEvent&) override
        {
            // The pointer is emptied before the delete, so an event that arrives during or after
            // it deletes nothing twice.
            delete std::exchange(field, nullptr);
            return false;
        }
        ITextControl* field = nullptr;
    } deleter;
    deleter.handleEventsFor(&frame);
    deleter.field = new IEntryField(1, &frame, &frame);
    deleter.field->setText("new");
    CHECK(!deleter.field);

    // Static, so that the lambda can use it without a capture; only lambdas that capture nothing
    // convert to the function pointer type Change.
    static const std::string large(100000, 'x'); // comes in parts
    using Change = void (*)(IMultiLineEdit&);
    const Change changes[] = {[](auto& edit) { edit.setText("new"); },
                              [](auto& edit) { edit.add("new"); },
                              [](auto& edit) { edit.addAsLast(large.c_str()); }};
    for (const Change change : changes) {
        auto* const edit = new IMultiLineEdit(1, &frame, &frame);
        // Done while deleter.field is still null, so this event deletes nothing.
        edit->add("old");
        deleter.field = edit;
        change(*edit);
        // Looks at deleter.field because edit points to a deleted object by now.
        CHECK(!deleter.field);
    }
    deleter.stopHandlingEventsFor(&frame);
}
