// The keys of a dialog for canvases: tab and arrow keys move the focus, Enter presses the default
// button, and mnemonics reach their controls. One handler serves all canvases.
#pragma once
#include "ityphdr.hpp"

class ICanvas;
class IKeyboardEvent;

class ICVKeyboardHandler : public ITypedHandler<ICVKeyboardHandler, ICanvas>
{
public:
    static ICVKeyboardHandler& instance();

    Boolean dispatchHandlerEvent(IEvent& event) override;

protected:
    ICVKeyboardHandler();
    virtual Boolean key(IKeyboardEvent& event);
};
