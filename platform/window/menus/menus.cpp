// The menu class: its items and what programs do with them.
#include "platform/window/menus.h"
#include "platform/graphics/errors.h"
#include "platform/kernel/textbuffer.h"
#include "platform/window/dialogs.h"
#include "platform/window/frames.h"
#include "platform/window/menus/menulook.h"
#include "platform/window/menus/menumode.h"
#include <algorithm>

namespace {

// Used where 0 is already a valid answer, such as the position of the first item.
constexpr MessageWord NOT_FOUND = signedWord(-1);

// An item, maybe of a submenu.
struct Found
{
    WindowHandle window = 0;
    // Points into the data of the window, so it holds until a call that may run a program's code;
    // null stands for nothing found.
    Menu* menu = nullptr;
    size_t position = 0;

    explicit operator bool() const { return menu; }
    Menu::Item& item() const { return menu->items[position]; }
};

// "deep" goes on into the submenus when the menu itself has no match.
enum class Search { here, deep };

Found at(WindowHandle window, size_t position)
{
    Menu* menu = Menu::of(window);
    return menu && position < menu->items.size() ? Found{window, menu, position} : Found{};
}

// The first whose member has the value.
template <class Value>
Found findHere(WindowHandle window, Value value, Value Menu::Item::*member)
{
    const Menu* menu = Menu::of(window);
    if (!menu)
        return {};
    const auto found = std::ranges::find(menu->items, value, member);
    // Without a match the iterator is the end, so the index equals the number of items and "at"
    // turns it into an empty result.
    return at(window, static_cast<size_t>(found - menu->items.begin()));
}

// The menu's own items come before those of its submenus, so of two items with one id the outer
// one wins. The recursion relies on insertItem and setItem refusing a submenu that would close a
// ring.
Found find(WindowHandle window, uint16_t id, Search search)
{
    if (const Found found = findHere(window, id, &Menu::Item::id))
        return found;
    const Menu* menu = Menu::of(window);
    if (menu && search == Search::deep)
        for (const Menu::Item& item : menu->items)
            if (Found inside = find(submenuOf(item), id, search))
                return inside;
    return {};
}

// As the parameter says: id lo, deep hi, or a position.
Found find(WindowHandle window, MessageWord idAndDepth)
{
    if (highHalf(idAndDepth) == MENU_POSITION)
        return at(window, lowHalf(idAndDepth));
    return find(window, lowHalf(idAndDepth), highHalf(idAndDepth) ? Search::deep : Search::here);
}

// Is the menu this one, or does it hang on it?
bool holds(WindowHandle window, WindowHandle menu)
{
    // A handle that is not of a menu holds nothing, so an item without a submenu passes the ring
    // tests of insertItem and setItem.
    const Menu* data = Menu::of(window);
    return data && (window == menu || std::ranges::any_of(data->items, [=](const Menu::Item& item) {
                        return holds(item.submenu, menu);
                    }));
}

// A submenu is hidden until it opens, and finds its way up by its owner.
void attach(WindowHandle menu, WindowHandle submenu)
{
    if (!Menu::of(submenu))
        return;
    WinShowWindow(submenu, false);
    // With this parent a submenu does not count as a bar, whatever its style; showMenu gives it
    // the desktop as parent when it opens.
    WinSetParent(submenu, WINDOW_OBJECT, false);
    WinSetOwner(submenu, menu);
}

// Id, text and number are left alone, so an item that is set anew is still found by the same id
// and number.
void takeRecord(Menu::Item& item, const MenuItem& record)
{
    item.style = record.style | (record.submenu ? MIS_SUBMENU : 0);
    item.attribute = record.attribute;
    item.submenu = record.submenu;
    item.handle = record.handle;
}

// A bar has to fit the size its frame gave it, while other menus may grow up to the work area.
PelSize roomOf(WindowHandle menu)
{
    const PelRect area = workAreaOf(menu);
    return isBar(menu) ? windowSize(menu) : PelSize{widthOf(area), heightOf(area)};
}

// A menu on the screen is measured and drawn again.
void changed(WindowHandle menu)
{
    // A hidden menu can wait: showMenu lays it out when it opens, and itemRect when someone asks
    // for a place.
    if (!WinIsWindowVisible(menu))
        return;
    const PelSize before = windowSize(menu);
    const PelSize needed = layOutMenu(menu, roomOf(menu));
    // An open menu takes its new size itself. The height of a bar is part of the frame's layout,
    // so the parent is asked to arrange itself again, and just when the number of rows or their
    // height made a difference.
    if (!isBar(menu))
        resizeOpenMenu(menu, needed);
    else if (needed.cy != before.cy)
        WinPostMsg(WinQueryWindow(menu, QW_PARENT), WM_UPDATEFRAME, FCF_MENU, 0);
    WinInvalidateRect(menu, nullptr, true);
}

MessageWord insertItem(WindowHandle window, const MenuItem* record, const char* text)
{
    constexpr size_t most = 0x7FFF; // positions have 16 bits
    Menu& menu = dataOf<Menu>(window);
    // A menu that hangs on itself, directly or through submenus, would make find and holds run
    // without end. The limit on the count keeps the last position at 32766, which fits the int16_t
    // that queryItem reports.
    if (!record || menu.items.size() >= most || holds(record->submenu, window))
        return fail(WINERR_INVALID_PARAMETER, NOT_FOUND);
    const size_t end = menu.items.size();
    // A negative position appends and one past the end is cut to it: with three items, -1 and 9
    // both give 3, while 1 puts the new item before the second.
    const size_t position = record->position < 0 ? end : std::min<size_t>(record->position, end);
    // The number tells apart items that share an id; removeItem finds its item again by it.
    Menu::Item item{.id = record->id, .number = ++menu.lastNumber, .text = text ? text : ""};
    takeRecord(item, *record);
    menu.items.insert(menu.items.begin() + static_cast<ptrdiff_t>(position), item);
    attach(window, record->submenu);
    changed(window);
    return position;
}

// Answers how many are left.
MessageWord removeItem(Found found, bool withSubmenu)
{
    const uint32_t number = found.item().number;
    const WindowHandle submenu = submenuOf(found.item());
    // An open submenu is closed while its item still exists. This sends messages to the owner, so
    // the item may have moved or gone afterwards.
    leaveMenu(submenu);
    found = findHere(found.window, number, &Menu::Item::number); // programs' code may have run
    if (!found)
        return 0;
    // Erased before the submenu is destroyed, so that code which runs during the destruction no
    // longer meets the item.
    found.menu->items.erase(found.menu->items.begin() + static_cast<ptrdiff_t>(found.position));
    // Counted now, because the calls below may run code that changes the items again.
    const size_t left = found.menu->items.size();
    // MM_DELETEITEM destroys the submenu; MM_REMOVEITEM leaves it to the program.
    if (withSubmenu && submenu)
        WinDestroyWindow(submenu);
    changed(found.window);
    return left;
}

bool setItem(const Found& found, const MenuItem& record)
{
    if (holds(record.submenu, found.window))
        return fail(WINERR_INVALID_PARAMETER);
    const WindowHandle before = submenuOf(found.item());
    takeRecord(found.item(), record);
    // The old submenu is closed but not destroyed. From here on just the window handle of "found"
    // is used, as closing may run a program's code that moves the items.
    if (before != record.submenu) {
        leaveMenu(before);
        attach(found.window, record.submenu);
    }
    changed(found.window);
    return true;
}

bool queryItem(const Found& found, MenuItem& record)
{
    const Menu::Item& item = found.item();
    if (record.text)
        *record.text = item.text;
    // The new record is complete before it is assigned, so its last member still reads the
    // caller's text pointer and carries it over.
    record = {static_cast<int16_t>(found.position),
              item.style,
              item.attribute,
              item.id,
              submenuOf(item),
              item.number,
              item.handle,
              record.text};
    return true;
}

bool setText(const Found& found, const char* text)
{
    found.item().text = text ? text : "";
    changed(found.window);
    return true;
}

bool setHandle(const Found& found, MessageWord handle)
{
    found.item().handle = handle;
    changed(found.window);
    return true;
}

bool setAttribute(const Found& found, uint16_t mask, uint16_t attribute)
{
    uint16_t& own = found.item().attribute;
    const uint16_t before = own;
    // Bits outside the mask keep their value: own 0101 with mask 0110 and attribute 0010 gives
    // 0001 | 0010 = 0011.
    own = static_cast<uint16_t>((own & ~mask) | (attribute & mask));
    // In a menu of pictures alone a check mark changes the margins, so the menu is measured again.
    // Other changes need just the item's own place repainted.
    if ((own ^ before) & MIA_CHECKED && ContentMargins(*found.menu).hasOnlyPictures)
        changed(found.window); // marks take room there
    else if (own != before)
        WinInvalidateRect(found.window, &found.item().place, false);
    return true;
}

// The mark shows the default item, and goes with it.
MessageWord setDefaultItem(WindowHandle window, uint16_t id)
{
    // The old mark goes first, so setting the same id again ends with the mark on.
    if (const Found before = find(window, dataOf<Menu>(window).defaultItem, Search::here); before)
        setAttribute(before, MIA_CHECKED, 0);
    Menu* menu = Menu::of(window); // programs' code may have run
    if (!menu)
        return false;
    menu->defaultItem = id;
    const Found now = find(window, id, Search::here);
    return now ? setAttribute(now, MIA_CHECKED, MIA_CHECKED) : fail(WINERR_NOT_FOUND);
}

MessageWord itemRect(WindowHandle window, const Found& found, PelRect& rectangle)
{
    // Changes to a hidden menu are not laid out at once, so the places are worked out here.
    if (!WinIsWindowVisible(found.window)) // else its places are up to date
        layOutMenu(found.window, roomOf(found.window));
    const Found still = find(window, found.item().id, Search::deep);
    if (still)
        rectangle = still.item().place;
    return still ? 1 : 0;
}

// What needs an existing item. Its messages differ in where they look for it.
MessageWord itemMessage(WindowHandle window, uint32_t message, MessageWord p1, MessageWord p2)
{
    const auto* record = reinterpret_cast<const MenuItem*>(p2);
    Found found;
    // MM_SETITEM has the id in the record and the depth in p1, which are joined into the usual
    // form. The messages for texts and handles search deep without being told to: for
    // MM_QUERYITEMTEXT the high half of p1 is the size of the buffer, not a depth.
    if (message == MM_SETITEM)
        found = record ? find(window, halves(record->id, highHalf(p1))) : Found{};
    else if (message == MM_QUERYITEMTEXT || message == MM_QUERYITEMTEXTLENGTH ||
             message == MM_SETITEMTEXT || message == MM_SETITEMHANDLE)
        found = find(window, lowHalf(p1), Search::deep);
    else
        found = find(window, p1);

    // Position 0 is the first item, so this one message needs another answer for failure.
    if (!found)
        return message == MM_ITEMPOSITIONFROMID ? NOT_FOUND : fail(WINERR_NOT_FOUND);
    switch (message) {
    case MM_SETITEM:
        return setItem(found, *record);
    case MM_QUERYITEM:
        return p2 && queryItem(found, *reinterpret_cast<MenuItem*>(p2));
    case MM_QUERYITEMTEXT:
        return copyText(found.item().text, reinterpret_cast<char*>(p2), highHalf(p1));
    case MM_QUERYITEMTEXTLENGTH:
        return found.item().text.size();
    case MM_SETITEMTEXT:
        return setText(found, reinterpret_cast<const char*>(p2));
    case MM_SETITEMHANDLE:
        return setHandle(found, p2);
    case MM_ITEMPOSITIONFROMID:
        return found.position;
    case MM_QUERYITEMATTR:
        return found.item().attribute & lowHalf(p2);
    case MM_SETITEMATTR:
        // The low half is the mask, the high half holds the new bits.
        return setAttribute(found, lowHalf(p2), highHalf(p2));
    case MM_QUERYITEMRECT:
        return p2 ? itemRect(window, found, *reinterpret_cast<PelRect*>(p2)) : 0;
    case MM_DELETEITEM:
        return removeItem(found, true);
    case MM_REMOVEITEM:
        return removeItem(found, false);
    // A high half other than 0 chooses the item as a key would; otherwise the highlight moves
    // without a command. The item may be in a submenu, so its own window is used.
    case MM_SELECTITEM:
        if (highHalf(p2))
            chooseItem(found.window, found.position);
        else
            moveHighlight(found.window, static_cast<int32_t>(found.position));
        return 1;
    default:
        return 0;
    }
}

void destroySubmenus(Menu& menu)
{
    // Works on a copy, since destroying a window may run code that changes the items. submenuOf is
    // asked for each in turn and skips a submenu that has gone meanwhile.
    for (const Menu::Item& item : std::vector(menu.items))
        if (WindowHandle submenu = submenuOf(item))
            WinDestroyWindow(submenu);
}

void setHot(WindowHandle window, int32_t item)
{
    Menu& menu = dataOf<Menu>(window);
    if (menu.hot == item)
        return;
    // The watch starts when the pointer comes from no item at all; going from one item to the next
    // needs no new one. WM_TIMER sets the item back to -1 once the pointer has left.
    if (menu.hot < 0)
        watchPointer(window);
    menu.hot = item;
    WinInvalidateRect(window, nullptr, true);
}

void update(WindowHandle window, MessageWord changedParameter)
{
    // A font changes the sizes of the items, a colour does not. WM_SYSCOLORCHANGE passes 0 and so
    // just repaints.
    if (changedParameter == PP_FONT || changedParameter == PP_FONTHANDLE)
        changed(window);
    else
        WinInvalidateRect(window, nullptr, true);
}

}

bool isItemDisabled(WindowHandle menu, uint16_t id)
{
    Found found = find(menu, id, Search::deep);
    // An item counts as disabled when one on the way to it is. For an enabled item in a submenu on
    // a disabled one, the first pass climbs to the item that carries the submenu and the loop
    // stops there with true. Past the root nothing is found, which gives false, as does an unknown
    // id.
    while (found && !found.item().is(MIA_DISABLED)) {
        const WindowHandle around = WinQueryWindow(found.window, QW_OWNER);
        found = findHere(around, found.window, &Menu::Item::submenu);
    }
    return bool{found};
}

// Cases that return have dealt with the message; those that break let the default procedure have
// it too.
static MessageWord menuProcedure(WindowHandle window, uint32_t message, MessageWord p1,
                                 MessageWord p2)
{
    Menu& menu = dataOf<Menu>(window);
    switch (message) {
    case MM_INSERTITEM:
        return insertItem(window, reinterpret_cast<const MenuItem*>(p1),
                          reinterpret_cast<const char*>(p2));
    case MM_QUERYITEMCOUNT:
        return menu.items.size();
    case MM_ITEMIDFROMPOSITION:
        return lowHalf(p1) < menu.items.size() ? menu.items[lowHalf(p1)].id : NOT_FOUND;
    case MM_QUERYSELITEMID:
        return menu.selected() ? menu.selected()->id : NOT_FOUND;
    case MM_QUERYDEFAULTITEMID:
        return menu.defaultItem ? menu.defaultItem : NOT_FOUND;
    case MM_SETDEFAULTITEMID:
        return setDefaultItem(window, lowHalf(p1));
    // Ends the whole mode from whichever menu of the tree gets it. endMenuMode sends it when
    // another thread has the menus, so that the closing runs on that thread.
    case MM_ENDMENUMODE:
        leaveMenu(rootOf(window));
        return 1;
    case MM_DELETEITEM:
    case MM_QUERYITEM:
    case MM_SETITEM:
    case MM_REMOVEITEM:
    case MM_SELECTITEM:
    case MM_QUERYITEMTEXT:
    case MM_QUERYITEMTEXTLENGTH:
    case MM_SETITEMHANDLE:
    case MM_SETITEMTEXT:
    case MM_ITEMPOSITIONFROMID:
    case MM_QUERYITEMATTR:
    case MM_SETITEMATTR:
    case MM_QUERYITEMRECT:
        return itemMessage(window, message, p1, p2);

    case WM_PAINT:
        paintMenu(window);
        return 0;
    case WM_SIZE:
        // The size of other menus already comes from their layout, so they need no second one.
        if (isBar(window))
            layOutMenu(window, {lowHalf(p1), highHalf(p1)});
        return 0;
    case WM_PRESPARAMCHANGED:
        update(window, p1);
        return 0;
    case WM_SYSCOLORCHANGE:
        update(window, 0);
        return 0;

    case WM_BUTTON1DOWN:
    case WM_BUTTON1DBLCLK:
    case WM_BUTTON1UP:
    case WM_BUTTON2DOWN:
    case WM_BUTTON2DBLCLK:
    case WM_BUTTON2UP:
        useMouseInMenu(window, message, p1);
        return 1;
    case WM_MOUSEMOVE:
        // The item under the pointer is marked on a bar that takes input; elsewhere -1 clears the
        // mark.
        setHot(window, isBar(window) && takesInput(window) ? itemAt(window, pointOf(p1)) : -1);
        useMouseInMenu(window, message, p1);
        break;
    case WM_TIMER:
        if (p1 == EDGE_TIMER)
            followAtEdge(window);
        if (hasPointerLeft(window, p1))
            setHot(window, -1);
        return 0;
    case WM_CONTEXTMENU:
        if (!isBar(window)) // the button chose an item
            return 1;
        break;
    case WM_BEGINDRAG:
        passDragOn(window, p1, p2);
        return 1;
    case WM_CHAR:
        if (useKeyInMenu(window, p1, p2))
            return 1;
        break;
    case WM_DESTROY:
        // Submenus have another parent than this window, so they are destroyed by hand, while the
        // data still lists them.
        destroySubmenus(menu);
        return 0;
    }
    return WinDefWindowProc(window, message, p1, p2);
}

// constinit has this ready before any dynamic initialization runs.
static constinit WindowClass menuClass{
    .number = CLASS_MENU, .procedure = menuProcedure, .makeData = makeData<Menu>};
ADD_WINDOW_CLASS(menuClass)

Menu::Item* Menu::selected()
{
    // The first highlighted item counts. The pointer is good until the items change.
    for (Item& item : items)
        if (item.is(MIA_HILITED))
            return &item;
    return nullptr;
}

int32_t itemAt(WindowHandle window, PelPoint point)
{
    const Menu* menu = Menu::of(window);
    for (size_t i = 0; menu && i < menu->items.size(); ++i)
        if (menu->items[i].isSelectable() && isInside(menu->items[i].place, point))
            return static_cast<int32_t>(i);
    return -1;
}

// Submenus and pop-up menus may have the style of a bar, too.
bool isBar(WindowHandle menu)
{
    const WindowHandle parent = WinQueryWindow(menu, QW_PARENT);
    return windowStyle(menu) & MS_ACTIONBAR && parent != WINDOW_DESKTOP && parent != WINDOW_OBJECT;
}

WindowHandle submenuOf(const Menu::Item& item)
{
    // The handle in an item may be of a window that is gone or is not a menu; callers then see no
    // submenu.
    return item.submenu && Menu::of(item.submenu) ? item.submenu : 0;
}

WindowHandle rootOf(WindowHandle menu)
{
    constexpr int deepest = 100; // owners may form a ring
    for (int depth = 0; depth < deepest; ++depth) {
        // Climbs while the owner is itself a menu, so a bar or pop-up menu is its own root.
        const WindowHandle owner = WinQueryWindow(menu, QW_OWNER);
        if (!Menu::of(owner))
            break;
        menu = owner;
    }
    return menu;
}

void moveHighlight(WindowHandle window, int32_t item)
{
    for (int32_t i = 0;; ++i) {
        Menu* menu = Menu::of(window); // each change may run a program's code
        if (!menu || i >= static_cast<int32_t>(menu->items.size()))
            return;
        Menu::Item& changing = menu->items[static_cast<size_t>(i)];
        // Items that are right already are skipped, so the toggle below sets the wanted one and
        // clears the others. With 5 highlighted and 2 wanted, 2 is set first and then 5 cleared;
        // with -1 no index matches and all are cleared.
        if (changing.is(MIA_HILITED) == (i == item))
            continue;
        changing.attribute ^= MIA_HILITED;
        showHighlight(window, static_cast<size_t>(i));
    }
}
