// Which objects a container has, and moving and copying them with all that is under them.
#include "icnrctl.hpp"
#include "icnrinfo.hpp"
#include "icoordsy.hpp"
#include "iexcept.hpp"
#include "iscrobar.hpp"
#include "objectrecords.h"
#include "windowwatch.h"
#include <algorithm>
#include <map>
#include <vector>

// A null object is reported under the name of the public method that was called. containsObject()
// and parentObject() use the pointer right after this call, so it has to come first.
static void requireObject(const ICnrObj* object, const char* condition, const ICaller& caller)
{
    if (!object)
        IException::assertParameter(condition, IExceptionLocation::in("icnrctl6", caller));
}

// ---- Queries

IBase::Boolean ICnrCtl::containsObject(const ICnrObj* object) const
{
    requireObject(object, "object!=0", "ICnrCtl::containsObject(const ICnrObj*) const");
    // Without a valid window the answer is false and no message is sent.
    return isValid() && sendEvent(CM_QUERYRECORDINFO, IRecordArray(*object), 1ul);
}

unsigned long ICnrCtl::objectCount() const { return containerInfo()->recordCount; }

IContainerObjectList ICnrCtl::objectList() const
{
    IContainerObjectList objects;
    // A new cursor stands before the first object, so next() alone walks through them all.
    ObjectCursor all(*this);
    while (ICnrObj* object = all.next())
        objects.add(object);
    return objects;
}

ICnrObj* ICnrCtl::objectAt(unsigned long position) const
{
    // The position counts in the order of the items. parentObject() sends the same message with a
    // record in place of the number and another order flag.
    return objectIn(
        sendEvent(CM_QUERYRECORD, position, countAndFlags(ORDER_POSITION, ORDER_OF_ITEMS)));
}

template <class Cursor>
static ICnrObj* currentOf(const Cursor& cursor, const ICaller& caller)
{
    // current() is asked only of a valid cursor. The caller's name is passed in so that the error
    // names the overload that was used.
    if (!cursor.isValid())
        IException::assertState("cursor.isValid()", IExceptionLocation::in("icnrctl6", caller));
    return cursor.current();
}
ICnrObj* ICnrCtl::objectAt(const ObjectCursor& cursor) const
{
    return currentOf(cursor, "ICnrCtl::objectAt(const ObjectCursor&) const");
}
ICnrObj* ICnrCtl::objectAt(const TextCursor& cursor) const
{
    return currentOf(cursor, "ICnrCtl::objectAt(const TextCursor&) const");
}

ICnrObj* ICnrCtl::parentObject(const ICnrObj* childObject) const
{
    requireObject(childObject, "childObject!=0", "ICnrCtl::parentObject(const ICnrObj*) const");
    return objectIn(sendEvent(CM_QUERYRECORD, childObject->recordCore(),
                              countAndFlags(ORDER_PARENT, ORDER_OF_ITEMS)));
}

IContainerObjectList ICnrCtl::immediateDescendentsOf(ICnrObj* parentObject) const
{
    requireObject(parentObject, "parentObject!=0",
                  "ICnrCtl::immediateDescendentsOf(ICnrObj*) const");
    IContainerObjectList objects;
    ObjectCursor children(*this, parentObject);
    // The flag is tested before the cursor is asked, so an object without it gives an empty list.
    while (ICnrObj* child = parentObject->is(ICnrObj::hasHadChildren) ? children.next() : nullptr)
        objects.add(child);
    return objects;
}

// moveObjectTo() and copyObjectTo() need each parent to stand in this list before its children,
// because they add the objects in the same order.
IContainerObjectList ICnrCtl::descendentsOf(ICnrObj* parentObject) const
{
    requireObject(parentObject, "parentObject!=0", "ICnrCtl::descendentsOf(ICnrObj*) const");
    IContainerObjectList objects;
    ObjectCursor descendants(*this, parentObject, true);
    while (ICnrObj* object =
               parentObject->is(ICnrObj::hasHadChildren) ? descendants.next() : nullptr)
        objects.add(object);
    return objects;
}

ICnrCtl& ICnrCtl::allObjectsDo(Iterator& iterator, Boolean includeDescendants)
{
    // Without a parent the cursor starts at the top of the container. An iterator ends the walk by
    // returning false, and the caller isn't told that it ended early.
    ObjectCursor objects(*this, nullptr, includeDescendants);
    while (ICnrObj* object = objects.next())
        if (!iterator.applyTo(object))
            break;
    return *this;
}

// Where icons lie only roughly apart, the last one that the control names is the nearest.
ICnrObj* ICnrCtl::objectUnderPoint(const IPoint& point) const
{
    const IPoint native = ICoordinateOrigin::toNative(point, size());
    const auto x = static_cast<std::int32_t>(native.x());
    auto y = static_cast<std::int32_t>(native.y());
    // This is taken off after the conversion, in native units: a point at native y 100 with a
    // scroll bar of 16 is searched for at 84.
    if (isDetailsView())
        y -= static_cast<std::int32_t>(IScrollBar::systemScrollBarWidth(false));
    constexpr std::uint32_t touched = 0x2000, topmostFirst = 0x8;
    // The message searches a rectangle, so the point becomes one of a single pixel: (40, 84) gives
    // {40, 84, 41, 85}.
    const RecordsInRect search{sizeof search, {x, y, x + 1, y + 1}, touched | topmostFirst};

    const auto ask = [&](const IEventData& from) {
        const IEventResult found = sendEvent(CM_QUERYRECORDFROMRECT, from, &search);
        // All bits set means failure, while 0 means that nothing more was found, which is a normal
        // answer and ends the loop below.
        if (found == ~0ul)
            IException::throwGUIError(
                "CM_QUERYRECORDFROMRECT",
                IExceptionLocation::in("icnrctl6",
                                       "ICnrCtl::objectUnderPoint(const IPoint&) const"));
        return found;
    };
    IEventResult found = ask(CONTAINER_FIRST);
    // Each answer is where the next question starts. With the answers A, B and 0 the loop leaves B
    // in found; if the first answer is 0 it doesn't run. Otherwise the first answer counts.
    if (isIconView() && style() & autoPosition.windowBits())
        for (IEventResult next = found; next; next = ask(next))
            found = next;
    return objectIn(found);
}

// ---- Moving and copying

// Nothing is drawn until all objects are in their places. Observers may delete the container.
class ICnrCtl::RefreshPause
{
public:
    // Both states are read before disableRefresh() changes them. When one container is source and
    // target, the second pause finds the refresh already off and leaves it off at its end; the
    // first, destroyed last, turns it on again.
    explicit RefreshPause(ICnrCtl& container)
        : container(container), watch(container), wasOn(!container.isRefreshDisabled),
          wasShowing(container.mayRedraw())
    {
        container.disableRefresh();
    }
    RefreshPause(const RefreshPause&) = delete;
    RefreshPause& operator=(const RefreshPause&) = delete;
    ~RefreshPause()
    {
        // This must be the first test, since the reference leads nowhere once the container is
        // deleted.
        if (isOver())
            return;
        container.enableRefresh(wasOn);
        if (!wasShowing)
            return;
        // An exception that left a destructor would end the program.
        try {
            container.refresh(false);
        } catch (const IException&) { // it is logged
        }
    }

    bool isOver() const { return watch.isGone(); }

private:
    ICnrCtl& container;
    const IWindowWatch watch;
    bool wasOn, wasShowing;
};

static bool contains(const IContainerObjectList& objects, const ICnrObj* object)
{
    return std::ranges::find(objects, object) != objects.end();
}

IBase::Boolean ICnrCtl::isMoveValid(ICnrObj* moveObject, ICnrObj* newParent, ICnrCtl* target,
                                    ICnrObj* afterObject)
{
    ICnrCtl& goal = target ? *target : *this;
    // The null test comes first because containsObject() reports a null object as an error,
    // whereas here it is just an invalid move.
    if (!moveObject || !containsObject(moveObject) || afterObject == moveObject)
        return false;
    if ((afterObject && !goal.containsObject(afterObject)) ||
        (newParent && !goal.containsObject(newParent)))
        return false;
    // The neighbour decides the parent. If afterObject lies under P, newParent may be null or P,
    // but any other is refused.
    ICnrObj* parent = afterObject ? goal.parentObject(afterObject) : newParent;
    if (newParent && parent != newParent)
        return false;

    const IContainerObjectList descendants = descendentsOf(moveObject);
    // An object can't go below itself. With A over B over C, moving A under C is refused since C
    // is among A's descendants; moving C under A is allowed. The list doesn't hold A itself, hence
    // the separate comparison.
    if (&goal == this)
        return parent != moveObject && !contains(descendants, parent);
    // An object can be in several containers, so neither it nor anything under it may already be
    // in the target.
    return !goal.containsObject(moveObject) &&
           std::ranges::none_of(descendants,
                                [&](ICnrObj* object) { return goal.containsObject(object); });
}

// Without a position the container finds a place.
static void placeIcon(const ICnrObj& object, const IPoint& position, const ICnrCtl& container)
{
    // The zero point is passed on unconverted, because the conversion could turn it into a real
    // place. Only the record is written here, so the callers do this before they add the object.
    const IPoint native =
        position == IPoint() ? position : ICoordinateOrigin::toNative(position, container.size());
    object.recordCore()->position = {static_cast<std::int32_t>(native.x()),
                                     static_cast<std::int32_t>(native.y())};
}

IBase::Boolean ICnrCtl::moveObjectTo(ICnrObj* moveObject, ICnrObj* newParent, ICnrCtl* target,
                                     ICnrObj* afterObject, const IPoint& iconPosition)
{
    requireObject(moveObject, "moveObject!=0",
                  "ICnrCtl::moveObjectTo(ICnrObj*,ICnrObj*,ICnrCtl*,ICnrObj*,const IPoint&)");
    if (!isMoveValid(moveObject, newParent, target, afterObject))
        return false;
    ICnrCtl& goal = target ? *target : *this;
    // What must be known of a descendant to put it back: this container can tell its parent and
    // whether it is open only until the removal.
    struct Branch
    {
        ICnrObj *object, *parent;
        bool isOpen;
    };
    std::vector<Branch> branches;
    for (ICnrObj* object : descendentsOf(moveObject))
        branches.push_back({object, parentObject(object), isExpanded(object)});
    const bool isOpen = isExpanded(moveObject);

    // The pauses begin before the first change, so their watches notice a container that is
    // deleted during it. After the removal only the target is used, which is why only that one is
    // tested.
    const RefreshPause here(*this), there(goal);
    removeObject(moveObject, false);
    if (there.isOver())
        return false;
    if (&goal != this || iconPosition != IPoint()) // else it stays where it is among icons
        placeIcon(*moveObject, iconPosition, goal);
    goal.addObjectAfter(moveObject, afterObject, newParent);
    // Who has no children yet opens with the first one.
    if (isOpen && !there.isOver())
        goal.expand(moveObject);
    // Each parent is already in place when its children come. Adding and expanding can both end
    // the target, so it is tested before each. With A open over B closed over C, A is opened, then
    // B is added, then C under B, which stays closed.
    for (const Branch& branch : branches) {
        if (!there.isOver())
            goal.addObject(branch.object, branch.parent);
        if (branch.isOpen && !there.isOver())
            goal.expand(branch.object);
    }
    return true;
}

ICnrObj* ICnrCtl::copyObjectTo(ICnrObj* copyObject, ICnrObj* newParent, ICnrCtl* target,
                               ICnrObj* afterObject, const IPoint& iconPosition)
{
    static const char function[] =
        "ICnrCtl::copyObjectTo(ICnrObj*,ICnrObj*,ICnrCtl*,ICnrObj*,const IPoint&)";
    requireObject(copyObject, "copyObject!=0", function);
    ICnrCtl& goal = target ? *target : *this;
    // The list is made before the copy is added. So A with B under it can be copied under A
    // itself, and the new objects aren't copied in turn.
    const IContainerObjectList descendants = descendentsOf(copyObject);

    const RefreshPause here(*this), there(goal);
    ICnrObj* copy = copyObject->objectCopy();
    requireObject(copy, "objectCopy()!=0", function);
    placeIcon(*copy, iconPosition, goal);
    // afterObject counts only where no parent is given.
    if (newParent)
        goal.addObject(copy, newParent);
    else
        goal.addObjectAfter(copy, afterObject);

    // Leads from each original to its copy and starts with the top one. With A over B over C, B
    // finds the copy of A here, is entered itself, and C then finds the copy of B.
    std::map<const ICnrObj*, ICnrObj*> copies{{copyObject, copy}};
    for (ICnrObj* object : descendants) {
        // Both are needed for the next step: this container names the parent, the target takes the
        // copy.
        if (here.isOver() || there.isOver())
            break;
        ICnrObj* parentsCopy = copies.at(parentObject(object));
        goal.addObject(copies[object] = object->objectCopy(), parentsCopy);
    }
    // If only the source has gone, the copy is returned with the descendants that were copied
    // until then.
    return there.isOver() ? nullptr : copy;
}
