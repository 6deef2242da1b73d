#include "platform/controls/common/scrolling.h"
#include "platform/controls/scrollbar.h"
#include <algorithm>

WindowHandle makeScrollBar(WindowHandle control, bool isVertical, PartReport report)
{
    const WindowHandle bar =
        WinCreateWindow(control, className(CLASS_SCROLLBAR), "", isVertical ? SBS_VERT : SBS_HORZ,
                        0, 0, 0, 0, control, WINDOW_TOP, isVertical ? 1 : 2, nullptr, nullptr);
    makePart(bar, report);
    return bar;
}

void putScrollBar(WindowHandle bar, const PelRect& place, bool isShown)
{
    WinSetWindowPos(bar, 0, place.left, place.bottom, std::max(place.right - place.left, 0),
                    std::max(place.top - place.bottom, 0), POS_MOVE | POS_SIZE);
    WinShowWindow(bar, isShown);
    WinEnableWindow(bar, WinIsWindowEnabled(WinQueryWindow(bar, QW_PARENT)));
}

void Scrolling::show(WindowHandle bar) const
{
    auto part = [this](int32_t value) {
        return static_cast<uint32_t>(std::max(value, 0) / unit());
    };
    WinSendMsg(bar, SBM_SETSCROLLBAR, part(position), halves(0, part(last)));
    WinSendMsg(bar, SBM_SETTHUMBSIZE, halves(std::max(part(visible), 1u), part(last + visible)), 0);
}

int32_t Scrolling::after(uint32_t code, int32_t reported) const
{
    const int32_t page = std::max(visible - line, line);
    const int32_t steps[] = {0, -line, line, -page, page};
    int32_t wanted = position;
    if (code == SCROLL_TRACK || code == SCROLL_POSITION)
        wanted = reported == last / unit() ? last : reported * unit();
    else if (code < std::size(steps))
        wanted += steps[code];
    return std::clamp(wanted, 0, std::max(last, 0));
}

Clip::Clip(SpaceHandle space, const PelRect& place)
    : space(space), before(GpiQueryClipRegion(space)), region(GpiCreateRegion(space, 1, &place))
{
    if (before)
        GpiCombineRegion(space, region, region, before, COMBINE_AND);
    GpiSetClipRegion(space, region, nullptr);
}

Clip::~Clip()
{
    GpiSetClipRegion(space, before, nullptr);
    GpiDestroyRegion(space, region);
}
