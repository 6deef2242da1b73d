// Tells the observers of a scroll bar where its box is now.
#pragma once
#include "iwinnhdr.hpp"

class IScrollBarNotifyHandler : public IWindowNotifyHandler
{
public:
    Boolean dispatchHandlerEvent(IEvent& event) override;
};
