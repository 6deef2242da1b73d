// Walking through the items of a menu.
#include "iexcept.hpp"
#include "imenu.hpp"
#include "librarymessages.h"
#include "platform/window/menus.h"
#include <algorithm>

IMenu::Cursor::Cursor(const IMenu& menu, unsigned long submenuId)
    : menu(&menu), submenuId(submenuId)
{
    // Without a window the count and the positions could not be asked for, so such a menu is
    // refused before the cursor is used.
    if (!IWindowHandle(menu.menuHandle()).isValid())
        IException::assertState("menu.isValid()", IEXCEPTION_LOCATION());
    if (submenuId)
        menu.submenuHandle(submenuId);
}

// Asked anew each time and not kept, so a walk notices items that were added or removed meanwhile.
long IMenu::Cursor::count() const { return menu->numberOfItems(submenuId); }

IBase::Boolean IMenu::Cursor::setTo(long newPosition)
{
    // Only the upper end needs a test, since -1 passes through and is invalid already. With 3
    // items, a step from 2 gives 3, which is not below 3 and becomes -1; a step back from 0 gives
    // -1 directly.
    position = newPosition < count() ? newPosition : -1;
    return isValid();
}

IBase::Boolean IMenu::Cursor::setToFirst() { return setTo(0); }
// In an empty menu this is setTo(-1), which answers false.
IBase::Boolean IMenu::Cursor::setToLast() { return setTo(count() - 1); }
// The test comes first because -1 + 1 is 0: an invalid cursor would otherwise start again at the
// first item.
IBase::Boolean IMenu::Cursor::setToNext() { return isValid() && setTo(position + 1); }
IBase::Boolean IMenu::Cursor::setToPrevious() { return isValid() && setTo(position - 1); }

IMenu::Cursor IMenu::cursor(unsigned long id, unsigned long submenuId) const
{
    Cursor cursor(*this, submenuId);
    // The low 16 bits of the answer are read as signed. 0xFFFF thus becomes -1 and fails the test
    // below, instead of passing as position 65535.
    cursor.position = static_cast<std::int16_t>(
        targetOf(submenuId)
            .sendEvent(MM_ITEMPOSITIONFROMID, static_cast<unsigned short>(id))
            .word());
    if (!cursor.isValid())
        IException::throwLibraryError(LibraryMessage::noSuchMenuItem, IEXCEPTION_LOCATION());
    return cursor;
}

unsigned long IMenu::menuItemId(const Cursor& cursor) const
{
    if (!cursor.isValid())
        IException::assertState("cursor.isValid()", IEXCEPTION_LOCATION());
    // A cursor can be overtaken by deletions: at position 4 of a menu that has shrunk to 3 items
    // it is still valid by its sign, but stands on nothing.
    if (cursor.position >= cursor.count())
        IException::throwLibraryError(LibraryMessage::noSuchMenuItem, IEXCEPTION_LOCATION());
    return static_cast<unsigned short>(
        targetOf(cursor.submenuId).sendEvent(MM_ITEMIDFROMPOSITION, cursor.position).word());
}

// For messages to the menu that the cursor walks through. Separators share an id.
IEventParameter1 IMenu::placeOf(const Cursor& cursor)
{
    return {static_cast<unsigned short>(cursor.position), MENU_POSITION};
}

// The cursor goes to the item before, or stays at the first one as long as there is one.
IMenu& IMenu::deleteAt(Cursor& cursor)
{
    // Worked out while the item is still counted. Of 3 items, deleting at 2 leads to 1 and
    // deleting at 0 stays at 0; deleting the only one gives -1. The cursor gets the value after
    // the message, which needs the old position.
    const long next = cursor.count() > 1 ? std::max(cursor.position - 1, 0L) : -1;
    menuItemId(cursor); // refuses one that stands nowhere
    targetOf(cursor.submenuId).sendEvent(MM_DELETEITEM, placeOf(cursor));
    cursor.position = next;
    return *this;
}

// Goes by the item's id, and the cursor stays where it is.
IMenu& IMenu::removeSubmenuAt(Cursor& cursor) { return removeSubmenu(menuItemId(cursor)); }

IMenu& IMenu::add(IMenuItem& item, Cursor& cursor)
{
    return addItem(item.setPosition(cursor.position), cursor.submenuId);
}

IMenu& IMenu::addAsNext(IMenuItem& item, Cursor& cursor)
{
    // An invalid cursor gives -1 + 1, so the item goes to position 0, and the cursor stays
    // invalid. A valid one takes the position that addItem() has left in the item.
    addItem(item.setPosition(cursor.position + 1), cursor.submenuId);
    if (cursor.isValid())
        cursor.position = item.position();
    return *this;
}

IMenu& IMenu::addAt(IMenuItem& item, Cursor& cursor) { return add(item, cursor); }
IMenu& IMenu::addNextAt(IMenuItem& item, Cursor& cursor) { return addAsNext(item, cursor); }
