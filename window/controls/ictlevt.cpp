#include "ictlevt.hpp"
#include "iwindow.hpp"
#include "platform/window/window.h"

// The child with the id, if it reports to the window; else a window elsewhere that does.
static IWindowHandle controlOf(const IEvent& event, unsigned long id)
{
    const IWindowHandle child = IWindow::handleWithParent(id, event.handle());
    if (child && WinQueryWindow(child, QW_OWNER) == event.handle())
        return child;
    IWindow* owner = event.window();
    IWindow* control = owner ? IWindow::windowWithOwner(id, owner, true) : nullptr;
    return control ? control->handle() : IWindowHandle();
}

IControlEvent::IControlEvent(const IEvent& event) : IEvent(event)
{
    setControlHandle(controlOf(event, parameter1().lowHalf()));
}
