#include "platform/controls/listbox.h"
#include "platform/controls/lists/listparts.h"
#include "platform/controls/text/editing.h"
#include "platform/graphics/errors.h"
#include "platform/graphics/letters.h"
#include "platform/kernel/textbuffer.h"
#include "platform/services/drag.h"
#include <optional>
#include <utility>

using namespace list;

namespace {

constexpr size_t MOST_ITEMS = 0xFFFC; // two messages have 16 bits for an index

void scrollTo(WindowHandle window, int32_t top)
{
    ListBox& list = dataOf<ListBox>(window);
    const int32_t before = list.top;
    list.top = std::clamp(top, 0, Rows(window).lastTop(list.count()));
    if (list.top != before)
        redraw(window);
}

void showCursor(WindowHandle window)
{
    ListBox& list = dataOf<ListBox>(window);
    const Rows rows(window);
    const bool hasRoom = rows.area.top > rows.area.bottom;
    list.isCursorSought = !hasRoom || !WinIsWindowVisible(window);
    if (!hasRoom)
        return;
    const int32_t whole = std::max(rows.whole(), 1);
    if (list.cursor < rows.top)
        scrollTo(window, list.cursor);
    else if (list.cursor >= rows.top + whole)
        scrollTo(window, list.cursor - whole + 1);
}

// ---- Selecting

void showSelection(WindowHandle window, int32_t index)
{
    const Rows rows(window);
    if (hasStyle(window, LS_OWNERDRAW) && rows.isVisible(index)) {
        const WindowSpace space(window);
        // As in paint(), the item above covers what reaches into it.
        const PelRect& area = rows.area;
        const Clip clip(space, {area.left, area.bottom, area.right, rows.place(index).top});
        const bool wasSelected = !dataOf<ListBox>(window).find(index)->isSelected;
        if (askOwner(window, space, index, wasSelected).showsSelection)
            return;
    }
    redrawItem(window, index);
}

// The cursor shows on a selected item only while others are selected, too. The owner may change the
// list meanwhile.
void reportSelection(WindowHandle window, const std::vector<int32_t>& changed)
{
    redrawItem(window, dataOf<ListBox>(window).cursor);
    for (const int32_t index : changed)
        if (WinIsWindow(0, window) && dataOf<ListBox>(window).find(index))
            showSelection(window, index);
    if (!changed.empty() && WinIsWindow(0, window))
        report(window, LN_SELECT);
}

// Asks of each item whether it shall be selected.
template <class Test>
void selectWhere(WindowHandle window, Test&& isWanted)
{
    std::vector<int32_t> changed;
    ListBox& list = dataOf<ListBox>(window);
    for (int32_t index = 0; index < list.count(); ++index) {
        bool& isSelected = list.find(index)->isSelected;
        if (isSelected == isWanted(index))
            continue;
        isSelected = !isSelected;
        changed.push_back(index);
    }
    reportSelection(window, changed);
}

void selectRange(WindowHandle window, int32_t one, int32_t other)
{
    selectWhere(window, [=](int32_t index) {
        return index >= std::min(one, other) && index <= std::max(one, other);
    });
}

void toggle(WindowHandle window, int32_t index)
{
    bool& isSelected = dataOf<ListBox>(window).find(index)->isSelected;
    isSelected = !isSelected;
    reportSelection(window, {index});
}

void moveCursor(WindowHandle window, int32_t index)
{
    const int32_t before = std::exchange(dataOf<ListBox>(window).cursor, index);
    showCursor(window);
    redrawItem(window, before);
    redrawItem(window, index);
}

// By a click, or by a key that moves the cursor.
void choose(WindowHandle window, int32_t index, MessageWord keys, bool isClick)
{
    ListBox& list = dataOf<ListBox>(window);
    moveCursor(window, index);
    if (hasStyle(window, LS_MULTIPLESEL))
        return isClick ? toggle(window, index) : void();
    const bool isExtended = hasStyle(window, LS_EXTENDEDSEL);
    if (isExtended && keys & KEY_SHIFT)
        return selectRange(window, list.anchor, index);
    list.anchor = index;
    if (!isExtended || !(keys & KEY_CTRL))
        selectRange(window, index, index);
    else if (isClick)
        toggle(window, index);
}

// ---- The mouse

void press(WindowHandle window, PelPoint point, MessageWord keys)
{
    WinDefWindowProc(window, WM_BUTTON1DOWN, 0, 0);
    if (!isInUse(window))
        WinSetFocus(WINDOW_DESKTOP, isPart(window) ? WinQueryWindow(window, QW_OWNER) : window);
    if (!WinIsWindow(0, window))
        return;
    ListBox& list = dataOf<ListBox>(window);
    const int32_t row = Rows(window).nearestRow(point.y);
    if (!list.find(row))
        return;
    list.isHeld = isPressToDrag() && hasStyle(window, LS_EXTENDEDSEL) &&
                  !(keys & (KEY_SHIFT | KEY_CTRL)) && list.find(row)->isSelected &&
                  std::ranges::count(list.items, true, &Item::isSelected) > 1;
    if (list.isHeld)
        return;
    startDrag(window);
    list.isDragging = true;
    choose(window, row, keys, true);
}

void release(WindowHandle window)
{
    if (std::exchange(dataOf<ListBox>(window).isDragging, false))
        endDrag(window);
}

// The selection follows the pointer, also out of the list, which then scrolls.
void drag(WindowHandle window, PelPoint point)
{
    const ListBox& list = dataOf<ListBox>(window);
    if (!isStillPressed(window))
        return release(window);
    if (!list.isDragging || list.items.empty() || hasStyle(window, LS_MULTIPLESEL))
        return;
    const int32_t row = std::clamp(Rows(window).rowAt(point.y), 0, list.count() - 1);
    if (row != list.cursor)
        choose(window, row, hasStyle(window, LS_EXTENDEDSEL) ? KEY_SHIFT : 0, true);
}

void letGo(WindowHandle window, PelPoint point)
{
    ListBox& list = dataOf<ListBox>(window);
    release(window);
    const int32_t row = Rows(window).nearestRow(point.y);
    if (std::exchange(list.isHeld, false) && isPressToDrag() && list.find(row))
        choose(window, row, 0, true);
}

// Programs ask for the item that was chosen, so there has to be one.
bool enterSelection(WindowHandle window)
{
    if (!WinIsWindow(0, window) || !dataOf<ListBox>(window).hasSelection())
        return false;
    report(window, LN_ENTER);
    return true;
}

// The first click of the two may have taken the selection away.
void enter(WindowHandle window, PelPoint point, MessageWord keys)
{
    const int32_t row = Rows(window).nearestRow(point.y);
    const Item* item = dataOf<ListBox>(window).find(row);
    if (!item)
        return;
    if (!item->isSelected)
        choose(window, row, keys, true);
    enterSelection(window);
}

// ---- Keys

int32_t search(WindowHandle window, const char* text, uint32_t flags, int32_t after)
{
    const ListBox& list = dataOf<ListBox>(window);
    const bool isExact = flags & SEARCH_CASESENSITIVE;
    const std::string wanted = isExact ? text : graphics::lowerCase(text);
    for (int32_t index = after + 1; index < list.count(); ++index) {
        const std::string& whole = list.items[static_cast<size_t>(index)]->text;
        const std::string candidate = isExact ? whole : graphics::lowerCase(whole);
        if (flags & SEARCH_PREFIX ? candidate.starts_with(wanted)
            : flags & SEARCH_PART ? candidate.find(wanted) != std::string::npos
                                  : candidate == wanted)
            return index;
    }
    return LIST_NONE;
}

bool goToCharacter(WindowHandle window, char32_t character)
{
    ListBox& list = dataOf<ListBox>(window);
    const auto nameOf = [&](int32_t index) -> const std::string& {
        return list.items[static_cast<size_t>(index)]->text;
    };
    const int32_t found = list.typed.itemWith(character, list.count(), list.cursor, nameOf);
    if (found >= 0)
        choose(window, found, 0, false);
    return found >= 0;
}

int32_t nextSelected(const ListBox& list, int32_t after)
{
    for (int32_t index = std::max(after, -1) + 1; index < list.count(); ++index)
        if (list.items[static_cast<size_t>(index)]->isSelected)
            return index;
    return LIST_NONE;
}

std::optional<int32_t> targetOf(WindowHandle window, uint16_t key)
{
    const ListBox& list = dataOf<ListBox>(window);
    const bool isStep = key == VK_UP || key == VK_DOWN;
    if (isStep && !list.hasSelection() && !hasStyle(window, LS_MULTIPLESEL))
        return list.cursor;
    const int32_t page = std::max(Rows(window).whole() - 1, 1);
    switch (key) {
    case VK_UP:
        return list.cursor - 1;
    case VK_DOWN:
        return list.cursor + 1;
    case VK_PAGEUP:
        return list.cursor - page;
    case VK_PAGEDOWN:
        return list.cursor + page;
    case VK_HOME:
        return 0;
    case VK_END:
        return list.count() - 1;
    }
    return {};
}

bool useKey(WindowHandle window, MessageWord flags, MessageWord p2)
{
    ListBox& list = dataOf<ListBox>(window);
    if (flags & (KEY_UP | KEY_ALT))
        return false;
    const uint16_t key = virtualKeyOf(flags, p2);
    if (turnsPages(flags, key))
        return false;
    const auto target = targetOf(window, key);
    if (list.items.empty())
        return target.has_value(); // going on, an arrow would lead to another control
    if (target) {
        list.typed.end();
        choose(window, std::clamp(*target, 0, list.count() - 1), flags, false);
        return true;
    }
    const bool isSingle = !hasStyle(window, LS_MULTIPLESEL) && !hasStyle(window, LS_EXTENDEDSEL);
    if (!isSingle && KeyStroke(flags, p2).key == EditKey::all) {
        selectWhere(window, [](int32_t) { return true; });
        return true;
    }
    const bool isText = flags & KEY_CHARACTER && !(flags & KEY_CTRL);
    switch (key) {
    case VK_LEFT:
    case VK_RIGHT:
        if (!WinIsWindowVisible(list.horizontal))
            return false;
        WinSendMsg(window, WM_HSCROLL, 0,
                   halves(0, key == VK_LEFT ? SCROLL_LINEUP : SCROLL_LINEDOWN));
        return true;
    case VK_SPACE:
        if (!isText || !list.typed.isBegun() || hasStyle(window, LS_MULTIPLESEL) ||
            !goToCharacter(window, ' '))
            choose(window, list.cursor, flags, true);
        return true;
    case VK_ENTER:
    case VK_NEWLINE:
        list.typed.end();
        return enterSelection(window);
    }
    const char32_t character = characterOf(p2);
    return isText && character > ' ' && goToCharacter(window, character);
}

// ---- Scrolling

void hearBar(WindowHandle window, WindowHandle bar, uint32_t code, int32_t position)
{
    ListBox& list = dataOf<ListBox>(window);
    if (bar == list.vertical)
        list.top = scrollingOf(window).after(code, position);
    else
        list.shift = sidewaysScrollingOf(window).after(code, position);
    arrange(window);
    redraw(window);
}

// ---- Items

uint32_t compareKeys(const std::string& one, const std::string& other)
{
    return WinCompareStrings(0, 0, 0, one.c_str(), other.c_str(), 0);
}

// Behind all that are equal.
int32_t sortedPlace(const ListBox& list, const std::string& text, ListPlace order)
{
    const uint32_t before = order == LIST_ASCENDING ? COMPARE_LESS : COMPARE_GREATER;
    const std::string wanted = listKey(text);
    const auto place = std::ranges::partition_point(list.items, [&](const Item* item) {
        return compareKeys(wanted, listKey(item->text)) != before;
    });
    return static_cast<int32_t>(place - list.items.begin());
}

// The owner may also answer by setting the height.
void askForHeight(WindowHandle window)
{
    const MessageWord answer = WinSendMsg(WinQueryWindow(window, QW_OWNER), WM_MEASUREITEM,
                                          WinQueryWindowUShort(window, QWS_ID), 0);
    if (lowHalf(answer))
        dataOf<ListBox>(window).itemHeight = lowHalf(answer);
}

// What the user reads stays in sight while items come and go above it.
void moveTop(WindowHandle window, int32_t index, int32_t change)
{
    ListBox& list = dataOf<ListBox>(window);
    const int32_t top = index < list.top ? Rows(window).top : 0;
    if (index < top)
        list.top = top + change;
}

int32_t insert(WindowHandle window, int32_t where, const char* text)
{
    ListBox& list = dataOf<ListBox>(window);
    if (list.items.size() >= MOST_ITEMS)
        return fail(WINERR_LIST_FULL, LIST_FULL);
    const std::string own = text ? text : "";
    int32_t index = where;
    if (where == LIST_END)
        index = list.count();
    else if (where == LIST_ASCENDING || where == LIST_DESCENDING)
        index = sortedPlace(list, own, ListPlace{where});
    if (index < 0 || index > list.count())
        return LIST_ERROR;
    if (list.items.empty() && !list.itemHeight && hasStyle(window, LS_OWNERDRAW))
        askForHeight(window);
    list.noteLetters(own);
    moveTop(window, index, 1);
    list.items.insert(list.items.begin() + std::min(index, list.count()), new Item{.text = own});
    // Cursor and anchor stay on their items, but on the first one only if it is selected: else
    // nobody has been there.
    const Item* next = list.find(index + 1);
    for (int32_t* place : {&list.cursor, &list.anchor})
        if (index < *place || (index == *place && (index || (next && next->isSelected))))
            ++*place;
    redraw(window);
    return index;
}

int32_t remove(WindowHandle window, int32_t index)
{
    ListBox& list = dataOf<ListBox>(window);
    if (list.find(index)) {
        moveTop(window, index, -1);
        delete list.items[static_cast<size_t>(index)];
        list.items.erase(list.items.begin() + index);
        for (int32_t* place : {&list.cursor, &list.anchor})
            if (index < *place || *place == list.count())
                *place = std::max(*place - 1, 0);
        redraw(window);
    }
    return list.count();
}

bool setText(WindowHandle window, Item* item, const char* text)
{
    if (!item)
        return fail(WINERR_NOT_FOUND);
    item->text = text ? text : "";
    item->width = -1;
    dataOf<ListBox>(window).noteLetters(item->text);
    redraw(window);
    return true;
}

bool selectItem(WindowHandle window, int32_t index, bool on)
{
    if (index == LIST_NONE && !on) {
        selectWhere(window, [](int32_t) { return false; });
        return true;
    }
    ListBox& list = dataOf<ListBox>(window);
    if (!list.find(index))
        return fail(WINERR_NOT_FOUND);
    if (on && index != list.cursor)
        list.anchor = index;
    if (on)
        moveCursor(window, index);
    if (on && !hasStyle(window, LS_MULTIPLESEL | LS_EXTENDEDSEL))
        selectRange(window, index, index);
    else if (const Item* item = list.find(index); item && item->isSelected != on)
        toggle(window, index);
    return true;
}

// ---- Messages

// The messages of the class; nothing for all others.
std::optional<MessageWord> useListMessage(WindowHandle window, uint32_t message, MessageWord p1,
                                          MessageWord p2)
{
    ListBox& list = dataOf<ListBox>(window);
    const auto index = static_cast<int32_t>(p1);
    const auto* text = reinterpret_cast<const char*>(p2);
    Item* const item = list.find(index);
    switch (message) {
    case LM_QUERYITEMCOUNT:
        return list.items.size();
    case LM_INSERTITEM:
        return signedWord(insert(window, index, text));
    case LM_SETTOPINDEX:
        list.top = index;
        list.isCursorSought = false;
        redraw(window);
        return 1;
    case LM_DELETEITEM:
        return remove(window, index);
    case LM_SELECTITEM:
        return selectItem(window, index, lowHalf(p2));
    case LM_QUERYSELECTION:
        return signedWord(nextSelected(list, index));
    case LM_SETITEMTEXT:
        return setText(window, item, text);
    case LM_QUERYITEMTEXTLENGTH:
        return item ? item->text.size() : signedWord(LIST_ERROR);
    case LM_QUERYITEMTEXT:
        if (const Item* asked = list.find(lowHalf(p1)))
            return copyText(asked->text, reinterpret_cast<char*>(p2), highHalf(p1));
        return 0;
    case LM_SETITEMHANDLE:
        if (!item)
            return fail(WINERR_NOT_FOUND);
        item->handle = p2;
        return 1;
    case LM_QUERYITEMHANDLE:
        return item ? item->handle : 0;
    case LM_SEARCHSTRING: {
        constexpr uint16_t fromFirst = 0xFFFF;
        const int32_t after = highHalf(p1) == fromFirst ? int32_t{LIST_FIRST} : highHalf(p1);
        return signedWord(text ? search(window, text, lowHalf(p1), after)
                               : fail(WINERR_INVALID_PARAMETER, int32_t{LIST_ERROR}));
    }
    case LM_SETITEMHEIGHT:
        if (index <= 0)
            return fail(WINERR_INVALID_PARAMETER);
        list.itemHeight = index;
        redraw(window);
        return 1;
    case LM_QUERYITEMHEIGHT:
        return static_cast<MessageWord>(list.itemHeight);
    case LM_QUERYTOPINDEX:
        return signedWord(list.items.empty() ? fail(WINERR_NOT_FOUND, int32_t{LIST_NONE})
                                             : Rows(window).top);
    case LM_DELETEALL:
        list.removeAll();
        list.top = list.cursor = list.anchor = list.shift = 0;
        list.isCursorSought = false;
        redraw(window);
        return 1;
    }
    return {};
}

int32_t inWholeRows(WindowHandle window, int32_t height)
{
    const int32_t row = rowHeight(window), rest = height - 2 * edge();
    return rest > row && !hasStyle(window, LS_NOADJUSTPOS) ? height - rest % row : height;
}

void create(WindowHandle window)
{
    ListBox& list = dataOf<ListBox>(window);
    list.vertical = makeScrollBar(window, true, hearBar);
    list.horizontal = makeScrollBar(window, false, hearBar);
    const PelSize size = windowSize(window);
    const int32_t height = inWholeRows(window, size.cy);
    if (height != size.cy)
        WinSetWindowPos(window, 0, 0, 0, size.cx, height, POS_SIZE);
}

void measureAnew(WindowHandle window)
{
    ListBox& list = dataOf<ListBox>(window);
    list.fontHeight = 0;
    for (Item* item : list.items)
        item->width = -1;
}

}

static MessageWord listBoxProcedure(WindowHandle window, uint32_t message, MessageWord p1,
                                    MessageWord p2)
{
    ListBox& list = dataOf<ListBox>(window);
    if (const auto answer = useListMessage(window, message, p1, p2))
        return *answer;
    switch (message) {
    case WM_CREATE:
        create(window);
        return 0;
    case WM_PAINT:
        list.isCursorSought = false;
        paint(window);
        return 0;
    case WM_ADJUSTWINDOWPOS: {
        auto* position = reinterpret_cast<WindowPosition*>(p1);
        if (position && position->flags & POS_SIZE)
            position->cy = inWholeRows(window, position->cy);
        return 1;
    }
    case WM_SIZE:
        if (list.isCursorSought) {
            showCursor(window);
            list.isCursorSought = true;
        }
        break;
    case WM_PRESPARAMCHANGED:
        measureAnew(window);
        if ((p1 == PP_FONT || p1 == PP_FONTHANDLE) && list.itemHeight &&
            hasStyle(window, LS_OWNERDRAW))
            askForHeight(window);
        break;
    case WM_SETFOCUS:
        list.typed.end();
        redraw(window);
        report(window, lowHalf(p2) ? LN_SETFOCUS : LN_KILLFOCUS);
        return 0;

    case WM_BUTTON1DOWN:
        press(window, pointOf(p1), highHalf(p2));
        return 1;
    case WM_BUTTON1DBLCLK:
        enter(window, pointOf(p1), highHalf(p2));
        return 1;
    case WM_BUTTON1UP:
        letGo(window, pointOf(p1));
        return 1;
    case WM_BEGINDRAG: // which the program doesn't want
        if (std::exchange(list.isHeld, false))
            press(window, pointOf(p1), 0);
        return 0;
    case WM_CONTEXTMENU:
        if (!isPart(window) && !comeForMenu(window, p2))
            return 1;
        break;
    case WM_MOUSEMOVE:
        drag(window, pointOf(p1));
        break;
    case WM_TIMER:
        if (p1 != DRAG_TIMER)
            break;
        if (!isUserDragging())
            drag(window, pointerIn(window));
        return 0;
    case WM_CHAR:
        if (useKey(window, p1, p2))
            return keyUsed(window);
        break;
    case WM_VSCROLL: // by the wheel
    case WM_HSCROLL:
        hearBar(window, message == WM_VSCROLL ? list.vertical : list.horizontal, highHalf(p2),
                lowHalf(p2));
        return 0;
    }
    return controlProcedure(window, message, p1, p2);
}

static constinit WindowClass listBoxClass{.number = CLASS_LISTBOX,
                                          .procedure = listBoxProcedure,
                                          .addedStyle = WS_CLIPCHILDREN,
                                          .makeData = makeData<ListBox>};
ADD_WINDOW_CLASS(listBoxClass)

std::string listKey(const std::string& text) { return graphics::lowerCase(text); }
bool isListedBefore(const std::string& key, const std::string& otherKey)
{
    return compareKeys(key, otherKey) == COMPARE_LESS;
}

bool useListKey(WindowHandle list, MessageWord p1, MessageWord p2)
{
    if (virtualKeyOf(p1, p2) == VK_SPACE && !dataOf<ListBox>(list).typed.isBegun())
        return false;
    return useKey(list, p1, p2);
}

void endTypedName(WindowHandle list) { dataOf<ListBox>(list).typed.end(); }

void forgetListSelection(WindowHandle list)
{
    for (Item* item : dataOf<ListBox>(list).items)
        item->isSelected = false;
    redraw(list);
}

void moveListCursor(WindowHandle list, int32_t index)
{
    moveCursor(list, std::clamp(index, 0, std::max(dataOf<ListBox>(list).count() - 1, 0)));
}

void pointAtListItem(WindowHandle list, PelPoint point)
{
    const Rows rows(list);
    setHotPart(list, isInside(rows.area, point) ? rows.rowAt(point.y) - rows.top + 1 : 0);
}

int32_t listRowsIn(WindowHandle list, int32_t height)
{
    return std::max((height - 2 * edge()) / rowHeight(list), 0);
}

int32_t listHeightFor(WindowHandle list, int32_t rows)
{
    return rows * rowHeight(list) + 2 * edge();
}

int32_t listWidthFor(WindowHandle list, int32_t rows)
{
    const bool isLong = dataOf<ListBox>(list).count() > rows;
    return widest(list) + (isLong ? lookMetric(SV_CXVSCROLL) : 0) + 2 * edge();
}
