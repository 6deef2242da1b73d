// What makes windows take part in drag and drop.
#include "idmprov.hpp"
#include "idmsrch.hpp"
#include "idmtgth.hpp"
#include "ientryfd.hpp"
#include "imenu.hpp"
#include "imle.hpp"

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

#define ENABLE_FOR(Control)                                                                        \
    void IDMHandler::enableDragFrom(Control* control)                                              \
    {                                                                                              \
        enableDragFrom(static_cast<IWindow*>(control));                                            \
        IDMItemProvider::ensureProviderFor(control);                                               \
    }                                                                                              \
    void IDMHandler::enableDropOn(Control* control)                                                \
    {                                                                                              \
        enableDropOn(static_cast<IWindow*>(control));                                              \
        IDMItemProvider::ensureProviderFor(control);                                               \
    }                                                                                              \
    void IDMHandler::enableDragDropFor(Control* control)                                           \
    {                                                                                              \
        enableDragFrom(control);                                                                   \
        enableDropOn(control);                                                                     \
    }
ENABLE_FOR(IMultiLineEdit)
ENABLE_FOR(IEntryField)

void IDMHandler::enableDragFromSubmenu(IWindow* submenu)
{
    enableDragFrom(submenu);
    IDMItemProvider::ensureMenuItemProviderFor(submenu);
}

// The objects go with the submenus. An item without one ends the walk with an exception.
void IDMHandler::enableDragFrom(IMenu* menu)
{
    IMenu::Cursor cursor(*menu);
    for (bool there = cursor.setToFirst(); there; there = cursor.setToNext()) {
        const IWindowHandle submenu = menu->elementAt(cursor).submenuHandle().value();
        enableDragFromSubmenu(&(new IWindow(submenu))->setAutoDeleteObject());
    }
}
