/*
 * Holds what controls have in common: the default answers to messages, colours that suit the
 * surroundings, centred pictures, the pointer's position and the reply about control data.
 * Controls end their own procedures with controlProcedure, which repaints on changes of state or
 * colour and then passes the message on. watchPointer and hasPointerLeft work as a pair through
 * one timer.
 */
#include "platform/controls/control.h"
#include "platform/graphics/graphics.h"
#include "platform/window/frames.h"
#include <algorithm>
#include <string.h>

MessageWord controlProcedure(WindowHandle window, uint32_t message, MessageWord p1, MessageWord p2)
{
    switch (message) {
    case WM_ENABLE:
    case WM_SETFOCUS:
    case WM_PRESPARAMCHANGED:
    case WM_SYSCOLORCHANGE:
        redraw(window);
        break;
    }
    return WinDefWindowProc(window, message, p1, p2);
}

std::string textOf(WindowHandle window)
{
    std::string text(static_cast<size_t>(WinQueryWindowTextLength(window)), 0);
    // The extra byte is for the terminating null, which falls on the string's own. The text is cut
    // to what was really copied.
    text.resize(static_cast<size_t>(
        WinQueryWindowText(window, static_cast<int32_t>(text.size()) + 1, text.data())));
    return text;
}

void redraw(WindowHandle window) { WinInvalidateRect(window, nullptr, false); }

void redrawNow(WindowHandle window)
{
    // This alone just marks the window as invalid; the update makes it paint before the call
    // returns.
    redraw(window);
    WinUpdateWindow(window);
}

static int32_t surroundingSystemColor(WindowHandle window)
{
    const bool isInDialog = WinQueryWindowUShort(frameOf(window), QWS_FLAGS) & FF_DIALOGBOX;
    return isInDialog ? SYSCLR_DIALOG : SYSCLR_WINDOW;
}

int32_t surroundingColor(WindowHandle window)
{
    return windowColor(WinQueryWindow(window, QW_PARENT), PP_BACKGROUND,
                       surroundingSystemColor(window));
}

int32_t groundColor(WindowHandle window)
{
    return windowColor(window, PP_BACKGROUND, surroundingSystemColor(window));
}

int32_t textColor(WindowHandle window, int32_t systemColor, int32_t ground)
{
    const int32_t color = windowColor(window, PP_FOREGROUND, systemColor);
    if (WinIsWindowEnabled(window))
        return color;
    // Is set only if the query finds the parameter; otherwise the usual colour is mixed with the
    // ground.
    uint32_t disabledColor;
    const bool hasOwn = WinQueryPresParam(window, PP_DISABLED_FOREGROUND, 0, nullptr,
                                          sizeof disabledColor, &disabledColor, 0);
    return hasOwn ? static_cast<int32_t>(disabledColor) : mixColors(color, ground, 55);
}

void drawPicture(SpaceHandle space, const PelRect& place, uint32_t picture)
{
    BitmapHeaderShort header{.length = sizeof header};
    // The handle is tried as an icon first, and as a bitmap if that fails.
    if (drawIcon(space, place, picture) || !GpiQueryBitmapParameters(picture, &header))
        return;
    const int32_t width = header.width, height = header.height;
    // A picture 16 wide in a place 20 wide starts 2 from the left; one 24 wide starts at -2 and
    // sticks out on both sides.
    const PelPoint at{place.left + (place.right - place.left - width) / 2,
                      place.bottom + (place.top - place.bottom - height) / 2};
    // The target's upper corner belongs to the area, the source's does not: at 2, a width of 16
    // gives 2 to 17 in the target and 0 to 16 in the source.
    const PelPoint points[] = {at, {at.x + width - 1, at.y + height - 1}, {0, 0}, {width, height}};
    GpiWCBitBlt(space, picture, 4, points, ROP_SRCCOPY, SHRINK_IGNORE);
}

PelPoint pointOf(MessageWord word)
{
    // The halves are signed, as a window that has captured the mouse also hears of points to its
    // left or below it: 0xFFFE is -2, not 65534.
    return {static_cast<int16_t>(lowHalf(word)), static_cast<int16_t>(highHalf(word))};
}

bool isInside(WindowHandle window, PelPoint point)
{
    const PelSize size = windowSize(window);
    return point.x >= 0 && point.y >= 0 && point.x < size.cx && point.y < size.cy;
}

enum : uint32_t { LEAVE_TIMER = 100, LEAVE_INTERVAL = 60 }; // milliseconds

void watchPointer(WindowHandle window) { WinStartTimer(0, window, LEAVE_TIMER, LEAVE_INTERVAL); }

bool hasPointerLeft(WindowHandle window, MessageWord timer)
{
    PelPoint pointer;
    WinQueryPointerPos(WINDOW_DESKTOP, &pointer);
    WinMapWindowPoints(WINDOW_DESKTOP, window, &pointer, 1);
    // The order matters: the timer is stopped only when it is the right one and the pointer is
    // outside. Until then it goes on ticking.
    return timer == LEAVE_TIMER && !isInside(window, pointer) &&
           WinStopTimer(0, window, LEAVE_TIMER);
}

MessageWord queryParams(WindowHandle window, MessageWord p1, const void* controlData, uint32_t size)
{
    auto* params = reinterpret_cast<WindowParams*>(p1);
    const uint32_t room = params ? params->controlDataSize : 0; // until it is answered
    if (!WinDefWindowProc(window, WM_QUERYWINDOWPARAMS, p1, 0))
        return 0;
    // Copies no more than the caller has room for but reports the full size: with room for 4 of 12
    // bytes, 4 are copied and 12 is the answer.
    if (params->status & PARAMS_CONTROLDATA && params->controlData)
        memcpy(params->controlData, controlData, std::min(room, size));
    if (params->status & PARAMS_CONTROLDATASIZE)
        params->controlDataSize = size;
    return 1;
}
