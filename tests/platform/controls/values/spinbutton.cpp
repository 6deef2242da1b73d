/*
 * Steps spin buttons by message, arrow, key and typing, and compares the text in their field, the
 * value they answer and their reports. The text and the value are read apart, because a field may
 * show something that is no value. A step goes from what the field shows now, typed or set, to the
 * next number or text, and wraps around at the ends. In the log 526 and 527 are focus gained and
 * lost, 525 a new text, 522 and 523 a step up and down, and 524 the end of stepping.
 */
#include "platform/controls/spinbutton.h"
#include "platform/controls/combobox.h"
#include "platform/controls/entryfield.h"
#include "tests/platform/controls/testcontrol.h"

constexpr PelRect PLACE{20, 20, 100, 42};
// The window is 80 by 22, and the arrows lie above each other at its right end.
constexpr PelPoint UP{72, 17}, DOWN{72, 5};
constexpr uint32_t NUMERIC = SPBS_MASTER | SPBS_NUMERICONLY;

// A spin button with helpers that look at it from outside: text() reads the child window that is
// the field, value() asks the control itself. It converts to its window handle, so it can be
// passed to send() and the Win functions.
struct Spin : TestControl
{
    Spin(WindowHandle owner, uint32_t style = NUMERIC, uint32_t id = 7)
        : TestControl(owner, CLASS_SPINBUTTON, "", style, PLACE, id)
    {
        // Reports from the creation are dropped, so that a test counts just those it causes.
        ControlLog::taken();
    }
    WindowHandle field() const { return WinWindowFromID(*this, SPIN_FIELD); }
    std::string text() const
    {
        char text[100];
        WinQueryWindowText(field(), sizeof text, text);
        return text;
    }
    // "value" or "-" when the field shows none.
    std::string value(SpinUpdate update = SPIN_DONOTUPDATE) const
    {
        int32_t value = 0;
        // The update mode goes in the high half. With the default one the query leaves the text in
        // the field as it is.
        const bool isValid = send(*this, SPBM_QUERYVALUE, address(&value), halves(0, update));
        return isValid ? std::to_string(value) : "-";
    }
    void setTexts(std::vector<const char*> texts) const
    {
        // The vector of pointers is gone after this call, so the control can't keep the array it
        // was given.
        CHECK(send(*this, SPBM_SETARRAY, address(texts.data()), texts.size()));
    }
};

TEST("numbers stay in their limits and wrap around at the ends")
{
    ControlOwner owner;
    Spin spin(owner);
    CHECK_EQUAL(spin.text(), "0");
    // The upper limit goes first, then the lower one.
    send(spin, SPBM_SETLIMITS, 10, signedWord(-5));
    int32_t upper = 0, lower = 0;
    CHECK(send(spin, SPBM_QUERYLIMITS, address(&upper), address(&lower)));
    CHECK(upper == 10 && lower == -5);
    CHECK(send(spin, SPBM_SETCURRENTVALUE, signedWord(-5)));
    CHECK(!send(spin, SPBM_SETCURRENTVALUE, 11));
    CHECK_EQUAL(spin.text(), "-5");
    CHECK(send(spin, SPBM_SPINDOWN, 1));
    CHECK_EQUAL(spin.text(), "10");
    CHECK(send(spin, SPBM_SPINUP, 3));
    // Three steps up from 10: -5, -4, -3.
    CHECK_EQUAL(spin.text(), "-3");
    send(spin, SPBM_SETLIMITS, 100, 50);
    // New limits pull the value in: -3 lies below 50 and becomes 50.
    CHECK_EQUAL(spin.text(), "50");
    send(spin, SPBM_OVERRIDESETLIMITS, 9, 0);
    CHECK_EQUAL(spin.text(), "50");
    // Overriding the limits leaves the text alone, so 50 stays on show but is no value between 0
    // and 9.
    CHECK_EQUAL(spin.value(), "-");
    send(spin, SPBM_SPINDOWN, 1); // from outside to the nearest end
    CHECK_EQUAL(spin.text(), "9");
    // Only what the field has room for.
    send(spin, SPBM_SETLIMITS, 100, signedWord(-100));
    send(spin, SPBM_SETTEXTLIMIT, 2);
    CHECK(!send(spin, SPBM_SETCURRENTVALUE, 100));
    CHECK(send(spin, SPBM_SETCURRENTVALUE, 99));
    send(spin, SPBM_SPINUP, 1);
    // The step from 99 passes over what takes more than two characters: 100, then after the wrap
    // -100 to -10. The first that fits is -9.
    CHECK_EQUAL(spin.text(), "-9");
    send(spin, SPBM_SETTEXTLIMIT, 255);
    // The widest range there is.
    send(spin, SPBM_SETLIMITS, INT32_MAX, signedWord(INT32_MIN));
    send(spin, SPBM_SETCURRENTVALUE, INT32_MAX);
    send(spin, SPBM_SPINUP, 1);
    // One above the largest 32-bit number must lead to the lower limit, without an overflow on the
    // way.
    CHECK_EQUAL(spin.text(), "-2147483648");
}

TEST("what is typed counts when it is a value")
{
    ControlOwner owner;
    Spin spin(owner);
    send(spin, SPBM_SETLIMITS, 100, 0);
    const std::pair<const char*, const char*> cases[] = {
        {"7", "7"}, {" 42 ", "42"}, {"101", "-"}, {"-1", "-"}, {"7x", "-"}, {"", "-"}, {"  ", "-"}};
    for (auto [typed, value] : cases) {
        WinSetWindowText(spin.field(), typed);
        CHECK_EQUAL(spin.value(), value);
        // Asking for the value must not tidy up what the user is typing, not even the blanks
        // around 42.
        CHECK_EQUAL(spin.text(), typed);
    }
    CHECK_EQUAL(spin.value(SPIN_ALWAYSUPDATE), "-");
    // The field holds just blanks, so there is no value, but this mode puts the last valid one
    // back: 42 from the second case.
    CHECK_EQUAL(spin.text(), "42");
    WinSetWindowText(spin.field(), "60");
    send(spin, SPBM_SPINUP, 1);
    // The typed 60 is taken as the start of the step although nobody has asked for the value.
    CHECK_EQUAL(spin.text(), "61");

    WinSetWindowText(spin.field(), "");
    WinSetFocus(WINDOW_DESKTOP, spin);
    testType("-x1-2 3");
    CHECK(testRun());
    // The letter, the blank and the second minus are dropped as they are typed.
    CHECK_EQUAL(spin.text(), "-123");
    for (const char32_t digit : U"۴٥６") // on other keyboards
        send(spin.field(), WM_CHAR, KEY_CHARACTER, MessageWord{digit} << 32);
    CHECK_EQUAL(spin.text(), "-123456");
}

TEST("a typed number gets its leading zeros when the user goes on")
{
    ControlOwner owner;
    // The second spin button is there to take the focus, since it is leaving the field that adds
    // the zeros.
    Spin hour(owner, NUMERIC | SPBS_PADWITHZEROS), next(owner);
    send(hour, SPBM_SETLIMITS, 23, 0);
    // The upper limit 23 asks for two digits, so 7 becomes 07. 77 is outside the limits and stays
    // as typed.
    for (const auto& [typed, shown] : {std::pair{"7", "07"}, {"12", "12"}, {"77", "77"}}) {
        WinSetFocus(WINDOW_DESKTOP, hour);
        WinSetWindowText(hour.field(), "");
        testType(typed);
        CHECK(testRun());
        CHECK_EQUAL(hour.text(), typed);
        WinSetFocus(WINDOW_DESKTOP, next);
        CHECK_EQUAL(hour.text(), shown);
    }
}

TEST("what is typed after a step takes the place of the value")
{
    ControlOwner owner;
    Spin spin(owner);
    send(spin, SPBM_SETCURRENTVALUE, 75);
    clickOn(spin, UP);
    testType("12");
    CHECK(testRun());
    // The step to 76 is followed by "12", which replaces the number; it doesn't become 7612.
    CHECK_EQUAL(spin.text(), "12");
    stroke("Up");
    testType("8");
    CHECK(testRun());
    CHECK_EQUAL(spin.text(), "8");
}

TEST("a step from a typed number beyond the last one leads to that")
{
    ControlOwner owner;
    Spin spin(owner);
    send(spin, SPBM_SETLIMITS, 100, -5);
    WinSetFocus(WINDOW_DESKTOP, spin);
    const std::pair<const char*, const char*> cases[] = {{"999", "100"}, {"-70", "-5"}};
    // Both keys lead to the nearest end: Down from 999 gives 100, not 99. The text is typed anew
    // before each key.
    for (auto [typed, value] : cases)
        for (const char* key : {"Up", "Down"}) {
            WinSetWindowText(spin.field(), typed);
            stroke(key);
            CHECK_EQUAL(spin.text(), value);
        }
}

TEST("who types the beginning of a text steps to that one first")
{
    ControlOwner owner;
    Spin spin(owner, SPBS_MASTER);
    spin.setTexts({"One", "Two", "Three"});
    WinSetFocus(WINDOW_DESKTOP, spin);
    // The cases build on each other. "th" and "TWO" lead to their own text whatever the key and
    // whatever the case of the letters. "Two" is already complete, so Up goes on to Three, and
    // from there an empty field steps down to Two.
    const struct
    {
        const char *typed, *key, *text;
    } cases[] = {
        {"th", "Down", "Three"}, {"TWO", "Up", "Two"}, {"Two", "Up", "Three"}, {"", "Down", "Two"}};
    for (const auto& c : cases) {
        WinSetWindowText(spin.field(), c.typed);
        stroke(c.key);
        CHECK_EQUAL(spin.text(), c.text);
    }
}

TEST("keys lead on from a text that the field showed before it got a limit")
{
    ControlOwner owner;
    Spin spin(owner, SPBS_MASTER);
    // In UTF-8 the first text takes 22 bytes and the second 10, so just the second is within a
    // limit of 11 bytes. The first is still value 0 while it is shown.
    spin.setTexts({"Φεβρουάριος", "Μάιος"});
    send(spin, SPBM_SETTEXTLIMIT, 11);
    CHECK_EQUAL(spin.value(), "0");
    WinSetFocus(WINDOW_DESKTOP, spin);
    stroke("Up");
    CHECK_EQUAL(spin.text(), "Μάιος");
}

TEST("texts are copied, and the present one is kept when the others change")
{
    ControlOwner owner;
    Spin spin(owner, SPBS_MASTER);
    spin.setTexts({"one", "two", "three"});
    CHECK_EQUAL(spin.text(), "one");
    CHECK(send(spin, SPBM_SETCURRENTVALUE, 2));
    CHECK(!send(spin, SPBM_SETCURRENTVALUE, 3));
    ControlLog::taken();
    // "three" is number 2 in both lists. The field's text doesn't change, and so there is no
    // report.
    spin.setTexts({"1", "2", "three", "4"});
    CHECK_EQUAL(spin.text(), "three");
    CHECK_EQUAL(ControlLog::taken(), "");
    send(spin, SPBM_SPINUP, 2);
    // Two steps from number 2: first to 3, then around to 0.
    CHECK_EQUAL(spin.text(), "1");
    WinSetWindowText(spin.field(), "4");
    // A typed text counts as its number in the list, here the last of four.
    CHECK_EQUAL(spin.value(), "3");
    spin.setTexts({""});
    CHECK_EQUAL(spin.text(), "");
    CHECK(!send(spin, SPBM_SETARRAY));
}

TEST("a held arrow goes on also where the window has come up under the pointer")
{
    ControlOwner owner;
    {
        TestControl before(owner, CLASS_STATIC, "", 0, PLACE);
        // The pointer is put in place over another window, and it doesn't move when the spin
        // button appears there. The press has to find the arrow without a pointer move before it.
        pointTo(before, UP);
    }
    Spin spin(owner);
    button(true);
    // The press has made the first step and this timer message the second, as if the button had
    // been held for a while.
    send(spin, WM_TIMER, 1);
    button(false);
    CHECK_EQUAL(spin.text(), "2");
}

TEST("arrows and keys report each step and the end")
{
    ControlOwner owner;
    Spin spin(owner);
    pointTo(spin, UP);
    button(true);
    send(spin, WM_TIMER, 1);
    button(false);
    CHECK_EQUAL(spin.text(), "2");
    // Focus, then twice the new text and the step, then the end.
    CHECK_EQUAL(ControlLog::taken(),
                "control7:526 control7:525 control7:522 control7:525 control7:522 control7:524");
    clickOn(spin, DOWN);
    CHECK_EQUAL(ControlLog::taken(), "control7:525 control7:523 control7:524");
    CHECK_EQUAL(WinQueryFocus(WINDOW_DESKTOP), spin.field());
    stroke("Up");
    // A key gives the same three reports as a click on an arrow, its end included.
    CHECK_EQUAL(ControlLog::taken(), "control7:525 control7:522 control7:524");
    CHECK_EQUAL(spin.text(), "2");
    CHECK_EQUAL(WinQueryCapture(WINDOW_DESKTOP), 0);
}

TEST("a master's arrows lead the servant that has the focus")
{
    ControlOwner owner;
    Spin master(owner, NUMERIC, 1), servant(owner, SPBS_NUMERICONLY, 2);
    // Both were made at the same place; the servant is moved aside so that it doesn't cover the
    // master's arrows.
    WinSetWindowPos(servant, 0, 120, 20, 0, 0, POS_MOVE);
    CHECK(send(servant, SPBM_SETMASTER, master));
    WinSetFocus(WINDOW_DESKTOP, servant);
    clickOn(master, UP);
    // The arrow belongs to the master, but the step goes to the field with the focus.
    CHECK_EQUAL(master.text() + " " + servant.text(), "0 1");
    WinSetFocus(WINDOW_DESKTOP, master);
    clickOn(master, UP);
    CHECK_EQUAL(master.text() + " " + servant.text(), "1 1");
    // A held arrow goes over to no other field.
    WinSetFocus(WINDOW_DESKTOP, servant);
    // The pointer is still on the master's arrow. The press steps the servant to 2, and the timer
    // message after the change of focus must step neither.
    button(true);
    WinSetFocus(WINDOW_DESKTOP, master); // as a program does that disables the servant
    send(master, WM_TIMER, 1);
    button(false);
    CHECK_EQUAL(master.text() + " " + servant.text(), "1 2");
    WinDestroyWindow(master);
    // Nothing is compared here: the key just has to do no harm after the master is gone.
    stroke("Up");
}

TEST("the style word is obeyed at any time")
{
    ControlOwner owner;
    Spin spin(owner, NUMERIC | SPBS_PADWITHZEROS);
    send(spin, SPBM_SETLIMITS, 100, signedWord(-20));
    send(spin, SPBM_SETCURRENTVALUE, signedWord(-7));
    // The limit 100 asks for three digits, and the minus comes in front of them.
    CHECK_EQUAL(spin.text(), "-007");
    const uint32_t style = WinQueryWindowULong(spin, QWL_STYLE);
    WinSetWindowULong(spin, QWL_STYLE, style | SPBS_READONLY | SPBS_JUSTCENTER);
    CHECK(send(spin.field(), EM_QUERYREADONLY));
    CHECK(WinQueryWindowULong(spin.field(), QWL_STYLE) & ES_CENTER);
    // Built from the style saved before, so the field is not read-only any more. That the click
    // below does nothing is due to the missing SPBS_MASTER alone.
    WinSetWindowULong(spin, QWL_STYLE, style & ~uint32_t{SPBS_MASTER});
    WinInvalidateRect(spin, nullptr, true);
    CHECK(testRun());
    clickOn(spin, UP);
    CHECK_EQUAL(spin.text(), "-007");

    WinEnableWindow(spin, false);
    CHECK(!WinIsWindowEnabled(spin.field()));
    CHECK(send(spin, SPBM_SETTEXTLIMIT, 5));
}

// How far from the left edge the window shows something inside its frame.
static int32_t textStart(WindowHandle window)
{
    constexpr int32_t frame = 3;
    PelRect place{};
    WinQueryWindowRect(window, &place);
    WinMapWindowPoints(window, WINDOW_DESKTOP, reinterpret_cast<PelPoint*>(&place), 2);
    // A pel just inside the frame gives the ground colour; the first column with another colour is
    // where the text begins.
    const int32_t ground = testPixel(place.left + frame, place.top - frame);
    for (int32_t x = place.left + frame; x < place.right; ++x)
        for (int32_t y = place.top - frame - 12; y < place.top - frame; ++y)
            if (testPixel(x, y) != ground)
                return x - place.left;
    // Zero means that nothing but ground was found.
    return 0;
}

TEST("texts in fields of all kinds begin at the same distance from their frames")
{
    ControlOwner owner;
    const Spin spin(owner);
    const TestControl entry(owner, CLASS_ENTRYFIELD, "0", ES_MARGIN, {20, 60, 100, 82});
    const TestControl combo(owner, CLASS_COMBOBOX, "0", CBS_DROPDOWN, {20, 100, 100, 200});
    CHECK(testRun());
    CHECK_EQUAL(textStart(spin), textStart(entry));
    CHECK_EQUAL(textStart(combo), textStart(entry));
}

TEST("a press on the frame around a field, beside the arrows, is one in the field")
{
    struct
    {
        ClassNumber kind;
        uint32_t style;
        PelRect place;
        uint32_t field;
    } const cases[] = {{CLASS_SPINBUTTON, NUMERIC, PLACE, SPIN_FIELD},
                       {CLASS_COMBOBOX, CBS_DROPDOWN, {20, 20, 100, 120}, CBID_EDIT},
                       {CLASS_COMBOBOX, CBS_SIMPLE, {20, 20, 100, 120}, CBID_EDIT}};
    for (const auto& [kind, style, place, id] : cases) {
        ControlOwner owner;
        const TestControl control(owner, kind, "", style, place);
        const WindowHandle field = WinWindowFromID(control, id);
        WinSetWindowText(field, "1");
        // The cursor is put behind the "1", so the result tells whether the press arrived: "21" if
        // it moved the cursor to the front, "12" if not.
        send(field, EM_SETSEL, halves(1, 1));
        // One pel from the left edge, and measured from the top, because with a list the field is
        // at the upper end of the window.
        clickOn(control, {1, place.top - place.bottom - 10});
        CHECK_EQUAL(WinQueryCapture(WINDOW_DESKTOP), 0); // which an open list has
        testType("2");
        CHECK(testRun());
        char text[9];
        WinQueryWindowText(field, sizeof text, text);
        CHECK_EQUAL(std::string(text), "21");
    }
}

TEST("a spin button that has the focus isn't left when a program gives it the focus again")
{
    ControlOwner owner;
    Spin spin(owner);
    ControlLog::taken();
    for (int time = 0; time < 2; ++time)
        WinSetFocus(WINDOW_DESKTOP, spin);
    // The second call must not send the focus out of the field and back, which would show as 527
    // and another 526.
    CHECK_EQUAL(ControlLog::taken(), "control7:526");
    CHECK_EQUAL(WinQueryFocus(WINDOW_DESKTOP), spin.field());
    WinSetFocus(WINDOW_DESKTOP, owner);
    CHECK_EQUAL(ControlLog::taken(), "control7:527");
}

TEST("the field stands in the middle of a window for one line")
{
    ControlOwner owner;
    const Spin spin(owner);
    constexpr int32_t font = 16;
    for (const int32_t height : {font + 7, font + 13}) {
        WinSetWindowPos(spin, 0, 0, 0, 80, height, POS_SIZE);
        CHECK(testRun());
        PelRect field{};
        WinQueryWindowRect(spin.field(), &field);
        WinMapWindowPoints(spin.field(), spin, reinterpret_cast<PelPoint*>(&field), 2);
        // The room below the field is the same as the room above it.
        CHECK_EQUAL(field.bottom, height - field.top);
    }
}

TEST("a spin button may go in its own reports")
{
    // One click on an arrow causes all four of these reports, so each gets its turn to destroy the
    // window.
    for (uint32_t code : {SPBN_CHANGE, SPBN_UPARROW, SPBN_ENDSPIN, SPBN_SETFOCUS}) {
        ControlOwner owner;
        Spin spin(owner);
        owner.handler = [&](uint32_t message, MessageWord p1, MessageWord) {
            // The answer is false after the window is destroyed, so the spin button goes on with
            // the rest of the click and must notice that it is gone.
            return message == WM_CONTROL && highHalf(p1) == code && !WinDestroyWindow(spin);
        };
        clickOn(spin, UP);
        CHECK(!WinIsWindow(0, spin));
        CHECK_EQUAL(WinQueryCapture(WINDOW_DESKTOP), 0);
    }
}
