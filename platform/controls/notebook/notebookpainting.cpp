// Where the parts of a notebook are, and how they look.
#include "platform/controls/common/scrolling.h"
#include "platform/controls/notebook/notebookparts.h"
#include "platform/graphics/graphics.h"
#include "platform/graphics/pels/area.h"
#include <algorithm>

namespace notebook {

static Side sideOf(WindowHandle window)
{
    const uint32_t style = windowStyle(window);
    return style & BKS_MAJORTABRIGHT    ? Side::right
           : style & BKS_MAJORTABLEFT   ? Side::left
           : style & BKS_MAJORTABBOTTOM ? Side::bottom
                                        : Side::top;
}

// Beside the page on top, for the outer half of the rings.
static int32_t ringRoom() { return scaled(4); }

static Side opposite(Side side) { return static_cast<Side>((static_cast<int>(side) + 2) % 4); }

// Off an area's edge.
static PelRect takeStrip(PelRect& area, Side side, int32_t thickness)
{
    PelRect strip = area;
    switch (side) {
    case Side::top:
        area.top = strip.bottom = area.top - thickness;
        break;
    case Side::right:
        area.right = strip.left = area.right - thickness;
        break;
    case Side::bottom:
        area.bottom = strip.top = area.bottom + thickness;
        break;
    case Side::left:
        area.left = strip.right = area.left + thickness;
        break;
    }
    return strip;
}

// Longer texts are cut, so that the pages keep their room.
static PelSize tabSize(SpaceHandle space, const Page& page, PelSize smallest, int32_t widest)
{
    BitmapHeaderShort header{.length = sizeof header};
    PelSize content = labelSize(space, page.tab.c_str(), TEXT_MNEMONIC);
    if (page.bitmap && GpiQueryBitmapParameters(page.bitmap, &header))
        content = {header.width, header.height};
    return {std::max(std::min(content.cx + scaled(20), widest), smallest.cx),
            std::max(std::min(content.cy + scaled(10), scaled(100)), smallest.cy)};
}

Layout::Layout(WindowHandle window, const PelRect& whole) : side(sideOf(window)), sheet(whole)
{
    constexpr uint32_t atTop = BKS_BACKPAGESTR | BKS_BACKPAGESTL;
    constexpr uint32_t atRight = BKS_BACKPAGESTR | BKS_BACKPAGESBR;
    constexpr uint32_t anywhere = atTop | atRight | BKS_BACKPAGESBL;
    const Side other = isUpright() ? hasStyle(window, atTop) ? Side::top : Side::bottom
                       : hasStyle(window, atRight) ? Side::right
                                                   : Side::left;
    const int32_t step = hasStyle(window, anywhere) ? scaled(3) : 0;
    back = {side == Side::right || other == Side::right ? step : -step,
            side == Side::top || other == Side::top ? step : -step};

    const Notebook& book = bookOf(window);
    const WindowSpace space(window);
    const size_t top = indexOf(book, book.top);
    const size_t major = top == NONE ? size_t{NONE} : tabOver(book, top, BKA_MAJOR);
    const size_t first = major == NONE ? 0 : major;
    const size_t last = top == NONE ? 0 : nextTab(book, first, BKA_MAJOR);
    takeStrip(sheet, other, depth());
    addTabs(space, book, 0, book.pages.size(), sheet, majors);
    takeStrip(sheet, side, depth());
    if (hasStyle(window, BKS_SPIRALBIND))
        takeStrip(sheet, opposite(side), ringRoom());

    inside = inset(sheet, scaled(1) + 1);
    binding = takeStrip(inside, opposite(side), scaled(8));
    addTabs(space, book, first, last, inside, minors);

    const bool needsFooter = std::ranges::any_of(book.pages, [](const Page& page) {
        return page.style & BKA_STATUSTEXTON || !(page.style & (BKA_MAJOR | BKA_MINOR));
    });
    footer = {inside.left, inside.bottom, inside.right, inside.bottom};
    if (needsFooter)
        footer.top += std::max(labelSize(space, "").cy + scaled(8), book.pageButton.cy);
    inside.bottom = footer.top;
    buttonWidth = book.pageButton.cx ? book.pageButton.cx : footer.top - footer.bottom;
}

PelRect Layout::pageButton(int32_t which) const
{
    const int32_t right = footer.right - (which > 0 ? 0 : buttonWidth);
    return {right - buttonWidth, footer.bottom, right, footer.top};
}

int32_t Layout::lengthOf(const PelRect& strip) const
{
    return isUpright() ? strip.top - strip.bottom : strip.right - strip.left;
}

// The strip's rows begin at the left or at the top.
PelRect Layout::partOf(const PelRect& strip, int32_t from, int32_t to) const
{
    return isUpright() ? PelRect{strip.left, strip.top - to, strip.right, strip.top - from}
                       : PelRect{strip.left + from, strip.bottom, strip.left + to, strip.top};
}

void Layout::addTabs(SpaceHandle space, const Notebook& book, size_t from, size_t to, PelRect& area,
                     Strip& strip) const
{
    const TabKind& kind = strip.kind == BKA_MAJOR ? book.majors : book.minors;
    const int32_t widest = scaled(isUpright() ? 120 : 200);
    int32_t thickness = 0, length = 0;
    for (size_t index = 0; index < book.pages.size(); ++index) {
        if (!(book.pages[index].style & strip.kind))
            continue;
        const PelSize size = tabSize(space, book.pages[index], kind.smallest, widest);
        thickness = std::max(thickness, isUpright() ? size.cx : size.cy);
        if (index >= from && index < to) {
            const int32_t start = length;
            length += isUpright() ? size.cy : size.cx;
            strip.tabs.push_back({index, start, length});
        }
    }
    strip.place = takeStrip(area, side, thickness);
    strip.place = partOf(strip.place, scaled(6), lengthOf(strip.place)); // beside a round corner
    strip.room = std::max(lengthOf(strip.place), 0);
    if (length > strip.room) {
        const int32_t arrow = scaled(18);
        strip.room = std::max(strip.room - 2 * arrow, 0);
        for (int32_t which : {0, 1})
            strip.arrows[which] =
                partOf(strip.place, strip.room + which * arrow, strip.room + (which + 1) * arrow);
        strip.place = partOf(strip.place, 0, strip.room);
    }
    strip.shift = std::clamp(kind.shift, 0, std::max(length - strip.room, 0));
    for (Tab& tab : strip.tabs)
        tab.place = partOf(strip.place, tab.start - strip.shift, tab.end - strip.shift);
}

const Tab* Strip::tabAt(PelPoint point) const
{
    const auto tab =
        std::ranges::find_if(tabs, [=](const Tab& tab) { return isInside(tab.place, point); });
    return isInside(place, point) && tab != tabs.end() ? &*tab : nullptr;
}

Layout layoutOf(WindowHandle window)
{
    const PelSize size = windowSize(window);
    return {window, {0, 0, size.cx, size.cy}};
}

int32_t colorOf(WindowHandle window, NotebookColor part)
{
    const int32_t own = bookOf(window).colors[part / 2];
    const bool isText = part == BKA_FOREGROUNDMAJORCOLOR || part == BKA_FOREGROUNDMINORCOLOR;
    return own != NO_COLOR_SET ? own
           : isText            ? windowColor(window, PP_FOREGROUND, SYSCLR_WINDOW_TEXT)
                               : systemColor(SYSCLR_PAGE);
}

// Of what the pages lie on.
static int32_t backgroundOf(WindowHandle window)
{
    const int32_t usual =
        mixColors(systemColor(SYSCLR_FIELD_DECORATION), systemColor(SYSCLR_PAGE), 50);
    return colorOr(window, PP_BACKGROUND, usual);
}

static int32_t edgeOf(WindowHandle window)
{
    return windowColor(window, PP_BORDER, SYSCLR_BUTTON_DARK);
}
static int32_t accentOf(WindowHandle window)
{
    return windowColor(window, PP_HILITE_BACKGROUND, SYSCLR_BUTTON_DEFAULT);
}

// Pushes the edge that touches the sheet.
static PelRect towardsSheet(PelRect place, Side side, int32_t distance)
{
    switch (side) {
    case Side::top:
        place.bottom -= distance;
        break;
    case Side::right:
        place.left -= distance;
        break;
    case Side::bottom:
        place.top += distance;
        break;
    case Side::left:
        place.right += distance;
        break;
    }
    return place;
}

static uint32_t textFlags(WindowHandle window)
{
    return hasStyle(window, BKS_TABTEXTCENTER)  ? TEXT_CENTER
           : hasStyle(window, BKS_TABTEXTRIGHT) ? TEXT_RIGHT
                                                : 0u;
}

// A tab with neither text nor picture is the owner's to draw.
static void drawTabContent(WindowHandle window, SpaceHandle space, const PelRect& place,
                           const Page& page, int32_t color)
{
    if (page.bitmap)
        return drawPicture(space, place, page.bitmap);
    if (!page.tab.empty())
        return drawLabel(space, place, page.tab.c_str(), color, TEXT_MNEMONIC | textFlags(window));
    const OwnerItem record{.window = window, .space = space, .rectangle = place, .handle = page.id};
    WinSendMsg(WinQueryWindow(window, QW_OWNER), WM_DRAWITEM, WinQueryWindowUShort(window, QWS_ID),
               reinterpret_cast<MessageWord>(&record));
}

// A bar along the outer edge.
static PelRect markPlace(const PelRect& tab, Side side)
{
    const int32_t line = scaled(1), end = scaled(6);
    PelRect mark = inset(tab, line);
    if (side == Side::top || side == Side::bottom)
        mark = {tab.left + end, mark.bottom, tab.right - end, mark.top};
    else
        mark = {mark.left, tab.bottom + end, mark.right, tab.top - end};
    return takeStrip(mark, side, 2 * line);
}

static void drawFocus(WindowHandle window, SpaceHandle space, const PelRect& place, int32_t ground)
{
    const int32_t accent = accentOf(window);
    drawPlate(space, inset(place, scaled(5)), scaled(2), NO_COLOR, mixColors(ground, accent, 60));
}

// Major tabs are open to the pages behind them, the current one to the page on top. Minor tabs lie
// on the page.
static void drawTabPlate(WindowHandle window, SpaceHandle space, const Layout& layout,
                         const Strip& strip, const PelRect& tab, bool isCurrent, int32_t ground)
{
    const bool isMajor = strip.kind == BKA_MAJOR, isCut = hasStyle(window, BKS_POLYGONTABS);
    const int32_t corner = isCut || hasStyle(window, BKS_ROUNDEDTABS) ? scaled(7) : 0;
    const int32_t gap = scaled(2), bridge = isCurrent ? layout.depth() + scaled(1) : 0;
    PelRect plate = isMajor && isCurrent ? tab : inset(tab, gap), room = strip.place;
    if (isMajor) {
        plate = towardsSheet(plate, layout.side, bridge + corner + 2 * gap);
        room = towardsSheet(room, layout.side, bridge);
    }
    const Clip clip(space, room);
    drawPlate(space, plate, corner, ground,
              isMajor || !isCurrent ? edgeOf(window) : accentOf(window),
              isCut ? Corner::cut : Corner::round);
}

static void drawTab(WindowHandle window, SpaceHandle space, const Layout& layout,
                    const Strip& strip, const Tab& tab, bool isCurrent)
{
    const Page page = bookOf(window).pages[tab.page];
    const bool isMajor = strip.kind == BKA_MAJOR;
    const int32_t ground =
        colorOf(window, isMajor ? BKA_BACKGROUNDMAJORCOLOR : BKA_BACKGROUNDMINORCOLOR);
    const int32_t ink =
        colorOf(window, isMajor ? BKA_FOREGROUNDMAJORCOLOR : BKA_FOREGROUNDMINORCOLOR);
    drawTabPlate(window, space, layout, strip, tab.place, isCurrent, ground);

    const Clip clip(space, strip.place);
    if (isCurrent && isMajor) {
        const PelRect mark = markPlace(tab.place, layout.side);
        WinFillRect(space, &mark, accentOf(window));
    }
    if (isCurrent && (isMajor || layout.majors.tabs.empty()) &&
        WinQueryFocus(WINDOW_DESKTOP) == window)
        drawFocus(window, space, tab.place, ground);
    const int32_t padding = scaled(9);
    drawTabContent(
        window, space,
        {tab.place.left + padding, tab.place.bottom, tab.place.right - padding, tab.place.top},
        page, ink);
}

static void drawArrows(WindowHandle window, SpaceHandle space, const Layout& layout,
                       const Strip& strip)
{
    const bool isUpright = layout.isUpright();
    const int32_t ground =
        strip.kind == BKA_MAJOR ? backgroundOf(window) : colorOf(window, BKA_BACKGROUNDPAGECOLOR);
    const int32_t ink = windowColor(window, PP_FOREGROUND, SYSCLR_WINDOW_TEXT);
    const bool canScroll[] = {strip.shift > 0, strip.shift + strip.room < strip.tabs.back().end};
    const int32_t glyphs[] = {isUpright ? SYSBITMAP_UP : SYSBITMAP_LEFT,
                              isUpright ? SYSBITMAP_DOWN : SYSBITMAP_RIGHT};
    for (int which : {0, 1})
        drawGlyph(space, strip.arrows[which], glyphs[which],
                  mixColors(ground, ink, canScroll[which] ? 80 : 25));
}

static void drawPageButton(WindowHandle window, SpaceHandle space, const PelRect& place,
                           SystemBitmap glyph, bool isEnabled, bool hasFocus)
{
    const int32_t face = systemColor(SYSCLR_BUTTON_FACE);
    drawPlate(space, inset(place, scaled(1)), scaled(4), face,
              hasFocus ? accentOf(window) : edgeOf(window));
    drawGlyph(space, place, glyph,
              mixColors(face, systemColor(SYSCLR_MENU_TEXT), isEnabled ? 100 : 30));
}

static void drawFooter(WindowHandle window, SpaceHandle space, const Layout& layout)
{
    Notebook& book = bookOf(window);
    const Page* page = findPage(book, book.top);
    if (!page || layout.footer.top == layout.footer.bottom)
        return;
    const int32_t ink = colorOf(window, BKA_FOREGROUNDMAJORCOLOR);
    PelRect words = layout.footer;
    words.left += scaled(6);
    words.right = layout.pageButton(-1).left - scaled(6);
    if (page->style & BKA_STATUSTEXTON && words.left < words.right)
        drawLabel(space, words, page->status.c_str(), ink,
                  hasStyle(window, BKS_STATUSTEXTCENTER)  ? TEXT_CENTER
                  : hasStyle(window, BKS_STATUSTEXTRIGHT) ? TEXT_RIGHT
                                                          : 0u);
    if (book.pages.size() < 2)
        return;
    const bool hasFocus = layout.majors.tabs.empty() && layout.minors.tabs.empty() &&
                          WinQueryFocus(WINDOW_DESKTOP) == window;
    drawPageButton(window, space, layout.pageButton(-1), SYSBITMAP_LEFT,
                   page != &book.pages.front(), hasFocus);
    drawPageButton(window, space, layout.pageButton(1), SYSBITMAP_RIGHT, page != &book.pages.back(),
                   hasFocus);
}

// Through the bound edge of the page on top.
static void drawRings(SpaceHandle space, const Layout& layout)
{
    const int32_t distance = scaled(12), thickness = scaled(3);
    const int32_t color = systemColor(SYSCLR_FRAME);
    PelRect sheet = layout.sheet;
    const PelRect row =
        towardsSheet(takeStrip(sheet, opposite(layout.side), scaled(6)), layout.side, ringRoom());
    const int32_t length = layout.lengthOf(row);
    const int32_t count = std::max(length / distance - 1, 0);
    int32_t at = (length - (count - 1) * distance - thickness) / 2;
    for (int32_t ring = 0; ring < count; ++ring, at += distance)
        drawPlate(space, layout.partOf(row, at, at + thickness), thickness / 2, color);
}

// The sheets, from the last one to the one on top, and what holds them.
static void drawSheets(WindowHandle window, SpaceHandle space, const Layout& layout)
{
    const int32_t radius = scaled(3);
    const int32_t ground = colorOf(window, BKA_BACKGROUNDPAGECOLOR);
    const int32_t edge = edgeOf(window);
    const int32_t shade = mixColors(ground, edge, 35);
    if (layout.depth())
        for (int32_t page = BACK_PAGES; page > 0; --page)
            drawPlate(space,
                      graphics::moved(layout.sheet, {page * layout.back.x, page * layout.back.y}),
                      radius, shade, edge);
    drawPlate(space, layout.sheet, radius, ground, edge);
    if (hasStyle(window, BKS_SPIRALBIND))
        drawRings(space, layout);
    else
        WinFillRect(space, &layout.binding, shade);
}

void paint(WindowHandle window)
{
    arrange(window); // the style may have changed
    if (!WinIsWindow(0, window))
        return;
    const Painting painting(window);
    const Notebook& book = bookOf(window);
    const Layout layout = layoutOf(window);
    const PelRect all = placeOf(window);
    WinFillRect(painting, &all, backgroundOf(window));
    drawSheets(window, painting, layout);
    drawFooter(window, painting, layout);
    const size_t top = indexOf(book, book.top);
    for (const Strip* strip : {&layout.majors, &layout.minors}) {
        const size_t current = tabOver(book, top, strip->kind);
        for (const Tab& tab : strip->tabs) {
            if (graphics::isEmpty(graphics::intersect(tab.place, strip->place)))
                continue;
            drawTab(window, painting, layout, *strip, tab, tab.page == current);
            if (!WinIsWindow(0, window) || book.pages.size() <= tab.page)
                return;
        }
        if (strip->isScrolled())
            drawArrows(window, painting, layout, *strip);
    }
}

}
