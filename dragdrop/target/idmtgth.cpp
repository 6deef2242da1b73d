/*
 * Turns drag messages and container notifications into typed events and runs the target's side of
 * a drag. While the pointer is over the window, targetEnter() makes or refreshes the current
 * IDMTargetOperation, asks the item provider whether a drop is allowed and looks for renderers.
 * The position of the chosen renderer is kept in the item, and targetDrop() and targetEnd() rely
 * on it, so a drop needs a targetEnter() before it. Leaving empties the operation and clears it.
 * When a renderer throws, the source is told that the item failed before the exception goes on.
 */
#include "idmtgth.hpp"
#include "defaultobject.h"
#include "idmcnrit.hpp"
#include "idmtgtev.hpp"
#include "platform/controls/container.h"
#include "platform/services/drag.h"
#include <algorithm>
#include <cxxabi.h>

IDMTargetHandler* IDMTargetHandler::defaultHandler() { return IDMDefault<IDMTargetHandler>::get(); }
IDMTargetHandler* IDMTargetHandler::setDefaultHandler(IDMTargetHandler* handler)
{
    return IDMDefault<IDMTargetHandler>::set(handler);
}

// The message that stands for what a container tells its owner.
static unsigned long messageFor(unsigned short containerCode)
{
    switch (containerCode) {
    // Both become one message. The event still tells them apart by the code in its first
    // parameter.
    case CNN_DRAGAFTER:
    case CNN_DRAGOVER:
        return WM_DRAGOVER;
    case CNN_DRAGLEAVE:
        return WM_DRAGLEAVE;
    case CNN_DROP:
        return WM_DROP;
    case CNN_DROPHELP:
        return WM_DROPHELP;
    default:
        return WM_NULL;
    }
}

IBase::Boolean IDMTargetHandler::dispatchHandlerEvent(IEvent& event)
{
    const bool isNotification = event.eventId() == WM_CONTROL;
    const unsigned long id =
        isNotification ? messageFor(event.parameter1().highHalf()) : event.eventId();
    // Comes before the tests below, because it is sent about an item that was already dropped and
    // depends on neither a container nor a provider.
    if (id == WM_RENDERCOMPLETE)
        return offerAs<IDMTargetEndEvent>(event, [&](auto& own) { return targetEnd(own); });
    // Codes that messageFor() does not know became WM_NULL, which lies outside this range and ends
    // here.
    if (id < WM_DROPHELP || id > WM_DROP)
        return false;
    // A container leaves the messages to itself.
    const IWindow* const window = IDMEvent(event).controlWindow();
    // Containers are heard through notifications alone and other windows through messages alone,
    // so one step of a drag is not handled twice. The provider test also matters later:
    // targetEnter() and targetHelp() use the provider without asking whether there is one.
    if (isContainerControl(window) != isNotification || !IDMItemProvider::providerFor(window))
        return false;
    switch (id) {
    case WM_DRAGOVER:
        return offerAs<IDMTargetEnterEvent>(event, [&](auto& own) { return targetEnter(own); });
    case WM_DRAGLEAVE:
        return offerAs<IDMTargetLeaveEvent>(event, [&](auto& own) { return targetLeave(own); });
    case WM_DROP:
        return offerAs<IDMTargetDropEvent>(
            event, [&](auto& own) { return targetDrop(own, isNotification); });
    default:
        return offerAs<IDMTargetHelpEvent>(event, [&](auto& own) { return targetHelp(own); });
    }
}

// The worst that is said of one item counts for all.
static unsigned char dropStatusOf(const IDMOperation& operation)
{
    static constexpr unsigned char byWeight[] = {IDM::dropAllowed, IDM::notHere,
                                                 IDM::notWithThisOperation, IDM::neverDrop};
    // The weight is the index in the table. With items at notHere (1) and notWithThisOperation
    // (2), the second wins. A status that is not in the table gets index 4 and outweighs them all.
    const auto weightOf = [](unsigned char status) {
        return std::ranges::find(byWeight, status) - byWeight;
    };
    unsigned char worst = IDM::dropAllowed;
    for (unsigned position = 1; position <= operation.numberOfItems(); ++position)
        worst = std::max(worst, operation.item(position)->dropStatus(),
                         [&](auto one, auto other) { return weightOf(one) < weightOf(other); });
    return worst;
}

static bool hasLostObject(const IDMOperation& operation)
{
    for (unsigned position = 1; position <= operation.numberOfItems(); ++position)
        if (IDMCnrItem::isObjectGone(operation.item(position)))
            return true;
    return false;
}

IBase::Boolean IDMTargetHandler::targetEnter(IDMTargetEnterEvent& event)
{
    // Empty when there is no operation yet, or when the one there was belonged to another drag or
    // window.
    IDMTargetOperation::Handle operation = IDMTargetOperation::instanceFor(event);
    if (!operation)
        operation = newTargetOperation(event);
    const IWindow* const window = operation->targetWindow();
    if (!window) // it went while its items were made
        return false;
    // An item whose object has gone settles the answer, and the provider is not asked.
    if (hasLostObject(*operation))
        event.setDropIndicator(IDM::neverDrop);
    else
        IDMItemProvider::providerFor(window)->allowDrop(event);

    const unsigned char said = event.dropIndicator();
    // After these two answers no renderer could change anything, so none is looked for. Any other
    // answer of the provider is replaced by the verdict on the items.
    if (said != IDM::neverDrop && said != IDM::notHere) {
        findRenderers(operation);
        // Read after findRenderers(), because a renderer may have turned a plain drag into a move,
        // copy or link.
        event.setDefaultOperation(operation->operation());
        event.setDropIndicator(dropStatusOf(*operation));
    }
    event.setResult({event.dropIndicator(), static_cast<unsigned short>(event.defaultOperation())});
    return true;
}

IDMTargetOperation::Handle IDMTargetHandler::newTargetOperation(IDMTargetEnterEvent& event)
{
    const IDMTargetOperation::Handle operation = new IDMTargetOperation(event);
    // Made current after the constructor has finished with the items, so an exception there does
    // not leave a half-built operation behind.
    IDMTargetOperation::setTargetOperation(operation);
    return operation;
}

IBase::Boolean IDMTargetHandler::findRenderers(const IDMTargetOperation::Handle& operation)
{
    for (unsigned position = 1; position <= operation->numberOfItems(); ++position) {
        const IDMItem::Handle item = operation->item(position);
        const unsigned found = findRendererFor(item);
        // One item without a renderer spoils the drop, so the search stops. The refusal stays in
        // that item's status, where dropStatusOf() finds it; later items keep the status and
        // renderer they had.
        if (!found)
            return false;
        item->setRendererPosition(found);
    }
    return true;
}

// A renderer refuses, after others that left this status.
static unsigned char withRefusal(unsigned char status, unsigned char refusal)
{
    // neverDrop stays, and notWithThisOperation gives way only to neverDrop. So
    // notWithThisOperation followed by notHere remains as it is, while notHere followed by
    // notWithThisOperation is replaced.
    const bool isFinal = status == IDM::neverDrop ||
                         (status == IDM::notWithThisOperation && refusal != IDM::neverDrop);
    return isFinal ? status : refusal;
}

// Takes the first renderer that accepts both the item and the operation. If the first one says
// neverDrop and the second accepts, the result is 2 and the status dropAllowed. If the second
// accepts the item but not the operation, the status becomes notWithThisOperation and the search
// goes on.
unsigned IDMTargetHandler::findRendererFor(const IDMItem::Handle& item)
{
    for (unsigned position = 1; position <= numberOfRenderers(); ++position) {
        IDMTargetRenderer& candidate = *renderer(position);
        const unsigned char answer = candidate.canRender(item);
        if (answer != IDM::dropAllowed) {
            item->setDropStatus(withRefusal(item->dropStatus(), answer));
            continue;
        }
        item->setDropStatus(IDM::dropAllowed);
        if (candidate.canRenderOperation(item))
            return position;
        item->setDropStatus(IDM::notWithThisOperation);
    }
    return 0;
}

IDMTargetRenderer* IDMTargetHandler::rendererOf(const IDMItem& item)
{
    return renderer(static_cast<unsigned>(item.rendererPosition()));
}

// After an exception. The source keeps the item until it hears of its end.
void IDMTargetHandler::giveUp(const IDMItem::Handle& item)
{
    try {
        rendererOf(*item)->informSourceOfCompletion(item, IDM::targetFailed);
    } catch (abi::__forced_unwind&) { // the thread is being ended
        throw;
    } catch (...) { // it is logged
    }
}

// The last item first: each goes when it is done. While the user is asked something about one,
// another drag may come and take the operation's place. A target that closes takes no more.
IBase::Boolean IDMTargetHandler::targetDrop(IDMTargetDropEvent& event, Boolean onContainer)
{
    // This handle keeps the operation alive to the end of the method, although the current one is
    // cleared when its last item is done.
    const IDMTargetOperation::Handle operation = IDMTargetOperation::targetOperation();
    if (!operation)
        return false;
    operation->setDropped();
    if (onContainer)
        operation->setContainer(operation->targetWindow());
    // A copy, because the operation loses items while they are worked on and their positions would
    // shift.
    std::vector<IDMItem::Handle> left;
    for (unsigned position = 1; position <= operation->numberOfItems(); ++position)
        left.push_back(operation->item(position));
    const auto giveUpRest = [&] {
        for (; !left.empty(); left.pop_back())
            giveUp(left.back());
    };
    try {
        // An item leaves the list after its targetRender() has returned. With three items, if the
        // second throws, it and the first are still listed and are both given up. The window is
        // tested again before each item, as it may close in between.
        for (; !left.empty() && operation->targetWindowHandle().isValid(); left.pop_back())
            rendererOf(*left.back())->targetRender(event, left.back());
    } catch (...) {
        giveUpRest();
        throw;
    }
    // Does nothing unless the window closed before all items had their turn.
    giveUpRest();
    event.setResult(0);
    return true;
}

IBase::Boolean IDMTargetHandler::targetLeave(IDMTargetLeaveEvent& event)
{
    const IDMTargetOperation::Handle operation = IDMTargetOperation::targetOperation();
    if (!operation)
        return false;
    // The provider hears of it while the operation and its items are still there to be asked.
    IDMItemProvider::providerFor(operation->targetWindow())->dragLeft(event);
    operation->removeAllItems();
    IDMTargetOperation::setTargetOperation({});
    event.setResult(0);
    return true;
}

IBase::Boolean IDMTargetHandler::targetHelp(IDMTargetHelpEvent& event)
{
    IDMItemProvider::providerFor(event.controlWindow())->dropHelp(event);
    event.setResult(0);
    return true;
}

IBase::Boolean IDMTargetHandler::targetEnd(IDMTargetEndEvent& event)
{
    const IDMItem::Handle item = event.item();
    try {
        rendererOf(*item)->targetRenderComplete(event);
    } catch (...) {
        // targetRenderComplete() had no chance to report, so the source is told here.
        giveUp(item);
        throw;
    }
    event.setResult(0);
    return true;
}
