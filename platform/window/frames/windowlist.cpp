#include "platform/window/frames/windowlist.h"
#include "platform/window/menus.h"
#include "platform/window/windowclass.h"
#include "platform/window/windows/focus.h"
#include "platform/window/windows/switchlist.h"

constexpr uint32_t CLASS_WINDOWLIST = 0xFFFFFFF1;

namespace {

// Owns the menu and gets its command.
struct WindowList : ClassData
{
    WindowHandle menu = 0;
    std::vector<WindowHandle> windows;
};

}

static void bringToFront(WindowHandle window)
{
    const uint32_t style = windowStyle(window);
    if (style & WS_MINIMIZED) // back to what it was before
        WinSendMsg(window, WM_SYSCOMMAND, style & WS_MAXIMIZED ? SC_MAXIMIZE : SC_RESTORE, 0);
    WinShowWindow(window, true);
    activate(window);
}

static MessageWord windowListProcedure(WindowHandle window, uint32_t message, MessageWord p1,
                                       MessageWord p2)
{
    if (message != WM_COMMAND)
        return WinDefWindowProc(window, message, p1, p2);
    const WindowList& list = dataOf<WindowList>(window);
    if (lowHalf(p1) < list.windows.size())
        bringToFront(list.windows[lowHalf(p1)]);
    return 0;
}

static constinit WindowClass windowListClass{
    .number = CLASS_WINDOWLIST, .procedure = windowListProcedure, .makeData = makeData<WindowList>};
ADD_WINDOW_CLASS(windowListClass)

static WindowHandle make(WindowHandle parent, uint32_t number, WindowHandle owner)
{
    return WinCreateWindow(parent, className(static_cast<ClassNumber>(number)), nullptr, 0, 0, 0, 0,
                           0, owner, WINDOW_TOP, 0, nullptr, nullptr);
}

// For a menu, where one "~" would mark a mnemonic.
static std::string menuText(const std::string& title)
{
    std::string text;
    for (char c : title)
        text.append(c == '~' ? 2 : 1, c);
    return text;
}

void showWindowList(WindowHandle frame)
{
    static __thread WindowHandle own;
    if (!classData(own))
        own = make(WINDOW_OBJECT, CLASS_WINDOWLIST, 0);
    WindowList& list = dataOf<WindowList>(own);
    if (WinIsWindow(0, list.menu))
        WinDestroyWindow(list.menu);
    list.menu = make(WINDOW_DESKTOP, CLASS_MENU, own);
    list.windows.clear();
    for (const SwitchEntry& entry : listedWindows()) {
        const MenuItem item{
            .position = -1,
            .style = MIS_TEXT,
            .attribute = static_cast<uint16_t>(entry.window == frame ? uint32_t{MIA_CHECKED} : 0),
            .id = static_cast<uint16_t>(list.windows.size())};
        WinSendMsg(list.menu, MM_INSERTITEM, reinterpret_cast<MessageWord>(&item),
                   reinterpret_cast<MessageWord>(menuText(titleOf(entry)).c_str()));
        list.windows.push_back(entry.window);
    }
    WinPopupMenu(frame, own, list.menu, 0, windowSize(frame).cy, 0,
                 POPUP_ON_SCREEN_X | POPUP_ON_SCREEN_Y | POPUP_BUTTON1 | POPUP_BUTTON2 |
                     POPUP_KEYBOARD);
}
