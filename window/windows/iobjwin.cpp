/*
 * Makes a window that only takes messages and ends it on request. The constructor prepares the
 * thread, registers the class, creates the window and attaches the shared close handler, in that
 * order. postClose() merely posts closeRequest; the handler destroys the window when that message
 * is dispatched.
 */
#include "iobjwin.hpp"
#include "iexcept.hpp"
#include "ithread.hpp"
#include "librarymessages.h"
#include "platform/window/window.h"

static constexpr char windowClass[] = "ORVWC_OBJECT";

static void registerWindowClass()
{
    // Tried once in a process. A failure is remembered too, so later constructors throw without
    // another attempt.
    static const bool isRegistered = WinRegisterClass(0, windowClass, WinDefWindowProc, 0, 4);
    if (!isRegistered)
        IException::throwGUIError(
            "WinRegisterClass",
            IExceptionLocation::in("iobjwin", "IObjectWindow::IObjectWindow()"));
}

IObjectWindow::IObjectWindow()
{
    // Comes first because a window needs the message queue of its thread.
    IThread::current().initializeGUI();
    registerWindowClass();
    startHandlingEventsFor(create(0, nullptr, 0, windowClass, WINDOW_OBJECT, {}, {}, nullptr,
                                  nullptr, onTopOfSiblings));
    IObjectWindowCloseHandler::defaultHandler().handleEventsFor(this);
}

IObjectWindow::~IObjectWindow()
{
    IObjectWindowCloseHandler::defaultHandler().stopHandlingEventsFor(this);
}

void IObjectWindow::postClose() { postEvent(closeRequest); }

IObjectWindowCloseHandler& IObjectWindowCloseHandler::defaultHandler()
{
    // Never deleted, so that windows which end while the program shuts down can still detach from
    // it.
    static IObjectWindowCloseHandler& handler = *new IObjectWindowCloseHandler;
    return handler;
}

IBase::Boolean IObjectWindowCloseHandler::dispatchHandlerEvent(IEvent& event)
{
    if (event.eventId() != IObjectWindow::closeRequest)
        return false;
    // A window has to be destroyed by the thread that made it, which is why the request travels as
    // a message.
    WinDestroyWindow(event.handle());
    return true;
}

static void requireWindow(const IObjectWindow* window, const ICaller& caller)
{
    if (!window)
        IException::assertParameter("objectWindow != 0", IExceptionLocation::in("iobjwin", caller));
}

IObjectWindowCloseHandler& IObjectWindowCloseHandler::handleEventsFor(IObjectWindow* window)
{
    requireWindow(window, "IObjectWindowCloseHandler::handleEventsFor(IObjectWindow*)");
    // The qualified name matters: a plain call would pick this same overload again and never end.
    IHandler::handleEventsFor(window);
    return *this;
}

IObjectWindowCloseHandler& IObjectWindowCloseHandler::stopHandlingEventsFor(IObjectWindow* window)
{
    requireWindow(window, "IObjectWindowCloseHandler::stopHandlingEventsFor(IObjectWindow*)");
    IHandler::stopHandlingEventsFor(window);
    return *this;
}

// The static type decides: a call through IHandler lands here even if the window is an
// IObjectWindow.
IHandler& IObjectWindowCloseHandler::handleEventsFor(IWindow*)
{
    IException::throwLibraryError(
        LibraryMessage::wrongForm,
        IExceptionLocation::in("iobjwin", "IObjectWindowCloseHandler::handleEventsFor(IWindow*)"));
    return *this;
}

IHandler& IObjectWindowCloseHandler::stopHandlingEventsFor(IWindow*)
{
    IException::throwLibraryError(
        LibraryMessage::wrongForm,
        IExceptionLocation::in("iobjwin",
                               "IObjectWindowCloseHandler::stopHandlingEventsFor(IWindow*)"));
    return *this;
}
