#pragma once
#include "platform/kernel/exceptions.h"
#include "runtime/core/crtlocaldata.hpp"

// Holds back Ctrl-C, break and kill requests for a scope; what came meanwhile is raised at its end.
class SignalHold : ExceptionRegistration
{
public:
    explicit SignalHold(ExceptionHandler handler = holdBack)
        : ExceptionRegistration{nullptr, handler}
    {
        DosSetExceptionHandler(this);
    }
    ~SignalHold() noexcept(false)
    {
        DosUnsetExceptionHandler(this);
        if (crtLocal.heldBackSignals)
            raiseHeldBack();
    }
    SignalHold(const SignalHold&) = delete;
    // For who leaves scopes by a jump.
    static void raiseHeldBack();
    // The handler that does it, for an ExceptionScope whose owner raises later what came.
    static int32_t holdBack(ExceptionReport*, ExceptionRegistration*, ExceptionContext*, void*);
    // Lets pass what the program has no action for, which ends it. For scopes that call the
    // program, which may stay there for ever.
    static int32_t holdBackFromActions(ExceptionReport*, ExceptionRegistration*, ExceptionContext*,
                                       void*);
};
