/*
 * Keeps an ordered list of pages with tabs and shows the window of the page on top. Messages are
 * first tried as notebook messages, which read or change the Notebook data of the window; most
 * changes end in refresh, which redraws and places the area around the pages' windows. Tab places
 * are not stored: painting, clicks and placing each work out a Layout from the pages, style and
 * size, so they agree. Callers name pages by id, the code inside by index. Notifications and
 * window calls can run program code, hence the WinIsWindow checks after them.
 */
#include "platform/controls/notebook.h"
#include "platform/controls/scrolling.h"
#include "platform/graphics/graphics.h"
#include "platform/window/frames.h"
#include "platform/window/mnemonics.h"
#include <algorithm>
#include <optional>
#include <string.h>
#include <utility>

namespace {

enum : uint32_t { CLASS_PAGEAREA = 0xFFFF0042 };
// Can't be mistaken for a color that was set, since setColor keeps only the lower 24 bits.
enum : int32_t { NO_COLOR_SET = -1 };
// insertPage counts up before it gives out an id, so the first page gets 1 and 0 stays free.
enum : uint32_t { NO_PAGE = 0 };

struct Page
{
    uint32_t id;
    uint16_t style;
    WindowHandle window = 0; // maybe gone
    // The program's own value; it is stored, handed back on request and passed along in
    // BKN_PAGEDELETED.
    MessageWord data = 0;
    std::string status{}, tab{};
    BitmapHandle bitmap = 0;
};

struct Notebook : ControlData
{
    // The order has meaning: a minor tab belongs to the last major one before it, and a page
    // without a tab to the tab before it.
    std::vector<Page> pages;
    // lastId isn't lowered when pages go, so a new page doesn't take over the id of a deleted one.
    // As top is an id too, it needs no change when pages are put in or removed before it.
    uint32_t lastId = 0, top = NO_PAGE;
    WindowHandle area = 0; // around the pages' windows
    // Smallest sizes; labels and pictures can make the tabs larger.
    PelSize majorTab{}, minorTab{}, pageButton{};
    int32_t colors[6] = {NO_COLOR_SET, NO_COLOR_SET, NO_COLOR_SET,
                         NO_COLOR_SET, NO_COLOR_SET, NO_COLOR_SET}; // by half the NotebookColor
};

Notebook& bookOf(WindowHandle window) { return dataOf<Notebook>(window); }
bool hasStyle(WindowHandle window, uint32_t style) { return windowStyle(window) & style; }

// Pages.

constexpr size_t NONE = SIZE_MAX;

// The index is good only until pages are inserted or removed.
size_t indexOf(const Notebook& book, uint32_t page)
{
    const auto found = std::ranges::find(book.pages, page, &Page::id);
    return found == book.pages.end() ? size_t{NONE} : size_t(found - book.pages.begin());
}

// Points into the vector, so it must not be used after an insertion or removal.
Page* findPage(Notebook& book, MessageWord page)
{
    const size_t index = indexOf(book, static_cast<uint32_t>(page));
    return index == NONE ? nullptr : &book.pages[index];
}

// The last one up to the page that has such a tab; minor tabs count only behind the last major one.
size_t tabOver(const Notebook& book, size_t page, uint16_t tab)
{
    // Looks at the page itself first, then backwards. With a major tab on 0, a minor one on 1 and
    // a major one on 3, page 2 is under minor tab 1, but page 4 under none, as the search stops at
    // 3. For NONE, page + 1 wraps to 0 and the loop doesn't run.
    for (size_t index = page + 1; index-- > 0;) {
        if (book.pages[index].style & tab)
            return index;
        if (book.pages[index].style & BKA_MAJOR)
            break;
    }
    return NONE;
}

// The first one behind the page that has one of these tabs; else behind all.
size_t nextTab(const Notebook& book, size_t page, uint16_t tabs)
{
    // The page's own tab doesn't count, since the index moves on before the first test.
    while (++page < book.pages.size() && !(book.pages[page].style & tabs))
        ;
    return std::min(page, book.pages.size());
}

// Places.

enum class Side { top, right, bottom, left };

Side sideOf(WindowHandle window)
{
    const uint32_t style = windowStyle(window);
    return style & BKS_MAJORTABRIGHT    ? Side::right
           : style & BKS_MAJORTABLEFT   ? Side::left
           : style & BKS_MAJORTABBOTTOM ? Side::bottom
                                        : Side::top;
}

PelSize tabSize(SpaceHandle space, const Page& page, PelSize smallest)
{
    BitmapHeaderShort header{.length = sizeof header};
    PelSize content = labelSize(space, page.tab.c_str(), TEXT_MNEMONIC);
    // A picture takes the place of the text, as in drawTabContent. If its size can't be had, that
    // of the text stays.
    if (page.bitmap && GpiQueryBitmapParameters(page.bitmap, &header))
        content = {header.width, header.height};
    return {std::max(content.cx + scaled(20), smallest.cx),
            std::max(content.cy + scaled(10), smallest.cy)};
}

// Holds an index and not an id, so a layout is out of date once the list of pages changes.
struct Tab
{
    size_t page;
    PelRect place;
};

struct Layout
{
    Side side;
    PelRect sheet;  // with its frame
    PelRect inside; // for the page's window
    PelRect footer; // status text and page buttons; empty when no page needs them
    std::vector<Tab> majors, minors;

    // Takes strips and margins off the whole place from the outside inwards: major tabs, frame,
    // minor tabs, footer. What is left is for the page's window. The order of the steps sets the
    // nesting, so minor tabs lie within the sheet and major ones outside it. side is set first
    // because addTabs goes by it.
    Layout(WindowHandle window, const PelRect& whole) : side(sideOf(window)), sheet(whole)
    {
        const Notebook& book = bookOf(window);
        const WindowSpace space(window);
        const size_t top = indexOf(book, book.top);
        const size_t major = top == NONE ? size_t{NONE} : tabOver(book, top, BKA_MAJOR);
        // Minor tabs are shown only for the section of the top page. With major tabs on 0 and 3
        // and page 2 on top, first is 0 and last is 3, so those of pages 1 and 2 appear. Before
        // the first major tab the section starts at 0; without a top page it is empty.
        const size_t first = major == NONE ? 0 : major;
        const size_t last = top == NONE ? 0 : nextTab(book, first, BKA_MAJOR);
        addTabs(space, book, BKA_MAJOR, 0, book.pages.size(), book.majorTab, sheet, majors);
        const int32_t frame = scaled(1) + 1;
        inside = {sheet.left + frame, sheet.bottom + frame, sheet.right - frame, sheet.top - frame};
        addTabs(space, book, BKA_MINOR, first, last, book.minorTab, inside, minors);

        // A page without any tab has none to click on, so it calls for the page buttons just as a
        // status text calls for its line.
        const bool needsFooter = std::ranges::any_of(book.pages, [](const Page& page) {
            return page.style & BKA_STATUSTEXTON || !(page.style & (BKA_MAJOR | BKA_MINOR));
        });
        footer = {inside.left, inside.bottom, inside.right, inside.bottom};
        if (needsFooter)
            footer.top += std::max(labelSize(space, "").cy + scaled(8), book.pageButton.cy);
        // The footer has no height when it isn't needed, and then this changes nothing.
        inside.bottom = footer.top;
    }

    // 1 turns forward, -1 back.
    PelRect pageButton(int32_t which) const
    {
        // The buttons are as wide as the footer is high. With a footer 20 high that ends at 300,
        // forward lies from 280 to 300 and back from 260 to 280. An empty footer gives empty
        // buttons, which no point can hit.
        const int32_t size = footer.top - footer.bottom;
        const int32_t right = footer.right - (which > 0 ? 0 : size);
        return {right - size, footer.bottom, right, footer.top};
    }

private:
    bool isUpright() const { return side == Side::left || side == Side::right; }

    // Takes a strip off an area and puts the tabs of these pages there. There is a strip as soon as
    // any page of the notebook has such a tab.
    void addTabs(SpaceHandle space, const Notebook& book, uint16_t kind, size_t from, size_t to,
                 PelSize smallest, PelRect& area, std::vector<Tab>& tabs)
    {
        // The thickness counts all tabs of the kind, also those outside from and to. So the strip
        // stays as it is when another section comes up, and the page's window keeps its size.
        int32_t thickness = 0, length = 0;
        for (size_t index = 0; index < book.pages.size(); ++index) {
            if (!(book.pages[index].style & kind))
                continue;
            const PelSize size = tabSize(space, book.pages[index], smallest);
            thickness = std::max(thickness, isUpright() ? size.cx : size.cy);
            if (index >= from && index < to) {
                const int32_t start = length;
                length += isUpright() ? size.cy : size.cx;
                // For now left and right are distances along the strip, whichever way it runs; the
                // real place needs the room, which is known only after the loop.
                tabs.push_back({index, {start, 0, length, 0}});
            }
        }
        const PelRect strip = takeStrip(area, thickness);
        const int32_t room = isUpright() ? strip.top - strip.bottom : strip.right - strip.left;
        for (Tab& tab : tabs) { // closer together when they have no room
            auto fit = [&](int32_t at) {
                // With tabs 300 long in all and room for 200, a tab edge at 150 moves to 100.
                // Start and end go through the same sum, so neighbors still meet without a gap.
                // The product is taken in 64 bits so that it can't overflow.
                return length > room ? static_cast<int32_t>(int64_t{at} * room / length) : at;
            };
            const int32_t start = fit(tab.place.left), end = fit(tab.place.right);
            // Upright strips are filled from the top down, and as coordinates grow upwards, the
            // distances are subtracted from the top.
            tab.place =
                isUpright()
                    ? PelRect{strip.left, strip.top - end, strip.right, strip.top - start}
                    : PelRect{strip.left + start, strip.bottom, strip.left + end, strip.top};
        }
    }

    PelRect takeStrip(PelRect& area, int32_t thickness) const
    {
        // Strip and area start out equal and then share one new edge. For tabs at the top, an area
        // up to 200 and a thickness of 24, that edge is 176: the strip goes from 176 to 200 and
        // the area ends at 176.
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
};

Layout layoutOf(WindowHandle window)
{
    const PelSize size = windowSize(window);
    return {window, {0, 0, size.cx, size.cy}};
}

bool isAt(const PelRect& place, PelPoint point)
{
    // The right and top edges are outside, so a point on the line between two tabs belongs to just
    // one of them, and an empty place contains no point.
    return point.x >= place.left && point.x < place.right && point.y >= place.bottom &&
           point.y < place.top;
}

// The pages' windows.

void fillArea(WindowHandle window)
{
    Notebook& book = bookOf(window);
    const Page* page = findPage(book, book.top);
    // Without BKA_AUTOPAGESIZE the size of the page's window is left to the program.
    if (!page || !page->window || !(page->style & BKA_AUTOPAGESIZE))
        return;
    const PelSize size = windowSize(book.area);
    WinSetWindowPos(page->window, 0, 0, 0, size.cx, size.cy, POS_MOVE | POS_SIZE);
}

// Gives the pages the place that the tabs leave.
void arrange(WindowHandle window)
{
    const WindowHandle area = bookOf(window).area;
    const PelRect inside = layoutOf(window).inside;
    // Read before the area is moved, since the comparison further down needs the old size.
    const PelSize before = windowSize(area);
    const PelSize now{std::max(inside.right - inside.left, 0),
                      std::max(inside.top - inside.bottom, 0)};
    WinSetWindowPos(area, 0, inside.left, inside.bottom, now.cx, now.cy, POS_MOVE | POS_SIZE);
    // Only a new size is worth a notification. As paint comes through here each time, the owner
    // would otherwise hear of every repaint.
    if (before.cx == now.cx && before.cy == now.cy)
        return;
    fillArea(window);
    if (WinIsWindow(0, window))
        notifyOwner(window, BKN_NEWPAGESIZE, window);
}

void refresh(WindowHandle window)
{
    // arrange comes last because it can notify the owner, who may destroy the window.
    redraw(window);
    arrange(window);
}

void bringUp(WindowHandle window, uint32_t id)
{
    Notebook& book = bookOf(window);
    const Page* before = findPage(book, book.top);
    // Only the handle is kept, as the page record could move while the windows are being changed.
    // When removePages calls, the old page is already out of the list, so this is 0 and its window
    // is hidden there.
    const WindowHandle old = before ? before->window : 0;
    // Set before fillArea, which sizes the window of whatever page is on top.
    book.top = id;
    fillArea(window);
    const Page* page = findPage(book, id);
    const WindowHandle shown = page ? page->window : 0;
    // The new window is shown before the old one is hidden, so the bare area doesn't come into
    // view between them. Two pages may share a window; then it stays visible.
    if (shown)
        WinShowWindow(shown, true);
    if (old && old != shown)
        WinShowWindow(old, false);
    if (WinIsWindow(0, window))
        refresh(window);
}

bool turnTo(WindowHandle window, uint32_t id)
{
    Notebook& book = bookOf(window);
    if (!findPage(book, id))
        return false;
    // Turning to the page on top counts as done, but sends no notification.
    if (book.top == id)
        return true;
    // Filled before bringUp replaces top, as it has to name both the old page and the new one.
    const PageSelection selection{window, book.top, id};
    bringUp(window, id);
    if (WinIsWindow(0, window))
        notifyOwner(window, BKN_PAGESELECTED, reinterpret_cast<MessageWord>(&selection));
    return true;
}

void turnBy(WindowHandle window, int32_t distance)
{
    const Notebook& book = bookOf(window);
    const size_t index = indexOf(book, book.top);
    // A distance of -1 becomes the largest size_t, so adding it steps back by one; from page 0 it
    // wraps to a huge value that the range test turns away. NONE needs its own test, because NONE
    // + 1 would be 0, a real page.
    const size_t next = index + static_cast<size_t>(distance);
    if (index != NONE && next < book.pages.size())
        turnTo(window, book.pages[next].id);
}

// Drawing.

int32_t colorOf(WindowHandle window, NotebookColor part)
{
    // A color set for this notebook comes first. Failing that, text follows the window's
    // presentation colors and the grounds the system's page color.
    const int32_t own = bookOf(window).colors[part / 2];
    const bool isText = part == BKA_FOREGROUNDMAJORCOLOR || part == BKA_FOREGROUNDMINORCOLOR;
    return own != NO_COLOR_SET ? own
           : isText            ? windowColor(window, PP_FOREGROUND, SYSCLR_WINDOW_TEXT)
                               : WinQuerySysColor(WINDOW_DESKTOP, SYSCLR_PAGE, 0);
}

// Pushes the edge that touches the sheet.
PelRect towardsSheet(PelRect place, Side side, int32_t distance)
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

PelRect inset(const PelRect& place, int32_t by)
{
    return {place.left + by, place.bottom + by, place.right - by, place.top - by};
}

uint32_t textFlags(WindowHandle window)
{
    return hasStyle(window, BKS_TABTEXTCENTER)  ? TEXT_CENTER
           : hasStyle(window, BKS_TABTEXTRIGHT) ? TEXT_RIGHT
                                                : 0u;
}

// A tab with neither text nor picture is the owner's to draw.
void drawTabContent(WindowHandle window, SpaceHandle space, const PelRect& place, const Page& page,
                    int32_t color)
{
    if (page.bitmap)
        return drawPicture(space, place, page.bitmap);
    if (!page.tab.empty())
        return drawLabel(space, place, page.tab.c_str(), color, TEXT_MNEMONIC | textFlags(window));
    const OwnerItem record{.window = window, .space = space, .rectangle = place, .handle = page.id};
    // The owner draws before WinSendMsg returns, so the record may live on the stack.
    WinSendMsg(WinQueryWindow(window, QW_OWNER), WM_DRAWITEM, WinQueryWindowUShort(window, QWS_ID),
               reinterpret_cast<MessageWord>(&record));
}

// A bar along the edge that touches the sheet, or along the opposite one.
PelRect markPlace(const PelRect& tab, Side side, bool isAtSheet)
{
    const int32_t line = scaled(1), end = scaled(5);
    PelRect mark = inset(tab, line);
    // At the top and on the right, the sheet lies towards the lower coordinates, so the edge that
    // touches it is the bottom or left one. On the other two sides it is the reverse, and asking
    // for the far edge turns the answer round once more.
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
void drawCurrentMajor(SpaceHandle space, const PelRect& place, Side side, int32_t ground)
{
    const int32_t line = scaled(1), radius = scaled(4);
    const int32_t edge = WinQuerySysColor(WINDOW_DESKTOP, SYSCLR_BUTTON_DARK, 0);
    // The plate reaches further into the sheet than the clip does. Its rounded corners and border
    // on that side are cut off, while the one line inside the clip covers the sheet's frame, so
    // tab and sheet run into each other.
    const Clip clip(space, towardsSheet(place, side, line));
    drawPlate(space, towardsSheet(place, side, line + radius), radius, ground, edge);
}

void drawTab(WindowHandle window, SpaceHandle space, const Tab& tab, const Layout& layout,
             bool isCurrent, bool isMajor)
{
    // A copy, since drawing the content may send WM_DRAWITEM, and the owner could change the pages
    // meanwhile.
    const Page page = bookOf(window).pages[tab.page];
    const int32_t accent = WinQuerySysColor(WINDOW_DESKTOP, SYSCLR_BUTTON_DEFAULT, 0);
    const int32_t ground =
        colorOf(window, isMajor ? BKA_BACKGROUNDMAJORCOLOR : BKA_BACKGROUNDMINORCOLOR);
    const int32_t ink =
        colorOf(window, isMajor ? BKA_FOREGROUNDMAJORCOLOR : BKA_FOREGROUNDMINORCOLOR);
    if (isCurrent) {
        if (isMajor)
            drawCurrentMajor(space, tab.place, layout.side, ground);
        // A major tab is marked on its outer edge, because the inner one merges with the sheet; a
        // minor tab is marked on the edge at the sheet.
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

void drawFooter(WindowHandle window, SpaceHandle space, const Layout& layout)
{
    Notebook& book = bookOf(window);
    const Page* page = findPage(book, book.top);
    if (!page || layout.footer.top == layout.footer.bottom)
        return;
    const int32_t ink = colorOf(window, BKA_FOREGROUNDMAJORCOLOR);
    const int32_t ground = colorOf(window, BKA_BACKGROUNDPAGECOLOR);
    PelRect words = layout.footer;
    words.left += scaled(6);
    // The status text ends before the back button, also when there is only one page and the
    // buttons are not drawn.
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
    // A button that leads nowhere is still drawn, but fainter.
    drawGlyph(space, layout.pageButton(-1), SYSBITMAP_LEFT,
              mixColors(ground, ink, canTurn[0] ? 80 : 25));
    drawGlyph(space, layout.pageButton(1), SYSBITMAP_RIGHT,
              mixColors(ground, ink, canTurn[1] ? 80 : 25));
}

void paint(WindowHandle window)
{
    arrange(window); // the style may have changed
    // arrange may have notified the owner, and the data goes with the window.
    if (!WinIsWindow(0, window))
        return;
    const Painting painting(window);
    const Notebook& book = bookOf(window);
    const Layout layout = layoutOf(window);
    const PelSize size = windowSize(window);
    const PelRect all{0, 0, size.cx, size.cy};
    WinFillRect(painting, &all, surroundingColor(window));
    // The sheet comes before the tabs, because the current major tab has to paint over part of its
    // frame.
    drawPlate(painting, layout.sheet, scaled(3), colorOf(window, BKA_BACKGROUNDPAGECOLOR),
              WinQuerySysColor(WINDOW_DESKTOP, SYSCLR_BUTTON_DARK, 0));
    drawFooter(window, painting, layout);
    const size_t top = indexOf(book, book.top);
    for (const auto* tabs : {&layout.majors, &layout.minors})
        for (const Tab& tab : *tabs) {
            const bool isMajor = tabs == &layout.majors;
            // The page on top may have no tab itself; then the tab it falls under is the current
            // one. With no page on top tabOver gives NONE, which is no tab's index.
            const bool isCurrent = tabOver(book, top, isMajor ? BKA_MAJOR : BKA_MINOR) == tab.page;
            drawTab(window, painting, tab, layout, isCurrent, isMajor);
            // The owner may have drawn the tab and destroyed the window or removed pages on the
            // way. The window is tested first, since book is part of its data.
            if (!WinIsWindow(0, window) || book.pages.size() <= tab.page)
                return;
        }
}

// The mouse and the keys.

void press(WindowHandle window, PelPoint point)
{
    WinDefWindowProc(window, WM_BUTTON1DOWN, 0, 0);
    if (!WinIsWindow(0, window))
        return;
    const Layout layout = layoutOf(window);
    // An unneeded footer has empty buttons, so no test for it is necessary. A click on a button
    // with no page to turn to is used up without effect.
    for (const int32_t which : {1, -1})
        if (isAt(layout.pageButton(which), point))
            return turnBy(window, which);
    for (const auto* tabs : {&layout.majors, &layout.minors})
        for (const Tab& tab : *tabs)
            if (isAt(tab.place, point)) {
                // The id is taken before the focus changes, as that sends messages that may alter
                // the list. An index could then mean another page, whereas turnTo looks the id up
                // again.
                const uint32_t page = bookOf(window).pages[tab.page].id;
                WinSetFocus(WINDOW_DESKTOP, window);
                if (WinIsWindow(0, window))
                    turnTo(window, page);
                return;
            }
}

bool turnByMnemonic(WindowHandle window, uint32_t character)
{
    // The first match in page order wins, even if its minor tab belongs to a section that isn't
    // shown. The loop ends with the turn, so the list may change during it.
    for (const Page& page : bookOf(window).pages)
        if (page.style & (BKA_MAJOR | BKA_MINOR) && hasMnemonic(page.tab.c_str(), character))
            return turnTo(window, page.id);
    return false;
}

// Also those that nothing on the page had a use for.
bool useKey(WindowHandle window, MessageWord flags, MessageWord p2)
{
    if (flags & KEY_UP)
        return false;
    const uint16_t key = flags & KEY_VIRTUAL ? highHalf(p2) : 0;
    const bool isHere = WinQueryFocus(WINDOW_DESKTOP) == window;
    const bool isForward = key == VK_PAGEDOWN || key == VK_RIGHT || key == VK_DOWN;
    const bool isPageKey = key == VK_PAGEDOWN || key == VK_PAGEUP;
    const bool isArrow = key == VK_LEFT || key == VK_RIGHT || key == VK_UP || key == VK_DOWN;
    // Page keys with Alt or Ctrl work from within a page too. Without these, page keys and arrows
    // count only while the notebook itself has the focus, so an entry field keeps its own. The key
    // is used up even on the first or last page, where nothing turns.
    if ((isPageKey && flags & (KEY_ALT | KEY_CTRL)) || (isHere && (isPageKey || isArrow))) {
        turnBy(window, isForward ? 1 : -1);
        return true;
    }
    const auto character = static_cast<uint32_t>(p2 >> 32);
    // With the focus on the notebook the letter alone is enough; from within a page it takes Alt.
    return character && (flags & KEY_ALT || isHere) && turnByMnemonic(window, character);
}

// Commands of the pages go on to the notebook's owner. A frame sends all of them down to its client
// again, marked; those have been up already.
void passCommand(WindowHandle window, uint32_t message, MessageWord p1, MessageWord p2)
{
    constexpr MessageWord fromClient = 0x8000;
    const WindowHandle owner = WinQueryWindow(window, QW_OWNER);
    // Both must hold: the id of a client window, and an owner that is itself a frame. A notebook
    // elsewhere passes its commands on unmarked.
    const bool isClient =
        WinQueryWindowUShort(window, QWS_ID) == FID_CLIENT && owner && frameOf(owner) == owner;
    if (!isClient)
        WinSendMsg(owner, message, p1, p2);
    else if (!(p2 & fromClient))
        WinSendMsg(owner, message, p1, p2 | fromClient);
}

// What programs do with pages.

uint32_t insertPage(WindowHandle window, uint32_t reference, uint16_t style, uint16_t order)
{
    Notebook& book = bookOf(window);
    size_t at = indexOf(book, reference);
    switch (order) {
    // First and last don't need the reference, so an unknown one does no harm there. Next and
    // previous fail without it.
    case BKA_FIRST:
        at = 0;
        break;
    case BKA_LAST:
        at = book.pages.size();
        break;
    case BKA_NEXT:
    case BKA_PREV:
        if (at == NONE)
            return NO_PAGE;
        // Inserting at the reference's own index puts the page before it; one more puts it behind.
        at += order == BKA_NEXT;
        break;
    default:
        return NO_PAGE;
    }
    const uint32_t id = ++book.lastId;
    book.pages.insert(book.pages.begin() + static_cast<ptrdiff_t>(at), {.id = id, .style = style});
    // The first page comes out on top by itself, without BKN_PAGESELECTED.
    if (book.top == NO_PAGE)
        book.top = id;
    refresh(window);
    return id;
}

// The pages' windows are hidden and stay.
bool removePages(WindowHandle window, size_t from, size_t to)
{
    Notebook& book = bookOf(window);
    const auto first = book.pages.begin() + static_cast<ptrdiff_t>(from);
    const auto last = book.pages.begin() + static_cast<ptrdiff_t>(to);
    // The records are copied and erased before anyone is told, so an owner that asks during
    // BKN_PAGEDELETED finds the book without these pages.
    const std::vector<Page> removed(first, last);
    book.pages.erase(first, last);
    if (!findPage(book, book.top)) {
        // The page that moved up into the gap comes on top, or the last one if there is none.
        // Removing 3 and 4 out of five pages leaves three, and min(3, 2) gives 2. In an empty book
        // size() - 1 wraps, but the index isn't used then.
        const size_t next = std::min(from, book.pages.size() - 1);
        bringUp(window, book.pages.empty() ? uint32_t{NO_PAGE} : book.pages[next].id);
    }
    for (const Page& page : removed) {
        if (WinIsWindow(0, page.window))
            WinShowWindow(page.window, false);
        // Each page gets its own notification, with the data and bitmap that the program gave it;
        // the notebook frees neither. The window is tested every time, as the owner may destroy it
        // in between.
        const DeletedPage record{window, page.window, page.data, page.bitmap};
        if (WinIsWindow(0, window))
            notifyOwner(window, BKN_PAGEDELETED, reinterpret_cast<MessageWord>(&record));
    }
    if (WinIsWindow(0, window))
        refresh(window);
    return true;
}

bool deletePage(WindowHandle window, uint32_t page, MessageWord which)
{
    const Notebook& book = bookOf(window);
    if (which == BKA_ALL)
        return removePages(window, 0, book.pages.size());
    const size_t index = indexOf(book, page);
    if (index == NONE)
        return false;
    const bool isMajor = book.pages[index].style & BKA_MAJOR;
    // A major tab takes its minor ones along, a minor tab only the pages up to the next tab of
    // either kind. With major tabs on 0 and 3 and a minor one on 1, BKA_TAB removes 0 to 2 for
    // page 0, and 1 and 2 for page 1. Without BKA_TAB just the one page goes.
    const size_t end =
        which == BKA_TAB
            ? nextTab(book, index, isMajor ? uint16_t{BKA_MAJOR} : uint16_t{BKA_MAJOR | BKA_MINOR})
            : index + 1;
    return removePages(window, index, end);
}

// From the page up to the next such tab.
intptr_t countPages(const Notebook& book, uint32_t page, MessageWord upTo)
{
    // Page 0 means from the beginning. The page itself is counted: from index 1 with the next
    // major tab at 4, the answer is 3.
    const size_t index = page ? indexOf(book, page) : 0;
    if (index == NONE)
        return -1;
    if (upTo == BKA_END || book.pages.empty())
        return static_cast<intptr_t>(book.pages.size() - index);
    if (upTo != BKA_MAJOR && upTo != BKA_MINOR)
        return -1;
    return static_cast<intptr_t>(nextTab(book, index, static_cast<uint16_t>(upTo)) - index);
}

intptr_t pageAt(const Notebook& book, uint32_t reference, MessageWord order)
{
    if (order == BKA_TOP)
        return book.top;
    size_t index = indexOf(book, reference);
    if (order == BKA_FIRST || order == BKA_LAST)
        index = order == BKA_FIRST ? 0 : book.pages.size() - 1;
    else if (index == NONE || (order != BKA_NEXT && order != BKA_PREV))
        return -1;
    else
        index += order == BKA_NEXT ? 1 : size_t{NONE};
    // Going back adds NONE, the largest size_t, which is the same as taking 1 away. Before the
    // first page and in an empty book the index wraps and falls out of range, and the answer is 0,
    // no page. That differs from -1 for an unknown reference or order.
    return index < book.pages.size() ? intptr_t{book.pages[index].id} : 0;
}

// Both ways with the same distances, whatever the size.
bool calculateRect(WindowHandle window, PelRect* rectangle, bool toPage)
{
    if (!rectangle)
        return false;
    // Only the distances between the edges of sheet and page area matter, so they are read off a
    // large sample. If the left edge lies 2 further in, a rectangle from 0 becomes 2 on the way to
    // the page, and 2 becomes 0 on the way back.
    constexpr PelRect sample{0, 0, 10000, 10000};
    const PelRect inside = Layout(window, sample).inside;
    const int32_t sign = toPage ? 1 : -1;
    rectangle->left += sign * inside.left;
    rectangle->bottom += sign * inside.bottom;
    rectangle->right -= sign * (sample.right - inside.right);
    rectangle->top -= sign * (sample.top - inside.top);
    return true;
}

// The program may size the window again right after.
bool setPageWindow(WindowHandle window, Page* page, WindowHandle pageWindow)
{
    // Handle 0 is allowed and takes the window away from the page.
    if (!page || (pageWindow && !WinIsWindow(0, pageWindow)))
        return false;
    const Notebook& book = bookOf(window);
    // Found out before any window call, since those can run program code that changes the pages;
    // page isn't used after the exchange.
    const bool isTop = book.top == page->id;
    const WindowHandle before = std::exchange(page->window, pageWindow);
    if (before != pageWindow && WinIsWindow(0, before))
        WinShowWindow(before, false);
    if (!pageWindow)
        return true;
    WinSetParent(pageWindow, book.area, false);
    // Other pages get their size when bringUp puts them on top.
    if (isTop)
        fillArea(window);
    return WinShowWindow(pageWindow, isTop);
}

bool setDimensions(WindowHandle window, MessageWord p1, MessageWord part)
{
    Notebook& book = bookOf(window);
    // These are lower limits, not fixed sizes; a layout takes the larger of this and what the
    // content needs.
    PelSize* size = part == BKA_MAJORTAB     ? &book.majorTab
                    : part == BKA_MINORTAB   ? &book.minorTab
                    : part == BKA_PAGEBUTTON ? &book.pageButton
                                             : nullptr;
    if (!size)
        return false;
    *size = {lowHalf(p1), highHalf(p1)};
    refresh(window);
    return true;
}

bool setColor(WindowHandle window, int32_t color, MessageWord part)
{
    // colorOf uses half the part as an index, so odd or outlying values must not get into the
    // array.
    if (part % 2 || part < BKA_BACKGROUNDPAGECOLOR || part > BKA_FOREGROUNDMINORCOLOR)
        return false;
    bookOf(window).colors[part / 2] = color & 0xFFFFFF;
    WinInvalidateRect(window, nullptr, true);
    return true;
}

MessageWord copyText(const Page* page, const std::string Page::*text, const BookText* to)
{
    if (!page || !to)
        return signedWord(-1);
    const std::string& from = page->*text;
    // With no room for text the call just asks for the length, without the final zero.
    if (!to->text || !to->size)
        return from.size();
    // One byte is kept for the zero. "General" into a size of 5 becomes "Gene", and the answer is
    // 4.
    const size_t length = std::min<size_t>(from.size(), to->size - 1);
    memcpy(to->text, from.data(), length);
    to->text[length] = 0;
    return length;
}

// The messages of the class; nothing for all others.
std::optional<MessageWord> useNotebookMessage(WindowHandle window, uint32_t message, MessageWord p1,
                                              MessageWord p2)
{
    Notebook& book = bookOf(window);
    const auto id = static_cast<uint32_t>(p1);
    // Looked up for all messages, though p1 is a page id in only some of them; the cases that
    // don't deal with a page ignore the result.
    Page* const page = findPage(book, id);
    // Any of these values can change a tab's size or look, so the whole notebook is laid out
    // again. Texts are copied into the page's string, and the caller's buffer isn't needed
    // afterwards.
    const auto set = [&](auto Page::*member, auto value) {
        if (!page)
            return false;
        page->*member = value;
        refresh(window);
        return true;
    };
    const char* const text = p2 ? reinterpret_cast<const char*>(p2) : "";
    switch (message) {
    case BKM_CALCPAGERECT:
        return calculateRect(window, reinterpret_cast<PelRect*>(p1), lowHalf(p2));
    case BKM_DELETEPAGE:
        return deletePage(window, id, p2);
    case BKM_INSERTPAGE:
        return insertPage(window, id, lowHalf(p2), highHalf(p2));
    case BKM_INVALIDATETABS:
        refresh(window);
        return 1;
    case BKM_TURNTOPAGE:
        return turnTo(window, id);
    case BKM_QUERYPAGECOUNT:
        return signedWord(countPages(book, id, p2));
    case BKM_QUERYPAGEID:
        return signedWord(pageAt(book, id, p2));
    case BKM_QUERYPAGEDATA:
        return page ? page->data : 0;
    case BKM_SETPAGEDATA:
        return set(&Page::data, p2);
    case BKM_QUERYPAGEWINDOWHWND:
        return page ? page->window : signedWord(-1);
    case BKM_SETPAGEWINDOWHWND:
        return setPageWindow(window, page, static_cast<WindowHandle>(p2));
    case BKM_QUERYTABBITMAP:
        return page ? page->bitmap : signedWord(-1);
    case BKM_SETTABBITMAP:
        return set(&Page::bitmap, static_cast<BitmapHandle>(p2));
    case BKM_QUERYTABTEXT:
        return copyText(page, &Page::tab, reinterpret_cast<const BookText*>(p2));
    case BKM_SETTABTEXT:
        return set(&Page::tab, text);
    case BKM_QUERYSTATUSLINETEXT:
        return copyText(page, &Page::status, reinterpret_cast<const BookText*>(p2));
    case BKM_SETSTATUSLINETEXT:
        return set(&Page::status, text);
    case BKM_SETDIMENSIONS:
        return setDimensions(window, p1, p2);
    case BKM_SETNOTEBOOKCOLORS:
        return setColor(window, static_cast<int32_t>(p1), p2);
    case BKM_QUERYPAGESTYLE:
        return page ? page->style : 0;
    }
    return {};
}

void create(WindowHandle window)
{
    // Has no size yet; arrange gives it one. The pages' windows become its children in
    // setPageWindow, so they are cut off at its edges and can't cover the tabs.
    bookOf(window).area =
        WinCreateWindow(window, className(ClassNumber{CLASS_PAGEAREA}), "", WS_VISIBLE, 0, 0, 0, 0,
                        window, WINDOW_TOP, 0, nullptr, nullptr);
}

}

static MessageWord notebookProcedure(WindowHandle window, uint32_t message, MessageWord p1,
                                     MessageWord p2)
{
    // An answer of 0 or false is still an answer; only an empty one leads on to the general
    // messages.
    if (const auto answer = useNotebookMessage(window, message, p1, p2))
        return *answer;
    switch (message) {
    case WM_CREATE:
        create(window);
        return 0;
    case WM_PAINT:
        paint(window);
        return 0;
    case WM_SIZE:
    case WM_PRESPARAMCHANGED:
        refresh(window);
        break;
    case WM_COMMAND:
    case WM_SYSCOMMAND:
        passCommand(window, message, p1, p2);
        return 0;
    case WM_HELP:
        // With the focus inside a page the help request isn't reported as one about the notebook.
        if (WinQueryFocus(WINDOW_DESKTOP) == window)
            notifyOwner(window, BKN_HELP, bookOf(window).top);
        break;
    case WM_BUTTON1DOWN:
    // The second of two quick clicks arrives as a double click and has to turn a page as well.
    case WM_BUTTON1DBLCLK:
        press(window, pointOf(p1));
        return 1;
    case WM_CHAR:
        if (useKey(window, p1, p2))
            return 1;
        break;
    }
    return controlProcedure(window, message, p1, p2);
}

// What lies between the notebook and the pages' windows.
static MessageWord pageAreaProcedure(WindowHandle window, uint32_t message, MessageWord p1,
                                     MessageWord p2)
{
    if (message != WM_PAINT)
        return WinDefWindowProc(window, message, p1, p2);
    const Painting painting(window);
    const PelSize size = windowSize(window);
    const PelRect all{0, 0, size.cx, size.cy};
    // Shows wherever the page's window is absent or smaller than the area. The color is asked of
    // the parent at each paint, so a changed one needs no copy here.
    WinFillRect(painting, &all,
                colorOf(WinQueryWindow(window, QW_PARENT), BKA_BACKGROUNDPAGECOLOR));
    return 0;
}

// With WS_CLIPCHILDREN the notebook's painting leaves out the area window, so filling the sheet
// doesn't wipe over the page.
static constinit WindowClass notebookClass{.number = CLASS_NOTEBOOK,
                                           .procedure = notebookProcedure,
                                           .addedStyle = WS_CLIPCHILDREN,
                                           .makeData = makeData<Notebook>};
ADD_WINDOW_CLASS(notebookClass)

static constinit WindowClass pageAreaClass{.number = CLASS_PAGEAREA,
                                           .procedure = pageAreaProcedure};
ADD_WINDOW_CLASS(pageAreaClass)
