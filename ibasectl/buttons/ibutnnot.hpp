// Tells the observers of a button that the user has clicked it.
#pragma once
#include "itxctnot.hpp"

class IButtonNotifyHandler : public ITextControlNotifyHandler
{
public:
    Boolean dispatchHandlerEvent(IEvent& event) override;
};
