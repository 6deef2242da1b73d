// Tells the observers of a device with a door also of its medium.
#pragma once
#include "immdvnot.hpp"

class IMMRemovableMediaNotifyHandler : public IMMDeviceNotifyHandler
{
public:
    static IMMRemovableMediaNotifyHandler& defaultHandler();

    Boolean dispatchHandlerEvent(IEvent& event) override;
};
