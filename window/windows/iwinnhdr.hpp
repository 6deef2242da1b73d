// Turns the messages of a window into notifications for its observers.
#pragma once
#include "ihandler.hpp"

class IWindowNotifyHandler : public IHandler
{
public:
    // Serves every window that has no handler of its own.
    static IWindowNotifyHandler& defaultHandler();

    // Never deals with the event.
    Boolean dispatchHandlerEvent(IEvent& event) override;
};
