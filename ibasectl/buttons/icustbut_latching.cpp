/*
 * Watches the messages of custom buttons and changes their latched state before the button handles
 * the release of the mouse itself. Clicking keys become click() instead, and the dialog query gets
 * a changed answer. The one handler keeps no state, so all buttons can share it.
 */
#include "icustbut_latching.h"
#include "icustbut.hpp"
#include "ikeyhdr.hpp"
#include "platform/window/dialogs.h"

ICustomButtonLatchHandler& ICustomButtonLatchHandler::instance()
{
    // Never deleted, so that buttons destroyed at program end can still remove it.
    static ICustomButtonLatchHandler& handler = *new ICustomButtonLatchHandler;
    return handler;
}

// The button completes the click afterwards, and shows its new state then.
void ICustomButtonLatchHandler::latchByClick(ICustomButton& button, const IPoint& pointer)
{
    const bool isClick = button.isHighlighted() && IRectangle(button.size()).contains(pointer);
    if (!isClick)
        return;
    // A latched button that is auto-latch but not latchable matches neither branch and stays down.
    if (!button.isLatched())
        button.setLatchedState(true, false);
    else if (button.isLatchable())
        button.setLatchedState(false, false);
}

static bool isClickingKey(const IKeyboardEvent& event)
{
    if (!event.isVirtualKey() || event.isUpTransition())
        return false;
    const IKeyboardEvent::VirtualKey key = event.virtualKey();
    return key == IKeyboardEvent::space || key == IKeyboardEvent::enter ||
           key == IKeyboardEvent::newLine;
}

IBase::Boolean ICustomButtonLatchHandler::dispatchHandlerEvent(IEvent& event)
{
    auto& button = static_cast<ICustomButton&>(*event.dispatchingWindow());
    switch (event.eventId()) {
    case WM_BUTTON1UP:
        latchByClick(button, {event.parameter1().lowHalf(), event.parameter1().highHalf()});
        return false;
    case WM_QUERYDLGCODE: // a dialog would make it its default button
        // The other handlers answer first, since their result is what loses the bit.
        button.dispatchRemainingHandlers(event);
        event.setResult(event.result().word() & ~static_cast<unsigned long>(DLGC_PUSHBUTTON));
        return true;
    case WM_CHAR:
        if (!isClickingKey(IKeyboardEvent(event)))
            return false;
        button.click();
        return true;
    default:
        return false;
    }
}
