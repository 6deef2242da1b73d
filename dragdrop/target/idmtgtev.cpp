/*
 * Gives typed access to the messages that a target window gets during a drag, whether they come
 * directly or inside a container's notification. What the message does not carry is read from the
 * drag information through a short-lived IDMDragAccess. A presentation space is fetched at the
 * first request and kept in the event until it is released. An end event looks for its item in the
 * current target operation, so it can be built only while that operation still holds the item.
 */
#include "idmtgtev.hpp"
#include "idmtgtop.hpp"
#include "iexcept.hpp"
#include "iwindow.hpp"
#include "librarymessages.h"
#include "platform/controls/container.h"
#include "platform/services/drag.h"

IDMTargetEvent::~IDMTargetEvent()
{
    if (space)
        DrgReleasePS(static_cast<SpaceHandle>(space.value()));
}

IPresSpaceHandle IDMTargetEvent::presSpace()
{
    if (!space)
        space = DrgGetPS(static_cast<WindowHandle>(handle().value()));
    if (!space)
        IException::throwGUIError(
            "DrgGetPS", IExceptionLocation::in("idmevent", "IDMTargetEvent::presSpace()", 845));
    return space;
}

void IDMTargetEvent::releasePresSpace()
{
    // Emptied before the release, so that the destructor does not release the space again, even
    // when this throws.
    const auto released = static_cast<SpaceHandle>(std::exchange(space, 0).value());
    if (!DrgReleasePS(released))
        IException::throwLibraryError(
            LibraryMessage::spaceNotReleased,
            IExceptionLocation::in("idmevent", "IDMTargetEvent::releasePresSpace()", 872));
}

IPoint IDMTargetEnterEvent::position() const
{
    // A plain message packs x and y into 16 bits each. The casts keep the sign: 0xFFF6 becomes
    // -10, not 65526.
    if (!isNotification())
        return {static_cast<short>(parameter2().lowHalf()),
                static_cast<short>(parameter2().highHalf())};
    const IDMDragAccess drag(dragInfo(), "IDMTargetEnterEvent::position() const", 926);
    return drag->position;
}

IBase::Boolean IDMTargetEnterEvent::isDragAfter()
{
    return isNotification() && parameter1().highHalf() == CNN_DRAGAFTER;
}

IBase::Boolean IDMTargetEnterEvent::isInsertAtFront()
{
    // The address is only formed here. It is read after isDragAfter() has shown which notification
    // this is.
    const auto* told = reinterpret_cast<const RecordsDragged*>(parameter2().word());
    return isDragAfter() && told->record == CONTAINER_FIRST;
}

IDMTargetDropEvent::IDMTargetDropEvent(const IEvent& event)
    : IDMTargetEvent(event),
      place(IDMDragAccess(dragInfo(), "IDMTargetDropEvent::IDMTargetDropEvent(const IEvent&)", 1139)
                ->position)
{}

unsigned long IDMTargetHelpEvent::operation() const
{
    return IDMDragAccess(dragInfo(), "IDMTargetHelpEvent::operation() const", 1300)->operation;
}

static IDMItem::Handle itemOf(const DragTransfer& transfer)
{
    const IDMTargetOperation::Handle operation = IDMTargetOperation::targetOperation();
    // Positions end at 1, so 0 stops the loop. Without an operation it starts at 0 and the result
    // is an empty handle.
    for (unsigned position = operation ? operation->numberOfItems() : 0; position; --position)
        if (IDMItem::Handle item = operation->item(position); item->dragItem() == transfer.item)
            return item;
    return {};
}

IDMTargetEndEvent::IDMTargetEndEvent(const IEvent& event)
    : IDMEvent(event), transfer(reinterpret_cast<DragTransfer*>(event.parameter1().word())),
      flags(event.parameter2().lowHalf())
{
    constexpr const char* here = "IDMTargetEndEvent::IDMTargetEndEvent(const IEvent&)";
    // Must come before itemOf(), which reads through the pointer.
    if (!transfer)
        IException::throwLibraryError(LibraryMessage::noTransferEvent,
                                      IExceptionLocation::in("idmevent", here, 1335));
    itsItem = itemOf(*transfer);
    if (!itsItem)
        IException::throwLibraryError(LibraryMessage::notDragged,
                                      IExceptionLocation::in("idmevent", here, 1345));
}

IWindowHandle IDMTargetEndEvent::sourceWindowHandle() { return transfer->item->source; }
IWindow* IDMTargetEndEvent::sourceWindow()
{
    return IWindow::windowWithHandle(sourceWindowHandle(), true);
}
unsigned long IDMTargetEndEvent::targetInfo() { return transfer->targetInfo; }
