/*
 * Picks the notifications of spin buttons out of the control messages and turns each arrow or end
 * of spinning into a virtual call, whose answer tells whether the event is done with; the defaults
 * answer false and so let it pass on.
 */
#include "ispinhdr.hpp"
#include "notificationcode.h"
#include "platform/controls/spinbutton.h"

IBase::Boolean ISpinHandler::dispatchHandlerEvent(IEvent& event)
{
    if (event.eventId() != WM_CONTROL)
        return false;
    return offerAs<IControlEvent>(event, [this](IControlEvent& event) -> Boolean {
        const Notification notification = notificationOf(event);
        // Codes are only unique within one window class, so another control's notification could
        // otherwise pass for an arrow.
        if (notification.windowClass != CLASS_SPINBUTTON)
            return false;
        switch (notification.code) {
        case SPBN_UPARROW:
            return upArrow(event);
        case SPBN_DOWNARROW:
            return downArrow(event);
        case SPBN_ENDSPIN:
            return spinEnded(event);
        default:
            return false;
        }
    });
}

IBase::Boolean ISpinHandler::upArrow(IControlEvent&) { return false; }
IBase::Boolean ISpinHandler::downArrow(IControlEvent&) { return false; }
IBase::Boolean ISpinHandler::spinEnded(IControlEvent&) { return false; }
