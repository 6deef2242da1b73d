// How menus look.
#pragma once
#include "platform/window/menus/menu.h"

// Distances in pels at 100 percent.
struct MenuLook
{
    enum : int32_t {
        line = 1,   // around a menu
        margin = 4, // above the first and below the last item, and beside the highlight
        itemPadding = 5,
        radius = 4, // of the highlight's corners
        markColumn = 30,
        keyGap = 28,
        arrowColumn = 26,
        separator = 9,
        narrowest = 120,
        barMargin = 2,
        barPadding = 10,
        edgeStep = 40, // of a menu that goes on behind the screen's edge
    };
};

// Beside the texts or pictures of a menu's items. A menu of pictures alone has no submenus to mark,
// and keeps room at the left only while an item is checked.
struct ContentMargins
{
    explicit ContentMargins(const Menu& menu);
    int32_t left, right;
    bool hasOnlyPictures;
};

// An item's text is what it says, maybe a tab, and the key that does the same.
struct MenuText
{
    explicit MenuText(const std::string& text);
    std::string label, key;
};
