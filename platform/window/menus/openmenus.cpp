/*
 * Keeps the stack of open menus, of which the process has one at a time, and opens, highlights,
 * chooses from and closes them. enterMenuMode claims the mode for a thread and makes the root the
 * sole entry; openSubmenu pushes a submenu, which showMenu announces, measures and places;
 * closeMenus takes them off again from the innermost outward. A message to the owner may run code
 * that changes or ends any of this. So the steps after one first test the stack and the mode
 * number, and work on copies or look things up again.
 */
#include "platform/window/menus/openmenus.h"
#include "platform/graphics/errors.h"
#include "platform/window/dialogs.h"
#include "platform/window/drawing.h"
#include "platform/window/menus/menulook.h"
#include "platform/window/menus/menumode.h"
#include "platform/window/messages/delivery.h"
#include "platform/window/windows/positions.h"
#include <algorithm>
#include <atomic>

// The root of the menus that are open in the process; 0: there are none.
static std::atomic<WindowHandle> currentRoot;
static uint32_t modeNumber; // tells one menu mode from the next
static WindowHandle owner;  // of the root

// True on the thread that has them.
static __thread bool isHere;
// Still true while their last message is under way.
static __thread bool holdsMode;

OpenMenus& openMenus()
{
    // Allocated and not destroyed, so it can still be used while the process ends.
    static OpenMenus& only = *new OpenMenus;
    return only;
}

size_t OpenMenus::depthOf(WindowHandle menu) const
{
    // The root has depth 0; a menu that is not open gets the size of the stack.
    return static_cast<size_t>(std::ranges::find(menus, menu, &OpenMenu::menu) - menus.begin());
}

bool isOpen(WindowHandle menu)
{
    // Asked first, because the stack may belong to another thread, which could be changing it.
    return isHere && openMenus().depthOf(menu) < openMenus().menus.size();
}

// ---- Closing

// The mouse stays with the menus that are still open.
static void hide(WindowHandle menu)
{
    // A bar stays visible after its mode ends.
    if (isBar(menu))
        return;
    // Handed on before the window hides. When the root itself goes, releaseInput has dealt with
    // the mouse.
    if (WinQueryCapture(WINDOW_DESKTOP) == menu && menu != currentRoot)
        WinSetCapture(WINDOW_DESKTOP, currentRoot);
    WinShowWindow(menu, false);
}

static bool isInnermost(WindowHandle menu, uint32_t number)
{
    // The number matters when a program ended the mode and began another with the same menu: the
    // handle would match, but the old work must not go on.
    return isHere && modeNumber == number && openMenus().innermost() == menu;
}

// Every menu that was announced is signed off, whatever the owner does meanwhile: a call from
// inside one of these messages goes on where this one was.
void closeMenus(size_t depth)
{
    constexpr uint16_t noItem = 0xFFFF;
    // A failing step must not keep the other menus from being signed off, so its exception waits
    // for the raise at the end.
    PendingException exception;
    const uint32_t number = modeNumber;
    auto& menus = openMenus().menus;
    while (isHere && modeNumber == number && menus.size() > depth) {
        // Copies, since the messages below may change the stack and the owner.
        const OpenMenu last = menus.back();
        const WindowHandle itsOwner = owner;
        // Each menu takes two rounds: the first marks, hides and deselects it, the second pops it.
        // A nested call finds the mark set and goes straight to the second, so nothing is sent
        // twice. With a bar, A and B open and depth 1, the order is B hidden, B popped, A hidden,
        // A popped.
        if (!std::exchange(menus.back().leaving, true)) {
            exception.run([&] { hide(last.menu); });
            exception.run([&] { WinSendMsg(itsOwner, WM_MENUSELECT, noItem, last.menu); });
            continue;
        }
        exception.run([&] { moveHighlight(last.menu, NO_ITEM); });
        // Clearing the highlight may have run code that closed this menu, in which case there is
        // nothing left to pop.
        if (!isInnermost(last.menu, number))
            continue;
        // Popped before WM_MENUEND, so that a call from inside that message does not sign the menu
        // off again.
        menus.pop_back();
        isHere = !menus.empty();
        exception.run([&] { WinSendMsg(itsOwner, WM_MENUEND, last.id, last.menu); });
        // The claim on the process is given up once the last WM_MENUEND is back. If the owner
        // began a new mode during it, the number differs and the claim now belongs to that mode.
        if (modeNumber == number && menus.empty()) {
            holdsMode = false;
            currentRoot = 0;
        }
    }
    exception.raise();
}

static void releaseInput()
{
    setKeyTarget(0);
    // The mouse is released just when a menu has it. That has to happen before the stack empties,
    // because isOpen needs it.
    if (isOpen(WinQueryCapture(WINDOW_DESKTOP)))
        WinSetCapture(WINDOW_DESKTOP, 0);
}

void endMenuMode()
{
    // The thread that has the menus closes them itself; any other asks that thread by a message to
    // the root. While this thread's own last message is under way there is nothing more to end.
    if (isHere) {
        releaseInput();
        closeMenus(0);
    } else if (const WindowHandle root = currentRoot; root && !holdsMode) {
        WinSendMsg(root, MM_ENDMENUMODE, 1, 0);
    }
}

void leaveMenu(WindowHandle window)
{
    // removeItem and setItem pass 0 for an item without a submenu, which must not be taken for an
    // owner of 0.
    if (!isHere || !window)
        return;
    // Losing the owner or the root ends the mode; losing an inner menu closes it and those that
    // hang on it.
    if (window == owner || window == currentRoot)
        endMenuMode();
    else if (isOpen(window))
        closeMenus(openMenus().depthOf(window));
}

// ---- Opening

static bool isOfThisThread(WindowHandle menu)
{
    return ownQueue && WinQueryWindowULong(menu, QWL_QUEUE) == ownQueue->handle;
}

// Menus take the pointer, without which the list of a combo box would stay open for good.
bool enterMenuMode(WindowHandle root, uint32_t allowed)
{
    closeListIn(WINDOW_DESKTOP);
    if (!isOfThisThread(root))
        return fail(WINERR_INVALID_WINDOW);
    endMenuMode();
    WindowHandle nobody = 0;
    // This thread still has the claim when it is called from its last WM_MENUEND, so it just
    // changes the root. Otherwise the exchange lets one thread in and turns away the rest.
    if (holdsMode)
        currentRoot = root;
    else if (!currentRoot.compare_exchange_strong(nobody, root))
        return fail(WINERR_IN_USE);
    isHere = holdsMode = true;
    // Stops the loops of closeMenus that are still running for the mode before.
    ++modeNumber;
    owner = WinQueryWindow(root, QW_OWNER);
    openMenus() = {.menus = {{root, WinQueryWindowUShort(root, QWS_ID)}}, .allowed = allowed};
    WinQueryPointerPos(WINDOW_DESKTOP, &openMenus().pointer);
    openMenus().pressedAt = openMenus().pointer;
    setKeyTarget(root);
    WinSetCapture(WINDOW_DESKTOP, root);
    return true;
}

static bool tellOwner(uint32_t message, uint16_t id, WindowHandle menu)
{
    const uint32_t number = modeNumber;
    WinSendMsg(owner, message, id, menu);
    // The owner may have ended the mode, closed or destroyed the menu or opened another in it;
    // each of these makes the answer false.
    return isInnermost(menu, number) && !openMenus().menus.back().leaving && WinIsWindow(0, menu);
}

bool announce(WindowHandle menu)
{
    return tellOwner(WM_INITMENU, openMenus().menus.back().id, menu);
}

static PelRect onDesktop(WindowHandle menu, PelRect r)
{
    PelPoint corners[] = {{r.left, r.bottom}, {r.right, r.top}};
    WinMapWindowPoints(menu, WINDOW_DESKTOP, corners, 2);
    return {corners[0].x, corners[0].y, corners[1].x, corners[1].y};
}

PelRect placeOnDesktop(WindowHandle menu) { return onDesktop(menu, placeOf(menu)); }

// The owner may change the menu before it shows. When that fails with an exception, the menu was
// never open.
template <class PlaceFor>
static bool showMenu(WindowHandle menu, const PelRect& room, PlaceFor&& placeFor)
{
    // Noted before the owner is told, so that the handler below knows where to close from.
    const size_t depth = openMenus().depthOf(menu);
    try {
        if (!announce(menu))
            return false;
        // Clears what was highlighted when the menu was last open, without telling the owner.
        moveHighlight(menu, NO_ITEM);
        const PelSize size = layOutMenu(menu, {widthOf(room), heightOf(room)});
        if (!isOpen(menu))
            return false;
        const PelPoint at = placeFor(size);
        // The place is in desktop coordinates, so the parent has to change before the move.
        WinSetParent(menu, WINDOW_DESKTOP, false);
        const uint32_t show = size.cy ? uint32_t{POS_SHOW} : 0; // it may have no items
        WinSetWindowPos(menu, WINDOW_TOP, at.x, at.y, size.cx, size.cy,
                        POS_MOVE | POS_SIZE | POS_ORDER | POS_NOADJUST | show);
        return isOpen(menu);
    } catch (...) {
        // For the root the keys and the mouse have to be released too, which closeMenus does not
        // do.
        depth ? closeMenus(depth) : endMenuMode();
        throw;
    }
}

// Below or above an item of a bar, beside an item of another menu; where there is room.
static PelPoint placeBeside(WindowHandle menu, const PelRect& item, const PelRect& room,
                            PelSize size, bool preferAbove)
{
    PelPoint at;
    if (isBar(menu)) {
        // Coordinates grow upward and "at" is the lower left corner. A submenu 200 high under an
        // item whose bottom is 580 starts at 380. When neither side has room it goes below, and
        // placeInRoom moves it in.
        const bool fitsAbove = item.top + size.cy <= room.top;
        const bool fitsBelow = item.bottom - size.cy >= room.bottom;
        const bool isAbove = fitsAbove && (preferAbove || !fitsBelow);
        at = {item.left, isAbove ? item.top : item.bottom - size.cy};
    } else {
        const PelRect around = placeOnDesktop(menu);
        // Raises the submenu by its line and margin, so that its first item is level with the one
        // it hangs on.
        const int32_t edge = scaled(MenuLook::line) + scaled(MenuLook::margin);
        const int32_t overlap = scaled(MenuLook::margin) / 2;
        // Goes left just when the right has no room and the left has. In a room from 0 to 1000, a
        // menu from 700 to 900 and a submenu 150 wide need 1050 on the right, so the submenu
        // starts at 550 plus the overlap.
        const bool isLeft =
            around.right + size.cx > room.right && around.left - size.cx >= room.left;
        at = {isLeft ? around.left - size.cx + overlap : item.right - overlap,
              item.top + edge - size.cy};
    }
    return placeInRoom(room, at, size);
}

bool openSubmenu(WindowHandle menu)
{
    const Menu::Item* item = itemOf(menu, selectedIn(menu));
    const WindowHandle submenu = item ? submenuOf(*item) : 0;
    if (!submenu || item->is(MIA_DISABLED))
        return false;
    if (isOpen(submenu))
        return true;
    // Place and id are copied, because closing the other submenus may run code that changes the
    // items.
    const PelRect place = onDesktop(menu, item->place);
    const uint16_t id = item->id;
    closeMenus(openMenus().depthOf(menu) + 1);
    if (!isOpen(menu))
        return false;
    // Pushed before showMenu, since announce takes the id from the top of the stack and the answer
    // depends on this being the innermost menu. The id is that of the item, not of the submenu's
    // window.
    openMenus().menus.push_back({submenu, id});
    const PelRect room = workAreaAt(place);
    return showMenu(submenu, room, [&](PelSize size) {
        return placeBeside(menu, place, room, size, windowStyle(submenu) & MS_VERTICALFLIP);
    });
}

// On the monitor of a menu's upper left corner: the menu may go on on the next one.
static PelRect workAreaBelow(PelPoint corner)
{
    return workAreaAt({corner.x, corner.y - 1, corner.x, corner.y});
}

bool WinPopupMenu(WindowHandle parent, WindowHandle itsOwner, WindowHandle menu, int32_t x,
                  int32_t y, int32_t, uint32_t flags)
{
    if (!Menu::of(menu) || !isOfThisThread(menu) || !WinIsWindow(0, itsOwner) ||
        !WinIsWindow(0, parent))
        return fail(WINERR_INVALID_WINDOW);
    // Has to come before enterMenuMode, which reads the owner from the window.
    WinSetOwner(menu, itsOwner);
    WinSetParent(menu, WINDOW_DESKTOP, false);
    PelPoint corner{x, y};
    WinMapWindowPoints(parent, WINDOW_DESKTOP, &corner, 1);
    const PelRect room = workAreaBelow(corner);
    auto placeFor = [&](PelSize size) {
        // The point given is the upper left corner, so the height is taken off. Each flag brings
        // the menu into the work area along its own axis; without it that coordinate stays as
        // asked.
        const PelPoint at{corner.x, corner.y - size.cy}, whole = placeInRoom(room, at, size);
        return PelPoint{flags & POPUP_ON_SCREEN_X ? whole.x : at.x,
                        flags & POPUP_ON_SCREEN_Y ? whole.y : at.y};
    };
    if (!enterMenuMode(menu, flags) || !showMenu(menu, room, placeFor))
        return false;
    if (WinIsWindowVisible(menu))
        WinSetCapture(WINDOW_DESKTOP, menu); // now that the host has a window for it
    else
        WinPostMsg(menu, MM_ENDMENUMODE, 1, 0); // there is nothing to choose
    return true;
}

void resizeOpenMenu(WindowHandle menu, PelSize size)
{
    const PelRect place = placeOnDesktop(menu);
    if (size.cx == widthOf(place) && size.cy == heightOf(place))
        return;
    const PelRect room = workAreaBelow({place.left, place.top});
    // The upper left corner stays where it is: with the top at 500, a new height of 250 puts the
    // bottom at 250, unless the room forbids it.
    const PelPoint at = placeInRoom(room, {place.left, place.top - size.cy}, size);
    WinSetWindowPos(menu, 0, at.x, at.y, size.cx, size.cy, POS_MOVE | POS_SIZE | POS_NOADJUST);
}

// A manager may find the place of a new window when the user, who types ahead, has opened a menu in
// it already.
void followHostWithMenus(WindowHandle topLevel)
{
    // Measured first, because followHost moves the window and the difference is how far the menus
    // have to go.
    const PelRect before = placeOnDesktop(topLevel);
    followHost(topLevel);
    if (!isHere || topLevelOf(owner) != topLevel)
        return;
    const PelRect now = placeOnDesktop(topLevel);
    const PelPoint way{now.left - before.left, now.top - before.top};
    // Goes through a copy, as moving a window may run code that closes menus; isOpen then skips
    // those. Bars move along with their window.
    for (const OpenMenu& open : std::vector(openMenus().menus)) {
        if (!isOpen(open.menu) || isBar(open.menu))
            continue;
        const PelRect place = moved(placeOnDesktop(open.menu), way);
        const PelPoint at = placeInRoom(workAreaAt(place), {place.left, place.bottom},
                                        {widthOf(place), heightOf(place)});
        WinSetWindowPos(open.menu, 0, at.x, at.y, 0, 0, POS_MOVE | POS_NOADJUST);
    }
}

// ---- Items

int32_t selectedIn(WindowHandle window)
{
    Menu* menu = Menu::of(window);
    const Menu::Item* item = menu ? menu->selected() : nullptr;
    return item ? static_cast<int32_t>(item - menu->items.data()) : NO_ITEM;
}

const Menu::Item* itemOf(WindowHandle window, int32_t position)
{
    const Menu* menu = Menu::of(window);
    const bool exists =
        menu && position >= 0 && position < static_cast<int32_t>(menu->items.size());
    return exists ? &menu->items[static_cast<size_t>(position)] : nullptr;
}

ItemMark::ItemMark(WindowHandle menu, int32_t position) : menu(menu), before(position)
{
    if (const Menu::Item* item = itemOf(menu, position))
        id = item->id;
}

int32_t ItemMark::position() const
{
    const Menu* now = Menu::of(menu);
    if (!now || before == NO_ITEM)
        return NO_ITEM;
    // The old position is tried first, then the first item with the id. If id 7 was at 2 and an
    // item was inserted at 0, position 2 no longer matches and the search gives 3.
    const Menu::Item* item = itemOf(menu, before);
    if (item && item->id == id) // there may be twins
        return before;
    const auto found = std::ranges::find(now->items, id, &Menu::Item::id);
    return found == now->items.end() ? NO_ITEM : static_cast<int32_t>(found - now->items.begin());
}

bool isConditional(WindowHandle submenu)
{
    return submenu && windowStyle(submenu) & MS_CONDITIONALCASCADE;
}

void shiftMenu(WindowHandle menu, int32_t distance)
{
    const PelRect place = placeOnDesktop(menu);
    if (distance)
        WinSetWindowPos(menu, 0, place.left + distance, place.bottom, 0, 0,
                        POS_MOVE | POS_NOADJUST);
}

static void bringInSight(WindowHandle menu, const PelRect& item)
{
    if (isBar(menu))
        return;
    const PelRect place = onDesktop(menu, item); // maybe across two monitors
    const int32_t left = workAreaAt({place.left, place.bottom, place.left, place.top}).left,
                  right = workAreaAt({place.right, place.bottom, place.right, place.top}).right;
    // An item from 900 to 1100 on a screen from 0 to 1000 gives max(-900, -100), so the menu moves
    // 100 to the left. When the item is too wide to fit, the larger value keeps its left end in
    // sight.
    shiftMenu(menu, std::max(left - place.left, std::min(right - place.right, 0)));
}

int32_t hiddenBehindEdge(WindowHandle menu, PelPoint pointer)
{
    const PelRect place = placeOnDesktop(menu),
                  room = workAreaAt({pointer.x, pointer.y, pointer.x, pointer.y});
    if (isBar(menu))
        return 0;
    // At the left edge the answer is positive, a move to the right; at the last column on the
    // right it is negative. Anywhere between, or with nothing hidden, it is 0.
    if (pointer.x <= room.left)
        return std::max(room.left - place.left, 0);
    return pointer.x >= room.right - 1 ? std::min(room.right - place.right, 0) : 0;
}

bool highlightItem(WindowHandle menu, int32_t position)
{
    // Nothing changes, so the owner is not told a second time.
    if (selectedIn(menu) == position && !openMenus().hasOpenInside(menu))
        return true;
    // Closing the inner menus sends messages to the owner, who may move the items; the mark finds
    // the wanted one again.
    const ItemMark wanted(menu, position);
    closeMenus(openMenus().depthOf(menu) + 1); // while the item they hang on is still highlighted
    if (!isOpen(menu))
        return false;
    moveHighlight(menu, wanted.position());
    const Menu::Item* item = itemOf(menu, selectedIn(menu));
    if (!item)
        return true;
    // Copied before the menu moves, which may run code that changes the items.
    const uint16_t id = item->id;
    bringInSight(menu, item->place);
    return isOpen(menu) && tellOwner(WM_MENUSELECT, id, menu);
}

static void postCommand(WindowHandle receiver, const Menu::Item& item, ChosenBy by)
{
    // An item with both styles counts as a system command.
    const uint32_t message = item.has(MIS_SYSCOMMAND) ? WM_SYSCOMMAND
                             : item.has(MIS_HELP)     ? WM_HELP
                                                      : WM_COMMAND;
    WinPostMsg(receiver, message, item.id, halves(SOURCE_MENU, by == ChosenBy::pointer));
}

// Of a conditional cascade.
static const Menu::Item* defaultItemOf(WindowHandle submenu)
{
    const Menu* menu = Menu::of(submenu);
    if (!isConditional(submenu))
        return nullptr;
    auto found = std::ranges::find(menu->items, menu->defaultItem, &Menu::Item::id);
    return found == menu->items.end() ? nullptr : &*found;
}

void choose(WindowHandle menu, int32_t position, ChosenBy by)
{
    const Menu::Item* found = itemOf(menu, position);
    // Choosing an item that has a submenu means the default item of that submenu if it is a
    // conditional cascade; for another submenu nothing is chosen.
    if (found && submenuOf(*found)) {
        menu = submenuOf(*found);
        found = defaultItemOf(menu);
    }
    if (!found || !found->isSelectable() || found->is(MIA_DISABLED))
        return;
    // A copy, along with the receiver, outlasts the message and the closing below.
    const Menu::Item item = *found;
    const WindowHandle root = rootOf(menu), receiver = WinQueryWindow(root, QW_OWNER);
    // The owner can refuse the choice by answering 0; the menus then stay open and no command is
    // posted.
    if (!WinSendMsg(receiver, WM_MENUSELECT, item.id, menu))
        return;
    // MM_SELECTITEM can choose from a menu that is not open, when there is no mode to end. The
    // command is posted after the closing, so the receiver gets it once the menus are signed off.
    if (!item.is(MIA_NODISMISS) && isOpen(root))
        endMenuMode();
    postCommand(receiver, item, by);
}

void chooseItem(WindowHandle menu, size_t item)
{
    choose(menu, static_cast<int32_t>(item), ChosenBy::key);
}
