/*
 * Turns a message that sets notebook colours into a notification for observers, in two steps. The
 * message posts a note with the colour part, and the note, when it arrives, is mapped to a
 * notification id.
 */
#include "inotnot.hpp"
#include "controlnotes.h"
#include "inotebk.hpp"
#include "platform/controls/notebook.h"

static const INotificationId* idOf(unsigned long part)
{
    switch (part) {
    case BKA_BACKGROUNDPAGECOLOR:
        return &INotebook::pageBackgroundColorId;
    case BKA_BACKGROUNDMAJORCOLOR:
        return &INotebook::majorTabBackgroundColorId;
    case BKA_BACKGROUNDMINORCOLOR:
        return &INotebook::minorTabBackgroundColorId;
    case BKA_FOREGROUNDMAJORCOLOR:
        return &INotebook::majorTabForegroundColorId;
    case BKA_FOREGROUNDMINORCOLOR:
        return &INotebook::minorTabForegroundColorId;
    // For other parts the caller gets null and notifies nobody.
    default:
        return nullptr;
    }
}

IBase::Boolean INotebookNotifyHandler::dispatchHandlerEvent(IEvent& event)
{
    IWindow* const notebook = event.window();
    // The control has not handled the message yet. An observer told now would still read the old
    // colour, so the news is posted.
    if (event.eventId() == BKM_SETNOTEBOOKCOLORS)
        postNote(event, ControlNote::notebookColor, event.parameter2());
    else if (notebook && isNote(event, ControlNote::notebookColor))
        if (const INotificationId* const id = idOf(event.parameter1()))
            notebook->notifyObservers(INotificationEvent(*id, *notebook));
    return IWindowNotifyHandler::dispatchHandlerEvent(event);
}
