#include "immcdhdr.hpp"
#include "immcdda.hpp"
#include "platform/media/mediaservices.h"

IMMAudioCDHandler& IMMAudioCDHandler::handleEventsFor(IMMAudioCD* device)
{
    served = device;
    IMMRemovableMediaHandler::handleEventsFor(device);
    return *this;
}

#define REFUSE(function)                                                                           \
    IMMAudioCDHandler& IMMAudioCDHandler::function                                                 \
    {                                                                                              \
        IException::throwLibraryError(2, {"immcdhdr", "IMMAudioCDHandler::" #function, __LINE__}); \
        return *this;                                                                              \
    }
REFUSE(handleEventsFor(IMMRemovableMedia*))
REFUSE(handleEventsFor(IMMDevice*))
REFUSE(handleEventsFor(IWindow*))

IBase::Boolean IMMAudioCDHandler::dispatchHandlerEvent(IEvent& event)
{
    const Boolean result = IMMRemovableMediaHandler::dispatchHandlerEvent(event);
    if (event.eventId() == MM_COMMAND_ENDED) {
        IMMNotifyEvent end(event);
        if (auto* const device = dynamic_cast<IMMAudioCD*>(end.device()))
            device->handleCommandNotify(end);
    }
    return result;
}

void IMMAudioCDHandler::mediaLoaded()
{
    if (!served)
        return;
    served->readTable();
    if (served->isAutoPlayEnabled())
        served->play();
}

void IMMAudioCDHandler::mediaRemoved()
{
    if (served)
        served->clearTableOfContents();
}

// The disc may have been exchanged while another program had the device.
IBase::Boolean IMMAudioCDHandler::passDevice(IMMPassDeviceEvent& event)
{
    const Boolean result = IMMRemovableMediaHandler::passDevice(event);
    auto* const device = dynamic_cast<IMMAudioCD*>(event.device());
    if (!device || !device->isOpen())
        return result;
    if (!event.isGainingUse() || !device->isMediaPresent()) {
        device->suspendPositionTimer();
        return result;
    }
    device->readPendingTable();
    if (device->program().discId() != device->uniqueDiscIdentifier()) {
        mediaRemoved();
        mediaLoaded();
    }
    if (device->isPositionTimerEnabled())
        device->startPositionTimer();
    return result;
}
