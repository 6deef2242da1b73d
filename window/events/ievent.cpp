/*
 * Turns the window handles that an event stores into window objects, looked up anew at each call,
 * so that an event keeps no pointer to a window.
 */
#include "ievent.hpp"
#include "iwindow.hpp"

IEvent::IEvent(const IWindow* window, unsigned long eventId, const IEventParameter1& parameter1,
               const IEventParameter2& parameter2)
    : IEvent(window ? window->handle() : IWindowHandle(), eventId, parameter1, parameter2)
{}

IWindow* IEvent::window() const { return IWindow::windowWithHandle(windowHandle, true); }

IWindow* IEvent::dispatchingWindow() const
{
    return IWindow::windowWithHandle(dispatchingWindowHandle, true);
}

IWindow* IEvent::controlWindow() const
{
    // An empty control handle is not looked up.
    return controlWindowHandle ? IWindow::windowWithHandle(controlWindowHandle, true) : nullptr;
}
