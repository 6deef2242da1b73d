// Hears what happens to an audio disc and its drive. The device's own handler also lets it go
// through its program; those of programs only listen.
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
    IMMAudioCD* driven = nullptr; // of the device's own handler
};
