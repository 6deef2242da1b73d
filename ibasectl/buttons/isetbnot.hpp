// Tells the observers of a setting button its new state.
#pragma once
#include "ibutnnot.hpp"

class ISettingButtonNotifyHandler : public IButtonNotifyHandler
{
public:
    Boolean dispatchHandlerEvent(IEvent& event) override;
};
