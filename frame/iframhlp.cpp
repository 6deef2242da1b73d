#include "iframhlp.h"
#include "platform/window/window.h"

// Of the nearest window around the focus that has one, up to the frame; 0: none has.
static unsigned long topicAtFocus(const IFrameWindow& frame)
{
    WindowHandle window = WinQueryFocus(WINDOW_DESKTOP);
    while (window) {
        const IWindow* object = IWindow::windowWithHandle(window, true);
        if (object && object->helpId())
            return object->helpId();
        window = window == frame.handle() ? WINDOW_NONE : WinQueryWindow(window, QW_PARENT);
    }
    return 0;
}

bool showHelp(IFrameWindow& frame, IEvent& event)
{
    if (!topicAtFocus(frame))
        return false;
    frame.dispatchRemainingHandlers(event, false);
    return true;
}
