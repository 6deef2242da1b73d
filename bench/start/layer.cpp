// A frame with a menu bar, three buttons, a drawing and a line of text, made of the platform's
// windows alone.
#include "platform/controls/button.h"
#include "platform/graphics/shapes.h"
#include "platform/graphics/spaces.h"
#include "platform/window/frames.h"
#include "platform/window/menus.h"
#include "window.h"

// Puts up a frame, fills it with child windows and dispatches messages until the queue says to
// quit. main makes the frame first, since makeChild, makeMenus and the table need its handle as
// parent and owner; tableProcedure then paints the dice whenever the table gets WM_PAINT.
static WindowHandle makeChild(WindowHandle frame, ClassNumber kind, const char* text,
                              uint32_t style, Place place, uint32_t id)
{
    return WinCreateWindow(frame, className(kind), text, WS_VISIBLE | style, place.x, place.y,
                           place.width, place.height, frame, WINDOW_BOTTOM, id, nullptr, nullptr);
}

static void addItem(WindowHandle menu, const char* text, uint16_t id, WindowHandle submenu)
{
    // Position -1 appends, so items stand in the order of the calls.
    const MenuItem item{.position = -1, .style = MIS_TEXT, .id = id, .submenu = submenu};
    WinSendMsg(menu, MM_INSERTITEM, reinterpret_cast<MessageWord>(&item),
               reinterpret_cast<MessageWord>(text));
}

static void makeMenus(WindowHandle frame)
{
    const WindowHandle bar = makeChild(frame, CLASS_MENU, "", MS_ACTIONBAR, {}, FID_MENU);
    // One counter numbers titles and items alike: "Dice" gets 1 and its items 2 to 4, "Color" gets
    // 5 and its items 6 to 8. A submenu shares the number of its title.
    uint16_t id = 1;
    for (const MenuText& menu : menus) {
        const WindowHandle submenu =
            WinCreateWindow(WINDOW_OBJECT, className(CLASS_MENU), "", 0, 0, 0, 0, 0, bar,
                            WINDOW_TOP, id, nullptr, nullptr);
        addItem(bar, menu.title, id++, submenu);
        for (const char* item : menu.items)
            addItem(submenu, item, id++, 0);
    }
}

static MessageWord tableProcedure(WindowHandle window, uint32_t message, MessageWord p1,
                                  MessageWord p2)
{
    if (message != WM_PAINT)
        return WinDefWindowProc(window, message, p1, p2);
    PelRect all;
    WinQueryWindowRect(window, &all);
    const SpaceHandle space = WinBeginPaint(window, 0, nullptr);
    // Without this, colors would be taken as indices into a table, not as RGB values.
    GpiCreateLogColorTable(space, 0, COLOR_TABLE_RGB, 0, 0, nullptr);
    WinFillRect(space, &all, TABLE_COLOR);
    for (const Place& die : dice) {
        // The first die runs from (60, 20) to (200, 160), counted from the lower left corner.
        const PelPoint from{die.x, die.y}, to{die.x + die.width, die.y + die.height};
        GpiSetColor(space, 0xFFFFFF);
        GpiMove(space, &from);
        GpiBox(space, 1, &to, 30, 30);
    }
    WinEndPaint(space);
    return 0;
}

int main()
{
    WinCreateMsgQueue(WinInitialize(0), 0);
    WinRegisterClass(0, "Table", tableProcedure, 0, 0);
    const FrameCreation parts{.flags = FCF_TITLEBAR | FCF_SYSMENU | FCF_MINBUTTON | FCF_MAXBUTTON};
    const WindowHandle frame =
        WinCreateWindow(WINDOW_DESKTOP, className(CLASS_FRAME), TITLE, FS_SIZEBORDER, 100, 100,
                        WIDTH, HEIGHT, 0, WINDOW_TOP, 0, &parts, nullptr);
    makeMenus(frame);
    WinCreateWindow(frame, "Table", "", WS_VISIBLE, 4, 70, WIDTH - 8, 180, frame, WINDOW_TOP, 1,
                    nullptr, nullptr);
    int32_t x = 12;
    for (const char* text : buttons) {
        makeChild(frame, CLASS_BUTTON, text, BS_PUSHBUTTON, {x, 34, 100, 26}, 2);
        x += 108;
    }
    makeChild(frame, CLASS_STATIC, LINE, 1, {8, 8, 200, 18}, 3);
    // The menu bar came after the frame was made, so the frame must be told to arrange its parts
    // again.
    WinSendMsg(frame, WM_UPDATEFRAME, ~uint32_t{0}, 0);
    WinShowWindow(frame, true);

    QueueMessage message;
    // WinGetMsg returns false for WM_QUIT, which ends the loop and the program.
    while (WinGetMsg(0, &message, 0, 0, 0))
        WinDispatchMsg(0, &message);
}
