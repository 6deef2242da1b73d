// Hears what happens to an audio disc and its drive. Call the inherited functions first: then the
// device's program is that of the disc.
//
//   struct Discs : IMMAudioCDHandler
//   {
//       void mediaLoaded() override { IMMAudioCDHandler::mediaLoaded(), ++count; }
//       int count = 0;
//   };
#pragma once
#include "immremhd.hpp"

class IMMAudioCD;

class IMMAudioCDHandler : public IMMRemovableMediaHandler
{
public:
    virtual IMMAudioCDHandler& handleEventsFor(IMMAudioCD* device);
    // Serves audio discs only: these throw.
    IMMAudioCDHandler& handleEventsFor(IMMRemovableMedia* device) override;
    IMMAudioCDHandler& handleEventsFor(IMMDevice* device) override;
    IMMAudioCDHandler& handleEventsFor(IWindow* window) override;

    Boolean dispatchHandlerEvent(IEvent& event) override;

protected:
    void mediaLoaded() override;
    void mediaRemoved() override;
    Boolean passDevice(IMMPassDeviceEvent& event) override;

private:
    friend class IMMAudioCD;
    IMMAudioCD* served = nullptr;
    Boolean isOwn = false; // the one that the device has made
};
