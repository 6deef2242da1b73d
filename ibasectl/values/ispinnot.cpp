/*
 * Turns the WM_CONTROL messages of a spin button into notifications for its observers. Each
 * handler passes its event through notify() and differs from the others only in the id that goes
 * along: none, the number's or the text's. The base handler gets the event afterwards, so it still
 * serves the rest.
 */
#include "ispinnot.hpp"
#include "ispinbas.hpp"
#include "notificationcode.h"
#include "platform/controls/spinbutton.h"

// Without an id, of the focus alone.
static void notifyOfChange(const IEvent& event, const INotificationId& id)
{
    const IControlEvent control(event);
    const Notification notification = notificationOf(control);
    IWindow* const spinButton = control.controlWindow();
    if (!spinButton || notification.windowClass != CLASS_SPINBUTTON)
        return;
    // A null id makes SPBN_CHANGE fail here, and the second test fails for it too, so nothing is
    // sent.
    if (notification.code == SPBN_CHANGE && id)
        spinButton->notifyObservers(INotificationEvent(id, *spinButton));
    else if (notification.code == SPBN_SETFOCUS || notification.code == SPBN_KILLFOCUS)
        spinButton->notifyObservers(INotificationEvent(IWindow::focusId, *spinButton, false,
                                                       notification.code == SPBN_SETFOCUS));
}

// The focus itself it hands on to its field at once.
static IBase::Boolean notify(IWindowNotifyHandler& handler, IEvent& event,
                             const INotificationId& id)
{
    if (event.eventId() == WM_CONTROL)
        notifyOfChange(event, id);
    // For WM_SETFOCUS the && stops before the base handler and the answer is false.
    return event.eventId() != WM_SETFOCUS &&
           handler.IWindowNotifyHandler::dispatchHandlerEvent(event);
}

IBase::Boolean ISpinButtonNotifyHandler::dispatchHandlerEvent(IEvent& event)
{
    return notify(*this, event, nullptr);
}
IBase::Boolean INumericSpinButtonNotifyHandler::dispatchHandlerEvent(IEvent& event)
{
    return notify(*this, event, IBaseSpinButton::valueId);
}
IBase::Boolean ITextSpinButtonNotifyHandler::dispatchHandlerEvent(IEvent& event)
{
    return notify(*this, event, IBaseSpinButton::textId);
}
