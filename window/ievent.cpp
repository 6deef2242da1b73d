/*
 * Holds a message with its two parameters and three window handles. All three begin as the window
 * the event was made for, and the setters then change them independently. The window objects are
 * looked up at each call, so they follow the setters.
 */
#include "ievent.hpp"
#include "iwindow.hpp"

IEvent::IEvent(const IWindowHandle& window, unsigned long eventId,
               const IEventParameter1& parameter1, const IEventParameter2& parameter2)
    : windowHandle(window), dispatchingWindowHandle(window), controlWindowHandle(window),
      id(eventId), first(parameter1), second(parameter2)
{}

// A null window gives an event with empty handles.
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
    // An empty handle means that no control is involved, and nothing is looked up.
    return controlWindowHandle ? IWindow::windowWithHandle(controlWindowHandle, true) : nullptr;
}

IEvent& IEvent::setHandle(const IWindowHandle& handle)
{
    windowHandle = handle;
    return *this;
}

IEvent& IEvent::setDispatchingHandle(const IWindowHandle& handle)
{
    dispatchingWindowHandle = handle;
    return *this;
}

IEvent& IEvent::setControlHandle(const IWindowHandle& handle)
{
    controlWindowHandle = handle;
    return *this;
}
