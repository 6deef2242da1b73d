/*
 * Runs the notebook control: its window procedure offers each message to the page messages first,
 * then handles input, focus, commands, sizes and colours itself, and leaves the rest to the common
 * control procedure. Clicks and keys end in a turn to a page, given by its id. The state lies in
 * the window's Notebook data, which the functions fetch through the window handle. Creating the
 * notebook also creates the page area, a child window that fills itself with the page colour the
 * notebook reports and whose own background setting is kept in step with it.
 */
#include "platform/controls/notebook/notebookparts.h"
#include "platform/window/frames.h"
#include "platform/window/menus/mnemonics.h"

using namespace notebook;

constexpr uint32_t CLASS_PAGEAREA = 0xFFFFFFF2;

namespace {

// ---- The mouse and the keys

void turnBy(WindowHandle window, int32_t distance)
{
    // A step back wraps in unsigned arithmetic: from page 0, adding -1 gives the largest size_t,
    // which fails the test against the page count. So one comparison stops both ends; with 3
    // pages, 2 + 1 = 3 fails as well.
    const Notebook& book = bookOf(window);
    const size_t index = indexOf(book, book.top);
    const size_t next = index + static_cast<size_t>(distance);
    if (index != NONE && next < book.pages.size())
        turnTo(window, book.pages[next].id);
}

// For a user who comes from elsewhere.
void enterAt(WindowHandle window, uint32_t page)
{
    // Each step can run other code that destroys the notebook, so the handle is tested again
    // before it is used.
    acceptEdit(window);
    if (WinIsWindow(0, window))
        WinSetFocus(WINDOW_DESKTOP, window);
    if (WinIsWindow(0, window))
        turnTo(window, page);
}

void press(WindowHandle window, PelPoint point)
{
    WinDefWindowProc(window, WM_BUTTON1DOWN, 0, 0);
    if (!WinIsWindow(0, window))
        return;
    // The layout is taken only after the default handling, which may have changed or destroyed the
    // window. Page buttons are tested first, then the arrows and tabs of each strip, and the first
    // hit ends the search.
    const Layout layout = layoutOf(window);
    for (const int32_t which : {1, -1})
        if (isInside(layout.pageButton(which), point))
            return turnBy(window, which);
    for (const Strip* strip : {&layout.majors, &layout.minors}) {
        for (const int32_t which : {1, -1})
            if (isInside(strip->arrows[which > 0], point))
                return scrollTabs(window, *strip, which);
        // The tab's index becomes an id before enterAt runs, so changes to the list of pages on
        // the way can't make it mean another page.
        if (const Tab* tab = strip->tabAt(point))
            return enterAt(window, bookOf(window).pages[tab->page].id);
    }
}

// Among the tabs that show: those of other sections may have the same letters.
uint32_t pageWithMnemonic(WindowHandle window, uint32_t character)
{
    // Major tabs are searched before minor ones; where two share a letter, the first found wins.
    const Layout layout = layoutOf(window);
    for (const Strip* strip : {&layout.majors, &layout.minors})
        for (const Tab& tab : strip->tabs) {
            const Page& page = bookOf(window).pages[tab.page];
            if (hasMnemonic(page.tab.c_str(), character))
                return page.id;
        }
    return NO_PAGE;
}

// Leaves the focus where it is and reports what turnTo answers, so a turn that fails lets useKey
// try its other character.
bool turnByMnemonic(WindowHandle window, uint32_t character)
{
    const uint32_t page = pageWithMnemonic(window, character);
    return page != NO_PAGE && turnTo(window, page);
}

// Also moves the focus to the tabs. It answers whether a page has the letter, not whether the turn
// succeeded.
bool enterByMnemonic(WindowHandle window, uint32_t character)
{
    const uint32_t page = pageWithMnemonic(window, character);
    if (page != NO_PAGE)
        enterAt(window, page);
    return page != NO_PAGE;
}

// The tabs come before the controls on the page; past both ends the keys are the parent's.
bool moveByTab(WindowHandle window, bool isHere, uint16_t key)
{
    if (key == VK_TAB)
        return isHere && enterPage(window);
    return !isHere && hasUseForKeys(bookOf(window)) && WinSetFocus(WINDOW_DESKTOP, window);
}

// Also those that nothing on the page had a use for.
bool useKey(WindowHandle window, MessageWord flags, MessageWord p2)
{
    if (flags & KEY_UP)
        return false;
    const uint16_t key = virtualKeyOf(flags, p2);
    const bool isHere = WinQueryFocus(WINDOW_DESKTOP) == window;
    if (key == VK_TAB || key == VK_BACKTAB)
        return moveByTab(window, isHere, key);
    const bool isForward = key == VK_PAGEDOWN || key == VK_RIGHT || key == VK_DOWN;
    const bool isPageKey = key == VK_PAGEDOWN || key == VK_PAGEUP;
    const bool isArrow = key == VK_LEFT || key == VK_RIGHT || key == VK_UP || key == VK_DOWN;
    // With Alt or Ctrl the page keys work from a control on the page too; plain ones and the
    // arrows work only while the tabs have the focus. Ctrl+PageDown in an entry field turns on by
    // one, while PageDown alone stays with the field. The key counts as used even at the last
    // page.
    if ((isPageKey && flags & (KEY_ALT | KEY_CTRL)) || (isHere && (isPageKey || isArrow))) {
        turnBy(window, isForward ? 1 : -1);
        return true;
    }
    // Letters need Alt while the focus is on the page, but not on the tabs.
    return (flags & KEY_ALT || isHere) && !(flags & KEY_CTRL) && !isOnlyText(flags) &&
           (turnByMnemonic(window, characterOf(p2)) ||
            turnByMnemonic(window, shortcutCharacterOf(flags)));
}

// Where the way back leads round to the tabs again, it goes on from the end of the page. The way on
// leads round to them when there is nothing else.
MessageWord passKey(WindowHandle window, MessageWord flags, MessageWord p2)
{
    // The focus before and after shows whether the default handling moved it. A key's release
    // counts as key 0, so that one keystroke doesn't move the focus twice.
    const WindowHandle before = WinQueryFocus(WINDOW_DESKTOP);
    const MessageWord answer = controlProcedure(window, WM_CHAR, flags, p2);
    const WindowHandle focus = WinQueryFocus(WINDOW_DESKTOP);
    const uint16_t key = flags & KEY_UP ? 0 : virtualKeyOf(flags, p2);
    if (key == VK_BACKTAB && focus == window)
        enterPage(window);
    const bool isWayOn = key == VK_TAB || (key == VK_BACKTAB && focus != window);
    if (isWayOn && !answer && focus == before && WinIsChild(focus, window))
        return WinSetFocus(WINDOW_DESKTOP, window);
    return answer;
}

// Whoever comes back from behind the notebook meets the page first.
void takeFocus(WindowHandle window, WindowHandle from)
{
    constexpr uint16_t isDown = 0x8000;
    // Backtab from a control on the page also arrives here with the key down. Without the
    // WinIsChild test the focus would go straight back to the page and never reach the tabs.
    const bool isWayBack =
        WinGetKeyState(WINDOW_DESKTOP, VK_BACKTAB) & isDown && !WinIsChild(from, window);
    if (isWayBack || !hasUseForKeys(bookOf(window)))
        enterPage(window);
}

// Commands of the pages go on to the notebook's owner. A frame sends all of them down to its client
// again, marked; those have been up already.
void passCommand(WindowHandle window, uint32_t message, MessageWord p1, MessageWord p2)
{
    constexpr MessageWord fromClient = 0x8000;
    const WindowHandle owner = WinQueryWindow(window, QW_OWNER);
    // As a frame's client, the notebook marks a command in p2 on its way up. When the frame sends
    // it down again the mark is found and the command dropped; otherwise the two would pass it
    // round without end.
    const bool isClient =
        WinQueryWindowUShort(window, QWS_ID) == FID_CLIENT && owner && frameOf(owner) == owner;
    if (!isClient)
        WinSendMsg(owner, message, p1, p2);
    else if (!(p2 & fromClient))
        WinSendMsg(owner, message, p1, p2 | fromClient);
}

// ---- Sizes and colours

// Both ways with the same distances, whatever the size.
bool calculateRect(WindowHandle window, PelRect* rectangle, bool toPage)
{
    if (!rectangle)
        return false;
    constexpr PelRect sample{0, 0, 10000, 10000};
    // The margins come from a large sample. If its inside had left 10 and right 9970, a rectangle
    // from 0 to 500 would become 10 to 470, and the way back would give 0 to 500 again. Nothing is
    // clamped, so a small rectangle can come out inverted.
    const PelRect inside = Layout(window, sample).inside;
    const int32_t sign = toPage ? 1 : -1;
    rectangle->left += sign * inside.left;
    rectangle->bottom += sign * inside.bottom;
    rectangle->right -= sign * (sample.right - inside.right);
    rectangle->top -= sign * (sample.top - inside.top);
    return true;
}

bool setDimensions(WindowHandle window, MessageWord p1, MessageWord part)
{
    Notebook& book = bookOf(window);
    PelSize* size = part == BKA_MAJORTAB     ? &book.majors.smallest
                    : part == BKA_MINORTAB   ? &book.minors.smallest
                    : part == BKA_PAGEBUTTON ? &book.pageButton
                                             : nullptr;
    if (!size)
        return false;
    *size = {lowHalf(p1), highHalf(p1)};
    refresh(window);
    return true;
}

// The pages' windows take over the colour of the pages, not that of what these lie on.
void colorPages(WindowHandle window)
{
    const Notebook& book = bookOf(window);
    uint32_t background;
    // A colour counts as set if it came by message or as the window's own presentation parameter.
    // With neither, the area's setting is removed, so that an earlier colour doesn't stay behind.
    const bool isColored = book.colors[BKA_BACKGROUNDPAGECOLOR / 2] != NO_COLOR_SET ||
                           WinQueryPresParam(window, PP_BACKGROUND, 0, nullptr, sizeof background,
                                             &background, PRESPARAM_OWN);
    const int32_t color = colorOf(window, BKA_BACKGROUNDPAGECOLOR);
    if (isColored)
        WinSetPresParam(book.area, PP_BACKGROUND, sizeof color, &color);
    else
        WinRemovePresParam(book.area, PP_BACKGROUND);
}

bool setColor(WindowHandle window, int32_t color, MessageWord part)
{
    // Parts are the even numbers 2 to 10, which become indexes 1 to 5.
    if (part % 2 || part < BKA_BACKGROUNDPAGECOLOR || part > BKA_FOREGROUNDMINORCOLOR)
        return false;
    // Only the 24 bits of RGB are kept: -1 is stored as 0xFFFFFF.
    bookOf(window).colors[part / 2] = color & 0xFFFFFF;
    colorPages(window);
    WinInvalidateRect(window, nullptr, true);
    return true;
}

// The area starts without a size. It must exist before colorPages sets or removes its background.
void create(WindowHandle window)
{
    bookOf(window).area =
        WinCreateWindow(window, className(ClassNumber{CLASS_PAGEAREA}), "", WS_VISIBLE, 0, 0, 0, 0,
                        window, WINDOW_TOP, 0, nullptr, nullptr);
}

}

static MessageWord notebookProcedure(WindowHandle window, uint32_t message, MessageWord p1,
                                     MessageWord p2)
{
    if (const auto answer = usePageMessage(window, message, p1, p2))
        return *answer;
    switch (message) {
    case BKM_CALCPAGERECT:
        return calculateRect(window, reinterpret_cast<PelRect*>(p1), lowHalf(p2));
    case BKM_ENTERBYMNEMONIC:
        return enterByMnemonic(window, static_cast<uint32_t>(p1));
    case BKM_INVALIDATETABS:
        refresh(window);
        return 1;
    case BKM_SETDIMENSIONS:
        return setDimensions(window, p1, p2);
    case BKM_SETNOTEBOOKCOLORS:
        return setColor(window, static_cast<int32_t>(p1), p2);
    case WM_CREATE:
        create(window);
        // In WM_CREATE, 0 lets the creation go on.
        return 0;
    case WM_PAINT:
        paint(window);
        return 0;
    // The area gets its colour before the refresh; a changed font or colour then goes the same way
    // as a new size.
    case WM_PRESPARAMCHANGED:
        colorPages(window);
        [[fallthrough]];
    case WM_SIZE:
        refresh(window);
        break;
    case WM_COMMAND:
    case WM_SYSCOMMAND:
        passCommand(window, message, p1, p2);
        return 0;
    case WM_HELP:
        // The owner hears of help for the top page only while the tabs have the focus; the message
        // goes on to the common procedure either way.
        if (WinQueryFocus(WINDOW_DESKTOP) == window)
            notifyOwner(window, BKN_HELP, bookOf(window).top);
        break;
    case WM_BUTTON1DOWN:
    // The second of two quick clicks arrives as a double click, so it must count as a press too,
    // or fast clicking on an arrow would skip steps.
    case WM_BUTTON1DBLCLK:
        press(window, pointOf(p1));
        return 1;
    case WM_SETFOCUS:
        // Redrawn on gain and loss alike; p1 names the window that had the focus only when the low
        // half of p2 says it is gained.
        redraw(window);
        if (lowHalf(p2))
            takeFocus(window, static_cast<WindowHandle>(p1));
        return 0;
    case WM_CHAR:
        // passKey runs only if useKey declines, and its answer is reduced to 0 or 1.
        return useKey(window, p1, p2) || passKey(window, p1, p2);
    }
    return controlProcedure(window, message, p1, p2);
}

static MessageWord pageAreaProcedure(WindowHandle window, uint32_t message, MessageWord p1,
                                     MessageWord p2)
{
    if (message != WM_PAINT)
        return WinDefWindowProc(window, message, p1, p2);
    const Painting painting(window);
    const PelRect all = placeOf(window);
    // The colour is asked of the parent, so the area has to stay a direct child of a notebook.
    WinFillRect(painting, &all,
                colorOf(WinQueryWindow(window, QW_PARENT), BKA_BACKGROUNDPAGECOLOR));
    return 0;
}

// Clipping the children keeps the notebook's own painting from drawing over the page area.
static constinit WindowClass notebookClass{.number = CLASS_NOTEBOOK,
                                           .procedure = notebookProcedure,
                                           .addedStyle = WS_CLIPCHILDREN,
                                           .makeData = makeData<Notebook>};
ADD_WINDOW_CLASS(notebookClass)

static constinit WindowClass pageAreaClass{
    .number = CLASS_PAGEAREA, .procedure = pageAreaProcedure, .makeData = makeData<PageArea>};
ADD_WINDOW_CLASS(pageAreaClass)
