/*
 * Posts a note when SBM_SETPOS passes through and notifies observers only once such a note comes
 * in as an event, with the position carried along in parameter 1.
 */
#include "iscrbnot.hpp"
#include "controlnotes.h"
#include "iscrobar.hpp"
#include "platform/window/window.h"

IBase::Boolean IScrollBarNotifyHandler::dispatchHandlerEvent(IEvent& event)
{
    if (event.eventId() == SBM_SETPOS)
        postNote(event, ControlNote::scrollBoxPosition, event.parameter1());
    else if (IWindow* bar = event.window(); bar && isNote(event, ControlNote::scrollBoxPosition))
        bar->notifyObservers(
            INotificationEvent(IScrollBar::scrollBoxPositionId, *bar, true, event.parameter1()));
    return IWindowNotifyHandler::dispatchHandlerEvent(event);
}
