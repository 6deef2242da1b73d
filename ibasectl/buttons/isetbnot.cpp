/*
 * Reports a new check state in two steps: BM_SETCHECK posts a note that carries the state, and
 * only the arrival of that note makes the observers hear of it.
 */
#include "isetbnot.hpp"
#include "controlnotes.h"
#include "isetbut.hpp"
#include "platform/window/window.h"

IBase::Boolean ISettingButtonNotifyHandler::dispatchHandlerEvent(IEvent& event)
{
    if (event.eventId() == BM_SETCHECK)
        postNote(event, ControlNote::checkState, event.parameter1());
    else if (IWindow* button = event.window(); button && isNote(event, ControlNote::checkState))
        button->notifyObservers(
            INotificationEvent(ISettingButton::selectId, *button, true, event.parameter1()));
    return IButtonNotifyHandler::dispatchHandlerEvent(event);
}
