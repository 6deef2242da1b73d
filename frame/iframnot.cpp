#include "iframnot.hpp"
#include "iframe.hpp"
#include "platform/window/window.h"

constinit const INotificationId IFrameWindow::closeId = "IFrameWindow::close";
constinit const INotificationId IFrameWindow::activateId = "IFrameWindow::activate";
constinit const INotificationId IFrameWindow::deactivateId = "IFrameWindow::deactivate";

// Posted, so that observers hear of it when the change is complete.
static constexpr unsigned long activationChanged = 0xFFF1, activationMark = 0x7F0B;

IFrameNotifyHandler& IFrameNotifyHandler::defaultHandler()
{
    static IFrameNotifyHandler& handler = *new IFrameNotifyHandler;
    return handler;
}

IBase::Boolean IFrameNotifyHandler::dispatchHandlerEvent(IEvent& event)
{
    if (event.eventId() == WM_ACTIVATE && event.parameter2() == event.handle()) {
        event.handle().postEvent(activationChanged, event.parameter1().lowHalf(), activationMark);
        return false;
    }
    if (event.eventId() == activationChanged && event.parameter2() == activationMark) {
        if (IWindow* frame = event.window())
            frame->notifyObservers(INotificationEvent(
                event.parameter1() ? IFrameWindow::activateId : IFrameWindow::deactivateId, *frame,
                false));
        return false;
    }
    return IWindowNotifyHandler::dispatchHandlerEvent(event);
}
