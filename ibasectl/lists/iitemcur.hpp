// Walks through the items of a list box or combo box: all of them, or those that are selected. It
// is invalid as long as it stands on none, and once items have been added or removed.
#pragma once
#include "ivbase.hpp"

class IWindow;

class IItemCursor : public IVBase
{
public:
    enum FilterType : unsigned char { selectedItems, allItems };

    virtual Boolean setToFirst();
    virtual Boolean setToNext();
    virtual Boolean setToPrevious();
    virtual Boolean setToLast();
    virtual Boolean setToIndex(unsigned long index);
    virtual Boolean isValid() const;
    virtual void invalidate() { index = noIndex; }
    virtual unsigned long asIndex() const { return index; }

protected:
    // The number of changes is the control's own, so that the cursor sees it grow.
    IItemCursor(const IWindow& control, const unsigned long& changes, FilterType filter)
        : control(&control), changes(&changes), filter(filter)
    {}

private:
    static constexpr long noIndex = -3;
    long count() const;
    long selectedAfter(long position) const;
    long selectedBefore(long position) const;
    Boolean moveTo(long position);

    const IWindow* control;
    const unsigned long* changes;
    FilterType filter;
    long index = noIndex;
    unsigned long knownChanges = 0;
};
