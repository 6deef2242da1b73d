/*
 * Collects signals from outside as bits in crtLocal.heldBackSignals while a hold stands on the
 * thread's exception chain, and raises them once it is gone. The handlers only set bits;
 * raiseHeldBack clears them and repeats the signals.
 */
#include "runtime/exceptions/signalhold.hpp"
#include "runtime/core/crtglobaldata.hpp"
#include "runtime/exceptions/signals.hpp"
#include <signal.h>

int32_t SignalHold::holdBack(ExceptionReport* report, ExceptionRegistration*, ExceptionContext*,
                             void*)
{
    if (report->flags & EXCEPTION_UNWINDING || hasFlag(CRT_TERMINATING))
        return XCPT_CONTINUE_SEARCH;
    // The platform asks a thread to end until it does.
    if (report->number == XCPT_ASYNC_PROCESS_TERMINATE)
        return XCPT_CONTINUE_EXECUTION;
    if (report->number != XCPT_SIGNAL)
        return XCPT_CONTINUE_SEARCH;
    // The kind serves as bit number, so several signals of one kind are raised only once later.
    crtLocal.heldBackSignals |= 1 << report->parameters[0];
    return XCPT_CONTINUE_EXECUTION;
}

int32_t SignalHold::holdBackFromActions(ExceptionReport* report,
                                        ExceptionRegistration* registration,
                                        ExceptionContext* context, void* dispatcher)
{
    bool endsProgram = report->number == XCPT_SIGNAL &&
                       crtLocal.signalActions[signalOfKind(report->parameters[0])] == SIG_DFL;
    return endsProgram ? int32_t{XCPT_CONTINUE_SEARCH}
                       : holdBack(report, registration, context, dispatcher);
}

// An outer hold, if there is one, takes them again.
void SignalHold::raiseHeldBack()
{
    for (SignalKind kind : signalKinds) {
        uint32_t bit = 1 << kind;
        if (!(crtLocal.heldBackSignals & bit))
            continue;
        // Cleared before the signal is repeated: an outer hold sets the bit again during that
        // call, and clearing it afterwards would lose the signal.
        crtLocal.heldBackSignals &= ~bit;
        repeatSignalException(kind);
    }
}
