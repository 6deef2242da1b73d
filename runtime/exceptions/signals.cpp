/*
 * Runs the action a thread has set for a signal, whether raise or an exception of the platform
 * brings it, and ends the program where nothing lets it go on. handleException sorts what arrives:
 * the program's own handlers are asked first unless the exception is nested, then come signals
 * from outside, two arithmetic exceptions that can be continued, and the table of faults. Both
 * ways meet in deliver, which takes the action from crtLocal.signalActions, where signal has put
 * it.
 */
#include "runtime/exceptions/signals.hpp"
#include "platform/kernel/threads.h"
#include "runtime/core/crtglobaldata.hpp"
#include "runtime/core/crtlocaldata.hpp"
#include "runtime/exceptions/exceptionscope.hpp"
#include "runtime/exceptions/signalhold.hpp"
#include <signal.h>
#include <stdlib.h>

enum FloatCode : int {
    FLOAT_INVALID = 129,
    FLOAT_DENORMAL = 130,
    FLOAT_DIVIDE_BY_ZERO = 131,
    FLOAT_OVERFLOW = 132,
    FLOAT_UNDERFLOW = 133,
    FLOAT_INEXACT = 134,
    FLOAT_STACK_OVERFLOW = 138,
    FLOAT_STACK_UNDERFLOW = 139,
    FLOAT_RAISED = 140,
    INTEGER_DIVIDE_BY_ZERO = 145,
    INTEGER_OVERFLOW = 146,
    ARRAY_BOUNDS = 147,
};

// What ends the program unless a handler leaves by a jump. Signal 0 is none.
struct Fault
{
    uint32_t exception;
    int signal;
    int code;
    int message;
};
static constexpr Fault faults[] = {
    {XCPT_ACCESS_VIOLATION, SIGSEGV, 0, 104},
    {XCPT_DATATYPE_MISALIGNMENT, SIGSEGV, 0, 132},
    {XCPT_ILLEGAL_INSTRUCTION, SIGILL, 0, 103},
    {XCPT_PRIVILEGED_INSTRUCTION, SIGILL, 0, 131},
    {XCPT_INVALID_LOCK_SEQUENCE, SIGILL, 0, 143},
    {XCPT_ARRAY_BOUNDS_EXCEEDED, SIGFPE, ARRAY_BOUNDS, 111},
    {XCPT_INTEGER_DIVIDE_BY_ZERO, SIGFPE, INTEGER_DIVIDE_BY_ZERO, 102},
    {XCPT_FLOAT_DENORMAL_OPERAND, SIGFPE, FLOAT_DENORMAL, 133},
    {XCPT_FLOAT_DIVIDE_BY_ZERO, SIGFPE, FLOAT_DIVIDE_BY_ZERO, 134},
    {XCPT_FLOAT_INVALID_OPERATION, SIGFPE, FLOAT_INVALID, 136},
    {XCPT_FLOAT_OVERFLOW, SIGFPE, FLOAT_OVERFLOW, 137},
    {XCPT_FLOAT_STACK_CHECK, SIGFPE, FLOAT_STACK_UNDERFLOW, 138},
    {XCPT_FLOAT_UNDERFLOW, SIGFPE, FLOAT_UNDERFLOW, 139},
    {XCPT_UNABLE_TO_GROW_STACK, 0, 0, 106},
    {XCPT_IN_PAGE_ERROR, 0, 0, 140},
    {XCPT_NONCONTINUABLE_EXCEPTION, 0, 0, 141},
    {XCPT_INVALID_DISPOSITION, 0, 0, 142},
    {XCPT_BAD_STACK, 0, 0, 144},
    {XCPT_INVALID_UNWIND_TARGET, 0, 0, 145},
};
// This one and the next stay out of the table because the program goes on after them if an action
// returns, while a fault in the table is reported in any case.
static constexpr Fault floatInexact = {XCPT_FLOAT_INEXACT_RESULT, SIGFPE, FLOAT_INEXACT, 135};
static constexpr Fault integerOverflow = {XCPT_INTEGER_OVERFLOW, SIGFPE, INTEGER_OVERFLOW, 110};

enum : int { FAULT_EXIT_CODE = 99, ABORT_EXIT_CODE = 3 };
constexpr uint64_t OVERFLOW_FLAG = 0x800;
constexpr uint32_t INEXACT_MASKED = 0x1000;
enum : uint16_t { FLOAT_EXCEPTION_BITS = 0xFF, FLOAT_CONDITION_1 = 0x200 };

// Also keeps the index into crtLocal.signalActions within bounds, so signal and raise ask it
// before they touch the array.
static bool isSignal(int number) { return number >= SIGILL && number <= SIGBREAK; }

// Lets the platform deliver the next signal of a kind when a handler leaves by a jump.
class Acknowledgement : public ExceptionScope
{
public:
    explicit Acknowledgement(uintptr_t kind) : ExceptionScope(acknowledge), kind(kind) {}

private:
    static int32_t acknowledge(ExceptionReport* report, ExceptionRegistration* registration,
                               ExceptionContext*, void*)
    {
        // An unwinding pass means that the action is being left by a jump and will not return to
        // deliverPlatformSignal. The registration is the base of the Acknowledgement, which is how
        // a static function gets at the kind.
        if (report->flags & EXCEPTION_UNWINDING)
            DosAcknowledgeSignalException(static_cast<Acknowledgement*>(registration)->kind);
        return XCPT_CONTINUE_SEARCH;
    }
    uintptr_t kind;
};

// False when the thread has no action for the signal, so that the default one is due.
static bool deliver(int number, int code)
{
    _SigFunc& action = crtLocal.signalActions[number];
    _SigFunc function = action;
    if (function == SIG_DFL || function == SIG_IGN)
        return function == SIG_IGN;
    // The action holds for one signal only, and the program must call signal again to keep it. It
    // is reset before the call, so the same signal raised inside the function meets the default;
    // that is why the function was copied first.
    action = SIG_DFL;
    ExceptionScope scope(handleException);
    // Every action gets the code as a second argument, though its declared type has only the
    // number. The step through a function type without parameters makes the conversion explicit.
    reinterpret_cast<void (*)(int, int)>(reinterpret_cast<void (*)()>(function))(number, code);
    return true;
}

// 0 for a signal that comes from inside only.
static uintptr_t kindOfSignal(int number)
{
    for (const SignalKind kind : signalKinds)
        if (signalOfKind(kind) == number)
            return kind;
    return 0;
}

_SigFunc signal(int number, _SigFunc action)
{
    if (!isSignal(number)) {
        errno = EINVAL;
        return SIG_ERR;
    }
    _SigFunc previous = crtLocal.signalActions[number];
    crtLocal.signalActions[number] = action;
    const uintptr_t kind = kindOfSignal(number);
    // A signal that the parent had ignored is reported as SIG_IGN, whatever the thread's own entry
    // said. The platform's ignoring is lifted only when the new action is something else.
    if (!isIgnoredByParent(kind))
        return previous;
    if (action != SIG_IGN)
        stopIgnoring(kind);
    return SIG_IGN;
}

int raise(int number)
{
    if (!isSignal(number))
        return -1;
    // Signals from outside that have an action or are ignored wait until this one is dealt with;
    // the destructor raises them on return.
    SignalHold hold(SignalHold::holdBackFromActions);
    if (deliver(number, number == SIGFPE ? FLOAT_RAISED : 0))
        return 0;
    // The user signals do nothing by default, so raise succeeds. The other signals end the process
    // here, SIGABRT with code 3 and the rest with 99.
    if (number >= SIGUSR1 && number <= SIGUSR3)
        return 0;
    if (number == SIGABRT) {
        setFlag(CRT_ABORTING);
        _terminate(ABORT_EXIT_CODE);
    }
    _terminate(FAULT_EXIT_CODE);
}

int signalOfKind(uintptr_t kind)
{
    return kind == XCPT_SIGNAL_INTR ? SIGINT : kind == XCPT_SIGNAL_BREAK ? SIGBREAK : SIGTERM;
}

static bool deliverPlatformSignal(uintptr_t kind)
{
    Acknowledgement acknowledgement(kind);
    return deliver(signalOfKind(kind), 0);
}

static int floatStackCode(const ExceptionContext& context)
{
    // Condition bit 1 tells the direction of a stack fault: set for overflow, clear for underflow.
    // The status word counts only if the context holds the floating-point part; without it the
    // answer is underflow.
    bool overflow = context.parts & CONTEXT_FLOAT && context.floatStatus & FLOAT_CONDITION_1;
    return overflow ? FLOAT_STACK_OVERFLOW : FLOAT_STACK_UNDERFLOW;
}

// Older handlers still have their say. Without one the process ends: by the fault itself, so that
// its parent learns of it, or with an exit code when the program only reported one.
static int32_t giveUp(const ExceptionReport* report, const ExceptionRegistration* registration,
                      const ExceptionContext* context)
{
    // An exception that the processor caused has the address of the instruction at which the
    // thread stopped; one that the program reported by a call differs.
    bool isFaultOfProcessor = report->address == reinterpret_cast<void*>(context->rip);
    if (!registration->older && !isFaultOfProcessor)
        leaveProcess(FAULT_EXIT_CODE);
    return XCPT_CONTINUE_SEARCH;
}

static int32_t reportFault(const Fault& fault, ExceptionReport* report,
                           const ExceptionRegistration* registration,
                           const ExceptionContext* context)
{
    writeFatalReport(report, context, fault.message);
    return giveUp(report, registration, context);
}

static const Fault* findFault(uint32_t exception)
{
    for (const Fault& fault : faults)
        if (fault.exception == exception)
            return &fault;
    return nullptr;
}

int32_t handleException(ExceptionReport* report, ExceptionRegistration* registration,
                        ExceptionContext* context, void* dispatcher)
{
    if (report->flags & EXCEPTION_UNWINDING)
        return XCPT_CONTINUE_SEARCH;
    bool nested = report->flags & EXCEPTION_NESTED;
    // An exception inside the handling of another, once abort is under way, gets neither an action
    // nor a report, so that ending cannot start over.
    if (nested && hasFlag(CRT_ABORTING))
        return giveUp(report, registration, context);
    if (!nested && isTakenByProgram(report, registration, context, dispatcher))
        return XCPT_CONTINUE_EXECUTION;

    // After these three the program can go on.
    if (report->number == XCPT_SIGNAL)
        return deliverPlatformSignal(report->parameters[0]) ? XCPT_CONTINUE_EXECUTION
                                                            : XCPT_CONTINUE_SEARCH;
    if (report->number == XCPT_FLOAT_INEXACT_RESULT) {
        if (!deliver(SIGFPE, FLOAT_INEXACT))
            return reportFault(floatInexact, report, registration, context);
        // The status bits go as well, since a pending exception would strike again at the next
        // floating-point instruction.
        context->floatStatus &= ~FLOAT_EXCEPTION_BITS;
        context->mxcsr |= INEXACT_MASKED; // or the same instruction would fail again
        return XCPT_CONTINUE_EXECUTION;
    }
    if (report->number == XCPT_INTEGER_OVERFLOW) {
        if (!deliver(SIGFPE, INTEGER_OVERFLOW))
            return reportFault(integerOverflow, report, registration, context);
        context->flags &= ~OVERFLOW_FLAG;
        return XCPT_CONTINUE_EXECUTION;
    }

    const Fault* fault = findFault(report->number);
    if (!fault)
        return XCPT_CONTINUE_SEARCH;
    // The result of deliver is ignored: even after an action that returns, or SIG_IGN, the fault
    // is reported. Only a jump out of the action avoids that. An access violation, for example,
    // gives SIGSEGV with code 0 and then message 104.
    if (fault->signal)
        deliver(fault->signal, fault->exception == XCPT_FLOAT_STACK_CHECK ? floatStackCode(*context)
                                                                          : fault->code);
    return reportFault(*fault, report, registration, context);
}

// The signal focus stays with the program until its last output is written.
bool startSignals()
{
    // Static because the chain keeps pointing to it after the return. It has a single link, so
    // this may run only once: a second call would find it at the end and link it to itself.
    static constinit ExceptionRegistration lastResort = {nullptr, handleException};
    ThreadInfo* thread;
    DosGetInfoBlocks(&thread, nullptr);
    ExceptionRegistration** end = &thread->exceptionChain;
    while (*end)
        end = &(*end)->older;
    *end = &lastResort;
    return DosSetSignalExceptionFocus(true) == NO_ERROR;
}
