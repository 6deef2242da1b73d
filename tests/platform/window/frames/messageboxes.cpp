/*
 * Opens real message boxes and answers them with simulated keys, then checks the answer, the focus
 * and what the owner noticed. WinMessageBox returns only when the box is answered, so the tests
 * hand show a function that runs inside the box's own message loop. That function has to close the
 * box in the end, usually with a key, or the test would never go on.
 */
#include "platform/window/dialogs.h"
#include "tests/platform/window/keyforcommand.h"
#include "tests/platform/window/recorder.h"
#include <stdexcept>

// Runs a message box while something else happens in its loop.
static uint32_t show(uint32_t flags, WindowHandle owner, std::function<void(WindowHandle box)> use)
{
    // Static, so that the handler below can use it without capturing anything. It holds one
    // function at a time, and a second call of show replaces it.
    static std::function<void(WindowHandle)> todo;
    openTestScreen();
    todo = std::move(use);
    TestWindow user("user", WINDOW_OBJECT, {0, 0, 0, 0});
    user.on([](uint32_t message, MessageWord, MessageWord) {
        if (message == WM_CONTROL)
            todo(WinQueryActiveWindow(WINDOW_DESKTOP));
        return message == WM_CONTROL;
    });
    // Posted before the box exists and handled by the box's loop, when the box is already the
    // active window. That is how the handler finds it.
    WinPostMsg(user, WM_CONTROL, 0, 0);
    // The 77 becomes the id of the box, and the tests below look for it there and as the help
    // topic.
    return WinMessageBox(WINDOW_DESKTOP, owner, "Text", "Caption", 77, flags);
}

TEST("each kind of box has its buttons, a default one, and an answer for Escape")
{
    // The keys reach the answer in different ways: Return takes the default button, a letter the
    // one it stands for, with or without Alt. Escape means Cancel where there is such a button,
    // and OK where that is the only one.
    const struct
    {
        uint32_t flags;
        const char* keys;
        uint32_t answer;
    } cases[] = {
        {MB_OK, "Return", DIALOG_OK},
        {MB_OK | MB_INFORMATION, "Escape", DIALOG_OK},
        {MB_OKCANCEL | MB_DEFBUTTON2, "Return", DIALOG_CANCEL},
        {MB_RETRYCANCEL | MB_WARNING, "Alt+r", DIALOG_RETRY},
        {MB_ABORTRETRYIGNORE | MB_DEFBUTTON3, "Return", DIALOG_IGNORE},
        {MB_ABORTRETRYIGNORE, "a", DIALOG_ABORT},
        {MB_YESNO | MB_QUERY, "n", DIALOG_NO},
        {MB_YESNOCANCEL, "y", DIALOG_YES},
        {MB_YESNOCANCEL, "Escape", DIALOG_CANCEL},
        {MB_CANCEL | MB_ERROR, "space", DIALOG_CANCEL},
        {MB_ENTER | MB_SYSTEMMODAL, "Return", DIALOG_ENTER},
        {MB_ENTERCANCEL | MB_DEFBUTTON3, "Return", DIALOG_CANCEL}, // there is no third one
    };
    for (const auto& expected : cases) {
        check::Case name(static_cast<long>(expected.flags));
        CHECK_EQUAL(show(expected.flags, 0, [&](WindowHandle) { testStroke(expected.keys); }),
                    expected.answer);
    }
}

TEST("buttons speak the user's language")
{
    // Must be set before the box is made. In German Yes is "Ja", so j chooses it, and with No as
    // the default button the answer can't come from there.
    setenv("LC_ALL", "de_AT.UTF-8", true);
    CHECK_EQUAL(show(MB_YESNO | MB_DEFBUTTON2, 0, [](WindowHandle) { testStroke("j"); }),
                DIALOG_YES);
    unsetenv("LC_ALL");
}

TEST("a box has the system's colours, whatever its owner has")
{
    openTestScreen();
    TestWindow owner("owner", WINDOW_DESKTOP, {10, 10, 100, 100});
    const int32_t color = 0x010203;
    WinSetPresParam(owner, PP_BACKGROUND, sizeof color, &color);
    show(MB_OK, owner, [=](WindowHandle box) {
        int32_t itsColor;
        // The query finds nothing, so the box hasn't taken over the colour set for its owner.
        CHECK(!WinQueryPresParam(box, PP_BACKGROUND, 0, nullptr, sizeof color, &itsColor, 0));
        testStroke("Return");
    });
}

TEST("without a Cancel button the user has to choose")
{
    const uint32_t answer = show(MB_YESNO, 0, [](WindowHandle box) {
        // Neither Escape nor Alt+F4 may close a box without Cancel. testRun handles each before
        // the next, and the box must still be visible. Right then goes from Yes to No, and Return
        // takes it.
        testStroke("Escape");
        CHECK(testRun());
        testStroke("Alt+F4");
        CHECK(testRun());
        CHECK(WinIsWindowVisible(box));
        testStroke("Right");
        testStroke("Return");
    });
    CHECK_EQUAL(answer, DIALOG_NO);
}

TEST("a box is a real frame that keeps the user from its owner")
{
    TestWindow owner("owner", WINDOW_DESKTOP, {10, 10, 700, 500});
    // Covers the whole owner and is what the box is given as its owner. The box has to take the
    // top window around it instead.
    TestWindow control("control", owner, {0, 0, 700, 500});
    WinSetFocus(WINDOW_DESKTOP, control);
    show(MB_OK, control, [&](WindowHandle box) {
        char name[10];
        WinQueryClassName(box, sizeof name, name);
        CHECK_EQUAL(name, "#1");
        CHECK_EQUAL(WinQueryWindowUShort(box, QWS_ID), 77);
        CHECK_EQUAL(WinQueryWindow(box, QW_OWNER), owner);
        CHECK_EQUAL(WinQueryWindow(box, QW_PARENT), WINDOW_DESKTOP);
        // Empties the record, so that what is searched below comes from the click alone.
        Recorder::taken();
        // Falls on the control, which begins at 10,10. The press must not reach it, and the box
        // stays active.
        testClick(15, 15, 1);
        CHECK(testRun());
        CHECK_EQUAL(Recorder::taken().find("control:down"), std::string::npos);
        CHECK_EQUAL(WinQueryActiveWindow(WINDOW_DESKTOP), box);
        testStroke("Return");
    });
    CHECK_EQUAL(WinQueryFocus(WINDOW_DESKTOP), control);
}

TEST("a command of the thread's keys leaves the box open and reaches its owner, also with the "
     "number "
     "of a button")
{
    TestWindow owner("owner", WINDOW_DESKTOP, {10, 10, 700, 500});
    MessageWord heard = 0;
    owner.on([&](uint32_t message, MessageWord p1, MessageWord) {
        // The comma makes the handler answer true for any WM_COMMAND, whatever its number.
        return message == WM_COMMAND && (heard = p1, true);
    });
    // F9 gives a command with the number of the No button. It has to reach the owner without being
    // taken for that button, so the box waits on for y.
    const KeyForCommand key(DIALOG_NO);
    const uint32_t answer = show(MB_YESNOCANCEL, owner, [&](WindowHandle box) {
        testStroke("F9");
        CHECK(testRun());
        CHECK(WinIsWindowVisible(box) && heard == DIALOG_NO);
        testStroke("y");
    });
    CHECK_EQUAL(answer, DIALOG_YES);
}

static int helpCount;
static bool countHelp(int32_t mode, uint32_t topic, uint32_t, const PelRect*)
{
    // Counts only requests for the frame's help with the id of the box. Returning true tells that
    // the hook has dealt with it.
    helpCount += mode == HELP_FRAME && topic == 77;
    return true;
}

TEST("help is asked of the thread's hooks while the box stays open")
{
    openTestScreen();
    CHECK(WinSetHook(0, QUEUE_CURRENT, HK_HELP, countHelp, 0));
    const uint32_t answer = show(MB_OKCANCEL | MB_HELP, 0, [](WindowHandle) {
        testStroke("F1");
        testStroke("h");
        CHECK(testRun());
        // F1 and the Help button's letter ask once each, and neither closes the box. Escape does
        // that.
        CHECK_EQUAL(helpCount, 2);
        testStroke("Escape");
    });
    CHECK_EQUAL(answer, DIALOG_CANCEL);
    CHECK(WinReleaseHook(0, QUEUE_CURRENT, HK_HELP, countHelp, 0));
}

TEST("what the owner throws when the program ends under a box reaches who showed it")
{
    TestWindow owner("owner", WINDOW_DESKTOP, {10, 10, 700, 500});
    WinSetFocus(WINDOW_DESKTOP, owner);
    CHECK_THROWS(std::runtime_error, show(MB_OK, owner, [&](WindowHandle) {
                     owner.on([](uint32_t message, MessageWord, MessageWord p2) {
                         // A low half other than zero means that the window gets the focus, so it
                         // throws when the closing box gives the keyboard back.
                         if (message == WM_SETFOCUS && lowHalf(p2))
                             throw std::runtime_error("no focus wanted");
                         return false;
                     });
                     // Ends the box's loop without an answer. The exception then has to come out
                     // through WinMessageBox to the caller of show.
                     WinPostQueueMsg(QUEUE_CURRENT, WM_QUIT, 0, 0);
                 }));
    // The box's loop has met WM_QUIT but must leave it for the program's own loop, which ends by
    // it.
    CHECK(!testRun()); // the program sees that it ends
}

TEST("a minimized owner doesn't get the keyboard when the user has answered")
{
    openTestScreen();
    const WindowHandle owner =
        WinCreateWindow(WINDOW_DESKTOP, className(CLASS_FRAME), "Owner", 0, 10, 10, 200, 100, 0,
                        WINDOW_TOP, 0, nullptr, nullptr);
    WinShowWindow(owner, true);
    WinSendMsg(owner, WM_SYSCOMMAND, SC_MINIMIZE, 0);
    show(MB_OK, owner, [](WindowHandle) { testStroke("Return"); });
    // Giving the keyboard back would make the minimized owner active, so the box must not do it
    // here.
    CHECK(WinQueryActiveWindow(WINDOW_DESKTOP) != owner);
    WinDestroyWindow(owner);
}
