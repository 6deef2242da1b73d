/*
 * Answers a target's requests on the source's side of a drag: first how much room the data needs,
 * then the data itself, and last the end of the item's conversation. The public steps let the item
 * act first and then run an overridable hook of the renderer. Shared memory is filled in a block
 * whose address the target sent as the event's target information, while for files the target is
 * just told that they are done. Requests that cannot be met leave as exceptions.
 */
#include "idmsrcrn.hpp"
#include "defaultobject.h"
#include "idmsrcev.hpp"
#include "iexcept.hpp"
#include "librarymessages.h"
#include "platform/services/drag.h"
#include "platform/services/dragcontents.h"

IDMSourceRenderer::IDMSourceRenderer()
    : IDMRenderer(libraryRMFs(",(" + IString(IDM::rmDiscard) + "," + IDM::rmPrint + ")x(" +
                              IDM::rfUnknown + ")"))
{}

IDMSourceRenderer* IDMSourceRenderer::defaultRenderer()
{
    return IDMDefault<IDMSourceRenderer>::get();
}
IDMSourceRenderer* IDMSourceRenderer::setDefaultRenderer(IDMSourceRenderer* renderer)
{
    return IDMDefault<IDMSourceRenderer>::set(renderer);
}

IBase::Boolean IDMSourceRenderer::canRender(const IString& types)
{
    return supportedTypes().includes(IDM::any) || shareType(types, supportedTypes());
}

void IDMSourceRenderer::sourcePrepare(IDMSourcePrepareEvent& event)
{
    event.item()->sourcePrepare(event);
    prepareTransfer(event);
}

IBase::Boolean IDMSourceRenderer::prepareTransfer(IDMSourcePrepareEvent& event)
{
    // The answer is a number of bytes, not an address. The target takes it from the transfer
    // record and allocates that much plus a SharedContents header before it asks for the data.
    event.setTargetInfo(SharedContents::roomFor(event.item()->contentsSize()));
    return true;
}

void IDMSourceRenderer::sourceRender(IDMSourceRenderEvent& event)
{
    constexpr const char* here = "IDMSourceRenderer::sourceRender(IDMSourceRenderEvent&)";
    const IDMItem::Handle item = event.item();
    const IString mechanism = event.selectedMechanism();
    item->setSameWindow(false);
    if (mechanism == IDM::rmLibrary) {
        // Tested before the item's sourceRender(), so that an item does no work for a request that
        // cannot be met.
        if (!event.selectedFormat().includes(IDM::rfSharedMemory))
            IException::throwLibraryError(LibraryMessage::dragFormatUnusable,
                                          IExceptionLocation::in("idmrendr", here, 418));
        item->sourceRender(event);
        renderToSharedMemory(event);
    } else if (mechanism == IDM::rmFile) {
        item->sourceRender(event);
        informTargetOfCompletion(event);
    } else {
        IException::throwLibraryError(LibraryMessage::dragMethodUnusable,
                                      IExceptionLocation::in("idmrendr", here, 447));
    }
}

// The contents may have grown since the target asked for their size.
IBase::Boolean IDMSourceRenderer::renderToSharedMemory(IDMSourceRenderEvent& event)
{
    const IString data = event.item()->contents();
    // By now the target information holds the address of the block that the target allocated and
    // gave to this process.
    auto* block = reinterpret_cast<SharedContents*>(event.targetInfo());
    block->fill({static_cast<const char*>(data), data.length()});
    // Gives up this process's hold on the block. The target has a hold of its own and frees that
    // after reading.
    DosFreeMem(block);
    return true;
}

void IDMSourceRenderer::informTargetOfCompletion(IDMSourceRenderEvent& event)
{
    constexpr const char* here =
        "IDMSourceRenderer::informTargetOfCompletion(IDMSourceRenderEvent&)";
    DragTransfer* transfer = event.dragTransfer();
    if (!transfer)
        IException::throwLibraryError(LibraryMessage::noTransferEvent,
                                      IExceptionLocation::in("idmrendr", here, 598));
    const WindowHandle target = transfer->client;
    if (!DrgPostTransferMsg(target, WM_RENDERCOMPLETE, transfer, event.completionFlags(), 0,
                            event.retry()) &&
        WinQueryWindowProcess(target, nullptr, nullptr)) // else nobody is there to be told
        IException::throwGUIError("DrgPostTransferMsg",
                                  IExceptionLocation::in("idmrendr", here, 615));
}

// Cuts the tie between the drag's record and the item, then takes the item out of its operation.
// The local handle keeps the operation alive while endItem() runs.
static void letGo(const IDMItem::Handle& item)
{
    if (DragItem* record = item->dragItem())
        record->id = 0;
    const auto operation = IDMSourceOperation::Handle::sharing(item->sourceOperation());
    operation->endItem(item);
}

void IDMSourceRenderer::sourceEnd(IDMSourceEndEvent& event)
{
    const IDMItem::Handle item = event.item();
    // The item is let go on both ways out; otherwise a failing sourceEnd() would leave it in the
    // operation for good. The exception goes on afterwards.
    try {
        item->sourceEnd(event);
        endConversation(event);
    } catch (...) {
        letGo(item);
        throw;
    }
    letGo(item);
}

void IDMSourceRenderer::sourceDiscard(IDMSourceDiscardEvent& event)
{
    // Positions count from 1. The first item speaks for the whole operation, which must therefore
    // have at least one.
    event.sourceOperation()->item(1)->sourceDiscard(event);
    discardObjects(event);
}

void IDMSourceRenderer::sourcePrint(IDMSourcePrintEvent& event)
{
    event.sourceOperation()->item(1)->sourcePrint(event);
    printObjects(event);
}

// Hooks with nothing to do here. The callers above don't look at what they return.
IBase::Boolean IDMSourceRenderer::endConversation(IDMSourceEndEvent&) { return false; }
IBase::Boolean IDMSourceRenderer::discardObjects(IDMSourceDiscardEvent&) { return false; }
IBase::Boolean IDMSourceRenderer::printObjects(IDMSourcePrintEvent&) { return false; }
