// The menus that are open, from the bar or pop-up menu on which the others hang to the innermost.
#pragma once
#include "platform/window/menus/menu.h"

constexpr int32_t NO_ITEM = -1;

struct OpenMenu
{
    WindowHandle menu;
    uint16_t id; // by which the owner knows it
    bool leaving = false;
};

// Every message to the owner may run a program's code, which may end the mode, begin another or
// destroy any of the windows. So nothing of this is held across a call: it is asked for again.
struct OpenMenus
{
    std::vector<OpenMenu> menus;
    uint32_t allowed = 0; // PopupFlag bits
    bool armed = false;   // a release chooses; not that of the press that brought the menu up
    PelPoint pressedAt{}; // where that was
    PelPoint pointer{};   // last seen there

    WindowHandle root() const { return menus.front().menu; }
    WindowHandle innermost() const { return menus.back().menu; }
    size_t depthOf(WindowHandle menu) const;
    bool hasOpenInside(WindowHandle menu) const { return depthOf(menu) + 1 < menus.size(); }
};
OpenMenus& openMenus();

// On the calling thread.
bool isOpen(WindowHandle menu);
// The root becomes the first one, and gets the mouse and the keys.
bool enterMenuMode(WindowHandle root, uint32_t allowed);
// Announces a menu that was entered last. False when that ended it.
bool announce(WindowHandle menu);
// From this depth on, innermost first.
void closeMenus(size_t depth);

// All of these answer false when the menu closed or there is no such thing.

bool highlightItem(WindowHandle menu, int32_t item);
// The one that hangs on the highlighted item.
bool openSubmenu(WindowHandle menu);
enum class ChosenBy { pointer, key };
void choose(WindowHandle menu, int32_t item, ChosenBy by);

int32_t selectedIn(WindowHandle menu); // NO_ITEM: none
const Menu::Item* itemOf(WindowHandle menu, int32_t position);

// An item that is found again after a message to the owner, who may have changed the menu.
class ItemMark
{
public:
    ItemMark(WindowHandle menu, int32_t position);
    int32_t position() const; // NO_ITEM: it is gone

private:
    WindowHandle menu;
    int32_t before;
    uint16_t id = 0;
};
bool isConditional(WindowHandle submenu);
PelRect placeOnDesktop(WindowHandle menu);

// A menu that is wider than the screen moves as a whole.
void shiftMenu(WindowHandle menu, int32_t distance);
// How far it would have to move to show all that lies behind the edge at which the pointer is.
int32_t hiddenBehindEdge(WindowHandle menu, PelPoint pointer);
