/*
 * Turns the WM_CONTROL messages of a list box into notifications for its observers: LN_SELECT into
 * selectId and LN_ENTER into enterId.
 */
#include "ilstbnot.hpp"
#include "ilistbas.hpp"
#include "notificationcode.h"
#include "platform/controls/listbox.h"

static void notifyOfChoice(const IControlEvent& event)
{
    const Notification notification = notificationOf(event);
    IWindow* list = event.controlWindow();
    // Other controls reuse the same codes for other things, so the class is checked before the
    // code is read.
    if (!list || notification.windowClass != CLASS_LISTBOX)
        return;
    if (notification.code == LN_SELECT)
        list->notifyObservers(INotificationEvent(IBaseListBox::selectId, *list));
    else if (notification.code == LN_ENTER)
        list->notifyObservers(INotificationEvent(IBaseListBox::enterId, *list));
}

IBase::Boolean IBaseListBoxNotifyHandler::dispatchHandlerEvent(IEvent& event)
{
    if (event.eventId() == WM_CONTROL)
        notifyOfChoice(IControlEvent(event));
    // The event goes on whether or not observers were told, so telling them does not use it up.
    return IWindowNotifyHandler::dispatchHandlerEvent(event);
}
