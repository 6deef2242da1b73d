// Tells the observers of a container what the user selects and opens, and its new title.
#pragma once
#include "iwinnhdr.hpp"

class IContainerNotifyHandler : public IWindowNotifyHandler
{
public:
    Boolean dispatchHandlerEvent(IEvent& event) override;
};
