// Tell the observers of a spin button when the user comes to it and leaves it, and that its field
// has another number or text.
#pragma once
#include "iwinnhdr.hpp"

// Of the focus alone.
class ISpinButtonNotifyHandler : public IWindowNotifyHandler
{
public:
    Boolean dispatchHandlerEvent(IEvent& event) override;
};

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
