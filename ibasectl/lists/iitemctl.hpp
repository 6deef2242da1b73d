// What list boxes and combo boxes have in common: items, known by their index from 0 on, of which
// the user selects.
//
//   #include <ilistbox.hpp>
//   IListBox list(1, &canvas, &canvas);
//   IListBox::Cursor cursor(list, IListBox::Cursor::selectedItems);
//   for (cursor.setToFirst(); cursor.isValid(); cursor.setToNext())
//       std::puts(list.elementAt(cursor));
#pragma once
#include "iitemcur.hpp"
#include "istring.hpp"

template <class Control, class Base>
class IItemControl : public Base
{
public:
    static constexpr long first = -1, notFound = -1; // for locateText()

    class Cursor : public IItemCursor
    {
    public:
        Cursor(const Control& control, FilterType filter)
            : IItemCursor(control, control.changes, filter)
        {}
    };

    // An item that isn't there is an IInvalidParameter or IAccessError, here and below. Ask first,
    // as the user may have selected none, or the list may have become empty:
    //   if (list.selection() != IListBox::notFound)
    //       field.setText(list.itemText(list.selection()));
    virtual unsigned long count() const;
    virtual bool isEmpty() const { return count() == 0; }
    virtual IString itemText(unsigned long index) const;
    virtual IString elementAt(const Cursor& cursor) const;

    virtual Control& select(unsigned long index, bool select = true);
    virtual Control& deselect(unsigned long index) { return select(index, false); }
    virtual Control& deselectAll() { return select(notFound, false); }
    virtual bool isSelected(unsigned long index) const;
    virtual unsigned long numberOfSelections() const; // counts them one by one
    virtual long selection() const;                   // the first one, or -1

    virtual Control& setTop(unsigned long index); // of the items in sight
    virtual unsigned long top() const;            // throws when there are no items

    // Any value that the program keeps with an item.
    virtual Control& setItemHandle(unsigned long index, unsigned long handle);
    virtual unsigned long itemHandle(unsigned long index) const;

    // The next item with the text, behind the one to start with.
    enum SearchType { prefix, substring, exactMatch };
    virtual long locateText(const char* text, bool caseSensitive = true,
                            SearchType type = exactMatch, unsigned long startIndex = first) const;

    // Items were added or removed by messages: cursors become invalid.
    void noteChange() { ++changes; }

protected:
    IItemControl() = default;
    void changeItemText(unsigned long index, const char* text);

private:
    Control& self() { return static_cast<Control&>(*this); }

    unsigned long changes = 0;
};
