/*
 * Passes on to a container's observers what the user opens or selects, and a new title. The user's
 * actions are reported at once, while the notification is being handled. A title takes a detour:
 * the message that sets it only posts a note, and the title is read when that note arrives. Every
 * event then goes on to the base class, whose answer counts.
 */
#include "icnrnot.hpp"
#include "controlnotes.h"
#include "icnrctl.hpp"
#include "icnrevt.hpp"
#include "notificationcode.h"
#include "platform/controls/container.h"

// Observers get the event itself as data.
static void notifyOfUser(const IControlEvent& event)
{
    IWindow* const container = event.controlWindow();
    const Notification notification = notificationOf(event);
    if (!container || notification.windowClass != CLASS_CONTAINER)
        return;
    if (notification.code == CNN_ENTER) {
        // The event lives on the stack, so observers may use its address only during the call.
        const ICnrEnterEvent enter(event);
        container->notifyObservers(INotificationEvent(ICnrCtl::enterId, *container, true, &enter));
    } else if (notification.code == CNN_EMPHASIS) {
        const ICnrEmphasisEvent emphasis(event);
        // Changes of the cursor or of the use alone are not reported.
        if (emphasis.changed(ICnrEmphasisEvent::selected))
            container->notifyObservers(
                INotificationEvent(ICnrCtl::selectId, *container, true, &emphasis));
    }
}

// The title may have changed again since the note was posted, and the old text be gone.
static void notifyOfTitle(const IEvent& event)
{
    auto* const container = dynamic_cast<ICnrCtl*>(event.window());
    if (!container)
        return;
    // The local copy keeps the text alive until all observers have been called.
    const IString title = container->containerTitle();
    container->notifyObservers(
        INotificationEvent(ICnrCtl::titleId, *container, true, static_cast<const char*>(title)));
}

IBase::Boolean IContainerNotifyHandler::dispatchHandlerEvent(IEvent& event)
{
    if (event.eventId() == WM_CONTROL)
        notifyOfUser(IControlEvent(event));
    else if (event.eventId() == CM_SETCNRINFO && event.parameter2() == INFO_TITLE)
        postNote(event, ControlNote::containerTitle, 0);
    else if (isNote(event, ControlNote::containerTitle))
        notifyOfTitle(event);
    return IWindowNotifyHandler::dispatchHandlerEvent(event);
}
