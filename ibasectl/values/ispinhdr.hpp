// Hears what the user does to a spin button. Attached to the button or to its owner.
#pragma once
#include "ictlevt.hpp"
#include "ihandler.hpp"

class ISpinHandler : public IHandler
{
public:
    Boolean dispatchHandlerEvent(IEvent& event) override;

protected:
    virtual Boolean upArrow(IControlEvent& event);
    virtual Boolean downArrow(IControlEvent& event);
    virtual Boolean spinEnded(IControlEvent& event);
};
