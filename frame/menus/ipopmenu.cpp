/*
 * Makes menus that belong to an owner window but are children of the desktop, and pops them up at
 * a point of the owner.
 */
#include "ipopmenu.hpp"
#include "icoordsy.hpp"
#include "iexcept.hpp"
#include "platform/window/menus.h"
#include "require.h"
#include "windowwatch.h"

IPopUpMenu::IPopUpMenu(IWindow* owner, unsigned long id, const Style& style)
{
    startHandlingEventsFor(
        create(id, nullptr, style.windowBits(), className(CLASS_MENU), desktopWindow()->handle(),
               required(owner, "owner != 0", IEXCEPTION_LOCATION()).handle(), {}));
}

IPopUpMenu::IPopUpMenu(const IResourceId& menu, IWindow* owner)
{
    const IMenuHandle loaded = menu.resourceLibrary().loadMenu(
        menu, &required(owner, "owner != 0", IEXCEPTION_LOCATION()));
    // A loaded menu gets the same parent and kind of id as one made by the other constructor.
    WinSetParent(loaded, WINDOW_DESKTOP, false);
    WinSetWindowUShort(loaded, QWS_ID, menu);
    startHandlingEventsFor(IWindowHandle(loaded));
}

IPopUpMenu& IPopUpMenu::show(const IPoint& point)
{
    const IWindow& owner = *this->owner();
    // Handlers may delete this menu while it is being shown. A failure then isn't reported, as the
    // menu itself is gone.
    const IWindowWatch self(*this);
    // The owner's height is needed to convert the point where the program counts from another
    // corner.
    const IPoint native = ICoordinateOrigin::toNative(point, owner.size());
    if (!WinPopupMenu(owner.handle(), owner.handle(), handle(), native.x(), native.y(), 0,
                      POPUP_ON_SCREEN_X | POPUP_ON_SCREEN_Y | POPUP_BUTTON1 | POPUP_BUTTON2 |
                          POPUP_KEYBOARD) &&
        !self.isGone())
        IException::throwGUIError("WinPopUpMenu", IEXCEPTION_LOCATION());
    return *this;
}

IPopUpMenu& IPopUpMenu::show(Boolean) { return *this; }
