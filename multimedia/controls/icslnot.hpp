// Tells the observers of a dial how the user turns it.
#pragma once
#include "itxctnot.hpp"

class ICircularSliderNotifyHandler : public ITextControlNotifyHandler
{
public:
    Boolean dispatchHandlerEvent(IEvent& event) override;
};
