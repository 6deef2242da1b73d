// How a frame makes room for its extensions.
#include "iframdat.h"
#include "iframhdr.hpp"
#include "iwposbuf.hpp"

static const IFrameExtensionList& extensionsOf(const IFrameWindow* frame)
{
    static const IFrameExtensionList& none = *new IFrameExtensionList;
    const IFrameExtensionList* extensions = frame ? frame->extensionList() : nullptr;
    return extensions ? *extensions : none;
}

unsigned long IFrameHandler::extensionCount(IFrameWindow* frame)
{
    return extensionsOf(frame).numberOfElements();
}

IBase::Boolean IFrameHandler::format(IFrameFormatEvent& event)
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
    auto* places = reinterpret_cast<WindowPosition*>(event.parameter1().word());
    for (IFrameExtension* extension : extensionsOf(event.frame())) {
        const unsigned long id = extension->referenceId();
        auto* records = reinterpret_cast<IWindowPosRecord*>(places);
        const unsigned long index = IWindowPosRecordArray(records, count).indexOfId(id);
        WindowPosition& place = places[count];
        place = {};
        if (id == FID_CLIENT) {
            // There may be no client yet.
            const IRectangle room = event.clientRectangle();
            WindowPosition rest{.cy = static_cast<int32_t>(room.height()),
                                .cx = static_cast<int32_t>(room.width()),
                                .y = static_cast<int32_t>(room.bottom()),
                                .x = static_cast<int32_t>(room.left())};
            WindowPosition& reference = index < count ? places[index] : rest;
            place = extension->placeIn(reference);
            event.setClientRectangle(
                {IPoint(reference.x, reference.y), ISize(reference.cx, reference.cy)});
        } else if (index < count) {
            place = extension->placeIn(places[index]);
        }
        place.flags = POS_SIZE | POS_MOVE | POS_NOADJUST;
        place.behind = WINDOW_TOP;
        place.window = extension->window()->handle();
        ++count;
    }
    return count;
}

// Towards the client the frame's own parts come first and then the extensions in their order; away
// from it the other way round.
IBase::Boolean IFrameHandler::calcRect(IFrameEvent& event)
{
    const bool isToClient = event.parameter2().lowHalf();
    if (isToClient)
        event.setResult(defaultProcedure(event));
    const IFrameExtensionList& extensions = extensionsOf(event.frame());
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
    return isToClient;
}

IBase::Boolean IFrameHandler::paint(IFrameEvent& event)
{
    event.setResult(defaultProcedure(event));
    const IFrameExtensionList& extensions = extensionsOf(event.frame());
    if (extensions.isEmpty())
        return true;
    const IPresSpaceHandle space = event.frame()->presSpace();
    for (const IFrameExtension* extension : extensions)
        extension->drawSeparator(space);
    event.frame()->releasePresSpace(space);
    return true;
}
