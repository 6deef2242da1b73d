/*
 * Checks how signals reach a program's handlers when they are raised by the program itself, as
 * platform exceptions, or by the host. The handler note leaves its traces in static variables,
 * which later tests find as the earlier ones left them. Whatever may end a program or change its
 * signals for good runs in a child, and the parent judges its exit code, output or ending signal.
 */
#include "check.h"
#include "platform/kernel/exceptions.h"
#include "platform/kernel/threads.h"
#include <errno.h>
#include <malloc.h>
#include <process.h>
#include <setjmp.h>
#include <signal.h>
#include <stdio.h>
#include <stdlib.h>

static volatile int calls, lastSignal, lastCode;
static void note(int number, int code)
{
    calls = calls + 1;
    lastSignal = number;
    lastCode = code;
}
// The cast hides the second parameter from signal, which takes handlers for the number alone; note
// still reads the code from there.
static const _SigFunc noteSignal = reinterpret_cast<_SigFunc>(reinterpret_cast<void (*)()>(note));

static void raisePlatformSignal(SignalKind kind)
{
    ExceptionReport report = {.number = XCPT_SIGNAL, .parameterCount = 1, .parameters = {kind}};
    DosRaiseException(&report);
}

TEST("a handler serves once, and learns what went wrong in arithmetic")
{
    CHECK(signal(SIGFPE, noteSignal) == SIG_DFL);
    CHECK_EQUAL(raise(SIGFPE), 0);
    CHECK_EQUAL(calls, 1);
    CHECK_EQUAL(lastSignal, SIGFPE);
    CHECK_EQUAL(lastCode, 140);
    // The call took the handler off, so SIG_DFL is already in force again here.
    CHECK(signal(SIGFPE, SIG_DFL) == SIG_DFL);
}

TEST("user signals are ignored without a handler, and there are ten signals")
{
    CHECK_EQUAL(raise(SIGUSR1), 0);
    signal(SIGUSR1, SIG_IGN);
    CHECK_EQUAL(raise(SIGUSR1), 0);
    // The numbers just outside the range, 11 and 0, are refused.
    CHECK_EQUAL(raise(11), -1);
    CHECK(signal(0, SIG_IGN) == SIG_ERR);
    CHECK_EQUAL(errno, 36);
}

TEST("Ctrl-C and its kin reach the handlers of their signals")
{
    static const struct
    {
        SignalKind kind;
        int signal;
    } cases[] = {
        {XCPT_SIGNAL_INTR, SIGINT}, {XCPT_SIGNAL_BREAK, SIGBREAK}, {XCPT_SIGNAL_KILLPROC, SIGTERM}};
    for (auto& row : cases) {
        check::Case label(row.signal);
        signal(row.signal, noteSignal);
        raisePlatformSignal(row.kind);
        CHECK_EQUAL(lastSignal, row.signal);
    }
}

// Answering -1 ends the search, so the signal handler never hears of the interrupt; 0 passes any
// other exception on. The kind is kept in lastCode as proof of the visit.
static int takeInterrupt(_ExceptionReport* report, void*, void*, void*)
{
    bool isSignal = report->_number == XCPT_SIGNAL;
    lastCode = isSignal ? report->_parameters[0] : 0;
    return isSignal ? -1 : 0;
}

TEST("a program's exception handler goes before its signal handlers")
{
    signal(SIGINT, noteSignal);
    // Earlier tests left a signal number here; only from 0 can the test tell that noteSignal was
    // not called.
    lastSignal = 0;
    CHECK_EQUAL(_eh_add(takeInterrupt), 0);
    raisePlatformSignal(XCPT_SIGNAL_INTR);
    CHECK_EQUAL(lastCode, XCPT_SIGNAL_INTR);
    CHECK_EQUAL(lastSignal, 0);
    CHECK_EQUAL(_eh_del(takeInterrupt), 0);
    // The second removal finds nothing and answers 1. The signal handler was not used up by the
    // first interrupt, so it serves the next one.
    CHECK_EQUAL(_eh_del(takeInterrupt), 1);
    raisePlatformSignal(XCPT_SIGNAL_INTR);
    CHECK_EQUAL(lastSignal, SIGINT);
}

// The host's way to send itself a signal.
extern "C" int hostRaise(int number) __asm__("raise");
// The host counts differently from the runtime: its 3 arrives as SIGBREAK.
enum { HOST_INTERRUPT = 2, HOST_BREAK = 3, HOST_TERMINATE = 15 };

// Visits the heap's blocks, which keeps the heap locked, and gets a break on the way.
CHILD(getsBreakUnderLock)
{
    // Static, because a lambda that becomes a plain function pointer cannot capture locals.
    static volatile sig_atomic_t callsInside, wasVisited;
    signal(SIGBREAK, noteSignal);
    // Gives the walk at least one block to visit.
    void* block = malloc(1);
    _heap_walk([](const void*, size_t, int, int, const char*, size_t) {
        hostRaise(HOST_BREAK);
        // Leaves the break time to arrive while the heap is still locked; calls must be 0 after
        // that.
        DosSleep(20);
        callsInside = calls;
        wasVisited = 1;
        return 1;
    });
    free(block);
    // The walk is over and the lock free, so the delayed handler gets its time to run before the
    // result is judged.
    DosSleep(20);
    return wasVisited && !callsInside && calls == 1 && lastSignal == SIGBREAK ? 0 : 1;
}
CHILD(neverLeavesHeap)
{
    // The return type must be written out: without a return statement it would be void, which does
    // not fit the callback.
    return _heap_walk([](const void*, size_t, int, int, const char*, size_t) -> int {
        hostRaise(HOST_TERMINATE);
        for (;;)
            DosSleep(1000);
    });
}
TEST("a handler waits until the lock is released, the end of the program does not")
{
    CHECK_EQUAL(check::run(getsBreakUnderLock).exitCode, 0);
    CHECK_EQUAL(check::run(neverLeavesHeap).signal, HOST_TERMINATE);
}

CHILD(getsInterruptTwice)
{
    signal(SIGINT, noteSignal);
    hostRaise(HOST_INTERRUPT);
    // The second interrupt must not be sent before the first has reached the handler, or the two
    // could merge into one.
    while (!calls)
        DosSleep(1);
    hostRaise(HOST_INTERRUPT);
    for (;;)
        DosSleep(1000);
}
TEST("Ctrl-C calls a handler once, and the second one ends the program")
{
    CHECK_EQUAL(check::run(getsInterruptTwice).signal, HOST_INTERRUPT);
}

extern "C" _SigFunc hostSignal(int number, _SigFunc action) __asm__("signal");

CHILD(wantsInterrupt)
{
    // The answer of signal is the action before the call, so a program started with the interrupt
    // ignored can see that.
    const bool knows = signal(SIGINT, SIG_IGN) == SIG_IGN;
    hostRaise(HOST_INTERRUPT);
    DosSleep(20);
    signal(SIGINT, noteSignal);
    hostRaise(HOST_INTERRUPT);
    while (!calls)
        DosSleep(1);
    // Two interrupts were sent, but the first one was ignored, hence a single call.
    return knows && calls == 1 ? 0 : 1;
}
CHILD(runsInBackground)
{
    // An ignored signal stays ignored in a program started from here, which is how the child comes
    // to find SIG_IGN.
    hostSignal(HOST_INTERRUPT, SIG_IGN);
    return check::run(wantsInterrupt).exitCode;
}
TEST("a program in the background learns that Ctrl-C is ignored, and may catch it")
{
    CHECK_EQUAL(check::run(runsInBackground).exitCode, 0);
}

static jmp_buf place;

// Volatile keeps the compiler from seeing the constant, so the access is really made.
static volatile uintptr_t unused = 64; // an address where no memory is

CHILD(leavesFaultByJump)
{
    auto* nowhere = reinterpret_cast<int*>(unused);
    if (setjmp(place) == 0) {
        // By the C standard, setjmp returns 1 when longjmp passes 0, so the block is not entered
        // again.
        signal(SIGSEGV, [](int) { longjmp(place, 0); });
        *nowhere = 1;
    }
    return 42;
}
CHILD(leavesStreamByJump)
{
    if (setjmp(place) == 0) {
        signal(SIGSEGV, [](int) { longjmp(place, 0); });
        // The fault happens inside fputs, in the middle of its work on stdout; puts then shows
        // that the stream can still be used.
        fputs(reinterpret_cast<const char*>(unused), stdout);
    }
    return puts("still there") == EOF;
}
#ifdef __clang__
// Clang expects exceptions from calls alone, so a throw out of a plain store could miss the try
// block. There both rounds call the missing function.
constexpr bool onlyCallsThrow = true;
#else
constexpr bool onlyCallsThrow = false;
#endif
CHILD(leavesFaultByException)
{
    int caught = 0;
    void (*volatile missing)() = nullptr;
    for (int i = 0; i < 2; ++i) {
        // Set anew in each round, as a handler serves once. Two rounds of 21 make the 42 the
        // parent expects.
        signal(SIGSEGV, [](int) { throw 21; });
        try {
            if (i == 1 || onlyCallsThrow)
                missing();
            else
                *reinterpret_cast<int*>(unused) = 1;
        } catch (int number) {
            caught += number;
        }
    }
    return caught;
}
TEST("a handler may leave a fault by a jump or an exception, and the program goes on")
{
    CHECK_EQUAL(check::run(leavesFaultByJump).exitCode, 42);
    CHECK_EQUAL(check::run(leavesStreamByJump).output, "still there\n");
    CHECK_EQUAL(check::run(leavesFaultByException).exitCode, 42);
}

TEST("a jump takes off the exception handlers registered on the way")
{
    // Static, so its value is certain after the jump; a local changed since setjmp would be
    // indeterminate. The other locals read later are not changed after it.
    static int unwound;
    ThreadInfo* thread;
    DosGetInfoBlocks(&thread, nullptr);
    ExceptionRegistration* before = thread->exceptionChain;
    int value = setjmp(place);
    if (value == 0) {
        ExceptionRegistration registration = {
            nullptr, [](ExceptionReport* report, ExceptionRegistration*, ExceptionContext*, void*) {
                unwound += report->flags & EXCEPTION_UNWINDING ? 1 : 0;
                return int32_t(XCPT_CONTINUE_SEARCH);
            }};
        DosSetExceptionHandler(&registration);
        // The registration lies in the block that is left here. Its handler must be called once
        // with EXCEPTION_UNWINDING, and the chain must begin where it did before.
        longjmp(place, 7);
    }
    CHECK_EQUAL(value, 7);
    CHECK_EQUAL(unwound, 1);
    CHECK(thread->exceptionChain == before);
}

CHILD(raisesInterrupt)
{
    raise(SIGINT);
    return 0;
}
TEST("the default action of the other signals ends the program with code 99")
{
    CHECK_EQUAL(check::run(raisesInterrupt).exitCode, 99);
}
