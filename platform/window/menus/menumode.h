// Menu mode: from the opening of a menu until the user has chosen or given up. The mouse and the
// keys of the menu's thread go to the menus meanwhile, by the thread's usual loop. There is one
// such mode at a time in the process.
#pragma once
#include "platform/window/window.h"

// In a menu that shows already: highlights the item, and opens its submenu if it is to. False when
// it ended again at once.
bool startMenuMode(WindowHandle root, int32_t item, bool open);
void endMenuMode();
// A press outside of the open menus closes them all, and then is for what lies there.
void closeMenusUnlessAt(PelPoint pointer);
// Closes the menu, if it is open, with all that hang on it, before it or its owner goes.
void leaveMenu(WindowHandle menuOrOwner);
// The host moved or sized the top-level window, and the menus that hang on it go along.
void followHostWithMenus(WindowHandle topLevel);

// The character opens or chooses an item of the menu bar, or not.
bool useMnemonicOfBar(WindowHandle bar, uint32_t character);
// As if the user had chosen it.
void chooseItem(WindowHandle menu, size_t item);
void resizeOpenMenu(WindowHandle menu, PelSize size);

// Messages of all menus.
void useMouseInMenu(WindowHandle menu, uint32_t message, MessageWord point);
// By this timer while the pointer is at an edge of the screen behind which the menu goes on.
constexpr uint32_t EDGE_TIMER = 2;
void followAtEdge(WindowHandle menu);
// A drag that began before the menu had the mouse belongs to the menu under the pointer.
void passDragOn(WindowHandle menu, MessageWord point, MessageWord keys);
bool useKeyInMenu(WindowHandle menu, MessageWord p1, MessageWord p2);
