// Hears of what happens to the devices that it is attached to. Override what you need, and return
// true to keep an event from the handlers behind. That a command such as play() has ended is for
// observers, see IMMDevice::commandNotifyId. What was told before a stop() may arrive after it,
// unless IMMDevice::removeNotifications() takes it away.
//
//   #include <immevent.hpp>
//   struct Positions : IMMDeviceHandler
//   {
//       Boolean positionChange(IMMPositionChangeEvent& event) override
//       {
//           return position = event.position().mediaTime(), false;
//       }
//       unsigned long position = 0;
//   };
#pragma once
#include "ihandler.hpp"

class IMMCuePointEvent;
class IMMDevice;
class IMMDeviceEvent;
class IMMPassDeviceEvent;
class IMMPositionChangeEvent;

class IMMDeviceHandler : public IHandler
{
public:
    virtual IMMDeviceHandler& handleEventsFor(IMMDevice* device);
    virtual IMMDeviceHandler& stopHandlingEventsFor(IMMDevice* device);
    // Serves devices only: these throw.
    IMMDeviceHandler& handleEventsFor(IWindow* window) override;
    IMMDeviceHandler& stopHandlingEventsFor(IWindow* window) override;

    Boolean dispatchHandlerEvent(IEvent& event) override;

protected:
    virtual Boolean cuePoint(IMMCuePointEvent& event);
    virtual Boolean deviceEvent(IMMDeviceEvent& event);
    virtual Boolean passDevice(IMMPassDeviceEvent& event);
    virtual Boolean positionChange(IMMPositionChangeEvent& event);
};
