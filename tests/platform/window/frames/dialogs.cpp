// Dialogs by the keyboard alone, made of a window class of the test's own.
#include "tests/platform/window/parts/dialogs.h"
#include "platform/graphics/errors.h"
#include "platform/window/frames.h"
#include "platform/window/resources.h"
#include "tests/platform/window/recorder.h"
#include "tests/platform/window/testframe.h"
#include <atomic>
#include <string.h>
#include <thread>
#include <utility>

// Style bits of the test's own class. ITEM_DEFAULT changes while a dialog runs, as BM_SETDEFAULT
// sets and clears it.
enum : uint32_t { ITEM_TEXT = 0x8, ITEM_FIELD = 0x10, ITEM_DEFAULT = 0x400 };

// A push button; by its style a line of text or a field to type into.
static MessageWord itemProcedure(WindowHandle window, uint32_t message, MessageWord p1,
                                 MessageWord p2)
{
    const uint32_t style = WinQueryWindowULong(window, QWL_STYLE);
    const bool isText = style & ITEM_TEXT;
    switch (message) {
    case WM_QUERYDLGCODE:
        // The order decides when several bits are set: a field answers 0 whatever else it is, and
        // a text is static even with ITEM_DEFAULT.
        if (style & ITEM_FIELD)
            return 0;
        return isText ? DLGC_STATIC : style & ITEM_DEFAULT ? DLGC_DEFAULT : DLGC_PUSHBUTTON;
    case WM_MATCHMNEMONIC: {
        char text[50];
        WinQueryWindowText(window, sizeof text, text);
        const char* mark = strchr(text, '~');
        // Setting bit 0x20 on both sides makes letters match in either case: for "~Name" and the
        // key n, 0x4E | 0x20 and 0x6E are both 0x6E. A text without a mark matches nothing.
        return mark && (mark[1] | 0x20) == (static_cast<int>(p1) | 0x20);
    }
    case BM_SETDEFAULT:
        // The state lives in the style, so the next WM_QUERYDLGCODE answers DLGC_DEFAULT or
        // DLGC_PUSHBUTTON accordingly.
        WinSetWindowULong(window, QWL_STYLE,
                          p1 ? style | ITEM_DEFAULT : style & ~uint32_t{ITEM_DEFAULT});
        return 0;
    case BM_CLICK:
        // The command is posted, not sent, so the dialog hears of it when the queue is next run. A
        // text ignores the click.
        if (!isText)
            WinPostMsg(WinQueryWindow(window, QW_OWNER), WM_COMMAND,
                       WinQueryWindowUShort(window, QWS_ID), halves(SOURCE_PUSHBUTTON, 0));
        return 0;
    }
    return WinDefWindowProc(window, message, p1, p2);
}

// Its own address serves as a value that nothing else has, so dialogProcedure can tell that
// exactly this pointer arrived with WM_INITDLG.
static const void* const creationData = &creationData;
// What the dialogs' procedure does first; true: the message is dealt with.
static std::function<bool(WindowHandle dialog, uint32_t message, MessageWord p1, MessageWord p2)>
    handler;
// What dialogProcedure noted: WM_INITDLG replaces the text, commands are added to it. load()
// clears it before a dialog is made, so a failed load leaves it empty.
static std::string heard;

static MessageWord dialogProcedure(WindowHandle dialog, uint32_t message, MessageWord p1,
                                   MessageWord p2)
{
    if (message == WM_INITDLG)
        heard = "init " + std::to_string(WinQueryWindowUShort(p1, QWS_ID)) +
                (p2 == reinterpret_cast<MessageWord>(creationData) ? "" : " without data");
    if (message == WM_COMMAND)
        heard += "command " + std::to_string(p1) + ' ';
    // Called through a copy, because a handler may set the variable to nullptr while it runs. That
    // would otherwise destroy the function, and its captures, in the middle of the call.
    if (auto todo = handler; todo && todo(dialog, message, p1, p2))
        return 0;
    return WinDefDlgProc(dialog, message, p1, p2);
}

static WindowHandle load(uint32_t id, WindowHandle owner = 0)
{
    openTestScreen();
    // The class is registered on the first call alone; later calls check the stored result again.
    static const bool registered = WinRegisterClass(0, "KeyItem", itemProcedure, 0, 0);
    CHECK(registered);
    heard.clear();
    return WinLoadDlg(WINDOW_DESKTOP, owner, dialogProcedure, 0, id,
                      const_cast<void*>(creationData));
}

static int focusId() { return WinQueryWindowUShort(WinQueryFocus(WINDOW_DESKTOP), QWS_ID); }

// Gives 0 when there is no error information. The code is copied out before the block that holds
// it is freed.
static uint32_t takeError()
{
    ErrorInfo* info = WinGetErrorInfo(0);
    const uint32_t error = info ? info->error : 0;
    WinFreeErrorInfo(info);
    return error;
}

TEST("a dialog has its items in order, its measures from its font, and its place by its owner")
{
    TestWindow owner("owner", WINDOW_DESKTOP, {200, 100, 300, 300});
    const WindowHandle dialog = load(ID_FIND, owner);
    CHECK_EQUAL(heard, "init 304");
    CHECK(!WinIsWindowVisible(dialog));
    CHECK_EQUAL(WinQueryWindowUShort(dialog, QWS_FLAGS), FF_DIALOGBOX);
    CHECK_EQUAL(WinQueryWindowULong(dialog, QWL_DEFBUTTON), WinWindowFromID(dialog, 1));

    WindowPosition frame{}, name{}, button{};
    WinQueryWindowPos(dialog, &frame);
    WinQueryWindowPos(WinWindowFromID(dialog, ID_NAME), &name);
    WinQueryWindowPos(WinWindowFromID(dialog, 1), &button);
    FontMetrics font{};
    const SpaceHandle space = WinGetPS(dialog);
    GpiQueryFontMetrics(space, sizeof font, &font);
    WinReleasePS(space);
    // Dialog units depend on the font: a horizontal one is a quarter of the average character
    // width, a vertical one an eighth of the line height. With a width of 8, the 10 units here are
    // 20 pixels, counted from the owner's left edge at 200.
    CHECK_EQUAL(frame.x - 200, 10 * font.lAveCharWidth / 4);
    CHECK_EQUAL(frame.y - 100, 20 * font.lMaxBaselineExt / 8);
    CHECK_EQUAL(name.cx, 110 * font.lAveCharWidth / 4);
    CHECK_EQUAL(button.cy, 14 * font.lMaxBaselineExt / 8);
    // The template's width of 160 units is that of the area inside the border, so the frame's
    // rectangle is reduced to it before comparing. Items are placed from the same inner edge.
    PelRect inside{0, 0, frame.cx, frame.cy};
    WinCalcFrameRect(dialog, &inside, true);
    CHECK_EQUAL(inside.right - inside.left, 160 * font.lAveCharWidth / 4);
    CHECK_EQUAL(button.x - inside.left, 8 * font.lAveCharWidth / 4);

    int32_t color = 0;
    uint32_t found;
    const WindowHandle cancel = WinWindowFromID(dialog, 2);
    CHECK_EQUAL(WinQueryPresParam(cancel, PP_FOREGROUND, 0, &found, 4, &color, PRESPARAM_OWN), 4);
    CHECK_EQUAL(color, 0xFF0000);
    CHECK(WinDestroyWindow(dialog));
}

TEST("a dialog that can't be made leaves its error and no window")
{
    // No template has this number, so the resource isn't found. The three below are found but fail
    // while windows are being made, and the last check shows that no half-made dialog stays on the
    // desktop.
    CHECK_EQUAL(load(9999), 0);
    CHECK_EQUAL(takeError(), WINERR_RESOURCE_NOT_FOUND);
    for (const Id id : {ID_UNKNOWN_CLASS, ID_INNER_CLASS, ID_INNER_NAME}) {
        CHECK_EQUAL(load(id), 0);
        CHECK_EQUAL(takeError(), WINERR_CREATION_REFUSED);
        CHECK_EQUAL(WinWindowFromID(WINDOW_DESKTOP, id), 0);
    }
}

TEST("the items of a dialog are walked by tab stops and by groups")
{
    const WindowHandle dialog = load(ID_FIND);
    // A search code, the item to start from (0 for none) and the item expected. Both walks go
    // round: the next tab stop after 1 is ID_NAME again, and the next in the group after ID_DOWN
    // is ID_UP. ID_NAME is alone in its group and leads to itself.
    const struct
    {
        uint32_t code;
        uint16_t from, to;
    } cases[] = {
        {DLGITEM_FIRSTTAB, 0, ID_NAME},        {DLGITEM_LASTTAB, 0, 1},
        {DLGITEM_NEXTTAB, ID_DOWN, ID_HIDDEN}, {DLGITEM_NEXTTAB, 1, ID_NAME},
        {DLGITEM_PREVIOUSTAB, ID_NAME, 1},     {DLGITEM_PREVIOUSTAB, 2, 1},
        {DLGITEM_FIRST, ID_DOWN, ID_UP},       {DLGITEM_LAST, ID_UP, ID_DOWN},
        {DLGITEM_NEXT, ID_DOWN, ID_UP},        {DLGITEM_PREVIOUS, 1, 2},
        {DLGITEM_NEXT, ID_NAME, ID_NAME},
    };
    for (const auto& expected : cases) {
        // Puts code and item into one number to tell the cases apart: code 3 from item 306 would
        // be 3306. This works while the item numbers stay below 1000.
        check::Case name(static_cast<long>(expected.code * 1000 + expected.from));
        const WindowHandle from = WinWindowFromID(dialog, expected.from);
        const WindowHandle to = WinEnumDlgItem(dialog, expected.from ? from : 0, expected.code);
        CHECK_EQUAL(WinQueryWindowUShort(to, QWS_ID), expected.to);
    }
    // From within an item, and past one that went out of sight.
    const WindowHandle up = WinWindowFromID(dialog, ID_UP);
    // The search starts from the item that contains the given window, here ID_UP. The table shows
    // ID_HIDDEN as the stop after that group, so reaching 1 proves that a hidden item is passed
    // over.
    TestWindow deep("deep", up, {0, 0, 5, 5});
    WinShowWindow(WinWindowFromID(dialog, ID_HIDDEN), false);
    CHECK_EQUAL(WinEnumDlgItem(dialog, deep, DLGITEM_NEXTTAB), WinWindowFromID(dialog, 1));
    CHECK(WinDestroyWindow(dialog));
}

TEST("a dialog is used by the keyboard alone")
{
    const WindowHandle dialog = load(ID_FIND);
    WinShowWindow(dialog, true);
    WinSetFocus(WINDOW_DESKTOP, dialog);
    heard.clear();
    // Keeping WM_COMMAND from WinDefDlgProc prevents the dialog from being dismissed by the first
    // command, so that all the strokes go to the same dialog.
    handler = [](WindowHandle, uint32_t message, MessageWord, MessageWord) {
        return message == WM_COMMAND;
    };
    // The rows build on each other: every stroke starts from the focus that the row before left,
    // so they can't be reordered. Return shows it: with the focus on button 2 it gives command 2,
    // but from the field ID_NAME it gives command 1, that of the default button.
    const struct
    {
        const char* keys;
        int focus;
        const char* heard;
    } strokes[] = {
        {"Tab", ID_UP, ""},
        {"Right", ID_DOWN, ""},
        {"Down", ID_UP, ""},
        {"Tab", 1, ""},
        {"Left", 2, ""},
        {"Return", 2, "command 2 "},
        {"Tab", ID_NAME, ""},
        {"Return", ID_NAME, "command 1 "},
        {"Shift+Tab", 1, ""},
        {"Alt+n", ID_NAME, ""}, // the text's mnemonic
        {"Alt+d", ID_DOWN, "command 306 "},
        {"Escape", ID_DOWN, "command 2 "},
    };
    for (const auto& expected : strokes) {
        check::Case name(expected.keys);
        heard.clear();
        testStroke(expected.keys);
        // Clicks post their commands, so the queue has to be run before the focus and the text are
        // compared.
        CHECK(testRun());
        CHECK_EQUAL(focusId(), expected.focus);
        CHECK_EQUAL(heard, expected.heard);
    }
    handler = nullptr;
    CHECK(WinDestroyWindow(dialog));
}

// Does something while a modal loop runs.
static void later(std::function<void()> todo)
{
    // There is one slot, so a second call before the first has run would replace it. A nested call
    // from within the function is fine: the slot is emptied before the function is called, and the
    // function itself lives on as a temporary until it returns.
    static std::function<void()> waiting;
    // Made once and never shown. Since the work comes as a posted message to this window,
    // whichever loop is running at the time does it, also the loop of a modal dialog.
    static const WindowHandle helper = [] {
        WinRegisterClass(
            0, "Later",
            [](WindowHandle window, uint32_t message, MessageWord p1, MessageWord p2) {
                if (message == WM_CONTROL)
                    std::exchange(waiting, nullptr)();
                return WinDefWindowProc(window, message, p1, p2);
            },
            0, 0);
        return WinCreateWindow(WINDOW_OBJECT, "Later", "", 0, 0, 0, 0, 0, 0, WINDOW_TOP, 0, nullptr,
                               nullptr);
    }();
    waiting = std::move(todo);
    WinPostMsg(helper, WM_CONTROL, 0, 0);
}

TEST("modal dialogs nest: each keeps the user from its owner and gives the focus back")
{
    TestWindow owner("owner", WINDOW_DESKTOP, {200, 100, 300, 300});
    WinSetFocus(WINDOW_DESKTOP, owner);
    const WindowHandle outer = load(ID_FIND, owner), inner = load(ID_FIND, outer);
    uint32_t innerResult = 0;
    // The nesting follows the loops: this part runs in the loop of the outer dialog, the next in
    // that of the inner one, and the innermost after the input to the owner has been queued.
    later([&] {
        CHECK_EQUAL(WinQueryActiveWindow(WINDOW_DESKTOP), outer);
        later([&] {
            CHECK_EQUAL(WinQueryActiveWindow(WINDOW_DESKTOP), inner);
            // Empties the record, so that the check below sees nothing but what the click, the
            // focus and the close request brought the owner.
            Recorder::taken();
            // The owner reaches from 200, 100 to 500, 400, so this point is just inside its upper
            // right corner.
            testClick(490, 390, 1); // on the owner
            testHostFocus(owner);
            testCloseRequest(owner);
            later([&] {
                CHECK_EQUAL(Recorder::taken(), "");
                CHECK_EQUAL(WinQueryActiveWindow(WINDOW_DESKTOP), inner);
                testStroke("Return");
            });
        });
        innerResult = WinProcessDlg(inner);
        CHECK_EQUAL(WinQueryActiveWindow(WINDOW_DESKTOP), outer);
        // Escape ends the outer dialog with 2, as Return ended the inner one with 1 through its
        // default button.
        testStroke("Escape");
    });
    CHECK_EQUAL(WinProcessDlg(outer), 2);
    CHECK_EQUAL(innerResult, 1);
    CHECK_EQUAL(WinQueryFocus(WINDOW_DESKTOP), owner);
    CHECK(!WinIsWindowVisible(outer) && !WinIsWindowVisible(inner));

    // It stays dismissed until the flag is taken away.
    CHECK_EQUAL(WinProcessDlg(outer), 0);
    // Writing FF_DIALOGBOX alone removes the mark of the dismissal from the flags. Without this,
    // WinProcessDlg would return at once again.
    WinSetWindowUShort(outer, QWS_FLAGS, FF_DIALOGBOX);
    // Just the low 16 bits of the result survive: 0x12345 comes back as 0x2345.
    later([&] { CHECK(WinDismissDlg(outer, 0x12345)); });
    CHECK_EQUAL(WinProcessDlg(outer), 0x2345);
    CHECK(WinDestroyWindow(inner) && WinDestroyWindow(outer));
}

TEST("a dialog that the user can size comes up whole, too, with its buttons")
{
    // The right edge would be at 550 + 300 = 850, 50 beyond the screen, so x becomes 500. The
    // lower edge at -50 is raised to 0, and the size stays.
    TestFrame dialog({550, -50, 300, 200}); // on a screen of 800 by 600
    later([&] { WinDismissDlg(dialog, 1); });
    WinProcessDlg(dialog);
    CHECK(dialog.place() == (Place{500, 0, 300, 200}));
}

TEST("a thread that ends a dialog doesn't wait for who runs it, and may be about to wait for it")
{
    TestWindow owner("owner", WINDOW_DESKTOP, {200, 100, 300, 300});
    const WindowHandle dialog = load(ID_FIND, owner);
    std::atomic<bool> isDone = false;
    std::thread other;
    later([&] {
        other = std::thread([&] { isDone = WinDismissDlg(dialog, 5); });
        // This thread runs the dialog but handles no messages while it sleeps here. If
        // WinDismissDlg needed an answer from it, isDone would stay false. The limit of 1000
        // rounds of 5 ms, some 5 seconds, makes that a failed check instead of a hang.
        for (int i = 0; i < 1000 && !isDone; ++i)
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
        CHECK(isDone);
    });
    CHECK_EQUAL(WinProcessDlg(dialog), 5);
    // Needed before the variable goes out of scope, since destroying a std::thread that can still
    // be joined ends the program.
    other.join();
    CHECK(WinDestroyWindow(dialog));
}

TEST("a program that moves the focus behind an open dialog leaves it the keyboard until it ends")
{
    TestWindow owner("owner", WINDOW_DESKTOP, {200, 100, 300, 300});
    TestWindow first("first", owner, {0, 0, 50, 50}), second("second", owner, {50, 0, 50, 50});
    WinSetFocus(WINDOW_DESKTOP, first);
    const WindowHandle dialog = load(ID_FIND, owner);
    later([&] {
        // The call succeeds, but its effect is put off: the dialog stays active and keeps its own
        // focus. When it ends, the focus goes to second, and not to first, which had it when the
        // dialog opened.
        CHECK(WinSetFocus(WINDOW_DESKTOP, second));
        CHECK_EQUAL(WinQueryActiveWindow(WINDOW_DESKTOP), dialog);
        CHECK_EQUAL(focusId(), ID_NAME);
        WinDismissDlg(dialog, 2);
    });
    WinProcessDlg(dialog);
    CHECK_EQUAL(WinQueryFocus(WINDOW_DESKTOP), second);
    CHECK(WinDestroyWindow(dialog));
}

TEST("a field that complains when it is left doesn't begin anew with each message box")
{
    TestWindow owner("owner", WINDOW_DESKTOP, {200, 100, 300, 300});
    TestWindow field("field", owner, {0, 0, 50, 50});
    const auto tell = [&] { WinMessageBox(WINDOW_DESKTOP, owner, "Too late", "", 0, MB_OK); };
    // Posts the answer ahead of the box that it is for: the stroke is made once the loop of the
    // next message box runs.
    const auto answerNext = [] { later([] { testStroke("Return"); }); };
    WinSetFocus(WINDOW_DESKTOP, field);
    int complaints = 0;
    field.on([&](uint32_t message, MessageWord, MessageWord isGained) {
        // Counts losses of the focus, not gains. The limit of 5 ends the nesting should each box
        // cause another complaint, so a failure shows as a wrong count and not as endless boxes.
        if (message == WM_SETFOCUS && !isGained && ++complaints < 5) {
            answerNext();
            tell();
            WinSetFocus(WINDOW_DESKTOP, field);
            // The box inside has used up the first answer; this one is for the outer box, whose
            // opening caused the complaint.
            answerNext();
        }
        return false;
    });
    tell();
    CHECK_EQUAL(complaints, 1);
    CHECK_EQUAL(WinQueryFocus(WINDOW_DESKTOP), field);
}

TEST("a window that a complaint of its field brings back is told last that it is active")
{
    TestWindow owner("owner", WINDOW_DESKTOP, {200, 100, 300, 300});
    TestWindow other("other", WINDOW_DESKTOP, {500, 100, 600, 300});
    TestWindow field("field", owner, {0, 0, 50, 50});
    WinSetFocus(WINDOW_DESKTOP, field);
    // Holds what the owner was told last. Activation and deactivation may be nested here, and
    // their order is what the test is about.
    bool isActive = true;
    owner.on([&](uint32_t message, MessageWord isActivated, MessageWord) {
        if (message == WM_ACTIVATE)
            isActive = isActivated;
        return false;
    });
    field.on([&](uint32_t message, MessageWord, MessageWord isGained) {
        // Complains just when the focus is lost to the other window. Without that condition, the
        // message box would set off the complaint again by taking the focus itself.
        if (message == WM_SETFOCUS && !isGained && WinQueryActiveWindow(WINDOW_DESKTOP) == other) {
            later([] { testStroke("Return"); });
            WinMessageBox(WINDOW_DESKTOP, owner, "Too late", "", 0, MB_OK);
        }
        return false;
    });
    WinSetFocus(WINDOW_DESKTOP, other);
    CHECK_EQUAL(WinQueryActiveWindow(WINDOW_DESKTOP), owner);
    CHECK(isActive);
}

TEST("dialogs that one window owns give the keyboard back to the one before, and then to the owner")
{
    TestWindow owner("owner", WINDOW_DESKTOP, {200, 100, 300, 300});
    // Both belong to the owner, and neither to the other. So first becoming active again can't
    // come from ownership; it comes from having been active before.
    const WindowHandle first = load(ID_FIND, owner), second = load(ID_FIND, owner);
    later([&] {
        later([&] { WinDismissDlg(second, 2); });
        WinProcessDlg(second);
        CHECK_EQUAL(WinQueryActiveWindow(WINDOW_DESKTOP), first);
        WinDismissDlg(first, 2);
    });
    WinProcessDlg(first);
    CHECK_EQUAL(WinQueryFocus(WINDOW_DESKTOP), owner);
    CHECK(WinDestroyWindow(first) && WinDestroyWindow(second));
}

TEST("a dialog that is dismissed takes along those that it has opened, whose loops would never end")
{
    TestWindow owner("owner", WINDOW_DESKTOP, {200, 100, 300, 300});
    const WindowHandle outer = load(ID_FIND, owner), inner = load(ID_FIND, outer);
    // If the end of the outer dialog closes the inner one, this dismisses the outer again while it
    // is still being dismissed. The repetition must not lead to an endless round.
    handler = [=](WindowHandle dialog, uint32_t message, MessageWord, MessageWord) {
        if (message == WM_CLOSE && dialog == inner)
            WinDismissDlg(outer, 4);
        return false;
    };
    std::string ended;
    // Three loops are nested: outer dialog, inner dialog, message box. The innermost function
    // dismisses the outer one, and the loops end from the inside, so the box adds its 0 first and
    // the inner dialog its 2 after it.
    later([&] {
        later([&] {
            later([&] { WinDismissDlg(outer, 3); });
            // It has to be answered, so nothing but its end can cancel it.
            ended +=
                std::to_string(WinMessageBox(WINDOW_DESKTOP, inner, "Go on?", "", 0, MB_YESNO));
        });
        ended += " " + std::to_string(WinProcessDlg(inner));
    });
    WinProcessDlg(outer);
    CHECK_EQUAL(ended, "0 2");
    CHECK_EQUAL(WinQueryActiveWindow(WINDOW_DESKTOP), owner);
    handler = nullptr;
    CHECK(WinDestroyWindow(inner) && WinDestroyWindow(outer));
}

TEST("a button that goes out of sight with the focus no longer looks like the one that Enter "
     "presses")
{
    const WindowHandle dialog = load(ID_FIND);
    const WindowHandle ok = WinWindowFromID(dialog, 1), cancel = WinWindowFromID(dialog, 2);
    WinShowWindow(dialog, true);
    WinSetFocus(WINDOW_DESKTOP, cancel);
    // The item answers from ITEM_DEFAULT in its style, so these codes show where the emphasis is:
    // on cancel while it has the focus, and back on ok once cancel is hidden.
    CHECK_EQUAL(WinSendMsg(cancel, WM_QUERYDLGCODE, 0, 0), DLGC_DEFAULT);
    WinShowWindow(cancel, false);
    CHECK_EQUAL(WinSendMsg(cancel, WM_QUERYDLGCODE, 0, 0), DLGC_PUSHBUTTON);
    CHECK_EQUAL(WinSendMsg(ok, WM_QUERYDLGCODE, 0, 0), DLGC_DEFAULT);
    CHECK(WinDestroyWindow(dialog));
}

TEST("a dialog may be destroyed inside any of its messages")
{
    for (const uint32_t deadly :
         {WM_INITDLG, WM_SHOW, WM_SETFOCUS, WM_PAINT, WM_CHAR, WM_COMMAND}) {
        check::Case name(static_cast<long>(deadly));
        TestWindow owner("owner", WINDOW_DESKTOP, {200, 100, 300, 300});
        WinSetFocus(WINDOW_DESKTOP, owner);
        handler = [=](WindowHandle dialog, uint32_t message, MessageWord, MessageWord) {
            if (message == deadly) {
                // Cleared first, so that messages sent during the destruction don't destroy the
                // dialog again. The captured values can still be read below, because
                // dialogProcedure runs a copy.
                handler = nullptr;
                WinDestroyWindow(dialog);
            }
            // True keeps the message from WinDefDlgProc, which would otherwise get a window that
            // is gone.
            return message == deadly;
        };
        const WindowHandle dialog = load(ID_FIND, owner);
        // WM_INITDLG comes while WinLoadDlg is still at work, which then has no dialog to return.
        // The other messages come later, so for them there is a handle.
        CHECK_EQUAL(dialog == 0, deadly == WM_INITDLG);
        if (dialog) {
            // These two need a key to be pressed; showing and running the dialog brings the others
            // by itself.
            if (deadly == WM_CHAR || deadly == WM_COMMAND)
                later([] { testStroke("Return"); });
            WinProcessDlg(dialog);
        }
        CHECK(testRun());
        CHECK(!WinIsWindow(0, dialog));
        CHECK_EQUAL(WinQueryActiveWindow(WINDOW_DESKTOP), owner);
        handler = nullptr;
    }
}

TEST("the end of the program ends every modal loop")
{
    const WindowHandle dialog = load(ID_PLAIN);
    CHECK(WinIsWindowVisible(dialog));
    later([] { WinPostQueueMsg(QUEUE_CURRENT, WM_QUIT, 0, 0); });
    CHECK_EQUAL(WinProcessDlg(dialog), 0);
    // The modal loop must not swallow WM_QUIT: the loop outside has to find it too, or the program
    // would go on after its dialog.
    CHECK(!testRun());
    CHECK(WinDestroyWindow(dialog));
}
