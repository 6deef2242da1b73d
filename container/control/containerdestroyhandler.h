// Cleans containers up when their windows go, ends editing before the view moves, and shows what a
// program scrolled to before the window had its size.
#pragma once
#include "ihandler.hpp"

class ICnrDestroyHandler : public IHandler
{
public:
    static ICnrDestroyHandler& instance();
    Boolean dispatchHandlerEvent(IEvent& event) override;
};
