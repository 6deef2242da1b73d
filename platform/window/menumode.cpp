#include "platform/window/menumode.h"
#include "platform/window/delivery.h"
#include "platform/window/errors.h"
#include "platform/window/look.h"
#include "platform/window/menulook.h"
#include "platform/window/mnemonics.h"
#include "platform/window/systemmenu.h"
#include <algorithm>
#include <atomic>

namespace {

enum : int32_t { NONE = -1 };
enum : uint16_t { NO_ITEM = 0xFFFF };
constexpr uint32_t ALL_BUTTONS = POPUP_BUTTON1 | POPUP_BUTTON2 | POPUP_KEYBOARD;

struct Level
{
    WindowHandle menu;
    uint16_t id; // by which the owner knows it
    bool leaving = false;
};

// Every message to the owner may run a program's code, which may end the mode, begin another or
// destroy any of the windows. So nothing of this is held across a call: it is asked for again.
struct Mode
{
    std::atomic<WindowHandle> root = 0; // 0: nobody is in menu mode
    uint32_t number = 0;                // of this one among all
    WindowHandle owner = 0;
    uint32_t allowed = 0; // PopupFlag bits
    std::vector<Level> levels;
    bool pressed = false; // a button went down in a menu, or the pointer came from elsewhere
    PelPoint pointer{};   // last seen there
};

// Who chose the item, for the command's second parameter.
enum class By { pointer, key };

}

static Mode& mode()
{
    static Mode& only = *new Mode;
    return only;
}

// True on the thread that is in menu mode.
static __thread bool isHere;
// Still true while the last message of the mode is under way.
static __thread bool holdsMode;

static size_t depthOf(WindowHandle menu)
{
    const auto& levels = mode().levels;
    return static_cast<size_t>(std::ranges::find(levels, menu, &Level::menu) - levels.begin());
}

static bool isOpen(WindowHandle menu) { return isHere && depthOf(menu) < mode().levels.size(); }

// The mouse stays with the menus that are still open.
static void hide(WindowHandle menu)
{
    if (isBar(menu))
        return;
    if (WinQueryCapture(WINDOW_DESKTOP) == menu && menu != mode().root)
        WinSetCapture(WINDOW_DESKTOP, mode().root);
    WinShowWindow(menu, false);
}

// Innermost first. Every menu that was announced is signed off, whatever the owner does meanwhile:
// a call from inside one of these messages goes on where this one was.
static void closeFrom(size_t depth)
{
    PendingException exception;
    const uint32_t number = mode().number;
    while (isHere && mode().number == number && mode().levels.size() > depth) {
        Level& last = mode().levels.back();
        const Level level = last;
        const WindowHandle owner = mode().owner;
        if (!level.leaving) {
            last.leaving = true;
            exception.run([&] { hide(level.menu); });
            exception.run(
                [&] { WinSendMsg(owner, WM_MENUSELECT, halves(NO_ITEM, 0), level.menu); });
            continue;
        }
        exception.run([&] { moveHighlight(level.menu, NONE); });
        if (mode().number != number || mode().levels.empty() ||
            mode().levels.back().menu != level.menu)
            continue;
        mode().levels.pop_back();
        isHere = !mode().levels.empty();
        exception.run([&] { WinSendMsg(owner, WM_MENUEND, level.id, level.menu); });
        if (mode().number == number && mode().levels.empty()) {
            holdsMode = false;
            mode().root = 0;
        }
    }
    exception.raise();
}

static void releaseInput()
{
    setKeyTarget(0);
    if (isOpen(WinQueryCapture(WINDOW_DESKTOP)))
        WinSetCapture(WINDOW_DESKTOP, 0);
}

void endMenuMode()
{
    if (isHere) {
        releaseInput();
        closeFrom(0);
    } else if (const WindowHandle root = mode().root; root && !holdsMode) {
        WinSendMsg(root, MM_ENDMENUMODE, 1, 0);
    }
}

void leaveMenu(WindowHandle window)
{
    if (!isHere || !window)
        return;
    if (window == mode().owner || window == mode().root)
        endMenuMode();
    else if (isOpen(window))
        closeFrom(depthOf(window));
}

// Tells the owner. False when the menu isn't the innermost open one any more.
static bool tell(uint32_t message, MessageWord p1, WindowHandle menu)
{
    const uint32_t number = mode().number;
    WinSendMsg(mode().owner, message, p1, menu);
    return isHere && mode().number == number && mode().levels.back().menu == menu &&
           !mode().levels.back().leaving && WinIsWindow(0, menu);
}

static bool enter(WindowHandle root, uint32_t allowed)
{
    endMenuMode();
    WindowHandle nobody = 0;
    if (holdsMode)
        mode().root = root;
    else if (!mode().root.compare_exchange_strong(nobody, root))
        return fail(WINERR_IN_USE);
    isHere = holdsMode = true;
    ++mode().number;
    mode().owner = WinQueryWindow(root, QW_OWNER);
    mode().allowed = allowed;
    mode().pressed = false;
    WinQueryPointerPos(WINDOW_DESKTOP, &mode().pointer);
    const uint16_t id = WinQueryWindowUShort(root, QWS_ID);
    mode().levels = {{root, id}};
    setKeyTarget(root);
    WinSetCapture(WINDOW_DESKTOP, root);
    return tell(WM_INITMENU, id, root);
}

// Opening.

static PelRect onDesktop(WindowHandle menu, PelRect r)
{
    PelPoint corners[] = {{r.left, r.bottom}, {r.right, r.top}};
    WinMapWindowPoints(menu, WINDOW_DESKTOP, corners, 2);
    return {corners[0].x, corners[0].y, corners[1].x, corners[1].y};
}

static PelRect placeOnDesktop(WindowHandle menu)
{
    const PelSize size = windowSize(menu);
    return onDesktop(menu, {0, 0, size.cx, size.cy});
}

static void showAt(WindowHandle menu, PelPoint corner, PelSize size)
{
    WinSetParent(menu, WINDOW_DESKTOP, false);
    WinSetWindowPos(menu, WINDOW_TOP, corner.x, corner.y, size.cx, size.cy,
                    POS_MOVE | POS_SIZE | POS_ORDER | POS_SHOW | POS_NOADJUST);
}

static PelRect roomFor(WindowHandle root)
{
    const WindowHandle owner = WinQueryWindow(root, QW_OWNER);
    const WindowHandle top = topLevelOf(owner);
    return workAreaOf(top ? top : root);
}

// Below or above an item of a bar, beside an item of another menu; where there is more room.
static PelPoint placeBeside(WindowHandle menu, const PelRect& item, PelSize size, bool preferAbove)
{
    const PelRect room = roomFor(mode().root);
    const int32_t edge = scaled(MenuLook::line) + scaled(MenuLook::margin);
    PelPoint at;
    if (isBar(menu)) {
        const bool fitsAbove = item.top + size.cy <= room.top;
        const bool fitsBelow = item.bottom - size.cy >= room.bottom;
        at = {item.left,
              fitsAbove && (preferAbove || !fitsBelow) ? item.top : item.bottom - size.cy};
    } else {
        const PelRect around = placeOnDesktop(menu);
        const bool fitsRight = around.right + size.cx <= room.right;
        const int32_t overlap = scaled(MenuLook::margin) / 2;
        at = {fitsRight || around.left - size.cx < room.left ? item.right - overlap
                                                             : around.left - size.cx + overlap,
              item.top + edge - size.cy};
    }
    at.x = std::max(std::min(at.x, room.right - size.cx), room.left);
    at.y = std::min(std::max(at.y, room.bottom), room.top - size.cy);
    return at;
}

static int32_t selectedIn(WindowHandle window)
{
    Menu* menu = Menu::of(window);
    const Menu::Item* item = menu ? menu->selected() : nullptr;
    return item ? static_cast<int32_t>(item - menu->items.data()) : NONE;
}

static const Menu::Item* itemOf(WindowHandle window, int32_t position)
{
    const Menu* menu = Menu::of(window);
    return menu && position >= 0 && position < static_cast<int32_t>(menu->items.size())
               ? &menu->items[static_cast<size_t>(position)]
               : nullptr;
}

// The submenu of the highlighted item. False when there is none.
static bool openSubmenu(WindowHandle menu)
{
    const Menu::Item* item = itemOf(menu, selectedIn(menu));
    const WindowHandle submenu = item ? submenuOf(*item) : 0;
    if (!submenu || item->is(MIA_DISABLED))
        return false;
    if (isOpen(submenu))
        return true;
    const PelRect place = onDesktop(menu, item->place);
    const uint16_t id = item->id;
    closeFrom(depthOf(menu) + 1);
    if (!isOpen(menu))
        return false;
    mode().levels.push_back({submenu, id});
    if (!tell(WM_INITMENU, id, submenu))
        return false;
    moveHighlight(submenu, NONE);
    const PelSize size = layOutMenu(submenu, 0);
    const bool preferAbove = windowStyle(submenu) & MS_VERTICALFLIP;
    if (isOpen(submenu))
        showAt(submenu, placeBeside(menu, place, size, preferAbove), size);
    return isOpen(submenu);
}

void resizeOpenMenu(WindowHandle menu, PelSize size)
{
    const PelRect place = placeOnDesktop(menu);
    WinSetWindowPos(menu, 0, place.left, place.top - size.cy, size.cx, size.cy,
                    POS_MOVE | POS_SIZE | POS_NOADJUST);
}

// Highlighting. False when the mode ended or the menu closed.

static bool highlight(WindowHandle menu, int32_t position)
{
    if (selectedIn(menu) == position && depthOf(menu) + 1 >= mode().levels.size())
        return true;
    closeFrom(depthOf(menu) + 1); // while the item on which they hang is still highlighted
    if (!isOpen(menu))
        return false;
    moveHighlight(menu, position);
    const Menu::Item* item = itemOf(menu, position);
    return !item || (isOpen(menu) && tell(WM_MENUSELECT, halves(item->id, 0), menu));
}

static int32_t nextSelectable(WindowHandle window, int32_t from, int32_t step)
{
    const Menu* menu = Menu::of(window);
    const int32_t count = menu ? static_cast<int32_t>(menu->items.size()) : 0;
    if (from == NONE && step < 0)
        from = 0;
    for (int32_t i = 1; i <= count; ++i) {
        const int32_t position = ((from + i * step) % count + count) % count;
        if (menu->items[static_cast<size_t>(position)].isSelectable())
            return position;
    }
    return NONE;
}

static bool openWithHighlight(WindowHandle menu, int32_t step)
{
    if (!openSubmenu(menu) || !isHere)
        return false;
    const WindowHandle submenu = mode().levels.back().menu;
    return highlight(submenu, nextSelectable(submenu, NONE, step));
}

// Choosing.

static void postCommand(WindowHandle owner, const Menu::Item& item, By by)
{
    const uint32_t message = item.has(MIS_SYSCOMMAND) ? WM_SYSCOMMAND
                             : item.has(MIS_HELP)     ? WM_HELP
                                                      : WM_COMMAND;
    WinPostMsg(owner, message, item.id, halves(SOURCE_MENU, by == By::pointer));
}

static bool isConditional(WindowHandle submenu)
{
    return submenu && windowStyle(submenu) & MS_CONDITIONALCASCADE;
}

static void choose(WindowHandle menu, int32_t position, By by)
{
    const Menu::Item* found = itemOf(menu, position);
    if (!found || !found->isSelectable() || found->is(MIA_DISABLED))
        return;
    if (const WindowHandle submenu = submenuOf(*found)) {
        const Menu* inside = Menu::of(submenu);
        found = nullptr;
        if (isConditional(submenu))
            for (const Menu::Item& item : inside->items)
                if (item.id == inside->defaultItem && !item.is(MIA_DISABLED))
                    found = &item;
        if (!found)
            return;
        menu = submenu;
    }
    const Menu::Item item = *found;
    const WindowHandle owner = WinQueryWindow(rootOf(menu), QW_OWNER);
    if (!WinSendMsg(owner, WM_MENUSELECT, halves(item.id, 0), menu))
        return;
    if (!item.is(MIA_NODISMISS) && isOpen(rootOf(menu)))
        endMenuMode();
    postCommand(owner, item, by);
}

void chooseItem(WindowHandle menu, size_t item)
{
    choose(menu, static_cast<int32_t>(item), By::key);
}

bool startMenuMode(WindowHandle root, int32_t item, bool open)
{
    if (!enter(root, ALL_BUTTONS))
        return false;
    if (item == NONE)
        item = nextSelectable(root, NONE, 1);
    if (!highlight(root, item))
        return false;
    if (open)
        openSubmenu(root);
    return isHere;
}

bool WinPopupMenu(WindowHandle parent, WindowHandle owner, WindowHandle menu, int32_t x, int32_t y,
                  int32_t, uint32_t flags)
{
    if (!Menu::of(menu) || !WinIsWindow(0, owner) || !WinIsWindow(0, parent))
        return fail(WINERR_INVALID_WINDOW);
    WinSetOwner(menu, owner);
    WinSetParent(menu, WINDOW_DESKTOP, false);
    if (!enter(menu, flags))
        return false;
    moveHighlight(menu, NONE);
    const PelSize size = layOutMenu(menu, 0);
    PelPoint at{x, y};
    WinMapWindowPoints(parent, WINDOW_DESKTOP, &at, 1);
    at.y -= size.cy;
    const PelRect room = roomFor(menu);
    if (flags & POPUP_ON_SCREEN_X)
        at.x = std::max(std::min(at.x, room.right - size.cx), room.left);
    if (flags & POPUP_ON_SCREEN_Y)
        at.y = std::min(std::max(at.y, room.bottom), room.top - size.cy);
    if (!isOpen(menu))
        return false;
    showAt(menu, at, size);
    WinSetCapture(WINDOW_DESKTOP, menu);
    return true;
}

// The mouse.

namespace {

struct Hit
{
    WindowHandle menu = 0; // 0: outside of all
    int32_t item = NONE;
    PelPoint at{}; // in the menu
};

}

static bool isInside(PelPoint p, const PelRect& r)
{
    return p.x >= r.left && p.x < r.right && p.y >= r.bottom && p.y < r.top;
}

static Hit hitAt(PelPoint pointer)
{
    for (size_t depth = mode().levels.size(); depth-- > 0;) {
        const WindowHandle window = mode().levels[depth].menu;
        if (!isInside(pointer, placeOnDesktop(window)))
            continue;
        Hit hit{window, NONE, pointer};
        WinMapWindowPoints(WINDOW_DESKTOP, window, &hit.at, 1);
        const Menu* menu = Menu::of(window);
        for (size_t i = 0; menu && i < menu->items.size(); ++i)
            if (menu->items[i].isSelectable() && isInside(hit.at, menu->items[i].place))
                hit.item = static_cast<int32_t>(i);
        return hit;
    }
    return {};
}

// On its way to an open submenu the pointer may cross other items.
static bool headsFor(const PelRect& submenu, PelPoint from, PelPoint to)
{
    const int64_t way = to.x - from.x;
    const int64_t edge = (from.x < submenu.left ? submenu.left : submenu.right) - from.x;
    if (!way || (way > 0) != (edge > 0))
        return false;
    const int64_t y = from.y + (to.y - from.y) * edge / way;
    return y >= submenu.bottom && y < submenu.top;
}

static bool isOnArrow(const Hit& hit)
{
    const Menu::Item* item = itemOf(hit.menu, hit.item);
    return item && hit.at.x >= item->place.right - scaled(MenuLook::arrowColumn);
}

static bool opensAt(const Hit& hit)
{
    const Menu::Item* item = itemOf(hit.menu, hit.item);
    const WindowHandle submenu = item ? submenuOf(*item) : 0;
    return submenu && (!isConditional(submenu) || isOnArrow(hit));
}

static void follow(const Hit& hit, PelPoint pointer)
{
    const PelPoint before = std::exchange(mode().pointer, pointer);
    if (before.x == pointer.x && before.y == pointer.y)
        return;
    if (hit.item == NONE)
        return;
    const size_t depth = depthOf(hit.menu);
    const bool hasOpen = depth + 1 < mode().levels.size();
    const bool isNew = selectedIn(hit.menu) != hit.item;
    if (isNew && hasOpen && !isBar(hit.menu) &&
        headsFor(placeOnDesktop(mode().levels[depth + 1].menu), before, pointer))
        return;
    mode().pressed |= isNew;
    // A bar opens its menus by a press, and from then on by the pointer alone.
    const bool opens = opensAt(hit) && (!isBar(hit.menu) || hasOpen);
    if ((!isNew || highlight(hit.menu, hit.item)) && opens)
        openSubmenu(hit.menu);
}

static void press(const Hit& hit)
{
    if (!hit.menu || (hit.item == NONE && isBar(hit.menu)))
        return endMenuMode();
    mode().pressed = true;
    if (hit.item == NONE)
        return;
    const bool wasOpen = depthOf(hit.menu) + 1 < mode().levels.size();
    if (wasOpen && isBar(hit.menu) && selectedIn(hit.menu) == hit.item)
        return endMenuMode();
    if ((selectedIn(hit.menu) == hit.item || highlight(hit.menu, hit.item)) && opensAt(hit))
        openSubmenu(hit.menu);
}

static void release(const Hit& hit)
{
    if (!mode().pressed) // of the press that brought the menu up
        return;
    if (!hit.menu)
        endMenuMode();
    else if (!opensAt(hit))
        choose(hit.menu, hit.item, By::pointer);
}

static void startByPress(WindowHandle menu, PelPoint pointer)
{
    if (!isBar(menu))
        return;
    WinDefWindowProc(menu, WM_BUTTON1DOWN, 0, 0); // activates the frame
    if (WinIsWindow(0, menu) && enter(menu, ALL_BUTTONS))
        press(hitAt(pointer));
}

void useMouseInMenu(WindowHandle menu, uint32_t message, MessageWord point)
{
    PelPoint pointer{static_cast<int16_t>(lowHalf(point)), static_cast<int16_t>(highHalf(point))};
    WinMapWindowPoints(menu, WINDOW_DESKTOP, &pointer, 1);
    const bool isFirst = message == WM_BUTTON1DOWN || message == WM_BUTTON1DBLCLK;
    if (message == WM_BUTTON1DBLCLK && isTitleMenu(menu)) {
        endMenuMode();
        WinPostMsg(WinQueryWindow(menu, QW_PARENT), WM_SYSCOMMAND, SC_CLOSE,
                   halves(SOURCE_OTHER, 1));
        return;
    }
    if (!isOpen(menu)) {
        if (isFirst)
            startByPress(menu, pointer);
        return;
    }
    // A drag that begins there is the business of the menu under the pointer.
    const Hit hit = hitAt(pointer);
    if (hit.menu && hit.menu != WinQueryCapture(WINDOW_DESKTOP))
        WinSetCapture(WINDOW_DESKTOP, hit.menu);

    const uint32_t button = isFirst || message == WM_BUTTON1UP ? POPUP_BUTTON1 : POPUP_BUTTON2;
    if (message == WM_MOUSEMOVE)
        follow(hit, pointer);
    else if (hit.menu && !(mode().allowed & button))
        return;
    else if (message == WM_BUTTON1UP || message == WM_BUTTON2UP)
        release(hit);
    else
        press(hit);
}

void passDragOn(WindowHandle menu, MessageWord point, MessageWord keys)
{
    PelPoint at{static_cast<int16_t>(lowHalf(point)), static_cast<int16_t>(highHalf(point))};
    WinMapWindowPoints(menu, WINDOW_DESKTOP, &at, 1);
    const Hit hit = isOpen(menu) ? hitAt(at) : Hit{};
    if (hit.menu && hit.menu != menu)
        WinSendMsg(hit.menu, WM_BEGINDRAG, halves(hit.at.x, hit.at.y), keys);
}

// The keyboard.

static void stepInBar(int32_t step)
{
    const WindowHandle bar = mode().root;
    const bool wasOpen = mode().levels.size() > 1;
    const int32_t selected = selectedIn(bar), next = nextSelectable(bar, selected, step);
    if (next != selected && highlight(bar, next) && wasOpen)
        openWithHighlight(bar, 1);
}

static void moveSideways(WindowHandle menu, int32_t step)
{
    const size_t depth = depthOf(menu);
    if (depth == 0 && isBar(menu))
        return stepInBar(step);
    const Menu::Item* item = itemOf(menu, selectedIn(menu));
    if (step > 0 && item && submenuOf(*item))
        openWithHighlight(menu, 1);
    else if (step < 0 && depth > 1)
        closeFrom(depth);
    else if (isBar(mode().root))
        stepInBar(step);
    else if (step < 0 && depth == 1)
        closeFrom(depth);
}

static void moveUpOrDown(WindowHandle menu, int32_t step)
{
    if (isBar(menu))
        openWithHighlight(menu, step);
    else
        highlight(menu, nextSelectable(menu, selectedIn(menu), step));
}

static void takeItem(WindowHandle menu, int32_t position)
{
    const Menu::Item* item = itemOf(menu, position);
    const WindowHandle submenu = item ? submenuOf(*item) : 0;
    if (submenu && !isConditional(submenu))
        openWithHighlight(menu, 1);
    else
        choose(menu, position, By::key);
}

// About the highlighted item.
static void askForHelp(WindowHandle menu)
{
    if (const Menu::Item* item = itemOf(menu, selectedIn(menu)))
        WinPostMsg(mode().owner, WM_HELP, item->id, halves(SOURCE_MENU, 0));
}

static int32_t itemWithMnemonic(WindowHandle window, uint32_t character)
{
    const Menu* menu = Menu::of(window);
    for (size_t i = 0; menu && character && i < menu->items.size(); ++i)
        if (menu->items[i].isSelectable() && hasMnemonic(menu->items[i].text.c_str(), character))
            return static_cast<int32_t>(i);
    return NONE;
}

static uint32_t characterOf(MessageWord p2) { return static_cast<uint32_t>(p2 >> 32); }

bool useKeyInMenu(WindowHandle window, MessageWord p1, MessageWord p2)
{
    constexpr uint16_t F10 = VK_F1 + 9;
    if (!isOpen(window) || !(mode().allowed & POPUP_KEYBOARD))
        return isOpen(window);
    const uint16_t key = p1 & KEY_VIRTUAL ? highHalf(p2) : 0;
    if (p1 & KEY_UP) {
        if (key == VK_ALT && p1 & KEY_LONE)
            endMenuMode();
        return true;
    }
    const WindowHandle menu = mode().levels.back().menu;
    const size_t depth = mode().levels.size() - 1;
    switch (key) {
    case VK_ESC:
        depth ? closeFrom(depth) : endMenuMode();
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
        highlight(menu, nextSelectable(menu, NONE, key == VK_END ? -1 : 1));
        return true;
    case VK_ENTER:
    case VK_NEWLINE:
        takeItem(menu, selectedIn(menu));
        return true;
    case VK_F1:
        askForHelp(menu);
        return true;
    }
    const int32_t item = itemWithMnemonic(menu, characterOf(p2));
    if (item != NONE && highlight(menu, item))
        takeItem(menu, item);
    return true;
}

bool useMnemonicOfBar(WindowHandle bar, uint32_t character)
{
    const int32_t item = itemWithMnemonic(bar, character);
    if (item == NONE)
        return false;
    if (startMenuMode(bar, item, false))
        takeItem(bar, item);
    return true;
}
