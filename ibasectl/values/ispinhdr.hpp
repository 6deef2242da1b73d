// Hears what the user does with the arrows of a spin button; what he types an IEditHandler hears.
// Attached to the button or to its owner.
//
//   struct Spins : ISpinHandler
//   {
//       Boolean spinEnded(IControlEvent&) override { return ++count, false; }
//       int count = 0;
//   } spins;
//   spins.handleEventsFor(&canvas); // hears of all spin buttons on it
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
