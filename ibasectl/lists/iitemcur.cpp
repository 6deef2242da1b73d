#include "iitemcur.hpp"
#include "iwindow.hpp"
#include "platform/controls/listbox.h"

static constexpr long none = LIST_NONE;

long IItemCursor::count() const { return control->sendEvent(LM_QUERYITEMCOUNT); }

long IItemCursor::selectedAfter(long position) const
{
    return static_cast<std::int32_t>(control->sendEvent(LM_QUERYSELECTION, position).word());
}

// A negative position is none.
IBase::Boolean IItemCursor::moveTo(long position)
{
    index = position < 0 ? noIndex : position;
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
    long before = index - 1;
    while (filter == selectedItems && before >= 0 && selectedAfter(before - 1) != before)
        --before;
    return moveTo(before);
}

IBase::Boolean IItemCursor::setToLast()
{
    if (filter == allItems)
        return moveTo(count() - 1);
    long last = selectedAfter(LIST_FIRST);
    for (long next = last; next >= 0; next = selectedAfter(next))
        last = next;
    return moveTo(last);
}

IBase::Boolean IItemCursor::setToIndex(unsigned long position)
{
    return position < static_cast<unsigned long>(count()) && moveTo(position);
}

IBase::Boolean IItemCursor::isValid() const
{
    return index >= 0 && knownChanges == *changes && index < count() &&
           (filter == allItems || selectedAfter(index - 1) == index);
}
