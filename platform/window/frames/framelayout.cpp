// Where the parts of a frame lie, and what shows between them.
#include "platform/graphics/pels/area.h"
#include "platform/window/drawing.h"
#include "platform/window/frames/frame.h"
#include "platform/window/frames/framebuttons.h"
#include "platform/window/frames/titlebar.h"
#include "platform/window/menus/menu.h"
#include "platform/window/windows/focus.h"
#include "platform/window/windows/positions.h"
#include <algorithm>
#include <utility>

namespace {

// Strips along the client; 0 for those that don't exist.
struct Strips
{
    int32_t title, menu, vertical, horizontal;
};

WindowHandle part(WindowHandle frame, FramePart id) { return WinWindowFromID(frame, id); }

int32_t menuHeight(WindowHandle frame, int32_t rowWidth)
{
    const WindowHandle menu = part(frame, FID_MENU);
    const PelSize now = windowSize(menu);
    if (!Menu::of(menu))
        return now.cy;
    const auto* data = dynamic_cast<const Frame*>(classData(frame));
    const int32_t width = std::max(rowWidth - (data ? data->besideMenu : 0), 0);
    const int32_t height = layOutMenu(menu, {.cx = width}).cy;
    if (width != now.cx)
        layOutMenu(menu, now); // the frame may only have been asked, and stay as it is
    return height;
}

Strips stripsOf(WindowHandle frame, int32_t width)
{
    const bool hasTitle =
        part(frame, FID_TITLEBAR) || part(frame, FID_SYSMENU) || part(frame, FID_MINMAX);
    auto metric = [](SystemMetric number) { return WinQuerySysValue(WINDOW_DESKTOP, number); };
    return {hasTitle ? titleHeight(frame) : 0, menuHeight(frame, width),
            part(frame, FID_VERTSCROLL) ? metric(SV_CXVSCROLL) : 0,
            part(frame, FID_HORZSCROLL) ? metric(SV_CYHSCROLL) : 0};
}

// Cuts strips off a rectangle; the last ones may find nothing left.
struct Cutter
{
    PelRect rest;

    PelRect top(int32_t height)
    {
        PelRect strip = rest;
        strip.bottom = rest.top = std::max(rest.top - height, rest.bottom);
        return strip;
    }
    PelRect bottom(int32_t height)
    {
        PelRect strip = rest;
        strip.top = rest.bottom = std::min(rest.bottom + height, rest.top);
        return strip;
    }
    PelRect left(int32_t width)
    {
        PelRect strip = rest;
        strip.right = rest.left = std::min(rest.left + width, rest.right);
        return strip;
    }
    PelRect right(int32_t width)
    {
        PelRect strip = rest;
        strip.left = rest.right = std::max(rest.right - width, rest.left);
        return strip;
    }
};

PelRect insideBorder(WindowHandle frame)
{
    const PelSize size = windowSize(frame), border = borderOf(frame);
    return {border.cx, border.cy, std::max(size.cx - border.cx, border.cx),
            std::max(size.cy - border.cy, border.cy)};
}

}

PelSize borderOf(WindowHandle window)
{
    const uint32_t style = windowStyle(window);
    if (style & WS_MAXIMIZED && !(style & WS_MINIMIZED))
        return {0, 0};
    const auto* frame = dynamic_cast<const Frame*>(classData(window));
    if (frame && frame->border)
        return *frame->border;
    if (style & FS_SIZEBORDER) {
        const int32_t width = WinQuerySysValue(WINDOW_DESKTOP, SV_CXSIZEBORDER);
        return {width, width};
    }
    if (style & (FS_DLGBORDER | FS_BORDER))
        return {WinQuerySysValue(WINDOW_DESKTOP, SV_CXBORDER),
                WinQuerySysValue(WINDOW_DESKTOP, SV_CYBORDER)};
    return {0, 0};
}

size_t countParts(WindowHandle frame)
{
    size_t count = 0;
    for (int id = FID_SYSMENU; id <= FID_CLIENT; ++id)
        count += part(frame, static_cast<FramePart>(id)) != 0;
    return count;
}

size_t placeParts(WindowHandle frame, WindowPosition* records, PelRect* client)
{
    Cutter cutter{insideBorder(frame)};
    const Strips strips = stripsOf(frame, widthOf(cutter.rest));
    Cutter title{cutter.top(strips.title)};
    const PelRect menu = cutter.top(strips.menu);
    PelRect vertical = cutter.right(strips.vertical), horizontal = cutter.bottom(strips.horizontal);
    vertical.bottom = horizontal.top;

    size_t count = 0;
    auto place = [&](FramePart id, const PelRect& r) {
        if (WindowHandle window = part(frame, id))
            records[count++] = positionAt(r, window);
    };
    if (part(frame, FID_SYSMENU))
        place(FID_SYSMENU, title.left(strips.title));
    if (const WindowHandle buttons = part(frame, FID_MINMAX))
        place(FID_MINMAX, title.right(frameButtonsWidth(buttons)));
    place(FID_TITLEBAR, title.rest);
    place(FID_MENU, menu);
    place(FID_VERTSCROLL, vertical);
    place(FID_HORZSCROLL, horizontal);
    place(FID_CLIENT, cutter.rest);
    if (client)
        *client = cutter.rest;
    return count;
}

void calculateRect(WindowHandle frame, PelRect& r, bool toClient)
{
    const PelSize border = borderOf(frame);
    r = bounded(r);
    if (toClient) {
        const Strips strips = stripsOf(frame, widthOf(r) - 2 * border.cx);
        Cutter cutter{r};
        cutter.left(border.cx);
        cutter.right(border.cx + strips.vertical);
        cutter.top(border.cy + strips.title + strips.menu);
        cutter.bottom(border.cy + strips.horizontal);
        r = cutter.rest;
    } else {
        const Strips scrollBars = stripsOf(frame, widthOf(r));
        const Strips strips = stripsOf(frame, widthOf(r) + scrollBars.vertical);
        r = {r.left - border.cx, r.bottom - border.cy - strips.horizontal,
             r.right + border.cx + strips.vertical, r.top + border.cy + strips.title + strips.menu};
    }
}

// By messages, so that a program can add windows of its own to the parts.
static std::vector<WindowPosition> askForPlaces(WindowHandle frame)
{
    // A part may come up between the two questions.
    constexpr size_t parts = FID_CLIENT - FID_SYSMENU + 1;
    const size_t announced = lowHalf(WinSendMsg(frame, WM_QUERYFRAMECTLCOUNT, 0, 0));
    std::vector<WindowPosition> records(announced + parts);
    const size_t filled =
        WinSendMsg(frame, WM_FORMATFRAME, reinterpret_cast<MessageWord>(records.data()), 0);
    records.resize(std::min(filled, records.size()));
    return records;
}

// Notes what other windows take of the menu bar's row. True: its height was made for another room.
static bool noteBesideMenu(WindowHandle frame, const std::vector<WindowPosition>& records)
{
    auto* data = dynamic_cast<Frame*>(classData(frame));
    const WindowHandle menu = part(frame, FID_MENU);
    const auto record = std::ranges::find(records, menu, &WindowPosition::window);
    if (!data || !menu || record == records.end())
        return false;
    const int32_t beside = widthOf(insideBorder(frame)) - record->cx;
    return std::exchange(data->besideMenu, beside) != beside;
}

void formatFrame(WindowHandle frame)
{
    std::vector<WindowPosition> records = askForPlaces(frame);
    if (noteBesideMenu(frame, records))
        records = askForPlaces(frame);
    WinSetMultWindowPos(0, records.data(), static_cast<uint32_t>(records.size()));
    WinInvalidateRect(frame, nullptr, false);
}

void paintFrame(WindowHandle frame)
{
    const TitleColors colors(frame);
    const int32_t ground =
        windowColor(frame, PP_BACKGROUND, isDialog(frame) ? SYSCLR_DIALOG : SYSCLR_WINDOW);
    const int32_t outline = windowColor(frame, PP_BORDER, SYSCLR_FRAME);
    const PelSize border = borderOf(frame);
    const PelRect all = placeOf(frame), inside = insideBorder(frame);

    const Painting painting(frame);
    if (border.cx || border.cy) {
        WinFillRect(painting, &all, colors.ground);
        drawPlate(painting, all, 0, NO_COLOR,
                  isActive(frame) ? outline : mixColors(outline, colors.ground, 45));
    }
    WinFillRect(painting, &inside, ground);
}
