/*
 * Keeps a thread's chain of exception handlers, linked from the newest registration to the oldest.
 * Dispatching offers an exception to the handlers and leaves them registered; unwinding takes each
 * one off and then calls it. During a dispatch a mark lies on the chain, by which a further
 * exception is known to be nested. The functions work on the calling thread's own chain and take
 * no locks.
 */
#include "platform/kernel/exceptions.h"
#include "platform/kernel/threads/dispatch.h"
#include "platform/kernel/threads/thread.h"

ReturnCode DosSetExceptionHandler(ExceptionRegistration* registration)
{
    ThreadInfo& thread = currentThread().info;
    // The chain links the caller's own memory, which must stay valid until the registration is
    // taken off.
    registration->older = thread.exceptionChain;
    thread.exceptionChain = registration;
    return NO_ERROR;
}

ReturnCode DosUnsetExceptionHandler(ExceptionRegistration* registration)
{
    // Whatever was registered after this one goes off the chain with it.
    currentThread().info.exceptionChain = registration->older;
    return NO_ERROR;
}

// Lies on the chain while an exception is being handled. Whoever leaves the handling by unwinding
// takes it off like any other registration.
class Handling
{
public:
    explicit Handling(ThreadInfo& thread) : thread(thread), mark{thread.exceptionChain, ignore}
    {
        thread.exceptionChain = &mark;
    }
    ~Handling()
    {
        // If something else is the newest by now, the chain is left as it is.
        if (thread.exceptionChain == &mark)
            thread.exceptionChain = mark.older;
    }
    ExceptionRegistration* newestHandler() const { return mark.older; }

    static bool isGoingOn(const ThreadInfo& thread)
    {
        const ExceptionRegistration* registration = thread.exceptionChain;
        // Marks are recognized by their handler, which they all share.
        while (registration && registration->handler != ignore)
            registration = registration->older;
        return registration;
    }

private:
    static int32_t ignore(ExceptionReport*, ExceptionRegistration*, ExceptionContext*, void*)
    {
        // A nested dispatch walks over the marks of outer ones and goes on to the older handlers.
        return XCPT_CONTINUE_SEARCH;
    }
    ThreadInfo& thread;
    ExceptionRegistration mark;
};

bool dispatchException(ExceptionReport& report, ExceptionContext& context)
{
    ThreadInfo& thread = currentThread().info;
    // Asked before this dispatch sets its own mark, or each exception would count as nested.
    if (Handling::isGoingOn(thread))
        report.flags |= EXCEPTION_NESTED;
    Handling handling(thread);
    for (auto* candidate = handling.newestHandler(); candidate; candidate = candidate->older)
        if (candidate->handler(&report, candidate, &context, nullptr) == XCPT_CONTINUE_EXECUTION)
            return true;
    return false;
}

ReturnCode DosRaiseException(ExceptionReport* report)
{
    ucontext_t here;
    getcontext(&here);
    addFloatState(here);
    // The place of the raise is where this function's caller goes on.
    if (!report->address)
        report->address = __builtin_return_address(0);
    ExceptionContext context = fromHostContext(here);
    dispatchException(*report, context);
    return NO_ERROR;
}

static bool isOnChain(const ThreadInfo& thread, const ExceptionRegistration* wanted)
{
    const ExceptionRegistration* registration = thread.exceptionChain;
    while (registration && registration != wanted)
        registration = registration->older;
    // A null target matches the end of the chain, so unwinding to null takes off all
    // registrations.
    return registration == wanted;
}

// A registration is off the chain before its handler runs, so that a fault in there goes on to the
// older ones.
static void unwindTo(ThreadInfo& thread, const ExceptionRegistration* target, uint32_t flags)
{
    ExceptionReport report = {.flags = flags};
    ExceptionContext context = {};
    // The chain's head is read anew each time, so what a handler registers or takes off counts.
    while (ExceptionRegistration* newest = thread.exceptionChain) {
        if (newest == target)
            return;
        thread.exceptionChain = newest->older;
        newest->handler(&report, newest, &context, nullptr);
    }
}

ReturnCode DosUnwindException(ExceptionRegistration* target)
{
    ThreadInfo& thread = currentThread().info;
    if (thread.exceptionChain == target)
        return NO_ERROR;
    if (!isOnChain(thread, target))
        return ERROR_INVALID_PARAMETER;
    unwindTo(thread, target, EXCEPTION_UNWINDING);
    return NO_ERROR;
}

static bool liesOnStack(const ThreadInfo& thread, const void* address)
{
    return address >= thread.stackBase && address < thread.stackLimit;
}

// Registrations whose functions have returned without taking them off lie below the caller's frame.
// After a fault the caller runs on another stack, and all that was registered is alive.
static void dropDeadRegistrations(ThreadInfo& thread)
{
    const void* frame = __builtin_frame_address(0);
    if (!liesOnStack(thread, frame))
        return;
    // The stack grows downwards: with the frame at 0x7000, a registration at 0x6F00 is dropped and
    // one at 0x7100 ends the loop. So does the chain's end, as null is not on the stack.
    while (liesOnStack(thread, thread.exceptionChain) && thread.exceptionChain < frame)
        thread.exceptionChain = thread.exceptionChain->older;
}

void unwindForEnd()
{
    ThreadInfo& thread = currentThread().info;
    // Must come first, or the unwinding would call handlers from stack memory that is no longer
    // theirs.
    dropDeadRegistrations(thread);
    unwindTo(thread, nullptr, EXCEPTION_UNWINDING | EXCEPTION_EXIT_UNWINDING);
}
