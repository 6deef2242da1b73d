// What the files of the menu class share.
#pragma once
#include "platform/window/menus.h"
#include "platform/window/windowclass.h"
#include <string>
#include <vector>

struct Menu : ClassData
{
    struct Item
    {
        uint16_t style, attribute, id;
        WindowHandle submenu; // maybe dead
        MessageWord handle;
        uint32_t number = 0;
        std::string text{};
        PelRect place{};       // in the menu's window
        PelSize drawn{};       // as its owner measured it
        bool isGreyed = false; // disabled by the frame, for as long as its system menu shows

        bool has(uint32_t styleBits) const { return style & styleBits; }
        bool is(uint32_t attributeBits) const { return attribute & attributeBits; }
        bool isSelectable() const { return !has(MIS_SEPARATOR | MIS_STATIC); }
    };
    std::vector<Item> items;
    uint32_t lastNumber = 0; // of an item
    uint16_t defaultItem = 0;
    int32_t hot = -1; // the item of a closed bar under the pointer
    // Of the menu in a title bar, whose one item fills it. Null for all others.
    void (*paintInTitle)(WindowHandle menu, SpaceHandle space) = nullptr;

    // Null when the window is no menu.
    static Menu* of(WindowHandle window) { return dynamic_cast<Menu*>(classData(window)); }
    Item* selected();
};

// A menu bar or the menu in a title bar, whose items lie side by side.
bool isBar(WindowHandle menu);
// The menu on which this one hangs in the end, or itself.
WindowHandle rootOf(WindowHandle menu);
// The item's submenu; 0 when it has none any more.
WindowHandle submenuOf(const Menu::Item& item);

// Gives every item its place and answers the size of it all. A bar fills the width of the room with
// the rows that it needs; the columns of other menus are no higher or wider than the room. Asks
// owners for the sizes of the items that they draw.
PelSize layOutMenu(WindowHandle menu, PelSize room);
void paintMenu(WindowHandle menu);
// -1: none.
int32_t itemAt(WindowHandle menu, PelPoint point);
// After the item's highlight went on or off.
void showHighlight(WindowHandle menu, size_t item);

// Lets the root's owner measure or draw an item that is its to draw. The attributes are the
// caller's to set.
MessageWord askOwner(WindowHandle menu, const Menu::Item& item, uint32_t message,
                     OwnerItem& record);

// The highlight goes to this item alone; -1: to none.
void moveHighlight(WindowHandle menu, int32_t item);
