/*
 * Carries what happens to an audio disc to the device that plays it: a new disc has its table
 * taken, a disc that goes has it cleared, and the end of a command goes to the device.
 * dispatchHandlerEvent first notes in served which device the event belongs to, because
 * mediaLoaded and mediaRemoved get no event to ask. When the use of the device changes hands,
 * passDevice compares the disc in the drive with the program that is kept.
 */
#include "immcdhdr.hpp"
#include "devicesteps.h"
#include "immcdda.hpp"
#include "immowin.hpp"
#include "librarymessages.h"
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
        IException::throwLibraryError(                                                             \
            LibraryMessage::wrongForm,                                                             \
            IExceptionLocation::in("immcdhdr", "IMMAudioCDHandler::" #function));                  \
        return *this;                                                                              \
    }
REFUSE(handleEventsFor(IMMRemovableMedia*))
REFUSE(handleEventsFor(IMMDevice*))
REFUSE(handleEventsFor(IWindow*))

IBase::Boolean IMMAudioCDHandler::dispatchHandlerEvent(IEvent& event)
{
    // It may be attached to several.
    if (auto* const device = dynamic_cast<IMMAudioCD*>(IMMDeviceBaseEvent(event).device()))
        served = device;
    // Just the handler that the device has made passes the end on. With two more attached, one end
    // would otherwise reach handleCommandNotify three times.
    if (isOwn && event.eventId() == MM_COMMAND_ENDED) {
        IMMDeviceHandler::dispatchHandlerEvent(event);
        IMMNotifyEvent end(event);
        served->handleCommandNotify(end);
        return false;
    }
    return IMMRemovableMediaHandler::dispatchHandlerEvent(event);
}

void IMMAudioCDHandler::mediaLoaded()
{
    if (served)
        served->takeNewDisc();
}

void IMMAudioCDHandler::mediaRemoved()
{
    if (served)
        served->clearTableOfContents();
}

// The disc may have been exchanged or taken out while another program had the device. Any question
// about it would take the device back from who has got it since.
IBase::Boolean IMMAudioCDHandler::passDevice(IMMPassDeviceEvent& event)
{
    auto* const device = dynamic_cast<IMMAudioCD*>(event.device());
    if (!device)
        return IMMRemovableMediaHandler::passDevice(event);
    const IMMDeviceSteps steps(*device);
    const Boolean result = IMMRemovableMediaHandler::passDevice(event);
    // By now the device may be closed, or the event out of date: one that tells of gaining use
    // while isAcquired() is false ends here.
    if (!device->isOpen() || event.isGainingUse() != device->isAcquired())
        return result;
    // The order matters: on losing use the drive is not asked at all. The program is then kept, so
    // that it can be compared when the use comes back; it goes if the drive turns out empty.
    if (!event.isGainingUse() || !device->isMediaPresent()) {
        device->suspendPositionTimer();
        if (event.isGainingUse() && device->program().isValid())
            mediaRemoved();
        return result;
    }
    // Has to come before the comparison, which would otherwise take a disc whose table is still
    // unread for an exchanged one.
    device->readPendingTable();
    // A handler of the program may delete or close it.
    const IWindowWatch watch(*device->messageWindow());
    const auto isOpen = [&] { return !watch.isGone() && device->isOpen(); };
    // An exchange is told as a removal and an arrival, so derived handlers hear both. The first
    // may close the device, hence the test between them.
    if (device->program().discId() != device->uniqueDiscIdentifier()) {
        mediaRemoved();
        if (isOpen())
            mediaLoaded();
    }
    if (isOpen() && device->isPositionTimerEnabled())
        device->startPositionTimer();
    return result;
}
