#include "iparmnot.h"
#include "iwindow.hpp"
#include "platform/window/window.h"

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
        postNote(event, note, event.parameter1());
    if (notification && isNote(event, note))
        if (IWindow* window = event.window())
            window->notifyObservers(INotificationEvent(*notification->id, *window));
    return IWindowNotifyHandler::dispatchHandlerEvent(event);
}
