/*
 * Drives button windows the way a user and a program would and compares what comes out. Each test
 * makes a ControlOwner, then a TestControl inside it, and acts on the control with pointer, keys
 * or messages. What the control and its owner heard is read as one string from ControlLog, whose
 * word table is shared by the tests and whose log is emptied by every taken(). Where the look
 * matters, single pels are read back, and WinQueryCapture tells whether a control still holds the
 * mouse. A handler that returns true keeps a message from going further, which some tests use to
 * disturb a click halfway.
 */
#include "platform/controls/button.h"
#include "platform/controls/container.h"
#include "platform/controls/entryfield.h"
#include "platform/controls/listbox.h"
#include "platform/controls/scrollbar.h"
#include "platform/controls/slider.h"
#include "platform/graphics/graphics.h"
#include "platform/window/dialogs.h"
#include "tests/platform/controls/testcontrol.h"
#include "tests/platform/window/user.h"
#include <vector>

// The button is 100 pels wide and 30 high. The two points below are relative to it: INSIDE is its
// middle, and OUTSIDE has the same height but lies 100 pels beyond the right edge.
constexpr PelRect PLACE{20, 20, 120, 50};
constexpr PelPoint INSIDE{50, 15}, OUTSIDE{200, 15};

// Chooses which messages appear in the log and under what name. A value is written behind some of
// them, so BM_SETHILITE with 1 becomes "lit1". The log is emptied last, so whatever was heard
// while the control was made or pointed to stays out of the next comparison.
static void writeDownClicks()
{
    ControlLog::words = {{WM_BUTTON1DOWN, "down"},     {WM_BUTTON1UP, "up"},
                         {WM_BUTTON1DBLCLK, "double"}, {BM_SETHILITE, "lit"},
                         {BM_SETCHECK, "check"},       {WM_SETFOCUS, "focus"}};
    ControlLog::taken();
}

TEST("a click goes step by step, and its report comes last")
{
    struct Case
    {
        uint32_t style;
        const char *steps, *secondClick;
    };
    // The second string differs in two ways: the press arrives as a double click, and "focus" is
    // missing because the button has it already. A plain BS_CHECKBOX reports without a "check"
    // step, so its program has to set the mark. The automatic kinds set it before they report: the
    // check box goes 1, 0, the radio button stays at 1, and the three-state box goes 1, 2.
    const Case cases[] = {
        {BS_PUSHBUTTON, "down focus lit1 up lit0 command7", "double lit1 up lit0 command7"},
        {BS_HELP, "down focus lit1 up lit0 help7", "double lit1 up lit0 help7"},
        {BS_SYSCOMMAND, "down focus lit1 up lit0 syscommand7", "double lit1 up lit0 syscommand7"},
        {BS_NOPOINTERFOCUS, "down lit1 up lit0 command7", "double lit1 up lit0 command7"},
        {BS_CHECKBOX, "down focus lit1 up lit0 control7:1", "double lit1 up lit0 control7:2"},
        {BS_AUTOCHECKBOX, "down focus lit1 up lit0 check1 control7:1",
         "double lit1 up lit0 check0 control7:2"},
        {BS_AUTORADIOBUTTON, "down focus lit1 up lit0 check1 control7:1",
         "double lit1 up lit0 check1 control7:2"},
        {BS_AUTO3STATE, "down focus lit1 up lit0 check1 control7:1",
         "double lit1 up lit0 check2 control7:2"},
    };
    for (const Case& c : cases) {
        ControlOwner owner;
        TestControl control(owner, CLASS_BUTTON, "Go", c.style, PLACE);
        writeDownClicks();
        // Both clicks belong to the same control and must follow each other directly, since the
        // second one has to count as a double click.
        clickOn(control, INSIDE);
        CHECK_EQUAL(ControlLog::taken(), c.steps);
        clickOn(control, INSIDE);
        CHECK_EQUAL(ControlLog::taken(), c.secondClick);
        CHECK_EQUAL(WinQueryCapture(WINDOW_DESKTOP), 0);
    }
}

TEST("a held button follows the pointer, and a release outside does nothing")
{
    ControlOwner owner;
    TestControl control(owner, CLASS_BUTTON, "Go", 0, PLACE);
    pointTo(control, INSIDE);
    // Called after the pointer is in place, so that the log begins with the press.
    writeDownClicks();
    button(true);
    CHECK_EQUAL(WinQueryCapture(WINDOW_DESKTOP), control);
    CHECK(send(control, BM_QUERYHILITE));
    pointTo(control, OUTSIDE);
    CHECK(!send(control, BM_QUERYHILITE));
    pointTo(control, INSIDE);
    pointTo(control, OUTSIDE);
    button(false);
    // The press lights the button, then leaving, coming back and leaving again give lit0, lit1,
    // lit0. At the release the button is dark already, so "up" is neither followed by another lit0
    // nor by a command.
    CHECK_EQUAL(ControlLog::taken(), "down focus lit1 lit0 lit1 lit0 up");
    CHECK_EQUAL(WinQueryCapture(WINDOW_DESKTOP), 0);
}

TEST("keys, mnemonics and programs click without the mouse; a disabled button stays as it is")
{
    ControlOwner owner;
    TestControl control(owner, CLASS_BUTTON, "Sa~ve", BS_AUTOCHECKBOX, PLACE);
    // The focus is given before the log is emptied, which is why no "focus" stands in the strings
    // below.
    WinSetFocus(WINDOW_DESKTOP, control);
    writeDownClicks();
    stroke("space");
    CHECK_EQUAL(ControlLog::taken(), "down lit1 up lit0 check1 control7:1");
    CHECK_EQUAL(WinQueryCapture(WINDOW_DESKTOP), 0);
    // The space bar has left the box checked, so this click takes the mark away: check0. It goes
    // through the same down and up steps as a key or the mouse.
    send(control, BM_CLICK, 1);
    CHECK_EQUAL(ControlLog::taken(), "down lit1 up lit0 check0 control7:1");
    // The letter behind the tilde counts, in either case: "Sa~ve" answers to V but not to its
    // first letter.
    CHECK_EQUAL(send(control, WM_MATCHMNEMONIC, 'V'), 1);
    CHECK_EQUAL(send(control, WM_MATCHMNEMONIC, 's'), 0);

    // Keys that a button has no use for go on to the window around it.
    std::string passedOn;
    // Only presses are gathered, by the virtual key in the high half of p2. Returning false lets
    // the owner go on with the message.
    owner.handler = [&](uint32_t message, MessageWord p1, MessageWord p2) {
        if (message == WM_CHAR && !(p1 & KEY_UP))
            passedOn += std::to_string(highHalf(p2)) + " ";
        return false;
    };
    for (const char* key : {"Tab", "Return", "Escape", "Down", "space"})
        stroke(key);
    // Four numbers for five keys: the space bar is the one that the button uses itself, so it
    // never reaches the owner.
    CHECK_EQUAL(passedOn, "6 8 15 24 ");

    WinEnableWindow(control, false);
    // Disabling may leave something in the log, so it is emptied before the two attempts.
    ControlLog::taken();
    send(control, BM_CLICK);
    clickOn(control, INSIDE);
    CHECK_EQUAL(ControlLog::taken(), "");
}

TEST("one radio button of a group is on")
{
    ControlOwner owner;
    const uint32_t radio = BS_AUTORADIOBUTTON;
    // A higher row number lies further up, because y grows upwards: row 5 is 170 to 195, row 0 is
    // 20 to 45.
    auto place = [](int32_t row) { return PelRect{20, 20 + row * 30, 120, 45 + row * 30}; };
    // The order of creation makes the groups. A group runs from one WS_GROUP button to the next,
    // so "first", "second", "box" and "third" belong together, with a neighbour group on either
    // side to show that nothing spills over.
    TestControl other(owner, CLASS_BUTTON, "Other group", WS_GROUP | radio, place(5), 1);
    TestControl first(owner, CLASS_BUTTON, "First", WS_GROUP | radio, place(4), 2);
    TestControl second(owner, CLASS_BUTTON, "Second", radio, place(3), 3);
    TestControl box(owner, CLASS_BUTTON, "Box", BS_AUTOCHECKBOX, place(2), 4);
    TestControl third(owner, CLASS_BUTTON, "Third", radio, place(1), 5);
    TestControl next(owner, CLASS_BUTTON, "Next group", WS_GROUP | radio, place(0), 6);
    const std::vector<WindowHandle> all{other, first, second, box, third, next};
    // Nothing is checked yet, and that is told as -1, since 0 would mean the first button.
    CHECK_EQUAL(send(first, BM_QUERYCHECKINDEX), signedWord(-1));
    // One button in each of the three groups is switched on, and the check box as well.
    for (const WindowHandle each : std::vector<WindowHandle>{other, second, box, next})
        send(each, BM_CLICK);
    CHECK_EQUAL(send(first, BM_QUERYCHECKINDEX), 1);

    writeDownClicks();
    send(third, BM_SETCHECK, CHECK_ON);
    // The first word is the third button's own message, the second is the one it sends on to
    // "second", which was on until now. "First" was off already and gets none.
    CHECK_EQUAL(ControlLog::taken(), "check1 check0");
    std::string states;
    for (const WindowHandle each : all)
        states += std::to_string(send(each, BM_QUERYCHECK));
    // In the order of "all": the neighbour groups and the check box keep their marks, and within
    // the group only "third" has one.
    CHECK_EQUAL(states, "100111");
    // The index counts from 0 and passes over the check box: first is 0, second is 1, third is 2.
    CHECK_EQUAL(send(first, BM_QUERYCHECKINDEX), 2);
}

TEST("dialogs learn what kind of button it is; the default one follows its style and message")
{
    ControlOwner owner;
    const std::pair<uint32_t, uint32_t> codes[] = {
        {BS_PUSHBUTTON, DLGC_PUSHBUTTON},
        {BS_DEFAULT, DLGC_DEFAULT},
        {BS_CHECKBOX, 0},
        {BS_RADIOBUTTON, DLGC_RADIOBUTTON},
        {BS_AUTORADIOBUTTON, DLGC_RADIOBUTTON},
        {BS_USERBUTTON, DLGC_PUSHBUTTON},
    };
    // The control lives only until the end of the statement, so no two of them are there at once.
    // A check box has no code of its own and answers 0.
    for (auto [style, code] : codes)
        CHECK_EQUAL(send(TestControl(owner, CLASS_BUTTON, "", style, PLACE), WM_QUERYDLGCODE),
                    code);

    TestControl control(owner, CLASS_BUTTON, "", 0, PLACE);
    // The message works through the style bit, so the style and the dialog code have to change
    // together, and back again.
    send(control, BM_SETDEFAULT, 1);
    CHECK(WinQueryWindowULong(control, QWL_STYLE) & BS_DEFAULT);
    CHECK_EQUAL(send(control, WM_QUERYDLGCODE), DLGC_DEFAULT);
    send(control, BM_SETDEFAULT, 0);
    CHECK_EQUAL(send(control, WM_QUERYDLGCODE), DLGC_PUSHBUTTON);
}

TEST("the owner of a user button paints every change at once")
{
    ControlOwner owner;
    std::string states;
    bool isHot = false;
    // The owner does the drawing here. It notes each change as "old>new", fills the whole button,
    // and returns true to say that the message is dealt with. Everything else goes its usual way.
    owner.handler = [&](uint32_t message, MessageWord p1, MessageWord p2) {
        if (message != WM_CONTROL || highHalf(p1) != BN_PAINT)
            return false;
        const auto& record = *reinterpret_cast<const UserButton*>(p2);
        isHot = record.isHot;
        states += std::to_string(record.oldState) + ">" + std::to_string(record.state) + " ";
        const SpaceHandle own = WinGetPS(record.window);
        const PelRect all{0, 0, 100, 30};
        // With this colour table the numbers in WinFillRect are red, green and blue values, not
        // indexes, so the pels can be compared with them directly.
        GpiCreateLogColorTable(own, 0, COLOR_TABLE_RGB, 0, 0, nullptr);
        WinFillRect(own, &all, record.state & UBS_HIGHLIGHTED ? 0x00FF00 : 0xFF0000);
        WinReleasePS(own);
        return true;
    };
    TestControl control(owner, CLASS_BUTTON, "Mine", BS_USERBUTTON, PLACE);
    // The first painting has no change to tell, so both states are 0.
    CHECK_EQUAL(states, "0>0 ");
    CHECK_EQUAL(pixelOf(control, INSIDE), 0xFF0000);

    pointTo(control, INSIDE);
    // testRun() has to come first: isHot is only known once the owner has painted again with the
    // pointer above the button.
    CHECK(testRun() && isHot);
    states.clear();
    // Press and release are both under way before any message is fetched. The loop then stops at
    // the first painting, and because states.empty() is asked first, no further message is taken
    // out of the queue.
    testButton(1, true);
    testButton(1, false);
    QueueMessage message;
    while (states.empty() && WinGetMsg(0, &message, 0, 0, 0))
        WinDispatchMsg(0, &message);
    // The painting happened while the press was being dispatched, not in a later paint message.
    // Otherwise a quick click would never be seen, as the release is already waiting.
    CHECK_EQUAL(message.id, WM_BUTTON1DOWN);
    CHECK_EQUAL(states, "0>256 ");
    CHECK_EQUAL(pixelOf(control, INSIDE), 0x00FF00);
    // Now the release comes through as well, and the owner paints the button red again.
    CHECK(testRun());
    CHECK_EQUAL(pixelOf(control, INSIDE), 0xFF0000);

    // The release has added its own change, which must not mix with that of disabling.
    states.clear();
    WinEnableWindow(control, false);
    CHECK_EQUAL(states, "0>512 ");
}

TEST("control data carries the state and the picture")
{
    ControlOwner owner;
    const PointerHandle icon = WinQuerySysPointer(WINDOW_DESKTOP, POINTER_FOLDER, false);
    ButtonData data{.checkState = CHECK_ON, .picture = icon};
    TestControl control(owner, CLASS_BUTTON, "Text", BS_ICON, PLACE, 7, &data);

    // Starts out as zeros, so the values found below have come from the button.
    ButtonData answer{};
    WindowParams params{.status = PARAMS_CONTROLDATA | PARAMS_TEXTLENGTH,
                        .controlDataSize = sizeof answer,
                        .controlData = &answer};
    CHECK(send(control, WM_QUERYWINDOWPARAMS, address(&params)));
    CHECK_EQUAL(answer.size, 10);
    CHECK_EQUAL(answer.checkState, CHECK_ON);
    CHECK_EQUAL(uint32_t{answer.picture}, icon);
    CHECK_EQUAL(params.textLength, 4);

    // With room for 4 bytes the query still succeeds but fills only those. The picture lies behind
    // them, so the 5 set here must survive.
    params = {.status = PARAMS_CONTROLDATA, .controlDataSize = 4, .controlData = &answer};
    answer = {.picture = 5};
    CHECK(send(control, WM_QUERYWINDOWPARAMS, address(&params)));
    CHECK_EQUAL(uint32_t{answer.picture}, 5);
    // The size can be asked for without any buffer, so that a caller can make one that fits.
    params = {.status = PARAMS_CONTROLDATASIZE};
    CHECK(send(control, WM_QUERYWINDOWPARAMS, address(&params)));
    CHECK_EQUAL(params.controlDataSize, 10);

    // The pel is in the middle, where the icon is drawn. With picture 0 it must look different
    // right after the data is set.
    const int32_t before = pixelOf(control, INSIDE);
    data.picture = 0;
    params = {.status = PARAMS_CONTROLDATA, .controlData = &data};
    CHECK(send(control, WM_SETWINDOWPARAMS, address(&params)));
    CHECK(pixelOf(control, INSIDE) != before);
}

TEST("a pressed button leaves out its children when its style says so")
{
    ControlOwner owner;
    TestControl control(owner, CLASS_BUTTON, "", 0, PLACE);
    // The child covers 40 to 60 by 10 to 20 of the button, so its pel {10, 5} is the button's
    // middle.
    TestControl icon(control, CLASS_STATIC, "", 7, {40, 10, 60, 20});
    {
        const int32_t green = 0x00FF00;
        const SpaceHandle space = WinGetPS(icon);
        const PelRect all{0, 0, 20, 10};
        GpiCreateLogColorTable(space, 0, COLOR_TABLE_RGB, 0, 0, nullptr);
        // The green is painted from outside and isn't kept by the child. If the pressed button
        // drew over it, the colour would be gone.
        WinFillRect(space, &all, green);
        WinReleasePS(space);
    }
    const uint32_t style = WinQueryWindowULong(control, QWL_STYLE);
    WinSetWindowULong(control, QWL_STYLE, style | WS_CLIPCHILDREN);
    // This pel is to the left of the child. It has to change, or the green could have survived
    // merely because nothing was drawn.
    const int32_t before = pixelOf(control, {20, 15});
    send(control, BM_SETHILITE, 1);
    WinSetWindowULong(control, QWL_STYLE, style);
    CHECK(testRun());
    CHECK_EQUAL(pixelOf(icon, {10, 5}), 0x00FF00);
    CHECK(pixelOf(control, {20, 15}) != before);
}

TEST("colours come from parameters, also inherited ones, else from the system")
{
    ControlOwner owner;
    TestControl push(owner, CLASS_BUTTON, "", 0, {20, 20, 120, 50}, 1);
    TestControl check(owner, CLASS_BUTTON, "", BS_CHECKBOX, {20, 60, 120, 90}, 2);
    const PelPoint point{60, 15};
    CHECK_EQUAL(pixelOf(push, point), WinQuerySysColor(WINDOW_DESKTOP, SYSCLR_BUTTON_FACE, 0));
    CHECK_EQUAL(pixelOf(check, point), WinQuerySysColor(WINDOW_DESKTOP, SYSCLR_WINDOW, 0));
    const int32_t yellow = 0xFFFF00, red = 0xFF0000;
    // The owner's colour reaches the check box, which has none of its own. The push button gets
    // its own red, and that goes before the inherited yellow.
    WinSetPresParam(owner, PP_BACKGROUND, sizeof yellow, &yellow);
    WinSetPresParam(push, PP_BACKGROUND, sizeof red, &red);
    CHECK(testRun());
    CHECK_EQUAL(pixelOf(check, point), yellow);
    CHECK_EQUAL(pixelOf(push, point), red);
    // The highlight has a separate background, which replaces the red only while the button is
    // lit.
    WinSetPresParam(push, PP_HILITE_BACKGROUND, sizeof yellow, &yellow);
    send(push, BM_SETHILITE, true);
    CHECK_EQUAL(pixelOf(push, point), yellow);
}

TEST("the keyboard's place is seen on every ground")
{
    ControlOwner owner;
    TestControl check(owner, CLASS_BUTTON, "", BS_CHECKBOX, PLACE);
    WinSetFocus(WINDOW_DESKTOP, check);
    // White, a middle grey, two dark tones and black. The grey is the hardest, as neither a light
    // nor a dark ring is far from it.
    for (const int32_t ground : {0xFFFFFF, 0x707070, 0x202428, 0x00205B, 0}) {
        WinSetPresParam(owner, PP_BACKGROUND, sizeof ground, &ground);
        CHECK(testRun());
        const int32_t ring = pixelOf(check, {1, 15});
        int32_t difference = 0;
        // The greatest difference among red, green and blue counts. On 0x707070, which is 112 in
        // each of them, the ring needs a part below 32 or above 192 to differ by more than 80.
        for (const int32_t shift : {0, 8, 16})
            difference =
                std::max(difference, abs((ring >> shift & 0xFF) - (ground >> shift & 0xFF)));
        CHECK(difference > 80);
    }
}

TEST("the keyboard's place has the program's highlight where that is seen")
{
    ControlOwner owner;
    TestControl push(owner, CLASS_BUTTON, "", 0, PLACE);
    WinSetFocus(WINDOW_DESKTOP, push);
    const int32_t usual = WinQuerySysColor(WINDOW_DESKTOP, SYSCLR_BUTTON_DEFAULT, 0);
    // The strong colour is used as it is. The second one is almost white and would be lost, so the
    // ring falls back to the system's colour for default buttons.
    for (const auto& [highlight, ring] : {std::pair{0xB02010, 0xB02010}, {0xF0F0FF, usual}}) {
        WinSetPresParam(owner, PP_HILITE_BACKGROUND, sizeof highlight, &highlight);
        CHECK(testRun());
        CHECK_EQUAL(pixelOf(push, {0, 15}), ring);
    }
}

TEST("on a dark ground only the boxes that are checked stand out")
{
    ControlOwner owner;
    const int32_t ground = 0x202020, letters = 0xE0E0E0;
    WinSetPresParam(owner, PP_BACKGROUND, sizeof ground, &ground);
    WinSetPresParam(owner, PP_FOREGROUND, sizeof letters, &letters);
    // The three kinds share one expectation: an empty mark stays nearly as dark as the ground, and
    // a checked one is filled with the system's colour.
    for (const uint32_t kind : {BS_CHECKBOX, BS_RADIOBUTTON, BS_3STATE}) {
        TestControl mark(owner, CLASS_BUTTON, "", kind, PLACE);
        CHECK(testRun());
        const PelPoint inside{9, 20};
        CHECK(pixelOf(mark, inside) < 0x505050);
        send(mark, BM_SETCHECK, CHECK_ON);
        CHECK_EQUAL(pixelOf(mark, inside),
                    WinQuerySysColor(WINDOW_DESKTOP, SYSCLR_BUTTON_DEFAULT, 0));
    }
}

TEST("a button may go while its messages are under way")
{
    // One moment for each stage of a click, from the focus to the report. With three kinds of
    // button this makes 15 rounds.
    const uint32_t moments[] = {WM_SETFOCUS, BM_SETHILITE, BM_SETCHECK, WM_BUTTON1UP, WM_CONTROL};
    for (uint32_t moment : moments)
        for (uint32_t kind : {BS_AUTOCHECKBOX, BS_AUTORADIOBUTTON, BS_USERBUTTON}) {
            ControlOwner owner;
            TestControl control(owner, CLASS_BUTTON, "Short", kind, PLACE);
            // When the window has been destroyed this returns false, so the message still goes on
            // to a button that is gone, which is the hard case. If there was nothing left to
            // destroy, it returns true and the message ends here.
            auto destroy = [&](uint32_t message, MessageWord, MessageWord) {
                return message == moment && !WinDestroyWindow(control);
            };
            // Both need the handler: WM_CONTROL goes to the owner, the other messages to the
            // button itself.
            control.on(destroy);
            owner.handler = destroy;
            clickOn(control, INSIDE);
            // By now the handle may be dead, so this also sends a click to a window that no longer
            // exists.
            send(control, BM_CLICK);
            CHECK_EQUAL(WinQueryCapture(WINDOW_DESKTOP), 0);
        }
}

TEST("a button that is disabled while it is held lets go")
{
    ControlOwner owner;
    TestControl control(owner, CLASS_BUTTON, "Go", 0, PLACE);
    pointTo(control, INSIDE);
    button(true);
    // Disabling has to end the hold at once, without waiting for the release, which comes while
    // the button is disabled.
    WinEnableWindow(control, false);
    CHECK_EQUAL(WinQueryCapture(WINDOW_DESKTOP), 0);
    CHECK(!send(control, BM_QUERYHILITE));
    button(false);
    WinEnableWindow(control, true);
    CHECK(testRun());
    // Enabling the button again must not bring the interrupted click back.
    CHECK_EQUAL(ControlLog::taken().find("command"), std::string::npos);
}

TEST("a button that the program hides while it is held isn't clicked")
{
    for (const uint32_t kind : {BS_PUSHBUTTON, BS_AUTOCHECKBOX})
        for (const bool isBackSoon : {false, true}) {
            check::Case label(kind);
            ControlOwner owner;
            TestControl control(owner, CLASS_BUTTON, "Go", kind, PLACE);
            pointTo(control, INSIDE);
            button(true);
            // Hiding puts out the highlight in both cases, whether the button comes back or not.
            WinShowWindow(control, false);
            CHECK(!send(control, BM_QUERYHILITE));
            if (isBackSoon) // as in a page that is laid out anew
                WinShowWindow(control, true);
            button(false);
            CHECK(testRun());
            const std::string heard = ControlLog::taken();
            // A click is expected exactly when the button is visible again before the release. The
            // push button, whose kind is 0, reports by a command, the check box by a notification.
            CHECK_EQUAL(heard.find(kind ? "control7:1" : "command7") != heard.npos, isBackSoon);
            CHECK_EQUAL(WinQueryCapture(WINDOW_DESKTOP), 0);
        }
}

TEST("no control holds the mouse when a handler has kept the release to itself")
{
    const std::pair<ClassNumber, uint32_t> controls[] = {
        {CLASS_BUTTON, 0},
        {CLASS_LISTBOX, 0},
        {CLASS_ENTRYFIELD, 0},
        {CLASS_DIAL, 0},
        {CLASS_CONTAINER, CNS_EXTENDEDSEL},
    };
    for (const auto& [kind, style] : controls) {
        check::Case label(kind);
        ControlOwner owner;
        TestControl control(owner, kind, "text", style, {10, 10, 110, 110});
        send(control, LM_INSERTITEM, 0, address("item"));
        // The release never reaches the control's own code, so the control can't give the mouse
        // back at that point.
        control.on(
            [](uint32_t message, MessageWord, MessageWord) { return message == WM_BUTTON1UP; });
        pointTo(control, {8, 92});
        button(true);
        CHECK_EQUAL(WinQueryCapture(WINDOW_DESKTOP), control);
        button(false);
        // The next movement comes without a pressed button, and by then the control must have let
        // go.
        pointTo(control, {50, 50});
        CHECK_EQUAL(WinQueryCapture(WINDOW_DESKTOP), 0);
    }
}

TEST("what the mouse holds is let go when a message box keeps the user from it")
{
    ControlOwner owner;
    // Without words the log holds only what the owner is told.
    ControlLog::words.clear();
    const SliderData ticks{.scale1Ticks = 11};
    const ScrollBarData range{.last = 99};
    const struct
    {
        ClassNumber kind;
        const void* data;
        const char* news; // also of the focus
    } cases[] = {
        {CLASS_BUTTON, nullptr, ""},
        {CLASS_SLIDER, &ticks, "control7:4 control7:1 control7:3"},
        {CLASS_DIAL, nullptr, "control7:1352 control7:1353 control7:1352"},
        {CLASS_SCROLLBAR, &range, "hscroll7:7@0"},
    };
    for (const auto& [kind, data, news] : cases) {
        check::Case name(kind);
        TestControl control(owner, kind, "", 0, {20, 20, 220, 120}, 7, data);
        pointTo(control, {60, 50});
        button(true);
        ControlLog::taken();
        // The release and the Return key are sent ahead, because WinMessageBox comes back only
        // after it has been answered. The release thus arrives while the box keeps the user from
        // the owner and its controls.
        testPointerTo(10, 10);
        testButton(1, false);
        testStroke("Return");
        WinMessageBox(WINDOW_DESKTOP, owner, "It is too hot.", "", 0, MB_OK);
        // The push button says nothing, as its click was broken off, while the scroll bar still
        // ends its scrolling with a last report.
        CHECK_EQUAL(ControlLog::taken(), news);
        CHECK(!send(control, BM_QUERYHILITE));
        WinDestroyWindow(control);
    }
}

TEST("the pointer lights up a button, but none that a dialog keeps the user from")
{
    ControlOwner owner;
    TestControl control(owner, CLASS_BUTTON, "", 0, PLACE);
    // The pointer moves, but the pel that is read is the same one, so any difference comes from
    // the button's look.
    const auto groundWith = [&](PelPoint pointer) {
        pointTo(control, pointer);
        return pixelOf(control, INSIDE);
    };
    const int32_t dull = groundWith(OUTSIDE), lit = groundWith(INSIDE);
    CHECK(lit != dull);

    int32_t behindDialog = 0;
    // The pointer already rests at {50, 15}, so it goes to {51, 15} to make a real movement. The
    // colour is read before Return closes the box.
    BusyUser user({BusyUser::to(onDesktop(control, {51, 15})), [] {},
                   [&] { behindDialog = pixelOf(control, INSIDE); }, BusyUser::key("Return"),
                   BusyUser::key("Return", false)});
    WinMessageBox(WINDOW_DESKTOP, owner, "It is too hot.", "", 0, MB_OK);
    CHECK_EQUAL(behindDialog, dull);
    CHECK_EQUAL(groundWith(INSIDE), lit);
}

TEST("a control holds no mouse after a click at which a field complained that it was left")
{
    ControlOwner owner;
    TestControl field(owner, CLASS_ENTRYFIELD, "soon", 0, {20, 200, 220, 230}, 8);
    for (const ClassNumber kind : {CLASS_BUTTON, CLASS_LISTBOX, CLASS_SLIDER, CLASS_ENTRYFIELD}) {
        check::Case name(kind);
        TestControl control(owner, kind, "", 0, {20, 20, 220, 120});
        send(control, LM_INSERTITEM, 0, address("item"));
        WinSetFocus(WINDOW_DESKTOP, field);
        owner.handler = [&](uint32_t message, MessageWord p1, MessageWord) {
            // The press below takes the focus from field 8, which makes the owner open a message
            // box in the middle of that press. The release is used up by the box, so the control
            // returns to its press with the button already up.
            if (message == WM_CONTROL && p1 == halves(8, EN_KILLFOCUS)) {
                testButton(1, false);
                testStroke("Return");
                WinMessageBox(WINDOW_DESKTOP, owner, "A year, please.", "", 0, MB_OK);
            }
            return false;
        };
        pointTo(control, {60, 90});
        button(true);
        // Taken away before the field gets the focus again in the next round, or moving it would
        // open another box.
        owner.handler = nullptr;
        CHECK_EQUAL(WinQueryFocus(WINDOW_DESKTOP), control);
        CHECK_EQUAL(WinQueryCapture(WINDOW_DESKTOP), 0);
        CHECK(!send(control, BM_QUERYHILITE));
        WinDestroyWindow(control);
    }
}

TEST("an exception that leaves a click leaves a button that works")
{
    ControlOwner owner;
    TestControl control(owner, CLASS_BUTTON, "Go", BS_AUTOCHECKBOX, PLACE);
    owner.handler = [](uint32_t message, MessageWord, MessageWord) -> bool {
        if (message == WM_CONTROL)
            throw 1;
        return false;
    };
    // The exception passes through the button to whoever sent the click.
    CHECK_THROWS(int, send(control, BM_CLICK));
    owner.handler = nullptr;
    writeDownClicks();
    clickOn(control, INSIDE);
    // The broken click had set its mark before it reported, so the next one takes it away: check0.
    // "Down" and "up" in the usual order show that no half-finished click was left behind.
    CHECK_EQUAL(ControlLog::taken(), "down focus lit1 up lit0 check0 control7:1");
}

TEST("wrong arguments do no harm")
{
    ControlOwner owner;
    TestControl control(owner, CLASS_BUTTON, "Go", BS_AUTO3STATE, PLACE);
    // The data names its own size, and 4 bytes don't reach the picture, so the whole of it is
    // refused.
    const ButtonData tooShort{.size = 4, .picture = 9};
    WindowParams params{.status = PARAMS_CONTROLDATA,
                        .controlData = const_cast<ButtonData*>(&tooShort)};
    CHECK_EQUAL(send(control, WM_SETWINDOWPARAMS, address(&params)), 0);
    params = {.status = PARAMS_CONTROLDATA};
    CHECK_EQUAL(send(control, WM_SETWINDOWPARAMS, address(&params)), 0);
    CHECK_EQUAL(send(control, WM_SETWINDOWPARAMS), 0);
    CHECK_EQUAL(send(control, WM_QUERYWINDOWPARAMS), 0);
    // A state that is too high becomes the highest one that this kind of button has.
    send(control, BM_SETCHECK, 99);
    CHECK_EQUAL(send(control, BM_QUERYCHECK), CHECK_INDETERMINATE);
    CHECK_EQUAL(send(control, 0xFFE2, 1, 2), 0);
    // Any number may stand for a picture.
    TestControl picture(owner, CLASS_BUTTON, "", BS_BITMAP, PLACE, 8);
    // No picture has to belong to the number: the button accepts it and goes on without harm.
    const ButtonData dead{.picture = 0x12345678};
    params = {.status = PARAMS_CONTROLDATA, .controlData = const_cast<ButtonData*>(&dead)};
    CHECK(send(picture, WM_SETWINDOWPARAMS, address(&params)));
}
