// What makes windows take part in drag and drop.
#include "idmsrch.hpp"
#include "idmtgth.hpp"
#include "imenu.hpp"

void IDMHandler::enableDragFrom(IWindow* window)
{
    IDMSourceHandler::defaultHandler()->handleEventsFor(window);
}
void IDMHandler::enableDropOn(IWindow* window)
{
    IDMTargetHandler::defaultHandler()->handleEventsFor(window);
}
void IDMHandler::enableDragDropFor(IWindow* window)
{
    enableDragFrom(window);
    enableDropOn(window);
}

IWindow* IDMHandler::enableDefaultDragDropFor(IWindow* window)
{
    enableDragDropFor(window);
    return IDMItemProvider::ensureProviderFor(window);
}

void IDMHandler::enableDragFromSubmenu(IWindow* submenu)
{
    enableDragFrom(submenu);
    IDMItemProvider::ensureMenuItemProviderFor(submenu);
}

// New objects go with the submenus. An item without one ends the walk with an exception.
void IDMHandler::enableDragFrom(IMenu* menu)
{
    IMenu::Cursor cursor(*menu);
    for (bool there = cursor.setToFirst(); there; there = cursor.setToNext()) {
        const IWindowHandle submenu = menu->elementAt(cursor).submenuHandle().value();
        IWindow* const known = IWindow::windowWithHandle(submenu);
        enableDragFromSubmenu(known ? known : &(new IWindow(submenu))->setAutoDeleteObject());
    }
}
