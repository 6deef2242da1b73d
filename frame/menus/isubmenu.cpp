/*
 * Changes a menu that is showing and keeps a list of notes from which undo() restores it.
 * Additions, removals and alterations each leave a note, in the order they happen, and undo()
 * works through them from the last to the first. Ids may occur twice, so added items are found
 * again by the number that the menu itself gives them. Undoing calls the versions in IMenu
 * directly, so that it makes no new notes.
 */
#include "isubmenu.hpp"
#include "iexcept.hpp"
#include "librarymessages.h"
#include "platform/window/menus.h"

// What is not changed back stays in the menu.
ISubmenu::~ISubmenu()
{
    // After undo() the list is empty. Notes that are left mean that the menu goes on showing
    // changed items, which may still need their bitmaps.
    if (!changes.empty())
        leaveBitmapsTo(handle());
}

// ---- Changes

static IEventParameter1 placeAt(long position)
{
    // The flag makes the menu read the number as a position instead of an id.
    return {static_cast<unsigned short>(position), MENU_POSITION};
}

// Tells items apart whose ids are the same; 0 = none there.
static std::uint32_t numberAt(const IWindowHandle& menu, long position)
{
    // The record starts zeroed, so a query that finds nothing yields 0.
    MenuItem record{};
    menu.sendEvent(MM_QUERYITEM, placeAt(position), &record);
    return record.number;
}

ISubmenu& ISubmenu::addItem(IMenuItem& item, unsigned long)
{
    insertItem(item);
    // The number exists only once the item is inserted. The id alone is enough for the note, as
    // undoing deletes the item.
    changes.push_back({added, IMenuItem(item.id()), numberAt(handle(), item.position())});
    // Comes after the note, so that undo() still removes the item if its bitmap is refused.
    requireBitmap(item, IEXCEPTION_LOCATION());
    return *this;
}
ISubmenu& ISubmenu::addSeparator(unsigned long id) { return addSeparator(id, 0); }

// One note is enough to bring an item back.
void ISubmenu::noteChange(const IMenuItem& before)
{
    // After checkItem(11) and setText(11) there is one note, with the item as it was before both.
    // An item added here needs none, as it is deleted as a whole. A note of a removal doesn't
    // count: it tells of an item that has left the menu, and the one with that id now is another.
    for (const Change& change : changes)
        if (change.kind != removed && change.item.id() == before.id())
            return;
    changes.push_back({changed, before});
}

ISubmenu& ISubmenu::setItem(const IMenuItem& item)
{
    noteChange(menuItem(item.id())); // a bitmap that is missing is refused after the change
    IMenu::setItem(item);
    return *this;
}

ISubmenu& ISubmenu::setText(unsigned long id, const char* text)
{
    // The old state must be read before the change but is noted after it, so that a change that
    // throws leaves no note.
    const IMenuItem before = menuItem(id);
    IMenu::setText(id, text);
    noteChange(before);
    return *this;
}

ISubmenu& ISubmenu::checkItem(unsigned long id, Boolean check)
{
    const IMenuItem before = menuItem(id);
    IMenu::checkItem(id, check);
    noteChange(before);
    return *this;
}

ISubmenu& ISubmenu::enableItem(unsigned long id, Boolean enable)
{
    const IMenuItem before = menuItem(id);
    IMenu::enableItem(id, enable);
    noteChange(before);
    return *this;
}

// All of these come down to the ones above.
#define IN_SUBMENU(operation, parameters, arguments)                                               \
    ISubmenu& ISubmenu::operation parameters                                                       \
    {                                                                                              \
        IMenu::operation arguments;                                                                \
        return *this;                                                                              \
    }
// The id of a submenu is unnamed in these and ignored. The narrower return type lets calls on an
// ISubmenu be chained.
IN_SUBMENU(addText, (unsigned long id, const char* text, unsigned long), (id, text))
IN_SUBMENU(addText, (unsigned long id, const IResourceId& text, unsigned long), (id, text))
IN_SUBMENU(addBitmap, (unsigned long id, const IBitmapHandle& bitmap, unsigned long), (id, bitmap))
IN_SUBMENU(addBitmap, (unsigned long id, const IResourceId& bitmap, unsigned long), (id, bitmap))
IN_SUBMENU(addBitmap, (unsigned long id, unsigned long bitmap, unsigned long), (id, bitmap))
IN_SUBMENU(addSeparator, (unsigned long id, unsigned long), (id, 0))
IN_SUBMENU(setText, (unsigned long id, const IResourceId& text), (id, text))
IN_SUBMENU(setBitmap, (unsigned long id, const IBitmapHandle& bitmap), (id, bitmap))
IN_SUBMENU(setBitmap, (unsigned long id, const IResourceId& bitmap), (id, bitmap))
IN_SUBMENU(setBitmap, (unsigned long id, unsigned long bitmap), (id, bitmap))
IN_SUBMENU(removeSubmenu, (unsigned long id), (id))
IN_SUBMENU(uncheckItem, (unsigned long id), (id))
IN_SUBMENU(disableItem, (unsigned long id), (id))

// The one before stays alive.
ISubmenu& ISubmenu::setSubmenu(unsigned long id, const IResourceId& submenu)
{
    removeSubmenu(id);
    IMenu::setSubmenu(id, submenu);
    return *this;
}

// The item goes, its own submenu stays alive.
ISubmenu& ISubmenu::deleteItem(unsigned long id)
{
    takeOut(cursor(id)); // no item of a menu further in
    return *this;
}
void ISubmenu::takeOut(const Cursor& cursor)
{
    // Content, position and number must be read while the item is still in the menu.
    const Change change{removed, elementAt(cursor), numberAt(handle(), positionOf(cursor))};
    handle().sendEvent(MM_REMOVEITEM, placeOf(cursor));
    changes.push_back(change);
}

void ISubmenu::deleteNumber(std::uint32_t number)
{
    // Goes by position, since an id could hit the wrong one of two items. If the number isn't
    // found, nothing happens.
    for (long position = numberOfItems() - 1; position >= 0; --position)
        if (numberAt(handle(), position) == number) {
            handle().sendEvent(MM_DELETEITEM, placeAt(position));
            return;
        }
}

bool ISubmenu::hasItem(unsigned long id) const
{
    // Makes the query look through the submenus further in as well.
    static constexpr unsigned short withSubmenus = 1;
    MenuItem record{};
    return handle().sendEvent(
        MM_QUERYITEM, IEventParameter1(static_cast<unsigned short>(id), withSubmenus), &record);
}

// What the program itself has taken away meanwhile needs no undoing.
ISubmenu& ISubmenu::undo()
{
    std::vector<Change> undone;
    // Emptied at once, so a second call finds nothing to do, and the notes are dropped even if the
    // menu's window is gone.
    undone.swap(changes);
    if (!handle().isValid())
        return *this;
    // Backwards, so that each step finds the menu as that change left it and the positions noted
    // are right again.
    for (; !undone.empty(); undone.pop_back()) {
        auto& [kind, item, number] = undone.back();
        switch (kind) {
        case removed:
            IMenu::addItem(item);
            // An item put back gets a new number. Suppose one was added as number 7 and then
            // deleted: if it comes back as 9, the note of its addition must change from 7 to 9, or
            // the later step would not find it to delete.
            for (Change& change : undone) // it may have been added before
                if (change.kind == added && change.number == number)
                    change.number = numberAt(handle(), item.position());
            break;
        case added:
            deleteNumber(number);
            break;
        case changed:
            // An altered item may have left the menu since; there is nothing to restore then.
            if (hasItem(item.id()))
                IMenu::setItem(item);
            break;
        }
    }
    return *this;
}

// ---- Cursors

IMenuItem ISubmenu::elementAt(const Cursor& cursor) const { return IMenu::elementAt(cursor); }
ISubmenu& ISubmenu::deleteAt(Cursor& cursor)
{
    takeOut(cursor);
    return *this;
}
ISubmenu& ISubmenu::removeSubmenuAt(Cursor& cursor)
{
    removeSubmenu(menuItemId(cursor));
    return *this;
}
// With the cursor at position 2 the item goes in at 2, before the cursor's own; addAsNext puts it
// at 3. Both write the position into the caller's item.
ISubmenu& ISubmenu::add(IMenuItem& item, Cursor& cursor)
{
    return addItem(item.setPosition(positionOf(cursor)));
}
ISubmenu& ISubmenu::addAsNext(IMenuItem& item, Cursor& cursor)
{
    return addItem(item.setPosition(positionOf(cursor) + 1));
}

ISubmenu& ISubmenu::addAt(IMenuItem& item, Cursor& cursor) { return add(item, cursor); }
ISubmenu& ISubmenu::addNextAt(IMenuItem& item, Cursor& cursor) { return addAsNext(item, cursor); }

// The overloads for IMenu::Cursor all end here. The declared type decides: even an
// ISubmenu::Cursor is refused when passed as a reference to its base class.
static void refuseCursor(const IExceptionLocation& location)
{
    IException::throwLibraryError(LibraryMessage::wrongForm, location);
}
IMenuItem ISubmenu::elementAt(const IMenu::Cursor&) const
{
    refuseCursor(
        IExceptionLocation::in("isubmenu", "ISubmenu::elementAt(const IMenu::Cursor&) const"));
    // Not reached, since the call above throws; it only satisfies the return type.
    return IMenuItem(0);
}
ISubmenu& ISubmenu::deleteAt(IMenu::Cursor&)
{
    refuseCursor(IExceptionLocation::in("isubmenu", "ISubmenu::deleteAt(IMenu::Cursor&)"));
    return *this;
}
ISubmenu& ISubmenu::removeSubmenuAt(IMenu::Cursor&)
{
    refuseCursor(IExceptionLocation::in("isubmenu", "ISubmenu::removeSubmenuAt(IMenu::Cursor&)"));
    return *this;
}
ISubmenu& ISubmenu::add(IMenuItem&, IMenu::Cursor&)
{
    refuseCursor(IExceptionLocation::in("isubmenu", "ISubmenu::add(IMenuItem&,IMenu::Cursor&)"));
    return *this;
}
ISubmenu& ISubmenu::addAsNext(IMenuItem&, IMenu::Cursor&)
{
    refuseCursor(
        IExceptionLocation::in("isubmenu", "ISubmenu::addAsNext(IMenuItem&,IMenu::Cursor&)"));
    return *this;
}
ISubmenu& ISubmenu::addAt(IMenuItem&, IMenu::Cursor&)
{
    refuseCursor(IExceptionLocation::in("ibappob6", "ISubmenu::addAt(IMenuItem&,IMenu::Cursor&)"));
    return *this;
}
ISubmenu& ISubmenu::addNextAt(IMenuItem&, IMenu::Cursor&)
{
    refuseCursor(
        IExceptionLocation::in("ibappob6", "ISubmenu::addNextAt(IMenuItem&,IMenu::Cursor&)"));
    return *this;
}
