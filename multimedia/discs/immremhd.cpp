/*
 * Turns the two medium events that a device sends its own window into calls of mediaLoaded and
 * mediaRemoved, and ties the device's poll to its use. Attaching a handler starts the poll, losing
 * use stops it and gaining use starts it anew. Other events go on to IMMDeviceHandler.
 */
#include "immremhd.hpp"
#include "iexcept.hpp"
#include "immevent.hpp"
#include "immremed.hpp"
#include "librarymessages.h"

IMMRemovableMediaHandler& IMMRemovableMediaHandler::handleEventsFor(IMMRemovableMedia* device)
{
    IMMDeviceHandler::handleEventsFor(device);
    device->startMediaPoll();
    return *this;
}
// The poll goes on, since other handlers of the device may depend on it.
IMMRemovableMediaHandler& IMMRemovableMediaHandler::stopHandlingEventsFor(IMMRemovableMedia* device)
{
    IMMDeviceHandler::stopHandlingEventsFor(device);
    return *this;
}

// The argument is also made into text, so the exception names the form that was called. The return
// after the throw satisfies the compiler.
#define REFUSE(function)                                                                           \
    IMMRemovableMediaHandler& IMMRemovableMediaHandler::function                                   \
    {                                                                                              \
        IException::throwLibraryError(                                                             \
            LibraryMessage::wrongForm,                                                             \
            IExceptionLocation::in("immremhd", "IMMRemovableMediaHandler::" #function));           \
        return *this;                                                                              \
    }
REFUSE(handleEventsFor(IMMDevice*))
REFUSE(stopHandlingEventsFor(IMMDevice*))
REFUSE(handleEventsFor(IWindow*))
REFUSE(stopHandlingEventsFor(IWindow*))

IBase::Boolean IMMRemovableMediaHandler::dispatchHandlerEvent(IEvent& event)
{
    // False leaves the event to further handlers, such as the one that tells the observers.
    if (event.eventId() == loaded)
        return mediaLoaded(), false;
    if (event.eventId() == removed)
        return mediaRemoved(), false;
    return IMMDeviceHandler::dispatchHandlerEvent(event);
}

// The device may hear of its use from this handler first.
IBase::Boolean IMMRemovableMediaHandler::passDevice(IMMPassDeviceEvent& event)
{
    auto* const device = dynamic_cast<IMMRemovableMedia*>(event.device());
    if (!device)
        return false;
    IMMDeviceHandler::passDevice(event);
    // Stops even when use is gained, because startMediaPoll does nothing while the timer runs. If
    // 3 was known and 5 is in the drive now, the new poll begins with 5 and sends no events for
    // that exchange.
    device->stopMediaPoll();
    if (event.isGainingUse())
        device->startMediaPoll();
    return false;
}
