#include "platform/controls/scrollbar.h"
#include "platform/controls/common/pressing.h"
#include "platform/graphics/pointers.h"
#include <algorithm>
#include <utility>

namespace {

enum Part { NOTHING, BACK_ARROW, BACK_PAGE, BOX, FORTH_PAGE, FORTH_ARROW };

enum : uint32_t { FIRST_SCROLL = 300, NEXT_SCROLL = 50 }; // milliseconds

struct ScrollBar : ControlData
{
    // Not while all is in sight. A bar that doesn't tell may stand for anything.
    bool takesWheel() const override { return !data.visible || data.visible < data.total; }
    int32_t pelsScrolled(PelSize bar) const override;
    // A part with nothing to scroll only keeps its place in the list or field, which gets the mouse
    // there.
    bool isSpare() const { return report && data.last <= data.first; }
    // The program may have made the range shorter while the user holds the box.
    int32_t inRange(int32_t position) const
    {
        return std::clamp<int32_t>(position, data.first, data.last);
    }

    ScrollBarData data;
    Part pressed = NOTHING;
    int32_t pointer = 0; // where it was last, along the bar
    int32_t grip = 0;    // where the box is held, from its start
    int32_t dragged = 0; // position at the pointer
    struct
    {
        int32_t pointer, position; // at the press
    } start{};
    bool isPlaced = false; // by the owner, since this was cleared
};

bool isVertical(WindowHandle window) { return windowStyle(window) & SBS_VERT; }

// As much of one range as the part is of the whole.
int32_t proportion(int32_t range, int32_t part, int32_t whole)
{
    return whole ? static_cast<int32_t>((int64_t{range} * part + whole / 2) / whole) : 0;
}

// The bar is as long as what shows beside it. Upright, a position as high as a letter is a row, or
// too much to tell steps by. A tiny bar lies out of sight, and its owner only wants to hear the
// wheel.
int32_t ScrollBar::pelsScrolled(PelSize bar) const
{
    const int32_t length = std::max(bar.cx, bar.cy), shortest = scaled(40);
    const bool countsRows = bar.cy > bar.cx && length > scaled(8) * data.visible;
    return countsRows || length < shortest ? 0 : proportion(length, data.position, data.visible);
}

// Distances along the bar, from the top or the left.
struct Layout
{
    int32_t length, arrow;
    bool canScroll;
    int32_t box = 0, boxLength = 0; // no length: no box, or no room for it
    int32_t travel = 0;

    explicit Layout(WindowHandle window)
    {
        const ScrollBar& bar = dataOf<ScrollBar>(window);
        const ScrollBarData& data = bar.data;
        const bool vertical = isVertical(window);
        const PelSize size = windowSize(window);
        length = vertical ? size.cy : size.cx;
        arrow = std::min(lookMetric(vertical ? SV_CYVSCROLLARROW : SV_CXHSCROLLARROW), length / 2);

        canScroll = data.last > data.first && WinIsWindowEnabled(window);
        const int32_t track = length - 2 * arrow, shortest = scaled(20);
        if (!canScroll || track <= shortest)
            return;
        boxLength = data.visible && data.total
                        ? std::clamp(proportion(track, data.visible, data.total), shortest, track)
                        : std::min(lookMetric(vertical ? SV_CYVSLIDER : SV_CXHSLIDER), track);
        travel = track - boxLength;
        box = arrow + (bar.pressed == BOX ? std::clamp(bar.pointer - bar.grip - arrow, 0, travel)
                                          : proportion(travel, data.position - data.first,
                                                       data.last - data.first));
    }

    Part partAt(int32_t at) const
    {
        if (at < 0 || at >= length)
            return NOTHING;
        if (at < arrow)
            return BACK_ARROW;
        if (at >= length - arrow)
            return FORTH_ARROW;
        if (!boxLength)
            return NOTHING;
        return at < box ? BACK_PAGE : at < box + boxLength ? BOX : FORTH_PAGE;
    }
};

int32_t alongBar(WindowHandle window, PelPoint point)
{
    return isVertical(window) ? windowSize(window).cy - 1 - point.y : point.x;
}

// ---- Drawing

// What comes from around the bar is a colour for letters, too strong for the box.
int32_t boxColor(WindowHandle window, int32_t around)
{
    const int32_t own = colorOr(window, PP_FOREGROUND, NO_COLOR, PRESPARAM_OWN);
    const int32_t letters = colorOr(window, PP_FOREGROUND, NO_COLOR);
    return own != NO_COLOR       ? own
           : letters != NO_COLOR ? mixColors(around, letters, 35)
                                 : systemColor(SYSCLR_FIELD_DECORATION);
}

// Of the arrows: that of the letters around the bar, or around the control that it is a part of.
int32_t arrowColor(WindowHandle window, int32_t around)
{
    const bool isForBox = colorOr(window, PP_FOREGROUND, NO_COLOR, PRESPARAM_OWN) != NO_COLOR;
    const int32_t usual = inkOn(around);
    while (isPart(window))
        window = WinQueryWindow(window, QW_OWNER);
    const WindowHandle outside = WinQueryWindow(window, QW_PARENT);
    const int32_t letters = isForBox ? usual : colorOr(outside, PP_FOREGROUND, usual);
    return isSeenOn(around, letters) ? letters : usual;
}

struct Painter
{
    WindowHandle window;
    SpaceHandle space;
    const PelSize size = windowSize(window);
    const ScrollBar& bar = dataOf<ScrollBar>(window);
    const int32_t around =
        bar.report ? fadedGround(WinQueryWindow(window, QW_PARENT),
                                 windowColor(window, PP_BACKGROUND, SYSCLR_FIELD_BACKGROUND))
                   : groundColor(window);
    const int32_t ink = arrowColor(window, around);
    const int32_t ground = mixColors(around, ink, 4);
    const int32_t box = boxColor(window, around);

    PelRect place(int32_t from, int32_t to) const
    {
        return isVertical(window) ? PelRect{0, size.cy - to, size.cx, size.cy - from}
                                  : PelRect{from, 0, to, size.cy};
    }

    // Of the box or an arrow's glyph while it is pressed. Parts of lists and fields leave that
    // colour to the texts there.
    int32_t highlighted(Part part, int32_t color) const
    {
        return bar.pressed != part || bar.report ? color
                                                 : colorOr(window, PP_HILITE_FOREGROUND, color);
    }

    // More of the ink the more the part is in use.
    int32_t shade(Part part, int32_t color, int32_t whenHot, int32_t whenPressed) const
    {
        const bool isHot = bar.hot == part && (!bar.pressed || bar.pressed == part);
        return mixColors(color, ink, bar.pressed == part ? whenPressed : isHot ? whenHot : 0);
    }

    void drawArrow(Part part, const PelRect& where, int32_t glyph, bool canScroll) const
    {
        if (canScroll)
            WinFillRect(space, &where, shade(part, ground, 8, 18));
        drawGlyph(space, where, glyph,
                  highlighted(part, mixColors(ground, ink, canScroll ? 70 : 25)));
    }

    void drawBox(const Layout& layout) const
    {
        const int32_t margin = scaled(3);
        PelRect where = place(layout.box, layout.box + layout.boxLength);
        (isVertical(window) ? where.left : where.bottom) += margin;
        (isVertical(window) ? where.right : where.top) -= margin;
        const int32_t thickness = std::min(widthOf(where), heightOf(where));
        drawPlate(space, where, thickness / 2, highlighted(BOX, shade(BOX, box, 20, 40)));
    }
};

void paint(WindowHandle window)
{
    const Layout layout(window);
    const bool vertical = isVertical(window), canScroll = layout.canScroll;
    const Painting painting(window);
    const Painter painter{window, painting};
    const PelRect all = painter.place(0, layout.length);
    if (painter.bar.isSpare()) {
        WinFillRect(painting, &all, painter.around);
        return;
    }
    WinFillRect(painting, &all, painter.ground);
    painter.drawArrow(BACK_ARROW, painter.place(0, layout.arrow),
                      vertical ? SYSBITMAP_UP : SYSBITMAP_LEFT, canScroll);
    painter.drawArrow(FORTH_ARROW, painter.place(layout.length - layout.arrow, layout.length),
                      vertical ? SYSBITMAP_DOWN : SYSBITMAP_RIGHT, canScroll);
    if (layout.boxLength)
        painter.drawBox(layout);
    const bool isFocused = WinQueryFocus(WINDOW_DESKTOP) == window;
    drawPlate(painting, all, 0, NO_COLOR,
              isFocused ? accentOf(window, painter.around) : ownBorderColor(window, NO_COLOR));
}

// ---- Scrolling

void report(WindowHandle window, ScrollCode code, int32_t position = 0)
{
    if (reportAsPart(window, code, position))
        return;
    WinSendMsg(WinQueryWindow(window, QW_OWNER), isVertical(window) ? WM_VSCROLL : WM_HSCROLL,
               WinQueryWindowUShort(window, QWS_ID), halves(static_cast<uint32_t>(position), code));
}

void reportStep(WindowHandle window)
{
    switch (dataOf<ScrollBar>(window).pressed) {
    case BACK_ARROW:
        return report(window, SCROLL_LINEUP);
    case FORTH_ARROW:
        return report(window, SCROLL_LINEDOWN);
    case BACK_PAGE:
        return report(window, SCROLL_PAGEUP);
    case FORTH_PAGE:
        return report(window, SCROLL_PAGEDOWN);
    default:
        return;
    }
}

void press(WindowHandle window, PelPoint point)
{
    WinDefWindowProc(window, WM_BUTTON1DOWN, 0, 0);
    if (!WinIsWindow(0, window))
        return;
    ScrollBar& bar = dataOf<ScrollBar>(window);
    const Layout layout(window);
    bar.pointer = alongBar(window, point);
    bar.grip = bar.pointer - layout.box;
    bar.dragged = bar.data.position;
    bar.start = {bar.pointer, bar.data.position};
    bar.pressed = layout.canScroll ? layout.partAt(bar.pointer) : NOTHING;
    if (!bar.pressed)
        return;
    holdPointer(window);
    redraw(window);
    if (bar.pressed == BOX)
        return;
    WinStartTimer(0, window, REPEAT_TIMER, FIRST_SCROLL);
    reportStep(window);
}

// The owner moves the box to where it was dropped, as on every step; else it goes there now.
void drop(WindowHandle window)
{
    ScrollBar& bar = dataOf<ScrollBar>(window);
    bar.isPlaced = false;
    bar.dragged = bar.inRange(bar.dragged);
    report(window, SCROLL_POSITION, bar.dragged);
    if (WinIsWindow(0, window) && !bar.isPlaced && bar.data.position != bar.dragged)
        WinSendMsg(window, SBM_SETPOS, static_cast<MessageWord>(bar.dragged), 0);
}

void release(WindowHandle window)
{
    const Part pressed = std::exchange(dataOf<ScrollBar>(window).pressed, NOTHING);
    if (!pressed)
        return;
    WinStopTimer(0, window, REPEAT_TIMER);
    releasePointer(window);
    redraw(window);
    pressed == BOX ? drop(window) : report(window, SCROLL_END);
}

void drag(WindowHandle window)
{
    ScrollBar& bar = dataOf<ScrollBar>(window);
    const Layout layout(window);
    // Many positions may share a pel: where the user has pressed it stands for the one he had.
    const int32_t position =
        bar.pointer == bar.start.pointer
            ? bar.inRange(bar.start.position)
            : bar.data.first + proportion(bar.data.last - bar.data.first, layout.box - layout.arrow,
                                          layout.travel);
    redraw(window);
    if (std::exchange(bar.dragged, position) != position)
        report(window, SCROLL_TRACK, position);
}

void follow(WindowHandle window, PelPoint point)
{
    ScrollBar& bar = dataOf<ScrollBar>(window);
    if (!holdsPointer(window))
        release(window);
    if (!WinIsWindow(0, window))
        return;
    bar.pointer = alongBar(window, point);
    if (bar.pressed == BOX)
        return drag(window);
    setHotPart(window, isInside(window, point) ? Layout(window).partAt(bar.pointer) : NOTHING);
}

// Pages stop when the box has come to the pointer.
void repeat(WindowHandle window)
{
    const ScrollBar& bar = dataOf<ScrollBar>(window);
    if (Layout(window).partAt(bar.pointer) == bar.pressed)
        reportStep(window);
}

void moveByKey(WindowHandle window, int32_t position)
{
    dataOf<ScrollBar>(window).dragged = position;
    report(window, SCROLL_TRACK, position);
    if (WinIsWindow(0, window))
        drop(window);
}

bool useKey(WindowHandle window, MessageWord flags, MessageWord p2)
{
    if (flags & (KEY_UP | KEY_ALT | KEY_CTRL) || !Layout(window).canScroll)
        return false;
    const bool vertical = isVertical(window);
    const uint16_t key = virtualKeyOf(flags, p2);
    const ScrollBarData& data = dataOf<ScrollBar>(window).data;
    if (key == VK_HOME || key == VK_END) {
        moveByKey(window, key == VK_HOME ? data.first : data.last);
        return true;
    }
    const struct
    {
        uint16_t key;
        ScrollCode step;
    } steps[] = {
        {vertical ? VK_UP : VK_LEFT, SCROLL_LINEUP},
        {vertical ? VK_DOWN : VK_RIGHT, SCROLL_LINEDOWN},
        {VK_PAGEUP, SCROLL_PAGEUP},
        {VK_PAGEDOWN, SCROLL_PAGEDOWN},
    };
    const auto step = std::ranges::find(steps, key, [](const auto& each) { return each.key; });
    if (step == std::end(steps))
        return false;
    report(window, step->step);
    if (WinIsWindow(0, window))
        report(window, SCROLL_END);
    return true;
}

// ---- What programs set

void place(WindowHandle window, int32_t position)
{
    ScrollBar& bar = dataOf<ScrollBar>(window);
    ScrollBarData& data = bar.data;
    bar.isPlaced = true;
    const int32_t allowed = bar.inRange(position);
    if (std::exchange(data.position, static_cast<uint16_t>(allowed)) != allowed)
        redraw(window);
}

void setRange(WindowHandle window, uint16_t first, uint16_t last)
{
    ScrollBarData& data = dataOf<ScrollBar>(window).data;
    data.first = first;
    data.last = std::max(first, last);
    redraw(window);
}

bool setData(WindowHandle window, const ScrollBarData* from)
{
    if (!from || from->size < sizeof *from)
        return false;
    ScrollBarData& data = dataOf<ScrollBar>(window).data;
    data = *from;
    data.size = sizeof data;
    setRange(window, data.first, data.last);
    place(window, data.position);
    return true;
}

void create(WindowHandle window, const ScrollBarData* data)
{
    setData(window, data);
    const bool vertical = isVertical(window);
    PelSize size = windowSize(window);
    int32_t& thickness = vertical ? size.cx : size.cy;
    if (thickness || !(windowStyle(window) & SBS_AUTOSIZE))
        return;
    thickness = lookMetric(vertical ? SV_CXVSCROLL : SV_CYHSCROLL);
    WinSetWindowPos(window, 0, 0, 0, size.cx, size.cy, POS_SIZE);
}

}

static MessageWord scrollBarProcedure(WindowHandle window, uint32_t message, MessageWord p1,
                                      MessageWord p2)
{
    ScrollBarData& data = dataOf<ScrollBar>(window).data;
    switch (message) {
    case WM_CREATE:
        create(window, reinterpret_cast<const ScrollBarData*>(p1));
        return 0;
    case WM_PAINT:
        paint(window);
        return 0;
    case WM_SETWINDOWPARAMS:
        return setParams(window, p1, setData);
    case WM_QUERYWINDOWPARAMS:
        return queryParams(window, p1, &data, sizeof data);
    case SBM_SETSCROLLBAR:
        setRange(window, lowHalf(p2), highHalf(p2));
        place(window, static_cast<int32_t>(p1));
        return 1;
    case SBM_SETPOS:
        place(window, static_cast<int32_t>(p1));
        return 1;
    case SBM_QUERYPOS:
        return data.position;
    case SBM_QUERYRANGE:
        return halves(data.first, data.last);
    case SBM_SETTHUMBSIZE:
        data.visible = lowHalf(p1);
        data.total = highHalf(p1);
        redraw(window);
        return 1;
    case WM_HITTEST:
        return signedWord(dataOf<ScrollBar>(window).isSpare() ? HIT_TRANSPARENT : HIT_NORMAL);
    case WM_QUERYDLGCODE:
        // Else the arrow keys that lead from control to control would end there.
        if (!(windowStyle(window) & WS_TABSTOP))
            return DLGC_STATIC;
        break;
    }
    return pressingProcedure(window, message, p1, p2,
                             {press, release, follow, repeat, useKey, NEXT_SCROLL});
}

static constinit WindowClass scrollBarClass{
    .number = CLASS_SCROLLBAR, .procedure = scrollBarProcedure, .makeData = makeData<ScrollBar>};
ADD_WINDOW_CLASS(scrollBarClass)
