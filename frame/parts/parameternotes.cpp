/*
 * Posts a note when a listed presentation parameter changes, and tells the window's observers when
 * an event is that note. Both carry the parameter's number first, so one search serves both;
 * numbers not in the table are ignored.
 */
#include "parameternotes.h"
#include "iwindow.hpp"
#include "platform/window/window.h"
#include <algorithm>

void notifyOfParameter(const IEvent& event, ControlNote note,
                       std::span<const ParameterNotification> notifications)
{
    const auto notification = std::ranges::find(notifications, event.parameter1().word(),
                                                &ParameterNotification::parameter);
    if (notification == notifications.end())
        return;
    if (event.eventId() == WM_PRESPARAMCHANGED)
        postNote(event, note, event.parameter1());
    if (isNote(event, note))
        if (IWindow* window = event.window())
            window->notifyObservers(INotificationEvent(*notification->id, *window));
}
