#include "iframhlp.h"
#include "iwindow.hpp"
#include "platform/window/window.h"

// Of the nearest window around the focus that has one, up to the frame; 0: none has.
static unsigned long topicAtFocus(const IWindowHandle& frame)
{
    WindowHandle window = WinQueryFocus(WINDOW_DESKTOP);
    while (window) {
        const IWindow* object = IWindow::windowWithHandle(window, true);
        if (object && object->helpId())
            return object->helpId();
        window = window == frame ? WINDOW_NONE : WinQueryWindow(window, QW_PARENT);
    }
    return 0;
}

bool showHelp(IEvent& event)
{
    IWindow* frame = event.dispatchingWindow();
    if (!frame || !topicAtFocus(frame->handle()))
        return false;
    frame->dispatchRemainingHandlers(event, false);
    return true;
}
