// Menu windows: menu bars, submenus, system menus and pop-up menus. All they have to say goes to
// the owner of the menu on which the others hang. See MenuMessage for what can be done with items.
#pragma once
#include "platform/window/window.h"
#include <string>

// Low half of a menu's style word. It may change at any time.
enum MenuStyle : uint32_t {
    MS_ACTIONBAR = 0x01,          // a menu bar: its items lie side by side
    MS_VERTICALFLIP = 0x04,       // opens upwards where there is room
    MS_CONDITIONALCASCADE = 0x40, // the item it hangs on acts as its default item
};

constexpr uint32_t operator|(WindowStyle one, MenuStyle other) { return uint32_t{one} | other; }

enum MenuItemStyle : uint16_t {
    MIS_TEXT = 0x0001,
    MIS_BITMAP = 0x0002, // the item's handle; stays the program's
    MIS_SEPARATOR = 0x0004,
    MIS_OWNERDRAW = 0x0008,
    MIS_SUBMENU = 0x0010,
    MIS_SYSCOMMAND = 0x0040, // choosing it posts WM_SYSCOMMAND
    MIS_HELP = 0x0080,       // WM_HELP
    MIS_STATIC = 0x0100,     // can't be selected
    MIS_BUTTONSEPARATOR = 0x0200,
    MIS_BREAK = 0x0400, // starts a row or column
    MIS_BREAKSEPARATOR = 0x0800,
};

enum MenuItemAttribute : uint16_t {
    MIA_NODISMISS = 0x0020, // choosing it leaves the menu open
    MIA_FRAMED = 0x1000,
    MIA_CHECKED = 0x2000,
    MIA_DISABLED = 0x4000,
    MIA_HILITED = 0x8000,
};

struct MenuItem
{
    int16_t position; // -1: at the end
    uint16_t style;
    uint16_t attribute;
    uint16_t id;
    WindowHandle submenu;
    uint32_t number; // the menu's own, also where ids are the same; filled by queries
    MessageWord handle;
    std::string* text = nullptr; // queries fill it, unless it is null
};

// In place of "deep" in a menu message: the id is a position in this very menu.
constexpr uint16_t MENU_POSITION = 2;

enum PopupFlag : uint32_t {
    POPUP_ON_SCREEN_X = 0x002, // kept on the screen
    POPUP_ON_SCREEN_Y = 0x004,
    POPUP_BUTTON1 = 0x040, // may select
    POPUP_BUTTON2 = 0x080,
    POPUP_KEYBOARD = 0x200,
};

LAYER_CALLS_BEGIN
// Returns at once; the menu then lives on the thread's messages. The point is the parent's.
bool WinPopupMenu(WindowHandle parent, WindowHandle owner, WindowHandle menu, int32_t x, int32_t y,
                  int32_t item, uint32_t flags);
LAYER_CALLS_END

// Itself or with the submenu that it is in, however deep.
bool isItemDisabled(WindowHandle menu, uint16_t id);
