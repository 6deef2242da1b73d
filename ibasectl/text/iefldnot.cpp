#include "iefldnot.hpp"
#include "controlnotes.h"
#include "ientryfd.hpp"
#include "notificationcode.h"
#include "platform/controls/entryfield.h"

static void notifyOfInsertMode(const IControlEvent& event)
{
    IWindow* field = event.controlWindow();
    if (field && notificationOf(event) == Notification{CLASS_ENTRYFIELD, EN_INSERTMODETOGGLE})
        field->notifyObservers(INotificationEvent(IEntryField::insertModeId, *field, true,
                                                  WinQuerySysValue(WINDOW_DESKTOP, SV_INSERTMODE)));
}

static void notifyOfNote(const IEvent& event)
{
    IWindow* field = event.window();
    if (field && isNote(event, ControlNote::entryLimit))
        field->notifyObservers(
            INotificationEvent(IEntryField::limitId, *field, true, event.parameter1()));
    else if (field && isNote(event, ControlNote::entryReadOnly))
        field->notifyObservers(
            INotificationEvent(IEntryField::dataUpdateId, *field, true, !event.parameter1()));
}

IBase::Boolean IEntryFieldNotifyHandler::dispatchHandlerEvent(IEvent& event)
{
    switch (event.eventId()) {
    case EM_SETTEXTLIMIT:
        postNote(event, ControlNote::entryLimit, event.parameter1());
        break;
    case EM_SETREADONLY:
        postNote(event, ControlNote::entryReadOnly, event.parameter1());
        break;
    case WM_CONTROL:
        notifyOfInsertMode(IControlEvent(event));
        break;
    default:
        notifyOfNote(event);
    }
    return ITextControlNotifyHandler::dispatchHandlerEvent(event);
}
