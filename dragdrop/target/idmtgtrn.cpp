/*
 * Gets the data of dropped items and tells the source how it went. While the pointer is over the
 * window, canRender() chooses a mechanism and format that both sides know and canRenderOperation()
 * settles the operation. At the drop, targetRender() reads that choice back: library formats are
 * fetched from the source's item, from its name or through shared memory, while files and objects
 * are left to the item. Data that a source finishes later comes in through targetRenderComplete().
 * When the last item is reported, the current operation is cleared.
 */
#include "idmtgtrn.hpp"
#include "defaultobject.h"
#include "idmcnrit.hpp"
#include "idmtgtev.hpp"
#include "idmtgtop.hpp"
#include "iexcept.hpp"
#include "librarymessages.h"
#include "platform/services/drag.h"
#include "platform/services/dragcontents.h"

static constexpr const char* renderFunction =
    "IDMTargetRenderer::targetRender(IDMTargetDropEvent&,const IDMItem::Handle&)";
static constexpr const char* atSourceFunction =
    "IDMTargetRenderer::renderAtSource(IDMTargetDropEvent&,const IDMItem::Handle&)";

IDMTargetRenderer::IDMTargetRenderer() : IDMRenderer(libraryRMFs()) {}

IDMTargetRenderer* IDMTargetRenderer::defaultRenderer()
{
    return IDMDefault<IDMTargetRenderer>::get();
}
IDMTargetRenderer* IDMTargetRenderer::setDefaultRenderer(IDMTargetRenderer* renderer)
{
    return IDMDefault<IDMTargetRenderer>::set(renderer);
}

// ---- While the pointer is over the target

unsigned char IDMTargetRenderer::canRender(const IDMItem::Handle& item)
{
    // One type in common is enough, and a renderer that supports any type skips the comparison.
    if (!supportedTypes().includes(IDM::any) && !shareType(item->types(), supportedTypes()))
        return IDM::neverDrop;
    const IString common = IDMItem::matchingRMFs(item->rmfs(), supportedRMFs(), true);
    if (!common.length())
        return IDM::neverDrop;
    // Kept in the item, because targetRender() later takes the mechanism and the format from it.
    item->setSelectedRMF(common);
    return IDM::dropAllowed;
}

IBase::Boolean IDMTargetRenderer::canRenderOperation(const IDMItem::Handle& item)
{
    IDMTargetOperation& target = *item->targetOperation();
    switch (target.operation()) {
    case IDMOperation::drag:
        if (!item->canBeMoved() && !item->canBeCopied() && !item->canBeLinked())
            return false;
        // A plain drag takes the first of move, copy and link that the item allows, and that
        // choice holds for the whole operation. If the first item makes it a move, a second one
        // that can only be copied is then tested against move and refused.
        target.setOperation(item->canBeMoved()    ? IDMOperation::move
                            : item->canBeCopied() ? IDMOperation::copy
                                                  : IDMOperation::link);
        return true;
    case IDMOperation::copy:
        return item->canBeCopied();
    case IDMOperation::move:
        return item->canBeMoved();
    case IDMOperation::link:
        return item->canBeLinked();
    default:
        return false;
    }
}

// ---- The drop

static WindowHandle sourceOf(const IDMItem& item)
{
    return static_cast<WindowHandle>(item.sourceWindowHandle().value());
}

void IDMTargetRenderer::targetRender(IDMTargetDropEvent& event, const IDMItem::Handle& item)
{
    unsigned position = 1;
    const IString chosen = item->selectedRMF();
    // nextToken() moves the position on: this call yields the mechanism, and the next one, in the
    // condition below, the format.
    const IString mechanism = IDMItem::nextToken(chosen, position);
    if (mechanism != IDM::rmLibrary && mechanism != IDM::rmFile && mechanism != IDM::rmObject)
        IException::throwLibraryError(LibraryMessage::dragMethodUnusable,
                                      IExceptionLocation::in("idmrendr", renderFunction, 1055));
    // Only the library mechanism has something to fetch, and a failed fetch keeps targetDrop()
    // from being called. The source hears of either result. An exception passes the report by, and
    // the target handler makes it up.
    const Boolean isDone =
        (mechanism != IDM::rmLibrary || fetch(event, item, IDMItem::nextToken(chosen, position))) &&
        item->targetDrop(event);
    informSourceOfCompletion(item, isDone ? IDM::targetSuccessful : IDM::targetFailed);
}

bool IDMTargetRenderer::fetch(IDMTargetDropEvent& event, const IDMItem::Handle& item,
                              const IString& format)
{
    if (format.includes(IDM::rfProcess)) {
        const IDMItem::Handle original = IDMItem::sourceItemFor(item);
        // Containing rfProcess is not enough. The format must be exactly the one of this process,
        // since contents and object are taken directly from the source's item here.
        if (format != IDMItem::processFormat() || !original)
            IException::throwLibraryError(LibraryMessage::dragWithinProgramOnly,
                                          IExceptionLocation::in("idmrendr", renderFunction, 968));
        // No exception: the object went away during the drag, so the item just counts as failed.
        if (IDMCnrItem::isObjectGone(item))
            return false;
        item->setContents(original->contents());
        item->setObject(original->object());
    } else if (format == IDM::rfText) {
        // Plain text needs no exchange with the source, as the dragged name itself is the text.
        const std::string name(static_cast<const char*>(item->sourceName()));
        item->setContents(inProcessCodePage(hostText(name)).c_str()); // which may lack some of it
    } else if (format == IDM::rfSharedMemory) {
        return fetchThroughMemory(event, item);
    } else {
        IException::throwLibraryError(LibraryMessage::dragFormatUnusable,
                                      IExceptionLocation::in("idmrendr", renderFunction, 1023));
    }
    return true;
}

bool IDMTargetRenderer::fetchThroughMemory(IDMTargetDropEvent& event, const IDMItem::Handle& item)
{
    // Must come first. It leaves the size of the data in the event, which renderAtSource() needs
    // to allocate the block.
    renderPrepare(event, item);
    try {
        if (!renderAtSource(event, item))
            IException::throwLibraryError(LibraryMessage::dragNotHandedOver,
                                          IExceptionLocation::in("idmrendr", renderFunction, 1012));
    } catch (const IException&) {
        // If the source's window is gone, the failure is no error of this program and the item
        // counts as failed. As long as the source lives, the exception goes on.
        if (WinQueryWindowProcess(sourceOf(*item), nullptr, nullptr))
            throw;
        return false;
    }
    // The render message was sent, not posted, so the source has dealt with it by now. The target
    // information has become the address of the block.
    readSharedMemory(item, reinterpret_cast<void*>(event.targetInfo()));
    return true;
}

IBase::Boolean IDMTargetRenderer::renderPrepare(IDMTargetDropEvent& event,
                                                const IDMItem::Handle& item)
{
    return renderPrepareAtSource(event, item);
}

// The source says how much it has, and maybe that another of its windows goes on.
IBase::Boolean IDMTargetRenderer::renderPrepareAtSource(IDMTargetDropEvent& event,
                                                        const IDMItem::Handle& item)
{
    DragTransfer* transfer = allocDragTransfer(event, item);
    DrgSendTransferMsg(sourceOf(*item), WM_RENDERPREPARE, transfer, 0);
    // Taken over from the record, where the source put the size, because makeMemory() gets it from
    // the event.
    event.setTargetInfo(transfer->targetInfo);
    item->setSourceWindowHandle(item->dragItem()->source);
    return true;
}

static SharedContents* makeMemory(WindowHandle source, unsigned long textSize)
{
    // Memory is given to a process, not to a window, so the owner of the source window has to be
    // known.
    uint32_t process;
    if (!WinQueryWindowProcess(source, &process, nullptr))
        IException::throwGUIError("WinQueryWindowProcess",
                                  IExceptionLocation::in("idmrendr", atSourceFunction, 1242));
    // Without the giveable flag, DosGiveSharedMem() below would fail.
    constexpr uint32_t flags = MEMORY_READ | MEMORY_WRITE | MEMORY_COMMIT | MEMORY_GIVEABLE;
    // Room for the text and for the header in front of it.
    const unsigned long size = textSize + sizeof(SharedContents);
    void* block = nullptr;
    if (const ReturnCode code = DosAllocSharedMem(&block, nullptr, size, flags))
        IException::throwSystemError(code, "DosAllocSharedMem",
                                     IExceptionLocation::in("idmrendr", atSourceFunction, 1253),
                                     IException::outOfMemory);
    if (const ReturnCode code = DosGiveSharedMem(block, process, MEMORY_READ | MEMORY_WRITE)) {
        // Nobody else knows the block yet, so it would be lost if it were not freed before the
        // exception.
        DosFreeMem(block);
        IException::throwSystemError(code, "DosGiveSharedMem",
                                     IExceptionLocation::in("idmrendr", atSourceFunction, 1262));
    }
    auto* contents = static_cast<SharedContents*>(block);
    // The size of the whole block, header included. The source receives a bare address and can
    // learn the limit only from here.
    contents->size = static_cast<uint32_t>(size);
    return contents;
}

IBase::Boolean IDMTargetRenderer::renderAtSource(IDMTargetDropEvent& event,
                                                 const IDMItem::Handle& item)
{
    if (item->selectedRMF().includes(IDM::rfSharedMemory))
        event.setTargetInfo(
            reinterpret_cast<unsigned long>(makeMemory(sourceOf(*item), event.targetInfo())));
    // After renderPrepare() this is the same record again. It keeps its other members, and just
    // the target information is renewed.
    DragTransfer* transfer = allocDragTransfer(event, item);
    transfer->targetInfo = event.targetInfo();
    if (!DrgSendTransferMsg(sourceOf(*item), WM_RENDER, transfer, 0))
        IException::throwGUIError("DrgSendTransferMsg",
                                  IExceptionLocation::in("idmrendr", atSourceFunction, 1291));
    return true;
}

IBase::Boolean IDMTargetRenderer::readSharedMemory(const IDMItem::Handle& item, void* block)
{
    // The other formats have no block, so there is nothing to read or to free. This lets
    // targetRenderComplete() call it for any item.
    if (!item->selectedRMF().includes(IDM::rfSharedMemory))
        return true;
    const auto* contents = static_cast<const SharedContents*>(block);
    // Copied into a string of its own before the block is freed. The length goes along, so a null
    // byte does not cut the text short.
    const std::string text = contents->read();
    item->setContents({text.data(), static_cast<unsigned>(text.size())});
    DosFreeMem(block);
    return true;
}

IString IDMTargetRenderer::renderToName(const IDMItem::Handle& item) { return item->targetName(); }

DragTransfer* IDMTargetRenderer::allocDragTransfer(IDMTargetDropEvent& event,
                                                   const IDMItem::Handle& item)
{
    DragTransfer* transfer = item->targetOperation()->transferFor(item->dragItem());
    // A record with an item was filled earlier and is returned untouched, together with what the
    // source wrote into it. In a new one, members that are not named below become zero, the target
    // information among them.
    if (transfer->item)
        return transfer;
    *transfer = {.length = sizeof *transfer,
                 .client = static_cast<WindowHandle>(event.handle().value()),
                 .item = item->dragItem(),
                 .rendering = IDMItem::handleFromString(item->selectedRMF()),
                 .renderToName = IDMItem::handleFromString(renderToName(item)),
                 .operation = static_cast<uint16_t>(item->targetOperation()->operation())};
    return transfer;
}

DragTransfer* IDMTargetRenderer::dragTransfers() const
{
    const IDMTargetOperation::Handle operation = IDMTargetOperation::targetOperation();
    return operation ? operation->dragTransfers() : nullptr;
}

// ---- The end

void IDMTargetRenderer::targetRenderComplete(IDMTargetEndEvent& event)
{
    const IDMItem::Handle item = event.item();
    // Comes before targetEnd(), so that the item already has its contents there.
    readSharedMemory(item, reinterpret_cast<void*>(event.targetInfo()));
    const Boolean isDone = item->targetEnd(event);
    informSourceOfCompletion(item, isDone ? IDM::targetSuccessful : IDM::targetFailed);
}

void IDMTargetRenderer::informSourceOfCompletion(const IDMItem::Handle& item,
                                                 IDM::RenderCompletion completion)
{
    const DragItem* record = item->dragItem();
    if (!record)
        IException::throwLibraryError(
            LibraryMessage::notDragged,
            IExceptionLocation::in(
                "idmrendr",
                "IDMTargetRenderer::informSourceOfCompletion(const IDMItem::Handle&,"
                "IDM::RenderCompletion)",
                1156));
    // The source knows the item by the id in the drag record. The id is read before the item ends
    // below, since with the last item the operation may go and free the drag information.
    item->sourceWindowHandle().sendEvent(WM_ENDCONVERSATION, record->id, completion);

    const IDMTargetOperation::Handle operation = IDMTargetOperation::targetOperation();
    // Without a current operation there is nothing left to tidy up, but the source has been told
    // all the same.
    if (!operation)
        return;
    operation->endItem(item);
    // After the last item the process is ready for another drag. The operation itself lives on
    // while somebody still holds a handle, as targetDrop() does until it returns.
    if (!operation->numberOfItems())
        IDMTargetOperation::setTargetOperation({});
}
