/*
 * Attaches handlers to windows, detaches them and switches them on and off. The windows keep the
 * lists of handlers; a handler has just a count of its entries there, by which its destructor sees
 * whether a window still refers to it.
 */
#include "ihandler.hpp"
#include "iexcept.hpp"
#include "iwindow.hpp"

IHandler::~IHandler()
{
    if (windowCount != 0)
        IWindow::removeFromAllWindows(this);
    // Read again on purpose: the handler is forgotten as well only if the first call has left
    // entries behind.
    if (windowCount != 0)
        IWindow::forgetHandler(this);
}

IString IHandler::asString() const
{
    return isEnabled() ? "IHandler(enabled)" : "IHandler(disabled)";
}

IString IHandler::asDebugInfo() const
{
    return "IHandler(" + IVBase::asDebugInfo() + ",active=" + (isEnabled() ? "true" : "false") +
           ",windows=" + IString(windowCount) + ")";
}

IHandler& IHandler::enable(Boolean enable)
{
    enabled = enable;
    return *this;
}

IHandler& IHandler::disable() { return enable(false); }

IHandler& IHandler::handleEventsFor(IWindow* window)
{
    if (!window)
        IException::assertParameter(
            "window",
            IExceptionLocation::in("ihandler", "IHandler::handleEventsFor(IWindow*)", 88));
    window->addHandler(this);
    return *this;
}

IHandler& IHandler::stopHandlingEventsFor(IWindow* window)
{
    if (!window)
        IException::assertParameter(
            "window",
            IExceptionLocation::in("ihandler", "IHandler::stopHandlingEventsFor(IWindow*)", 100));
    window->removeHandler(this);
    return *this;
}

IEventResult IHandler::defaultProcedure(IEvent& event)
{
    // Without a window object nothing runs, and the result that the event already holds goes back.
    if (IWindow* window = event.window())
        window->defaultProcedure(event);
    return event.result();
}
