// Where the parts of a list box are, and how they look.
#include "platform/controls/lists/listparts.h"
#include "platform/graphics/graphics.h"

namespace list {

bool isInUse(WindowHandle window)
{
    const WindowHandle focus = WinQueryFocus(WINDOW_DESKTOP);
    return focus == window ||
           (isPart(window) && WinQueryWindow(focus, QW_OWNER) == WinQueryWindow(window, QW_OWNER));
}

int32_t rowHeight(WindowHandle window)
{
    ListBox& list = dataOf<ListBox>(window);
    if (!list.fontHeight)
        list.fontHeight = ::rowHeight(WindowSpace(window), list.needsHighRows);
    return list.itemHeight ? list.itemHeight : list.fontHeight;
}

Rows::Rows(WindowHandle window) : height(rowHeight(window))
{
    const ListBox& list = dataOf<ListBox>(window);
    const PelSize size = windowSize(window);
    const auto roomOf = [](WindowHandle bar, int32_t metric) {
        return hasStyle(bar, WS_VISIBLE) ? lookMetric(metric) : 0;
    };
    area = {edge(), edge() + roomOf(list.horizontal, SV_CYHSCROLL),
            size.cx - edge() - roomOf(list.vertical, SV_CXVSCROLL), size.cy - edge()};
    top = std::clamp(list.top, 0, lastTop(list.count()));
}

static int32_t padding() { return scaled(4); }

int32_t widest(WindowHandle window)
{
    const WindowSpace space(window);
    int32_t width = 0;
    for (Item* item : dataOf<ListBox>(window).items) {
        if (item->width < 0)
            item->width = labelSize(space, item->text.c_str()).cx;
        width = std::max(width, item->width);
    }
    return width + 2 * padding();
}

Scrolling scrollingOf(WindowHandle window)
{
    const Rows rows(window);
    return {rows.top, rows.lastTop(dataOf<ListBox>(window).count()), rows.whole()};
}

Scrolling sidewaysScrollingOf(WindowHandle window)
{
    const int32_t room = std::max(widthOf(Rows(window).area), 0);
    const int32_t spare = std::max(widest(window) - room, 0);
    return {std::min(dataOf<ListBox>(window).shift, spare), spare, room, scaled(16)};
}

void arrange(WindowHandle window)
{
    ListBox& list = dataOf<ListBox>(window);
    const PelSize size = windowSize(window);
    const int32_t right = size.cx - edge(), top = size.cy - edge();
    int32_t left = right, bottom = edge();
    bool isLong = false, isWide = false;
    for (int pass = 0; pass < 2; ++pass) { // each bar takes room that the items may need then
        isLong = list.count() > std::max((top - bottom) / rowHeight(window), 1);
        left = right - (isLong ? lookMetric(SV_CXVSCROLL) : 0);
        isWide = hasStyle(window, LS_HORZSCROLL) && widest(window) > std::max(left - edge(), 0);
        bottom = edge() + (isWide ? lookMetric(SV_CYHSCROLL) : 0);
    }
    putScrollBar(list.horizontal, {edge(), edge(), left, bottom}, isWide);
    putScrollBar(list.vertical, {left, bottom, right, top}, isLong);

    list.top = Rows(window).top;
    list.shift = isWide ? sidewaysScrollingOf(window).position : 0;
    scrollingOf(window).show(list.vertical);
    if (isWide)
        sidewaysScrollingOf(window).show(list.horizontal);
}

// Where the keyboard is. An item that is the only one selected tells that by itself.
static bool showsCursor(WindowHandle window, int32_t index)
{
    ListBox& list = dataOf<ListBox>(window);
    return index == list.cursor && list.find(index) && isInUse(window) &&
           (!list.find(index)->isSelected ||
            std::ranges::count(list.items, true, &Item::isSelected) > 1);
}

static void invert(SpaceHandle space, const PelRect& place)
{
    const PelPoint corner{place.left, place.bottom}, opposite{place.right - 1, place.top - 1};
    GpiSetMix(space, MIX_INVERT);
    GpiSetPattern(space, PATTERN_SOLID);
    GpiMove(space, &corner);
    GpiBox(space, SHAPE_FILL, &opposite, 0, 0);
    GpiSetMix(space, MIX_OVERPAINT);
}

OwnerAnswer askOwner(WindowHandle window, SpaceHandle space, int32_t index, bool wasSelected)
{
    const Item& item = *dataOf<ListBox>(window).find(index);
    OwnerItem record{.window = window,
                     .space = space,
                     .state = item.isSelected,
                     .oldState = wasSelected,
                     .rectangle = Rows(window).place(index),
                     .item = index,
                     .handle = item.handle};
    const bool isDrawn =
        WinSendMsg(WinQueryWindow(window, QW_OWNER), WM_DRAWITEM,
                   WinQueryWindowUShort(window, QWS_ID), reinterpret_cast<MessageWord>(&record));
    return {isDrawn, isDrawn && !record.state && !record.oldState};
}

// False when the owner leaves it to the list box. Selected items are inverted unless the owner
// showed that, too.
static bool drawByOwner(WindowHandle window, SpaceHandle space, int32_t index)
{
    const bool isSelected = dataOf<ListBox>(window).find(index)->isSelected;
    const PelRect place = Rows(window).place(index);
    const OwnerAnswer answer = askOwner(window, space, index, isSelected);
    if (answer.isDrawn && isSelected && !answer.showsSelection)
        invert(space, place);
    if (answer.isDrawn && WinIsWindow(0, window) && showsCursor(window, index))
        for (const int32_t distance : {0, scaled(1)}) // a frame, whatever pen the owner has left
            invert(space, inset(place, distance));
    return answer.isDrawn;
}

static int32_t itemColor(WindowHandle window, int32_t index, int32_t ground)
{
    return dataOf<ListBox>(window).find(index)->isSelected && isInUse(window)
               ? windowColor(window, PP_HILITE_FOREGROUND, SYSCLR_HILITE_TEXT)
               : textColor(window, SYSCLR_WINDOW_TEXT, ground);
}

static void drawGround(WindowHandle window, SpaceHandle space, int32_t index, int32_t ground)
{
    ListBox& list = dataOf<ListBox>(window);
    if (!list.find(index)) // the owner, asked to draw it, has taken it away
        return;
    const PelRect place = Rows(window).place(index);
    const int32_t color = itemColor(window, index, ground);
    if (list.find(index)->isSelected) {
        int32_t accent = windowColor(window, PP_HILITE_BACKGROUND, SYSCLR_HILITE_BACKGROUND);
        if (!isInUse(window))
            accent = quietAccent(ground, accent);
        WinFillRect(space, &place, accent);
        if (showsCursor(window, index))
            drawPlate(space, inset(place, scaled(1)), 0, NO_COLOR, mixColors(accent, color, 60));
    } else {
        if (list.hot == index - list.top + 1)
            WinFillRect(space, &place, mixColors(ground, color, 8));
        if (showsCursor(window, index))
            drawPlate(space, place, 0, NO_COLOR, mixColors(ground, color, 40));
    }
}

static void drawText(WindowHandle window, SpaceHandle space, int32_t index, int32_t ground)
{
    ListBox& list = dataOf<ListBox>(window);
    if (!list.find(index))
        return;
    const char* const text = list.find(index)->text.c_str();
    const int32_t color = itemColor(window, index, ground);
    const Rows rows(window);
    const PelRect place = rows.place(index);
    // The letters of the lowest item may use what lies below it, if all of the item is there.
    const int32_t below = place.bottom < rows.area.bottom ? 0 : edge();
    const Clip clip(space, {place.left, rows.area.bottom - below, place.right, rows.area.top});
    PelRect words{place.left + padding(), place.bottom, place.right - padding(), place.top};
    const bool isAtRight = isMirrored(window);
    if (!hasStyle(window, LS_HORZSCROLL) ||
        (isAtRight && labelSize(space, text).cx <= widthOf(words)))
        return drawLabel(space, words, text, color, isAtRight ? +TEXT_RIGHT : 0u);
    words.left -= list.shift;
    WinDrawText(space, -1, text, &words, color, 0, TEXT_VCENTER);
}

// Answers whose texts are left to be drawn.
static std::vector<int32_t> drawGrounds(WindowHandle window, SpaceHandle space, int32_t ground)
{
    const Clip clip(space, Rows(window).area);
    // The owner may change the list meanwhile.
    const ListBox& list = dataOf<ListBox>(window);
    const bool isOwnerDrawn = hasStyle(window, LS_OWNERDRAW);
    std::vector<int32_t> texts;
    // Upwards: the boxes that owners draw reach a pel into the item above.
    for (int32_t index = Rows(window).top + Rows(window).whole();
         WinIsWindow(0, window) && index >= Rows(window).top; --index)
        if (index < list.count() && Rows(window).isVisible(index) &&
            (!isOwnerDrawn || !drawByOwner(window, space, index))) {
            drawGround(window, space, index, ground);
            texts.push_back(index);
        }
    return texts;
}

void paint(WindowHandle window)
{
    arrange(window);
    const Painting painting(window);
    const int32_t ground =
        fadedGround(window, windowColor(window, PP_BACKGROUND, SYSCLR_FIELD_BACKGROUND));
    drawFrame(window, painting, ground);
    // Letters may reach into the items beside theirs, so texts are drawn when all grounds are
    // there.
    for (const int32_t index : drawGrounds(window, painting, ground))
        if (WinIsWindow(0, window))
            drawText(window, painting, index, ground);
}

void redrawItem(WindowHandle window, int32_t index)
{
    const Rows rows(window);
    const PelRect place = withReach(rows.place(index), rows.height);
    if (rows.isVisible(index))
        WinInvalidateRect(window, &place, false);
}

}
