/*
 * Unpacks the messages that the source of a drag gets. Their parameters lead to the system's
 * records, and the id in an item's record leads straight back to the IDMItem, so no table of items
 * is needed. The constructors take handles on the item or the operation, which keep it alive as
 * long as the event. A render event also keeps the record itself, and writes into it what the
 * source changes.
 */
#include "idmsrcev.hpp"
#include "iexcept.hpp"
#include "iwindow.hpp"
#include "librarymessages.h"
#include "platform/controls/container.h"
#include "platform/services/drag.h"

static const RecordDragged& told(const IEvent& event)
{
    // Parameter 2 is such an address in a container's notification alone, so callers ask
    // isNotification() first.
    return *reinterpret_cast<const RecordDragged*>(event.parameter2().word());
}

IPoint IDMSourceBeginEvent::position()
{
    return isNotification() ? told(*this).pointer : pointOf(parameter1());
}
ICnrObj* IDMSourceBeginEvent::containerObject()
{
    return isNotification() ? objectOf(reinterpret_cast<unsigned long>(told(*this).record))
                            : nullptr;
}
IPoint IDMSourceBeginEvent::pointerOffset()
{
    return isNotification() ? IPoint(told(*this).offset) : IPoint();
}

// The id of an item in the system's record is its address.
static IDMItem::Handle itemAt(unsigned long id)
{
    // Holds only in the process that made the item, and only while the item lives.
    return IDMItem::Handle::sharing(reinterpret_cast<IDMItem*>(id));
}

IDMSourceRenderEvent::IDMSourceRenderEvent(const IEvent& event)
    : IDMEvent(event), transfer(reinterpret_cast<DragTransfer*>(event.parameter1().word()))
{
    if (!transfer || !transfer->item)
        IException::throwLibraryError(
            LibraryMessage::noTransferEvent,
            IExceptionLocation::in(
                "idmevent", "IDMSourceRenderEvent::IDMSourceRenderEvent(const IEvent&)", 299));
    itsItem = itemAt(transfer->item->id);
    const IString rendering = IDMItem::stringFromHandle(transfer->rendering);
    // nextToken() moves position on, so the mechanism has to be read before the format.
    unsigned position = 1;
    mechanism = IDMItem::nextToken(rendering, position);
    format = IDMItem::nextToken(rendering, position);
    name = IDMItem::stringFromHandle(transfer->renderToName);
}

IWindowHandle IDMSourceRenderEvent::sourceWindowHandle() { return transfer->item->source; }
IWindowHandle IDMSourceRenderEvent::targetWindowHandle() { return transfer->client; }
IWindow* IDMSourceRenderEvent::sourceWindow()
{
    return IWindow::windowWithHandle(sourceWindowHandle(), true);
}
IWindow* IDMSourceRenderEvent::targetWindow()
{
    return IWindow::windowWithHandle(targetWindowHandle(), true);
}

void IDMSourceRenderEvent::setSourceWindowHandle(const IWindowHandle& window)
{
    // The record and the item both name the source window and are changed together, so that they
    // agree.
    transfer->item->source = window;
    itsItem->setSourceWindowHandle(window);
}

unsigned long IDMSourceRenderEvent::targetInfo() { return transfer->targetInfo; }
void IDMSourceRenderEvent::setTargetInfo(unsigned long targetInfo)
{
    transfer->targetInfo = targetInfo;
}

IDMSourceEndEvent::IDMSourceEndEvent(const IEvent& event)
    : IDMEvent(event), itsItem(itemAt(event.parameter1()))
{}

IDMSourceDiscardEvent::IDMSourceDiscardEvent(const IEvent& event)
    : IDMEvent(event), operation(IDMSourceOperation::operationFrom(dragInfo()))
{}

IDMSourcePrintEvent::IDMSourcePrintEvent(const IEvent& event) : IDMEvent(event)
{
    const auto* item = reinterpret_cast<const DragItem*>(event.parameter1().word());
    // Without an id there is no IDMItem to ask for its operation.
    if (!item || !item->id)
        IException::throwLibraryError(
            LibraryMessage::notDragged,
            IExceptionLocation::in("idmevent",
                                   "IDMSourcePrintEvent::IDMSourcePrintEvent(const IEvent&)", 725));
    // The item's handle lasts until the end of this statement; operation keeps a share of its own.
    operation = IDMSourceOperation::Handle::sharing(itemAt(item->id)->sourceOperation());
}
