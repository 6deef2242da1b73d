/*
 * Holds what the target knows of a drag over one of its windows: the items, the operation, the
 * places for dropped objects and the transfer records. One handle for the whole process names the
 * current operation. instanceFor() refreshes it while the same drag stays over the same window and
 * otherwise clears it, so that the caller makes a new one. Places are worked out during the drop
 * in native coordinates and converted for the application at the end.
 */
#include "idmtgtop.hpp"
#include "icnrctl.hpp"
#include "icoordsy.hpp"
#include "idmcnrit.hpp"
#include "idmprov.hpp"
#include "idmtgtev.hpp"
#include "iexcept.hpp"
#include "librarymessages.h"
#include "platform/services/drag.h"
#include <algorithm>

static IDMTargetOperation::Handle& current()
{
    // Never deleted, so no destructor runs for it at program exit, when things that an operation
    // needs may already be gone.
    static auto& only = *new IDMTargetOperation::Handle;
    return only;
}

IDMTargetOperation::Handle IDMTargetOperation::targetOperation() { return current(); }
void IDMTargetOperation::setTargetOperation(const Handle& operation)
{
    // Keeps the former operation until the new one is in place. If this was its last handle, its
    // destructor runs when the current one has already changed.
    const Handle old = std::exchange(current(), operation);
}

IDMTargetOperation::IDMTargetOperation(IDMTargetEnterEvent& event)
{
    constexpr const char* here = "IDMTargetOperation::IDMTargetOperation(IDMTargetEnterEvent&)";
    setTargetWindowHandle(event.controlHandle());
    setDragInfo(event.dragInfo());
    const IDMDragAccess drag(dragInfo(), here, 1141);
    update(event, drag);
    setSourceWindowHandle(drag->source);
    dragNumber = drag->number;

    IDMItemProvider* provider = IDMItemProvider::providerFor(event.controlWindow());
    // The drag information counts from 0, the operation's items from 1. A null pointer marks the
    // end.
    for (uint32_t index = 0; DragItem* next = DrgQueryDragitemPtr(dragInfo(), index); ++index) {
        IDMItem::Handle item = new IDMItem(this, next);
        // The provider is not asked about an object that is gone. The plain item still joins the
        // operation, where the target handler finds it and answers neverDrop.
        if (!IDMCnrItem::isObjectGone(item))
            item = provider->targetItemFor(item);
        if (!item)
            IException::throwLibraryError(LibraryMessage::dropKindRefused,
                                          IExceptionLocation::in("idmoper", here, 1202));
        addItem(item);
    }
}

IDMTargetOperation::~IDMTargetOperation()
{
    // Without a drop the drag information is not this operation's to free. The strings go first,
    // since their handles are found through the information.
    if (!wasDropped)
        return;
    DrgDeleteDraginfoStrHandles(dragInfo());
    DrgFreeDraginfo(dragInfo());
}

void IDMTargetOperation::update(IDMTargetEnterEvent& event, const IDMDragAccess& drag)
{
    setPosition(drag->position);
    setOperation(drag->operation);
    isAfter = event.isDragAfter();
    // Set anew at each move of the pointer, so a placement chosen with setPlacement() lasts until
    // the next one.
    placement = isAfter ? afterObject : atPointer;
    view.reset();
    setContainerObject(event.containerObject());
}

IDMTargetOperation::Handle IDMTargetOperation::instanceFor(IDMTargetEnterEvent& event)
{
    Handle operation = targetOperation();
    if (!operation)
        return {};
    const IDMDragAccess drag(event.dragInfo(),
                             "IDMTargetOperation::instanceFor(IDMTargetEnterEvent&)", 1304);
    // Its source or the window that the pointer was over may have gone, or its drop failed
    // half-way.
    if (operation->dragNumber != drag->number ||
        operation->targetWindowHandle() != event.controlHandle()) {
        operation->removeAllItems();
        setTargetOperation({});
        return {};
    }
    operation->update(event, drag);
    return operation;
}

// Once it has succeeded, the access is not repeated. If it fails, the flag stays false and the
// destructor frees nothing.
void IDMTargetOperation::setDropped() { wasDropped = wasDropped || DrgAccessDraginfo(dragInfo()); }

// All of this counts upwards, as the window system does.
IPoint IDMTargetOperation::dropPosition(const IDMItem::Handle& item, IDMTargetDropEvent& event)
{
    const auto* container = dynamic_cast<const ICnrCtl*>(event.containerWindow());
    if (!container)
        return {};
    const auto native = [&](const IRectangle& rectangle) {
        return ICoordinateOrigin::toNative(rectangle, container->size());
    };
    if (!view) { // once for all items: the container lays out all its icons for it
        view = native(container->workspaceRectangle());
        PelPoint pointer = event.dropPosition().asPOINTL();
        WinMapWindowPoints(WINDOW_DESKTOP, container->handle(), &pointer, 1);
        // Moves the pointer from the window's coordinates into the workspace's. With the pointer
        // at (50, 40), the view's lower left corner at (200, -300) and the window rectangle's at
        // (10, 5), start is (240, -265).
        start = IPoint(pointer) + view->bottomLeft() -
                native(container->windowRectangle()).bottomLeft();
    }
    // Here the item's own image offset decides, so several items keep their arrangement around the
    // pointer. The running offset is neither used nor changed.
    if (hasPlacement(atPointer))
        return ICoordinateOrigin::toApplication(start + item->imageOffset(), container->size());

    const IRectangle object = containerObject()
                                  ? native(container->iconRectangle(containerObject(), true))
                                  : IRectangle();
    const bool isDown = hasPlacement(downwards), isFromFirst = hasPlacement(fromFirstObject);
    IPoint place = start + nextPlace;
    // Starts a new column or row when the object no longer fits the view. Say the view spans x
    // from 0 to 300, start is at 100 and the width is 80: the objects go to 100 and 180, and the
    // third would end at 340. Its offset becomes -100, which puts it at 0, one height lower; with
    // fromFirstObject it becomes 0 and the row begins at 100 again. Downwards, y is already the
    // object's lower edge, so no height is added in the test.
    if (hasPlacement(afterObject) && isDown && place.y() < view->bottom())
        nextPlace = {nextPlace.x() + object.width(),
                     isFromFirst ? 0 : view->top() - object.height() - start.y()};
    else if (hasPlacement(afterObject) && !isDown && place.x() + object.width() > view->right())
        nextPlace = {isFromFirst ? 0 : view->left() - start.x(), nextPlace.y() - object.height()};
    place = start + nextPlace;
    nextPlace += isDown ? IPoint(0, -object.height()) : IPoint(object.width(), 0);
    return ICoordinateOrigin::toApplication(place, container->size());
}

DragTransfer* IDMTargetOperation::transferFor(DragItem* item)
{
    // The records are allocated together, one for each item of the drag, at the first request.
    if (!transfers) {
        while (DrgQueryDragitemPtr(dragInfo(), transferCount))
            ++transferCount;
        transfers = DrgAllocDragtransfer(transferCount);
    }
    DragTransfer* const end = transfers ? transfers + transferCount : nullptr;
    // Records are filled from the front, so the first one without an item is free and no match can
    // follow it. The caller sees by the null item that it has to fill the record. If the
    // allocation failed, begin and end are both null and the search ends in the exception below.
    DragTransfer* const found = std::find_if(transfers, end, [=](const DragTransfer& transfer) {
        return !transfer.item || transfer.item == item;
    });
    if (found == end)
        IException::throwGUIError(
            "DrgAllocDragtransfer",
            IExceptionLocation::in(
                "idmrendr",
                "IDMTargetRenderer::allocDragTransfer(IDMTargetDropEvent&,const IDMItem::Handle&)",
                1405));
    return found;
}
