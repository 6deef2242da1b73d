#include "ispinnot.hpp"
#include "ispinbas.hpp"
#include "notificationcode.h"
#include "platform/controls/spinbutton.h"

static void notifyOfChange(const IEvent& event, const INotificationId& id)
{
    if (event.eventId() != WM_CONTROL)
        return;
    const IControlEvent control(event);
    IWindow* const spinButton = control.controlWindow();
    if (spinButton && notificationOf(control) == Notification{CLASS_SPINBUTTON, SPBN_CHANGE})
        spinButton->notifyObservers(INotificationEvent(id, *spinButton));
}

IBase::Boolean INumericSpinButtonNotifyHandler::dispatchHandlerEvent(IEvent& event)
{
    notifyOfChange(event, IBaseSpinButton::valueId);
    return IWindowNotifyHandler::dispatchHandlerEvent(event);
}
IBase::Boolean ITextSpinButtonNotifyHandler::dispatchHandlerEvent(IEvent& event)
{
    notifyOfChange(event, IBaseSpinButton::textId);
    return IWindowNotifyHandler::dispatchHandlerEvent(event);
}
