// Tell the observers of a spin button that its field has another number or text.
#pragma once
#include "iwinnhdr.hpp"

class INumericSpinButtonNotifyHandler : public IWindowNotifyHandler
{
public:
    Boolean dispatchHandlerEvent(IEvent& event) override;
};

class ITextSpinButtonNotifyHandler : public IWindowNotifyHandler
{
public:
    Boolean dispatchHandlerEvent(IEvent& event) override;
};
