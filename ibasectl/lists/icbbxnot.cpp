/*
 * Turns messages of a combo box into notifications for its observers: a selection or an enter from
 * WM_CONTROL, the focus from CBM_FOCUSMOVED. Messages that don't return early go on to the entry
 * field's handler.
 */
#include "icbbxnot.hpp"
#include "icombobs.hpp"
#include "notificationcode.h"
#include "platform/controls/combobox.h"

static void notifyOfChoice(const IControlEvent& event)
{
    const Notification notification = notificationOf(event);
    IWindow* box = event.controlWindow();
    // Passes over controls without an IWindow object and those of another window class.
    if (!box || notification.windowClass != CLASS_COMBOBOX)
        return;
    if (notification.code == CBN_LBSELECT)
        box->notifyObservers(INotificationEvent(IBaseComboBox::selectId, *box));
    else if (notification.code == CBN_ENTER)
        box->notifyObservers(INotificationEvent(IBaseComboBox::enterId, *box));
}

IBase::Boolean IBaseComboBoxNotifyHandler::dispatchHandlerEvent(IEvent& event)
{
    switch (event.eventId()) {
    case WM_CONTROL:
        notifyOfChoice(IControlEvent(event));
        // No return here: the entry field's handler gets WM_CONTROL as well.
        break;
    case WM_SETFOCUS: // which it hands on to its field
        return false;
    case CBM_FOCUSMOVED:
        if (IWindow* const box = event.window())
            box->notifyObservers(
                INotificationEvent(IWindow::focusId, *box, false, event.parameter1().lowHalf()));
        return false;
    }
    return IEntryFieldNotifyHandler::dispatchHandlerEvent(event);
}
