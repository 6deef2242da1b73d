/*
 * Works combo boxes by messages, keys and the mouse, and checks the text in the field, the
 * selection, whether the list is down and what the owner is told. Reports are read from ControlLog
 * as control7 and a code: 1 comes with a changed text, 4 with a choice, 6 when the list drops
 * down, 7 with Enter. Taking the log also empties it, so tests take it once before a step to see
 * that step's reports alone. Keys go to the window with the focus, which therefore has to be set
 * before a stroke.
 */
#include "platform/controls/combobox.h"
#include "platform/controls/entryfield.h"
#include "platform/controls/listbox.h"
#include "tests/platform/controls/testcontrol.h"

// On the desktop the field is at the top of 120 to 240, and the list drops down from it.
constexpr PelRect PLACE{20, 20, 180, 140};
// In the box's own coordinates, 160 wide and 120 high with y upwards: near the right edge, level
// with the field.
constexpr PelPoint ARROW{150, 110};

// A combo box whose items are doubled letters: abcd gives aa, bb, cc and dd. One typed letter is
// thus only the beginning of a name.
struct Combo : TestControl
{
    Combo(WindowHandle owner, ComboStyle style, const char* letters = "abcd")
        : TestControl(owner, CLASS_COMBOBOX, "", style, PLACE)
    {
        for (const char* letter = letters; *letter; ++letter) {
            const std::string item(2, *letter);
            send(*this, LM_INSERTITEM, signedWord(LIST_END), address(item.c_str()));
        }
        // Drops the reports that filling the list may have brought, so each test starts with an
        // empty log.
        ControlLog::taken();
    }
    std::string text() const
    {
        char text[100];
        WinQueryWindowText(*this, sizeof text, text);
        return text;
    }
    WindowHandle field() const { return WinWindowFromID(*this, CBID_EDIT); }
    bool isOpen() const { return send(*this, CBM_ISLISTSHOWING); }
    int32_t selection() const
    {
        return static_cast<int32_t>(send(*this, LM_QUERYSELECTION, signedWord(LIST_FIRST)));
    }
    // The middle of a row of the list that is down.
    PelPoint row(int32_t index) const
    {
        // Row 0 has its middle at 95 - 8 = 87, row 2 at 95 - 32 - 8 = 55. The index counts visible
        // rows, so in a scrolled list row 0 is not item 0.
        constexpr int32_t top = 95, height = 16;
        return {30, top - index * height - height / 2};
    }
};

TEST("a choice puts its text into the field first, then it is reported")
{
    for (const ComboStyle style : {CBS_SIMPLE, CBS_DROPDOWN, CBS_DROPDOWNLIST}) {
        ControlOwner owner;
        Combo combo(owner, style);
        std::string textAtReport;
        owner.handler = [&](uint32_t message, MessageWord p1, MessageWord) {
            if (message == WM_CONTROL && highHalf(p1) == CBN_LBSELECT)
                textAtReport = combo.text();
            return false;
        };
        CHECK(send(combo, LM_SELECTITEM, 2, 1));
        CHECK_EQUAL(ControlLog::taken(), "control7:1 control7:4");
        CHECK_EQUAL(textAtReport, "cc");
        WinSetFocus(WINDOW_DESKTOP, combo);
        CHECK_EQUAL(WinQueryFocus(WINDOW_DESKTOP), combo.field());
        stroke("Down");
        CHECK_EQUAL(ControlLog::taken(), "control7:1 control7:4");
        CHECK_EQUAL(combo.text(), "dd");
        stroke("Down");
        CHECK_EQUAL(ControlLog::taken(), "");
    }
}

TEST("a press in a list that is always shown takes the focus to the field")
{
    ControlOwner owner;
    Combo combo(owner, CBS_SIMPLE);
    WinSetFocus(WINDOW_DESKTOP, owner);
    clickOn(combo, combo.row(1));
    CHECK_EQUAL(combo.text(), "bb");
    CHECK_EQUAL(WinQueryFocus(WINDOW_DESKTOP), combo.field());
}

TEST("typed and set texts are reported once, and belong to no item")
{
    ControlOwner owner;
    Combo combo(owner, CBS_DROPDOWN);
    send(combo, LM_SELECTITEM, 1, 1);
    WinSetFocus(WINDOW_DESKTOP, combo);
    ControlLog::taken();
    testType("x");
    CHECK(testRun());
    // x goes in front of bb: after a choice by the program typing adds to the text, while after
    // one by the user it replaces it, as the next test shows.
    CHECK_EQUAL(combo.text(), "xbb");
    CHECK_EQUAL(ControlLog::taken(), "control7:1");
    CHECK_EQUAL(combo.selection(), LIST_NONE);
    send(combo, LM_SELECTITEM, 1, 1);
    CHECK_EQUAL(combo.text(), "bb");
    ControlLog::taken();
    // The field has this text already, so nothing is reported and item 1 stays selected.
    WinSetWindowText(combo, "bb");
    CHECK_EQUAL(ControlLog::taken(), "");
    CHECK_EQUAL(combo.selection(), 1);
    CHECK(send(combo, EM_QUERYCHANGED));
}

TEST("what the user types after a choice takes its place")
{
    for (const ComboStyle style : {CBS_SIMPLE, CBS_DROPDOWN}) {
        ControlOwner owner;
        Combo combo(owner, style);
        WinSetFocus(WINDOW_DESKTOP, combo);
        stroke("Down");
        stroke("Down");
        CHECK_EQUAL(combo.text(), "bb");
        testType("x");
        CHECK(testRun());
        CHECK_EQUAL(combo.text(), "x");
        if (style == CBS_DROPDOWN)
            clickOn(combo, ARROW);
        clickOn(combo, combo.row(2));
        CHECK_EQUAL(combo.text(), "cc");
        testType("y");
        CHECK(testRun());
        CHECK_EQUAL(combo.text(), "y");
    }
}

TEST("a program may select the item whose name is being typed")
{
    ControlOwner owner;
    Combo combo(owner, CBS_DROPDOWN);
    // Selects within the report of the second b. This must neither mark the text nor move the
    // cursor, or c would not end up behind it. A new report of the unchanged text would run this
    // handler again without end.
    owner.handler = [&](uint32_t message, MessageWord p1, MessageWord) {
        if (message == WM_CONTROL && highHalf(p1) == CBN_EFCHANGE && combo.text() == "bb")
            send(combo, LM_SELECTITEM, 1, 1);
        return false;
    };
    WinSetFocus(WINDOW_DESKTOP, combo);
    testType("bbc");
    CHECK(testRun());
    CHECK_EQUAL(combo.text(), "bbc");
}

TEST("the user goes on in the list from a text that was typed or set")
{
    ControlOwner owner;
    Combo combo(owner, CBS_DROPDOWN, "abcdefghijklmnop");
    WinSetFocus(WINDOW_DESKTOP, combo);
    WinSetWindowText(combo, "mm");
    ControlLog::taken();
    stroke("F4");
    // mm is item 12. The list has to scroll towards it on opening, though a text that was set
    // selects nothing.
    CHECK(send(combo, LM_QUERYTOPINDEX) > 5);
    CHECK_EQUAL(combo.selection(), LIST_NONE);
    CHECK_EQUAL(ControlLog::taken(), "control7:6");
    stroke("Down");
    CHECK_EQUAL(combo.text(), "nn");
    CHECK_EQUAL(ControlLog::taken(), "control7:1 control7:4");
    stroke("Escape");
    WinSetWindowText(combo, "cc");
    stroke("Up");
    CHECK_EQUAL(combo.text(), "bb");
    // K matches kk without regard to case but isn't the item itself, so either key leads to kk and
    // not past it.
    for (const char* key : {"Down", "Up"}) {
        WinSetWindowText(combo, "K"); // the beginning of a name
        stroke(key);
        CHECK_EQUAL(combo.text(), "kk");
    }
    stroke("F4");
    testType("c");
    CHECK(testRun());
    // c replaces the kk that the key chose, and the list brings cc, item 2, to its top.
    CHECK_EQUAL(send(combo, LM_QUERYTOPINDEX), 2);
}

TEST("the list drops down by arrow and keys, and closes by a choice, a press elsewhere or Esc")
{
    ControlOwner owner;
    Combo combo(owner, CBS_DROPDOWN);
    CHECK(!combo.isOpen());
    clickOn(combo, ARROW);
    CHECK(combo.isOpen());
    CHECK_EQUAL(ControlLog::taken(), "control7:6");
    clickOn(combo, combo.row(2));
    CHECK(!combo.isOpen());
    CHECK_EQUAL(combo.text(), "cc");
    CHECK_EQUAL(ControlLog::taken(), "control7:1 control7:4");
    CHECK_EQUAL(WinQueryCapture(WINDOW_DESKTOP), 0);

    const auto open = [&](const char* key) {
        stroke(key);
        CHECK(combo.isOpen());
        ControlLog::taken();
    };
    open("F4");
    clickOn(combo, ARROW);
    CHECK(!combo.isOpen());
    open("Alt+Down");
    clickOn(owner, {300, 20});
    CHECK(!combo.isOpen());
    CHECK_EQUAL(ControlLog::taken(), "");
    open("F4");
    stroke("Escape");
    CHECK(!combo.isOpen());
    open("F4");
    // Up goes from cc to bb, which is reported as a choice at once; Return then adds the 7 and
    // closes.
    stroke("Up");
    stroke("Return");
    CHECK(!combo.isOpen());
    CHECK_EQUAL(ControlLog::taken(), "control7:1 control7:4 control7:7");
    open("F4");
    WinSetFocus(WINDOW_DESKTOP, owner);
    CHECK(!combo.isOpen());
    CHECK_EQUAL(WinQueryCapture(WINDOW_DESKTOP), 0);

    WinSetFocus(WINDOW_DESKTOP, combo.field());
    open("F4");
    WinSetWindowPos(owner, 0, 150, 100, 0, 0, POS_MOVE);
    CHECK(!combo.isOpen());
    open("F4");
    WinEnableWindow(owner, false);
    CHECK(!combo.isOpen());
}

TEST("Esc in the open list brings back what stood in the field")
{
    ControlOwner owner;
    Combo combo(owner, CBS_DROPDOWN);
    WinSetFocus(WINDOW_DESKTOP, combo);
    const auto tryOthers = [] {
        for (const char* key : {"F4", "Down", "Down", "Escape"})
            stroke(key);
    };
    send(combo, LM_SELECTITEM, 1, 1);
    tryOthers();
    CHECK_EQUAL(combo.text(), "bb");
    CHECK_EQUAL(combo.selection(), 1);
    WinSetWindowText(combo, "x");
    tryOthers();
    CHECK_EQUAL(combo.text(), "x");
    stroke("F4");
    // Typing while the list is open renews what Escape returns to: y, and not the x it was opened
    // with.
    testType("y");
    CHECK(testRun());
    stroke("Down");
    stroke("Escape");
    CHECK_EQUAL(combo.text(), "y");

    // A program that goes by the choices it hears of has the old one again.
    WinSetWindowText(combo, "bb");
    ControlLog::taken();
    stroke("F4");
    stroke("Escape");
    // Nothing was tried, so the 6 of the opening stands alone. After the Down below, Escape
    // reports the return as a choice.
    CHECK_EQUAL(ControlLog::taken(), "control7:6");
    stroke("F4");
    stroke("Down");
    ControlLog::taken();
    stroke("Escape");
    CHECK_EQUAL(ControlLog::taken(), "control7:1 control7:4");
    CHECK_EQUAL(combo.text(), "bb");

    send(combo, LM_SELECTITEM, 1, 1);
    stroke("F4");
    stroke("Down");
    // With aa gone, bb moves from index 1 to 0. Escape has to find it there and not go by the old
    // index, which is cc now.
    send(combo, LM_DELETEITEM, 0, 0);
    stroke("Escape");
    CHECK_EQUAL(combo.text(), "bb");
    CHECK_EQUAL(combo.selection(), 0);
}

TEST("Enter in the open list keeps what was typed, and chooses nothing")
{
    ControlOwner owner;
    Combo combo(owner, CBS_DROPDOWN);
    WinSetFocus(WINDOW_DESKTOP, combo);
    stroke("F4");
    testType("b");
    CHECK(testRun());
    ControlLog::taken();
    stroke("Return");
    CHECK(!combo.isOpen());
    // Joined, one check shows that the text is still b and that Enter reported nothing, not even a
    // 7.
    CHECK_EQUAL(combo.text() + ControlLog::taken(), "b");
}

TEST("Home and End lead through the list where nothing else can be typed")
{
    ControlOwner owner;
    Combo choice(owner, CBS_DROPDOWNLIST), free(owner, CBS_DROPDOWN);
    for (Combo* combo : {&choice, &free}) {
        send(*combo, LM_SELECTITEM, 1, 1);
        WinSetFocus(WINDOW_DESKTOP, *combo);
        stroke("End");
        // Where only items are allowed, the keys lead to the last and the first one; in a field
        // for typing they leave the text alone.
        CHECK_EQUAL(combo->text(), combo == &choice ? "dd" : "bb");
        stroke("Home");
        CHECK_EQUAL(combo->text(), combo == &choice ? "aa" : "bb");
    }
}

TEST("a name with a blank is typed where only items are allowed")
{
    ControlOwner owner;
    Combo combo(owner, CBS_DROPDOWNLIST);
    for (const char* name : {"New Caledonia", "New Zealand"})
        send(combo, LM_INSERTITEM, signedWord(LIST_END), address(name));
    WinSetFocus(WINDOW_DESKTOP, combo);
    // With no name begun, the blank opens the list and then closes it. Below, after n, e and w, it
    // belongs to the name, and z then tells New Zealand from New Caledonia.
    for (const bool isOpen : {true, false}) {
        stroke("space");
        CHECK_EQUAL(combo.isOpen(), isOpen);
    }
    for (const char* key : {"n", "e", "w", "space", "z"})
        stroke(key);
    CHECK_EQUAL(combo.text(), "New Zealand");
}

TEST("a press on the arrow may go on into the list")
{
    ControlOwner owner;
    Combo combo(owner, CBS_DROPDOWNLIST);
    pointTo(combo, {20, 110}); // on the field, which is part of the arrow
    button(true);
    CHECK(combo.isOpen());
    pointTo(combo, combo.row(1));
    pointTo(combo, combo.row(3));
    button(false);
    CHECK(!combo.isOpen());
    CHECK_EQUAL(combo.text(), "dd");

    pointTo(combo, {20, 110});
    button(true);
    // Crossing row 1 chooses nothing: the release counts, and beside the list it closes without a
    // choice.
    pointTo(combo, combo.row(1));
    pointTo(combo, {250, 50}); // beside the list
    button(false);
    CHECK(!combo.isOpen());
    CHECK_EQUAL(combo.text(), "dd");
}

TEST("a long list scrolls by its bar and stays open")
{
    ControlOwner owner;
    Combo combo(owner, CBS_DROPDOWN, "abcdefghijklmnop");
    clickOn(combo, ARROW);
    clickOn(combo, {150, 8}); // the lower arrow of the bar
    CHECK(combo.isOpen());
    CHECK_EQUAL(send(combo, LM_QUERYTOPINDEX), 1);
    // Scrolled by one, row 0 shows item 1, bb.
    clickOn(combo, combo.row(0));
    CHECK(!combo.isOpen());
    CHECK_EQUAL(combo.text(), "bb");
}

TEST("the list that is down has room for new items, and marks the one under the pointer")
{
    ControlOwner owner;
    Combo combo(owner, CBS_DROPDOWN, "a");
    clickOn(combo, ARROW);
    for (const char* item : {"bb", "cc", "dd"})
        send(combo, LM_INSERTITEM, signedWord(LIST_END), address(item));
    CHECK(testRun());
    // At x 100 the pixel is beside the short text and so shows the ground of the row.
    const auto groundOf = [&](int32_t row) { return pixelOf(combo, {100, combo.row(row).y}); };
    const int32_t usual = groundOf(2);
    pointTo(combo, combo.row(2));
    CHECK(groundOf(2) != usual);
    pointTo(combo, combo.row(3));
    CHECK_EQUAL(groundOf(2), usual);
    clickOn(combo, combo.row(3));
    CHECK_EQUAL(combo.text(), "dd");

    clickOn(combo, ARROW);
    const std::string longest(30, 'm');
    send(combo, LM_INSERTITEM, 0, address(longest.c_str()));
    CHECK(testRun());
    // x is 180 here, 20 beyond the box's width of 160, so the list must have grown wider for the
    // long item.
    clickOn(combo, {PLACE.right, combo.row(0).y}); // beside the field
    CHECK_EQUAL(combo.text(), longest);
}

TEST("while the list is hidden, its area belongs to what lies below")
{
    ControlOwner owner;
    TestControl below(owner, CLASS_BUTTON, "Below", 0, {20, 20, 180, 60}, 3);
    Combo combo(owner, CBS_DROPDOWN);
    // On top, the box would get the click meant for the button if its hidden list still counted as
    // part of it.
    WinSetWindowPos(combo, WINDOW_TOP, 0, 0, 0, 0, POS_ORDER);
    CHECK(testRun());
    ControlLog::taken();
    clickOn(below, {50, 20});
    CHECK_EQUAL(ControlLog::taken(), "command3");
    const PelPoint point{60, 40};
    CHECK_EQUAL(WinWindowFromPoint(owner, &point, true), below);

    // Layouts find the lower edge of what is visible from the field's place.
    WindowPosition field{};
    WinQueryWindowPos(combo.field(), &field);
    const int32_t border = WinQuerySysValue(WINDOW_DESKTOP, SV_CYBORDER);
    CHECK_EQUAL(field.y + field.cy, 120 - 2 * border);
    // 20 is the bottom of the box within the owner. The lowest line that still belongs to the box
    // lies two borders below the field's lower edge; one pel further down it must not be hit.
    PelPoint edge{60, 20 + field.y - 2 * border};
    CHECK_EQUAL(WinWindowFromPoint(owner, &edge, false), combo);
    --edge.y;
    CHECK(WinWindowFromPoint(owner, &edge, false) != combo);
}

TEST("a text that can only be chosen is as dark as one that is typed")
{
    const auto contrast = [](ComboStyle type) {
        ControlOwner owner;
        Combo combo(owner, type);
        send(combo, LM_SELECTITEM, 1, 1);
        CHECK(testRun());
        return contrastIn(combo, {4, 100, 40, 116});
    };
    CHECK_EQUAL(contrast(CBS_DROPDOWNLIST), contrast(CBS_DROPDOWN));
}

TEST("the combo box speaks for its field")
{
    ControlOwner owner;
    Combo combo(owner, CBS_DROPDOWN);
    // The box answers in the field's place, so the data asked for is that of an entry field.
    EntryData data{};
    WindowParams params{.status = PARAMS_CONTROLDATA | PARAMS_CONTROLDATASIZE,
                        .controlDataSize = sizeof data,
                        .controlData = &data};
    CHECK(send(combo, WM_QUERYWINDOWPARAMS, address(&params)));
    CHECK_EQUAL(data.limit, 255);
    send(combo, EM_SETTEXTLIMIT, 2);
    WinSetWindowText(combo, "xyz");
    CHECK_EQUAL(combo.text(), "xy");
    const uint32_t style = WinQueryWindowULong(combo, QWL_STYLE);
    WinSetWindowULong(combo, QWL_STYLE, style | ES_READONLY);
    CHECK(send(combo, EM_QUERYREADONLY));
    WinSetWindowULong(combo, QWL_STYLE, style);
    CHECK(!send(combo, EM_QUERYREADONLY));
    CHECK(send(Combo(owner, CBS_DROPDOWNLIST), EM_QUERYREADONLY));

    std::string passedOn;
    owner.handler = [&](uint32_t message, MessageWord p1, MessageWord p2) {
        // Notes presses, not releases, one number for each key in the loop's order. With the list
        // closed, the box has to let the owner have these four.
        if (message == WM_CHAR && !(p1 & KEY_UP))
            passedOn += std::to_string(highHalf(p2)) + " ";
        return false;
    };
    WinSetFocus(WINDOW_DESKTOP, combo);
    for (const char* key : {"Tab", "Return", "Escape", "F3"})
        stroke(key);
    CHECK_EQUAL(passedOn, "6 8 15 34 ");
}

TEST("a combo box may go in its own reports, also with its list down")
{
    for (uint32_t code : {CBN_EFCHANGE, CBN_LBSELECT, CBN_SHOWLIST, CBN_ENTER}) {
        ControlOwner owner;
        Combo combo(owner, CBS_DROPDOWN);
        owner.handler = [&](uint32_t message, MessageWord p1, MessageWord) {
            // Destroys the box only in the report under test, since && stops at the first false. A
            // successful destruction makes the result false.
            return message == WM_CONTROL && highHalf(p1) == code && !WinDestroyWindow(combo);
        };
        // The click brings CBN_SHOWLIST, Down the change and the choice, Return CBN_ENTER, so each
        // code comes up within three steps. Steps after the destruction must find neither the
        // window nor a capture left behind.
        clickOn(combo, ARROW);
        stroke("Down");
        stroke("Return");
        CHECK(!WinIsWindow(0, combo));
        CHECK_EQUAL(WinQueryCapture(WINDOW_DESKTOP), 0);
    }
    ControlOwner owner;
    Combo combo(owner, CBS_DROPDOWN);
    clickOn(combo, ARROW);
    WinEnableWindow(combo, false);
    CHECK(!combo.isOpen());
}
