// How a frame makes room for its extensions.
#include "iframe_data.h"
#include "iframhdr.hpp"
#include "iwposbuf.hpp"

static const IFrameExtensionList& extensionsOf(const IFrameWindow* frame)
{
    static const IFrameExtensionList& none = *new IFrameExtensionList;
    const IFrameExtensionList* extensions = frame ? frame->extensionList() : nullptr;
    return extensions ? *extensions : none;
}

// None after a call that reached the program, when that has deleted the frame.
static const IFrameExtensionList& extensionsOf(const IFrameEvent& event)
{
    return extensionsOf(event.window() ? event.frame() : nullptr);
}

unsigned long IFrameHandler::extensionCount(IFrameWindow* frame)
{
    return extensionsOf(frame).numberOfElements();
}

IBase::Boolean IFrameHandler::formatFrame(IFrameFormatEvent& event)
{
    PelRect client{};
    IFrameFormatEvent own = event;
    if (!event.parameter2())
        own =
            IFrameFormatEvent(IEvent(event.handle(), event.eventId(), event.parameter1(), &client));
    const unsigned long count = defaultProcedure(own);
    event.setResult(formatExtensions(own, count));
    return true;
}

unsigned long IFrameHandler::formatExtensions(IFrameFormatEvent& event, unsigned long count)
{
    auto* places = reinterpret_cast<IWindowPosRecord*>(event.parameter1().word());
    for (IFrameExtension* extension : extensionsOf(event)) {
        const unsigned long id = extension->referenceId();
        const unsigned long index = IWindowPosRecordArray(places, count).indexOfId(id);
        IWindowPosRecord place;
        if (id == FID_CLIENT) {
            // There may be no client yet.
            const IRectangle room = event.clientRectangle();
            IWindowPosRecord rest;
            rest.setPosition(room.bottomLeft()).setSize(room.size());
            IWindowPosRecord& reference = index < count ? places[index] : rest;
            place = extension->placeIn(reference);
            event.setClientRectangle({reference.position(), reference.size()});
        } else if (index < count) {
            place = extension->placeIn(places[index]);
        }
        places[count++] = IWindowPosRecord(extension->window()->handle())
                              .setPosition(place.position())
                              .setSize(place.size())
                              .setMove()
                              .setSize()
                              .setNoAdjust()
                              .setInsertBehind(WINDOW_TOP);
    }
    return count;
}

// Towards the client the frame's own parts come first and then the extensions in their order; away
// from it the other way round.
IBase::Boolean IFrameHandler::calcFrameRect(IFrameEvent& event)
{
    const bool isToClient = event.parameter2().lowHalf();
    if (isToClient)
        event.setResult(defaultProcedure(event));
    const IFrameExtensionList& extensions = extensionsOf(event);
    if (extensions.isEmpty())
        return isToClient;

    auto& record = *reinterpret_cast<PelRect*>(event.parameter1().word());
    IRectangle rectangle(record);
    IFrameExtensionList::Cursor cursor(extensions);
    bool more = isToClient ? cursor.setToFirst() : cursor.setToLast();
    while (more) {
        const IFrameExtension& extension = *cursor.element();
        if (extension.referenceId() == FID_CLIENT)
            rectangle =
                isToClient ? extension.clientRectFor(rectangle) : extension.frameRectFor(rectangle);
        more = isToClient ? cursor.setToNext() : cursor.setToPrevious();
    }
    record = rectangle.asRECTL();
    // Here and now, since the next frame handler would add the extensions once more.
    if (!isToClient)
        event.setResult(defaultProcedure(event));
    return true;
}

IBase::Boolean IFrameHandler::paintFrame(IFrameEvent& event)
{
    event.setResult(defaultProcedure(event));
    const IFrameExtensionList& extensions = extensionsOf(event);
    if (extensions.isEmpty())
        return true;
    const IPresSpaceHandle space = event.frame()->presSpace();
    for (const IFrameExtension* extension : extensions)
        extension->drawSeparator(space);
    event.frame()->releasePresSpace(space);
    return true;
}
