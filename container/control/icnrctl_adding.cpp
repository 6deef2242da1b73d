// Objects come into containers and leave them.
#include "allcontainers.h"
#include "icnrallo.hpp"
#include "icnrctl.hpp"
#include "iexcept.hpp"
#include "objectrecords.h"
#include "platform/window/window.h"
#include "windowwatch.h"
#include <vector>

// ---- Adding

static unsigned long placeBehind(const ICnrObj* object)
{
    return object ? reinterpret_cast<unsigned long>(object->recordCore()) : CONTAINER_FIRST;
}

void ICnrCtl::insert(RecordCore* record, std::uint32_t count, unsigned long order,
                     ICnrObj* parentObject, bool redraws, const ICaller& caller)
{
    std::vector<RecordCore*> records;
    for (; records.size() < count; record = record->next)
        records.push_back(record);
    if (parentObject) {
        parentObject->set(ICnrObj::hasHadChildren);
        for (RecordCore* child : records)
            child->position = {NOT_PLACED, NOT_PLACED};
    }
    const RecordInsertion how{.size = sizeof how,
                              .order = order,
                              .parent = parentObject ? parentObject->recordCore() : nullptr,
                              .invalidate = redraws && mayRedraw(),
                              .zOrder = 1,
                              .count = count};
    if (!sendEvent(CM_INSERTRECORD, records.front(), &how))
        IException::throwGUIError("CM_INSERTRECORD", IExceptionLocation::in("icnrctl6", caller));
    for (RecordCore* inserted : records)
        objectIn(inserted)->increaseUseCount();
    objectChanges += count;
    notifyObservers(INotificationEvent(addId, *this, true, count));
}

ICnrCtl& ICnrCtl::insert(const ICnrObj* newObject, unsigned long order, ICnrObj* parentObject,
                         const ICaller& caller)
{
    if (!newObject)
        IException::assertParameter("newObject!=0", IExceptionLocation::in("icnrctl6", caller));
    insert(newObject->recordCore(), 1, order, parentObject, newObject->isRefreshOn(), caller);
    return *this;
}

ICnrCtl& ICnrCtl::insert(ICnrAllocator& allocator, unsigned long order, ICnrObj* parentObject,
                         const ICaller& caller)
{
    if (allocator.taken) {
        insert(allocator.first, allocator.taken, order, parentObject, true, caller);
        allocator.startBatch();
    }
    return *this;
}

ICnrCtl& ICnrCtl::addObject(const ICnrObj* newObject, ICnrObj* parentObject)
{
    return insert(newObject, CONTAINER_END, parentObject,
                  "ICnrCtl::addObject(const ICnrObj*,ICnrObj*)");
}
ICnrCtl& ICnrCtl::addObjectAfter(const ICnrObj* newObject, const ICnrObj* afterObject,
                                 ICnrObj* parentObject)
{
    return insert(newObject, placeBehind(afterObject), parentObject,
                  "ICnrCtl::addObjectAfter(const ICnrObj*,const ICnrObj*,ICnrObj*)");
}
ICnrCtl& ICnrCtl::addObjects(ICnrAllocator& allocator, ICnrObj* parentObject)
{
    return insert(allocator, CONTAINER_END, parentObject,
                  "ICnrCtl::addObjects(ICnrAllocator&,ICnrObj*)");
}
ICnrCtl& ICnrCtl::addObjectsAfter(ICnrAllocator& allocator, const ICnrObj* afterObject,
                                  ICnrObj* parentObject)
{
    return insert(allocator, placeBehind(afterObject), parentObject,
                  "ICnrCtl::addObjectsAfter(ICnrAllocator&,const ICnrObj*,ICnrObj*)");
}

// ---- Removing

// Without an object: all. False when the object isn't here.
bool ICnrCtl::remove(const ICnrObj* object, unsigned flags)
{
    const unsigned count = object ? 1 : 0;
    RecordCore* const record = object ? object->recordCore() : nullptr;
    const IEventData records = object ? IEventData(&record) : IEventData();
    if (sendEvent(CM_REMOVERECORD, records, countAndFlags(count, flags)) == ~0ul)
        return false;
    ++objectChanges;
    notifyObservers(INotificationEvent(removeId, *this, true, count));
    return true;
}

ICnrCtl& ICnrCtl::removeObject(ICnrObj* object, Boolean fromAllContainers)
{
    if (!object)
        IException::assertParameter(
            "newObject!=0",
            IExceptionLocation::in("icnrctl0", "ICnrCtl::removeObject(ICnrObj*,IBase::Boolean)"));
    if (fromAllContainers) {
        ICnrCtlSet::forEachWith(object,
                                [=](ICnrCtl& container) { container.removeObject(object, false); });
        return *this;
    }
    if (!containsObject(object))
        return *this;
    if (object->is(ICnrObj::hasHadChildren)) {
        ObjectCursor descendants(*this, object, true);
        while (ICnrObj* descendant = descendants.next())
            descendant->decreaseUseCount();
    }
    const bool redraws = !isRefreshDisabled && object->isRefreshOn();
    object->decreaseUseCount(); // before observers hear of it, who may delete the object
    remove(object, bitsIf(redraws, CHANGE_REDRAW));
    return *this;
}

static bool isWithin(const ICnrCtl& container, const ICnrObj* object, const ICnrObj* outer)
{
    while (object && object != outer)
        object = container.parentObject(object);
    return object;
}

// The cursor goes on first, as nothing follows what is no longer there: to the next object that
// doesn't leave as well.
template <class Cursor>
static void removeAt(ICnrCtl& container, Cursor& cursor, const ICaller& caller)
{
    if (!cursor.isValid())
        IException::assertState("cursor.isValid()", IExceptionLocation::in("icnrctl6", caller));
    ICnrObj* object = cursor.current();
    ICnrObj* next = cursor.next();
    while (isWithin(container, next, object))
        next = cursor.next();
    const IWindowWatch watch(container);
    container.removeObject(object, false);
    if (next && !watch.isGone() && container.containsObject(next))
        cursor.setCurrent(next); // an observer may have deleted either
}

ICnrCtl& ICnrCtl::removeObjectAt(ObjectCursor& cursor)
{
    removeAt(*this, cursor, "ICnrCtl::removeObjectAt(ObjectCursor&)");
    return *this;
}
ICnrCtl& ICnrCtl::removeObjectAt(TextCursor& cursor)
{
    removeAt(*this, cursor, "ICnrCtl::removeObjectAt(TextCursor&)");
    return *this;
}

// Where only one object can be selected, the next one that is was not meant.
template <class Action>
static bool withSelected(const ICnrCtl& container, const Action& action)
{
    ICnrCtl::ObjectCursor selected(container, ICnrCtl::ObjectCursor::selected);
    const IWindowWatch watch(container);
    bool hasAny = false;
    while (ICnrObj* object = selected.first()) {
        hasAny = true;
        action(object);
        if (watch.isGone()) // it may go with an object
            return false;
        if (container.isSingleSelection() || container.isTreeView())
            break;
    }
    return hasAny;
}

ICnrCtl& ICnrCtl::removeSelectedObjects()
{
    const bool hadAny =
        withSelected(*this, [this](ICnrObj* object) { removeObject(object, false); });
    if (hadAny && mayRedraw())
        refresh(false);
    return *this;
}

ICnrCtl& ICnrCtl::deleteSelectedObjects()
{
    withSelected(*this, [this](ICnrObj* object) {
        object->disableRefresh(); // one for all of them follows
        object->endIn(*this);
    });
    refreshPending();
    return *this;
}

ICnrCtl& ICnrCtl::removeAllObjects()
{
    ObjectCursor all(*this);
    while (ICnrObj* object = all.next())
        object->decreaseUseCount();
    remove(nullptr, bitsIf(!isRefreshDisabled, CHANGE_REDRAW));
    return *this;
}

ICnrCtl& ICnrCtl::deleteAllObjects()
{
    const IWindowWatch self(*this);
    if (extendedStyle() & objectsNotShared.extendedBits()) {
        sendEvent(CM_FILTER, reinterpret_cast<const void*>(deleteObject), this);
        if (self.isGone()) // it may go with an object
            return *this;
        remove(nullptr, CHANGE_FREE | bitsIf(mayRedraw(), CHANGE_REDRAW));
        return *this;
    }
    ObjectCursor all(*this);
    while (ICnrObj* object = self.isGone() ? nullptr : all.first())
        object->endIn(*this);
    refreshPending();
    return *this;
}
