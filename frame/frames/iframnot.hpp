// Tells a frame's observers also when it becomes active or another window does.
#pragma once
#include "iwinnhdr.hpp"

class IFrameNotifyHandler : public IWindowNotifyHandler
{
public:
    Boolean dispatchHandlerEvent(IEvent& event) override;
};
