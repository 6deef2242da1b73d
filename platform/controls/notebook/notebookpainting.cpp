// How a notebook looks.
#include "platform/controls/common/scrolling.h"
#include "platform/controls/notebook/notebookparts.h"
#include "platform/graphics/graphics.h"
#include "platform/graphics/pels/area.h"
#include <algorithm>

namespace notebook {

// Letters of another ground that would be lost on this one give way to some that are seen.
static int32_t seenOn(int32_t ground, int32_t letters)
{
    return isReadOn(ground, letters) ? letters : inkOn(ground);
}

// Goes from the notebook's own color to the default. An own color is taken as it is, even if it
// can hardly be read on its ground; only inherited letters are checked against it.
int32_t colorOf(WindowHandle window, NotebookColor part)
{
    // Colors are stored at half the number of their part, so part 6 would be colors[3], and two
    // parts must not share a half.
    const int32_t own = bookOf(window).colors[part / 2];
    if (own != NO_COLOR_SET)
        return own;
    if (part < BKA_FOREGROUNDMAJORCOLOR)
        return systemColor(SYSCLR_PAGE);
    // Light letters are for the dark ground around the notebook, which its tabs don't have.
    constexpr int32_t toGround = BKA_FOREGROUNDMAJORCOLOR - BKA_BACKGROUNDMAJORCOLOR;
    // Major and minor letters must be equally far from their grounds for this. The part found is a
    // ground, which returns above, so the call goes just one level deep.
    const int32_t ground = colorOf(window, static_cast<NotebookColor>(part - toGround));
    return seenOn(ground, windowColor(window, PP_FOREGROUND, SYSCLR_WINDOW_TEXT));
}

static int32_t inkOf(WindowHandle window, int32_t color, int32_t ground)
{
    // An explicit color for disabled text wins over the mixture of letters and ground.
    return WinIsWindowEnabled(window)
               ? color
               : colorOr(window, PP_DISABLED_FOREGROUND, mixColors(color, ground, 55));
}

// Of what the pages lie on.
static int32_t backgroundOf(WindowHandle window)
{
    return windowColor(window, PP_BACKGROUND, SYSCLR_FIELD_DECORATION);
}

static int32_t edgeOf(WindowHandle window)
{
    return windowColor(window, PP_BORDER, SYSCLR_BUTTON_DARK);
}

// Pushes the edge that touches the sheet.
static PelRect towardsSheet(PelRect place, Side side, int32_t distance)
{
    // Outer edge and ends stay as they are: a tab at the top grows downwards, one at the left
    // grows to the right.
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
    // The picture comes before the text, in the same order as tabSize measures them.
    if (page.bitmap)
        return drawPicture(space, place, page.bitmap);
    if (!page.tab.empty())
        return drawLabel(space, place, page.tab.c_str(), color, TEXT_MNEMONIC | textFlags(window));
    // The owner gets the page's id as the handle, and the notebook's window id in the first
    // parameter. Its code runs during this call and may change the pages or destroy the notebook.
    const OwnerItem record{.window = window, .space = space, .rectangle = place, .handle = page.id};
    WinSendMsg(WinQueryWindow(window, QW_OWNER), WM_DRAWITEM, WinQueryWindowUShort(window, QWS_ID),
               reinterpret_cast<MessageWord>(&record));
}

// A bar along the outer edge.
static PelRect markPlace(const PelRect& tab, Side side)
{
    const int32_t line = scaled(1), end = scaled(6);
    PelRect mark = inset(tab, line);
    // Shortened at both ends to keep clear of round corners. At scale 1 a top tab 100 wide and 30
    // high gets a bar from 6 to 94, between 27 and 29.
    if (side == Side::top || side == Side::bottom)
        mark = {tab.left + end, mark.bottom, tab.right - end, mark.top};
    else
        mark = {mark.left, tab.bottom + end, mark.right, tab.top - end};
    return takeStrip(mark, side, 2 * line);
}

static void drawFocus(WindowHandle window, SpaceHandle space, const PelRect& place, int32_t ground)
{
    // Only an outline without a filling, so the plate and the mark beneath stay visible.
    drawPlate(space, inset(place, scaled(5)), scaled(2), NO_COLOR,
              mixColors(ground, accentOf(window, ground), 60));
}

// Major tabs are open to the pages behind them, the current one to the page on top. Minor tabs lie
// on the page.
static void drawTabPlate(WindowHandle window, SpaceHandle space, const Layout& layout,
                         const Strip& strip, const PelRect& tab, bool isCurrent, int32_t ground)
{
    const bool isMajor = strip.kind == BKA_MAJOR, isCut = hasStyle(window, BKS_POLYGONTABS);
    const int32_t corner = isCut || hasStyle(window, BKS_ROUNDEDTABS) ? scaled(7) : 0;
    // The bridge leads the current tab across the pages behind and over the edge line of the
    // sheet, so that the two look like one piece.
    const int32_t gap = scaled(2), bridge = isCurrent ? layout.depth() + scaled(1) : 0;
    PelRect plate = isMajor && isCurrent ? tab : inset(tab, gap), room = strip.place;
    if (isMajor) {
        // The plate reaches further than the clipping lets through, so its inner corners and edge
        // line are cut off and the tab looks open. With a depth of 2 at scale 1, the current tab
        // grows by 3 + 7 + 4 = 14 pels, of which 3 are seen.
        plate = towardsSheet(plate, layout.side, bridge + corner + 2 * gap);
        room = towardsSheet(room, layout.side, bridge);
    }
    // Clips to the strip as well, so a tab that is partly scrolled out doesn't run over the
    // arrows.
    const Clip clip(space, room);
    drawPlate(space, plate, corner, ground,
              isMajor || !isCurrent ? edgeOf(window) : accentOf(window, ground),
              isCut ? Corner::cut : Corner::round);
}

static bool isInMinorSection(WindowHandle window)
{
    const Notebook& book = bookOf(window);
    return tabOver(book, indexOf(book, book.top), BKA_MINOR) != NONE;
}

// The focus is at the innermost tab of the page on top.
static void drawTab(WindowHandle window, SpaceHandle space, const Layout& layout,
                    const Strip& strip, const Tab& tab, bool isCurrent)
{
    // A copy, as the owner may change the list of pages while it draws the tab.
    const Page page = bookOf(window).pages[tab.page];
    const bool isMajor = strip.kind == BKA_MAJOR;
    const int32_t ground =
        colorOf(window, isMajor ? BKA_BACKGROUNDMAJORCOLOR : BKA_BACKGROUNDMINORCOLOR);
    const int32_t letters =
        colorOf(window, isMajor ? BKA_FOREGROUNDMAJORCOLOR : BKA_FOREGROUNDMINORCOLOR);
    const int32_t ink = inkOf(window, letters, ground);
    drawTabPlate(window, space, layout, strip, tab.place, isCurrent, ground);

    // The plate had a wider clipping of its own. Mark, focus and content must stay within the
    // strip.
    const Clip clip(space, strip.place);
    if (isCurrent && isMajor) {
        const PelRect mark = markPlace(tab.place, layout.side);
        WinFillRect(space, &mark, accentOf(window, ground));
    }
    // In a minor section the major tab is current too, but the frame is left to the minor one, so
    // that it shows once.
    if (isCurrent && !(isMajor && isInMinorSection(window)) &&
        WinQueryFocus(WINDOW_DESKTOP) == window)
        drawFocus(window, space, tab.place, ground);
    // Slightly less than half of what tabSize adds: a label 30 wide gives a tab of 50 and has 32
    // to be drawn in, unless the tab was cut to the widest size.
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
    // The arrows of the major tabs lie on the ground around the notebook, those of the minor tabs
    // on the page.
    const int32_t ground =
        strip.kind == BKA_MAJOR ? backgroundOf(window) : colorOf(window, BKA_BACKGROUNDPAGECOLOR);
    const int32_t ink = seenOn(ground, windowColor(window, PP_FOREGROUND, SYSCLR_WINDOW_TEXT));
    // There must be a tab, which holds because only a scrolled strip gets here. With a room of 158
    // and the last tab ending at 300, the second arrow turns pale at a shift of 142.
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
    const int32_t page = colorOf(window, BKA_BACKGROUNDPAGECOLOR);
    // On a dark page the face is made from the page's color, since the system's button color would
    // not follow it.
    const int32_t face =
        isDark(page) ? mixColors(page, 0xFFFFFF, 15) : systemColor(SYSCLR_BUTTON_FACE);
    drawPlate(space, inset(place, scaled(1)), scaled(4), face,
              hasFocus ? accentOf(window, page) : edgeOf(window));
    drawGlyph(space, place, glyph,
              mixColors(face, seenOn(face, systemColor(SYSCLR_MENU_TEXT)), isEnabled ? 100 : 30));
}

static void drawFooter(WindowHandle window, SpaceHandle space, const Layout& layout)
{
    Notebook& book = bookOf(window);
    const Page* page = findPage(book, book.top);
    // A layout in which no page needs a footer has one without height.
    if (!page || layout.footer.top == layout.footer.bottom)
        return;
    const int32_t ground = colorOf(window, BKA_BACKGROUNDPAGECOLOR);
    // The letters are those of the major tabs, which may have another ground than the page, so
    // they are checked against this one.
    const int32_t letters = seenOn(ground, colorOf(window, BKA_FOREGROUNDMAJORCOLOR));
    const int32_t ink = inkOf(window, letters, ground);
    PelRect words = layout.footer;
    words.left += scaled(6);
    // The text ends before the left button, even if there is just one page and no button is drawn.
    words.right = layout.pageButton(-1).left - scaled(6);
    if (page->style & BKA_STATUSTEXTON && words.left < words.right)
        drawLabel(space, words, page->status.c_str(), ink,
                  hasStyle(window, BKS_STATUSTEXTCENTER)  ? TEXT_CENTER
                  : hasStyle(window, BKS_STATUSTEXTRIGHT) ? TEXT_RIGHT
                                                          : 0u);
    if (book.pages.size() < 2)
        return;
    // Without tabs there is no other place to show the focus, so both buttons take its color.
    const bool hasFocus = layout.majors.tabs.empty() && layout.minors.tabs.empty() &&
                          WinQueryFocus(WINDOW_DESKTOP) == window;
    const bool isEnabled = WinIsWindowEnabled(window);
    // page points into the list itself, so comparing addresses tells whether it is the first or
    // the last one.
    drawPageButton(window, space, layout.pageButton(-1), SYSBITMAP_LEFT,
                   isEnabled && page != &book.pages.front(), hasFocus);
    drawPageButton(window, space, layout.pageButton(1), SYSBITMAP_RIGHT,
                   isEnabled && page != &book.pages.back(), hasFocus);
}

// Through the bound edge of the page on top.
static void drawRings(SpaceHandle space, const Layout& layout)
{
    const int32_t distance = scaled(12), thickness = scaled(3);
    const int32_t color = systemColor(SYSCLR_FRAME);
    const int32_t length = layout.lengthOf(layout.rings);
    // One ring less than would fit leaves a margin at both ends, and a short edge gets none.
    const int32_t count = std::max(length / distance - 1, 0);
    // Centers the row: for a length of 200 at scale 1 there are 15 rings, the first at (200 - 168
    // - 3) / 2 = 14 and the last ending at 185.
    int32_t at = (length - (count - 1) * distance - thickness) / 2;
    for (int32_t ring = 0; ring < count; ++ring, at += distance)
        drawPlate(space, layout.partOf(layout.rings, at, at + thickness), thickness / 2, color);
}

// The page on top, a soft line for those behind it, and the rings that may hold them.
static void drawSheets(WindowHandle window, SpaceHandle space, const Layout& layout)
{
    const int32_t radius = scaled(3);
    const int32_t ground = colorOf(window, BKA_BACKGROUNDPAGECOLOR);
    const int32_t edge = edgeOf(window);
    if (layout.depth())
        drawPlate(space, moved(layout.sheet, layout.back), radius, ground,
                  mixColors(ground, edge, 50));
    drawPlate(space, layout.sheet, radius, ground, edge);
    if (hasStyle(window, BKS_SPIRALBIND))
        drawRings(space, layout);
}

void paint(WindowHandle window)
{
    // Comes before the painting begins, as it can move windows and notify the owner, who may
    // destroy the notebook. The layout is made afterwards, from what is then true.
    arrange(window); // the style may have changed
    if (!WinIsWindow(0, window))
        return;
    const Painting painting(window);
    const Notebook& book = bookOf(window);
    const Layout layout = layoutOf(window);
    const PelRect all = placeOf(window);
    WinFillRect(painting, &all, backgroundOf(window));
    // The order matters: the tabs come after the sheets, because the current one has to cover the
    // sheet's edge line.
    drawSheets(window, painting, layout);
    drawFooter(window, painting, layout);
    const size_t top = indexOf(book, book.top);
    for (const Strip* strip : {&layout.majors, &layout.minors}) {
        // NONE if the page on top has no such tab over it. Then no tab is current.
        const size_t current = tabOver(book, top, strip->kind);
        for (const Tab& tab : strip->tabs) {
            // Tabs scrolled out of sight are skipped, which also spares the owner from drawing
            // them.
            if (isEmpty(intersect(tab.place, strip->place)))
                continue;
            drawTab(window, painting, layout, *strip, tab, tab.page == current);
            // The owner may have destroyed the notebook or deleted pages while drawing. The layout
            // is older than that, so its indexes could reach past the list.
            if (!WinIsWindow(0, window) || book.pages.size() <= tab.page)
                return;
        }
        if (strip->isScrolled())
            drawArrows(window, painting, layout, *strip);
    }
}

}
