#include "platform/kernel/threads/requests.h"
#include "platform/kernel/system.h"
#include "platform/kernel/threads/criticalsection.h"
#include "platform/kernel/threads/dispatch.h"
#include "platform/kernel/threads/interruptedcode.h"
#include "platform/kernel/threads/thread.h"
#include <cerrno>
#include <csignal>
#include <sys/syscall.h>

// A timer interrupts the thread again and again: the first time may come while it is just about to
// block, or is somewhere where it must not be stopped.
static int interruption() { return SIGRTMIN + 7; }
enum Pace : long { NEVER = 0, OFTEN = 5'000'000, INCESSANTLY = 100'000 }; // nanoseconds

// The host counts its timers from zero.
static timer_t noTimer() { return reinterpret_cast<timer_t>(-1); }

static void setTimer(const Thread& thread, long first, Pace pace)
{
    const itimerspec times = {{0, pace}, {0, first}};
    const timer_t timer = thread.interrupter;
    if (timer != noTimer())
        timer_settime(timer, 0, &times, nullptr);
}

static void interrupt(const Thread& thread, Pace pace) { setTimer(thread, pace, pace); }
static void interruptNow(const Thread& thread) { setTimer(thread, 1, OFTEN); }

static void standStill(Thread& self)
{
    const Deadline never(WAIT_FOREVER);
    self.requests |= STANDING;
    futexWake(self.requests, EVERYBODY);
    for (uint32_t asked; (asked = self.requests) & STAND_STILL && !(asked & END_THREAD);)
        futexWait(self.requests, asked, never);
    self.requests &= ~STANDING;
}

// Returns only when a handler puts the end off.
static void end(ucontext_t& place)
{
    ExceptionReport report = {.number = XCPT_ASYNC_PROCESS_TERMINATE};
    ExceptionContext context = fromHostContext(place);
    if (!dispatchException(report, context))
        DosExit(EXIT_THREAD, 0);
}

static ReturnCode serve(Thread& self, ucontext_t& place)
{
    interrupt(self, NEVER);
    self.waitsInHostSince = 0;
    if (self.requests & STAND_STILL)
        standStill(self);
    if (self.requests & END_THREAD) {
        end(place);
        interruptNow(self);
    }
    if (!(self.requests.fetch_and(~TAKE_SIGNALS) & TAKE_SIGNALS))
        return NO_ERROR;
    return takeSignals(place) ? ERROR_INTERRUPT : NO_ERROR;
}

// Out of the way of the usual case, in which nothing is asked.
[[gnu::noinline]] static ReturnCode serveCaller(Thread& self)
{
    ucontext_t here;
    getcontext(&here);
    addFloatState(here);
    return serve(self, here);
}

ReturnCode doWhatIsAsked()
{
    Thread& self = currentThread();
    return self.requests && !self.undisturbed ? serveCaller(self) : ReturnCode{NO_ERROR};
}

// Others would wait for ever for what the thread holds.
static bool isBusyForAll(const Thread& self)
{
    return self.undisturbed || isInCriticalSection(self.second.id);
}

// Leaving a thread that the layer did not start unwinds its frames, which is only possible from a
// call.
static bool mayStopIn(const Thread& self, const ucontext_t& place)
{
    bool mustUnwind = self.requests & END_THREAD && !self.startFrame;
    return !mustUnwind && !isBusyForAll(self) && isProgramCode(codeAt(place));
}

// A thread takes its signals also where it waits in the host's code. A wait that the program has
// called itself is over now, so that the handler has to run before it returns. Otherwise the host
// may hold its locks for a moment, but not for long.
static bool mayTakeSignalsIn(Thread& self, const ucontext_t& place)
{
    constexpr int PATIENCE = 100; // milliseconds
    if (self.requests != TAKE_SIGNALS || isBusyForAll(self) || !isWaitingInHost(place)) {
        self.waitsInHostSince = 0;
        return false;
    }
    const int64_t now = millisecondCount();
    if (!self.waitsInHostSince)
        self.waitsInHostSince = now;
    return now - self.waitsInHostSince > PATIENCE ||
           (hasEndedHostCall(place) && isCalledByProgram(place));
}

// A thread that calculates in a library's code may come out of there for moments only.
static void tryAgain(Thread& self, const ucontext_t& place)
{
    ++self.vainInterruptions;
    bool mayTakeLong = isWaitingInHost(place) || isProgramCode(codeAt(place));
    interrupt(self, mayTakeLong ? OFTEN : INCESSANTLY);
}

// A thread that stands still looks for requests itself.
static bool mustBeInterrupted(const Thread& self)
{
    const uint32_t requests = self.requests;
    return requests && !(requests & STANDING);
}

// What was asked may have been taken back before the thread came to it, or be asked again just now.
static void stopInterrupting(const Thread& self)
{
    interrupt(self, NEVER);
    if (mustBeInterrupted(self))
        interruptNow(self);
}

static void serveHere(Thread& self, ucontext_t& place)
{
    unblockSignals(place);
    serve(self, place);
}

// The program's own wait ends with its signal. What it writes must not get lost.
static void endWait(ucontext_t& place)
{
    if (place.uc_mcontext.gregs[REG_RAX] != SYS_write && isCalledByProgram(place))
        endHostCall(place);
}

// False when the thread is where it must not be stopped. A call of the layer ends, and serves then.
static bool serveInterrupted(Thread& self, ucontext_t& place)
{
    if (mayStopIn(self, place)) {
        serveHere(self, place);
    } else if (mayTakeSignalsIn(self, place)) {
        serveHere(self, place);
        endWait(place);
    } else {
        if (self.isInBlockingCall)
            endHostCall(place);
        return false;
    }
    return true;
}

static void onInterruption(int, siginfo_t*, void* context)
{
    Thread* self = callingThread;
    auto& place = *static_cast<ucontext_t*>(context);
    const int savedError = errno;
    if (self && !mustBeInterrupted(*self))
        stopInterrupting(*self);
    else if (self && !serveInterrupted(*self, place))
        tryAgain(*self, place);
    errno = savedError;
}

static void installHandler()
{
    struct sigaction action = {};
    action.sa_sigaction = onInterruption;
    action.sa_flags = SA_SIGINFO | SA_RESTART;
    sigfillset(&action.sa_mask); // or the next handler would not see what the thread does
    sigaction(interruption(), &action, nullptr);
}

// Several may need the first one at once: a handler of the host's may even have interrupted this.
static bool makeTimer(Thread& thread)
{
    installHandler();
    sigevent event = {};
    event.sigev_notify = SIGEV_THREAD_ID;
    event.sigev_signo = interruption();
    event._sigev_un._tid = thread.hostId;
    timer_t made, before = noTimer();
    if (timer_create(CLOCK_MONOTONIC, &event, &made) != 0)
        return false;
    if (!thread.interrupter.compare_exchange_strong(before, made))
        timer_delete(made);
    return true;
}

static ReturnCode ask(uint32_t id, Request request)
{
    Thread* thread = findThread(id);
    if (!thread || !thread->isRunning())
        return ERROR_INVALID_THREADID;
    if (request == END_THREAD && thread->isLeaving)
        return NO_ERROR;
    // A thread that has not come to life yet looks for requests when it does.
    bool lives = thread->hostId;
    if (lives && thread->interrupter == noTimer() && !makeTimer(*thread))
        return ERROR_SYSTEM_LIMIT;
    thread->vainInterruptions = 0;
    thread->requests |= request;
    futexWake(thread->requests, EVERYBODY);
    if (lives)
        interruptNow(*thread);
    return NO_ERROR;
}

ReturnCode askThread(uint32_t id, Request request)
{
    Locked lock(threadTableLock);
    return ask(id, request);
}

ReturnCode askForSignals() { return ask(MAIN_THREAD, TAKE_SIGNALS); }

ReturnCode askForSignalsFrom(ucontext_t& place)
{
    const int savedError = errno;
    const ReturnCode code = askForSignals();
    if (code == NO_ERROR && callingThread == findThread(MAIN_THREAD))
        serveInterrupted(*callingThread, place);
    errno = savedError;
    return code;
}

void expectRequests(Thread& thread)
{
    thread.requests = 0;
    thread.interrupter = noTimer();
}

void stopAsking(Thread& thread)
{
    const timer_t timer = thread.interrupter.exchange(noTimer());
    if (timer != noTimer())
        timer_delete(timer);
}
