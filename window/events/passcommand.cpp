/*
 * Sends a command to the owner of a window and makes the owner's answer the result of the event.
 */
#include "passcommand.h"
#include "icmdhdr.hpp"
#include "iwindow.hpp"
#include "platform/window/frames.h"

IWindow* takingOwner(const IWindow& window)
{
    IWindow* owner = window.owner();
    return owner == IWindow::desktopWindow() || owner == IWindow::objectWindow() ? nullptr : owner;
}

IBase::Boolean passCommand(IEvent& event, const IWindow& window)
{
    const IWindow* owner = takingOwner(window);
    if (!owner)
        return false;
    const bool isClient = window.id() == FID_CLIENT && owner->isFrameWindow();
    if (isClient && event.parameter2() & ICommandEvent::forwarded)
        return false;
    // Only a client adds the mark. For other windows the second parameter goes on unchanged, with
    // a mark it may already carry.
    event.setResult(
        owner->sendEvent(event.eventId(), event.parameter1(),
                         event.parameter2() | (isClient ? ICommandEvent::forwarded : 0)));
    return true;
}
