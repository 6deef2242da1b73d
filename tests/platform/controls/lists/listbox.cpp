/*
 * Drives list boxes from outside, by messages, simulated clicks and keys, and compares their
 * answers, their reports to the owner, their selection and the pels they draw with what is
 * expected. A test creates a ControlOwner first and the control on it afterwards, since the
 * reports go to the owner, where ControlLog or a handler picks them up. Small helpers turn
 * contents and selection into short strings to compare. Most clicks go through rowAt, which sets a
 * known row height, so that they hit their row whatever the font. Coordinates grow upwards from
 * the lower left corner.
 */
#include "platform/controls/listbox.h"
#include "platform/controls/combobox.h"
#include "platform/graphics/graphics.h"
#include "platform/window/dialogs.h"
#include "tests/platform/controls/testcontrol.h"
#include <vector>

// Left, bottom, right and top: a list 160 pels wide and 120 high. Points given to the clicks are
// relative to the list itself, so its right edge is at x 160 there, not at 180.
constexpr PelRect PLACE{20, 20, 180, 140};

static MessageWord text(const char* text) { return address(text); }

// LIST_END, LIST_ASCENDING and LIST_DESCENDING travel in the same parameter as a real index, hence
// signedWord. The answer is cut back to a signed number, so that it compares with an index as well
// as with LIST_ERROR or LIST_FULL.
static int32_t insert(WindowHandle list, const char* item, int32_t place = LIST_END)
{
    return static_cast<int32_t>(send(list, LM_INSERTITEM, signedWord(place), text(item)));
}

// One item for each character, added at the end: "abc" gives the items a, b and c. The letters
// must be ASCII, as a longer UTF-8 character would be torn into its bytes.
static void fill(WindowHandle list, const char* letters)
{
    for (const char* letter = letters; *letter; ++letter)
        insert(list, std::string(1, *letter).c_str());
}

static std::string itemText(WindowHandle list, MessageWord index)
{
    // If the query writes nothing, the "?" remains and shows up in the comparison.
    char buffer[100] = "?";
    const MessageWord length = send(list, LM_QUERYITEMTEXTLENGTH, index);
    // Index and buffer size share one parameter: the index is in the lower half, the size with its
    // terminator in the upper. Item 2 with the text "fig" is asked for as 2 | 4 << 16.
    send(list, LM_QUERYITEMTEXT, index | (length + 1) << 16, address(buffer));
    return buffer;
}

static std::string itemsOf(WindowHandle list)
{
    std::string all;
    for (MessageWord i = 0; i < send(list, LM_QUERYITEMCOUNT); ++i)
        all += (i ? " " : "") + itemText(list, i);
    return all;
}

// Gives the texts of the selected items in list order without separators, so b and d selected make
// "bd". It works for single and multiple selection alike.
static std::string selectionOf(WindowHandle list)
{
    std::string all;
    MessageWord index = signedWord(LIST_FIRST);
    // A query that starts from a selected item answers with the next selected one behind it. The
    // loop relies on LIST_NONE after the last, also in a list that can select one item alone.
    while ((index = send(list, LM_QUERYSELECTION, index)) != signedWord(LIST_NONE))
        all += itemText(list, index);
    return all;
}

// The middle of a row that is in sight.
static PelPoint rowAt(WindowHandle list, int32_t row)
{
    // Has a side effect: it sets the row height of the list to 20, so the view may differ after
    // the first call. The row counts from the top of the window, not from the first item, and a
    // scrolled list has another item there.
    constexpr int32_t height = 20;
    send(list, LM_SETITEMHEIGHT, height);
    CHECK(testRun());
    PelRect inside;
    WinQueryWindowRect(list, &inside);
    // The 2 is the frame above the first row. In a list 104 high, row 0 has its middle at 104 - 2
    // - 10 = 92 and row 1 at 72.
    return {30, inside.top - 2 - row * height - height / 2};
}

TEST("items are inserted where they belong, changed and removed")
{
    ControlOwner owner;
    TestControl list(owner, CLASS_LISTBOX, "", 0, PLACE);
    CHECK_EQUAL(insert(list, "pear", LIST_ASCENDING), 0);
    CHECK_EQUAL(insert(list, "Apple", LIST_ASCENDING), 0);
    CHECK_EQUAL(insert(list, "fig", LIST_ASCENDING), 1);
    // Sorting ignores case, as "Apple" before "fig" shows, so "pear" and "PEAR" are equal and the
    // later one goes behind.
    CHECK_EQUAL(insert(list, "PEAR", LIST_ASCENDING), 3); // behind its equals
    CHECK_EQUAL(itemsOf(list), "Apple fig pear PEAR");
    CHECK(send(list, LM_DELETEALL));
    for (const char* item : {"b", "C", "a"})
        insert(list, item, LIST_DESCENDING);
    CHECK_EQUAL(itemsOf(list), "C b a");
    CHECK_EQUAL(insert(list, "x", 1), 1);
    CHECK_EQUAL(insert(list, "y", 9), LIST_ERROR);
    // Numbers that are neither an index nor one of the special places are refused in both
    // directions, and the list stays as it is.
    CHECK_EQUAL(insert(list, "y", -9), LIST_ERROR);
    // The answer is the number of items that are left, not a success flag: C x b a loses C and 3
    // remain. An index out of range removes nothing and answers the same 3.
    CHECK_EQUAL(send(list, LM_DELETEITEM, 0), 3);
    CHECK_EQUAL(send(list, LM_DELETEITEM, 7), 3);
    CHECK(send(list, LM_SETITEMTEXT, 1, text("better")));
    CHECK(!send(list, LM_SETITEMTEXT, 3, text("?")));
    CHECK_EQUAL(itemsOf(list), "x better a");

    CHECK_EQUAL(send(list, LM_QUERYITEMTEXTLENGTH, 3), signedWord(LIST_ERROR));
    char small[4];
    // The size counts the terminator, so four bytes take three letters of "better", and the answer
    // is the number of letters copied.
    CHECK_EQUAL(send(list, LM_QUERYITEMTEXT, halves(1, sizeof small), address(small)), 3);
    CHECK_EQUAL(small, "bet");
    // Uses the upper 32 bits as well, so that a handle cut to 32 bits on its way would be noticed.
    // Programs may keep a pointer there.
    const MessageWord wide = 0x123456789ABCDEF0;
    CHECK_EQUAL(send(list, LM_QUERYITEMHANDLE, 2), 0);
    CHECK(send(list, LM_SETITEMHANDLE, 2, wide));
    CHECK_EQUAL(send(list, LM_QUERYITEMHANDLE, 2), wide);
}

TEST("the selection stays on its items, and its changes are reported")
{
    ControlOwner owner;
    TestControl list(owner, CLASS_LISTBOX, "", 0, PLACE);
    // Taking the selection away succeeds even while there is no item at all, and it is not
    // reported, since the log further down holds just the two real changes.
    CHECK(send(list, LM_SELECTITEM, signedWord(LIST_NONE), 0));
    fill(list, "abcd");
    CHECK(send(list, LM_SELECTITEM, 1, 1));
    CHECK(send(list, LM_SELECTITEM, 2, 1));
    CHECK(send(list, LM_SELECTITEM, 2, 1)); // no change
    CHECK(!send(list, LM_SELECTITEM, 4, 1));
    CHECK_EQUAL(ControlLog::taken(), "control7:1 control7:1");
    // The list becomes x a b c d and then x b c d. The selected c moves from index 2 to 3 and back
    // to 2, and neither step is a change of selection to report; the one report at the end comes
    // from the deselection.
    insert(list, "x", 0);
    send(list, LM_DELETEITEM, 1);
    CHECK_EQUAL(selectionOf(list), "c");
    CHECK(send(list, LM_SELECTITEM, signedWord(LIST_NONE), 0));
    CHECK_EQUAL(selectionOf(list), "");
    CHECK_EQUAL(ControlLog::taken(), "control7:1");
}

TEST("clicks and keys select by the list's mode")
{
    // A digit at the end of a step is a row or an index, so it must stay below 10, and clicked
    // rows must be in sight. Steps that begin with lowercase shift or ctrl are clicks with that
    // key held; those like Shift+Down are key strokes. In "click3 shift1 shift2" the range is
    // measured from row 3 both times, so b drops out again and "cd" remains. "add3" inserts an
    // item before the keyboard's place on d, which has to move along with d. With both styles set,
    // multiple selection wins.
    const struct
    {
        uint32_t style;
        const char *steps, *selection;
    } cases[] = {
        {0, "click0 click2", "c"},
        {0, "click0 Down Down Up", "b"},
        {0, "End space", "h"},
        {0, "click1 d", "d"},
        {LS_MULTIPLESEL, "click0 click2 click0 click3", "cd"},
        {LS_MULTIPLESEL, "click0 Down space Down", "ab"},
        {LS_EXTENDEDSEL, "click0 click2", "c"},
        {LS_EXTENDEDSEL, "click1 shift3", "bcd"},
        {LS_EXTENDEDSEL, "click3 shift1 shift2", "cd"},
        {LS_EXTENDEDSEL, "click0 ctrl2 ctrl3 ctrl2", "ad"},
        {LS_EXTENDEDSEL, "click1 Shift+Down Shift+Down", "bcd"},
        {LS_EXTENDEDSEL, "click1 Ctrl+Down Ctrl+Down Ctrl+space", "bd"},
        {LS_EXTENDEDSEL, "click1 Ctrl+Down Ctrl+Down add3 Ctrl+space", "bd"},
        {LS_EXTENDEDSEL, "click1 Ctrl+A", "abcdefgh"},
        {LS_EXTENDEDSEL, "program3 Shift+Down", "de"},
        {LS_EXTENDEDSEL, "click1 program4 shift3", "de"},
        {LS_EXTENDEDSEL | LS_MULTIPLESEL, "click0 click2", "ac"},
    };
    for (const auto& c : cases) {
        // A new list for each case, so that neither the selection nor the place from which ranges
        // are measured carries over.
        ControlOwner owner;
        TestControl list(owner, CLASS_LISTBOX, "", c.style, PLACE);
        fill(list, "abcdefgh");
        WinSetFocus(WINDOW_DESKTOP, list);
        // The space at the end gives the last step an end as well. Without it, find would answer
        // npos there, npos + 1 is 0, and the loop would begin again without end.
        const std::string steps = std::string(c.steps) + " ";
        for (size_t at = 0; at < steps.size(); at = steps.find(' ', at) + 1) {
            const std::string step = steps.substr(at, steps.find(' ', at) - at);
            const char* held = step.starts_with("shift")  ? "Shift_L"
                               : step.starts_with("ctrl") ? "Control_L"
                                                          : nullptr;
            if (held)
                testKey(held, true);
            // Selecting by message must also set the place from which a later range starts:
            // "click1 program4 shift3" ends with "de" and not with "bcd".
            if (step.starts_with("program"))
                send(list, LM_SELECTITEM, MessageWord(step.back() - '0'), 1);
            else if (step.starts_with("add"))
                insert(list, "x", step.back() - '0');
            else if (held || step.starts_with("click"))
                clickOn(list, rowAt(list, step.back() - '0'));
            else
                stroke(step.c_str());
            if (held)
                testKey(held, false);
        }
        CHECK_EQUAL(selectionOf(list), c.selection);
    }
}

TEST("a double click and Enter choose; unused keys go up")
{
    ControlOwner owner;
    TestControl list(owner, CLASS_LISTBOX, "", 0, PLACE);
    fill(list, "abc");
    const PelPoint second = rowAt(list, 1);
    // Empties the log, so that reports from the preparation do not count below.
    ControlLog::taken();
    clickOn(list, second);
    // The first click brings the focus, reported as 2, before it selects, reported as 1. The
    // second click on the same row and the Enter key then both report 5, the choice.
    CHECK_EQUAL(ControlLog::taken(), "control7:2 control7:1");
    clickOn(list, second);
    stroke("Return");
    CHECK_EQUAL(ControlLog::taken(), "control7:5 control7:5");

    std::string passedOn;
    // Notes the virtual key of each key press that reaches the owner; releases are left out, or
    // keys would appear twice.
    owner.handler = [&](uint32_t message, MessageWord p1, MessageWord p2) {
        if (message == WM_CHAR && !(p1 & KEY_UP))
            passedOn += std::to_string(highHalf(p2)) + " ";
        return false;
    };
    for (const char* key : {"Tab", "Return", "Escape", "x", "F3"})
        stroke(key);
    // Tab is 6, Escape 15 and F3 34. The x has no virtual key, hence 0, and it goes up because no
    // item begins with it. Return is absent: with an item selected the list uses it up.
    CHECK_EQUAL(passedOn, "6 15 0 34 ");
    send(list, LM_SELECTITEM, signedWord(LIST_NONE), 0);
    ControlLog::taken();
    stroke("Return"); // for the default button
    // Without a selection there is nothing to choose, so Return goes up as 8 and the log stays
    // empty.
    CHECK_EQUAL(ControlLog::taken() + passedOn, "6 15 0 34 8 ");
    send(list, LM_DELETEALL);
    stroke("Down");
    // An arrow key belongs to the list even when it has no items, so nothing new was passed on.
    CHECK_EQUAL(passedOn, "6 15 0 34 8 ");
}

TEST("behind a double click its item is selected")
{
    for (const uint32_t mode : {LS_MULTIPLESEL, LS_EXTENDEDSEL}) {
        ControlOwner owner;
        TestControl list(owner, CLASS_LISTBOX, "", mode, PLACE);
        fill(list, "abc");
        // The item is selected beforehand so that the first click with Ctrl takes it out. Without
        // a special case the double click would then choose an item that is not selected.
        send(list, LM_SELECTITEM, 1, 1);
        const PelPoint second = rowAt(list, 1);
        ControlLog::taken();
        testKey("Control_L", true);
        clickOn(list, second);
        clickOn(list, second);
        testKey("Control_L", false);
        CHECK_EQUAL(selectionOf(list), "b");
        // Focus, deselection by the first click, selection again by the second, and after that the
        // choice. The order matters to owners that read the selection when they are told of the
        // choice.
        CHECK_EQUAL(ControlLog::taken(), "control7:2 control7:1 control7:1 control7:5");
    }
}

TEST("Left and Right show the rest of long texts; where there is none they go up")
{
    ControlOwner owner;
    TestControl list(owner, CLASS_LISTBOX, "", LS_HORZSCROLL, PLACE);
    WinSetFocus(WINDOW_DESKTOP, list);
    std::string passedOn;
    owner.handler = [&](uint32_t message, MessageWord p1, MessageWord) {
        if (message == WM_CHAR && !(p1 & KEY_UP))
            passedOn += "key ";
        return false;
    };
    fill(list, "a");
    stroke("Right");
    // The text "a" fits into the width, so there is nothing to scroll and the owner gets the key.
    CHECK_EQUAL(passedOn, "key ");

    insert(list, std::string(100, 'm').c_str());
    CHECK(testRun());
    // The horizontal scroll bar is the child with the id 2. Its position tells how far the texts
    // are moved.
    const WindowHandle bar = WinWindowFromID(list, 2);
    stroke("Right");
    const MessageWord step = send(bar, SBM_QUERYPOS);
    stroke("Right");
    CHECK(step > 0 && send(bar, SBM_QUERYPOS) == 2 * step);
    // Two strokes lead back to 0 and the third has nowhere to go, yet it is not passed on: once
    // there is a long text, the list keeps both keys, also at the end of the way.
    for (int i = 0; i < 3; ++i)
        stroke("Left");
    CHECK_EQUAL(send(bar, SBM_QUERYPOS), 0);
    CHECK_EQUAL(passedOn, "key ");
    CHECK_EQUAL(selectionOf(list), "");
}

TEST("a name that is typed leads to its item, a letter again and again from item to item")
{
    ControlOwner owner;
    TestControl list(owner, CLASS_LISTBOX, "", {}, PLACE);
    for (const char* name : {"Adam", "Anna", "Ben", "Ben Ali", "Bert", "Łódź"})
        insert(list, name);
    WinSetFocus(WINDOW_DESKTOP, list);
    // A letter typed twice steps on, so "b", "b" goes from "Ben" to "Ben Ali", while different
    // letters add up to a name. A space inside a name belongs to it. Plain letters find accented
    // ones, as "lod" finds "Łódź", and the x, which fits no name, does not keep "a", "x", "d" from
    // ending at "Adam".
    const struct
    {
        std::vector<const char*> keys;
        const char* found;
    } cases[] = {{{"a", "n"}, "Anna"},      {{"b", "e", "r"}, "Bert"},
                 {{"b", "b"}, "Ben Ali"},   {{"b", "e", "n", "space", "a"}, "Ben Ali"},
                 {{"l", "o", "d"}, "Łódź"}, {{"a", "x", "d"}, "Adam"}};
    for (const auto& [keys, found] : cases) {
        // The cases share one list. Home puts them all at the same start, and the name typed in
        // the case before must end with it, as there is no pause between the strokes.
        stroke("Home");
        for (const char* key : keys)
            stroke(key);
        CHECK_EQUAL(selectionOf(list), found);
    }
}

TEST("a name ends with the Enter key and where the user goes elsewhere, however fast he types")
{
    ControlOwner owner;
    TestControl other(owner, CLASS_LISTBOX, "", {}, PLACE);
    TestControl list(owner, CLASS_LISTBOX, "", {}, PLACE);
    TestControl combo(owner, CLASS_COMBOBOX, "", CBS_DROPDOWNLIST, PLACE);
    // The drop-down list takes the same list messages as the list box, so both kinds go through
    // the same steps.
    for (const WindowHandle control : {WindowHandle(list), WindowHandle(combo)}) {
        for (const char* name : {"Adam", "Ben", "Cleo"})
            insert(control, name);
        WinSetFocus(WINDOW_DESKTOP, control);
        // If Return did not end the name, the b would make it "ab", which fits no item, and "Adam"
        // would stay selected.
        for (const char* key : {"a", "Return", "b"})
            stroke(key);
        CHECK_EQUAL(selectionOf(control), "Ben");
        // The focus goes away and comes back at once. The c has to begin a new name here, not to
        // extend "b" to "bc".
        WinSetFocus(WINDOW_DESKTOP, other);
        WinSetFocus(WINDOW_DESKTOP, control);
        stroke("c");
        CHECK_EQUAL(selectionOf(control), "Cleo");
    }
}

TEST("where several items are selected one by one, the space bar does it also right after a name")
{
    ControlOwner owner;
    TestControl list(owner, CLASS_LISTBOX, "", LS_MULTIPLESEL, PLACE);
    for (const char* name : {"Adam", "Ben Ali"})
        insert(list, name);
    WinSetFocus(WINDOW_DESKTOP, list);
    // The letters move the keyboard's place to "Ben Ali" without selecting it. A space would fit
    // the name as its fourth character, but in this mode it has to select, or the selection would
    // stay empty.
    for (const char* key : {"b", "e", "n", "space"})
        stroke(key);
    CHECK_EQUAL(selectionOf(list), "Ben Ali");
}

TEST("a row reaches to the right edge unless the list needs its scroll bar there")
{
    ControlOwner owner;
    TestControl list(owner, CLASS_LISTBOX, "", 0, PLACE);
    // Clicks at x 160 - 6 = 154, which is in the row or in the vertical scroll bar, depending on
    // the number of items.
    const auto clickAtEdge = [&](int32_t row) {
        clickOn(list, {PLACE.right - PLACE.left - 6, rowAt(list, row).y});
        return selectionOf(list);
    };
    fill(list, "abc");
    CHECK_EQUAL(clickAtEdge(1), "b");
    // Now there are 11 items, 220 pels of rows in a list at most 120 high, so the scroll bar
    // appears. The click lands on it and the selection stays at b.
    fill(list, "defghijk");
    CHECK_EQUAL(clickAtEdge(2), "b");
}

TEST("a drag takes the selection along and scrolls at the edge")
{
    ControlOwner owner;
    TestControl list(owner, CLASS_LISTBOX, "", 0, PLACE);
    fill(list, "abcdefghijkl");
    pointTo(list, rowAt(list, 1));
    button(true);
    pointTo(list, rowAt(list, 3));
    CHECK_EQUAL(selectionOf(list), "d");
    // A point 50 pels below the list, with the button still down, which makes the list scroll.
    pointTo(list, {30, -50});
    const MessageWord top = send(list, LM_QUERYTOPINDEX);
    CHECK(top > 0);
    // The timer message is sent by hand, so the test need not wait for it: one tick moves the view
    // by one row while the drag lasts.
    send(list, WM_TIMER, 2);
    CHECK_EQUAL(send(list, LM_QUERYTOPINDEX), top + 1);
    button(false);
    CHECK_EQUAL(WinQueryCapture(WINDOW_DESKTOP), 0);
    const std::string selection = selectionOf(list);
    // A tick that was already on its way when the button came up must not carry the selection on.
    send(list, WM_TIMER, 2);
    CHECK_EQUAL(selectionOf(list), selection);
}

TEST("a click on the frame of a list means the row beside it, and none that is out of sight")
{
    ControlOwner owner;
    TestControl list(owner, CLASS_LISTBOX, "", 0, PLACE);
    fill(list, "abcdefghijkl");
    CHECK(send(list, LM_SETITEMHEIGHT, 20));
    // Five rows of 20 and a frame of 2 above and below make 104.
    WinSetWindowPos(list, 0, 0, 0, 100, 104, POS_SIZE); // five rows
    send(list, LM_SETTOPINDEX, 3);
    // With item 3 on top, d to h are in sight. The pel row 103 is the upper frame and 0 the lower,
    // so the clicks mean d and h, not the hidden c and i beside them, and the view must not move.
    for (const int32_t edge : {103, 0}) {
        clickOn(list, {30, edge});
        CHECK_EQUAL(selectionOf(list), edge ? "d" : "h");
        CHECK_EQUAL(send(list, LM_QUERYTOPINDEX), 3);
    }
}

TEST("the top item is kept until there is a size, and never leaves room below the last")
{
    ControlOwner owner;
    // Created without a size, so that no row fits and the list cannot yet tell how far it may
    // scroll.
    TestControl list(owner, CLASS_LISTBOX, "", LS_NOADJUSTPOS, {});
    CHECK_EQUAL(send(list, LM_QUERYTOPINDEX), signedWord(LIST_NONE));
    fill(list, "abcdefghij");
    CHECK(send(list, LM_SETITEMHEIGHT, 20));
    // Item 1 is above the top that is set next. That request is the later one and counts: the size
    // must not bring the view back to the selection.
    CHECK(send(list, LM_SELECTITEM, 1, 1));
    send(list, LM_SETTOPINDEX, 3);
    CHECK_EQUAL(send(list, LM_QUERYTOPINDEX), 3);
    WinSetWindowPos(list, 0, 20, 20, 100, 104, POS_MOVE | POS_SIZE); // five rows
    CHECK(testRun());
    CHECK_EQUAL(send(list, LM_QUERYTOPINDEX), 3);
    // With 10 items and five rows in sight, the highest top is 10 - 5 = 5, so 9 is cut down to it.
    send(list, LM_SETTOPINDEX, 9);
    CHECK_EQUAL(send(list, LM_QUERYTOPINDEX), 5);
    testPointerTo(150, 150);
    // Button 4 is the mouse wheel turned up by one notch. It moves the view three rows, from 5 to
    // 2.
    testButton(4, true);
    testButton(4, false);
    CHECK(testRun());
    CHECK_EQUAL(send(list, LM_QUERYTOPINDEX), 2);
}

TEST("what the user reads stays in sight while items come and go above it")
{
    ControlOwner owner;
    TestControl list(owner, CLASS_LISTBOX, "", 0, PLACE);
    // Answers with the text of the top item and not its index, because the index has to change for
    // the same item to stay on top. Deleting has no use for the text that is sent along.
    const auto topAfter = [&](uint32_t message, int32_t index) {
        send(list, message, signedWord(index), text("x"));
        return itemText(list, send(list, LM_QUERYTOPINDEX));
    };
    fill(list, "abcdefghijklmnopqrstuvwxyz");
    CHECK_EQUAL(topAfter(LM_INSERTITEM, 0), "x"); // the first item is in sight, whichever it is
    send(list, LM_SETTOPINDEX, 9);
    // The first insertion made the list x a b c and so on, so index 9 is i. Inserting at 0 and 8
    // moves i to 11 and deleting there brings it back to 9; index 20 is below the top and changes
    // nothing above it.
    for (const uint32_t message : {LM_INSERTITEM, LM_DELETEITEM})
        for (const int32_t index : {0, 8, 20})
            CHECK_EQUAL(topAfter(message, index), "i");
    // A list that was emptied item by item begins anew.
    while (send(list, LM_DELETEITEM, 0))
        continue;
    fill(list, "abcdefghijklmnopqrstuvwxyz");
    CHECK_EQUAL(send(list, LM_QUERYTOPINDEX), 0);
}

TEST("an item that is selected before the list is seen is in sight then, whatever size it gets")
{
    ControlOwner owner;
    TestControl list(owner, CLASS_LISTBOX, "", 0, {});
    fill(list, "abcdefghijklmnopqrstuvwxyz");
    CHECK(send(list, LM_SELECTITEM, 20, 1));
    // No testRun between the first two sizes: until the list has been seen, it works out the view
    // again with each size, so that item 20 stays in it.
    const auto topWithHeight = [&](int32_t height) {
        WinSetWindowPos(list, 0, 0, 0, 160, height, POS_SIZE);
        return static_cast<int32_t>(send(list, LM_QUERYTOPINDEX));
    };
    int32_t top = topWithHeight(120);
    CHECK(top > 10 && top <= 20);
    top = topWithHeight(60);
    CHECK(top > 15 && top <= 20);
    CHECK(testRun()); // afterwards the user's own view counts
    CHECK_EQUAL(topWithHeight(30), top);
}

TEST("a selected row that is higher than the list begins at its top")
{
    ControlOwner owner;
    TestControl list(owner, CLASS_LISTBOX, "", 0, {20, 20, 180, 100});
    fill(list, "abcdef");
    CHECK(send(list, LM_SETITEMHEIGHT, 200));
    // First 4, then 2, so the view is moved down as well as up. A row of 200 in a list 80 high has
    // no room to be seen whole, and its upper edge counts.
    for (const int32_t index : {4, 2}) {
        CHECK(send(list, LM_SELECTITEM, index, 1));
        CHECK_EQUAL(send(list, LM_QUERYTOPINDEX), index);
    }
}

TEST("a list shows whole rows unless it is to keep its height")
{
    for (const uint32_t style : {0u, uint32_t{LS_NOADJUSTPOS}}) {
        ControlOwner owner;
        TestControl list(owner, CLASS_LISTBOX, "", style, PLACE);
        send(list, LM_SETITEMHEIGHT, 20);
        WinSetWindowPos(list, 0, 0, 0, 160, 99, POS_SIZE);
        PelRect size;
        WinQueryWindowRect(list, &size);
        // Of 99 pels the frame takes 4; the other 95 hold four whole rows of 20, which makes 80 +
        // 4 = 84.
        CHECK_EQUAL(size.top, style ? 99 : 84);
    }
}

TEST("texts are searched whole, by their beginning or by a part")
{
    ControlOwner owner;
    TestControl list(owner, CLASS_LISTBOX, "", 0, PLACE);
    for (const char* item : {"Ärger", "Berg", "berg", "Bergen"})
        insert(list, item);
    // The search begins behind the start item, and 0xFFFF stands for the beginning of the list.
    // From 1 "BERG" is found at 2; from 2 it is not found at all, so the search does not go round
    // to the first items. Without flags the whole text has to match, with case ignored also for
    // "Ä". A missing text is an error, unlike one that is not found.
    const struct
    {
        uint32_t flags, start;
        const char* text;
        int32_t found;
    } cases[] = {
        {0, 0xFFFF, "ärger", 0},
        {0, 0xFFFF, "berg", 1},
        {SEARCH_CASESENSITIVE, 0xFFFF, "berg", 2},
        {0, 1, "BERG", 2},
        {0, 2, "berg", LIST_NONE},
        {SEARCH_PREFIX, 2, "berg", 3},
        {SEARCH_PART, 0xFFFF, "RGE", 0},
        {SEARCH_PART | SEARCH_CASESENSITIVE, 0xFFFF, "RGE", LIST_NONE},
        {0, 0xFFFF, nullptr, LIST_ERROR},
    };
    for (const auto& c : cases)
        CHECK_EQUAL(send(list, LM_SEARCHSTRING, halves(c.flags, c.start), text(c.text)),
                    signedWord(c.found));
}

TEST("the owner measures and draws items, and may show the selection itself")
{
    for (const bool showsSelection : {false, true}) {
        ControlOwner owner;
        std::string log;
        // The log shows an item as index:old state>new state. Returning true says that the owner
        // has drawn the item.
        owner.handler = [&](uint32_t message, MessageWord, MessageWord p2) {
            if (message == WM_MEASUREITEM)
                log += "measure ";
            if (message != WM_DRAWITEM)
                return false;
            auto& record = *reinterpret_cast<OwnerItem*>(p2);
            log += std::to_string(record.item) + ":" + std::to_string(record.oldState) + ">" +
                   std::to_string(record.state) + " ";
            const int32_t color = showsSelection && record.state ? 0x00FF00 : 0xFF0000;
            // Switches to plain RGB values, which the fill below and the comparisons of pels count
            // on.
            GpiCreateLogColorTable(record.space, 0, COLOR_TABLE_RGB, 0, 0, nullptr);
            WinFillRect(record.space, &record.rectangle, color);
            // Clearing both states tells the list that the selection is already drawn. If they
            // stay set, the list marks the item itself by inverting it, which turns red 0xFF0000
            // into 0x00FFFF.
            if (showsSelection)
                record.state = record.oldState = 0;
            return true;
        };
        TestControl list(owner, CLASS_LISTBOX, "", LS_OWNERDRAW, PLACE);
        fill(list, "ab");
        // The owner is asked once for the list, not again for each item.
        CHECK_EQUAL(log, "measure ");
        const PelPoint first = rowAt(list, 0);
        log.clear();
        send(list, LM_SELECTITEM, 0, 1);
        CHECK_EQUAL(log, "0:0>1 ");
        CHECK(testRun());
        CHECK_EQUAL(pixelOf(list, first), showsSelection ? 0x00FF00 : 0x00FFFF);
        CHECK_EQUAL(pixelOf(list, rowAt(list, 1)), 0xFF0000);
        send(list, LM_SELECTITEM, 0, 0);
        CHECK(testRun());
        CHECK_EQUAL(pixelOf(list, first), 0xFF0000);
    }
}

TEST("an item that its owner draws anew when it is selected leaves the one above as it was")
{
    ControlOwner owner;
    owner.handler = [](uint32_t message, MessageWord, MessageWord p2) {
        if (message != WM_DRAWITEM)
            return false;
        auto& record = *reinterpret_cast<OwnerItem*>(p2);
        PelRect box = record.rectangle;
        // The box reaches one pel beyond the item to the right and into the row above, which the
        // list has to hold back.
        ++box.right, ++box.top; // as boxes do
        GpiCreateLogColorTable(record.space, 0, COLOR_TABLE_RGB, 0, 0, nullptr);
        WinFillRect(record.space, &box, record.state ? 0x00FF00 : 0xFF0000);
        record.state = record.oldState = 0;
        return true;
    };
    TestControl list(owner, CLASS_LISTBOX, "", LS_OWNERDRAW, PLACE);
    fill(list, "ab");
    const PelPoint first = rowAt(list, 0), second = rowAt(list, 1);
    const auto selectedPels = [&] {
        int count = 0;
        // Goes up one column from the middle of the selected row to the middle of the row above,
        // so a pel too many above the border changes the count.
        for (int32_t y = second.y; y < first.y; ++y)
            count += pixelOf(list, {first.x, y}) == 0x00FF00;
        return count;
    };
    send(list, LM_SELECTITEM, 1, 1);
    const int count = selectedPels();
    // The first count was taken after one item was drawn alone, the second after the whole list
    // was. Both ways must give the same picture.
    WinInvalidateRect(list, nullptr, true);
    CHECK(testRun());
    CHECK(count > 0);
    CHECK_EQUAL(count, selectedPels());
}

TEST("the keyboard's place is seen on a selected item, too, while others are selected")
{
    for (const uint32_t style : {0u, uint32_t{LS_OWNERDRAW}}) {
        check::Case name(style ? "drawn by the owner" : "drawn by the list");
        ControlOwner owner;
        owner.handler = [](uint32_t message, MessageWord, MessageWord p2) {
            if (message != WM_DRAWITEM)
                return false;
            auto& record = *reinterpret_cast<OwnerItem*>(p2);
            GpiCreateLogColorTable(record.space, 0, COLOR_TABLE_RGB, 0, 0, nullptr);
            WinFillRect(record.space, &record.rectangle, 0x0000FF);
            record.state = record.oldState = 0;
            return true;
        };
        TestControl list(owner, CLASS_LISTBOX, "", LS_MULTIPLESEL | style, PLACE);
        fill(list, "ab");
        WinSetFocus(WINDOW_DESKTOP, list);
        const auto isFramed = [&](int32_t row) {
            const PelPoint middle = rowAt(list, row);
            // The strip spans the height of the row but lies to the right of the one-letter texts.
            // With the ground in one colour, contrast there can come from the frame alone.
            return contrastIn(list, {80, middle.y - 10, 90, middle.y + 10}) > 0;
        };
        send(list, LM_SELECTITEM, 0, true);
        CHECK(!isFramed(0));
        send(list, LM_SELECTITEM, 1, true);
        // With two items selected the highlight no longer tells where the keyboard is, so the
        // frame appears on the one selected last. It goes again once a single item is left
        // selected.
        CHECK(!isFramed(0) && isFramed(1));
        send(list, LM_SELECTITEM, 0, false);
        CHECK(!isFramed(0) && !isFramed(1));
    }
}

TEST("a list may be emptied or destroyed in its own reports")
{
    // Six runs: three kinds of report, in which the list is either emptied or destroyed. What is
    // checked is mainly that the list gets through while its items or its window vanish under it.
    for (const uint32_t moment : {WM_CONTROL, WM_DRAWITEM, WM_MEASUREITEM})
        for (const bool destroys : {false, true}) {
            ControlOwner owner;
            TestControl list(owner, CLASS_LISTBOX, "", LS_OWNERDRAW | LS_EXTENDEDSEL, PLACE);
            owner.handler = [&](uint32_t message, MessageWord, MessageWord) {
                // The handle is tested first because the steps below go on after the list is gone,
                // and it must not be destroyed twice.
                if (message == moment && WinIsWindow(0, list))
                    destroys ? WinDestroyWindow(list) : send(list, LM_DELETEALL);
                return false;
            };
            fill(list, "abcdef");
            CHECK(testRun());
            for (MessageWord index : {0, 1, 4})
                send(list, LM_SELECTITEM, index, 1);
            send(list, LM_SELECTITEM, signedWord(LIST_NONE), 0);
            clickOn(list, {30, 100});
            stroke("Down");
            stroke("Return");
            // A list that vanishes in the middle of a click must not leave the mouse captured.
            CHECK_EQUAL(WinQueryCapture(WINDOW_DESKTOP), 0);
        }
}

TEST("a choice may open a dialog, which then gets the mouse")
{
    ControlOwner owner;
    TestControl list(owner, CLASS_LISTBOX, "", 0, PLACE);
    fill(list, "abc");
    owner.handler = [&](uint32_t message, MessageWord p1, MessageWord) {
        if (message != WM_CONTROL || highHalf(p1) != LN_SELECT)
            return false;
        // Its only button is in the middle of its lower edge.
        const FrameCreation parts{};
        const WindowHandle dialog =
            WinCreateWindow(WINDOW_DESKTOP, className(CLASS_FRAME), "", 0, 550, 100, 200, 100,
                            owner, WINDOW_TOP, 0, &parts, nullptr);
        // Makes the frame a dialog before its button is created and WinProcessDlg runs it.
        WinSetWindowUShort(dialog, QWS_FLAGS, FF_DIALOGBOX);
        WinCreateWindow(dialog, className(CLASS_BUTTON), "OK", WS_VISIBLE, 50, 20, 100, 30, dialog,
                        WINDOW_TOP, DIALOG_OK, nullptr, nullptr);
        // The middle of the button on the screen: 550 + 50 + 50 across and 100 + 20 + 15 up.
        testPointerTo(650, 135);
        // The mouse button that made the choice is still down, so it is released before the new
        // click. The dialog ends with DIALOG_OK only if that click reaches it and not a list that
        // still holds the mouse.
        testButton(1, false);
        testButton(1, true);
        testButton(1, false);
        CHECK_EQUAL(WinProcessDlg(dialog), DIALOG_OK);
        WinDestroyWindow(dialog);
        return true;
    };
    clickOn(list, rowAt(list, 1));
    CHECK_EQUAL(selectionOf(list), "b");
}

TEST("as many items as messages can name")
{
    ControlOwner owner;
    TestControl list(owner, CLASS_LISTBOX, "", LS_HORZSCROLL, PLACE);
    // The last index is 65531. Indexes share 16 bits with special values such as 0xFFFF, which is
    // why the numbers end before those bits are used up.
    for (int32_t index = 0; index < 65532; ++index)
        insert(list, "item");
    CHECK_EQUAL(insert(list, "one too many"), LIST_FULL);
    // More than a signed 16-bit number can hold, so an index that is taken with a sign on the way
    // would show here.
    send(list, LM_SETTOPINDEX, 65000);
    CHECK(testRun());
    CHECK_EQUAL(send(list, LM_QUERYTOPINDEX), 65000);
}

TEST("where the mouse asks for the menu of a list, a table or a text, the keys go there afterwards")
{
    for (const ClassNumber kind : {CLASS_LISTBOX, CLASS_CONTAINER, CLASS_ENTRYFIELD, CLASS_MLE}) {
        ControlOwner owner;
        TestControl control(owner, kind, "", 0, PLACE);
        pointTo(control, {30, 50});
        // Button 3 is the right one, which asks for the menu.
        testButton(3, true);
        testButton(3, false);
        CHECK(testRun());
        CHECK_EQUAL(WinQueryFocus(WINDOW_DESKTOP), WindowHandle(control));
    }
}

TEST("letters that are higher than an item are seen whole, also beside the selection")
{
    ControlOwner owner;
    TestControl list(owner, CLASS_LISTBOX, "", 0, PLACE);
    // Climbs from just above the lower frame, one row of pels at a time, to the first that holds
    // part of a letter. A smaller answer means that the text reaches further down; 110 means that
    // none was found.
    const auto lowest = [&](const char* name) {
        send(list, LM_DELETEALL);
        insert(list, name);
        CHECK(testRun());
        int32_t y = 0;
        while (y < 110 && !contrastIn(list, {6, y + 3, 100, y + 4}))
            ++y;
        return y;
    };
    CHECK(lowest(HIGH_LETTERS) < lowest("\u067E"));
    for (int i = 0; i < 3; ++i)
        insert(list, HIGH_LETTERS);
    // Several such rows below each other, because here a neighbour or the selection could cut off
    // what stands out of a row.
    CHECK(keepsHighLetters(list));
}
