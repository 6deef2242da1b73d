// The room for windows on a real X server.
#include "platform/window/dialogs.h"
#include "tests/platform/window/realserver.h"
#include "tests/platform/window/testframe.h"
#include "tests/platform/window/xpeer.h"
#include <atomic>

// Tests where windows go when the screen is more than one free rectangle: beside panels, with a
// work area that changes during startup, and on two monitors. Each test starts its own server and
// runs a child program on it, which arranges the screen before or while it makes its message
// queue, and reports by output or exit code. Window positions count y from the bottom of the 800
// by 600 screen, X from the top.
CHILD(maximizes)
{
    uint32_t left[4]; // by panels
    sscanf(getenv("LEFT"), "%u %u %u %u", &left[0], &left[1], &left[2], &left[3]);
    const XPeer manager;
    xcb_change_property(manager.connection, XCB_PROP_MODE_REPLACE, manager.root(),
                        manager.atom("_NET_WORKAREA"), XCB_ATOM_CARDINAL, 32, 4, left);
    // An atom needs an answer from the server, which handles the requests of one connection in
    // order. So the work area is in place before the program below looks at the screen.
    manager.atom("done");

    WinCreateMsgQueue(WinInitialize(0), 0);
    const WindowHandle frame =
        WinCreateWindow(WINDOW_DESKTOP, className(CLASS_FRAME), "", WS_VISIBLE, 100, 100, 300, 200,
                        0, WINDOW_TOP, 0, nullptr, nullptr);
    WindowPosition most{};
    WinGetMaxPosition(frame, &most);
    printf("%d %d %d %d", most.x, most.y, most.cx, most.cy);
    return 0;
}

TEST("a maximized window keeps clear of panels, as long as they leave any room on its monitor")
{
    const Server server;
    const struct
    {
        // LEFT counts from the top, the window's place from the bottom: 600 - 0 - 570 = 30 rows
        // stay free below. An empty area, or one that begins at 2000, beside the screen, leaves no
        // room and is ignored.
        const char *left, *place;
    } cases[] = {
        {"0 0 800 570", "0 30 800 570"},
        {"0 0 0 0", "0 0 800 600"},
        {"2000 0 800 600", "0 0 800 600"},
    };
    for (const auto& [left, place] : cases) {
        const std::string variable = std::string("LEFT=") + left;
        const char* variables[] = {server.display.c_str(), variable.c_str(), nullptr};
        CHECK_EQUAL(check::run(maximizes, "", variables).output, place);
    }
}

// A panel that starts at the same time tells again and again how much room it leaves.
CHILD(startsBesidePanel)
{
    alarm(20); // else it might wait for ever
    const XPeer panel;
    const xcb_atom_t name = panel.atom("_NET_WORKAREA");
    std::atomic<bool> isStarted = false;
    // The height alternates between 500 and 501. The thread is joined when it goes out of scope,
    // so isStarted has to be set by then, or the join would last until the alarm.
    const std::jthread beside([&] {
        for (uint32_t height = 500; !isStarted; height ^= 1) {
            const uint32_t left[] = {0, 0, 800, height};
            xcb_change_property(panel.connection, XCB_PROP_MODE_REPLACE, panel.root(), name,
                                XCB_ATOM_CARDINAL, 32, 4, left);
            xcb_flush(panel.connection);
            usleep(100);
        }
    });
    WinCreateMsgQueue(WinInitialize(0), 0);
    isStarted = true;
    return 0;
}

TEST("a program starts while panels and the like change the screen")
{
    const Server server;
    const char* variables[] = {server.display.c_str(), nullptr};
    for (int start = 0; start < 10; ++start)
        CHECK_EQUAL(check::run(startsBesidePanel, "", variables).exitCode, 0);
}

static WindowPosition positionOf(WindowHandle window)
{
    WindowPosition now{};
    WinQueryWindowPos(window, &now);
    return now;
}

CHILD(usesTwoMonitors)
{
    // The left monitor is only 400 rows high and starts at the top, so counted from the bottom it
    // reaches from y = 200 to 600.
    CHECK(!system("xrandr --setmonitor left 400/100x400/100+0+0 screen "
                  "--setmonitor right 400/100x600/150+400+0 none > /dev/null 2>&1"));
    WinCreateMsgQueue(WinInitialize(0), 0);
    WindowPosition usual{};
    WinQueryTaskSizePos(0, 0, &usual);
    CHECK_EQUAL(usual.cx, 400 * 2 / 3);

    const auto makeFrame = [](int32_t x, int32_t cx) {
        return WinCreateWindow(WINDOW_DESKTOP, className(CLASS_FRAME), "", WS_VISIBLE, x, 100, cx,
                               200, 0, WINDOW_TOP, 0, nullptr, nullptr);
    };
    const WindowHandle onRight = makeFrame(420, 300), across = makeFrame(350, 400);
    static int32_t left = 0;
    // Being posted, the message waits until the box is active and handles messages. The procedure
    // then notes the box's place and dismisses it, without which WinMessageBox would not return. A
    // plain function can't capture, hence the static variable.
    WinSubclassWindow(
        onRight,
        [](WindowHandle window, uint32_t message, MessageWord p1, MessageWord p2) -> MessageWord {
            if (message != WM_TIMER)
                return WinDefDlgProc(window, message, p1, p2);
            const WindowHandle box = WinQueryActiveWindow(WINDOW_DESKTOP);
            left = positionOf(box).x;
            return WinDismissDlg(box, DIALOG_CANCEL);
        });
    WinPostMsg(onRight, WM_TIMER, 1, 0);
    WinMessageBox(WINDOW_DESKTOP, onRight, "Save it?", "", 0, MB_OKCANCEL);
    CHECK(left >= 400);

    // The frame's middle is on the other one.
    const WindowHandle menu = WinCreateWindow(WINDOW_OBJECT, className(CLASS_MENU), "", 0, 0, 0, 0,
                                              0, across, WINDOW_TOP, 0, nullptr, nullptr);
    const MenuItem item{.position = -1, .style = MIS_TEXT, .id = 1};
    for (int i = 0; i < 20; ++i) // too many for one column there
        WinSendMsg(menu, MM_INSERTITEM, reinterpret_cast<MessageWord>(&item),
                   reinterpret_cast<MessageWord>("Open"));
    // The point is relative to the frame: 350 + 10 = 360 and 100 + 100 = 200, in the lowest row of
    // the left monitor, while the frame's middle, 350 + 200 = 550, is on the right one.
    CHECK(WinPopupMenu(across, across, menu, 10, 100, 0, POPUP_ON_SCREEN_X | POPUP_ON_SCREEN_Y));
    const WindowPosition place = positionOf(menu);
    CHECK(place.x < 400 && place.x + place.cx <= 400);
    CHECK(place.y >= 200 && place.y + place.cy <= 600);

    // One that goes on on the next monitor stays where it is.
    for (int i = 0; i < 140; ++i)
        WinSendMsg(menu, MM_INSERTITEM, reinterpret_cast<MessageWord>(&item),
                   reinterpret_cast<MessageWord>("Open"));
    // With 160 items the columns take more than the 800 pels of both monitors together, and
    // selecting one by key must not shift them.
    WinSendMsg(menu, WM_CHAR, KEY_VIRTUAL, halves(0, VK_DOWN));
    CHECK(positionOf(menu).cx > 800 && positionOf(menu).x == 0);
    return 0;
}

TEST("on two monitors, dialogs open on that of their owner, and menus where the pointer is")
{
    const Server server;
    const char* variables[] = {server.display.c_str(), nullptr};
    const check::Ending ending = check::run(usesTwoMonitors, "", variables);
    CHECK_EQUAL(ending.exitCode, 0);
    CHECK_EQUAL(ending.errors, "");
}
