// A frame on a real X server, used by the mouse alone.
#include "platform/controls/combobox.h"
#include "platform/window/dialogs.h"
#include "platform/window/windowclass.h"
#include "tests/platform/window/comestrue.h"
#include "tests/platform/window/realserver.h"
#include "tests/platform/window/testframe.h"
#include "tests/platform/window/xpeer.h"
#include <algorithm>
#include <chrono>
#include <string.h>
#include <thread>

static std::string at(PelPoint p)
{
    const int32_t height = WinQuerySysValue(WINDOW_DESKTOP, SV_CYSCREEN);
    return "mousemove " + std::to_string(p.x) + ' ' + std::to_string(height - 1 - p.y) + ' ';
}

// Slowly enough for the frame to be under way when the pointer leaves it.
static void userDrags(PelPoint from, PelPoint over, PelPoint to)
{
    userDoes(at(from) + "mousedown 1 " + at(over) + "sleep 0.3 " + at(to) +
             "sleep 0.1 mouseup 1 &");
}

// The server, and a manager, have the frame where the program has it.
static bool hasArrived(WindowHandle frame)
{
    FILE* answer = popen("xdotool search --onlyvisible --name '^Frame$' getwindowgeometry --shell"
                         " 2> /dev/null",
                         "r");
    int32_t window = 0, x = 0, y = 0, cx = 0, cy = 0;
    const int read =
        fscanf(answer, "WINDOW=%d X=%d Y=%d WIDTH=%d HEIGHT=%d", &window, &x, &y, &cx, &cy);
    pclose(answer);
    WindowPosition now{};
    WinQueryWindowPos(frame, &now);
    const int32_t height = WinQuerySysValue(WINDOW_DESKTOP, SV_CYSCREEN);
    return read == 5 && x == now.x && height - y - cy == now.y && cx == now.cx && cy == now.cy;
}

static PelPoint cornerOf(WindowHandle frame)
{
    WindowPosition now{};
    WinQueryWindowPos(frame, &now);
    return {now.x + now.cx - 2, now.y + 1};
}

static void clickButton(WindowHandle frame, int32_t fromRight)
{
    CHECK(comesTrue([=] { return hasArrived(frame); }));
    const WindowHandle buttons = WinWindowFromID(frame, FID_MINMAX);
    PelRect button;
    WinQueryWindowRect(buttons, &button);
    const int32_t width = button.right / 3;
    button.left = button.right - (fromRight + 1) * width;
    button.right = button.left + width;
    userDoes(at(middleOf(buttons, &button)) + "click 1");
}

static WindowHandle addMenu(WindowHandle menu, uint16_t id, const char* text, bool opens)
{
    const WindowHandle submenu =
        opens ? WinCreateWindow(WINDOW_OBJECT, className(CLASS_MENU), "", 0, 0, 0, 0, 0, menu,
                                WINDOW_TOP, id, nullptr, nullptr)
              : 0;
    const MenuItem item{.position = -1, .style = MIS_TEXT, .id = id, .submenu = submenu};
    WinSendMsg(menu, MM_INSERTITEM, reinterpret_cast<MessageWord>(&item),
               reinterpret_cast<MessageWord>(text));
    return submenu;
}

CHILD(usesFrame)
{
    WinCreateMsgQueue(WinInitialize(0), 0);
    const FrameCreation parts{.flags = USUAL_PARTS};
    const WindowHandle frame = WinCreateWindow(WINDOW_DESKTOP, className(CLASS_FRAME), "Frame",
                                               FS_SIZEBORDER | FS_TASKLIST, 100, 100, 400, 300, 0,
                                               WINDOW_TOP, 0, &parts, nullptr);
    const WindowHandle bar =
        WinCreateWindow(frame, className(CLASS_MENU), "", WS_VISIBLE | MS_ACTIONBAR, 0, 0, 0, 0,
                        frame, WINDOW_TOP, FID_MENU, nullptr, nullptr);
    const WindowHandle file = addMenu(bar, 1, "File", true);
    addMenu(file, 2, "New", false);
    static uint16_t command;
    static WindowProcedure before;
    before = WinSubclassWindow(
        frame,
        [](WindowHandle window, uint32_t message, MessageWord p1, MessageWord p2) -> MessageWord {
            if (message == WM_COMMAND)
                command = lowHalf(p1);
            return before(window, message, p1, p2);
        });
    WinSendMsg(frame, WM_UPDATEFRAME, ~uint32_t{0}, 0);
    WinShowWindow(frame, true);
    CHECK(comesTrue([&] { return WinQueryActiveWindow(WINDOW_DESKTOP) == frame; }));

    PelRect item{};
    CHECK(comesTrue([&] { return hasArrived(frame); }));
    WinSendMsg(bar, MM_QUERYITEMRECT, 1, reinterpret_cast<MessageWord>(&item));
    userDoes(at(middleOf(bar, &item)) + "click 1");
    CHECK(comesTrue([&] { return WinIsWindowShowing(file); }));
    userDoes(at(middleOf(file)) + "click 1");
    CHECK(comesTrue([&] { return command == 2; }));

    WindowPosition now{};
    const auto lies = [&](int32_t x, int32_t y, int32_t cx, int32_t cy) {
        return comesTrue([&] {
            WinQueryWindowPos(frame, &now);
            return now.x == x && now.y == y && now.cx == cx && now.cy == cy;
        });
    };
    const PelPoint title = middleOf(WinWindowFromID(frame, FID_TITLEBAR));
    userDrags(title, {title.x + 20, title.y}, {title.x + 60, title.y + 30});
    CHECK(lies(160, 130, 400, 300));
    CHECK(comesTrue([&] { return hasArrived(frame); }));
    const PelPoint corner = cornerOf(frame);
    userDrags(corner, {corner.x + 20, corner.y}, {corner.x + 50, corner.y - 20});
    CHECK(lies(160, 110, 450, 320));

    const auto has = [&](uint32_t bits) {
        return (WinQueryWindowULong(frame, QWL_STYLE) & (WS_MINIMIZED | WS_MAXIMIZED)) == bits;
    };
    clickButton(frame, 1);
    CHECK(comesTrue([&] { return has(WS_MAXIMIZED); }));
    clickButton(frame, 1);
    CHECK(comesTrue([&] { return has(0); }));
    clickButton(frame, 2);
    CHECK(comesTrue([&] { return has(WS_MINIMIZED); }));
    if (getenv("MANAGED")) // the frame went off the screen
        userDoes("search --name '^Frame$' windowactivate");
    else
        clickButton(frame, 1);
    CHECK(comesTrue([&] { return has(0); }));
    WinQueryWindowPos(frame, &now);
    CHECK_EQUAL(now.cx, 450);
    for (int time = 0; time < 3 && getenv("MANAGED"); ++time) { // what the user hides he gets back
        WinSendMsg(frame, WM_SYSCOMMAND, SC_HIDE, 0);
        CHECK(!WinIsWindowVisible(frame) && has(0));
        CHECK(comesTrue([] { return !isOnScreen("^Frame$"); }));
        userDoes("search --name '^Frame$' windowactivate");
        CHECK(comesTrue([&] { return WinQueryActiveWindow(WINDOW_DESKTOP) == frame; }));
        CHECK(comesTrue([&] { return WinIsWindowVisible(frame); }));
    }

    CHECK(comesTrue([&] { return hasArrived(frame); }));
    userDoes(at(middleOf(bar, &item)) + "click 1");
    CHECK(comesTrue([&] { return WinIsWindowShowing(file); }));
    const auto goesAlong = [&](WindowHandle onDesktop, const char* to) {
        const auto isAt = [&] {
            WinQueryWindowPos(frame, &now);
            const PelPoint middle = middleOf(onDesktop);
            return PelPoint{middle.x - now.x, middle.y - now.y};
        };
        const PelPoint place = isAt(), start{now.x, now.y};
        userDoes("search --name '^Frame$' windowmove " + std::string(to));
        return comesTrue([&] { return isAt() == place && PelPoint{now.x, now.y} != start; });
    };
    CHECK(goesAlong(file, "10 10")); // as when a manager finds a place for a new window
    command = 0;
    userDoes(at(middleOf(file)) + "click 1");
    CHECK(comesTrue([&] { return command == 2; }));

    const WindowHandle box =
        WinCreateWindow(frame, className(CLASS_COMBOBOX), "", WS_VISIBLE | CBS_DROPDOWN, 20, 20,
                        200, 150, frame, WINDOW_TOP, 9, nullptr, nullptr);
    WinSendMsg(box, CBM_SHOWLIST, true, 0);
    CHECK(goesAlong(WinQueryCapture(WINDOW_DESKTOP), "60 40"));
    CHECK(WinSendMsg(box, CBM_ISLISTSHOWING, 0, 0));
    WinDestroyWindow(box);
    CHECK(comesTrue([&] { return hasArrived(frame); }));
    clickButton(frame, 0);
    CHECK(comesTrue([&] { return !WinIsWindow(0, frame); }));
    return 0;
}

CHILD(opensTwoInOnePlace)
{
    WinCreateMsgQueue(WinInitialize(0), 0);
    WindowPosition place{};
    WinQueryTaskSizePos(0, 0, &place);
    const auto makeFrame = [](WindowPosition at, uint32_t style, WindowHandle owner) {
        return WinCreateWindow(WINDOW_DESKTOP, className(CLASS_FRAME), "Frame", style, at.x, at.y,
                               200, 100, owner, WINDOW_TOP, 0, nullptr, nullptr);
    };
    const WindowHandle first = makeFrame(place, WS_VISIBLE, 0), second = makeFrame(place, 0, 0);
    WindowPosition inside = place;
    inside.x += 10;
    const WindowHandle palette = makeFrame(inside, WS_VISIBLE | FS_NOMOVEWITHOWNER, second);
    const WindowHandle inCorner = makeFrame({}, 0, second);
    WinShowWindow(second, true);
    CHECK(comesTrue([&] {
        WindowPosition one{}, other{}, its{};
        WinQueryWindowPos(first, &one);
        WinQueryWindowPos(second, &other);
        WinQueryWindowPos(palette, &its);
        const bool areApart = one.x != other.x || one.y != other.y;
        const bool isMoved = other.x != place.x || other.y != place.y;
        return areApart && isMoved && its.x == other.x + 10 && its.y == other.y;
    }));
    WindowPosition corner{};
    WinQueryWindowPos(inCorner, &corner);
    CHECK(corner.x >= 0 && corner.y >= 0);
    return 0;
}

CHILD(comesBackWhereTheUserPutIt)
{
    WinCreateMsgQueue(WinInitialize(0), 0);
    WindowPosition place{};
    WinQueryTaskSizePos(0, 0, &place);
    const WindowHandle frame =
        WinCreateWindow(WINDOW_DESKTOP, className(CLASS_FRAME), "Frame", WS_VISIBLE, place.x,
                        place.y, 200, 100, 0, WINDOW_TOP, 0, nullptr, nullptr);
    const auto isThere = [&] {
        WinQueryWindowPos(frame, &place);
        return place.x == 310 && hasArrived(frame);
    };
    CHECK(comesTrue([] { return isOnScreen("Frame"); }));
    userDoes("search --name '^Frame$' windowmove 310 250");
    CHECK(comesTrue(isThere));
    WinShowWindow(frame, false);
    CHECK(comesTrue([] { return !isOnScreen("Frame"); }));
    WinShowWindow(frame, true);
    CHECK(comesTrue([&] { return hasArrived(frame); }));
    CHECK(isThere());
    return 0;
}

static xcb_window_t xWindowOf(const char* title)
{
    FILE* answer = popen(("xdotool search --name '^" + std::string(title) + "$'").c_str(), "r");
    xcb_window_t window = 0;
    CHECK_EQUAL(fscanf(answer, "%u", &window), 1);
    pclose(answer);
    return window;
}

static void restoreBegunMaximized(PelSize size, const PelRect& restored)
{
    const WindowHandle frame = WinCreateWindow(
        WINDOW_DESKTOP, className(CLASS_FRAME), "Frame", FS_SIZEBORDER | FS_TASKLIST | WS_MAXIMIZED,
        100, 150, size.cx, size.cy, 0, WINDOW_TOP, 0, nullptr, nullptr);
    const auto lies = [=](const PelRect& place, uint32_t style) {
        return comesTrue([=] {
            WindowPosition now{};
            WinQueryWindowPos(frame, &now);
            return PelRect{now.x, now.y, now.x + now.cx, now.y + now.cy} == place &&
                   (WinQueryWindowULong(frame, QWL_STYLE) & WS_MAXIMIZED) == style &&
                   hasArrived(frame);
        });
    };
    WinShowWindow(frame, true);
    CHECK(lies({0, 0, 800, 600}, WS_MAXIMIZED));
    const XPeer user;
    user.tellManager(xWindowOf("Frame"), "_NET_WM_STATE",
                     {0, user.atom("_NET_WM_STATE_MAXIMIZED_HORZ"),
                      user.atom("_NET_WM_STATE_MAXIMIZED_VERT"), 2});
    CHECK(lies(restored, 0));
    WinDestroyWindow(frame);
}

CHILD(beginsMaximized)
{
    WinCreateMsgQueue(WinInitialize(0), 0);
    restoreBegunMaximized({400, 300}, {100, 150, 500, 450});
    restoreBegunMaximized({1200, 900}, {0, 0, 800, 600}); // as on the larger screen of last time
    return 0;
}

// The manager knows nothing of it, as tiling ones.
CHILD(maximizesItself)
{
    const XPeer manager;
    const auto tell = [&](const char* name, xcb_atom_t type, uint32_t value) {
        xcb_change_property(manager.connection, XCB_PROP_MODE_REPLACE, manager.root(),
                            manager.atom(name), type, 32, 1, &value);
    };
    tell("_NET_SUPPORTING_WM_CHECK", XCB_ATOM_WINDOW, manager.root());
    tell("_NET_SUPPORTED", XCB_ATOM_ATOM, manager.atom("_NET_ACTIVE_WINDOW"));
    WinCreateMsgQueue(WinInitialize(0), 0);
    const WindowHandle frame =
        WinCreateWindow(WINDOW_DESKTOP, className(CLASS_FRAME), "Frame", WS_VISIBLE | FS_TASKLIST,
                        100, 100, 300, 200, 0, WINDOW_TOP, 0, nullptr, nullptr);
    for (const SystemCommand command : {SC_MAXIMIZE, SC_RESTORE}) {
        WinSendMsg(frame, WM_SYSCOMMAND, command, 0);
        WindowPosition now{};
        WinQueryWindowPos(frame, &now);
        CHECK_EQUAL(now.cx, command == SC_MAXIMIZE ? 800 : 300);
        CHECK(comesTrue([=] { return hasArrived(frame); }));
    }
    return 0;
}

CHILD(fillsMonitor)
{
    WinCreateMsgQueue(WinInitialize(0), 0);
    const XPeer panel;
    const auto liesInFrontOf = [&](xcb_window_t window) {
        xcb_get_property_reply_t* state = xcb_get_property_reply(
            panel.connection,
            xcb_get_property(panel.connection, 0, window, panel.atom("_NET_WM_STATE"),
                             XCB_ATOM_ATOM, 0, 100),
            nullptr);
        const auto* atoms = static_cast<const xcb_atom_t*>(xcb_get_property_value(state));
        const auto* end = atoms + state->value_len;
        const bool isFull = std::find(atoms, end, panel.atom("_NET_WM_STATE_FULLSCREEN")) != end;
        free(state);
        return isFull;
    };
    for (const uint32_t parts : {0u, uint32_t{USUAL_PARTS}}) {
        const FrameCreation creation{.flags = parts};
        const WindowHandle frame =
            WinCreateWindow(WINDOW_DESKTOP, className(CLASS_FRAME), "Frame", FS_TASKLIST, 0, 0, 800,
                            600, 0, WINDOW_TOP, 0, &creation, nullptr);
        WinShowWindow(frame, true);
        CHECK(comesTrue([=] { return hasArrived(frame); }));
        const xcb_window_t window = xWindowOf("Frame");
        CHECK(comesTrue([&] { return liesInFrontOf(window) == !parts; }));
        WinSetWindowPos(frame, 0, 100, 100, 300, 200, POS_MOVE | POS_SIZE);
        CHECK(comesTrue([&] { return !liesInFrontOf(window) && hasArrived(frame); }));
        WinDestroyWindow(frame);
    }
    return 0;
}

static WindowHandle pointed;

static WindowHandle makeFrame(int32_t x, uint16_t flags, WindowHandle owner = 0)
{
    const WindowHandle frame =
        WinCreateWindow(WINDOW_DESKTOP, className(CLASS_FRAME), "", 0, x, 100, 200, 100, owner,
                        WINDOW_TOP, 0, nullptr, nullptr);
    WinSetWindowUShort(frame, QWS_FLAGS, flags);
    WinSubclassWindow(
        frame,
        [](WindowHandle window, uint32_t message, MessageWord p1, MessageWord p2) -> MessageWord {
            if (message == WM_MOUSEMOVE)
                pointed = window;
            return WinDefDlgProc(window, message, p1, p2);
        });
    return frame;
}

// Where the frames overlap, unless another place is named. A click would bring forward what it
// meets.
static bool isInFront(WindowHandle frame, PelPoint place = {200, 150})
{
    pointed = 0;
    const std::string nearby = at({place.x + 5, place.y});
    return comesTrue(
        [=] { return pointed == frame || !userDoes(nearby + at(place) + "sleep 0.1"); });
}

static void clickOn(WindowHandle frame, PelPoint place)
{
    CHECK(isInFront(frame, place));
    userDoes(at(place) + "click 1");
}

// And stays so: managers take their time to decide.
static bool isActive(WindowHandle frame)
{
    const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(200);
    return comesTrue([=] {
        return std::chrono::steady_clock::now() > end &&
               WinQueryActiveWindow(WINDOW_DESKTOP) == frame;
    });
}

CHILD(goesBehind)
{
    WinCreateMsgQueue(WinInitialize(0), 0);
    const WindowHandle first = makeFrame(100, FF_DIALOGBOX), second = makeFrame(150, 0);
    WinShowWindow(first, true);
    WinShowWindow(second, true);
    WinSetWindowPos(second, WINDOW_BOTTOM, 0, 0, 0, 0, POS_ORDER);
    CHECK(isInFront(first));
    WinSetWindowPos(first, second, 0, 0, 0, 0, POS_ORDER);
    CHECK(isInFront(second));
    return 0;
}

// As where the keyboard follows the pointer.
CHILD(getsKeyboardBehindOthers)
{
    WinCreateMsgQueue(WinInitialize(0), 0);
    const WindowHandle first = makeFrame(100, 0), second = makeFrame(150, 0);
    WinSetWindowText(first, "Behind");
    WinShowWindow(first, true);
    WinShowWindow(second, true);
    CHECK(isActive(second));
    userDoes("search --name Behind windowfocus");
    CHECK(isActive(first) && isInFront(second));
    return 0;
}

CHILD(ownsFrameThatWasThereFirst)
{
    WinCreateMsgQueue(WinInitialize(0), 0);
    const WindowHandle owner = makeFrame(100, 0), palette = makeFrame(150, 0, owner);
    WinSetFocus(WINDOW_DESKTOP, owner);
    setHostMinimized(palette, true); // it waits for its owner, as a floating tool bar does
    WinShowWindow(palette, true);
    for (int time = 0; time < 2; ++time) {
        WinShowWindow(owner, true);
        // A busy manager may give the keyboard to nobody when a frame comes back at once.
        CHECK(isActive(owner) || !WinQueryActiveWindow(WINDOW_DESKTOP));
        CHECK(isInFront(palette));
        clickOn(owner, {120, 150});
        CHECK(isInFront(palette));
        WinShowWindow(owner, false);
    }
    return 0;
}

CHILD(changesOwner)
{
    WinCreateMsgQueue(WinInitialize(0), 0);
    const WindowHandle desk = makeFrame(100, 0), letter = makeFrame(150, 0);
    for (const WindowHandle frame : {desk, letter}) {
        WinShowWindow(frame, true);
        CHECK(isActive(frame));
    }
    for (int time = 0; time < 3; ++time) {
        WinSetOwner(letter, desk);
        clickOn(desk, {120, 150});
        CHECK(isInFront(letter));
        WinSetOwner(letter, 0);
        clickOn(desk, {120, 150});
        clickOn(letter, {330, 150});
        clickOn(desk, {120, 150});
        CHECK(isInFront(desk));
    }
    return 0;
}

CHILD(minimizesLetter)
{
    WinCreateMsgQueue(WinInitialize(0), 0);
    const auto show = [](int32_t x, WindowHandle owner, uint32_t style) {
        const WindowHandle frame =
            WinCreateWindow(WINDOW_DESKTOP, className(CLASS_FRAME), "Frame", style, x, 100, 200,
                            100, owner, WINDOW_TOP, 0, nullptr, nullptr);
        WinShowWindow(frame, true);
        CHECK(isActive(frame));
        return frame;
    };
    const WindowHandle owner = show(100, 0, FS_TASKLIST);
    for (const uint32_t style : {FS_TASKLIST, FrameStyle{}}) { // or its title bar stays in sight
        const WindowHandle letter = show(150, owner, style);
        WinSendMsg(letter, WM_SYSCOMMAND, SC_MINIMIZE, 0);
        CHECK(isActive(owner));
        WinSendMsg(letter, WM_SYSCOMMAND, SC_RESTORE, 0);
        CHECK(isActive(letter));
    }
    return 0;
}

CHILD(comesBackWithPalette)
{
    WinCreateMsgQueue(WinInitialize(0), 0);
    const WindowHandle owner = makeFrame(100, 0), palette = makeFrame(150, 0, owner);
    WinSetWindowText(owner, "Owner");
    WinShowWindow(owner, true);
    WinShowWindow(palette, true);
    const auto isMinimized = [=] {
        return bool(WinQueryWindowULong(owner, QWL_STYLE) & WS_MINIMIZED);
    };
    for (int time = 0; time < 5; ++time) {
        clickOn(owner, {120, 150});
        userDoes("search --onlyvisible --name '^Owner$' windowminimize");
        CHECK(comesTrue(isMinimized));
        userDoes("search --name '^Owner$' windowactivate");
        CHECK(comesTrue([=] { return !isMinimized(); }));
        CHECK(isActive(owner));
    }
    return 0;
}

CHILD(minimizesWithPalette)
{
    WinCreateMsgQueue(WinInitialize(0), 0);
    const auto isAway = [] { return !isOnScreen("^Owner$") && !isOnScreen("^Palette$"); };
    const auto makeListed = [](const char* title, int32_t x, WindowHandle owner) {
        return WinCreateWindow(WINDOW_DESKTOP, className(CLASS_FRAME), title, FS_TASKLIST, x, 100,
                               200, 100, owner, WINDOW_TOP, 0, nullptr, nullptr);
    };
    const WindowHandle owner = makeListed("Owner", 100, 0),
                       palette = makeListed("Palette", 150, owner);
    WinShowWindow(palette, true); // the manager tells of it first
    WinShowWindow(owner, true);
    for (int time = 0; time < 5; ++time) {
        CHECK(comesTrue([=] {
            return WinQueryActiveWindow(WINDOW_DESKTOP) == palette ||
                   !userDoes(at({330, 150}) + "click 1 sleep 0.1");
        }));
        userDoes("search --name '^Owner$' windowminimize");
        CHECK(comesTrue(isAway));
        const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(200);
        comesTrue([=] { return std::chrono::steady_clock::now() > end; });
        CHECK(isAway());
        CHECK(!(WinQueryWindowULong(palette, QWL_STYLE) & WS_MINIMIZED));
        userDoes("search --name '^Palette$' windowactivate");
        CHECK(isActive(palette));
    }
    return 0;
}

CHILD(comesBackWithQuestion)
{
    WinCreateMsgQueue(WinInitialize(0), 0);
    const auto makeListed = [](const char* title, WindowHandle owner) {
        return WinCreateWindow(WINDOW_DESKTOP, className(CLASS_FRAME), title, FS_TASKLIST, 100, 100,
                               200, 100, owner, WINDOW_TOP, 0, nullptr, nullptr);
    };
    const WindowHandle owner = makeListed("Owner", 0), question = makeFrame(150, 0, owner);
    makeListed("Hidden", owner);
    WinShowWindow(owner, true);
    int timesActive = 0;
    std::thread user([&] {
        for (int time = 0; time < 5; ++time) {
            userDoes("sleep 0.3 search --name '^Owner$' windowminimize sleep 0.3 windowactivate");
            userDoes("sleep 0.3");
            timesActive += WinQueryActiveWindow(WINDOW_DESKTOP) == question;
        }
        WinDismissDlg(question, 0);
    });
    WinProcessDlg(question);
    user.join();
    CHECK_EQUAL(timesActive, 5);
    return 0;
}

CHILD(staysOnOtherWorkspace)
{
    WinCreateMsgQueue(WinInitialize(0), 0);
    const WindowHandle away = makeFrame(100, 0), here = makeFrame(150, 0);
    WinSetWindowText(away, "Away");
    WinShowWindow(away, true);
    WinShowWindow(here, true);
    CHECK(isActive(here));
    userDoes("search --name '^Away$' set_desktop_for_window 1");
    CHECK(comesTrue([] { return !isOnScreen("^Away$"); }));
    CHECK(isActive(here));
    CHECK(!(WinQueryWindowULong(away, QWL_STYLE) & WS_MINIMIZED));
    WinSetFocus(WINDOW_DESKTOP, away); // the manager only calls for the user
    CHECK(isActive(here));
    return 0;
}

// Clicks on the owner of the dialog that is open, and gives it up by a key.
static void userLeavesDialog()
{
    const WindowHandle box = WinQueryActiveWindow(WINDOW_DESKTOP);
    CHECK(comesTrue([] { return isOnScreen("Question"); }));
    userDoes(at({110, 110}) + "click 1 sleep 0.2");
    if (!comesTrue([=] { return !WinIsWindowVisible(box) || !userDoes("key Escape sleep 0.1"); }))
        WinDismissDlg(box, DIALOG_ERROR);
}

CHILD(opensOneAfterTheOther)
{
    WinCreateMsgQueue(WinInitialize(0), 0);
    static std::string active;
    const auto makeFrame = [](uint16_t id) {
        const WindowHandle frame =
            WinCreateWindow(WINDOW_DESKTOP, className(CLASS_FRAME), "", 0, 100, 100, 500, 400, 0,
                            WINDOW_TOP, id, nullptr, nullptr);
        WinSubclassWindow(frame,
                          [](WindowHandle window, uint32_t message, MessageWord p1,
                             MessageWord p2) -> MessageWord {
                              if (message == WM_ACTIVATE && lowHalf(p1))
                                  active +=
                                      std::to_string(WinQueryWindowUShort(window, QWS_ID)) + ' ';
                              if (message == WM_TIMER)
                                  userLeavesDialog();
                              return WinDefDlgProc(window, message, p1, p2);
                          });
        WinShowWindow(frame, true);
        return frame;
    };
    makeFrame(1);
    const WindowHandle second = makeFrame(2);
    const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(500);
    comesTrue([=] { return std::chrono::steady_clock::now() > end; });
    CHECK_EQUAL(active, "1 2 ");

    WinPostMsg(second, WM_TIMER, 1, 0);
    CHECK_EQUAL(WinMessageBox(WINDOW_DESKTOP, second, "Save it?", "Question", 0, MB_OKCANCEL),
                DIALOG_CANCEL);
    return 0;
}

static WindowHandle showFrame(const char* title)
{
    const WindowHandle frame =
        WinCreateWindow(WINDOW_DESKTOP, className(CLASS_FRAME), title, WS_VISIBLE | FS_TASKLIST,
                        100, 100, 300, 200, 0, WINDOW_TOP, 0, nullptr, nullptr);
    WinSetFocus(WINDOW_DESKTOP, frame);
    return frame;
}

CHILD(losesItsWindow)
{
    WinCreateMsgQueue(WinInitialize(0), 0);
    static bool isAskedToClose = false;
    WinSubclassWindow(
        showFrame("Frame"),
        [](WindowHandle window, uint32_t message, MessageWord p1, MessageWord p2) -> MessageWord {
            isAskedToClose |= message == WM_SYSCOMMAND && lowHalf(p1) == SC_CLOSE;
            return WinDefDlgProc(window, message, p1, p2);
        });
    CHECK(comesTrue([] { return userDoes("search --onlyvisible --name '^Frame$' windowclose"); }));
    CHECK(comesTrue([] { return isAskedToClose; }));
    return 0;
}

// Only the other program's window lies over it.
CHILD(comesForward)
{
    WinCreateMsgQueue(WinInitialize(0), 0);
    static bool isPressed = false;
    const WindowHandle frame = showFrame("Frame");
    WinSubclassWindow(frame,
                      [](WindowHandle window, uint32_t message, MessageWord p1, MessageWord p2) {
                          isPressed |= message == WM_BUTTON1DOWN;
                          return WinDefDlgProc(window, message, p1, p2);
                      });
    CHECK(comesTrue([=] { return hasArrived(frame); }));
    const XPeer other({0, 0, 800, 600});
    xcb_map_window(other.connection, other.window);
    other.atom("Mapped");
    WinSetWindowPos(frame, WINDOW_TOP, 0, 0, 0, 0, POS_ORDER);
    CHECK(comesTrue([] { return isPressed || !userDoes(at({200, 150}) + "click 1 sleep 0.1"); }));
    return 0;
}

constexpr uint32_t COME_FORWARD = 0x1000;

CHILD(isStartedOnceMore)
{
    WinCreateMsgQueue(WinInitialize(0), 0);
    const auto first = static_cast<WindowHandle>(strtoul(getenv("FIRST"), nullptr, 10));
    return !WinPostMsg(first, COME_FORWARD, 0, 0);
}

// Terminals don't tell when the user types there.
CHILD(callsFromBehindTerminal)
{
    WinCreateMsgQueue(WinInitialize(0), 0);
    const WindowHandle frame = showFrame("Frame");
    WinSubclassWindow(frame,
                      [](WindowHandle window, uint32_t message, MessageWord p1, MessageWord p2) {
                          return message == COME_FORWARD ? WinSetFocus(WINDOW_DESKTOP, window)
                                                         : WinDefDlgProc(window, message, p1, p2);
                      });
    CHECK(comesTrue([] { return userDoes("getwindowfocus getwindowname | grep -qx Frame"); }));
    const XPeer terminal({0, 0, 300, 200}); // the manager places it
    xcb_map_window(terminal.connection, terminal.window);
    terminal.atom("Mapped");
    const std::string id = std::to_string(terminal.window);
    const std::string isThere = "getwindowfocus | grep -qx " + id;
    const std::string comes = "mousemove --window " + id + " 250 100 click 1 sleep 0.1";
    CHECK(comesTrue([&] { return userDoes(isThere) || !userDoes(comes); }));
    CHECK(comesTrue([&] { return userDoes("getactivewindow | grep -qx " + id); }));
    CHECK(comesTrue([] { return !WinQueryActiveWindow(WINDOW_DESKTOP); }));
    WinSetFocus(WINDOW_DESKTOP, frame);
    userDoes("set_num_desktops 4"); // comes after what the program has asked for
    CHECK(comesTrue([] { return userDoes("get_num_desktops | grep -qx 4"); }));
    CHECK(userDoes(isThere));

    const std::string first = "FIRST=" + std::to_string(frame);
    const char* variables[] = {first.c_str(), nullptr};
    CHECK_EQUAL(check::run(isStartedOnceMore, "", variables).exitCode, 0);
    const std::string isBack = "getwindowfocus getwindowname | grep -qx Frame";
    CHECK(comesTrue([&] { return userDoes(isBack) && WinQueryActiveWindow(WINDOW_DESKTOP); }));

    // It is not the user who leaves a window that hides.
    WinShowWindow(frame, false);
    CHECK(comesTrue([&] { return userDoes(isThere); }));
    std::this_thread::sleep_for(std::chrono::milliseconds(300)); // the program learns of it
    WinShowWindow(frame, true);
    WinSetFocus(WINDOW_DESKTOP, frame);
    CHECK(comesTrue([&] { return userDoes(isBack); }));
    return 0;
}

// As for another language. The manager gives the keyboard to a side window just as that goes, too.
CHILD(startsAnewWithSideWindows)
{
    WinCreateMsgQueue(WinInitialize(0), 0);
    for (int time = 0; time < 10; ++time) {
        check::Case label(time);
        const WindowHandle side = showFrame("Side"), main = showFrame("Main");
        CHECK(comesTrue([] { return userDoes("getwindowfocus getwindowname | grep -qx Main"); }));
        WinDestroyWindow(main);
        usleep(time * 200);
        WinDestroyWindow(side);
        usleep(150'000); // the program loads, and nobody has the keyboard
        const WindowHandle next = showFrame("Next");
        CHECK(comesTrue([] { return userDoes("getwindowfocus getwindowname | grep -qx Next"); }));
        WinDestroyWindow(next);
    }
    return 0;
}

CHILD(typesElsewhere)
{
    WinCreateMsgQueue(WinInitialize(0), 0);
    const auto hasKeyboard = [](const char* title) {
        return userDoes("getwindowfocus getwindowname | grep -q " + std::string(title));
    };
    CHECK(comesTrue([=] { return hasKeyboard("First"); }));
    userDoes("key a");
    const WindowHandle frame = showFrame("Elsewhere");
    static int keys = 0;
    WinSubclassWindow(frame,
                      [](WindowHandle window, uint32_t message, MessageWord p1, MessageWord p2) {
                          keys += message == WM_CHAR;
                          return WinDefDlgProc(window, message, p1, p2);
                      });
    CHECK(comesTrue([] { return isOnScreen("Elsewhere"); }));
    userDoes("search --name Elsewhere windowactivate");
    CHECK(comesTrue([=] { return hasKeyboard("Elsewhere"); }));
    userDoes("key a");
    CHECK(comesTrue([] { return keys > 0; }));
    // Some managers let a window have the keyboard when nobody has typed for a moment.
    CHECK(comesTrue([until = std::chrono::steady_clock::now() + std::chrono::seconds(1)] {
        return std::chrono::steady_clock::now() > until;
    }));
    WinSetWindowText(frame, "Elsewhere, thinking");
    CHECK(comesTrue([] { return isOnScreen("Late"); }));
    bool arrives = true;
    for (int key = 0; key < 10 && arrives; ++key) {
        const int before = keys;
        userDoes("key a");
        arrives = comesTrue([=] { return keys > before; });
    }
    CHECK(arrives);
    return 0;
}

CHILD(opensLate)
{
    WinCreateMsgQueue(WinInitialize(0), 0);
    static bool isLeft = false;
    const WindowHandle first = showFrame("First");
    WinSubclassWindow(first,
                      [](WindowHandle window, uint32_t message, MessageWord p1, MessageWord p2) {
                          if (message == WM_ACTIVATE)
                              isLeft = !lowHalf(p1);
                          return WinDefDlgProc(window, message, p1, p2);
                      });
    for (int time = 0; time < 1000 && !isOnScreen("thinking"); ++time)
        usleep(10'000); // it works, and hears of nothing meanwhile
    WinSetFocus(WINDOW_DESKTOP, first);
    CHECK(comesTrue([] { return isLeft; }));
    showFrame("Late");
    while (isOnScreen("Elsewhere"))
        testRun();
    return 0;
}

static int letters = 0;
static MessageWord countLetters(WindowHandle window, uint32_t message, MessageWord p1,
                                MessageWord p2)
{
    letters += message == WM_CHAR && !(p1 & KEY_UP);
    return WinDefDlgProc(window, message, p1, p2);
}

CHILD(typesWhileOthersComeUp)
{
    constexpr int ALL = 400, EACH = 40;
    WinCreateMsgQueue(WinInitialize(0), 0);
    const WindowHandle frame = showFrame("Typing");
    WinSubclassWindow(frame, countLetters);
    CHECK(comesTrue([] { return userDoes("getwindowfocus getwindowname | grep -q Typing"); }));
    userDoes("type --delay 3 " + std::string(ALL, 'a') + " &");
    for (int next = EACH; next < ALL; next += EACH) {
        comesTrue([=] { return letters >= next; });
        showFrame("Notice");
        WinSetFocus(WINDOW_DESKTOP, frame);
    }
    CHECK(comesTrue([] { return letters == ALL; }));
    return 0;
}

// As the manager sees it, whose keys go there.
static bool isFocused(const char* title)
{
    const std::string command = "getwindowfocus getwindowname | grep -qx " + std::string(title);
    return comesTrue([=] { return userDoes(command); });
}

// Nothing but the frame can have the letters: the pointer lies on the desktop.
CHILD(typesOnAsDialogCloses)
{
    WinCreateMsgQueue(WinInitialize(0), 0);
    const WindowHandle frame = showFrame("Typing");
    WinSubclassWindow(frame, countLetters);
    const WindowHandle dialog = makeFrame(450, 0, frame);
    WinSetWindowText(dialog, "Question");
    WinSubclassWindow(dialog, countLetters);
    WinShowWindow(dialog, true);
    WinSetFocus(WINDOW_DESKTOP, dialog);
    CHECK(isFocused("Question"));
    userDoes("mousemove 790 10 type a");
    CHECK(comesTrue([] { return letters == 1; }));

    const int manager = atoi(getenv("MANAGER"));
    kill(manager, SIGSTOP);
    WinShowWindow(dialog, false);
    userDoes("type aaa");
    const bool arrive = comesTrue([] { return letters == 4; });
    kill(manager, SIGCONT);
    CHECK(arrive);
    return 0;
}

CHILD(goesOnBesideDialog)
{
    WinCreateMsgQueue(WinInitialize(0), 0);
    static WindowHandle desk, letter;
    desk = makeFrame(100, 0);
    letter = makeFrame(550, 0, desk);
    WinSetWindowText(desk, "Desk");
    WinSubclassWindow(
        letter,
        [](WindowHandle window, uint32_t message, MessageWord p1, MessageWord p2) -> MessageWord {
            if (message != WM_TIMER)
                return WinDefDlgProc(window, message, p1, p2);
            const WindowHandle box = WinQueryActiveWindow(WINDOW_DESKTOP);
            WinSetWindowPos(box, 0, 300, 350, 0, 0, POS_MOVE); // off its owner
            for (int time = 0; time < 3; ++time) {
                CHECK(isActive(box) && isFocused("Question"));
                clickOn(desk, {120, 110});
                CHECK(isActive(desk) && isFocused("Desk"));
                userDoes(at({730, 110}) + "click 1"); // which waits for the answer
            }
            return WinDismissDlg(box, DIALOG_CANCEL);
        });
    WinShowWindow(desk, true);
    WinShowWindow(letter, true);
    CHECK(isActive(letter));
    WinPostMsg(letter, WM_TIMER, 1, 0);
    WinMessageBox(WINDOW_DESKTOP, letter, "Save it?", "Question", 0, MB_OKCANCEL);
    return 0;
}

static void runManaged(check::ChildBody program, check::ChildBody other = nullptr,
                       const char* errors = "")
{
    Server server;
    std::optional<Process> manager;
    startManager(server, manager);
    const std::string itsId = "MANAGER=" + std::to_string(manager->id);
    const char* variables[] = {server.display.c_str(), itsId.c_str(), nullptr};
    const auto run = [&](check::ChildBody child) {
        const check::Ending ending = check::run(child, "", variables);
        CHECK_EQUAL(ending.exitCode, 0);
        CHECK_EQUAL(ending.errors, errors);
    };
    std::jthread beside;
    if (other)
        beside = std::jthread(run, other);
    run(program);
}

static void runUnmanaged(check::ChildBody program)
{
    const Server server;
    const char* variables[] = {server.display.c_str(), nullptr};
    CHECK_EQUAL(check::run(program, "", variables).errors, "");
}

TEST("frames and dialogs go behind others where a window manager runs, too")
{
    runManaged(goesBehind);
}

TEST("a frame stays behind others where the window manager gives it only the keyboard")
{
    runManaged(getsKeyboardBehindOthers);
}

TEST("a frame that is owned lies in front of its owner, also when it was there first")
{
    runManaged(ownsFrameThatWasThereFirst);
    runUnmanaged(ownsFrameThatWasThereFirst);
}

TEST("a frame that gets another owner, or none, goes with that from then on")
{
    runManaged(changesOwner);
}

TEST("a frame that the user brings back from the task bar is active, not what it owns")
{
    runManaged(comesBackWithPalette);
}

TEST("a frame stays where it is when one that it owns is minimized")
{
    runManaged(minimizesLetter);
}

TEST("a question has the keyboard again when the user fetches its minimized owner back")
{
    runManaged(comesBackWithQuestion);
}

TEST("a frame that the user minimizes stays so while what it owns is active, and comes back with "
     "that from the task bar")
{
    runManaged(minimizesWithPalette);
}

TEST("a frame on another workspace isn't minimized, and leaves the keyboard where the user types")
{
    runManaged(staysOnOtherWorkspace);
}

TEST("a frame comes in front of other programs' windows, also when it is the foremost of its own")
{
    runUnmanaged(comesForward);
}

TEST("a frame whose window another program destroys is asked to close")
{
    runManaged(losesItsWindow, nullptr,
               "Another program has destroyed a window of this one, which is asked to close.\n");
}

TEST("frames that open one after the other are active once each, and a dialog has the keyboard, "
     "also when its owner is clicked")
{
    runManaged(opensOneAfterTheOther);
}

TEST("who goes on in the window that owns a dialog's owner is there for the window manager, too")
{
    runManaged(goesOnBesideDialog);
}

TEST("a window that comes up by itself leaves the keyboard where the user types, and one that was "
     "busy when he left it is not active any more")
{
    runManaged(opensLate, typesElsewhere);
}

TEST("a program that closes all its windows and opens a new one keeps the keyboard")
{
    runManaged(startsAnewWithSideWindows);
}

TEST("a program that turns to its window leaves the keyboard in a terminal where the user types, "
     "unless he has started it once more")
{
    runManaged(callsFromBehindTerminal);
}

TEST("no letter is lost while windows come up and the program gives the keyboard back")
{
    runManaged(typesWhileOthersComeUp);
}

TEST("who types on as a dialog closes is in its owner, however busy the window manager is")
{
    runManaged(typesOnAsDialogCloses);
}

TEST("the window manager finds places for frames that lie where the system had put them, with all "
     "they own")
{
    runManaged(opensTwoInOnePlace);
}

TEST("a frame without a title bar that fills the monitor lies in front of panels, until it is "
     "smaller")
{
    runManaged(fillsMonitor);
}

TEST("a frame that was hidden comes back to where the user had put it")
{
    runManaged(comesBackWhereTheUserPutIt);
}

TEST(
    "a frame that began maximized finds its place when the user restores it by the manager's means")
{
    runManaged(beginsMaximized);
}

TEST("a frame on an X server: menu, move, size, maximize, minimize, restore, close")
{
    for (bool managed : {false, true}) {
        check::Case label(managed ? "with a window manager" : "without");
        Server server;
        std::optional<Process> manager;
        if (managed)
            startManager(server, manager);
        const char* variables[] = {server.display.c_str(), managed ? "MANAGED=1" : nullptr,
                                   nullptr};
        const check::Ending ending = check::run(usesFrame, "", variables);
        CHECK_EQUAL(ending.exitCode, 0);
        CHECK_EQUAL(ending.errors, "");
    }
}

TEST("a frame is maximized and restored where the window manager leaves that to it")
{
    runUnmanaged(maximizesItself);
}
