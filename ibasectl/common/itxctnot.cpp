/*
 * Turns the change messages of entry fields, combination boxes and multiple-line edits into text
 * notifications, except while setText() is changing the text. The base class gets the event
 * afterwards in either case.
 */
#include "itxctnot.hpp"
#include "itextctl.hpp"
#include "notificationcode.h"
#include "platform/controls/combobox.h"
#include "platform/controls/entryfield.h"
#include "platform/controls/multilineedit.h"

// A control that sets its text itself notifies its observers itself.
static void notifyOfEdit(const IControlEvent& event)
{
    // A code counts only together with the window class that sends it.
    static constexpr Notification edits[] = {
        {CLASS_COMBOBOX, CBN_EFCHANGE},
        {CLASS_ENTRYFIELD, EN_CHANGE},
        {CLASS_MLE, MLN_CHANGE},
    };
    IWindow* control = event.controlWindow();
    if (!control || !isAmong(edits, notificationOf(event)))
        return;
    // A control that is no ITextControl cannot tell whether it is setting its text, so its changes
    // are reported.
    const auto* textControl = dynamic_cast<ITextControl*>(control);
    if (!textControl || !textControl->isSettingText())
        control->notifyObservers(INotificationEvent(ITextControl::textId, *control));
}

IBase::Boolean ITextControlNotifyHandler::dispatchHandlerEvent(IEvent& event)
{
    if (event.eventId() == WM_CONTROL)
        notifyOfEdit(IControlEvent(event));
    return IWindowNotifyHandler::dispatchHandlerEvent(event);
}
