// Where the parts of a notebook are, and how they look.
#include "platform/controls/notebookparts.h"
#include "platform/controls/scrolling.h"
#include "platform/graphics/graphics.h"
#include <algorithm>

namespace notebook {

// Right is tested before left and left before bottom, so the first of them wins if several bits
// are set. Without any of the three the tabs are on top.
static Side sideOf(WindowHandle window)
{
    const uint32_t style = windowStyle(window);
    return style & BKS_MAJORTABRIGHT    ? Side::right
           : style & BKS_MAJORTABLEFT   ? Side::left
           : style & BKS_MAJORTABBOTTOM ? Side::bottom
                                        : Side::top;
}

static PelSize tabSize(SpaceHandle space, const Page& page, PelSize smallest)
{
    // The header's length has to be set before the query, which reads it to know which form is
    // meant. A picture counts before the text; if it can't be queried, the text's size stays in
    // force. With scaled() leaving lengths as they are, a text of 40 by 14 makes a tab of 60 by
    // 24.
    BitmapHeaderShort header{.length = sizeof header};
    PelSize content = labelSize(space, page.tab.c_str(), TEXT_MNEMONIC);
    if (page.bitmap && GpiQueryBitmapParameters(page.bitmap, &header))
        content = {header.width, header.height};
    return {std::max(content.cx + scaled(20), smallest.cx),
            std::max(content.cy + scaled(10), smallest.cy)};
}

// Each step cuts from what the one before has left: the major tabs from the whole, the frame from
// the sheet, the minor tabs from the inside and the footer from the rest. So minor tabs lie within
// the sheet, and the order can't be changed.
Layout::Layout(WindowHandle window, const PelRect& whole) : side(sideOf(window)), sheet(whole)
{
    const Notebook& book = bookOf(window);
    const WindowSpace space(window);
    const size_t top = indexOf(book, book.top);
    // Minor tabs show only for the section of the page on top. With major tabs on pages 0 and 3
    // and page 2 on top, the section is 0 to 2. Pages before the first major tab form a section
    // from page 0 on; without a page on top the range is empty.
    const size_t major = top == NONE ? size_t{NONE} : tabOver(book, top, BKA_MAJOR);
    const size_t first = major == NONE ? 0 : major;
    const size_t last = top == NONE ? 0 : nextTab(book, first, BKA_MAJOR);
    addTabs(space, book, BKA_MAJOR, 0, book.pages.size(), book.majorTab, sheet, majors);
    const int32_t frame = scaled(1) + 1;
    inside = {sheet.left + frame, sheet.bottom + frame, sheet.right - frame, sheet.top - frame};
    addTabs(space, book, BKA_MINOR, first, last, book.minorTab, inside, minors);

    // A page with neither kind of tab can't be reached by clicking a tab, so it needs the page
    // buttons as much as another one needs the status line.
    const bool needsFooter = std::ranges::any_of(book.pages, [](const Page& page) {
        return page.style & BKA_STATUSTEXTON || !(page.style & (BKA_MAJOR | BKA_MINOR));
    });
    // The footer starts without height at the lower edge and grows upwards. If no page needs it,
    // its top stays where it is and the inside loses nothing.
    footer = {inside.left, inside.bottom, inside.right, inside.bottom};
    if (needsFooter)
        footer.top += std::max(labelSize(space, "").cy + scaled(8), book.pageButton.cy);
    inside.bottom = footer.top;
}

PelRect Layout::pageButton(int32_t which) const
{
    // Both buttons are squares as high as the footer, forward at its right end and back beside it.
    // A footer 20 high that ends at 200 has them at 180 to 200 and 160 to 180.
    const int32_t size = footer.top - footer.bottom;
    const int32_t right = footer.right - (which > 0 ? 0 : size);
    return {right - size, footer.bottom, right, footer.top};
}

void Layout::addTabs(SpaceHandle space, const Notebook& book, uint16_t kind, size_t from, size_t to,
                     PelSize smallest, PelRect& area, std::vector<Tab>& tabs)
{
    int32_t thickness = 0, length = 0;
    // The thickness comes from every page with such a tab, even outside the range, so the sheet
    // keeps its size when the user turns to another section. For now left and right of a tab's
    // place hold its start and end along the strip; the loop below makes real places of them.
    for (size_t index = 0; index < book.pages.size(); ++index) {
        if (!(book.pages[index].style & kind))
            continue;
        const PelSize size = tabSize(space, book.pages[index], smallest);
        thickness = std::max(thickness, isUpright() ? size.cx : size.cy);
        if (index >= from && index < to) {
            const int32_t start = length;
            length += isUpright() ? size.cy : size.cx;
            tabs.push_back({index, {start, 0, length, 0}});
        }
    }
    const PelRect strip = takeStrip(area, thickness);
    const int32_t room = isUpright() ? strip.top - strip.bottom : strip.right - strip.left;
    // Start and end go through the same calculation, so neighbours still share an edge after
    // rounding. With a length of 300 and room for 200, a tab from 90 to 150 moves to 60 to 100.
    // The product is made in 64 bits so that it can't overflow. Upright strips are filled from the
    // top down.
    for (Tab& tab : tabs) { // closer together when they have no room
        auto fit = [&](int32_t at) {
            return length > room ? static_cast<int32_t>(int64_t{at} * room / length) : at;
        };
        const int32_t start = fit(tab.place.left), end = fit(tab.place.right);
        tab.place = isUpright()
                        ? PelRect{strip.left, strip.top - end, strip.right, strip.top - start}
                        : PelRect{strip.left + start, strip.bottom, strip.left + end, strip.top};
    }
}

PelRect Layout::takeStrip(PelRect& area, int32_t thickness) const
{
    // The strip begins as a copy of the area, then both get the same new edge between them. From
    // an area 0 to 100 high, 20 at the top leave 0 to 80 and a strip of 80 to 100. A thickness of
    // 0 leaves the area as it was.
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

Layout layoutOf(WindowHandle window)
{
    const PelSize size = windowSize(window);
    return {window, {0, 0, size.cx, size.cy}};
}

int32_t colorOf(WindowHandle window, NotebookColor part)
{
    // Two neighbouring values of the enumeration share one entry, so a part has to be below 12. A
    // color that was set wins; otherwise text takes the window's foreground and the rest the
    // system's page color.
    const int32_t own = bookOf(window).colors[part / 2];
    const bool isText = part == BKA_FOREGROUNDMAJORCOLOR || part == BKA_FOREGROUNDMINORCOLOR;
    return own != NO_COLOR_SET ? own
           : isText            ? windowColor(window, PP_FOREGROUND, SYSCLR_WINDOW_TEXT)
                               : systemColor(SYSCLR_PAGE);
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
    // The record lives on the stack, which is enough because WinSendMsg returns only after the
    // owner has answered. The owner may change the book or end the window meanwhile, so nothing is
    // read from either afterwards.
    const OwnerItem record{.window = window, .space = space, .rectangle = place, .handle = page.id};
    WinSendMsg(WinQueryWindow(window, QW_OWNER), WM_DRAWITEM, WinQueryWindowUShort(window, QWS_ID),
               reinterpret_cast<MessageWord>(&record));
}

// A bar along the edge that touches the sheet, or along the opposite one.
static PelRect markPlace(const PelRect& tab, Side side, bool isAtSheet)
{
    const int32_t line = scaled(1), end = scaled(5);
    PelRect mark = inset(tab, line);
    // True when the bar belongs at the lower or left edge: tabs on top touch the sheet with their
    // lower edge, those on the right with their left one. For the other two sides it is the
    // reverse.
    const bool isFirstEdge = (side == Side::top || side == Side::right) == isAtSheet;
    if (side == Side::top || side == Side::bottom) {
        mark.left = tab.left + end;
        mark.right = tab.right - end;
        (isFirstEdge ? mark.top : mark.bottom) =
            isFirstEdge ? mark.bottom + 2 * line : mark.top - 2 * line;
    } else {
        mark.bottom = tab.bottom + end;
        mark.top = tab.top - end;
        (isFirstEdge ? mark.right : mark.left) =
            isFirstEdge ? mark.left + 2 * line : mark.right - 2 * line;
    }
    return mark;
}

// One with the sheet that it belongs to.
static void drawCurrentMajor(SpaceHandle space, const PelRect& place, Side side, int32_t ground)
{
    const int32_t line = scaled(1), radius = scaled(4);
    const int32_t edge = systemColor(SYSCLR_BUTTON_DARK);
    // The plate reaches further into the sheet than the clip does, by the radius. That cuts off
    // its rounded corners there, while the one line that remains covers the sheet's frame, so tab
    // and sheet look joined.
    const Clip clip(space, towardsSheet(place, side, line));
    drawPlate(space, towardsSheet(place, side, line + radius), radius, ground, edge);
}

static void drawTab(WindowHandle window, SpaceHandle space, const Tab& tab, const Layout& layout,
                    bool isCurrent, bool isMajor)
{
    // A copy, because the owner may add or remove pages while it draws the content, which would
    // leave a reference dangling.
    const Page page = bookOf(window).pages[tab.page];
    const int32_t accent = systemColor(SYSCLR_BUTTON_DEFAULT);
    const int32_t ground =
        colorOf(window, isMajor ? BKA_BACKGROUNDMAJORCOLOR : BKA_BACKGROUNDMINORCOLOR);
    const int32_t ink =
        colorOf(window, isMajor ? BKA_FOREGROUNDMAJORCOLOR : BKA_FOREGROUNDMINORCOLOR);
    if (isCurrent) {
        if (isMajor)
            drawCurrentMajor(space, tab.place, layout.side, ground);
        // The bar is at the outer edge of a major tab, whose inner edge runs into the sheet, and
        // at the inner edge of a minor one.
        const PelRect mark = markPlace(tab.place, layout.side, !isMajor);
        WinFillRect(space, &mark, accent);
        if (isMajor && WinQueryFocus(WINDOW_DESKTOP) == window)
            drawPlate(space, inset(tab.place, scaled(4)), scaled(2), NO_COLOR,
                      mixColors(ground, accent, 60));
    }
    const int32_t padding = scaled(9);
    drawTabContent(
        window, space,
        {tab.place.left + padding, tab.place.bottom, tab.place.right - padding, tab.place.top},
        page, isCurrent ? ink : mixColors(ink, ground, 25));
}

static void drawFooter(WindowHandle window, SpaceHandle space, const Layout& layout)
{
    Notebook& book = bookOf(window);
    const Page* page = findPage(book, book.top);
    if (!page || layout.footer.top == layout.footer.bottom)
        return;
    const int32_t ink = colorOf(window, BKA_FOREGROUNDMAJORCOLOR);
    const int32_t ground = colorOf(window, BKA_BACKGROUNDPAGECOLOR);
    PelRect words = layout.footer;
    words.left += scaled(6);
    // The words end before the back button even when there is just one page and no buttons are
    // drawn.
    words.right = layout.pageButton(-1).left - scaled(6);
    if (page->style & BKA_STATUSTEXTON && words.left < words.right)
        drawLabel(space, words, page->status.c_str(), ink,
                  hasStyle(window, BKS_STATUSTEXTCENTER)  ? TEXT_CENTER
                  : hasStyle(window, BKS_STATUSTEXTRIGHT) ? TEXT_RIGHT
                                                          : 0u);
    const size_t index = indexOf(book, book.top);
    const bool canTurn[] = {index > 0, index + 1 < book.pages.size()};
    if (book.pages.size() < 2)
        return;
    drawGlyph(space, layout.pageButton(-1), SYSBITMAP_LEFT,
              mixColors(ground, ink, canTurn[0] ? 80 : 25));
    drawGlyph(space, layout.pageButton(1), SYSBITMAP_RIGHT,
              mixColors(ground, ink, canTurn[1] ? 80 : 25));
}

void paint(WindowHandle window)
{
    arrange(window); // the style may have changed
    // Arranging can end the window, and its data with it, so this is checked before the book is
    // used.
    if (!WinIsWindow(0, window))
        return;
    const Painting painting(window);
    const Notebook& book = bookOf(window);
    // The sheet is drawn before the tabs, since the current major tab has to cover a piece of its
    // frame.
    const Layout layout = layoutOf(window);
    const PelRect all = placeOf(window);
    WinFillRect(painting, &all, surroundingColor(window));
    drawPlate(painting, layout.sheet, scaled(3), colorOf(window, BKA_BACKGROUNDPAGECOLOR),
              systemColor(SYSCLR_BUTTON_DARK));
    drawFooter(window, painting, layout);
    const size_t top = indexOf(book, book.top);
    for (const auto* tabs : {&layout.majors, &layout.minors})
        for (const Tab& tab : *tabs) {
            const bool isMajor = tabs == &layout.majors;
            const bool isCurrent = tabOver(book, top, isMajor ? BKA_MAJOR : BKA_MINOR) == tab.page;
            drawTab(window, painting, tab, layout, isCurrent, isMajor);
            // The window is checked first because the book is part of its data and may be gone
            // after the owner has drawn.
            if (!WinIsWindow(0, window) || book.pages.size() <= tab.page)
                return;
        }
}

}
