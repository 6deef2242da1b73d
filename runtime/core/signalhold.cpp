#include "platform/kernel/threads.h"
#include "runtime/core/crtglobaldata.hpp"
#include "runtime/core/crtsem.hpp"

struct HeldBackKind
{
    uint32_t bit;
    ExceptionNumber exception;
    uintptr_t signal;
};

// In the order in which they are raised again.
static constexpr HeldBackKind heldBackKinds[] = {
    {8, XCPT_ASYNC_PROCESS_TERMINATE, 0},
    {1, XCPT_SIGNAL, XCPT_SIGNAL_INTR},
    {2, XCPT_SIGNAL, XCPT_SIGNAL_BREAK},
    {4, XCPT_SIGNAL, XCPT_SIGNAL_KILLPROC},
};

SignalHold::SignalHold() : ExceptionRegistration{nullptr, handle} { DosSetExceptionHandler(this); }

SignalHold::~SignalHold() noexcept(false)
{
    DosUnsetExceptionHandler(this);
    if (heldBack)
        raiseHeldBack();
}

int32_t SignalHold::handle(ExceptionReport* report, ExceptionRegistration* registration,
                           ExceptionContext*, void*)
{
    if (report->flags & (EXCEPTION_UNWINDING | EXCEPTION_EXIT_UNWINDING) ||
        hasFlag(CRT_TERMINATING))
        return XCPT_CONTINUE_SEARCH;
    for (const HeldBackKind& kind : heldBackKinds) {
        if (report->number == kind.exception &&
            (report->number != XCPT_SIGNAL || report->parameters[0] == kind.signal)) {
            static_cast<SignalHold*>(registration)->heldBack |= kind.bit;
            return XCPT_CONTINUE_EXECUTION;
        }
    }
    return XCPT_CONTINUE_SEARCH;
}

void SignalHold::raiseHeldBack()
{
    for (const HeldBackKind& kind : heldBackKinds) {
        if (!(heldBack & kind.bit))
            continue;
        ExceptionReport report = {.number = kind.exception,
                                  .parameterCount = kind.exception == XCPT_SIGNAL,
                                  .parameters = {kind.signal}};
        DosRaiseException(&report);
    }
}
