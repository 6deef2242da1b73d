// Cleans containers up when their windows go, and ends editing before the view moves.
#pragma once
#include "ihandler.hpp"

class ICnrDestroyHandler : public IHandler
{
public:
    static ICnrDestroyHandler& instance();
    Boolean dispatchHandlerEvent(IEvent& event) override;
};
