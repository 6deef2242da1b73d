/*
 * Reads the parameters of menu messages, where an opening or closing menu fills the first one with
 * an id and a selection uses only its low half.
 */
#include "imenuevt.hpp"
#include "icoordsy.hpp"
#include "isubmenu.hpp"
#include "ithread.hpp"
#include "platform/window/window.h"

unsigned long IMenuEvent::menuItemId() const
{
    switch (eventId()) {
    case WM_INITMENU:
    case WM_MENUEND:
        return parameter1();
    case WM_MENUSELECT:
        return parameter1().lowHalf();
    default:
        return 0;
    }
}

IMenuItem IMenuEvent::menuItem() const
{
    // Other messages get an item with the id 0, which is no item of the menu.
    if (eventId() != WM_MENUSELECT)
        return IMenuItem(0);
    return ISubmenu(parameter2().word()).menuItem(menuItemId());
}

IPoint IMenuEvent::mousePosition() const
{
    PelPoint mouse{};
    WinQueryMsgPos(IThread::current().anchorBlock(), &mouse);
    const IWindow& desktop = *IWindow::desktopWindow();
    // Turned to the program's coordinate origin first, by the desktop's size, then mapped into the
    // event's window.
    return IWindow::mapPoint(ICoordinateOrigin::toApplication(mouse, desktop.size()),
                             desktop.handle(), handle());
}
