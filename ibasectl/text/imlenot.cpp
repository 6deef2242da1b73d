/*
 * Turns two messages to a multi-line edit field into notifications for its observers. The message
 * itself only leaves a note; the observers are told when the note arrives as an event of its own.
 */
#include "imlenot.hpp"
#include "controlnotes.h"
#include "imle.hpp"
#include "platform/window/messages.h"

static void notifyOfNote(const IEvent& event)
{
    IWindow* edit = event.window();
    // The new limit travels as the event's data; for read-only the flag is inverted, so 1 arrives
    // as false.
    if (edit && isNote(event, ControlNote::editLimit))
        edit->notifyObservers(
            INotificationEvent(IMultiLineEdit::limitId, *edit, true, event.parameter1()));
    else if (edit && isNote(event, ControlNote::editReadOnly))
        edit->notifyObservers(
            INotificationEvent(IMultiLineEdit::dataUpdateId, *edit, true, !event.parameter1()));
}

IBase::Boolean IMultiLineEditNotifyHandler::dispatchHandlerEvent(IEvent& event)
{
    switch (event.eventId()) {
    case MLM_SETTEXTLIMIT:
        postNote(event, ControlNote::editLimit, event.parameter1());
        break;
    case MLM_SETREADONLY:
        postNote(event, ControlNote::editReadOnly, event.parameter1());
        break;
    default:
        notifyOfNote(event);
    }
    return ITextControlNotifyHandler::dispatchHandlerEvent(event);
}
