/*
 * Drives the multi-line edit control from outside, by window messages, key strokes and pointer
 * moves, and checks what comes back as text, positions, notifications and pixels. The tests create
 * a ControlOwner and then a field as its child, and keys reach that field only after it has the
 * focus. Text goes in and out through a small wrapper that also writes a selection as one string.
 * Painting is judged by snapshots of the whole field: one taken after an action must equal one
 * taken after a full repaint, or one of a field that got there by another way. Pending messages
 * have to be run before a snapshot that should show their effect.
 */
#include "platform/controls/multilineedit.h"
#include "platform/controls/text/editing.h"
#include "platform/graphics/bidi.h"
#include "tests/platform/controls/testcontrol.h"
#include <string.h>

// The field is 160 pels wide and 120 high, and y counts from the bottom. The fixed points in the
// tests rest on this: y 110 lies in the first row, y 95 in the second. Changing the rectangle
// moves all of them.
constexpr PelRect PLACE{20, 20, 180, 140};
constexpr uint32_t USUAL = MLS_WORDWRAP | MLS_BORDER | MLS_VSCROLL;

struct Edit : TestControl
{
    // Building the field may already log notifications. The log is emptied here so that a test
    // sees just those that it causes itself.
    explicit Edit(WindowHandle owner, const char* text = "", uint32_t style = USUAL)
        : TestControl(owner, CLASS_MLE, text, style, PLACE)
    {
        ControlLog::taken();
    }
    std::string text() const
    {
        // One byte more than the length, because WinQueryWindowText ends its copy with a zero.
        // That zero is dropped again before returning.
        std::string all(send(*this, MLM_QUERYTEXTLENGTH) + 1, 0);
        WinQueryWindowText(*this, static_cast<int32_t>(all.size()), all.data());
        all.pop_back();
        return all;
    }
    // In chunks, as programs do it. Answers where the position ends up.
    int32_t import(std::string text, int32_t position, size_t chunk = 3) const
    {
        // The control is given the address of this buffer and reads each chunk from it, so the
        // buffer has to live as long as the loop. A chunk must not exceed its 100 bytes, since
        // memcpy doesn't check.
        char buffer[100];
        send(*this, MLM_SETIMPORTEXPORT, address(buffer), sizeof buffer);
        for (size_t at = 0; at < text.size(); at += chunk) {
            const size_t count = std::min(chunk, text.size() - at);
            memcpy(buffer, text.data() + at, count);
            // The position goes in by address and the control moves it behind what it took, so the
            // next chunk continues there. Each chunk has to be taken whole, which makes this
            // helper unfit for a field that is near its limit.
            CHECK_EQUAL(send(*this, MLM_IMPORT, address(&position), count), count);
        }
        return position;
    }
    std::string exported(size_t chunk) const
    {
        char buffer[100];
        send(*this, MLM_SETIMPORTEXPORT, address(buffer), sizeof buffer);
        // This length is in bytes of the present format, where a line end may count as two, while
        // the position below counts characters of the text. The two must not be mixed:
        // "a\r\nb\r\n" is 6 bytes to fetch but ends at position 4.
        size_t left = send(*this, MLM_QUERYFORMATTEXTLENGTH, 0, signedWord(-1));
        int32_t position = 0;
        std::string all;
        while (left) {
            // The count is passed by address and read again after the call, so the control can say
            // how much it wrote.
            auto count = static_cast<int32_t>(std::min(chunk, left));
            send(*this, MLM_EXPORT, address(&position), address(&count));
            all.append(buffer, count);
            // Counts down by what was asked for, not by what came. The loop therefore ends even if
            // the control delivers nothing, and the shortfall shows in the result.
            left -= std::min(chunk, left);
        }
        CHECK_EQUAL(position, send(*this, MLM_QUERYTEXTLENGTH));
        return all;
    }
    // Gives start, end and cursor in one string, so that one comparison covers all three. "1-3@1"
    // is a selection from 1 to 3 that was drawn backwards, with the cursor at its lower end.
    std::string selection() const
    {
        return std::to_string(send(*this, MLM_QUERYSEL, SELECTION_START)) + "-" +
               std::to_string(send(*this, MLM_QUERYSEL, SELECTION_END)) + "@" +
               std::to_string(send(*this, MLM_QUERYSEL, SELECTION_CURSOR));
    }
};

// Presses the keys named in a list with single blanks between them. For "a b" the first round
// takes "a" and moves on to index 2, the second finds no further blank and takes the rest.
static void strokes(const std::string& keys)
{
    for (size_t at = 0; at < keys.size(); at = keys.find(' ', at) + 1) {
        stroke(keys.substr(at, keys.find(' ', at) - at).c_str());
        // The last name has to leave here: npos + 1 is 0, so the loop would otherwise begin again
        // with the first key, without end. An empty list never enters the loop.
        if (keys.find(' ', at) == keys.npos)
            return;
    }
}

TEST("a line end is one character and leaves as the format has it, in chunks of any size")
{
    // Each case holds what is imported, what must come out with CRLF line ends, and what the field
    // stores. In the last one a CR without LF is an ordinary character and passes unchanged.
    const struct
    {
        const char *given, *crlf, *text;
    } cases[] = {
        {"a\r\nb\r\n", "a\r\nb\r\n", "a\nb\n"},
        {"a\nb\n\n", "a\r\nb\r\n\r\n", "a\nb\n\n"},
        {"\r\n\n\r\nxyz", "\r\n\r\n\r\nxyz", "\n\n\nxyz"},
        {"lone\rcr", "lone\rcr", "lone\rcr"},
    };
    // The chunk sizes cut the pairs at different places. With 1, the CR and the LF come in
    // separate imports and still have to become one character; on the way out the pair is likewise
    // split between two exports.
    for (const auto& c : cases)
        for (size_t chunk : {1, 2, 3, 50}) {
            ControlOwner owner;
            Edit edit(owner);
            // The position counts stored characters, not bytes handed over: the 6 bytes of the
            // first case end at 4.
            CHECK_EQUAL(edit.import(c.given, 0, chunk), strlen(c.text));
            CHECK_EQUAL(edit.text(), c.text);
            send(edit, MLM_FORMAT, LINES_CRLF);
            CHECK_EQUAL(edit.exported(chunk), c.crlf);
            send(edit, MLM_FORMAT, LINES_LF);
            CHECK_EQUAL(edit.exported(chunk), c.text);
        }
}

TEST("a line goes in with its zero, which is then deleted")
{
    ControlOwner owner;
    Edit edit(owner, "one\r\nthree\r\n");
    const auto at = static_cast<int32_t>(send(edit, MLM_CHARFROMLINE, 1));
    const int32_t behind = edit.import(std::string("two\r\n", 6), at);
    // 10 characters were there and 5 came in, the zero among them. It sits at 8, just before the
    // returned position, and that is the one deleted next.
    CHECK_EQUAL(send(edit, MLM_QUERYTEXTLENGTH), 15);
    send(edit, MLM_DELETE, behind - 1, 1);
    CHECK_EQUAL(edit.text(), "one\ntwo\nthree\n");
}

TEST("lines are counted by their ends, and numbers beyond the text mean its end")
{
    ControlOwner owner;
    // The first line is far too wide for the field and takes several rows, but rows don't count as
    // lines here. The empty line behind the last line end does, which makes four.
    Edit edit(owner, "A line that has to be wrapped several times here\r\nb\n\n");
    CHECK_EQUAL(send(edit, MLM_QUERYLINECOUNT), 4);
    std::string starts;
    for (MessageWord line = 0; line < 6; ++line) {
        const MessageWord start = send(edit, MLM_CHARFROMLINE, line);
        starts += std::to_string(start) + "+" +
                  std::to_string(send(edit, MLM_QUERYLINELENGTH, start)) + " ";
    }
    CHECK_EQUAL(starts, "0+49 49+2 51+1 52+0 52+0 52+0 ");
    CHECK_EQUAL(send(edit, MLM_LINEFROMCHAR, 50), 1);
    CHECK_EQUAL(send(edit, MLM_LINEFROMCHAR, 999), 3);
    send(edit, MLM_SETSEL, 50, 999);
    CHECK_EQUAL(edit.selection(), "50-52@52");
    // The second number is where the cursor goes. With 3 and 1 the ends are put in order, but the
    // cursor stays at 1.
    send(edit, MLM_SETSEL, 3, 1);
    CHECK_EQUAL(edit.selection(), "1-3@1");
    // Just three characters lie behind 49, and the count of 999 is cut down to them. The long line
    // keeps its line end, so an empty second line remains.
    send(edit, MLM_DELETE, 49, 999);
    CHECK_EQUAL(send(edit, MLM_QUERYTEXTLENGTH), 49);
    CHECK_EQUAL(send(edit, MLM_QUERYLINECOUNT), 2);
}

TEST("keys edit over the lines, and every step can be undone")
{
    // The expected text also shows where undo steps are cut. Letters typed in a row are one step,
    // so one Ctrl+z empties "ab"; Return begins a new one. Deleting and typing can share a step:
    // "abcd" typed on to "abcdxy", shortened to "abc" and then made "abcz" goes back to "abcd" at
    // once. Each Ctrl+BackSpace is a step of its own. A new edit after an undo leaves nothing to
    // redo, and a redo too many does nothing.
    const struct
    {
        const char *start, *keys, *text;
    } cases[] = {
        {"", "a b Return c", "ab\nc"},
        {"ab\ncd", "Down BackSpace", "abcd"},
        {"ab\ncd", "End Delete", "abcd"},
        {"abc\nx\ndef", "End Down Down y", "abc\nx\ndefy"},
        {"abc\nx\ndef", "Down Shift+Down BackSpace", "abc\ndef"},
        {"abc\ndef", "Down Right Shift+Down BackSpace", "abc\nd"},
        {"abc\ndef", "Right Shift+Up BackSpace", "bc\ndef"},
        {"ab\ncd", "Ctrl+End Up Home Tab", "\tab\ncd"},
        {"ab", "Ctrl+a Ctrl+x Ctrl+v Ctrl+v", "abab"},
        {"", "a b Ctrl+z", ""},
        {"ab", "End c Return Ctrl+z", "abc"},
        {"ab", "Ctrl+a x Ctrl+z Ctrl+z", "ab"},
        {"ab", "End c Return d Ctrl+z Ctrl+z Ctrl+y", "abc"},
        {"ab", "Ctrl+a c Return Ctrl+z Ctrl+z Shift+Ctrl+z Shift+Ctrl+z Shift+Ctrl+z", "c\n"},
        {"", "a b Ctrl+z c Ctrl+y", "c"},
        {"abcd", "End BackSpace BackSpace BackSpace Ctrl+z", "abcd"},
        {"abcd", "Right Delete Delete BackSpace Ctrl+z", "abcd"},
        {"abcd", "End x y BackSpace BackSpace BackSpace z Ctrl+z", "abcd"},
        {"ab\n cd", "Down Ctrl+BackSpace Ctrl+Delete", "abcd"},
        {"ab cd", "End Ctrl+BackSpace Ctrl+BackSpace Ctrl+z", "ab "},
    };
    for (const auto& c : cases) {
        ControlOwner owner;
        Edit edit(owner, c.start);
        WinSetFocus(WINDOW_DESKTOP, edit);
        strokes(c.keys);
        CHECK_EQUAL(edit.text(), c.text);
        // Whatever steps the keys have left are undone one by one. The text must then be the one
        // the field was created with, and one more undo must be refused.
        while (send(edit, MLM_QUERYUNDO))
            CHECK(send(edit, MLM_UNDO));
        CHECK_EQUAL(edit.text(), c.start);
        CHECK(!send(edit, MLM_UNDO));
    }
}

TEST("what a program puts in the place of a removed text is undone with that, unless the user has "
     "done something between")
{
    for (const bool isLater : {false, true}) {
        ControlOwner owner;
        Edit edit(owner, "one two three");
        send(edit, MLM_SETSEL, 4, 7);
        send(edit, MLM_CLEAR);
        // Runs only for the later case. It posts empty messages and handles them until the message
        // time differs, since removal and insertion count as one step while they happen within the
        // same message time.
        for (const uint32_t time = WinQueryMsgTime(0); isLater && WinQueryMsgTime(0) == time;)
            CHECK(WinPostMsg(owner, WM_NULL, 0, 0) && testRun());
        // Position -1 stands for the cursor, which the clearing left at 4 between the two blanks.
        // A chunk of 4 brings the word in with a single import.
        edit.import("zwei", -1, 4);
        CHECK_EQUAL(edit.text(), "one zwei three");
        CHECK(send(edit, MLM_UNDO));
        // When time has passed, the undo takes back just the insertion, and the two blanks stand
        // side by side. Otherwise it also brings back "two".
        CHECK_EQUAL(edit.text(), isLater ? "one  three" : "one two three");
    }
}

TEST("each change is reported, the limit holds, and the flag stays until it is set")
{
    ControlOwner owner;
    Edit edit(owner);
    WinSetFocus(WINDOW_DESKTOP, edit);
    // Taking the focus logs code 8, and a change of the text logs code 7. This entry has to be
    // taken out now so that the later comparison holds changes alone.
    CHECK_EQUAL(ControlLog::taken(), "control7:8");
    CHECK_EQUAL(send(edit, MLM_QUERYTEXTLIMIT), signedWord(-1));
    CHECK_EQUAL(send(edit, MLM_SETTEXTLIMIT, 6), 0);
    CHECK(!send(edit, MLM_QUERYCHANGED));
    strokes("a");
    send(edit, MLM_INSERT, address("ßß"));
    WinSetWindowText(edit, "text");
    WinSetWindowText(edit, "text");
    // Four actions, three reports: setting the same text a second time changes nothing and is not
    // reported.
    CHECK_EQUAL(ControlLog::taken(), "control7:7 control7:7 control7:7");
    // Asked twice on purpose, because reading the flag must not reset it.
    CHECK(send(edit, MLM_QUERYCHANGED) && send(edit, MLM_QUERYCHANGED));
    send(edit, MLM_SETCHANGED, 0);
    CHECK(!send(edit, MLM_QUERYCHANGED));
    send(edit, MLM_SETSEL, 9, 9);
    // The limit counts bytes. "text" and "1" make 5 of 6, and "ß" needs two more, so it is left
    // out whole and not cut in half. The "2" would still fit but must not slip in behind the gap.
    send(edit, MLM_INSERT, address("1ß2"));
    CHECK_EQUAL(edit.text(), "text1");
    int32_t position = 0;
    char buffer[] = "xyz";
    send(edit, MLM_SETIMPORTEXPORT, address(buffer), sizeof buffer);
    // One byte of the limit is left, so of the three offered bytes one is taken, and the answer
    // says so.
    CHECK_EQUAL(send(edit, MLM_IMPORT, address(&position), 3), 1);
    CHECK_EQUAL(edit.text(), "xtext1");
}

TEST("the selection leaves in the present format")
{
    ControlOwner owner;
    Edit edit(owner, "a\nb\nc");
    send(edit, MLM_SETSEL, 0, 4);
    CHECK_EQUAL(send(edit, MLM_QUERYFORMATTEXTLENGTH, 0, 4), 6);
    char selected[10];
    // The filling makes it visible how far the control writes. Four selected characters become 6
    // bytes with CRLF, the zero takes index 6, and index 7 must still hold the filling.
    memset(selected, '?', sizeof selected);
    send(edit, MLM_QUERYSELTEXT, address(selected));
    CHECK_EQUAL(selected, "a\r\nb\r\n");
    CHECK_EQUAL(selected[7], '?');
    CHECK(send(edit, MLM_CUT));
    CHECK_EQUAL(edit.text(), "c");
    CHECK(send(edit, MLM_PASTE));
    CHECK_EQUAL(edit.text(), "a\nb\nc");
    // The text already has five characters, so this limit leaves no place for the paste.
    send(edit, MLM_SETTEXTLIMIT, 5);
    CHECK(send(edit, MLM_PASTE)); // there is no room, which is no error
    CHECK_EQUAL(edit.text(), "a\nb\nc");
}

TEST("a read-only field and the Tab style let keys go up")
{
    std::string passedOn;
    // Builds a field of the given style, presses the same six keys, and answers the key codes that
    // arrived at the owner, in order. A field that handles a key itself keeps it out of this list.
    const auto press = [&](uint32_t style) {
        ControlOwner owner;
        Edit edit(owner, "text", style);
        owner.handler = [&](uint32_t message, MessageWord p1, MessageWord p2) {
            // Releases are left out, or a key could appear twice.
            if (message == WM_CHAR && !(p1 & KEY_UP))
                passedOn += std::to_string(highHalf(p2)) + " ";
            return false;
        };
        WinSetFocus(WINDOW_DESKTOP, edit);
        // The string is shared by all calls, so the codes of the last one go here, together with
        // anything the focus change brought.
        passedOn.clear();
        strokes("Tab Return Escape x Down F3");
        return passedOn;
    };
    CHECK_EQUAL(press(USUAL), "15 34 ");
    CHECK_EQUAL(press(USUAL | MLS_IGNORETAB), "6 15 34 ");
    // In the order of the strokes these are Tab, Return, Escape, the letter x, which has no
    // virtual key and so gives 0, and F3. Down is missing in all three lists, because the field
    // can still move its cursor.
    CHECK_EQUAL(press(USUAL | MLS_READONLY), "6 8 15 0 34 ");
}

TEST("a selection takes whole characters, and the text ends with the region it is laid out for")
{
    ControlOwner owner;
    Edit edit(owner, "日本語\n\n\n\n\n\n\n\n\n\n\n\nlast");
    // Each of these letters has three bytes in UTF-8. Both 1 and 5 fall inside a letter and go
    // back to its first byte, 0 and 3.
    send(edit, MLM_SETSEL, 1, 5);
    CHECK_EQUAL(edit.selection(), "0-3@3");
    edit.import("ab", 0);
    CHECK_EQUAL(edit.selection(), "0-2@2");
    WinSetFocus(WINDOW_DESKTOP, edit);
    strokes("Ctrl+End Ctrl+a"); // marks each row
    const PelPoint low{7, 20}, high{7, 100};
    CHECK(pixelOf(edit, low) != 0xFFFFFF && pixelOf(edit, high) != 0xFFFFFF);
    const PelSize region{100, 60};
    // The region is 60 pels high and hangs from the top, so the point at y 100 is inside and the
    // one at y 20 below it. The marked rows painted there before have to vanish.
    CHECK(send(edit, MLM_SETFORMATRECT, address(&region), FORMAT_WIDTH | FORMAT_HEIGHT));
    CHECK(testRun() && pixelOf(edit, low) == 0xFFFFFF && pixelOf(edit, high) != 0xFFFFFF);
}

static std::string repeated(int count, const char* line)
{
    std::string text;
    while (count-- > 0)
        text += line;
    return text;
}

static std::string numberedLines(int count)
{
    std::string text;
    for (int line = 0; line < count; ++line)
        text += "line " + std::to_string(line) + "\n";
    return text;
}

TEST("the field wraps as wide as it is, and scrolls to the cursor")
{
    ControlOwner owner;
    const std::string text = numberedLines(40);
    Edit edit(owner, text.c_str());
    WinSetFocus(WINDOW_DESKTOP, edit);
    strokes("Ctrl+End");
    const MessageWord first = send(edit, MLM_QUERYFIRSTCHAR);
    CHECK(send(edit, MLM_LINEFROMCHAR, first) > 30);
    // Moves the view alone; the cursor stays at the end of the text, out of sight.
    send(edit, MLM_SETFIRSTCHAR, 0);
    CHECK_EQUAL(send(edit, MLM_QUERYFIRSTCHAR), 0);
    testPointerTo(150, 150);
    testButton(5, true);
    testButton(5, false);
    CHECK(testRun());
    strokes("Ctrl+a"); // is no reason to scroll
    // The three lines come from the one wheel step. Had marking the text scrolled to the cursor,
    // another line would be on top.
    CHECK_EQUAL(send(edit, MLM_LINEFROMCHAR, send(edit, MLM_QUERYFIRSTCHAR)), 3);

    WinSetWindowText(edit, "some words in one line that is too long for the field");
    strokes("Down End");
    CHECK(send(edit, MLM_QUERYSEL, SELECTION_CURSOR) > 20);
    // While the line is wrapped, Home would lead to the start of the present row. Without wrapping
    // the whole line is one row, so it leads to 0.
    send(edit, MLM_SETWRAP, 0);
    strokes("Home");
    CHECK_EQUAL(send(edit, MLM_QUERYSEL, SELECTION_CURSOR), 0);
    clickOn(edit, {10, 110});
    // The second click at the same place makes a double click, which marks the word but not the
    // blank behind it.
    clickOn(edit, {10, 110});
    CHECK_EQUAL(edit.selection(), "0-4@4");
}

TEST("a click takes the field also where it would have a scroll bar if the text were longer")
{
    ControlOwner owner;
    Edit edit(owner, "some words");
    // The point is 6 pels inside the right edge, at x 154. The test never sets the focus itself,
    // so the keys that follow arrive only if this click did.
    clickOn(edit, {PLACE.right - PLACE.left - 6, 60});
    strokes("End x");
    CHECK_EQUAL(edit.text(), "some wordsx");
}

TEST("a page key leads on by a page from what is in sight, to either end")
{
    ControlOwner owner;
    const std::string text = repeated(60, "line\n");
    Edit edit(owner, text.c_str(), USUAL | MLS_READONLY);
    WinSetFocus(WINDOW_DESKTOP, edit);
    const auto topAfter = [&](const char* keys) {
        strokes(keys);
        return int(send(edit, MLM_LINEFROMCHAR, send(edit, MLM_QUERYFIRSTCHAR)));
    };
    const int page = topAfter("Next");
    CHECK(page > 1);
    CHECK_EQUAL(topAfter("Next"), 2 * page);
    // Each line has 5 bytes, so line n starts at 5n, and the cursor has to stand at the start of
    // the line that is now on top.
    CHECK_EQUAL(send(edit, MLM_QUERYSEL, SELECTION_CURSOR), 2 * page * 5);
    send(edit, MLM_SETFIRSTCHAR, 30 * 5); // as by the wheel
    CHECK_EQUAL(topAfter("Next"), 30 + page);
    CHECK_EQUAL(topAfter("Prior"), 30);
    topAfter("Next Next Next Next Next Next Next Next Next");
    CHECK_EQUAL(send(edit, MLM_QUERYSEL, SELECTION_CURSOR), text.size());
    CHECK_EQUAL(topAfter("Prior Prior Prior Prior Prior Prior Prior Prior Prior Prior"), 0);
    CHECK_EQUAL(send(edit, MLM_QUERYSEL, SELECTION_CURSOR), 0);
}

// Reads the rectangle of PLACE even if the field has been resized since. Two snapshots thus always
// have the same length, but in a field 400 pels wide just the left 160 columns are compared.
static std::vector<int32_t> pelsOf(WindowHandle window)
{
    std::vector<int32_t> pels;
    for (int32_t y = 0; y < PLACE.top - PLACE.bottom; ++y)
        for (int32_t x = 0; x < PLACE.right - PLACE.left; ++x)
            pels.push_back(pixelOf(window, {x, y}));
    return pels;
}

// Whether another painting would show the same.
static bool isRight(WindowHandle window)
{
    WinStopTimer(0, window, Caret::TIMER); // else it may blink in between
    // Taken before any messages are run here, so it holds what the last action itself left on the
    // screen. Painting everything again then shows what should have been there.
    const std::vector<int32_t> seen = pelsOf(window);
    WinInvalidateRect(window, nullptr, true);
    return testRun() && pelsOf(window) == seen;
}

TEST("with Shift the wheel moves the text sideways")
{
    ControlOwner owner;
    const std::string text = repeated(40, "a line that is much longer than the field is wide\n");
    // Without the wrap style the lines are wider than the field, so there is something to scroll
    // to sideways.
    Edit edit(owner, text.c_str(), MLS_VSCROLL | MLS_HSCROLL);
    const std::vector<int32_t> before = pelsOf(edit);
    testPointerTo(150, 180);
    testKey("Shift_L", true);
    testButton(5, true);
    testButton(5, false);
    testKey("Shift_L", false);
    CHECK(testRun());
    // The first character is the same, so the text did not move up, and the changed picture can
    // only come from a move sideways.
    CHECK_EQUAL(send(edit, MLM_QUERYFIRSTCHAR), 0);
    CHECK(pelsOf(edit) != before);
}

TEST("what the user reads stays in sight while the program adds and deletes lines elsewhere")
{
    ControlOwner owner;
    const std::string text = numberedLines(40);
    Edit edit(owner, text.c_str());
    const auto top = [&] { return edit.text().substr(send(edit, MLM_QUERYFIRSTCHAR), 7); };
    // The marked line is near the top line that is set next, so the comparison of pictures also
    // covers marked text.
    send(edit, MLM_SETSEL, text.find("line 22"), text.find("line 23"));
    send(edit, MLM_SETFIRSTCHAR, text.find("line 20"));
    CHECK(testRun());
    const struct
    {
        const char* added;
        int32_t position;
        size_t deleted;
    } changes[] = {{"last\n", 1000, 0}, {"first\n", 0, 0}, {"", 0, 13}, {"", 200, 70}, {"x", 0, 0}};
    for (const auto& change : changes) {
        check::Case name(change.position);
        edit.import(change.added, change.position);
        send(edit, MLM_DELETE, change.position, change.deleted);
        CHECK(testRun());
        CHECK_EQUAL(top(), "line 20");
        CHECK(isRight(edit));
    }
    // What is no longer there can't stay.
    send(edit, MLM_DELETE, 30, 1000);
    CHECK(testRun());
    CHECK_EQUAL(send(edit, MLM_QUERYFIRSTCHAR), 0);
    CHECK(isRight(edit));
}

TEST("what the user reads stays on top in rows of any width")
{
    ControlOwner owner;
    // All words stand in one line, which fills very many rows. Each takes 4 bytes with its blank,
    // so "500" is at 1600.
    std::string text;
    for (int word = 100; word < 999; ++word)
        text += std::to_string(word) + ' ';
    Edit edit(owner, text.c_str());
    const auto resize = [&](int32_t width) {
        CHECK(WinSetWindowPos(edit, 0, 0, 0, width, 120, POS_SIZE) && testRun());
        return send(edit, MLM_QUERYFIRSTCHAR);
    };
    send(edit, MLM_SETFIRSTCHAR, text.find("500"));
    const MessageWord top = send(edit, MLM_QUERYFIRSTCHAR);
    for (int32_t width = 179; width > 80; --width) {
        check::Case name(width);
        const MessageWord first = resize(width);
        // The row on top may start earlier than the remembered character, since the breaks move
        // with the width, but it has to begin at or less than 30 characters before it.
        CHECK(first <= top && first + 30 > top);
    }
    // After 99 other widths the old one must give the old top again. If each resize took the new
    // row start as its mark, the text would creep towards its beginning.
    CHECK_EQUAL(resize(160), top);
    send(edit, MLM_SETWRAP, 0);
    CHECK_EQUAL(resize(160), 0);
}

TEST("who writes goes on seeing where in a smaller window and in larger letters")
{
    ControlOwner owner;
    Edit edit(owner, numberedLines(40).c_str());
    WinSetFocus(WINDOW_DESKTOP, edit);
    strokes("Ctrl+End");
    const auto top = [&] {
        CHECK(testRun());
        return send(edit, MLM_LINEFROMCHAR, send(edit, MLM_QUERYFIRSTCHAR));
    };
    const MessageWord before = top();
    CHECK(WinSetWindowPos(edit, 0, 0, 0, 160, 60, POS_SIZE));
    const MessageWord smaller = top();
    CHECK(smaller > before);
    // The 8 is the size of the string in bytes, with its zero. Larger letters leave fewer rows, so
    // the top has to move on for the last line to stay visible.
    CHECK(WinSetPresParam(edit, PP_FONT, 8, "16.Helv"));
    CHECK(top() > smaller);

    send(edit, MLM_SETFIRSTCHAR, 0); // he reads elsewhere
    CHECK(testRun());
    CHECK(WinSetWindowPos(edit, 0, 0, 0, 150, 50, POS_SIZE));
    // The cursor was out of sight before this resize, so the view must not jump to it.
    CHECK_EQUAL(top(), 0);
}

TEST("lines that have room in a larger window or in smaller letters are seen from their start")
{
    ControlOwner owner;
    Edit edit(owner, "first\na line that is longer than the field is wide", MLS_BORDER);
    const auto resize = [&](int32_t width) {
        return WinSetWindowPos(edit, 0, 0, 0, width, 120, POS_SIZE) && testRun();
    };
    const auto scrollToEnd = [&] {
        WinSetFocus(WINDOW_DESKTOP, edit);
        strokes("Ctrl+End");
        // Gives the focus away so that the snapshots, the first of which was taken without focus,
        // don't differ by the caret.
        WinSetFocus(WINDOW_DESKTOP, owner);
        return testRun();
    };
    CHECK(resize(400));
    const std::vector<int32_t> whole = pelsOf(edit);
    CHECK(resize(160) && scrollToEnd());
    // At 160 pels the End key had scrolled the long line sideways. At 400 it fits again, and
    // nothing of that offset may remain.
    CHECK(resize(400) && pelsOf(edit) == whole);

    CHECK(WinSetPresParam(edit, PP_FONT, 8, "30.Helv") && scrollToEnd());
    CHECK(WinRemovePresParam(edit, PP_FONT) && testRun() && pelsOf(edit) == whole);
}

TEST("a text that takes the place of wider lines begins in sight")
{
    ControlOwner owner;
    Edit edit(owner, "new", MLS_BORDER | MLS_HSCROLL);
    CHECK(testRun());
    // The picture of a field that was never scrolled, taken before it has the focus, serves as the
    // measure for the end of the test.
    const std::vector<int32_t> wanted = pelsOf(edit);
    edit.import(std::string(99, 'w'), 0);
    WinSetFocus(WINDOW_DESKTOP, edit);
    strokes("End");
    WinSetFocus(WINDOW_DESKTOP, owner);
    // More than the 102 characters there, so the field is empty for a moment. The sideways offset
    // made for the wide line must not outlast it.
    send(edit, MLM_DELETE, 0, 1000);
    edit.import("new", 0);
    CHECK(testRun() && pelsOf(edit) == wanted);
}

TEST("word wrap shows a text from its left end, and blanks at the ends of rows are no reason to "
     "scroll")
{
    ControlOwner owner;
    const std::string text = "each word" + std::string(40, ' ') + "in sight and no bar below";
    std::vector<int32_t> wanted;
    {
        // This field has no horizontal scroll bar style, so the picture also serves to show that
        // the second field, which has it, displays no bar once it wraps.
        Edit edit(owner, text.c_str(), MLS_BORDER | MLS_WORDWRAP);
        CHECK(testRun());
        wanted = pelsOf(edit);
    }
    Edit edit(owner, text.c_str(), MLS_BORDER | MLS_HSCROLL);
    WinSetFocus(WINDOW_DESKTOP, edit);
    strokes("End");
    WinSetFocus(WINDOW_DESKTOP, owner);
    send(edit, MLM_SETWRAP, 1);
    CHECK(testRun() && pelsOf(edit) == wanted);
}

TEST("the last letter of a row without a blank is reached by keys and mouse")
{
    // Different scripts break and count differently: letters of three bytes, letters with marks
    // above them, writing from the right, and plain Latin.
    for (const char* letters : {"日本語", "ที่นี่", "אבגד", "long"}) {
        check::Case name(letters);
        ControlOwner owner;
        Edit edit(owner, repeated(60, letters).c_str());
        const auto cursor = [&] { return send(edit, MLM_QUERYSEL, SELECTION_CURSOR); };
        WinSetFocus(WINDOW_DESKTOP, edit);
        strokes("Down Home");
        const MessageWord second = cursor();
        strokes("Ctrl+Home End");
        // The end of the first row and the start of the second are the same position in the text.
        // The number alone can't tell them apart, so the test uses Home to find out which row the
        // cursor stands in.
        CHECK_EQUAL(cursor(), second);
        CHECK(isRight(edit));
        strokes("End Shift+Home"); // it still stands in the first row
        CHECK_EQUAL(edit.selection(), "0-" + std::to_string(second) + "@0");
        strokes("Ctrl+Home End Down Home");
        CHECK_EQUAL(cursor(), second);
        // Here the cursor belongs to the second row, whose start it already has, so it stays.
        strokes("Shift+Home");
        CHECK_EQUAL(cursor(), second);

        const bool isFromRight = letters == std::string("אבגד");
        // In rows read from the right the end lies at the left. The 22 pels keep the point clear
        // of the scroll bar and the border.
        const int32_t end = isFromRight ? 4 : PLACE.right - PLACE.left - 22;
        const int32_t start = isFromRight ? PLACE.right - PLACE.left - 22 : 4;
        clickOn(edit, {end, 110});
        CHECK_EQUAL(cursor(), second);
        strokes("Home");
        CHECK_EQUAL(cursor(), 0);
        strokes("End");
        pointTo(edit, {start, 95});
        button(true);
        // From the start of the second row to the end of the first the position doesn't change,
        // but the cursor has to be drawn in the other row, and its old picture has to go.
        pointTo(edit, {end, 110}); // the same place in the text
        CHECK(isRight(edit));
        pointTo(edit, {start, 95});
        button(false);
        CHECK_EQUAL(cursor(), second);
        strokes("Home");
        // The pointer was last in the second row, so Home stays there and doesn't lead to 0.
        CHECK_EQUAL(cursor(), second);
    }
}

TEST("a row of hearts and the like, which are wider in colours, ends within the field")
{
    ControlOwner owner;
    const std::string hearts = repeated(40, "❤️");
    Edit edit(owner, hearts.c_str());
    WinSetFocus(WINDOW_DESKTOP, edit);
    strokes("End");
    const std::string row = hearts.substr(0, send(edit, MLM_QUERYSEL, SELECTION_CURSOR));
    const SpaceHandle space = WinGetPS(edit);
    PelPoint corners[3];
    CHECK(GpiQueryTextBox(space, static_cast<int32_t>(row.size()), row.c_str(), 3, corners));
    WinReleasePS(space);
    // The corners 0 and 2 are the left and the right one at the top, so their distance is the
    // width of the row.
    const int32_t width = corners[2].x - corners[0].x;
    // The lower bound catches rows that are broken much too early, which would fit as well.
    CHECK(width > 80 && width <= PLACE.right - PLACE.left);
}

TEST("in rows wider than the field, too, the cursor stays in sight")
{
    ControlOwner owner;
    Edit edit(owner, repeated(9, "word ").c_str());
    // The text is wrapped at 1000 pels and not at the 160 of the field, so all nine words stand in
    // one row that runs out of sight. The height is not used, because the flag names the width
    // alone.
    const PelSize page{1000, 0};
    send(edit, MLM_SETFORMATRECT, address(&page), FORMAT_WIDTH);
    CHECK(testRun());
    const std::vector<int32_t> start = pelsOf(edit);
    WinSetFocus(WINDOW_DESKTOP, edit);
    strokes("End");
    WinSetFocus(WINDOW_DESKTOP, owner);
    CHECK(testRun() && pelsOf(edit) != start);
}

TEST("what a key leaves as it was is right without being painted again")
{
    // Letters of other fonts reach into the rows beside theirs.
    for (const char* line : {"some words that take several rows since the field is narrow\n",
                             "یک متن طولانی با چپ و راست و پدر\nگچ پژ چپ\nچپ\n"}) {
        ControlOwner owner;
        const std::string text = line + numberedLines(12);
        Edit edit(owner, text.c_str());
        WinSetFocus(WINDOW_DESKTOP, edit);
        // The groups build on each other in one field, so their order matters. The check after
        // each one repaints everything, so the next starts from a right picture and a fault shows
        // at the keys that cause it.
        for (const char* keys : {"Down Down",
                                 "x",
                                 "x BackSpace",
                                 "Return",
                                 "Shift+Down Shift+Down",
                                 "Shift+Up",
                                 "Right",
                                 "Shift+Up Shift+Up",
                                 "y",
                                 "Ctrl+z",
                                 "Ctrl+End",
                                 "BackSpace BackSpace BackSpace",
                                 "Up Up Shift+Up Delete",
                                 "Ctrl+Home Delete",
                                 "w o r d s space i n space f r o n t",
                                 "Ctrl+a",
                                 "Down",
                                 "Next Next",
                                 "Shift+Prior",
                                 "Ctrl+x",
                                 "Ctrl+v",
                                 "Ctrl+z Ctrl+z"}) {
            check::Case name(keys);
            strokes(keys);
            CHECK(isRight(edit));
        }
        strokes("Ctrl+Home");
        // Scrolls far away from the cursor, which stays at the start, so that the next key has to
        // bring back a distant part of the text.
        WinSendMsg(edit, MLM_SETFIRSTCHAR, text.size(), 0);
        CHECK(testRun());
        strokes("Right"); // the cursor comes back into sight
        CHECK(isRight(edit));
    }
}

TEST("a long text that loses its end shows what comes before it at once")
{
    ControlOwner owner;
    // The first lines don't tell how many rows the others have.
    const std::string narrow = "שלום" + std::string(500, 'i') + "\n";
    const std::string wide = "שלום" + std::string(30, 'W') + "\n";
    const std::string text = repeated(40, narrow.c_str()) + repeated(90, wide.c_str());
    Edit edit(owner, text.c_str(), MLS_WORDWRAP);
    WinSetFocus(WINDOW_DESKTOP, edit);
    strokes("Ctrl+End");
    send(edit, MLM_SETSEL, send(edit, MLM_CHARFROMLINE, 120), SIZE_MAX);
    strokes("Ctrl+x");
    CHECK(isRight(edit));
}

TEST("the cursor lies under the letter that the next key replaces")
{
    ControlOwner owner;
    Edit edit(owner, "ii\r\nii");
    WinSetFocus(WINDOW_DESKTOP, edit);
    const PelPoint under{6, 102}; // the first letter
    const auto isUnderlined = [&] { return pixelOf(edit, under) != 0xFFFFFF; };
    CHECK(testRun() && !isUnderlined());
    strokes("Insert");
    CHECK(isUnderlined());
    strokes("End"); // where the next key replaces nothing
    // Behind the last letter comes a line end, which typing does not replace.
    CHECK(!isUnderlined());
    // Insert switches between two modes, so the second press restores the one the test began with.
    strokes("Insert");
}

TEST("the cursor stays in sight behind more blanks than fit in a row")
{
    ControlOwner owner;
    Edit edit(owner, "", MLS_WORDWRAP | MLS_BORDER);
    WinSetFocus(WINDOW_DESKTOP, edit);
    for (int i = 0; i < 100; ++i)
        stroke("space");
    bool isSeen = false;
    // Blanks paint nothing, so within the borders the caret is the one thing that can be other
    // than white.
    for (int32_t x = 10; x < PLACE.right - PLACE.left - 3; ++x)
        isSeen |= pixelOf(edit, {x, 110}) != 0xFFFFFF;
    CHECK(isSeen);
}

TEST("words with a tab between them never touch")
{
    ControlOwner owner;
    // Each further letter moves the end of the first word, so that it also comes close to a tab
    // stop, where the space left for the tab is smallest.
    for (int count = 1; count < 20; ++count) {
        Edit edit(owner, (std::string(count, 'l') + "\tl").c_str());
        CHECK(testRun());
        int32_t widest = 0, gap = 0;
        for (int32_t x = 6; x < 140; ++x) {
            bool isEmpty = true;
            for (int32_t y = 104; y < 114; ++y)
                isEmpty &= pixelOf(edit, {x, y}) == 0xFFFFFF;
            // A run of empty columns counts only when ink follows it, so the white behind the last
            // letter is not taken for a gap.
            if (!isEmpty)
                widest = std::max(widest, gap);
            gap = isEmpty ? gap + 1 : 0;
        }
        CHECK(widest > 3);
    }
}

TEST("in a paragraph that is read from the right, what follows a tab stands on the left")
{
    ControlOwner owner;
    const Edit edit(owner, "אבגדה\tו", MLS_WORDWRAP);
    CHECK(testRun());
    CHECK(contrastIn(edit, {130, 100, 145, 120}) > 100); // the longer word
    clickOn(edit, {60, 110});
    // Five letters of two bytes, the tab and one more letter make 13 bytes. The click falls to the
    // left of the last letter, which in this direction is behind the text.
    CHECK_EQUAL(edit.selection(), "13-13@13");
}

TEST("rows that begin at the right reach up to the border or the scroll bar, all alike")
{
    ControlOwner owner;
    Edit edit(owner);
    WinSetWindowULong(edit, QWL_BIDI, BIDI_STANDARD | BIDI_MIRRORED);
    for (const int lines : {1, 9}) {
        check::Case name(lines);
        WinSetWindowText(edit, repeated(lines, "hill hill hill hill hill hill hill\n").c_str());
        CHECK(testRun());
        // Nine of these lines don't fit and bring up the scroll bar, a single one does. The
        // expected right edge moves by the width of the bar.
        const int32_t bar = lines > 1 ? WinQuerySysValue(WINDOW_DESKTOP, SV_CXVSCROLL) : 0;
        const int32_t right = PLACE.right - PLACE.left - 3 - bar;
        // Goes left from the edge to the first pel that isn't white, and answers 0 if the row is
        // empty.
        const auto endOfRow = [&](int32_t y) {
            int32_t x = right;
            while (x > 0 && pixelOf(edit, {x, y}) == 0xFFFFFF)
                --x;
            return x;
        };
        CHECK(endOfRow(110) > right - 6);
        CHECK_EQUAL(endOfRow(94), endOfRow(110));
    }
}

TEST("a long row that is read from the right shows its start first, and its end by the End key")
{
    ControlOwner owner;
    std::string text = "אבגד\n";
    for (int i = 0; i < 100; ++i)
        text += "אבגד";
    const Edit edit(owner, text.c_str(), 0);
    CHECK(testRun());
    // The short first row touches the right edge only while the field shows the start of its rows,
    // so ink in this corner tells whether it is scrolled sideways.
    const auto showsShortRow = [&] { return contrastIn(edit, {130, 105, 150, 120}) > 100; };
    CHECK(showsShortRow());
    // Puts the cursor into the long second row, where End and Home have a long way to go.
    clickOn(edit, {148, 90});
    for (const bool isStart : {false, true}) {
        stroke(isStart ? "Home" : "End");
        CHECK(testRun());
        CHECK_EQUAL(showsShortRow(), isStart);
    }
}

TEST("a font of its own wins over the inherited one")
{
    ControlOwner owner;
    Edit edit(owner, "text");
    FontAttributes font{}, before{};
    CHECK(send(edit, MLM_QUERYFONT, address(&before)));
    CHECK(before.lMaxBaselineExt > 8);
    font = before;
    // A nonzero lMatch asks for one particular font. It has to be cleared for the doubled sizes to
    // have a say in the choice.
    font.lMatch = 0;
    font.lMaxBaselineExt = 2 * before.lMaxBaselineExt;
    font.lAveCharWidth = 2 * before.lAveCharWidth;
    CHECK(send(edit, MLM_SETFONT, address(&font)));
    CHECK(send(edit, MLM_QUERYFONT, address(&font)));
    // Half as large again is enough, since the font found need not have exactly the doubled
    // height.
    CHECK(font.lMaxBaselineExt > before.lMaxBaselineExt * 3 / 2);
    // The record length has to fit the structure, and one that doesn't is refused.
    font.usRecordLength = 3;
    CHECK(!send(edit, MLM_SETFONT, address(&font)));
}

TEST("a field without size and wrong arguments do no harm")
{
    ControlOwner owner;
    TestControl edit(owner, CLASS_MLE, "some text", USUAL, {});
    CHECK(send(edit, MLM_SETFORMATRECT, 0, FORMAT_MATCHWINDOW));
    CHECK(send(edit, MLM_SETFIRSTCHAR, 5));
    CHECK_EQUAL(send(edit, MLM_QUERYLINECOUNT), 1);
    int32_t position = -1, count = 5;
    CHECK_EQUAL(send(edit, MLM_IMPORT, address(&position), 5), 0); // no buffer
    CHECK_EQUAL(send(edit, MLM_EXPORT, address(&position), address(&count)), 0);
    // Sent without parameters, so those that expect an address get null and have to answer 0.
    for (uint32_t message :
         {uint32_t{MLM_IMPORT}, uint32_t{MLM_EXPORT}, uint32_t{MLM_INSERT}, uint32_t{MLM_QUERYFONT},
          uint32_t{WM_SETWINDOWPARAMS}, uint32_t{WM_QUERYWINDOWPARAMS}})
        CHECK_EQUAL(send(edit, message), 0);
    CHECK_EQUAL(static_cast<int32_t>(send(edit, MLM_SETTABSTOP, signedWord(-4))), -1);
    // A position and a count of -1 together delete nothing, and the nine characters remain.
    send(edit, MLM_DELETE, signedWord(-1), signedWord(-1));
    CHECK_EQUAL(send(edit, MLM_QUERYTEXTLENGTH), 9);

    Edit changed(owner, "x");
    // The owner destroys the field while the field is still reporting its change. The call that
    // set the text has to come back without touching the window that is gone.
    owner.handler = [&](uint32_t message, MessageWord, MessageWord) {
        return message == WM_CONTROL && !WinDestroyWindow(changed);
    };
    WinSetWindowText(changed, "y");
    CHECK(!WinIsWindow(0, changed));
}
