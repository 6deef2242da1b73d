// Tells the observers of a device what its window hears.
#pragma once
#include "iwinnhdr.hpp"

class IMMDeviceNotifyHandler : public IWindowNotifyHandler
{
public:
    // Serves every device that has no handler of its own.
    static IMMDeviceNotifyHandler& defaultHandler();

    Boolean dispatchHandlerEvent(IEvent& event) override;
};
