/*
 * Turns a scroll position into the coarser units of a scroll bar, and the bar's codes back into a
 * position within 0 and last.
 */
#include "platform/window/scrolling.h"
#include <algorithm>
#include <iterator>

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
    // A page keeps one line in sight: 100 visible with lines of 20 moves by 80.
    const int32_t page = std::max(visible - line, line);
    const int32_t steps[] = {0, -line, line, -page, page};
    int32_t wanted = position;
    // Division loses the remainder. With unit 10 and position 57 the bar holds 5, and 5 coming
    // back must mean 57, not 50.
    if (code == SCROLL_TRACK || code == SCROLL_POSITION)
        wanted = reported == position / unit() ? position
                 : reported == last / unit()   ? last
                                               : reported * unit();
    else if (code < std::size(steps))
        wanted += steps[code];
    return std::clamp(wanted, 0, std::max(last, 0));
}
