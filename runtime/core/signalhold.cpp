/*
 * Postpones the signals in its table while a hold is in force, by noting each as a bit in
 * crtLocal.heldBackSignals and resuming the interrupted code. One table serves both ways: it tells
 * the handler which reports to note, and gives the order and content of those raised again later.
 * Repeats of one kind merge into a single bit.
 */
#include "runtime/core/signalhold.hpp"
#include "runtime/core/crtglobaldata.hpp"
#include "runtime/core/crtlocaldata.hpp"

struct HeldBackKind
{
    uint32_t bit;
    ExceptionNumber exception;
    uintptr_t signal;
};

// In the order in which they are raised again.
static constexpr HeldBackKind kinds[] = {
    {8, XCPT_ASYNC_PROCESS_TERMINATE, 0},
    {1, XCPT_SIGNAL, XCPT_SIGNAL_INTR},
    {2, XCPT_SIGNAL, XCPT_SIGNAL_BREAK},
    {4, XCPT_SIGNAL, XCPT_SIGNAL_KILLPROC},
};

static const HeldBackKind* findKind(const ExceptionReport& report)
{
    for (const HeldBackKind& kind : kinds)
        if (report.number == kind.exception &&
            (report.number != XCPT_SIGNAL || report.parameters[0] == kind.signal))
            return &kind;
    return nullptr;
}

int32_t SignalHold::holdBack(ExceptionReport* report, ExceptionRegistration*, ExceptionContext*,
                             void*)
{
    if (report->flags & EXCEPTION_UNWINDING || hasFlag(CRT_TERMINATING))
        return XCPT_CONTINUE_SEARCH;
    const HeldBackKind* kind = findKind(*report);
    if (!kind)
        return XCPT_CONTINUE_SEARCH;
    crtLocal.heldBackSignals |= kind->bit;
    return XCPT_CONTINUE_EXECUTION;
}

// An outer hold, if there is one, takes them again.
void SignalHold::raiseHeldBack()
{
    for (const HeldBackKind& kind : kinds) {
        if (!(crtLocal.heldBackSignals & kind.bit))
            continue;
        // Cleared before raising, since an outer hold's handler may set the same bit again during
        // the raise; clearing afterwards would lose that signal.
        crtLocal.heldBackSignals &= ~kind.bit;
        ExceptionReport report = {.number = kind.exception,
                                  .parameterCount = kind.exception == XCPT_SIGNAL,
                                  .parameters = {kind.signal}};
        DosRaiseException(&report);
    }
}
