// Where the parts of a notebook are.
#include "platform/controls/notebook/notebookparts.h"
#include "platform/graphics/graphics.h"
#include <algorithm>

namespace notebook {

// Works out where the parts of a notebook lie, scrolls its tabs and places the area for the page
// windows. Layout's constructor starts from the whole window and cuts strips off it from the
// outside in: major tabs, pages behind, rings, minor tabs, footer. What is left over is the area.
// A layout is a snapshot that layoutOf makes anew, while the scroll positions stay in the
// Notebook: showTab writes them there and the next layout limits them to its room. arrange carries
// the result over to the area's window and tells the owner when its size has changed.
static Side sideOf(WindowHandle window)
{
    const uint32_t style = windowStyle(window);
    return style & BKS_MAJORTABRIGHT    ? Side::right
           : style & BKS_MAJORTABLEFT   ? Side::left
           : style & BKS_MAJORTABBOTTOM ? Side::bottom
                                        : Side::top;
}

// Holds only while the enumerators go round the rectangle, so that two steps lead across: 3
// becomes (3 + 2) % 4 = 1.
static Side opposite(Side side) { return static_cast<Side>((static_cast<int>(side) + 2) % 4); }

// Takes the strip out of the area, so the order of calls decides what lies further out. Pels count
// upwards: of an area from 0 to 100 a top strip of 20 gets 80 to 100 and leaves 0 to 80.
PelRect takeStrip(PelRect& area, Side side, int32_t thickness)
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
    // A picture counts instead of the text, as it does in drawTabContent. If its size can't be
    // read, the text's stays.
    if (page.bitmap && GpiQueryBitmapParameters(page.bitmap, &header))
        content = {header.width, header.height};
    // The smallest size is applied last and so wins over the widest: with a smallest width of 300
    // and a widest of 200 the tab gets 300.
    return {std::max(std::min(content.cx + scaled(20), widest), smallest.cx),
            std::max(std::min(content.cy + scaled(10), scaled(100)), smallest.cy)};
}

Layout::Layout(WindowHandle window, const PelRect& whole) : side(sideOf(window)), sheet(whole)
{
    constexpr uint32_t atTop = BKS_BACKPAGESTR | BKS_BACKPAGESTL;
    constexpr uint32_t atRight = BKS_BACKPAGESTR | BKS_BACKPAGESBR;
    constexpr uint32_t anywhere = atTop | atRight | BKS_BACKPAGESBL;
    // The pages behind show at two edges, the one with the major tabs and this one, which always
    // lies across from it in direction.
    const Side other = isUpright() ? hasStyle(window, atTop) ? Side::top : Side::bottom
                       : hasStyle(window, atRight) ? Side::right
                                                   : Side::left;
    const int32_t step = hasStyle(window, anywhere) ? scaled(2) : 0;
    // How far the sheet behind is moved. Tabs at the top with the other edge at the right give
    // {step, step}, so it looks out above and to the right.
    back = {side == Side::right || other == Side::right ? step : -step,
            side == Side::top || other == Side::top ? step : -step};

    const Notebook& book = bookOf(window);
    const WindowSpace space(window);
    const size_t top = indexOf(book, book.top);
    const size_t major = top == NONE ? NONE : tabOver(book, top, BKA_MAJOR);
    // Minor tabs are shown for the current major section only. With pages major, minor, minor,
    // major and the third on top, this gives 0 up to 3. Pages before the first major tab form a
    // section of their own, and without a top page the range is empty.
    const size_t first = major == NONE ? 0 : major;
    const size_t last = top == NONE ? 0 : nextTab(book, first, BKA_MAJOR);
    // The major tabs are placed between these two cuts, so they lie outside the pages behind but
    // don't reach over the room kept at the other edge.
    takeStrip(sheet, other, depth());
    addTabs(space, book, 0, book.pages.size(), sheet, majors);
    takeStrip(sheet, side, depth());
    const int32_t outerHalf = hasStyle(window, BKS_SPIRALBIND) ? scaled(4) : 0;
    const int32_t innerHalf = outerHalf ? scaled(6) : 0;
    // The rings are measured on a copy, because they lie across the sheet's bound edge: at scale 1
    // they are 10 wide, 4 outside the sheet and 6 on it. The sheet itself loses just the outer 4,
    // and the inside loses the other 6 below.
    PelRect bound = sheet;
    rings = takeStrip(bound, opposite(side), outerHalf + innerHalf);
    takeStrip(sheet, opposite(side), outerHalf);

    inside = inset(sheet, scaled(1) + 1);
    takeStrip(inside, opposite(side), innerHalf);
    addTabs(space, book, first, last, inside, minors);

    // One page with a status line or without a tab is enough. Asking all pages, not the one on
    // top, keeps the area's size the same while the user turns them.
    const bool needsFooter = std::ranges::any_of(book.pages, [](const Page& page) {
        return page.style & BKA_STATUSTEXTON || !(page.style & (BKA_MAJOR | BKA_MINOR));
    });
    // Begins with no height at the bottom and grows upwards. Left empty it takes nothing from the
    // inside, and drawFooter goes by that.
    footer = {inside.left, inside.bottom, inside.right, inside.bottom};
    if (needsFooter)
        footer.top += std::max(labelSize(space, "").cy + scaled(8), book.pageButton.cy);
    inside.bottom = footer.top;
    buttonWidth = book.pageButton.cx ? book.pageButton.cx : heightOf(footer);
}

PelRect Layout::pageButton(int32_t which) const
{
    // A positive number means the button at the right end, others the one before it: with a right
    // edge of 200 and a width of 20 they are 180 to 200 and 160 to 180.
    const int32_t right = footer.right - (which > 0 ? 0 : buttonWidth);
    return {right - buttonWidth, footer.bottom, right, footer.top};
}

int32_t Layout::lengthOf(const PelRect& strip) const
{
    return isUpright() ? heightOf(strip) : widthOf(strip);
}

// The strip's rows begin at the left or at the top.
PelRect Layout::partOf(const PelRect& strip, int32_t from, int32_t to) const
{
    // Upright strips count downwards from the top while pels count upwards, so 10 to 30 in a strip
    // with its top at 100 is 70 to 90.
    return isUpright() ? PelRect{strip.left, strip.top - to, strip.right, strip.top - from}
                       : PelRect{strip.left + from, strip.bottom, strip.left + to, strip.top};
}

void Layout::addTabs(SpaceHandle space, const Notebook& book, size_t from, size_t to, PelRect& area,
                     Strip& strip) const
{
    const TabKind& kind = strip.kind == BKA_MAJOR ? book.majors : book.minors;
    const int32_t widest = labelSize(space, "").cy * (isUpright() ? 8 : 14);
    int32_t thickness = 0, length = 0;
    // All tabs of this kind count for the thickness, but only those in the range are added. So the
    // strip is as thick in one section as in another, and the page area doesn't jump.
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
    // The arrows take the end of the strip. At scale 1, 300 pels of tabs in a room of 194 leave
    // 158 for the tabs, with arrows at 158 to 176 and 176 to 194.
    if (length > strip.room) {
        const int32_t arrow = scaled(18);
        strip.room = std::max(strip.room - 2 * arrow, 0);
        for (int32_t which : {0, 1})
            strip.arrows[which] =
                partOf(strip.place, strip.room + which * arrow, strip.room + (which + 1) * arrow);
        strip.place = partOf(strip.place, 0, strip.room);
    }
    // The stored shift may be out of date after tabs have gone or the window has grown. With 300
    // pels of tabs in 158 it may be 142 at most. The inner max keeps the upper limit from falling
    // below 0, which std::clamp doesn't allow.
    strip.shift = std::clamp(kind.shift, 0, std::max(length - strip.room, 0));
    for (Tab& tab : strip.tabs)
        tab.place = partOf(strip.place, tab.start - strip.shift, tab.end - strip.shift);
}

const Tab* Strip::tabAt(PelPoint point) const
{
    const auto tab =
        std::ranges::find_if(tabs, [=](const Tab& tab) { return isInside(tab.place, point); });
    // Tabs scrolled out keep places beyond the strip, partly under the arrows, so the point must
    // be in the strip too. The result points into this strip and lasts no longer than it.
    return isInside(place, point) && tab != tabs.end() ? &*tab : nullptr;
}

Layout layoutOf(WindowHandle window) { return {window, placeOf(window)}; }

// Before the notebook has a size the window keeps its own, which the notebook is measured by.
void fillArea(WindowHandle window)
{
    Notebook& book = bookOf(window);
    const Page* page = findPage(book, book.top);
    const PelSize size = windowSize(book.area);
    if (page && page->window && page->style & BKA_AUTOPAGESIZE && size.cx && size.cy)
        WinSetWindowPos(page->window, 0, 0, 0, size.cx, size.cy, POS_MOVE | POS_SIZE);
}

static void showTab(WindowHandle window, const Strip& strip, const Tab& tab)
{
    Notebook& book = bookOf(window);
    int32_t& shift = (strip.kind == BKA_MAJOR ? book.majors : book.minors).shift;
    // Scrolls no further than needed. In a room of 100, a tab at 120 to 160 moves the shift from 0
    // to 60, and one at 20 to 50 moves it back to 20. For a tab longer than the room its start
    // wins.
    shift = std::min(std::max(strip.shift, tab.end - strip.room), tab.start);
    redraw(window);
}

void scrollTabs(WindowHandle window, const Strip& strip, int32_t direction)
{
    const Tab* next = nullptr;
    for (const Tab& tab : strip.tabs) {
        const bool isBehind = tab.end > strip.shift + strip.room;
        // Forwards the first tab that is cut off at the end is kept, backwards the last one that
        // begins before the visible part, so either way the nearest.
        if (direction > 0 ? isBehind && !next : tab.start < strip.shift)
            next = &tab;
    }
    if (next)
        showTab(window, strip, *next);
}

static void showCurrentTabs(WindowHandle window)
{
    const Notebook& book = bookOf(window);
    const Layout layout = layoutOf(window);
    for (const Strip* strip : {&layout.majors, &layout.minors}) {
        const size_t current = tabOver(book, indexOf(book, book.top), strip->kind);
        const auto tab = std::ranges::find(strip->tabs, current, &Tab::page);
        if (tab != strip->tabs.end())
            showTab(window, *strip, *tab);
    }
}

void arrange(WindowHandle window)
{
    const WindowHandle area = bookOf(window).area;
    const PelRect inside = layoutOf(window).inside;
    const PelSize before = windowSize(area);
    const PelSize now = sizeOf(inside);
    WinSetWindowPos(area, 0, inside.left, inside.bottom, now.cx, now.cy, POS_MOVE | POS_SIZE);
    // Painting comes through here each time, so without this the owner would be told of a new size
    // at each paint.
    if (before.cx == now.cx && before.cy == now.cy)
        return;
    showCurrentTabs(window);
    fillArea(window);
    // Sizing the page's window runs the program's code, which may have destroyed the notebook.
    if (WinIsWindow(0, window))
        notifyOwner(window, BKN_NEWPAGESIZE, window);
}

void refresh(WindowHandle window)
{
    showCurrentTabs(window);
    redraw(window);
    // Comes last, since the owner may destroy the notebook when it is told of the new size.
    arrange(window);
}

}
