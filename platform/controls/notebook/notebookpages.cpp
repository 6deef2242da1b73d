// The pages of a notebook: how they come, turn and go, and what is known of them.
#include "platform/controls/notebook/notebookparts.h"
#include "platform/graphics/errors.h"
#include "platform/kernel/textbuffer.h"
#include "platform/window/dialogs.h"
#include <algorithm>
#include <utility>

namespace notebook {

// Keeps the list of pages and answers the messages about them, which come in through
// usePageMessage. Callers know pages by id, the code here by their index in book.pages. Sections
// aren't stored: tabOver and nextTab find them from the tab flags. bringUp changes the top page,
// the window shown and the focus together, for turnTo as well as for removePages. Showing windows,
// moving the focus and notifying the owner can run the program's code, which may turn pages or
// destroy the notebook, so the state is looked at again after such calls.
constexpr uint32_t FILL_AREA = BKM_ENTERBYMNEMONIC + 1; // a message of the notebook to itself

size_t indexOf(const Notebook& book, uint32_t page)
{
    const auto found = std::ranges::find(book.pages, page, &Page::id);
    return found == book.pages.end() ? NONE : size_t(found - book.pages.begin());
}

// Points into the vector, so it must not be kept over an insertion or a deletion.
Page* findPage(Notebook& book, MessageWord page)
{
    const size_t index = indexOf(book, static_cast<uint32_t>(page));
    return index == NONE ? nullptr : &book.pages[index];
}

// Searches backwards from the page itself for the tab it belongs to. A major tab ends the search,
// as minor tabs before it are of another section: with major, minor, plain, major, plain, the
// third page finds the minor tab at 1 and the last finds none.
size_t tabOver(const Notebook& book, size_t page, uint16_t tab)
{
    // For NONE, page + 1 wraps round to 0, so the loop doesn't run and callers may pass on what
    // indexOf gave them.
    for (size_t index = page + 1; index-- > 0;) {
        if (book.pages[index].style & tab)
            return index;
        if (book.pages[index].style & BKA_MAJOR)
            break;
    }
    return NONE;
}

// Looks only behind the given page, whose own tab doesn't count. Without a further tab the result
// is the number of pages, which serves as the end of a range.
size_t nextTab(const Notebook& book, size_t page, uint16_t tabs)
{
    while (++page < book.pages.size() && !(book.pages[page].style & tabs))
        ;
    return std::min(page, book.pages.size());
}

// Whether the keyboard finds a control there. Canvases are static controls with others inside.
static bool canEnter(WindowHandle window)
{
    if (!WinIsWindow(0, window) || !WinIsWindowEnabled(window))
        return false;
    if (classNumberOf(window) != CLASS_STATIC)
        return true;
    const WindowHandle first = WinEnumDlgItem(window, 0, DLGITEM_FIRSTTAB);
    WindowHandle item = first;
    while (item && !canEnter(item)) {
        item = WinEnumDlgItem(window, item, DLGITEM_NEXTTAB);
        // The enumeration goes round in a circle, so coming back to the first means that no
        // control inside can be entered.
        if (item == first)
            return false;
    }
    // A static control with nothing to tab to inside is asked whether it takes the focus itself.
    return item || WinSendMsg(window, WM_QUERYTABSTOP, 0, 0);
}

// What holds other controls goes on to its first one, or to its last while the user goes backwards.
bool enterPage(WindowHandle window)
{
    const Page* page = findPage(bookOf(window), bookOf(window).top);
    return page && WinIsWindowVisible(page->window) && canEnter(page->window) &&
           WinSetFocus(WINDOW_DESKTOP, page->window);
}

// There is something to do for the keyboard if pages can be turned or a tab can hold the focus.
// Otherwise removePages passes the focus on to the page.
bool hasUseForKeys(const Notebook& book)
{
    return book.pages.size() > 1 ||
           (!book.pages.empty() && book.pages.front().style & (BKA_MAJOR | BKA_MINOR));
}

static bool showOnTop(const Notebook& book, WindowHandle pageWindow)
{
    // The area keeps the window for itself as well, and it is set to 0 when the top page has none.
    if (auto* area = static_cast<PageArea*>(classData(book.area)))
        area->shown = pageWindow;
    return pageWindow && WinShowWindow(pageWindow, true);
}

// The user goes on where he was on the page, or at its first control.
static bool returnToPage(WindowHandle window)
{
    const Page* page = findPage(bookOf(window), bookOf(window).top);
    // The remembered control may since have been hidden, disabled, destroyed or moved to another
    // window, and then the page is entered afresh.
    if (!page || !WinIsWindowVisible(page->focus) || !WinIsChild(page->focus, page->window) ||
        !canEnter(page->focus) || !canEnter(page->window))
        return enterPage(window);
    return WinSetFocus(WINDOW_DESKTOP, page->focus);
}

static std::string textInField(WindowHandle window)
{
    // Other controls give an empty text both when the page is left and on return, so they never
    // count as changed.
    return classNumberOf(window) == CLASS_ENTRYFIELD ? textOf(window) : std::string();
}

// Where the program has written something else meanwhile, what the user types replaces it.
static void selectNewText(WindowHandle window)
{
    const Page* page = findPage(bookOf(window), bookOf(window).top);
    const WindowHandle focus = WinQueryFocus(WINDOW_DESKTOP);
    // An answer of 0 means that the cursor is at the start and nothing is selected. A selection or
    // cursor position that the program has set is left alone.
    if (page && page->focus == focus && textInField(focus) != page->textAtFocus &&
        !WinSendMsg(focus, EM_QUERYSEL, 0, 0))
        focusByKey(focus);
}

// The focus stays in the notebook, and where it is while the pages share a window.
static void bringUp(WindowHandle window, uint32_t id)
{
    Notebook& book = bookOf(window);
    const WindowHandle focus = WinQueryFocus(WINDOW_DESKTOP);
    const Page* before = findPage(book, book.top);
    const WindowHandle old = before ? before->window : 0;
    const WindowHandle left = WinIsChild(focus, book.area) ? focus : 0;
    const std::string text = textInField(left);
    // The focus is noted for all pages that share the old window, since the user may come back to
    // it through another one of them.
    for (Page& page : book.pages)
        if (old && page.window == old) {
            page.focus = left;
            page.textAtFocus = text;
        }
    book.top = id;
    if (tabOver(book, indexOf(book, id), BKA_MINOR) == NONE) // the page comes before these tabs
        book.minors.shift = 0;
    // The new window gets its size before it is shown, so it doesn't appear in the old one.
    fillArea(window);
    // Searched for only now, because sizing the window may have run code that changed the list.
    const Page* page = findPage(book, id);
    const WindowHandle shown = page ? page->window : 0;
    showOnTop(book, shown);
    // The focus moves after the new window is shown and before the old one is hidden, as it can't
    // go to a window not yet visible and shouldn't stay in a hidden one. If nothing on the page
    // takes it, the notebook does.
    if (old != shown && WinIsWindow(0, window) &&
        WinIsChild(WinQueryFocus(WINDOW_DESKTOP), book.area) && !returnToPage(window))
        WinSetFocus(WINDOW_DESKTOP, window);
    if (old && old != shown)
        WinShowWindow(old, false);
    if (WinIsWindow(0, window))
        refresh(window);
}

// Several pages may share a window, which shows while any of them is on top.
static bool isInFront(WindowHandle window, WindowHandle pageWindow)
{
    if (!WinIsWindow(0, window))
        return false;
    const Page* top = findPage(bookOf(window), bookOf(window).top);
    return top && top->window == pageWindow;
}

void acceptEdit(WindowHandle window)
{
    // While a container's text is edited, the focus is in a field whose parent is the container.
    // Closing the edit hands the text over before the page goes out of sight.
    const WindowHandle around = WinQueryWindow(WinQueryFocus(WINDOW_DESKTOP), QW_PARENT);
    if (classNumberOf(around) == CLASS_CONTAINER && WinIsChild(around, window))
        WinSendMsg(around, CM_CLOSEEDIT, 0, 0);
}

bool turnTo(WindowHandle window, uint32_t id)
{
    Notebook& book = bookOf(window);
    if (!findPage(book, id))
        return fail(WINERR_NOT_FOUND);
    // No notice goes out, as nothing has been turned.
    if (book.top == id)
        return true;
    acceptEdit(window);
    // Ending the edit runs the owner's code. If that has turned to this page, deleted it or
    // destroyed the notebook, there is nothing left to do.
    if (!WinIsWindow(0, window) || book.top == id || !findPage(book, id)) // by the program
        return true;
    // Must be filled before bringUp, which overwrites book.top with the new page.
    const PageSelection selection{window, book.top, id};
    bringUp(window, id);
    if (WinIsWindow(0, window))
        notifyOwner(window, BKN_PAGESELECTED, reinterpret_cast<MessageWord>(&selection));
    // Comes after the notice, since that is when the owner is likely to fill in the fields.
    if (WinIsWindow(0, window))
        selectNewText(window);
    return true;
}

static uint32_t insertPage(WindowHandle window, uint32_t reference, uint16_t style, uint16_t order)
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
            return fail(WINERR_NOT_FOUND);
        // Insertion is in front of this index: for a reference at 2, BKA_PREV inserts at 2 and
        // pushes it on, and BKA_NEXT inserts at 3.
        at += order == BKA_NEXT;
        break;
    default:
        return NO_PAGE;
    }
    // Counted up and not taken from the list's size, so the id of a deleted page doesn't come back
    // for a new one.
    const uint32_t id = ++book.lastId;
    book.pages.insert(book.pages.begin() + static_cast<ptrdiff_t>(at), {.id = id, .style = style});
    // The first page is on top at once, without a BKN_PAGESELECTED.
    if (book.top == NO_PAGE)
        book.top = id;
    refresh(window);
    return id;
}

// The pages' windows are hidden and stay.
static bool removePages(WindowHandle window, size_t from, size_t to)
{
    Notebook& book = bookOf(window);
    const auto first = book.pages.begin() + static_cast<ptrdiff_t>(from);
    const auto last = book.pages.begin() + static_cast<ptrdiff_t>(to);
    // Copied before the erasure, as the windows are hidden and the owner is told of each page only
    // when the list is already in its new state.
    const std::vector<Page> removed(first, last);
    book.pages.erase(first, last);
    if (!findPage(book, book.top)) {
        // The page that moves up into the gap comes on top, or the new last one: with 1 and 2 of
        // five pages gone, the former page 3 is now at 1. In an empty list the subtraction wraps
        // round, but the index isn't used then.
        const size_t next = std::min(from, book.pages.size() - 1);
        bringUp(window, book.pages.empty() ? NO_PAGE : book.pages[next].id);
    }
    for (const Page& page : removed) {
        // A page that remains may share this window and be on top, so the window may have to stay
        // visible.
        if (WinIsWindow(0, page.window) && !isInFront(window, page.window))
            WinShowWindow(page.window, false);
        // Hands back the data and the bitmap, which the owner couldn't ask for by id any more.
        const DeletedPage record{window, page.window, page.data, page.bitmap};
        if (WinIsWindow(0, window))
            notifyOwner(window, BKN_PAGEDELETED, reinterpret_cast<MessageWord>(&record));
    }
    if (WinIsWindow(0, window))
        refresh(window);
    if (WinQueryFocus(WINDOW_DESKTOP) == window && !hasUseForKeys(book))
        enterPage(window);
    return true;
}

static bool deletePage(WindowHandle window, uint32_t page, MessageWord which)
{
    const Notebook& book = bookOf(window);
    if (which == BKA_ALL)
        return removePages(window, 0, book.pages.size());
    const size_t index = indexOf(book, page);
    if (index == NONE)
        return fail(WINERR_NOT_FOUND);
    const bool isMajor = book.pages[index].style & BKA_MAJOR;
    // A major tab goes with its minor sections, another page up to the next tab of either kind.
    // With major, minor, plain, major, BKA_TAB removes three pages from the first and two from the
    // second.
    const size_t end =
        which == BKA_TAB
            ? nextTab(book, index, isMajor ? uint16_t{BKA_MAJOR} : uint16_t{BKA_MAJOR | BKA_MINOR})
            : index + 1;
    return removePages(window, index, end);
}

// From the page up to the next such tab.
static intptr_t countPages(const Notebook& book, uint32_t page, MessageWord upTo)
{
    // A page of 0 means counting from the first one. The page itself counts too: from index 2 of
    // five pages up to BKA_END makes 3.
    const size_t index = page ? indexOf(book, page) : 0;
    if (index == NONE)
        return fail(WINERR_NOT_FOUND, -1);
    if (upTo == BKA_END || book.pages.empty())
        return static_cast<intptr_t>(book.pages.size() - index);
    if (upTo != BKA_MAJOR && upTo != BKA_MINOR)
        return -1;
    return static_cast<intptr_t>(nextTab(book, index, static_cast<uint16_t>(upTo)) - index);
}

static intptr_t pageAt(const Notebook& book, uint32_t reference, MessageWord order)
{
    if (order == BKA_TOP)
        return book.top;
    size_t index = indexOf(book, reference);
    if (order == BKA_FIRST || order == BKA_LAST)
        index = order == BKA_FIRST ? 0 : book.pages.size() - 1;
    else if (index == NONE || (order != BKA_NEXT && order != BKA_PREV))
        return fail(WINERR_NOT_FOUND, -1);
    else
        index += order == BKA_NEXT ? 1 : NONE;
    return index < book.pages.size() ? intptr_t{book.pages[index].id} : 0;
}

// The program may size the window again right after, so it gets its size later.
static bool setPageWindow(WindowHandle window, Page* page, WindowHandle pageWindow)
{
    if (!page || (pageWindow && !WinIsWindow(0, pageWindow)))
        return fail(WINERR_NOT_FOUND);
    const WindowHandle before = std::exchange(page->window, pageWindow);
    // Asked after the exchange, so it is also true when the page on top shares the new window.
    const bool isShown = isInFront(window, pageWindow);
    // The old window stays visible if the page on top still uses it.
    if (WinIsWindow(0, before) && !isInFront(window, before))
        WinShowWindow(before, false);
    if (!pageWindow || !WinIsWindow(0, window))
        return true;
    const Notebook& book = bookOf(window);
    WinSetParent(pageWindow, book.area, false);
    if (isShown)
        WinPostMsg(window, FILL_AREA, 0, 0);
    return isShown ? showOnTop(book, pageWindow) : WinShowWindow(pageWindow, false);
}

static MessageWord answerText(const Page* page, const std::string Page::*text, const BookText* to)
{
    if (!page || !to)
        return signedWord(-1);
    const std::string& from = page->*text;
    // Without a buffer the answer is the length, so the caller can ask for it first and then make
    // room.
    if (!to->text || !to->size)
        return from.size();
    return copyText(from, to->text, to->size);
}

std::optional<MessageWord> usePageMessage(WindowHandle window, uint32_t message, MessageWord p1,
                                          MessageWord p2)
{
    Notebook& book = bookOf(window);
    const auto id = static_cast<uint32_t>(p1);
    Page* const page = findPage(book, id);
    // Common way for all that can be set: tabs, pictures and status lines may change the layout,
    // so each change lays the notebook out again.
    const auto set = [&](auto Page::*member, auto value) {
        if (!page)
            return fail(WINERR_NOT_FOUND);
        page->*member = value;
        refresh(window);
        return true;
    };
    // No text clears the old one. The value is a pointer for the text messages only and isn't
    // looked at for the others.
    const char* const text = p2 ? reinterpret_cast<const char*>(p2) : "";
    switch (message) {
    case BKM_DELETEPAGE:
        return deletePage(window, id, p2);
    case BKM_INSERTPAGE:
        return insertPage(window, id, lowHalf(p2), highHalf(p2));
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
        return answerText(page, &Page::tab, reinterpret_cast<const BookText*>(p2));
    case BKM_SETTABTEXT:
        return set(&Page::tab, text);
    case BKM_QUERYSTATUSLINETEXT:
        return answerText(page, &Page::status, reinterpret_cast<const BookText*>(p2));
    case BKM_SETSTATUSLINETEXT:
        return set(&Page::status, text);
    case BKM_QUERYPAGESTYLE:
        return page ? page->style : 0;
    case FILL_AREA:
        fillArea(window);
        return 0;
    }
    // An empty result, unlike an answer of 0, tells the caller that the message isn't one of
    // these.
    return {};
}

}
