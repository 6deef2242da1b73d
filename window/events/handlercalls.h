// How exceptions name the calls that attach an ITypedHandler to its windows and detach it.
#pragma once
#include "iexcept.hpp"

// The lines are those of the calls for windows of the class, then of those for others.
#define HANDLER_CALLS(file, Handler, Window, attach, detach, attachWindow, detachWindow)           \
    IExceptionLocation::in(file, #Handler "::handleEventsFor(" #Window "*)", attach),              \
        IExceptionLocation::in(file, #Handler "::stopHandlingEventsFor(" #Window "*)", detach),    \
        IExceptionLocation::in(file, #Handler "::handleEventsFor(IWindow*)", attachWindow),        \
        IExceptionLocation::in(file, #Handler "::stopHandlingEventsFor(IWindow*)", detachWindow)

// For handlers whose calls aren't known by such numbers.
#define HANDLER_CALLS_HERE(file, Handler, Window)                                                  \
    HANDLER_CALLS(file, Handler, Window, __LINE__, __LINE__, __LINE__, __LINE__)
