/*
 * Ties an event handler to devices by way of their message windows and sorts what arrives there.
 * Attaching and detaching hand the device's window to IHandler, and dispatchHandlerEvent() later
 * finds the device again from the window of the event. The end of a command or of a companion goes
 * to the device itself. Use, position, cue point and device events go to the virtual methods,
 * which keep nothing from the handlers behind unless they are overridden.
 */
#include "immdvhdr.hpp"
#include "iexcept.hpp"
#include "immdev.hpp"
#include "immevent.hpp"
#include "immowin.hpp"
#include "librarymessages.h"
#include "mediamodules.h"
#include "platform/media/mediaservices.h"

IMMDeviceHandler& IMMDeviceHandler::handleEventsFor(IMMDevice* device)
{
    // The device must not be null, since it is asked for its window here.
    IHandler::handleEventsFor(device->messageWindow());
    return *this;
}
IMMDeviceHandler& IMMDeviceHandler::stopHandlingEventsFor(IMMDevice* device)
{
    IHandler::stopHandlingEventsFor(device->messageWindow());
    return *this;
}

IMMDeviceHandler& IMMDeviceHandler::handleEventsFor(IWindow*)
{
    IException::throwLibraryError(
        LibraryMessage::wrongForm,
        IExceptionLocation::in("immdvhdr", "IMMDeviceHandler::handleEventsFor(IWindow*)"));
    return *this;
}
IMMDeviceHandler& IMMDeviceHandler::stopHandlingEventsFor(IWindow*)
{
    IException::throwLibraryError(
        LibraryMessage::wrongForm,
        IExceptionLocation::in("immdvhdr", "IMMDeviceHandler::stopHandlingEventsFor(IWindow*)"));
    return *this;
}

IBase::Boolean IMMDeviceHandler::dispatchHandlerEvent(IEvent& event)
{
    // Null when the window of the event is not an IMMMessageWindow. The first two cases test for
    // that; the others don't use this pointer.
    IMMDevice* const device = IMMDeviceBaseEvent(event).device();
    switch (event.eventId()) {
    case MM_COMMAND_ENDED:
        if (device)
            device->noteEndOfCommand(IMMNotifyEvent(event));
        // False although the device has taken note, so that the handlers behind hear of the end as
        // well.
        return false;
    case DM_COMPANION_ENDED:
        if (device)
            device->noteEndOfCompanion(event);
        return false;
    case MM_USE:
        return offerAs<IMMPassDeviceEvent>(event, [this](auto& own) { return passDevice(own); });
    case MM_POSITION:
        return offerAs<IMMPositionChangeEvent>(event,
                                               [this](auto& own) { return positionChange(own); });
    case MM_CUE_POINT:
        return offerAs<IMMCuePointEvent>(event, [this](auto& own) { return cuePoint(own); });
    case MM_DEVICE_EVENT:
        return offerAs<IMMDeviceEvent>(event, [this](auto& own) { return deviceEvent(own); });
    }
    return false;
}

// A device that another program has taken still answers: the next command takes it back.
IBase::Boolean IMMDeviceHandler::passDevice(IMMPassDeviceEvent& event)
{
    // Done for a loss as well as for a gain, as isGainingUse() is not asked. An override that
    // doesn't call this method leaves the device without it.
    if (IMMDevice* const device = event.device())
        device->setUseGranted(true);
    return false;
}
IBase::Boolean IMMDeviceHandler::cuePoint(IMMCuePointEvent&) { return false; }
IBase::Boolean IMMDeviceHandler::deviceEvent(IMMDeviceEvent&) { return false; }
IBase::Boolean IMMDeviceHandler::positionChange(IMMPositionChangeEvent&) { return false; }
