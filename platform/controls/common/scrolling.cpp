#include "platform/controls/common/scrolling.h"
#include "platform/controls/scrollbar.h"
#include <algorithm>

WindowHandle makeScrollBar(WindowHandle control, bool isVertical, PartReport report)
{
    const uint32_t direction = isVertical ? SBS_VERT : SBS_HORZ;
    const WindowHandle bar = WinCreateWindow(
        control, className(CLASS_SCROLLBAR), "", direction | WS_CLIPSIBLINGS, 0, 0, 0, 0, control,
        WINDOW_TOP, isVertical ? 1 : 2, nullptr, nullptr);
    makePart(bar, report);
    return bar;
}

void putScrollBar(WindowHandle bar, const PelRect& place, bool isShown)
{
    WinSetWindowPos(bar, 0, place.left, place.bottom, widthOf(place), heightOf(place),
                    POS_MOVE | POS_SIZE);
    WinShowWindow(bar, isShown);
    WinEnableWindow(bar, WinIsWindowEnabled(WinQueryWindow(bar, QW_PARENT)));
}
