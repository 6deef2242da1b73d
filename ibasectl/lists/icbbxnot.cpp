#include "icbbxnot.hpp"
#include "icombobs.hpp"
#include "notificationcode.h"
#include "platform/controls/combobox.h"

static void notifyOfChoice(const IControlEvent& event)
{
    const Notification notification = notificationOf(event);
    IWindow* box = event.controlWindow();
    if (!box || notification.windowClass != CLASS_COMBOBOX)
        return;
    if (notification.code == CBN_LBSELECT)
        box->notifyObservers(INotificationEvent(IBaseComboBox::selectId, *box));
    else if (notification.code == CBN_ENTER)
        box->notifyObservers(INotificationEvent(IBaseComboBox::enterId, *box));
}

IBase::Boolean IBaseComboBoxNotifyHandler::dispatchHandlerEvent(IEvent& event)
{
    if (event.eventId() == WM_CONTROL)
        notifyOfChoice(IControlEvent(event));
    return IEntryFieldNotifyHandler::dispatchHandlerEvent(event);
}
