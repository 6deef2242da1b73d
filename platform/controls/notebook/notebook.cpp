#include "platform/controls/notebook.h"
#include "platform/controls/notebook/notebookparts.h"
#include "platform/window/dialogs.h"
#include "platform/window/errors.h"
#include "platform/window/frames.h"
#include "platform/window/menus/mnemonics.h"
#include <algorithm>
#include <optional>
#include <string.h>
#include <utility>

using namespace notebook;

enum : uint32_t { CLASS_PAGEAREA = 0xFFFFFFF2 };
enum : uint32_t { FILL_AREA = 0x367 }; // a message of the notebook to itself

// Pages.

size_t notebook::indexOf(const Notebook& book, uint32_t page)
{
    const auto found = std::ranges::find(book.pages, page, &Page::id);
    return found == book.pages.end() ? size_t{NONE} : size_t(found - book.pages.begin());
}

Page* notebook::findPage(Notebook& book, MessageWord page)
{
    const size_t index = indexOf(book, static_cast<uint32_t>(page));
    return index == NONE ? nullptr : &book.pages[index];
}

size_t notebook::tabOver(const Notebook& book, size_t page, uint16_t tab)
{
    for (size_t index = page + 1; index-- > 0;) {
        if (book.pages[index].style & tab)
            return index;
        if (book.pages[index].style & BKA_MAJOR)
            break;
    }
    return NONE;
}

size_t notebook::nextTab(const Notebook& book, size_t page, uint16_t tabs)
{
    while (++page < book.pages.size() && !(book.pages[page].style & tabs))
        ;
    return std::min(page, book.pages.size());
}

// Before the notebook has a size the window keeps its own, which the notebook is measured by.
static void fillArea(WindowHandle window)
{
    Notebook& book = bookOf(window);
    const Page* page = findPage(book, book.top);
    const PelSize size = windowSize(book.area);
    if (page && page->window && page->style & BKA_AUTOPAGESIZE && size.cx && size.cy)
        WinSetWindowPos(page->window, 0, 0, 0, size.cx, size.cy, POS_MOVE | POS_SIZE);
}

// The tabs, where not all have room.

static void showTab(WindowHandle window, const Strip& strip, const Tab& tab)
{
    Notebook& book = bookOf(window);
    int32_t& shift = (strip.kind == BKA_MAJOR ? book.majors : book.minors).shift;
    shift = std::min(std::max(strip.shift, tab.end - strip.room), tab.start);
    redraw(window);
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

void notebook::arrange(WindowHandle window)
{
    const WindowHandle area = bookOf(window).area;
    const PelRect inside = layoutOf(window).inside;
    const PelSize before = windowSize(area);
    const PelSize now{std::max(inside.right - inside.left, 0),
                      std::max(inside.top - inside.bottom, 0)};
    WinSetWindowPos(area, 0, inside.left, inside.bottom, now.cx, now.cy, POS_MOVE | POS_SIZE);
    if (before.cx == now.cx && before.cy == now.cy)
        return;
    showCurrentTabs(window);
    fillArea(window);
    if (WinIsWindow(0, window))
        notifyOwner(window, BKN_NEWPAGESIZE, window);
}

namespace {

// The pages' windows.

void refresh(WindowHandle window)
{
    showCurrentTabs(window);
    redraw(window);
    arrange(window);
}

// Whether the keyboard finds a control there. Canvases are static controls with others inside.
bool canEnter(WindowHandle window)
{
    if (!WinIsWindow(0, window) || !WinIsWindowEnabled(window))
        return false;
    if (classNumberOf(window) != CLASS_STATIC)
        return true;
    const WindowHandle first = WinEnumDlgItem(window, 0, DLGITEM_FIRSTTAB);
    WindowHandle item = first;
    while (item && !canEnter(item)) {
        item = WinEnumDlgItem(window, item, DLGITEM_NEXTTAB);
        if (item == first)
            return false;
    }
    return item;
}

// What holds other controls goes on to its first one, or to its last while the user goes backwards.
bool enterPage(WindowHandle window)
{
    const Page* page = findPage(bookOf(window), bookOf(window).top);
    return page && canEnter(page->window) && WinSetFocus(WINDOW_DESKTOP, page->window);
}

// By one, forward or back.
void scrollTabs(WindowHandle window, const Strip& strip, int32_t direction)
{
    const Tab* next = nullptr;
    for (const Tab& tab : strip.tabs) {
        const bool isBehind = tab.end > strip.shift + strip.room;
        if (direction > 0 ? isBehind && !next : tab.start < strip.shift)
            next = &tab;
    }
    if (next)
        showTab(window, strip, *next);
}

// The focus stays in the notebook.
void bringUp(WindowHandle window, uint32_t id)
{
    Notebook& book = bookOf(window);
    const Page* before = findPage(book, book.top);
    const WindowHandle old = before ? before->window : 0;
    book.top = id;
    fillArea(window);
    const Page* page = findPage(book, id);
    const WindowHandle shown = page ? page->window : 0;
    if (shown)
        WinShowWindow(shown, true);
    if (WinIsWindow(0, window) && WinIsChild(WinQueryFocus(WINDOW_DESKTOP), book.area) &&
        !enterPage(window))
        WinSetFocus(WINDOW_DESKTOP, window);
    if (old && old != shown)
        WinShowWindow(old, false);
    if (WinIsWindow(0, window))
        refresh(window);
}

bool turnTo(WindowHandle window, uint32_t id)
{
    Notebook& book = bookOf(window);
    if (!findPage(book, id))
        return fail(WINERR_NOT_FOUND);
    if (book.top == id)
        return true;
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
    const size_t next = index + static_cast<size_t>(distance);
    if (index != NONE && next < book.pages.size())
        turnTo(window, book.pages[next].id);
}

// The mouse and the keys.

void press(WindowHandle window, PelPoint point)
{
    WinDefWindowProc(window, WM_BUTTON1DOWN, 0, 0);
    if (!WinIsWindow(0, window))
        return;
    const Layout layout = layoutOf(window);
    for (const int32_t which : {1, -1})
        if (isInside(layout.pageButton(which), point))
            return turnBy(window, which);
    for (const Strip* strip : {&layout.majors, &layout.minors}) {
        for (const int32_t which : {1, -1})
            if (isInside(strip->arrows[which > 0], point))
                return scrollTabs(window, *strip, which);
        if (const Tab* tab = strip->tabAt(point)) {
            const uint32_t page = bookOf(window).pages[tab->page].id;
            WinSetFocus(WINDOW_DESKTOP, window);
            if (WinIsWindow(0, window))
                turnTo(window, page);
            return;
        }
    }
}

bool turnByMnemonic(WindowHandle window, uint32_t character)
{
    for (const Page& page : bookOf(window).pages)
        if (page.style & (BKA_MAJOR | BKA_MINOR) && hasMnemonic(page.tab.c_str(), character))
            return turnTo(window, page.id);
    return false;
}

// The tabs come before the controls on the page; past both ends the keys are the parent's.
bool moveByTab(WindowHandle window, bool isHere, uint16_t key)
{
    if (key == VK_TAB)
        return isHere && enterPage(window);
    return !isHere && WinSetFocus(WINDOW_DESKTOP, window);
}

// Also those that nothing on the page had a use for.
bool useKey(WindowHandle window, MessageWord flags, MessageWord p2)
{
    if (flags & KEY_UP)
        return false;
    const uint16_t key = flags & KEY_VIRTUAL ? highHalf(p2) : 0;
    const bool isHere = WinQueryFocus(WINDOW_DESKTOP) == window;
    if (key == VK_TAB || key == VK_BACKTAB)
        return moveByTab(window, isHere, key);
    const bool isForward = key == VK_PAGEDOWN || key == VK_RIGHT || key == VK_DOWN;
    const bool isPageKey = key == VK_PAGEDOWN || key == VK_PAGEUP;
    const bool isArrow = key == VK_LEFT || key == VK_RIGHT || key == VK_UP || key == VK_DOWN;
    if ((isPageKey && flags & (KEY_ALT | KEY_CTRL)) || (isHere && (isPageKey || isArrow))) {
        turnBy(window, isForward ? 1 : -1);
        return true;
    }
    return (flags & KEY_ALT || isHere) && (turnByMnemonic(window, characterOf(p2)) ||
                                           turnByMnemonic(window, latinLetterOf(flags)));
}

// Where the way back leads round to the tabs again, it goes on from the end of the page.
MessageWord passKey(WindowHandle window, MessageWord flags, MessageWord p2)
{
    const MessageWord answer = controlProcedure(window, WM_CHAR, flags, p2);
    const bool isBack = !(flags & KEY_UP) && flags & KEY_VIRTUAL && highHalf(p2) == VK_BACKTAB;
    if (isBack && WinQueryFocus(WINDOW_DESKTOP) == window)
        enterPage(window);
    return answer;
}

// Whoever comes back from behind the notebook meets the page first.
void takeFocus(WindowHandle window, WindowHandle from)
{
    constexpr uint16_t isDown = 0x8000;
    if (WinGetKeyState(WINDOW_DESKTOP, VK_BACKTAB) & isDown && !WinIsChild(from, window))
        enterPage(window);
}

// Commands of the pages go on to the notebook's owner. A frame sends all of them down to its client
// again, marked; those have been up already.
void passCommand(WindowHandle window, uint32_t message, MessageWord p1, MessageWord p2)
{
    constexpr MessageWord fromClient = 0x8000;
    const WindowHandle owner = WinQueryWindow(window, QW_OWNER);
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
        at += order == BKA_NEXT;
        break;
    default:
        return NO_PAGE;
    }
    const uint32_t id = ++book.lastId;
    book.pages.insert(book.pages.begin() + static_cast<ptrdiff_t>(at), {.id = id, .style = style});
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
    const std::vector<Page> removed(first, last);
    book.pages.erase(first, last);
    if (!findPage(book, book.top)) {
        const size_t next = std::min(from, book.pages.size() - 1);
        bringUp(window, book.pages.empty() ? uint32_t{NO_PAGE} : book.pages[next].id);
    }
    for (const Page& page : removed) {
        if (WinIsWindow(0, page.window))
            WinShowWindow(page.window, false);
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
        return fail(WINERR_NOT_FOUND);
    const bool isMajor = book.pages[index].style & BKA_MAJOR;
    const size_t end =
        which == BKA_TAB
            ? nextTab(book, index, isMajor ? uint16_t{BKA_MAJOR} : uint16_t{BKA_MAJOR | BKA_MINOR})
            : index + 1;
    return removePages(window, index, end);
}

// From the page up to the next such tab.
intptr_t countPages(const Notebook& book, uint32_t page, MessageWord upTo)
{
    const size_t index = page ? indexOf(book, page) : 0;
    if (index == NONE)
        return fail(WINERR_NOT_FOUND, -1);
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
        return fail(WINERR_NOT_FOUND, -1);
    else
        index += order == BKA_NEXT ? 1 : size_t{NONE};
    return index < book.pages.size() ? intptr_t{book.pages[index].id} : 0;
}

// Both ways with the same distances, whatever the size.
bool calculateRect(WindowHandle window, PelRect* rectangle, bool toPage)
{
    if (!rectangle)
        return false;
    constexpr PelRect sample{0, 0, 10000, 10000};
    const PelRect inside = Layout(window, sample).inside;
    const int32_t sign = toPage ? 1 : -1;
    rectangle->left += sign * inside.left;
    rectangle->bottom += sign * inside.bottom;
    rectangle->right -= sign * (sample.right - inside.right);
    rectangle->top -= sign * (sample.top - inside.top);
    return true;
}

// The program may size the window again right after, so it gets its size later.
bool setPageWindow(WindowHandle window, Page* page, WindowHandle pageWindow)
{
    if (!page || (pageWindow && !WinIsWindow(0, pageWindow)))
        return fail(WINERR_NOT_FOUND);
    const Notebook& book = bookOf(window);
    const bool isTop = book.top == page->id;
    const WindowHandle before = std::exchange(page->window, pageWindow);
    if (before != pageWindow && WinIsWindow(0, before))
        WinShowWindow(before, false);
    if (!pageWindow)
        return true;
    WinSetParent(pageWindow, book.area, false);
    if (isTop)
        WinPostMsg(window, FILL_AREA, 0, 0);
    return WinShowWindow(pageWindow, isTop);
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
    if (part % 2 || part < BKA_BACKGROUNDPAGECOLOR || part > BKA_FOREGROUNDMINORCOLOR)
        return false;
    bookOf(window).colors[part / 2] = color & 0xFFFFFF;
    colorPages(window);
    WinInvalidateRect(window, nullptr, true);
    return true;
}

MessageWord copyText(const Page* page, const std::string Page::*text, const BookText* to)
{
    if (!page || !to)
        return signedWord(-1);
    const std::string& from = page->*text;
    if (!to->text || !to->size)
        return from.size();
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
    Page* const page = findPage(book, id);
    const auto set = [&](auto Page::*member, auto value) {
        if (!page)
            return fail(WINERR_NOT_FOUND);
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
        return page ? page->window : signedWord(fail(WINERR_NOT_FOUND, -1));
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
    bookOf(window).area =
        WinCreateWindow(window, className(ClassNumber{CLASS_PAGEAREA}), "", WS_VISIBLE, 0, 0, 0, 0,
                        window, WINDOW_TOP, 0, nullptr, nullptr);
}

}

static MessageWord notebookProcedure(WindowHandle window, uint32_t message, MessageWord p1,
                                     MessageWord p2)
{
    if (const auto answer = useNotebookMessage(window, message, p1, p2))
        return *answer;
    switch (message) {
    case WM_CREATE:
        create(window);
        return 0;
    case WM_PAINT:
        paint(window);
        return 0;
    case FILL_AREA:
        fillArea(window);
        return 0;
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
        if (WinQueryFocus(WINDOW_DESKTOP) == window)
            notifyOwner(window, BKN_HELP, bookOf(window).top);
        break;
    case WM_BUTTON1DOWN:
    case WM_BUTTON1DBLCLK:
        press(window, pointOf(p1));
        return 1;
    case WM_SETFOCUS:
        redraw(window);
        if (lowHalf(p2))
            takeFocus(window, static_cast<WindowHandle>(p1));
        return 0;
    case WM_CHAR:
        return useKey(window, p1, p2) || passKey(window, p1, p2);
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
    const PelRect all = placeOf(window);
    WinFillRect(painting, &all,
                colorOf(WinQueryWindow(window, QW_PARENT), BKA_BACKGROUNDPAGECOLOR));
    return 0;
}

static constinit WindowClass notebookClass{.number = CLASS_NOTEBOOK,
                                           .procedure = notebookProcedure,
                                           .addedStyle = WS_CLIPCHILDREN,
                                           .makeData = makeData<Notebook>};
ADD_WINDOW_CLASS(notebookClass)

static constinit WindowClass pageAreaClass{.number = CLASS_PAGEAREA,
                                           .procedure = pageAreaProcedure};
ADD_WINDOW_CLASS(pageAreaClass)
