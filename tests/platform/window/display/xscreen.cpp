// The room for windows on a real X server.
#include "platform/window/frames.h"
#include "tests/check.h"
#include "tests/platform/window/realserver.h"
#include "tests/platform/window/xpeer.h"

CHILD(maximizes)
{
    uint32_t left[4]; // by panels
    sscanf(getenv("LEFT"), "%u %u %u %u", &left[0], &left[1], &left[2], &left[3]);
    const XPeer manager;
    xcb_change_property(manager.connection, XCB_PROP_MODE_REPLACE, manager.root(),
                        manager.atom("_NET_WORKAREA"), XCB_ATOM_CARDINAL, 32, 4, left);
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
