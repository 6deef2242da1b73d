/*
 * Walks from the focus window up through its parents to find a help topic, then lets the remaining
 * handlers have the event before it shows that topic in the frame's help window.
 */
#include "iframe_help.h"
#include "ihelpwnd.hpp"
#include "iwindow.hpp"
#include "platform/window/window.h"
#include "windowwatch.h"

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
    const unsigned long topic = frame ? topicAtFocus(frame->handle()) : 0;
    if (!topic)
        return false;
    // A handler called next may destroy the frame, so the watch is asked before frame is used
    // again.
    const IWindowWatch watch(*frame);
    if (!frame->dispatchRemainingHandlers(event, false) && !watch.isGone())
        if (IHelpWindow* help = IHelpWindow::helpWindow(frame))
            help->show(IResourceId(topic));
    return true;
}
