/*
 * Walks through the objects of a container by asking the window system for each step. A cursor
 * goes either by emphasis, when filter is set, or by order, through the children of a parent, a
 * whole tree or the items as they lie on top of each other. The setTo methods choose the way and
 * hand the object found, or null, to startAt or moveTo of the base class. The base class also gets
 * the container's objectChanges.
 */
#include "icnrctl.hpp"
#include "iexcept.hpp"
#include "objectrecords.h"

using Cursor = ICnrCtl::ObjectCursor;

Cursor::ObjectCursor(const ICnrCtl& container, unsigned long emphasis, Boolean topmostFirst)
    : ICnrCursor(container.objectChanges), container(&container), isByDepth(topmostFirst)
{
    // The flags add up, and going backwards an object needs all of them. With none, filter stays 0
    // and the cursor goes by order instead.
    if (emphasis & cursored)
        filter |= RECORD_CURSORED;
    if (emphasis & inUse)
        filter |= RECORD_INUSE;
    if (emphasis & selected)
        filter |= RECORD_SELECTED;
}

Cursor::ObjectCursor(const ICnrCtl& container, const ICnrObj* parent, Boolean allDescendants)
    : ICnrCursor(container.objectChanges), container(&container), parent(parent),
      isWholeTree(allDescendants)
{}

void Cursor::setCurrent(const ICnrObj* object)
{
    // A foreign object has to be refused here, since later steps ask the window system for
    // neighbours of its record.
    if (!container->containsObject(object))
        IException::assertParameter(
            "pcnrctlClOwner->containsObject(currentObject)",
            IExceptionLocation::in("icnrocur",
                                   "ICnrCtl::ObjectCursor::setCurrent(const ICnrObj*)"));
    ICnrCursor::setCurrent(object);
}

// ---- Questions to the window system

ICnrObj* Cursor::ask(const ICnrObj* object, unsigned command) const
{
    // Null stands for no record, as the questions for the first and last object of the container
    // need none.
    const RecordCore* record = object ? recordBefore(object) : nullptr;
    return objectIn(
        container->sendEvent(CM_QUERYRECORD, record,
                             countAndFlags(command, isByDepth ? ORDER_OF_DEPTH : ORDER_OF_ITEMS)));
}

ICnrObj* Cursor::withEmphasis(const ICnrObj* after) const
{
    const IEventData from = after ? IEventData(recordBefore(after)) : IEventData(CONTAINER_FIRST);
    return objectIn(container->sendEvent(CM_QUERYRECORDEMPHASIS, from, filter));
}

// The nearest one before the place of a cursor for all objects.
ICnrObj* Cursor::withEmphasisBefore(ObjectCursor& all) const
{
    while (ICnrObj* object = all.previous())
        if ((container->attributes(object) & filter) == filter)
            return object;
    return nullptr;
}

// ---- The tree, parents first

ICnrObj* Cursor::nextObject(const ICnrObj* object) const
{
    if (ICnrObj* child = ask(object, ORDER_FIRSTCHILD))
        return child;
    // Without children, the way leads to the next sibling, or to that of the nearest ancestor that
    // has one. Let P have the children A and B, and A the child A1: A leads to A1, A1 by way of A
    // to B, and B up to P, where the walk ends. Without a parent it ends above the topmost
    // objects.
    for (; object && object != parent; object = ask(object, ORDER_PARENT))
        if (ICnrObj* sibling = ask(object, ORDER_NEXT))
            return sibling;
    return nullptr;
}

ICnrObj* Cursor::previousObject(const ICnrObj* object) const
{
    // This mirrors nextObject: in the same tree, B leads back to A1, the last object below its
    // sibling A, and A1 to its parent A.
    if (const ICnrObj* sibling = ask(object, ORDER_PREVIOUS))
        return lastDescendant(sibling);
    ICnrObj* above = ask(object, ORDER_PARENT);
    // The parent itself isn't part of the walk, so its first child has nothing before it.
    return above == parent ? nullptr : above;
}

ICnrObj* Cursor::lastDescendant(const ICnrObj* object) const
{
    // Null is passed through, so that setToLast can call this for an empty container.
    while (const ICnrObj* child = object ? ask(object, ORDER_LASTCHILD) : nullptr)
        object = child;
    return const_cast<ICnrObj*>(object);
}

// ---- Moving

IBase::Boolean Cursor::setToFirst()
{
    return startAt(filter   ? withEmphasis(nullptr)
                   : parent ? ask(parent, ORDER_FIRSTCHILD)
                            : ask(nullptr, ORDER_FIRST));
}

IBase::Boolean Cursor::setToNext()
{
    const ICnrObj* object = ICnrCursor::current();
    // Without a current object, going on means starting at the first one; setToPrevious likewise
    // starts at the last.
    if (!object)
        return setToFirst();
    return moveTo(filter                      ? withEmphasis(object)
                  : isWholeTree && !isByDepth ? nextObject(object)
                                              : ask(object, ORDER_NEXT));
}

IBase::Boolean Cursor::setToLast()
{
    // The search by emphasis only runs forwards here. So a second cursor without a filter goes
    // backwards through the objects, and each one's attributes are checked.
    if (filter) {
        ObjectCursor all(*container);
        return startAt(withEmphasisBefore(all));
    }
    ICnrObj* last = parent ? ask(parent, ORDER_LASTCHILD) : ask(nullptr, ORDER_LAST);
    return startAt(isWholeTree && !isByDepth ? lastDescendant(last) : last);
}

IBase::Boolean Cursor::setToPrevious()
{
    const ICnrObj* object = ICnrCursor::current();
    if (!object)
        return setToLast();
    if (filter) {
        ObjectCursor all(*container);
        // The second cursor starts at the current object, and its first step already leaves it, so
        // the same object isn't found again.
        all.setCurrent(object);
        return moveTo(withEmphasisBefore(all));
    }
    return moveTo(isWholeTree && !isByDepth ? previousObject(object) : ask(object, ORDER_PREVIOUS));
}
