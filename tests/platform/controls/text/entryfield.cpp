/*
 * Drives entry fields from outside with keys, the mouse and messages, and compares their text,
 * selection, reports and pels with what is expected. A test usually makes a ControlOwner first and
 * then the fields on it, because the owner provides the screen, the parent window and the place
 * where reports arrive. What the owner is told is read from ControlLog, which a test empties
 * before the step it wants to look at. Positions are byte offsets into UTF-8 text, so a character
 * can count for several. The insert mode and the clipboard are shared by all fields, so tests that
 * change the mode set it back.
 */
#include "platform/controls/entryfield.h"
#include "platform/controls/multilineedit.h"
#include "tests/platform/controls/testcontrol.h"
#include <string.h>

// The order is left, bottom, right, top: a field 120 wide and 24 high. Clicks at a height of 12
// therefore hit its middle.
constexpr PelRect PLACE{20, 20, 140, 44};
constexpr uint32_t USUAL = ES_AUTOSCROLL | ES_MARGIN;

// The length is asked for separately and must agree with the text that was fetched. Texts have to
// stay below 1000 bytes, or the buffer cuts them and the check fails.
static std::string textIn(WindowHandle field)
{
    char text[1000];
    WinQueryWindowText(field, sizeof text, text);
    CHECK_EQUAL(WinQueryWindowTextLength(field), strlen(text));
    return text;
}

// The answer packs the start into the low half and the end into the high half. With "ß" selected
// in "aßc" this gives "1-3", since that letter takes two bytes.
static std::string selectionIn(WindowHandle field)
{
    const MessageWord selection = send(field, EM_QUERYSEL);
    return std::to_string(lowHalf(selection)) + "-" + std::to_string(highHalf(selection));
}

static void typeIn(const char* text)
{
    testType(text);
    CHECK(testRun());
}

TEST("keys type, move, select and delete by whole characters")
{
    // Each case begins with the cursor at 0. In "aßc", End and Left lead to 3, and BackSpace takes
    // both bytes of "ß", which leaves "ac" and 1-1. In the Num_Lock case the keypad first types
    // "87." before "ab"; with the lock off again, KP_7 is Home and KP_Delete removes the 8, so
    // "7.ab" remains. The lock is pressed twice to leave it as it was.
    const struct
    {
        const char *start, *keys, *text, *selection;
    } cases[] = {
        {"", "a Shift+b c", "aBc", "3-3"},
        {"abc", "End BackSpace x", "abx", "3-3"},
        {"abc", "Home Delete x", "xbc", "1-1"},
        {"aßc", "End Left BackSpace", "ac", "1-1"},
        {"aßc", "Home Right Delete", "ac", "1-1"},
        {"aßc", "Right Shift+Right", "aßc", "1-3"},
        {"abcd", "End Shift+Left Shift+Left x", "abx", "3-3"},
        {"abcd", "Shift+End Left", "abcd", "0-0"},
        {"abcd", "Shift+End Right", "abcd", "4-4"},
        {"one two", "End Ctrl+Left Shift+Ctrl+Left", "one two", "0-4"},
        {"abc", "Ctrl+a BackSpace", "", "0-0"},
        {"one two three", "End Ctrl+BackSpace Ctrl+BackSpace", "one ", "4-4"},
        {"one two three", "Home Right Ctrl+Delete", "otwo three", "1-1"},
        {"me@example.org, you", "End Ctrl+Left Ctrl+BackSpace", "me@example.you", "11-11"},
        {"me@example.org, you", "Home Ctrl+Right Ctrl+Right Shift+Ctrl+Right",
         "me@example.org, you", "11-16"},
        {"so 👍🏽❤️", "End BackSpace BackSpace", "so ", "3-3"},
        {"so 👍🏽 you", "End Ctrl+Left Ctrl+Left", "so 👍🏽 you", "0-0"},
        {"abc", "BackSpace End Delete", "abc", "3-3"},
        {"ab", "Ctrl+a Ctrl+c End Ctrl+v", "abab", "4-4"},
        {"ab", "Ctrl+a Shift+Delete x Shift+Insert", "xab", "3-3"},
        {"ab", "Num_Lock KP_8 KP_7 KP_Delete Num_Lock KP_7 KP_Delete", "7.ab", "0-0"},
        {"אבג", "Home Left Shift+Left BackSpace", "אג", "2-2"}, // leads on
        {"be\u0301c", "End Left Left Delete", "bc", "1-1"},     // letters go with their accents
        {"be\u0301c", "Home Right Right x", "be\u0301xc", "5-5"},
        {"be\u0301c", "End Left BackSpace", "bec", "2-2"},                // as they were typed
        {"wun\u00ADder", "End Left Left Left BackSpace", "wuder", "2-2"}, // with what is unseen
        {"wun\u00ADder", "Home Right Right Right x", "wun\u00ADxder", "6-6"},
        {"क्षमा", "Home Right x", "क्षxमा", "10-10"},
        {"a🇩🇪🇫🇷", "End Left Delete BackSpace", "a", "1-1"},
        {"กน้ำ", "End Shift+Left", "กน้ำ", "3-12"},
        {"กน้ำ", "End BackSpace BackSpace", "กน", "6-6"},
        {"โรงเรียนทั่วประเทศ", "Home Ctrl+Right Shift+Ctrl+Right", "โรงเรียนทั่วประเทศ", "24-36"},
    };
    for (const auto& c : cases) {
        ControlOwner owner;
        TestControl field(owner, CLASS_ENTRYFIELD, c.start, USUAL, PLACE);
        WinSetFocus(WINDOW_DESKTOP, field);
        // The space at the end closes the last key as well. Without it the search would find
        // nothing there, and npos + 1 is 0, so the loop would start again without end.
        const std::string keys = std::string(c.keys) + " ";
        // With "End BackSpace x " the keys begin at 0, 4 and 14; the next start is 16, the size,
        // and the loop ends.
        for (size_t at = 0; at < keys.size(); at = keys.find(' ', at) + 1)
            stroke(keys.substr(at, keys.find(' ', at) - at).c_str());
        CHECK_EQUAL(textIn(field), c.text);
        CHECK_EQUAL(selectionIn(field), c.selection);
    }
}

TEST("every real change is reported once, before the call returns; the same text is none")
{
    ControlOwner owner;
    TestControl field(owner, CLASS_ENTRYFIELD, "", USUAL, PLACE);
    WinSetFocus(WINDOW_DESKTOP, field);
    // The code behind the colon tells the reports apart: here 1 is for getting the focus, 4 for a
    // changed text and 2 for losing the focus.
    CHECK_EQUAL(ControlLog::taken(), "control7:1");
    WinSetWindowText(field, "abc");
    CHECK_EQUAL(ControlLog::taken(), "control7:4");
    CHECK_EQUAL(selectionIn(field), "0-0");
    // Asking also resets the mark, so a second question right after the first is answered with no.
    CHECK(send(field, EM_QUERYCHANGED));
    CHECK(!send(field, EM_QUERYCHANGED));

    send(field, EM_SETSEL, halves(1, 2));
    // Setting the same text reports nothing and keeps the selection, yet it does set the changed
    // mark again, as the question below shows.
    WinSetWindowText(field, "abc");
    CHECK_EQUAL(ControlLog::taken(), "");
    CHECK_EQUAL(selectionIn(field), "1-2");
    CHECK(send(field, EM_QUERYCHANGED));

    typeIn("x");
    CHECK_EQUAL(textIn(field), "axc");
    CHECK_EQUAL(ControlLog::taken(), "control7:4");
    // Nothing is selected after the typing, so there is nothing to delete and nothing to report.
    send(field, EM_CLEAR);
    CHECK_EQUAL(ControlLog::taken(), "");
    WinSetFocus(WINDOW_DESKTOP, owner);
    CHECK_EQUAL(ControlLog::taken(), "control7:2");
}

TEST("a handler that marks the text as changed in its own report ends")
{
    ControlOwner owner;
    TestControl field(owner, CLASS_ENTRYFIELD, "", USUAL, PLACE);
    // The question resets the mark, and setting the same text sets it again without a report. That
    // is why the handler isn't called again from within itself: one report is logged, and the mark
    // is on at the end.
    owner.handler = [&](uint32_t message, MessageWord p1, MessageWord) {
        if (message == WM_CONTROL && highHalf(p1) == EN_CHANGE && send(field, EM_QUERYCHANGED))
            WinSetWindowText(field, textIn(field).c_str());
        return false;
    };
    WinSetWindowText(field, "abc");
    CHECK_EQUAL(ControlLog::taken(), "control7:4");
    CHECK(send(field, EM_QUERYCHANGED));
}

TEST("the limit counts bytes and cuts no character in half")
{
    ControlOwner owner;
    // "a" takes one byte and each "ß" two: the first "ß" ends at 3, the second would end at 5. So
    // three bytes are kept, although the limit is four.
    const EntryData data{.limit = 4};
    TestControl field(owner, CLASS_ENTRYFIELD, "aßßß", USUAL, PLACE, 7, &data);
    CHECK_EQUAL(textIn(field), "aß");
    WinSetFocus(WINDOW_DESKTOP, field);
    // An offset behind the end is taken as the end, here 3.
    send(field, EM_SETSEL, halves(9, 9));
    // A last character with two bytes has no room.
    send(field, WM_CHAR, KEY_CHARACTER, MessageWord{0xDF} << 32);
    CHECK_EQUAL(textIn(field), "aß");
    // One byte is free, so "x" goes in and the other two are refused.
    typeIn("xyz");
    CHECK_EQUAL(textIn(field), "aßx");

    EntryData answer{};
    // The status flags say which parts are asked for; the field writes its data into the answer,
    // whose size is passed along.
    WindowParams params{.status = PARAMS_CONTROLDATA | PARAMS_CONTROLDATASIZE,
                        .controlDataSize = sizeof answer,
                        .controlData = &answer};
    send(field, EM_SETTEXTLIMIT, 30);
    CHECK(send(field, WM_QUERYWINDOWPARAMS, address(&params)));
    CHECK_EQUAL(answer.limit, 30);
    typeIn("yz");
    CHECK_EQUAL(textIn(field), "aßxyz");
}

TEST("cut, copy and paste answer whether they did something")
{
    ControlOwner owner;
    TestControl field(owner, CLASS_ENTRYFIELD, "abcd", USUAL, PLACE, 1);
    TestControl secret(owner, CLASS_ENTRYFIELD, "pass", ES_UNREADABLE, PLACE, 2);
    CHECK(!send(field, EM_COPY));
    send(field, EM_SETSEL, halves(1, 3));
    CHECK(send(field, EM_CUT));
    CHECK_EQUAL(textIn(field), "ad");
    // A field with ES_UNREADABLE doesn't give its text away, even with all of it selected. The
    // clipboard still holds "bc" from the cut, and the paste puts that back between "a" and "d".
    send(secret, EM_SETSEL, halves(0, 5));
    CHECK(!send(secret, EM_COPY));
    CHECK(send(field, EM_PASTE));
    CHECK_EQUAL(textIn(field), "abcd");
    // One line has no room for breaks: those at the two ends fall away, and those inside become
    // spaces. The selection up to 100 reaches past the end and so takes the whole text.
    TestControl lines(owner, CLASS_MLE, "\none\ntwo\rthree\n", 0, PLACE, 3);
    send(lines, MLM_SETSEL, 0, 100);
    CHECK(send(lines, MLM_COPY));
    send(field, EM_SETSEL, halves(0, 4));
    CHECK(send(field, EM_PASTE));
    CHECK_EQUAL(textIn(field), "one two three");
    WinSetWindowText(field, "abcd");

    // A field for numbers takes what is a number in the pasted text: the space and the tab are
    // dropped, and the Devanagari digits further down arrive as "120".
    TestControl number(owner, CLASS_ENTRYFIELD, "", USUAL | ES_NUMBERS, PLACE, 4);
    WinSetWindowText(lines, "1 200\t"); // out of a table
    send(lines, MLM_SETSEL, 0, 100);
    CHECK(send(lines, MLM_COPY));
    CHECK(send(number, EM_PASTE));
    CHECK_EQUAL(textIn(number), "1200");
    WinSetWindowText(number, "");
    WinSetWindowText(lines, "१२०");
    send(lines, MLM_SETSEL, 0, 100);
    CHECK(send(lines, MLM_COPY));
    CHECK(send(number, EM_PASTE));
    CHECK_EQUAL(textIn(number), "120");

    send(field, EM_SETREADONLY, 1);
    // The selection makes sure that the cut is refused because of the read-only state and not for
    // want of something to cut.
    send(field, EM_SETSEL, halves(0, 2));
    CHECK(!send(field, EM_CUT));
    CHECK(!send(field, EM_PASTE));
    CHECK(send(field, EM_CLEAR)); // by the program, not by the user
    CHECK_EQUAL(textIn(field), "cd");
}

TEST("a read-only field can't be changed by the user, and its style word tells")
{
    ControlOwner owner;
    TestControl field(owner, CLASS_ENTRYFIELD, "abc", ES_READONLY, PLACE);
    CHECK(send(field, EM_QUERYREADONLY));
    WinSetFocus(WINDOW_DESKTOP, field);
    for (const char* key : {"x", "BackSpace", "Delete", "Shift+Delete"})
        stroke(key);
    CHECK_EQUAL(textIn(field), "abc");
    send(field, EM_SETREADONLY, 0);
    // The message changes the style word of the window too, so both ways of asking agree.
    CHECK(!(WinQueryWindowULong(field, QWL_STYLE) & ES_READONLY));
    typeIn("x");
    CHECK_EQUAL(textIn(field), "xabc");
}

TEST("keys without use go up, also sent ones to a disabled field")
{
    ControlOwner owner;
    std::string passedOn;
    // Collects the key codes that the field hands up. Releases are left out, so that a key counts
    // once, when it goes down.
    owner.handler = [&](uint32_t message, MessageWord p1, MessageWord p2) {
        if (message == WM_CHAR && !(p1 & KEY_UP))
            passedOn += std::to_string(highHalf(p2)) + " ";
        return false;
    };
    TestControl field(owner, CLASS_ENTRYFIELD, "", USUAL, PLACE);
    WinSetFocus(WINDOW_DESKTOP, field);
    for (const char* key : {"Tab", "Return", "Escape", "Up", "Down", "F3", "Alt+a", "Left"})
        stroke(key);
    // Alt+a brings two entries, 11 for Alt itself and 0 for the letter, which has no virtual key
    // code. Left is missing because the field keeps it, even with no text to move in.
    CHECK_EQUAL(passedOn, "6 8 15 22 24 34 11 0 ");
    CHECK_EQUAL(textIn(field), "");
    passedOn.clear();
    WinEnableWindow(field, false);
    send(field, EM_SETREADONLY, 1);
    // The code sits in the high half, so 0x60000 is 6, the Tab from above. It goes up although the
    // field is disabled and read-only.
    send(field, WM_CHAR, KEY_VIRTUAL, 0x60000);
    CHECK_EQUAL(passedOn, "6 ");
}

TEST("the insert mode is one for all, and its change is reported")
{
    ControlOwner owner;
    TestControl field(owner, CLASS_ENTRYFIELD, "aßc", USUAL, PLACE);
    WinSetFocus(WINDOW_DESKTOP, field);
    ControlLog::taken();
    stroke("Insert");
    CHECK_EQUAL(ControlLog::taken(), "control7:64");
    CHECK_EQUAL(WinQuerySysValue(WINDOW_DESKTOP, SV_INSERTMODE), 0);
    // With the insert mode off a letter replaces a whole character: "y" takes the place of both
    // bytes of "ß". "v" finds nothing left to replace and is added at the end.
    typeIn("xyzv");
    CHECK_EQUAL(textIn(field), "xyzv");
    // The answer is the mode that was set before. Setting the mode that is already there reports
    // nothing; the last two calls also leave it on, as it was at the start.
    CHECK_EQUAL(send(field, EM_SETINSERTMODE, 0), 0);
    ControlLog::taken();
    CHECK_EQUAL(send(field, EM_SETINSERTMODE, 1), 0);
    CHECK_EQUAL(ControlLog::taken(), "control7:64");
    CHECK_EQUAL(send(field, EM_SETINSERTMODE, 1), 1);
    CHECK_EQUAL(ControlLog::taken(), "");
}

TEST("the cursor stays in sight in a text that is longer than the field")
{
    ControlOwner owner;
    const char* text = "A text that is much longer than its field can show at once";
    TestControl field(owner, CLASS_ENTRYFIELD, text, USUAL, PLACE);
    WinSetFocus(WINDOW_DESKTOP, field);
    CHECK_EQUAL(send(field, EM_QUERYFIRSTCHAR), 0);
    stroke("End");
    const MessageWord first = send(field, EM_QUERYFIRSTCHAR);
    // A range and not a number, because the exact position depends on how wide the letters are
    // drawn.
    CHECK(first > 20 && first < 50);
    // The cursor is still in sight after this step, so nothing may scroll.
    stroke("Left");
    CHECK_EQUAL(send(field, EM_QUERYFIRSTCHAR), first);
    stroke("Home");
    CHECK_EQUAL(send(field, EM_QUERYFIRSTCHAR), 0);
    CHECK(send(field, EM_SETFIRSTCHAR, 5));
    CHECK_EQUAL(send(field, EM_QUERYFIRSTCHAR), 5);
    CHECK(!send(field, EM_SETFIRSTCHAR, 500));

    // A wider field shows as much more of it.
    stroke("End");
    // First 220 wide, then 1000. Each step has to bring earlier text into sight, and the second
    // has room for all of it.
    for (const int32_t width : {PLACE.right - PLACE.left + 100, 1000}) {
        const MessageWord before = send(field, EM_QUERYFIRSTCHAR);
        CHECK(WinSetWindowPos(field, 0, 0, 0, width, PLACE.top - PLACE.bottom, POS_SIZE));
        CHECK(send(field, EM_QUERYFIRSTCHAR) < before);
    }
    CHECK_EQUAL(send(field, EM_QUERYFIRSTCHAR), 0);
    CHECK(WinSetWindowPos(field, 0, 0, 0, PLACE.right - PLACE.left, PLACE.top - PLACE.bottom,
                          POS_SIZE));

    // A text that just fits, but not with the cursor behind it, isn't scrolled.
    std::string longest;
    WinSetWindowText(field, "");
    // Ends with the first text that is one "i" too long. The BackSpace below then leaves the
    // longest one that still fits.
    for (; send(field, EM_QUERYFITS); WinSetWindowText(field, longest.c_str()))
        longest += 'i';
    stroke("End");
    CHECK(send(field, EM_QUERYFIRSTCHAR) > 0);
    stroke("BackSpace");
    CHECK_EQUAL(send(field, EM_QUERYFIRSTCHAR), 0);
    CHECK(send(field, EM_QUERYFITS));

    // What is typed over the whole of it may end before what was seen first.
    stroke("Home");
    stroke("Shift+End");
    stroke("x");
    CHECK_EQUAL(textIn(field), "x");
    CHECK_EQUAL(send(field, EM_QUERYFIRSTCHAR), 0u);

    // A field that has no size yet scrolls only once it has one.
    TestControl empty(owner, CLASS_ENTRYFIELD, text, USUAL, {}, 8);
    CHECK(send(empty, EM_SETSEL, halves(10, 20)));
    CHECK_EQUAL(send(empty, EM_QUERYFIRSTCHAR), 0);
}

TEST("a field that doesn't scroll begins with a whole character, whatever is deleted before")
{
    ControlOwner owner;
    // "a" is byte 0, "日" covers 1 to 4 and "本" 4 to 7. Deleting the "a" moves "本" to 3, and the
    // first character seen must move along; staying at 4 it would point into the middle of "本".
    // Without ES_AUTOSCROLL the cursor at 0 doesn't pull the text back.
    TestControl field(owner, CLASS_ENTRYFIELD, "a日本", 0, PLACE);
    WinSetFocus(WINDOW_DESKTOP, field);
    CHECK(send(field, EM_SETFIRSTCHAR, 4));
    stroke("Delete");
    CHECK_EQUAL(send(field, EM_QUERYFIRSTCHAR), 3);
}

TEST("a scrolled field shows a part of its line as it is, also when that runs both ways")
{
    constexpr int32_t height = PLACE.top - PLACE.bottom, width = PLACE.right - PLACE.left;
    // Of the 120 pels across, six at each side aren't compared, which leaves 108.
    constexpr int32_t wide = 370, edge = 6, seen = width - 2 * edge;
    const struct
    {
        const char* text;
        bool isFromRight;
    } cases[] = {
        {"From the left אחת שתיים שלוש ארבע חמש and on to its end", false},
        {"אחת שתיים שלוש Qom Silk ארבע חמש The Road שבע", true},
        {"123 שתיים שלוש Qom Silk ארבע חמש The Road 456", true},
    };
    for (const auto& c : cases) {
        check::Case name(c.text);
        ControlOwner owner;
        // A field wide enough for the whole line serves as the model. It stands at heights 50 to
        // 74, above PLACE with its 20 to 44, so that neither covers the other when the pels are
        // read.
        const TestControl whole(owner, CLASS_ENTRYFIELD, c.text,
                                USUAL | (c.isFromRight ? +ES_RIGHT : 0), {10, 50, 10 + wide, 74});
        CHECK(send(whole, EM_QUERYFITS));
        const std::vector<int32_t> line = pictureOf(whole);
        const TestControl field(owner, CLASS_ENTRYFIELD, c.text, USUAL, PLACE);
        // Whether the inside of the narrow field equals the part of the wide one that begins at
        // this pel. The two lowest and the two highest rows are left out.
        const auto isPartFrom = [&](int32_t start) {
            const std::vector<int32_t> pels = pictureOf(field);
            for (int32_t y = 2; y < height - 2; ++y)
                if (!std::equal(&line[y * wide + start], &line[y * wide + start] + seen,
                                &pels[y * width + edge]))
                    return false;
            return true;
        };
        // Unscrolled, a line from the left shows its part from 6 on, and one from the right shows
        // its end, from 370 - 6 - 108 = 256 on.
        CHECK(isPartFrom(c.isFromRight ? wide - edge - seen : edge));
        // Steps of seven bytes also land inside Hebrew letters, which take two bytes each.
        for (size_t cursor = 0; cursor < strlen(c.text); cursor += 7) {
            check::Case place(cursor);
            send(field, EM_SETSEL, halves(cursor, cursor));
            CHECK(testRun());
            int32_t start = 0;
            // The scroll position in pels isn't asked for but searched: some part of the whole
            // line has to match exactly. If none does, start runs up to 262 and the check after
            // the loop fails.
            while (start + seen < wide && !isPartFrom(start))
                ++start;
            CHECK(start + seen < wide);
        }
        send(field, EM_SETSEL, 0);
        CHECK_EQUAL(send(field, EM_QUERYFIRSTCHAR), 0);
    }
}

TEST("the mouse sets the cursor, selects by dragging and takes words")
{
    ControlOwner owner;
    TestControl field(owner, CLASS_ENTRYFIELD, "one two three", USUAL, PLACE);
    clickOn(field, {110, 12});
    CHECK_EQUAL(WinQueryFocus(WINDOW_DESKTOP), field);
    CHECK_EQUAL(selectionIn(field), "13-13");
    // Pressed before the first letter and dragged far past the right edge, which selects up to the
    // end. The capture must be gone once the button is up.
    pointTo(field, {7, 12});
    button(true);
    pointTo(field, {300, 12});
    button(false);
    CHECK_EQUAL(selectionIn(field), "0-13");
    CHECK_EQUAL(WinQueryCapture(WINDOW_DESKTOP), 0);
    const struct
    {
        const char *text, *selection;
    } words[] = {
        {"one two three", "4-7"},
        {"one two, three", "4-7"},
        {"(l'été)", "1-8"},
        {"„Nacht“", "3-8"},
        {"(1,234.50, 7)", "1-9"},
        {"a", "0-1"},
        {"彼はカメラを買った。", "6-15"},
        {"ああ東京都、京都", "6-15"},
        {"ああらーめん日本", "0-18"},
    };
    for (const auto& c : words) {
        check::Case label(c.text);
        WinSetWindowText(field, c.text);
        // Two clicks at one spot make a double click, which takes the word there. In "(1,234.50,
        // 7)" the comma and the point inside the number belong to it, but the comma behind it
        // doesn't, so 1-9 is selected.
        clickOn(field, {40, 12});
        clickOn(field, {40, 12});
        CHECK_EQUAL(selectionIn(field), c.selection);
    }
}

TEST("the pointer invites to write only where one can")
{
    ControlOwner owner;
    const TestControl field(owner, CLASS_ENTRYFIELD, "one", USUAL, PLACE);
    for (const bool isEnabled : {true, false, true}) {
        WinEnableWindow(field, isEnabled);
        // The two places differ so that the pointer really moves in each round and its shape is
        // chosen anew.
        pointTo(field, {isEnabled ? 30 : 40, 12});
        CHECK_EQUAL(
            testPointerShape(),
            WinQuerySysPointer(WINDOW_DESKTOP, isEnabled ? POINTER_TEXT : POINTER_ARROW, false));
    }
}

TEST("a password is one word, whatever is in it")
{
    ControlOwner owner;
    TestControl field(owner, CLASS_ENTRYFIELD, "one two three", USUAL | ES_UNREADABLE, PLACE);
    clickOn(field, {30, 12});
    clickOn(field, {30, 12});
    // If a double click or Ctrl+Left stopped at the spaces, it would tell where the words of the
    // password begin and end.
    CHECK_EQUAL(selectionIn(field), "0-13");
    stroke("End");
    stroke("Ctrl+Left");
    CHECK_EQUAL(selectionIn(field), "0-0");
    stroke("Ctrl+Right");
    CHECK_EQUAL(selectionIn(field), "13-13");
    stroke("Ctrl+BackSpace");
    CHECK_EQUAL(textIn(field), "");
}

TEST("a press after a double click takes the whole line, and a drag goes on by words")
{
    ControlOwner owner;
    TestControl field(owner, CLASS_ENTRYFIELD, "one two three", USUAL, PLACE);
    // Three clicks at the same spot: the first sets the cursor, the second takes "two" and the
    // third the whole line.
    for (const char* selection : {"6-6", "4-7", "0-13"}) {
        clickOn(field, {40, 12});
        CHECK_EQUAL(selectionIn(field), selection);
    }
    button(true); // again the second one
    CHECK_EQUAL(selectionIn(field), "4-7");
    // The drag began with the word "two", and that stays selected on whichever side the pointer
    // is: to the right 4-13, to the left 0-7.
    pointTo(field, {70, 12});
    CHECK_EQUAL(selectionIn(field), "4-13");
    pointTo(field, {12, 12});
    CHECK_EQUAL(selectionIn(field), "0-7");
    // The text shrinks while the button is still down, so the word where the drag began lies
    // behind the new end. The selection has to stay within the one byte that is left.
    WinSetWindowText(field, "1");
    pointTo(field, {70, 12});
    CHECK_EQUAL(selectionIn(field), "0-1");
    button(false);
}

TEST("a selection goes on while the mouse rests beside a text that is longer than the field")
{
    ControlOwner owner;
    const std::string text(100, 'x');
    TestControl field(owner, CLASS_ENTRYFIELD, text.c_str(), USUAL, PLACE);
    pointTo(field, {7, 12});
    button(true);
    pointTo(field, {PLACE.right - PLACE.left + 20, 12});
    // The timer messages are sent by hand, so the test needn't wait for a clock. Fifty of them
    // must be enough to reach the end of the hundred letters.
    for (int i = 0; i < 50; ++i)
        send(field, WM_TIMER, 2);
    CHECK_EQUAL(selectionIn(field), "0-100");
    button(false);
    pointTo(field, {60, 12});
    button(true);
    const MessageWord before = send(field, EM_QUERYFIRSTCHAR);
    pointTo(field, {-100, 12}); // the farther the faster
    // The 10 is added on the left because the values are unsigned: a difference could wrap round
    // to a huge number and pass.
    CHECK(send(field, EM_QUERYFIRSTCHAR) + 10 < before);
    button(false);
}

TEST("the mouse finds letters that run from right to left where they are seen")
{
    for (const ClassNumber kind : {CLASS_ENTRYFIELD, CLASS_MLE}) {
        ControlOwner owner;
        TestControl field(owner, kind, "אבג", kind == CLASS_MLE ? 0 : USUAL, PLACE);
        const auto cursorAfterClick = [&](int32_t x) {
            clickOn(field, {x, 12});
            // The two classes tell their cursor in different ways; in the entry field it is read
            // as the end of an empty selection.
            return kind == CLASS_MLE ? send(field, MLM_QUERYSEL, SELECTION_CURSOR)
                                     : highHalf(send(field, EM_QUERYSEL));
        };
        CHECK_EQUAL(cursorAfterClick(kind == CLASS_MLE ? 310 : 80),
                    0); // paragraphs begin at the right
        // The left end of the three letters is the end of the text, and they take two bytes each,
        // hence 6.
        CHECK_EQUAL(cursorAfterClick(4), 6);
        // The letter and its accent are one character of 1 + 2 bytes, so a click behind it gives
        // 3.
        WinSetWindowText(field, "e\u0301");
        CHECK_EQUAL(cursorAfterClick(80), 3);
    }
}

// Runs in a process of its own, so that the code page from the environment holds for this test
// alone.
CHILD(typeArabic)
{
    ControlOwner owner;
    TestControl field(owner, CLASS_ENTRYFIELD, "", USUAL, PLACE);
    // The letters are sent as Unicode in the upper 32 bits, but the text read back holds one byte
    // for each in that code page.
    for (const char32_t letter : {U'a', U' ', U'ب', U'ت'})
        send(field, WM_CHAR, KEY_CHARACTER, MessageWord{letter} << 32);
    CHECK_EQUAL(textIn(field), "a \xA9\xAA");
    return 0;
}

TEST("Arabic can be typed in its classic code page")
{
    const char* const arabic[] = {"ORVIK_CODEPAGE=864", nullptr};
    CHECK_EQUAL(check::run(typeArabic, "", arabic).exitCode, 0);
}

TEST("a field may go in its own report")
{
    for (uint32_t code : {EN_SETFOCUS, EN_CHANGE, EN_INSERTMODETOGGLE}) {
        ControlOwner owner;
        TestControl field(owner, CLASS_ENTRYFIELD, "", USUAL, PLACE);
        // The window is destroyed as part of the condition, for the report under test alone. The
        // answer is false when that worked, so the report then goes on to the default procedure
        // while the field is already gone.
        owner.handler = [&](uint32_t message, MessageWord p1, MessageWord) {
            return message == WM_CONTROL && highHalf(p1) == code && !WinDestroyWindow(field);
        };
        clickOn(field, {10, 10});
        typeIn("ab");
        stroke("Insert");
        // The stroke before may have switched the insert mode off, and it is shared, so it is set
        // back for whatever runs next.
        WinSetSysValue(WINDOW_DESKTOP, SV_INSERTMODE, true);
        CHECK(!WinIsWindow(0, field));
    }
}

TEST("wrong arguments do no harm")
{
    ControlOwner owner;
    // Neither 0xFF nor a lone 0xC3 is valid UTF-8, yet both stay in the text as bytes, which makes
    // its length 3.
    TestControl field(owner, CLASS_ENTRYFIELD, "a\xFF\xC3", USUAL, PLACE);
    CHECK_EQUAL(send(field, WM_SETWINDOWPARAMS), 0);
    CHECK_EQUAL(send(field, WM_QUERYWINDOWPARAMS), 0);
    // The start lies far behind the end of the text and also behind the second offset. It is cut
    // to 3 and the two change places, which gives 1-3.
    CHECK(send(field, EM_SETSEL, halves(0xFFFF, 1)));
    CHECK_EQUAL(selectionIn(field), "1-3");
    send(field, EM_SETSEL, halves(2, 2));
    // Far above the highest Unicode character, 0x10FFFF.
    send(field, WM_CHAR, KEY_CHARACTER, MessageWord{0xFFFFFFFF} << 32);
    send(field, WM_CHAR, KEY_VIRTUAL, MessageWord{VK_BACKSPACE} << 16);
    send(field, EM_SETTEXTLIMIT, 0);
    send(field, WM_CHAR, KEY_CHARACTER, 'x');
    CHECK(WinSetWindowText(field, nullptr));
    CHECK_EQUAL(textIn(field), "");
}
