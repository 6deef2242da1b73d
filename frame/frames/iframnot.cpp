/*
 * Turns a change of activation into a notification in two steps: the event itself only posts a
 * note, and the observers are told when that note comes back through the same
 * dispatchHandlerEvent().
 */
#include "iframnot.hpp"
#include "controlnotes.h"
#include "iframe.hpp"
#include "platform/window/window.h"

constinit const INotificationId IFrameWindow::closeId = "IFrameWindow::close";
constinit const INotificationId IFrameWindow::activateId = "IFrameWindow::activate";
constinit const INotificationId IFrameWindow::deactivateId = "IFrameWindow::deactivate";

IWindowNotifyHandler& IFrameWindow::notifyHandler()
{
    static IFrameNotifyHandler& handler = *new IFrameNotifyHandler;
    return handler;
}

IBase::Boolean IFrameNotifyHandler::dispatchHandlerEvent(IEvent& event)
{
    if (event.eventId() == WM_ACTIVATE && event.parameter2() == event.handle())
        postNote(event, ControlNote::frameActivation, event.parameter1().lowHalf());
    // Without a window object nobody is told, but the event still goes on to the base class.
    if (isNote(event, ControlNote::frameActivation))
        if (IWindow* frame = event.window())
            frame->notifyObservers(INotificationEvent(
                event.parameter1() ? IFrameWindow::activateId : IFrameWindow::deactivateId, *frame,
                false));
    return IWindowNotifyHandler::dispatchHandlerEvent(event);
}
