// What happens to menus: one opens or closes, an item is highlighted, or a pop-up menu is wanted.
#pragma once
#include "ievent.hpp"
#include "imnitem.hpp"
#include "ipair.hpp"

class IMenuEvent : public IEvent
{
public:
    explicit IMenuEvent(const IEvent& event) : IEvent(event) {}

    // The highlighted item; for a menu that opens or closes the item that it hangs on.
    unsigned long menuItemId() const;
    IMenuItem menuItem() const;
    // Of the pointer, in the window of the event. When a key asks for a pop-up menu, parameter2() is
    // 0x10000 and this the middle of what has the focus, so that the program can name another place.
    IPoint mousePosition() const;
};
