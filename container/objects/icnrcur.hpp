// What the cursors of a container have in common: each stands on an object or a column, or on
// nothing, and is invalid once any has been added or removed, until it is set to one again.
#pragma once
#include "ivbase.hpp"

template <class Element>
class ICnrCursor : public IVBase
{
public:
    // Each answers whether there is one.
    virtual Boolean setToFirst() = 0;
    virtual Boolean setToNext() = 0;
    virtual Boolean setToLast() = 0;
    virtual Boolean setToPrevious() = 0;

    // Each moves the cursor and answers what it stands on then.
    virtual Element* first() { return setToFirst() ? element : nullptr; }
    virtual Element* next() { return setToNext() ? element : nullptr; }
    virtual Element* previous() { return setToPrevious() ? element : nullptr; }
    virtual Element* last() { return setToLast() ? element : nullptr; }

    virtual Element* current() const { return element; }
    virtual void setCurrent(const Element* newElement)
    {
        knownChanges = *changes;
        element = const_cast<Element*>(newElement);
    }
    virtual Boolean isValid() const { return element && knownChanges == *changes; }
    virtual void invalidate() { element = nullptr; }

protected:
    // The number of changes is the container's own, so that the cursor sees it grow.
    explicit ICnrCursor(const unsigned long& changes) : changes(&changes), knownChanges(changes) {}

    Boolean startAt(Element* newElement)
    {
        knownChanges = *changes;
        return moveTo(newElement);
    }
    Boolean moveTo(Element* newElement)
    {
        element = newElement;
        return element;
    }

private:
    Element* element = nullptr;
    const unsigned long* changes;
    unsigned long knownChanges;
};
