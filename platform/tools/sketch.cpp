// A first program on the window layer: a frame with a title bar, a menu bar and a client in which
// the mouse draws.
#include "platform/graphics/shapes.h"
#include "platform/graphics/spaces.h"
#include "platform/window/frames.h"
#include "platform/window/menus.h"
#include <string>
#include <vector>

enum Command : uint16_t {
    FILE_MENU = 100,
    NEW_SHEET,
    LEAVE,
    PEN_MENU = 200,
    BLUE_PEN,
    RED_PEN,
    GREEN_PEN,
    THICK_PEN,
};

struct Stroke
{
    int32_t color;
    int32_t width;
    std::vector<PelPoint> points;
};

static std::vector<Stroke> sheet;
static uint16_t pen = BLUE_PEN;
static bool isThick = true, isDrawing;

static int32_t colorOf(uint16_t chosen)
{
    return chosen == BLUE_PEN ? 0x2867B2 : chosen == RED_PEN ? 0xC0392B : 0x2E8B57;
}

static void drawSheet(WindowHandle window)
{
    const SpaceHandle space = WinBeginPaint(window, 0, nullptr);
    GpiCreateLogColorTable(space, 0, COLOR_TABLE_RGB, 0, 0, nullptr);
    PelRect all;
    WinQueryWindowRect(window, &all);
    WinFillRect(space, &all, 0xFFFFFF);
    for (const Stroke& stroke : sheet) {
        GpiSetColor(space, stroke.color);
        GpiSetLineWidthGeom(space, stroke.width);
        GpiSetLineJoin(space, JOIN_ROUND);
        GpiSetLineEnd(space, END_ROUND);
        GpiBeginPath(space, 1);
        GpiMove(space, &stroke.points.front());
        GpiPolyLine(space, static_cast<int32_t>(stroke.points.size()), stroke.points.data());
        GpiEndPath(space);
        GpiStrokePath(space, 1, 0);
    }
    WinEndPaint(space);
}

static MessageWord sheetProcedure(WindowHandle window, uint32_t message, MessageWord p1,
                                  MessageWord p2)
{
    switch (message) {
    case WM_PAINT:
        drawSheet(window);
        return 0;
    case WM_BUTTON1DOWN:
        WinSetFocus(WINDOW_DESKTOP, window);
        WinSetCapture(WINDOW_DESKTOP, window);
        isDrawing = true;
        sheet.push_back({colorOf(pen), isThick ? 5 : 1, {pointOf(p1)}});
        return 1;
    case WM_MOUSEMOVE:
        if (isDrawing) {
            sheet.back().points.push_back(pointOf(p1));
            WinInvalidateRect(window, nullptr, true);
        }
        break;
    case WM_BUTTON1UP:
        WinSetCapture(WINDOW_DESKTOP, 0);
        isDrawing = false;
        return 1;
    }
    return WinDefWindowProc(window, message, p1, p2);
}

// ---- Menus

static WindowHandle makeMenu(WindowHandle parent, WindowHandle owner, uint32_t style, uint32_t id)
{
    return WinCreateWindow(parent, className(CLASS_MENU), "", style, 0, 0, 0, 0, owner, WINDOW_TOP,
                           id, nullptr, nullptr);
}

static void addItem(WindowHandle menu, uint16_t id, const char* text, WindowHandle submenu = 0)
{
    const uint16_t style = *text ? MIS_TEXT : MIS_SEPARATOR;
    const MenuItem item{.position = -1, .style = style, .id = id, .submenu = submenu};
    WinSendMsg(menu, MM_INSERTITEM, reinterpret_cast<MessageWord>(&item),
               reinterpret_cast<MessageWord>(text));
}

static void makeMenuBar(WindowHandle frame)
{
    const WindowHandle bar = makeMenu(frame, frame, WS_VISIBLE | MS_ACTIONBAR, FID_MENU);
    const WindowHandle file = makeMenu(WINDOW_OBJECT, bar, 0, FILE_MENU);
    addItem(file, NEW_SHEET, "~New sheet\tCtrl+N");
    addItem(file, 0, "");
    addItem(file, LEAVE, "E~xit\tAlt+F4");
    const WindowHandle pens = makeMenu(WINDOW_OBJECT, bar, 0, PEN_MENU);
    addItem(pens, BLUE_PEN, "~Blue");
    addItem(pens, RED_PEN, "~Red");
    addItem(pens, GREEN_PEN, "~Green");
    addItem(pens, 0, "");
    addItem(pens, THICK_PEN, "~Thick");
    addItem(bar, FILE_MENU, "~File", file);
    addItem(bar, PEN_MENU, "~Pen", pens);
}

static void check(WindowHandle frame, uint16_t item, bool checked)
{
    WinSendMsg(WinWindowFromID(frame, FID_MENU), MM_SETITEMATTR, halves(item, 1),
               halves(MIA_CHECKED, checked ? MIA_CHECKED : 0));
}

static void runCommand(WindowHandle frame, uint16_t command)
{
    switch (command) {
    case NEW_SHEET:
        sheet.clear();
        WinInvalidateRect(WinWindowFromID(frame, FID_CLIENT), nullptr, true);
        break;
    case LEAVE:
        WinPostMsg(frame, WM_CLOSE, 0, 0);
        break;
    case BLUE_PEN:
    case RED_PEN:
    case GREEN_PEN:
        pen = command;
        break;
    case THICK_PEN:
        isThick = !isThick;
        break;
    }
}

// What the frame does by itself goes to its own procedure.
static WindowProcedure frameDoes;

static MessageWord sketchProcedure(WindowHandle frame, uint32_t message, MessageWord p1,
                                   MessageWord p2)
{
    switch (message) {
    case WM_INITMENU:
        for (uint16_t item : {BLUE_PEN, RED_PEN, GREEN_PEN})
            check(frame, item, item == pen);
        check(frame, THICK_PEN, isThick);
        break;
    case WM_COMMAND:
        runCommand(frame, lowHalf(p1));
        return 0;
    case WM_DESTROY:
        WinPostQueueMsg(QUEUE_CURRENT, WM_QUIT, 0, 0);
        break;
    }
    return frameDoes(frame, message, p1, p2);
}

int main()
{
    WinCreateMsgQueue(WinInitialize(0), 0);
    WinRegisterClass(0, "Sheet", sheetProcedure, 0, 0);

    WindowPosition place;
    WinQueryTaskSizePos(0, 0, &place);
    const FrameCreation parts{.flags = FCF_TITLEBAR | FCF_SYSMENU | FCF_MINBUTTON | FCF_MAXBUTTON};
    const WindowHandle frame = WinCreateWindow(
        WINDOW_DESKTOP, className(CLASS_FRAME), "Sketch", FS_SIZEBORDER | FS_TASKLIST, place.x,
        place.y, place.cx, place.cy, 0, WINDOW_TOP, 1, &parts, nullptr);
    if (!frame)
        return 1;
    frameDoes = WinSubclassWindow(frame, sketchProcedure);
    makeMenuBar(frame);
    WinCreateWindow(frame, "Sheet", "", WS_VISIBLE, 0, 0, 0, 0, frame, WINDOW_TOP, FID_CLIENT,
                    nullptr, nullptr);
    WinSendMsg(frame, WM_UPDATEFRAME, ~MessageWord{0}, 0);
    WinShowWindow(frame, true);
    WinSetFocus(WINDOW_DESKTOP, frame);

    QueueMessage message;
    while (WinGetMsg(0, &message, 0, 0, 0))
        WinDispatchMsg(0, &message);
}
