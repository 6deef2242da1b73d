/*
 * Adds, replaces and removes the items of list boxes and combo boxes, written once as a template
 * and made for both at the end. The ways of adding a text end in add(index, text), which sends
 * LM_INSERTITEM and then tells the observers; those that take a cursor run through follow(), which
 * sets it to the new item. Single items leave through remove(), all together through
 * removeItems(). An observer may delete the control, so add(), remove() and removeAt() ask an
 * IWindowWatch before they touch the object again.
 */
#include "iitemlst.hpp"
#include "icombobx.hpp"
#include "iexcept.hpp"
#include "ilistbox.hpp"
#include "platform/controls/listbox.h"
#include "windowwatch.h"
#include <algorithm>
#include <type_traits>

// An exception keeps the pointers to its texts.
#define IN(signature)                                                                              \
    IExceptionLocation::in("..\\ibasectl\\ilistbx4", std::is_same_v<Control, IListBox>             \
                                                         ? "IListBox::" signature                  \
                                                         : "IComboBox::" signature)

static void requireValid(const IItemCursor& cursor, const IExceptionLocation& location)
{
    if (!cursor.isValid())
        IException::assertState("cursor.isValid()", location);
}

template <class Control, class Base>
void IItemList<Control, Base>::notify(const INotificationId& id, bool isOneItem)
{
    this->notifyObservers(INotificationEvent(id, *this, true, isOneItem));
}

// Adds an item and takes the cursor to it, unless an observer of the item deletes the object.
template <class Control, class Base>
template <class Add>
unsigned long IItemList<Control, Base>::follow(Cursor& cursor, const Add& add)
{
    // Made before add() runs, because the object may no longer exist afterwards. In that case the
    // cursor is left alone and the index is still answered.
    const IWindowWatch watch(*this);
    const unsigned long newIndex = add();
    if (!watch.isGone())
        cursor.setToIndex(newIndex);
    return newIndex;
}

// ---- Adding

template <class Control, class Base>
unsigned long IItemList<Control, Base>::add(unsigned long index, const char* text)
{
    this->noteChange();
    // As a signed number LIST_END or a sort order is negative and passes min() unchanged, while a
    // place beyond the end is cut to the count: 7 in a list of 3 items becomes 3, which appends.
    const long place = std::min<long>(static_cast<std::int32_t>(index), this->count());
    const IWindowWatch watch(*this);
    const auto answer =
        static_cast<std::int32_t>(this->sendEvent(LM_INSERTITEM, place, text).word());
    if (answer == LIST_ERROR || answer == LIST_FULL)
        IException::throwGUIError("LM_INSERTITEM", IN("add(unsigned long,const char*)"));
    if (!watch.isGone())
        notify(Control::addId, true);
    return answer;
}

template <class Control, class Base>
unsigned long IItemList<Control, Base>::add(unsigned long index, const char* const* items,
                                            unsigned long count)
{
    if (!count || !items)
        IException::assertParameter("count != 0 && itemList != 0",
                                    IN("add(unsigned long,const char* const*,unsigned long)"));
    // From a real place the texts go to successive indexes: three texts at 2 land on 2, 3 and 4
    // and keep their order. A negative index is passed on unchanged for each text.
    const bool isPlace = static_cast<std::int32_t>(index) >= 0; // else the end, or an order
    const IWindowWatch watch(*this);
    const unsigned long first = add(index, items[0]);
    for (unsigned long item = 1; item < count && !watch.isGone(); ++item)
        add(isPlace ? index + item : index, items[item]);
    // The index that the first text had when it was added. In a sorted list later texts can move
    // it: "b" and then "a", added ascending to an empty list, answer 0 though "b" ends at 1.
    return first;
}

template <class Control, class Base>
unsigned long IItemList<Control, Base>::addAsFirst(const char* text)
{
    return add(0, text);
}
template <class Control, class Base>
unsigned long IItemList<Control, Base>::addAsLast(const char* text)
{
    return add(LIST_END, text);
}
template <class Control, class Base>
unsigned long IItemList<Control, Base>::addAscending(const char* text)
{
    return add(LIST_ASCENDING, text);
}
template <class Control, class Base>
unsigned long IItemList<Control, Base>::addDescending(const char* text)
{
    return add(LIST_DESCENDING, text);
}

template <class Control, class Base>
unsigned long IItemList<Control, Base>::addAsFirst(const char* text, Cursor& cursor)
{
    return follow(cursor, [&] { return addAsFirst(text); });
}
template <class Control, class Base>
unsigned long IItemList<Control, Base>::addAsLast(const char* text, Cursor& cursor)
{
    return follow(cursor, [&] { return addAsLast(text); });
}

template <class Control, class Base>
unsigned long IItemList<Control, Base>::add(const char* text, Cursor& cursor)
{
    // Checked before anything is added. With the cursor on 2 the new text takes index 2, the item
    // that was there moves to 3, and the cursor is set to 2.
    requireValid(cursor, IN("add(const char*,Cursor&)"));
    return follow(cursor, [&] { return add(cursor.asIndex(), text); });
}
template <class Control, class Base>
unsigned long IItemList<Control, Base>::addAsNext(const char* text, Cursor& cursor)
{
    requireValid(cursor, IN("addAsNext(const char*,Cursor&)"));
    // Behind the last item this is the count, which appends: with three items and the cursor on 2,
    // the text goes to 3.
    return follow(cursor, [&] { return add(cursor.asIndex() + 1, text); });
}

// ---- Replacing and removing

template <class Control, class Base>
Control& IItemList<Control, Base>::replaceAt(const char* text, const Cursor& cursor)
{
    requireValid(cursor, IN("replaceAt(const char*,const Cursor&)"));
    this->setItemText(cursor.asIndex(), text);
    return self();
}

template <class Control, class Base>
unsigned long IItemList<Control, Base>::remove(unsigned long index)
{
    this->noteChange();
    const IWindowWatch watch(*this);
    const unsigned long left = this->sendEvent(LM_DELETEITEM, index);
    if (!watch.isGone())
        notify(Control::removeId, true);
    return left;
}

template <class Control, class Base>
Control& IItemList<Control, Base>::removeAt(Cursor& cursor)
{
    requireValid(cursor, IN("removeAt(Cursor&)"));
    const unsigned long index = cursor.asIndex();
    // The cursor has to move on while its item still exists. Without a next item this answers
    // false, and the cursor is not set again after the removal.
    const bool isFollowed = cursor.setToNext();
    const IWindowWatch watch(*this);
    Control& control = self();
    remove(index);
    // The items behind the removed one have moved up by one. If item 3 goes, the cursor was taken
    // to 4, and the item that followed is now at 3.
    if (isFollowed && !watch.isGone())
        cursor.setToIndex(cursor.asIndex() - 1);
    return control;
}

template <class Control, class Base>
void IItemList<Control, Base>::removeItems()
{
    if (!this->sendEvent(LM_DELETEALL))
        IException::throwGUIError("LM_DELETEALL", IN("removeAll()"));
    this->noteChange();
    notify(Control::removeId, false);
}

// The member functions are defined in this source file, so only the classes named here get their
// code. Another control built on IItemList needs a line of its own.
template class IItemList<IListBox, IBaseListBox>;
template class IItemList<IComboBox, IBaseComboBox>;
