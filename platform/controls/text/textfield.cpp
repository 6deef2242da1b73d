#include "platform/controls/text/textfield.h"
#include <utility>

enum : uint32_t { DRAG_TIMER = 2, DRAG_INTERVAL = 60 }; // milliseconds

void moveTo(WindowHandle window, size_t position, bool selects)
{
    TextField& field = dataOf<TextField>(window);
    field.edited.moveTo(position, selects);
    field.showCursor(window);
}

// The mouse.

static void press(WindowHandle window, PelPoint point, bool selects)
{
    WinDefWindowProc(window, WM_BUTTON1DOWN, 0, 0);
    WinSetFocus(WINDOW_DESKTOP, window);
    if (!WinIsWindow(0, window))
        return;
    TextField& field = dataOf<TextField>(window);
    holdPointer(window);
    WinStartTimer(0, window, DRAG_TIMER, DRAG_INTERVAL);
    field.isDragging = true;
    field.pointer = point;
    moveTo(window, field.positionAt(window, point), selects);
}

static void release(WindowHandle window)
{
    if (!std::exchange(dataOf<TextField>(window).isDragging, false))
        return;
    WinStopTimer(0, window, DRAG_TIMER);
    releasePointer(window);
}

// The selection follows the pointer, also out of the field, whose text then scrolls.
static void drag(WindowHandle window)
{
    TextField& field = dataOf<TextField>(window);
    if (!field.isDragging)
        return;
    if (!holdsPointer(window))
        return release(window);
    const size_t position = field.positionAt(window, field.pointer);
    if (position != field.edited.cursor)
        moveTo(window, position, true);
}

static void selectWord(WindowHandle window, PelPoint point)
{
    TextField& field = dataOf<TextField>(window);
    field.edited.selectWord(field.positionAt(window, point));
    field.showCursor(window);
}

MessageWord textFieldProcedure(WindowHandle window, uint32_t message, MessageWord p1,
                               MessageWord p2)
{
    TextField& field = dataOf<TextField>(window);
    switch (message) {
    case WM_BUTTON1DOWN:
        press(window, pointOf(p1), highHalf(p2) & KEY_SHIFT);
        return 1;
    case WM_BUTTON1DBLCLK:
        selectWord(window, pointOf(p1));
        return 1;
    case WM_BUTTON1UP:
        release(window);
        return 1;
    case WM_MOUSEMOVE:
        field.pointer = pointOf(p1);
        drag(window);
        showPointer(window, POINTER_TEXT);
        return 1;
    case WM_TIMER:
        p1 == DRAG_TIMER ? drag(window) : field.caret.blink(window);
        return 0;
    }
    return controlProcedure(window, message, p1, p2);
}
