/*
 * Passes medium events and the ends of commands to the device in driven; without one, medium
 * events do nothing here and command ends get the inherited treatment. passDevice goes by the
 * event's device instead: after another program has had the drive, it brings the table and the
 * position timer back in line with the disc that is there now.
 */
#include "immcdhdr.hpp"
#include "immcdda.hpp"
#include "immowin.hpp"
#include "iwinwtch.h"
#include "platform/media/mediaservices.h"

IMMAudioCDHandler& IMMAudioCDHandler::handleEventsFor(IMMAudioCD* device)
{
    IMMRemovableMediaHandler::handleEventsFor(device);
    return *this;
}

// __LINE__ gives the line where REFUSE is used, so the location tells the three forms apart.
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
    if (driven && event.eventId() == MM_COMMAND_ENDED) {
        IMMDeviceHandler::dispatchHandlerEvent(event);
        IMMNotifyEvent end(event);
        driven->handleCommandNotify(end);
        return false;
    }
    return IMMRemovableMediaHandler::dispatchHandlerEvent(event);
}

void IMMAudioCDHandler::mediaLoaded()
{
    if (driven)
        driven->takeNewDisc();
}

void IMMAudioCDHandler::mediaRemoved()
{
    if (driven)
        driven->clearTableOfContents();
}

// The disc may have been exchanged or taken out while another program had the device.
IBase::Boolean IMMAudioCDHandler::passDevice(IMMPassDeviceEvent& event)
{
    // Comes first because it restarts the poll with the number of the present medium. The exchange
    // handled below is therefore not announced again by checkMedia.
    const Boolean result = IMMRemovableMediaHandler::passDevice(event);
    auto* const device = dynamic_cast<IMMAudioCD*>(event.device());
    if (!device || !device->isOpen())
        return result;
    // When use is lost, the timer rests but the program stays for the later comparison. When use
    // is gained and the drive is empty, the program goes too.
    if (!event.isGainingUse() || !device->isMediaPresent()) {
        device->suspendPositionTimer();
        if (event.isGainingUse() && device->program().isValid())
            mediaRemoved();
        return result;
    }
    // The program may delete or close it whenever it tells that a track starts.
    const IWindowWatch watch(*device->messageWindow());
    // The watch is asked first: once the window is gone, device may no longer be followed.
    const auto isOpen = [&] { return !watch.isGone() && device->isOpen(); };
    device->readPendingTable();
    // A disc with another identifier counts as a removal and then an arrival, with a fresh test
    // between, as the first may close the device.
    if (isOpen() && device->program().discId() != device->uniqueDiscIdentifier()) {
        mediaRemoved();
        if (isOpen())
            mediaLoaded();
    }
    // suspendPositionTimer does not take back the user's wish for positions, so the timer can
    // resume here.
    if (isOpen() && device->isPositionTimerEnabled())
        device->startPositionTimer();
    return result;
}
