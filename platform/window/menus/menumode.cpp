// What the user does in open menus, by mouse and by keys.
#include "platform/window/menus/menumode.h"
#include "platform/window/drawing.h"
#include "platform/window/menus/menulook.h"
#include "platform/window/menus/mnemonics.h"
#include "platform/window/menus/openmenus.h"
#include <algorithm>
#include <stdlib.h>
#include <utility>

// Turns mouse messages, timer ticks and keys into highlights, opened or closed submenus and
// choices. All of it works on the one state behind openMenus(): the stack of menus from the root
// to the innermost, the last pointer, the place of the last press, and whether a release counts.
// useMouseInMenu finds what lies under the pointer and hands it to follow, press or release;
// useKeyInMenu works on the innermost menu. Menu mode must have been entered before either of them
// steers a menu. Steps that can end the mode report it, and the code then goes no further.
constexpr uint32_t ALL_INPUT = POPUP_BUTTON1 | POPUP_BUTTON2 | POPUP_KEYBOARD;

// Searches in a circle and comes back to the start last, so a lone selectable item finds itself.
// An empty or vanished menu gives a count of 0, and the loop with its division never runs.
static int32_t nextSelectable(WindowHandle window, int32_t from, int32_t step)
{
    const Menu* menu = Menu::of(window);
    const int32_t count = menu ? static_cast<int32_t>(menu->items.size()) : 0;
    // From 0, the first step backwards wraps to the last item.
    if (from == NO_ITEM && step < 0)
        from = 0;
    for (int32_t i = 1; i <= count; ++i) {
        // The remainder of a negative number is negative in C++, hence the second round: from 0 by
        // -1 among 5 items gives -1, then 4.
        const int32_t position = ((from + i * step) % count + count) % count;
        if (menu->items[static_cast<size_t>(position)].isSelectable())
            return position;
    }
    return NO_ITEM;
}

bool startMenuMode(WindowHandle root, int32_t item, bool open)
{
    // The mark is made before the mode is entered and asked for its position afterwards, since the
    // announcement lets other code run that may change the items.
    const ItemMark wanted(root, item);
    if (!enterMenuMode(root, ALL_INPUT) || !announce(root))
        return false;
    item = item == NO_ITEM ? nextSelectable(root, NO_ITEM, 1) : wanted.position();
    // With nothing to highlight, the mode that was just entered is ended again.
    if (item == NO_ITEM) {
        endMenuMode();
        return false;
    }
    if (!highlightItem(root, item))
        return false;
    if (open)
        openSubmenu(root);
    // Opening the submenu may have ended the mode, so the result is asked for afresh.
    return isOpen(root);
}

// ---- The mouse

namespace {
// A menu without an item means that the pointer is inside the menu but on none of its items, which
// press and release treat differently from being outside.
struct Hit
{
    WindowHandle menu = 0; // 0: outside of all
    int32_t item = NO_ITEM;
    PelPoint at{}; // in the menu
};

}

static Hit hitAt(PelPoint pointer)
{
    // From the innermost menu outwards, so that a submenu wins where it covers its parent.
    for (size_t depth = openMenus().menus.size(); depth-- > 0;) {
        const WindowHandle window = openMenus().menus[depth].menu;
        PelPoint at = pointer;
        WinMapWindowPoints(WINDOW_DESKTOP, window, &at, 1);
        if (isInside(window, at))
            return {window, itemAt(window, at), at};
    }
    return {};
}

// A menu may come up right under the pointer.
static bool isNear(PelPoint one, PelPoint other)
{
    // The distances across and up are added: at 100 percent, 3 and 3 are still near, 4 and 3 are
    // not.
    return abs(one.x - other.x) + abs(one.y - other.y) <= scaled(6);
}

// On its way to an open submenu the pointer may cross other items.
static bool headsFor(const PelRect& submenu, PelPoint from, PelPoint to)
{
    const int64_t way = to.x - from.x;
    // The edge that faces the pointer: the left one of a submenu further right, otherwise the
    // right one.
    const int64_t edge = (from.x < submenu.left ? submenu.left : submenu.right) - from.x;
    // A move straight up or down would divide by zero below, and one away from the submenu doesn't
    // head for it.
    if (!way || (way > 0) != (edge > 0))
        return false;
    // The line of the move is drawn on to that edge. From (100, 50) to (110, 52) with the edge at
    // 200, it arrives at 50 + 2 * 100 / 10 = 70, which must lie within the submenu's height.
    const int64_t y = from.y + (to.y - from.y) * edge / way;
    return y >= submenu.bottom && y < submenu.top;
}

static bool isOnArrow(const Hit& hit)
{
    const Menu::Item* item = itemOf(hit.menu, hit.item);
    return item && hit.at.x >= item->place.right - scaled(MenuLook::arrowColumn);
}

// A conditional submenu opens only from its arrow. Elsewhere on such an item this is false, and a
// release there chooses the item itself.
static bool opensAt(const Hit& hit)
{
    const Menu::Item* item = itemOf(hit.menu, hit.item);
    const WindowHandle submenu = item ? submenuOf(*item) : 0;
    return submenu && (!isConditional(submenu) || isOnArrow(hit));
}

static void follow(const Hit& hit, PelPoint pointer)
{
    // Stored before all the returns, so that the next move is measured from here even if this one
    // has no effect.
    const PelPoint before = std::exchange(openMenus().pointer, pointer);
    // A message without motion must not take back a highlight that the keys have set.
    if (before.x == pointer.x && before.y == pointer.y)
        return;
    if (hit.item == NO_ITEM)
        return;
    const bool isNew = selectedIn(hit.menu) != hit.item;
    const bool hasOpen = openMenus().hasOpenInside(hit.menu);
    // Indexes the submenu that hangs on this menu; it is used only where hasOpen says that there
    // is one.
    const size_t inside = openMenus().depthOf(hit.menu) + 1;
    if (isNew && hasOpen && !isBar(hit.menu) &&
        headsFor(placeOnDesktop(openMenus().menus[inside].menu), before, pointer))
        return;
    // Reaching another item, away from the place of the press, makes the next release count. Thus
    // one can press, drag to an item and let go.
    openMenus().armed |= isNew && !isNear(openMenus().pressedAt, pointer);
    // A bar opens its menus by a press, and from then on by the pointer alone.
    const bool opens = opensAt(hit) && (!isBar(hit.menu) || hasOpen);
    if ((!isNew || highlightItem(hit.menu, hit.item)) && opens)
        openSubmenu(hit.menu);
}

void followAtEdge(WindowHandle menu)
{
    PelPoint pointer{};
    WinQueryPointerPos(WINDOW_DESKTOP, &pointer);
    // The sign tells the direction. 0, also for a menu that has closed, stops the timer.
    const int32_t hidden = isOpen(menu) ? hiddenBehindEdge(menu, pointer) : 0;
    if (!hidden) {
        WinStopTimer(0, menu, EDGE_TIMER);
        return;
    }
    const int32_t step = scaled(MenuLook::edgeStep);
    // At 100 percent, 100 hidden pels are shifted as 40 per tick, and what remains is left to the
    // next ticks.
    shiftMenu(menu, std::clamp(hidden, -step, step));
    // The pointer may rest while the items move beneath it, and follow ignores a resting pointer,
    // so the highlight is set here.
    const Hit hit = hitAt(pointer);
    if (hit.menu == menu && hit.item != NO_ITEM)
        highlightItem(menu, hit.item);
}

static void press(const Hit& hit, PelPoint pointer)
{
    if (!hit.menu || (hit.item == NO_ITEM && isBar(hit.menu)))
        return endMenuMode();
    const bool opens = opensAt(hit);
    // A press that opens a submenu isn't completed by its own release, which would otherwise count
    // as one on the menu.
    openMenus().armed = !opens;
    openMenus().pressedAt = openMenus().pointer = pointer; // it may be elsewhere by now
    if (hit.item == NO_ITEM)
        return;
    const bool isSelected = selectedIn(hit.menu) == hit.item;
    // A second press on the bar's item whose menu is open closes everything.
    if (isSelected && isBar(hit.menu) && openMenus().hasOpenInside(hit.menu))
        return endMenuMode();
    if ((isSelected || highlightItem(hit.menu, hit.item)) && opens)
        openSubmenu(hit.menu);
}

void closeMenusUnlessAt(PelPoint pointer)
{
    if (isOpen(WinQueryCapture(WINDOW_DESKTOP)) && !hitAt(pointer).menu)
        endMenuMode();
}

static void release(const Hit& hit)
{
    // An unarmed release does nothing even outside of the menus, so a menu stays up after the
    // click that opened it.
    if (!openMenus().armed) // of the press that brought the menu up
        return;
    if (!hit.menu)
        endMenuMode();
    else if (!opensAt(hit))
        choose(hit.menu, hit.item, ChosenBy::pointer);
}

static void startByPress(WindowHandle menu, PelPoint at, PelPoint pointer)
{
    if (!isBar(menu))
        return;
    // Activating the frame and announcing the mode may move the items or destroy the bar. So the
    // item is marked first, the window is checked after, and the position is read last.
    const ItemMark pressed(menu, itemAt(menu, at));
    WinDefWindowProc(menu, WM_BUTTON1DOWN, 0, 0); // activates the frame
    if (WinIsWindow(0, menu) && enterMenuMode(menu, ALL_INPUT) && announce(menu))
        press({menu, pressed.position(), at}, pointer);
}

void useMouseInMenu(WindowHandle menu, uint32_t message, MessageWord point)
{
    // Desktop coordinates serve for all open menus, since the message may come to another one than
    // the menu under the pointer.
    PelPoint pointer = pointOf(point);
    WinMapWindowPoints(menu, WINDOW_DESKTOP, &pointer, 1);
    const bool isFirst = message == WM_BUTTON1DOWN || message == WM_BUTTON1DBLCLK;
    if (message == WM_BUTTON1DBLCLK && Menu::of(menu)->paintInTitle) {
        endMenuMode();
        // Posted, not sent, so that the close is handled only after this call has returned.
        WinPostMsg(WinQueryWindow(menu, QW_PARENT), WM_SYSCOMMAND, SC_CLOSE,
                   halves(SOURCE_OTHER, 1));
        return;
    }
    if (!isOpen(menu)) {
        if (isFirst)
            startByPress(menu, pointOf(point), pointer);
        return;
    }
    // A drag that begins there is the business of the menu under the pointer.
    Hit hit = hitAt(pointer);
    if (hit.menu && hit.menu != WinQueryCapture(WINDOW_DESKTOP))
        WinSetCapture(WINDOW_DESKTOP, hit.menu);

    const bool isRelease = message == WM_BUTTON1UP || message == WM_BUTTON2UP;
    // The item of a press in a bar may have made room for another one there.
    if ((isRelease || message == WM_MOUSEMOVE) && hit.menu && isBar(hit.menu) &&
        isNear(openMenus().pressedAt, pointer))
        hit.item = selectedIn(hit.menu);

    constexpr uint32_t edgeInterval = 200; // milliseconds
    // followAtEdge stops this timer itself once nothing is hidden at the pointer.
    if (message == WM_MOUSEMOVE && hit.menu && hiddenBehindEdge(hit.menu, pointer))
        WinStartTimer(0, hit.menu, EDGE_TIMER, edgeInterval);
    const uint32_t button = isFirst || message == WM_BUTTON1UP ? POPUP_BUTTON1 : POPUP_BUTTON2;
    if (message == WM_MOUSEMOVE)
        follow(hit, pointer);
    else if (hit.menu && !(openMenus().allowed & button))
        return;
    else if (isRelease)
        release(hit);
    else
        press(hit, pointer);
}

void passDragOn(WindowHandle menu, MessageWord point, MessageWord keys)
{
    PelPoint at = pointOf(point);
    WinMapWindowPoints(menu, WINDOW_DESKTOP, &at, 1);
    const Hit hit = isOpen(menu) ? hitAt(at) : Hit{};
    // Without the second test the menu would send the drag to itself again.
    if (hit.menu && hit.menu != menu)
        WinSendMsg(hit.menu, WM_BEGINDRAG, pointWord(hit.at), keys);
}

// ---- The keyboard

static bool openWithHighlight(WindowHandle menu, int32_t step)
{
    if (!openSubmenu(menu))
        return false;
    // The submenu just opened is now the innermost. A step of 1 highlights its first selectable
    // item, one of -1 its last.
    const WindowHandle submenu = openMenus().innermost();
    return highlightItem(submenu, nextSelectable(submenu, NO_ITEM, step));
}

static void stepInBar(int32_t step)
{
    const WindowHandle bar = openMenus().root();
    // Asked before the highlight moves, as it decides whether the next menu opens too.
    const bool wasOpen = openMenus().hasOpenInside(bar);
    const int32_t selected = selectedIn(bar), next = nextSelectable(bar, selected, step);
    if (next != selected && highlightItem(bar, next) && wasOpen)
        openWithHighlight(bar, 1);
}

// The nearest item in the next column or, for a step of -1, in the one before.
static int32_t itemBeside(WindowHandle menu, int32_t position, int32_t step)
{
    const Menu::Item* from = itemOf(menu, position);
    int32_t nearest = NO_ITEM;
    std::pair<int32_t, int32_t> least{INT32_MAX, 0};
    for (int32_t i = 0; const Menu::Item* item = from ? itemOf(menu, i) : nullptr; ++i) {
        // Pairs compare the columns first and the height only within the nearest column.
        // Multiplied by the step, distances in the wanted direction are positive: going left from
        // 130, an item at 70 gives 60 and beats one at 10 with 120.
        const std::pair distance{(item->place.left - from->place.left) * step,
                                 abs(item->place.top - from->place.top)};
        if (distance.first > 0 && item->isSelectable() && distance < least) {
            least = distance;
            nearest = i;
        }
    }
    return nearest;
}

static void moveSideways(WindowHandle menu, int32_t step)
{
    const size_t depth = openMenus().depthOf(menu);
    if (depth == 0 && isBar(menu))
        return stepInBar(step);
    const Menu::Item* item = itemOf(menu, selectedIn(menu));
    const int32_t beside = itemBeside(menu, selectedIn(menu), step);
    // The order decides. A submenu goes before a neighbouring column, and the column before
    // leaving the menu. To the left, a deeper submenu closes by one level, while a menu directly
    // below a bar gives way to its neighbour in the bar.
    if (step > 0 && item && submenuOf(*item))
        openWithHighlight(menu, 1);
    else if (beside != NO_ITEM)
        highlightItem(menu, beside);
    else if (step < 0 && depth > 1)
        closeMenus(depth);
    else if (isBar(openMenus().root()))
        stepInBar(step);
    else if (step < 0 && depth == 1)
        closeMenus(depth);
}

static void moveUpOrDown(WindowHandle menu, int32_t step)
{
    if (isBar(menu))
        openWithHighlight(menu, step);
    else
        highlightItem(menu, nextSelectable(menu, selectedIn(menu), step));
}

static void takeSelected(WindowHandle menu)
{
    const int32_t position = selectedIn(menu);
    const Menu::Item* item = itemOf(menu, position);
    const WindowHandle submenu = item ? submenuOf(*item) : 0;
    // By Enter or its letter, an item with a conditional submenu is chosen; the right arrow key
    // opens that submenu.
    if (submenu && !isConditional(submenu))
        openWithHighlight(menu, 1);
    else
        choose(menu, position, ChosenBy::key);
}

// About the highlighted item, or the one that brought the menu up.
static void askForHelp()
{
    for (size_t depth = openMenus().menus.size(); depth-- > 0;) {
        const WindowHandle menu = openMenus().menus[depth].menu;
        if (const Menu::Item* item = itemOf(menu, selectedIn(menu))) {
            WinPostMsg(WinQueryWindow(openMenus().root(), QW_OWNER), WM_HELP, item->id,
                       halves(SOURCE_MENU, 0));
            return;
        }
    }
}

// Of several items with the same letter, the first that is enabled.
static int32_t itemWithMnemonic(WindowHandle window, uint32_t character)
{
    const Menu* menu = Menu::of(window);
    int32_t found = NO_ITEM;
    for (size_t i = 0; menu && character && i < menu->items.size(); ++i) {
        const Menu::Item& item = menu->items[i];
        if (!item.isSelectable() || !hasMnemonic(item.text.c_str(), character))
            continue;
        if (!item.is(MIA_DISABLED))
            return static_cast<int32_t>(i);
        // A disabled item is only remembered, in case no enabled one follows.
        if (found == NO_ITEM)
            found = static_cast<int32_t>(i);
    }
    return found;
}

bool useKeyInMenu(WindowHandle window, MessageWord p1, MessageWord p2)
{
    constexpr uint16_t F10 = VK_F1 + 9;
    // True means that the key is used up. Keys that aren't allowed are swallowed while the menu is
    // open and passed on when it isn't.
    if (!isOpen(window) || !(openMenus().allowed & POPUP_KEYBOARD))
        return isOpen(window);
    const uint16_t key = virtualKeyOf(p1, p2);
    if (p1 & KEY_UP) {
        // Alt, pressed and released without another key, leaves the menus; other releases are
        // swallowed.
        if (key == VK_ALT && p1 & KEY_LONE)
            endMenuMode();
        return true;
    }
    const WindowHandle menu = openMenus().innermost();
    const size_t depth = openMenus().menus.size() - 1;
    switch (key) {
    case VK_ESC:
        // Escape goes back by one menu, and from the root it ends the mode.
        depth ? closeMenus(depth) : endMenuMode();
        return true;
    case F10:
        endMenuMode();
        return true;
    case VK_LEFT:
    case VK_RIGHT:
        moveSideways(menu, key == VK_LEFT ? -1 : 1);
        return true;
    case VK_UP:
    case VK_DOWN:
        moveUpOrDown(menu, key == VK_UP ? -1 : 1);
        return true;
    case VK_HOME:
    case VK_END:
        highlightItem(menu, nextSelectable(menu, NO_ITEM, key == VK_END ? -1 : 1));
        return true;
    case VK_ENTER:
    case VK_NEWLINE:
        takeSelected(menu);
        return true;
    case VK_F1:
        askForHelp();
        return true;
    }
    if (isOnlyText(p1))
        return true;
    int32_t item = itemWithMnemonic(menu, characterOf(p2));
    if (item == NO_ITEM)
        item = itemWithMnemonic(menu, shortcutCharacterOf(p1));
    // takeSelected works on the highlighted item, so the highlight has to come first.
    if (item != NO_ITEM && highlightItem(menu, item))
        takeSelected(menu);
    return true;
}

bool useMnemonicOfBar(WindowHandle bar, uint32_t character)
{
    // Looked up before the mode starts, so that a character without an item changes nothing and
    // stays free for other uses.
    const int32_t item = itemWithMnemonic(bar, character);
    if (item == NO_ITEM)
        return false;
    if (startMenuMode(bar, item, false))
        takeSelected(bar);
    // The character belonged to an item, so it is used up even if the mode ended at once.
    return true;
}
