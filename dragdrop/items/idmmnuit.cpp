/*
 * Makes a dragged item of the menu item under the pointer, which can only be linked, and holds the
 * menu open meanwhile. The constructor finds the command and take() notes its id and text and
 * marks the menu item so that it doesn't dismiss the menu. When the drag ends, sourceEnd() has
 * restore() remove that mark and close the menu; the destructor does so if the mark is still
 * there. isHeldOpen tells whether there is a mark to remove.
 */
#include "idmmnuit.hpp"
#include "buttonimage.h"
#include "iapp.hpp"
#include "idmsrcop.hpp"
#include "isubmenu.hpp"
#include "itbarbut.hpp"
#include "platform/window/menus.h"
#include "platform/window/window.h"
#include "resources/panelres/pictures.h"

// 0 stands for no item at that place.
static unsigned long itemAt(const ISubmenu& menu, const IPoint& position)
{
    ISubmenu::Cursor cursor(menu);
    for (bool there = cursor.setToFirst(); there; there = cursor.setToNext())
        if (const unsigned long id = menu.menuItemId(cursor); menu.itemRect(id).contains(position))
            return id;
    return 0;
}

// That of the command in the program, in the library, or one that stands for any command.
static IBitmapHandle bitmapOf(unsigned long id)
{
    ICurrentApplication& application = IApplication::current();
    if (IBitmapHandle found = application.userResourceLibrary().tryToLoadBitmap(id))
        return found;
    // Smaller ids aren't looked up in the library: they get the plain picture.
    if (id >= LibraryPicture::firstId)
        if (IBitmapHandle found = application.resourceLibrary().tryToLoadBitmap(id))
            return found;
    return application.resourceLibrary().tryToLoadBitmap(LibraryPicture::plain);
}

static std::optional<IColor> transparentColor()
{
    return IToolBarButton::hasDefaultTransparentColor()
               ? std::optional(IToolBarButton::defaultTransparentColor())
               : std::nullopt;
}

IDMMenuItem::IDMMenuItem(IDMSourceOperation* operation)
    : IDMItem(operation, IDM::menuItem, linkable, noAttributes)
{
    setRMFs(rmfFrom(IDM::rmLibrary, processFormat()));
    ISubmenu menu(IMenuHandle(operation->sourceWindowHandle().value()));
    const unsigned long id = itemAt(menu, operation->position());
    // Where no item is under the pointer, the menu is not held open and the item gets neither
    // object nor contents here.
    if (id)
        take(menu, id);
    if (const IBitmapHandle bitmap = bitmapOf(id))
        setImage(buttonImage(bitmap, IGUIColor(IColor::buttonFace), transparentColor()));
}

IDMMenuItem::~IDMMenuItem()
{
    // An exception that left a destructor would end the program. Items made from a handle never
    // hold a menu, so nothing happens for them.
    try {
        if (isHeldOpen)
            restore();
    } catch (...) { // of a handler that hears of the menu's end; it is logged
    }
}

// The menu stays open while the item is dragged.
void IDMMenuItem::take(ISubmenu& menu, unsigned long id)
{
    IMenuItem item = menu.menuItem(id);
    // The pointer carries a number, not an address: it must be cast back and never followed.
    setObject(reinterpret_cast<void*>(id));
    setContents(item.itemText());
    // An item that had the attribute before keeps it, since restore() removes only what was set
    // here.
    if (!item.isNoDismiss()) {
        menu.setItem(item.setNoDismiss());
        isHeldOpen = true;
    }
    menu.selectItem(id);
}

// The item may be gone by now, and its menu.
void IDMMenuItem::restore()
{
    const IWindowHandle menu = sourceOperation()->sourceWindowHandle();
    // The flag is cleared before the message goes out, so the destructor doesn't repeat it even if
    // sending throws. The mask with the value 0 clears this one attribute.
    if (std::exchange(isHeldOpen, false))
        menu.sendEvent(MM_SETITEMATTR, reinterpret_cast<unsigned long>(object()),
                       IEventParameter2(MIA_NODISMISS, 0));
    menu.sendEvent(MM_ENDMENUMODE, 1);
}

IBase::Boolean IDMMenuItem::generateSourceItems(IDMSourceOperation* operation)
{
    operation->addItem(new IDMMenuItem(operation));
    operation->setImageStyle(IDMSourceOperation::allImages);
    operation->setOperation(IDMOperation::link);
    return true;
}

unsigned long IDMMenuItem::supportedOperationsFor(const IString&) const { return linkable; }

IBase::Boolean IDMMenuItem::sourceEnd(IDMSourceEndEvent&)
{
    restore();
    return true;
}
