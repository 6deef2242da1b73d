/*
 * Tells observers of the medium events, with 1 for a medium that has come and 0 for one that has
 * gone, and then lets the base class handle the event as well.
 */
#include "immremnh.hpp"
#include "immevent.hpp"
#include "immremed.hpp"
#include "immremhd.hpp"

IMMRemovableMediaNotifyHandler& IMMRemovableMediaNotifyHandler::defaultHandler()
{
    // Made at the first call and not deleted, so devices that are destroyed while the program ends
    // can still use it.
    static IMMRemovableMediaNotifyHandler& handler = *new IMMRemovableMediaNotifyHandler;
    return handler;
}

IBase::Boolean IMMRemovableMediaNotifyHandler::dispatchHandlerEvent(IEvent& event)
{
    const bool isLoaded = event.eventId() == IMMRemovableMediaHandler::loaded;
    if (isLoaded || event.eventId() == IMMRemovableMediaHandler::removed)
        if (IMMDevice* const device = IMMDeviceBaseEvent(event).device())
            device->notifyObservers(INotificationEvent(IMMRemovableMedia::mediaLoadedId, *device,
                                                       true, isLoaded ? 1 : 0));
    return IMMDeviceNotifyHandler::dispatchHandlerEvent(event);
}
