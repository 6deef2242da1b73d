// Hears when a medium comes or goes. While it is attached, the device looks for that.
//
//   struct Discs : IMMRemovableMediaHandler
//   {
//       void mediaLoaded() override { isIn = true; }
//       void mediaRemoved() override { isIn = false; }
//       bool isIn = false;
//   };
#pragma once
#include "immdvhdr.hpp"

class IMMRemovableMedia;

class IMMRemovableMediaHandler : public IMMDeviceHandler
{
public:
    // What the device sends its own window.
    enum MediumEvent : std::uint16_t { loaded = 0xFFF4, removed };

    virtual IMMRemovableMediaHandler& handleEventsFor(IMMRemovableMedia* device);
    virtual IMMRemovableMediaHandler& stopHandlingEventsFor(IMMRemovableMedia* device);
    // Serves devices with a door only: these throw.
    IMMRemovableMediaHandler& handleEventsFor(IMMDevice* device) override;
    IMMRemovableMediaHandler& stopHandlingEventsFor(IMMDevice* device) override;
    IMMRemovableMediaHandler& handleEventsFor(IWindow* window) override;
    IMMRemovableMediaHandler& stopHandlingEventsFor(IWindow* window) override;

    Boolean dispatchHandlerEvent(IEvent& event) override;

protected:
    virtual void mediaLoaded() {}
    virtual void mediaRemoved() {}
    Boolean passDevice(IMMPassDeviceEvent& event) override;
};
