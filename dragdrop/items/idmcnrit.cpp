#include "idmcnrit.hpp"
#include "icnrctl.hpp"
#include "icnrobj.hpp"
#include "icoordsy.hpp"
#include "idmimage.hpp"
#include "idmsrcop.hpp"
#include "idmtgtev.hpp"
#include "idmtgtop.hpp"
#include "iexcept.hpp"
#include "librarymessages.h"
#include "platform/services/drag.h"

IDMCnrItem::IDMCnrItem(ICnrCtl* container, ICnrObj* object, IDMSourceOperation* operation,
                       const IPoint& offset)
    : IDMItem(operation, IDM::containerObject, copyable | moveable, noAttributes),
      container(container), original(object)
{
    object->set(ICnrObj::wasDragged);
    setObject(object);
    setRMFs(rmfFrom(IDM::rmLibrary, processFormat()));
    setImage(IDMImage(object->icon(), offset));
    setImageOffset(offset);
}

IDMCnrItem::IDMCnrItem(const Handle& item)
    : IDMItem(item), container(dynamic_cast<ICnrCtl*>(sourceWindow()))
{
    // Only objects of this process's containers can be fetched.
    const IString ways = container ? rmfFrom(IDM::rmLibrary, processFormat()) : IString();
    setRMFs(matchingRMFs(normalizedRMFs(IString::change(rmfs(), " ", "")), ways));
    // The system's record has no room for that of an icon far from the pointer.
    if (const Handle source = sourceItemFor(item))
        setImageOffset(source->imageOffset());
}

unsigned long IDMCnrItem::sourceContainerId() const
{
    const ICnrCtl* const from = sourceContainer();
    return from ? from->id() : 0;
}

// Rows lie closer to each other than icons. Where they become some, those that are dragged along
// lie in columns below and beside the first.
static IPoint placeAmongIcons(const ICnrCtl& rows, long number)
{
    constexpr long inColumn = 5;
    const long letter = rows.characterSize().height();
    const ISize icon = rows.iconSize().maximum({2 * letter, 2 * letter}); // 0: the usual one
    return {number / inColumn * (icon.width() + 4 * letter),
            -(number % inColumn) * (icon.height() + 3 * letter)};
}

IBase::Boolean IDMCnrItem::generateSourceItems(IDMSourceOperation* operation)
{
    ICnrObj* const first = operation->containerObject();
    auto* const container = dynamic_cast<ICnrCtl*>(operation->sourceWindow());
    if (!first || !container)
        return false;
    const IPoint grip = operation->pointerOffset();
    auto* const gripped = new IDMCnrItem(container, first, operation, grip);
    operation->addItem(gripped);
    if (container->isSelected(first)) {
        const auto placeOf = [=](const ICnrObj* object) {
            return ICoordinateOrigin::toNative(container->iconRectangle(object), container->size())
                .bottomLeft();
        };
        ICnrCtl::ObjectCursor selected(*container, ICnrCtl::ObjectCursor::selected);
        while (ICnrObj* object = selected.next())
            if (object == first)
                gripped->numberInFront = operation->numberOfItems() - 1;
            else {
                auto* const other = new IDMCnrItem(container, object, operation,
                                                   grip + placeOf(object) - placeOf(first));
                gripped->hasCompany = other->hasCompany = true;
                if (!container->isIconView(true))
                    other->setImageOffset(grip +
                                          placeAmongIcons(*container, operation->numberOfItems()));
                operation->addItem(other);
            }
    }
    operation->setImageStyle(IDMSourceOperation::allImages);
    return true;
}

// The program may have deleted it during the drag, and made another one in its memory.
bool IDMCnrItem::hasLostObject() const
{
    return original && object() == original &&
           (!IWindow::isWindowObject(container) || !container->containsObject(original) ||
            !original->is(ICnrObj::wasDragged));
}

bool IDMCnrItem::isObjectGone(const Handle& item)
{
    const Handle source = sourceItemFor(item);
    const auto* const dragged = source ? dynamic_cast<const IDMCnrItem*>(&*source) : nullptr;
    return dragged && dragged->hasLostObject();
}

// Null when the program made another kind of item there.
IDMCnrItem* IDMCnrItem::itemAtSource()
{
    const Handle source = sourceItemFor(Handle::sharing(this));
    return source ? dynamic_cast<IDMCnrItem*>(&*source) : nullptr;
}

static bool arrangesIcons(const ICnrCtl& container)
{
    return container.isIconView(true) && container.style() & ICnrCtl::autoPosition.windowBits();
}

// Icons that a container arranges have an order, as rows do. All that is dropped together goes
// behind the last one in front of the pointer that isn't dragged itself.
static void goBehindIcon(IDMTargetOperation& operation, const ICnrCtl& target,
                         const ICnrObj& dragged, IDMTargetDropEvent& event)
{
    if (!arrangesIcons(target) || operation.hasPlacement(IDMTargetOperation::afterObject))
        return;
    PelPoint pointer = event.dropPosition().asPOINTL();
    WinMapWindowPoints(WINDOW_DESKTOP, target.handle(), &pointer, 1);
    const bool isInside = operation.sourceWindow() == &target;
    const bool isOne = operation.numberOfItems() == 1;
    // A row reaches down to the next one, also below short names. The ground below all is the end.
    ICnrObj *front = nullptr, *last = nullptr, *icon;
    IRectangle row;
    ICnrCtl::ObjectCursor icons(target, static_cast<const ICnrObj*>(nullptr));
    while ((icon = icons.next())) {
        if (!target.isVisible(icon))
            continue;
        const IRectangle place =
            ICoordinateOrigin::toNative(target.iconRectangle(icon, true), target.size());
        if (place.top() < pointer.y)
            break;
        if (place.top() != row.top()) {
            front = last;
            row = place;
        }
        row |= place;
        if (isInside && (isOne ? icon == &dragged : target.isSelected(icon)))
            continue;
        last = icon;
        if (place.center().x() < pointer.x)
            front = icon;
    }
    if (!icon && pointer.y < row.bottom())
        front = last;
    operation.setContainerObject(front);
    operation.setPlacement(IDMTargetOperation::afterObject);
}

// Where in the target's tree and order the object goes.
struct IDMCnrItem::Place
{
    ICnrObj *parent = nullptr, *before = nullptr;
};

IDMCnrItem::Place IDMCnrItem::placeIn(const ICnrCtl& target)
{
    const IDMTargetOperation& operation = *targetOperation();
    Place place;
    if (target.isTreeView())
        place.parent = operation.containerObject();
    else if (operation.isDragAfter() || arrangesIcons(target))
        place.before = operation.containerObject();
    // Objects that are dragged together come last to first, each to the same place. The one under
    // the pointer comes at the end, and goes behind those that were in front of it.
    const IDMCnrItem* const source = itemAtSource();
    ICnrCtl::ObjectCursor sibling(target, static_cast<const ICnrObj*>(place.parent));
    if (place.before)
        sibling.setCurrent(place.before);
    for (unsigned left = source ? source->numberInFront : 0; left && sibling.setToNext(); --left)
        place.before = sibling.current();
    return place;
}

// What has moved within its container stays selected, and the cursor on it.
void IDMCnrItem::moveTo(ICnrCtl& target, ICnrObj& dragged, const IPoint& position)
{
    const bool isInside = &target == container;
    if (isInside && target.isIconView(true)) {
        if (target.parentObject(&dragged)) // it is selected, but out of sight
            return;
        if (!arrangesIcons(target)) {
            target.moveIconTo(&dragged, position);
            return;
        }
    }
    const bool wasSelected = container->isSelected(&dragged);
    const bool wasCursored = container->isCursored(&dragged);
    const auto [parent, before] = placeIn(target);
    container->moveObjectTo(&dragged, parent, &target, before, position);
    const auto isThere = [&] {
        return isInside && targetOperation()->targetWindow() == &target &&
               target.containsObject(&dragged);
    };
    if (wasSelected && isThere())
        target.setSelected(&dragged);
    if (wasCursored && isThere())
        target.setCursor(&dragged);
}

// The user may want to copy what the program's class can't.
bool IDMCnrItem::copyTo(ICnrCtl& target, ICnrObj& dragged, const IPoint& place)
{
    const auto [parent, before] = placeIn(target);
    try {
        ICnrObj* const copy = container->copyObjectTo(&dragged, parent, &target, before, place);
        setObject(copy);
        // Copies below another object go to the end, where the last of several came first.
        if (copy && parent)
            target.moveObjectTo(copy, parent, nullptr, before, place);
        return true;
    } catch (const IException&) { // it is logged
        return false;
    }
}

// Several rows can't go behind one of themselves, but behind what is in front of it.
static void leaveSelection(IDMTargetOperation& operation, const ICnrCtl& container)
{
    ICnrObj* const under = operation.containerObject();
    if (operation.numberOfItems() == 1 || !operation.isDragAfter() ||
        operation.operation() == IDMOperation::copy || !under || !container.containsObject(under))
        return;
    ICnrCtl::ObjectCursor row(container, container.parentObject(under));
    row.setCurrent(under);
    while (row.isValid() && container.isSelected(row.current()))
        row.setToPrevious();
    operation.setContainerObject(row.current());
}

IBase::Boolean IDMCnrItem::targetDrop(IDMTargetDropEvent& event)
{
    auto* const dragged = static_cast<ICnrObj*>(object());
    if (!dragged)
        IException::throwLibraryError(
            LibraryMessage::dropWithoutObject,
            IExceptionLocation::in("idmcnrit", "IDMCnrItem::targetDrop(IDMTargetDropEvent&)", 285));
    IDMTargetOperation& operation = *targetOperation();
    auto* const target = dynamic_cast<ICnrCtl*>(operation.targetWindow());
    if (target && target == container)
        leaveSelection(operation, *target);
    const ICnrObj* const under = operation.containerObject();
    // One of several goes along also where it lies under the pointer, unless into itself.
    const IDMCnrItem* const source = itemAtSource();
    const bool goesAlong =
        source && source->hasCompany && target && target == container && !target->isTreeView();
    if (!target || !container || (dragged == under && !goesAlong))
        return false;
    // The program may have deleted any of them during the drag.
    if (container != sourceWindow() || !container->containsObject(dragged) ||
        (under && !target->containsObject(under)))
        return false;

    // What is dropped among rows or in a tree was given no place among icons.
    const IPoint place =
        target->isIconView(true) ? operation.dropPosition(Handle::sharing(this), event) : IPoint();
    goBehindIcon(operation, *target, *dragged, event);
    switch (operation.operation()) {
    case IDMOperation::move:
    case IDMOperation::drag:
        moveTo(*target, *dragged, place);
        return true;
    case IDMOperation::copy:
        return copyTo(*target, *dragged, place);
    default:
        return false;
    }
}
