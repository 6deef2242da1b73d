/*
 * Turns the dial's WM_CONTROL notifications into observer events: DLN_CHANGED becomes valueId and
 * DLN_TRACKING trackId, both with the event's second parameter as data.
 */
#include "icslnot.hpp"
#include "icslider.hpp"
#include "notificationcode.h"
#include "platform/controls/dial.h"

static void notifyOfTurn(const IControlEvent& event)
{
    IWindow* const dial = event.controlWindow();
    const Notification notification = notificationOf(event);
    if (!dial || notification.windowClass != CLASS_DIAL)
        return;
    if (notification.code == DLN_CHANGED || notification.code == DLN_TRACKING)
        dial->notifyObservers(INotificationEvent(
            notification.code == DLN_CHANGED ? ICircularSlider::valueId : ICircularSlider::trackId,
            *dial, true, event.parameter2()));
}

IBase::Boolean ICircularSliderNotifyHandler::dispatchHandlerEvent(IEvent& event)
{
    if (event.eventId() == WM_CONTROL)
        notifyOfTurn(IControlEvent(event));
    // Runs for dial notifications as well, so the base class still sees every event.
    return ITextControlNotifyHandler::dispatchHandlerEvent(event);
}
