/*
 * Turns the media events of a device's window into notifications for the observers of that device.
 * Each of these events is copied into its own class, whose device() finds the receiver; without a
 * device nobody is notified. Whatever the event was, it then goes on to IWindowNotifyHandler,
 * which decides the result.
 */
#include "immdvnot.hpp"
#include "immdev.hpp"
#include "immevent.hpp"
#include "platform/media/mediaservices.h"

IMMDeviceNotifyHandler& IMMDeviceNotifyHandler::defaultHandler()
{
    // Never deleted, so it outlasts even static devices that are destroyed at the end of the
    // program.
    static IMMDeviceNotifyHandler& handler = *new IMMDeviceNotifyHandler;
    return handler;
}

template <class Event>
static void notifyAs(const IEvent& event, const INotificationId& id)
{
    const Event own(event);
    // Observers get the address of this local copy, which is gone once notifyAs() returns.
    if (IMMDevice* const device = own.device())
        device->notifyObservers(INotificationEvent(id, *device, true, &own));
}

IBase::Boolean IMMDeviceNotifyHandler::dispatchHandlerEvent(IEvent& event)
{
    switch (event.eventId()) {
    case MM_COMMAND_ENDED:
        notifyAs<IMMNotifyEvent>(event, IMMDevice::commandNotifyId);
        break;
    case MM_USE:
        notifyAs<IMMPassDeviceEvent>(event, IMMDevice::passDeviceId);
        break;
    case MM_POSITION:
        notifyAs<IMMPositionChangeEvent>(event, IMMDevice::positionChangeId);
        break;
    case MM_CUE_POINT:
        notifyAs<IMMCuePointEvent>(event, IMMDevice::cuePointId);
        break;
    case MM_DEVICE_EVENT:
        notifyAs<IMMDeviceEvent>(event, IMMDevice::deviceEventId);
        break;
    }
    return IWindowNotifyHandler::dispatchHandlerEvent(event);
}
