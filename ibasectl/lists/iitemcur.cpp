/*
 * Moves a cursor by asking the control anew for its count or selection. The cursor itself holds
 * just an index and the number of changes it last saw, both set by moveTo(); isValid() compares
 * them with the control's present state. It points to the control and its counter, so the control
 * has to outlive it.
 */
#include "iitemcur.hpp"
#include "iwindow.hpp"
#include "platform/controls/listbox.h"
#include <algorithm>

static constexpr long none = LIST_NONE;

long IItemCursor::count() const { return control->sendEvent(LM_QUERYITEMCOUNT); }

long IItemCursor::selectedAfter(long position) const
{
    return static_cast<std::int32_t>(control->sendEvent(LM_QUERYSELECTION, position).word());
}

// Each question walks on to the next selected item. So the way back is searched in growing steps,
// as that item is usually near, and then by halves.
long IItemCursor::selectedBefore(long position) const
{
    const auto isOneAfter = [&](long place) {
        const long next = selectedAfter(place);
        return next >= 0 && next < position;
    };
    // With 2 and 9 selected and a position of 9, the places 7, 5 and 1 are tried; only behind 1 is
    // there an earlier one. That leaves 1 to 5, and the halves at 3 and 2 bring last down to 2.
    long first, last = position - 1; // what is searched; behind it none is selected
    for (long step = 1;; step *= 2) {
        first = std::max(last - step, none);
        if (isOneAfter(first))
            break;
        // Even from the start of the list nothing was found before the position; going on would
        // never end.
        if (first == none)
            return none;
        last = first;
    }
    while (last - first > 1) {
        const long middle = (first + last) / 2;
        (isOneAfter(middle) ? first : last) = middle;
    }
    return last;
}

// A negative position is none.
IBase::Boolean IItemCursor::moveTo(long position)
{
    index = position < 0 ? noIndex : position;
    // Taking over the count here makes a cursor that items were added under usable again, once it
    // is set anew.
    knownChanges = *changes;
    return position >= 0;
}

IBase::Boolean IItemCursor::setToFirst()
{
    if (filter == selectedItems)
        return moveTo(selectedAfter(LIST_FIRST));
    return moveTo(count() ? 0 : none);
}

IBase::Boolean IItemCursor::setToNext()
{
    if (!isValid())
        return moveTo(none);
    if (filter == selectedItems)
        return moveTo(selectedAfter(index));
    return moveTo(index + 1 < count() ? index + 1 : none);
}

IBase::Boolean IItemCursor::setToPrevious()
{
    if (!isValid())
        return moveTo(none);
    // From item 0 this gives -1, which moveTo() takes as none.
    return moveTo(filter == selectedItems ? selectedBefore(index) : index - 1);
}

IBase::Boolean IItemCursor::setToLast()
{
    return moveTo(filter == selectedItems ? selectedBefore(count()) : count() - 1);
}

IBase::Boolean IItemCursor::setToIndex(unsigned long position)
{
    // A position beyond the items leaves the cursor where it was.
    return position < static_cast<unsigned long>(count()) && moveTo(position);
}

IBase::Boolean IItemCursor::isValid() const
{
    return index >= 0 && knownChanges == *changes && index < count() &&
           (filter == allItems || selectedAfter(index - 1) == index);
}
