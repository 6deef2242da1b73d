// Tells a menu's observers also of its colours.
#pragma once
#include "iwinnhdr.hpp"

class IMenuNotifyHandler : public IWindowNotifyHandler
{
public:
    Boolean dispatchHandlerEvent(IEvent& event) override;
};
