// The keys of a dialog for canvases: tab and arrow keys move the focus, Enter presses the default
// button, and mnemonics reach their controls. One handler serves all canvases.
#pragma once
#include "ihandler.hpp"

class ICanvas;
class IKeyboardEvent;

class ICVKeyboardHandler : public IHandler
{
public:
    static ICVKeyboardHandler& instance();

    virtual ICVKeyboardHandler& handleEventsFor(ICanvas* canvas);
    virtual ICVKeyboardHandler& stopHandlingEventsFor(ICanvas* canvas);
    Boolean dispatchHandlerEvent(IEvent& event) override;

protected:
    ICVKeyboardHandler() = default;
    virtual Boolean key(IKeyboardEvent& event);

    // Windows that are no canvases are refused.
    IHandler& handleEventsFor(IWindow* window) override;
    IHandler& stopHandlingEventsFor(IWindow* window) override;
};
