// What list boxes and combo boxes have in common: the program adds and removes items, 65,532 at
// most. A container takes more.
#pragma once
#include "ireslib.hpp"

template <class Control, class Base>
class IItemList : public Base
{
public:
    using Cursor = typename Base::Cursor;

    // These answer the index of the new item. Beyond the end is at the end.
    virtual unsigned long add(unsigned long index, const char* text);
    virtual unsigned long add(unsigned long index, const char* const* items, unsigned long count);
    virtual unsigned long addAsFirst(const char* text);
    virtual unsigned long addAsLast(const char* text);
    virtual unsigned long addAscending(const char* text); // for items that are sorted so
    virtual unsigned long addDescending(const char* text);

    // Before the cursor's item, or behind it. A cursor that is given stands on the new item then.
    virtual unsigned long add(const char* text, Cursor& cursor);
    virtual unsigned long addAsNext(const char* text, Cursor& cursor);
    virtual unsigned long addAsFirst(const char* text, Cursor& cursor);
    virtual unsigned long addAsLast(const char* text, Cursor& cursor);

    virtual Control& replaceAt(const char* text, const Cursor& cursor);
    virtual unsigned long remove(unsigned long index); // answers how many are left
    virtual Control& removeAt(Cursor& cursor);         // which goes to the item that followed

    // With texts from a resource library.
    virtual unsigned long add(unsigned long index, const IResourceId& id)
    {
        return add(index, textOf(id));
    }
    virtual unsigned long addAsFirst(const IResourceId& id) { return addAsFirst(textOf(id)); }
    virtual unsigned long addAsLast(const IResourceId& id) { return addAsLast(textOf(id)); }
    virtual unsigned long addAscending(const IResourceId& id) { return addAscending(textOf(id)); }
    virtual unsigned long addDescending(const IResourceId& id) { return addDescending(textOf(id)); }
    virtual unsigned long add(const IResourceId& id, Cursor& cursor)
    {
        return add(textOf(id), cursor);
    }
    virtual unsigned long addAsNext(const IResourceId& id, Cursor& cursor)
    {
        return addAsNext(textOf(id), cursor);
    }
    virtual unsigned long addAsFirst(const IResourceId& id, Cursor& cursor)
    {
        return addAsFirst(textOf(id), cursor);
    }
    virtual unsigned long addAsLast(const IResourceId& id, Cursor& cursor)
    {
        return addAsLast(textOf(id), cursor);
    }
    virtual Control& replaceAt(const IResourceId& id, const Cursor& cursor)
    {
        return replaceAt(textOf(id), cursor);
    }

protected:
    using Base::Base;
    void removeItems();

private:
    static IString textOf(const IResourceId& id)
    {
        return id.resourceLibrary().loadString(id.id());
    }
    Control& self() { return static_cast<Control&>(*this); }
    void notify(const INotificationId& id, bool isOneItem);
    template <class Add>
    unsigned long follow(Cursor& cursor, const Add& add);
};
