/*
 * Turns window messages into drag events and passes each to the renderer that serves the item. At
 * a begin the window's provider makes the items, findRenderers() notes in each the position of its
 * renderer, and the operation then runs the drag. Later messages bring the item or its operation
 * back, and rendererOf() looks up the noted position. The renderers therefore have to keep their
 * places in this handler until the target is done with the items.
 */
#include "idmsrch.hpp"
#include "defaultobject.h"
#include "idmsrcev.hpp"
#include "itrace.hpp"
#include "platform/controls/container.h"
#include "platform/services/drag.h"

IDMSourceHandler* IDMSourceHandler::defaultHandler() { return IDMDefault<IDMSourceHandler>::get(); }
IDMSourceHandler* IDMSourceHandler::setDefaultHandler(IDMSourceHandler* handler)
{
    return IDMDefault<IDMSourceHandler>::set(handler);
}

IBase::Boolean IDMSourceHandler::dispatchHandlerEvent(IEvent& event)
{
    // Both kinds of begin come through here; the flag tells sourceBegin() whether the event
    // carries a container's object and offset.
    const auto begin = [&](bool inContainer) {
        return offerAs<IDMSourceBeginEvent>(
            event, [&](auto& own) { return sourceBegin(own, inContainer); });
    };
    switch (event.eventId()) {
    case WM_CONTROL:
        return event.parameter1().highHalf() == CNN_INITDRAG &&
               isContainerControl(IDMEvent(event).controlWindow()) && begin(true);
    case WM_BEGINDRAG:
        // A container reports its drags by CNN_INITDRAG above. Taking this message as well could
        // begin a second drag for the same gesture.
        return !isContainerControl(event.window()) && begin(false);
    case WM_RENDERPREPARE:
        return offerAs<IDMSourcePrepareEvent>(event, [&](auto& own) { return sourcePrepare(own); });
    case WM_RENDER:
        return offerAs<IDMSourceRenderEvent>(event, [&](auto& own) { return sourceRender(own); });
    case WM_ENDCONVERSATION:
        return offerAs<IDMSourceEndEvent>(event, [&](auto& own) { return sourceEnd(own); });
    case WM_DISCARDOBJECT:
        return offerAs<IDMSourceDiscardEvent>(event, [&](auto& own) { return sourceDiscard(own); });
    case WM_PRINTOBJECT:
        return offerAs<IDMSourcePrintEvent>(event, [&](auto& own) { return sourcePrint(own); });
    default:
        return false;
    }
}

// ---- The begin

IBase::Boolean IDMSourceHandler::sourceBegin(IDMSourceBeginEvent& event, Boolean inContainer)
{
    const IDMSourceOperation::Handle operation =
        newSourceOperation(event, IDMSourceOperation::systemImage);
    if (inContainer) {
        operation->setContainerObject(event.containerObject());
        operation->setPointerOffset(event.pointerOffset());
    }
    IDMItemProvider* provider = IDMItemProvider::providerFor(operation->sourceWindow());
    try {
        // No provider, a provider that refuses, or one item without a renderer: each means that no
        // drag begins, and the items are let go at once.
        if (provider && provider->generateSourceItems(operation) && findRenderers(operation))
            operation->begin();
        else
            operation->removeAllItems();
    } catch (...) { // items and operation would keep each other for ever
        operation->removeAllItems();
        throw;
    }
    // Also when nothing was dragged, as the message has been dealt with either way.
    event.setResult(1);
    return true;
}

IDMSourceOperation::Handle
IDMSourceHandler::newSourceOperation(IDMSourceBeginEvent& event,
                                     IDMSourceOperation::ImageStyle style)
{
    return new IDMSourceOperation(event, style);
}

IBase::Boolean IDMSourceHandler::findRenderers(const IDMSourceOperation::Handle& operation)
{
    for (unsigned position = 1; position <= operation->numberOfItems(); ++position) {
        const IDMItem::Handle item = operation->item(position);
        const unsigned found = findRendererFor(item);
        // One item that nobody serves stops the whole drag, not just itself.
        if (!found) {
            ITrace::write("Nothing is dragged: no source renderer serves an item of the types " +
                          item->types() + " in the ways " + item->rmfs() + ".");
            return false;
        }
        item->setRendererPosition(found);
        // Comes after the choice of the renderer, since it rewrites the RMFs that
        // findRendererFor() compares.
        limitRMFs(item);
    }
    return true;
}

static bool suits(const IDMRenderer& renderer, const IDMItem& item)
{
    const IString types = renderer.supportedTypes();
    if (types.includes(IDM::any))
        return true;
    // nextToken() moves position past the token, so the loop has no step of its own.
    for (unsigned position = 1; position <= types.length();)
        if (item.hasType(IDMItem::nextToken(types, position)))
            return true;
    return false;
}

unsigned IDMSourceHandler::findRendererFor(const IDMItem::Handle& item)
{
    for (unsigned position = 1; position <= numberOfRenderers(); ++position) {
        const IDMRenderer& candidate = *renderer(position);
        // The first renderer that fits both type and RMFs wins, so their order in the handler
        // decides between several.
        if (suits(candidate, *item) &&
            IDMItem::matchingRMFs(item->rmfs(), candidate.supportedRMFs(), true).length())
            return position;
    }
    return 0;
}

void IDMSourceHandler::limitRMFs(const IDMItem::Handle& item)
{
    // The text is the file's name then, not its contents.
    const IString asText = IDMItem::rmfFrom(IDM::rmLibrary, IDM::rfText);
    // Just the beginning of a pair, up to the comma, so that a file in whatever format is found.
    const IString asFile = IString("<") + IDM::rmFile + ",";
    IString result;
    // Every renderer adds what it shares with the item, not only the one that was chosen for it.
    for (unsigned position = 1; position <= numberOfRenderers(); ++position) {
        IString common = IDMItem::matchingRMFs(item->rmfs(), renderer(position)->supportedRMFs());
        // Judged for each renderer by itself: one that shares both the text and a file loses the
        // text, while one that shares the text alone still adds it.
        if (common.includes(asText) && common.includes(asFile))
            common = IDMItem::removeToken(common, asText);
        if (common.length())
            IDMItem::appendToken(result, common);
    }
    // With nothing in common the item keeps the RMFs it came with.
    if (result.length())
        item->setRMFs(result);
}

// ---- What the target wants

IDMSourceRenderer* IDMSourceHandler::rendererOf(const IDMItem& item)
{
    // Callers test the answer for null and then refuse what the target wants.
    return renderer(static_cast<unsigned>(item.rendererPosition()));
}

IBase::Boolean IDMSourceHandler::sourcePrepare(IDMSourcePrepareEvent& event)
{
    IDMSourceRenderer* chosen = rendererOf(*event.item());
    if (chosen)
        chosen->sourcePrepare(event);
    // Set after the renderer's turn, so it replaces a result set there. It says that a renderer
    // was asked, not how it fared.
    event.setResult(chosen != nullptr);
    return true;
}

IBase::Boolean IDMSourceHandler::sourceRender(IDMSourceRenderEvent& event)
{
    IDMSourceRenderer* chosen = rendererOf(*event.item());
    if (chosen)
        chosen->sourceRender(event);
    event.setResult(chosen != nullptr);
    return true;
}

IBase::Boolean IDMSourceHandler::sourceEnd(IDMSourceEndEvent& event)
{
    if (IDMSourceRenderer* chosen = rendererOf(*event.item()))
        chosen->sourceEnd(event);
    event.setResult(0);
    return true;
}

IBase::Boolean IDMSourceHandler::sourceDiscard(IDMSourceDiscardEvent& event)
{
    // The message is about the whole operation, so the renderer of the first item gets it for all
    // of them. With no renderer the reply must be set here, because the event starts with 1, which
    // would claim that the source has done the work.
    if (IDMSourceRenderer* chosen = rendererOf(*event.sourceOperation()->item(1)))
        chosen->sourceDiscard(event);
    else
        event.setReplyCode(DISCARD_ABORT);
    event.setResult(event.replyCode());
    return true;
}

IBase::Boolean IDMSourceHandler::sourcePrint(IDMSourcePrintEvent& event)
{
    // As for a discard, the starting reply of 1 would claim that the items were printed.
    if (IDMSourceRenderer* chosen = rendererOf(*event.sourceOperation()->item(1)))
        chosen->sourcePrint(event);
    else
        event.setReplyCode(DISCARD_ABORT);
    event.setResult(event.replyCode());
    return true;
}
