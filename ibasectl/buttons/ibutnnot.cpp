/*
 * Turns a press and a release of the mouse into one notice to the observers. A press on an enabled
 * button sets a flag; the release clears it and posts a note with the pointer's position, and when
 * that note arrives, the observers are told if the pointer was inside. Every event still goes on
 * to the base handler.
 */
#include "ibutnnot.hpp"
#include "controlnotes.h"
#include "ibutton.hpp"
#include "platform/window/window.h"
#include <atomic>

static constinit std::atomic<bool> isPressed = false; // there is one mouse

static void notifyOfClick(const IEvent& event)
{
    IWindow* button = event.window();
    const IPoint pointer(event.parameter1().lowHalf(), event.parameter1().highHalf());
    if (button && IRectangle(button->size()).contains(pointer))
        button->notifyObservers(INotificationEvent(IButton::buttonClickId, *button, false));
}

IBase::Boolean IButtonNotifyHandler::dispatchHandlerEvent(IEvent& event)
{
    switch (event.eventId()) {
    case WM_BUTTON1DOWN:
    case WM_BUTTON1DBLCLK:
        if (event.window() && event.window()->isEnabled())
            isPressed = true;
        break;
    case WM_BUTTON1UP:
        // Reads and clears in one step, so a release without a press before it posts nothing.
        if (isPressed.exchange(false))
            postNote(event, ControlNote::buttonReleased, event.parameter1());
        break;
    default:
        if (isNote(event, ControlNote::buttonReleased))
            notifyOfClick(event);
    }
    return ITextControlNotifyHandler::dispatchHandlerEvent(event);
}
