/*
 * Keeps a handler's list of renderers and links windows to drag and drop. The renderers are held
 * by address at positions from 1, so they must live as long as they are listed. Windows are served
 * by the shared default source and target handlers; some calls also make sure that the window has
 * an item provider.
 */
#include "idmhndlr.hpp"
#include "idmsrch.hpp"
#include "idmtgth.hpp"
#include "imenu.hpp"
#include "notificationcode.h"

// ---- Renderers

IDMRenderer* IDMHandler::renderer(unsigned position)
{
    return renderers.elementAtPosition(position);
}
void IDMHandler::replaceRenderer(unsigned position, const IDMRenderer& renderer)
{
    // Of three, replacing the third leaves two, and the new one goes back in as third; the others
    // keep their positions.
    renderers.removeAtPosition(position);
    renderers.addAtPosition(position, const_cast<IDMRenderer*>(&renderer));
}
void IDMHandler::addRenderer(const IDMRenderer& renderer)
{
    renderers.addAsLast(const_cast<IDMRenderer*>(&renderer));
}
void IDMHandler::removeRenderer(unsigned position) { renderers.removeAtPosition(position); }

void IDMHandler::removeRenderer(const IDMRenderer& renderer)
{
    // Compares addresses and stops at the first hit, since a removal shifts the positions behind
    // it. One that isn't listed changes nothing.
    for (unsigned position = 1; position <= numberOfRenderers(); ++position)
        if (IDMHandler::renderer(position) == &renderer)
            return removeRenderer(position);
}

void IDMHandler::setRenderer(const IDMRenderer& renderer)
{
    renderers.removeAll();
    IDMHandler::addRenderer(renderer);
}

// ---- Windows that take part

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

IBase::Boolean IDMHandler::isContainerControl(const IWindow* window)
{
    // Asks for the class of the window itself, so a container wrapped in a plain IWindow is
    // recognised too.
    return window &&
           classOf(static_cast<WindowHandle>(window->handle().value())) == CLASS_CONTAINER;
}
