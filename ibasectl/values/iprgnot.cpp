/*
 * Translates the slider's WM_CONTROL notifications into observer events, then passes each event on
 * to the base handler. Codes other than the two tested here, and controls of another window class,
 * tell observers nothing.
 */
#include "iprgnot.hpp"
#include "islider.hpp"
#include "notificationcode.h"
#include "platform/controls/slider.h"

static void notifyOfArm(const IControlEvent& event)
{
    IWindow* const slider = event.controlWindow();
    const Notification notification = notificationOf(event);
    if (!slider || notification.windowClass != CLASS_SLIDER)
        return;
    const auto notify = [&](const INotificationId& id) {
        // The slider's own second parameter goes along as the event's data.
        slider->notifyObservers(INotificationEvent(id, *slider, true, event.parameter2()));
    };
    if (notification.code == SLN_CHANGE)
        notify(IProgressIndicator::armChangeId);
    else if (notification.code == SLN_SLIDERTRACK)
        notify(ISlider::armTrackId);
}

IBase::Boolean IProgressIndicatorNotifyHandler::dispatchHandlerEvent(IEvent& event)
{
    if (event.eventId() == WM_CONTROL)
        notifyOfArm(IControlEvent(event));
    return IWindowNotifyHandler::dispatchHandlerEvent(event);
}
