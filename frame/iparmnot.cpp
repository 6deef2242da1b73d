#include "iparmnot.h"
#include "iwindow.hpp"
#include "platform/window/window.h"

// Posted to the window itself: the change is complete when it arrives.
static constexpr unsigned long parameterChanged = 0xFFF1;

const IParameterNotifyHandler::Notification*
IParameterNotifyHandler::find(unsigned long parameter) const
{
    for (const Notification& notification : notifications)
        if (notification.parameter == parameter)
            return &notification;
    return nullptr;
}

IBase::Boolean IParameterNotifyHandler::dispatchHandlerEvent(IEvent& event)
{
    const Notification* notification = find(event.parameter1());
    if (notification && event.eventId() == WM_PRESPARAMCHANGED)
        event.handle().postEvent(parameterChanged, event.parameter1(), mark);
    if (notification && event.eventId() == parameterChanged && event.parameter2() == mark)
        if (IWindow* window = event.window())
            window->notifyObservers(INotificationEvent(*notification->id, *window));
    return IWindowNotifyHandler::dispatchHandlerEvent(event);
}
