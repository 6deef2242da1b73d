#include "platform/kernel/base/fork.h"
#include "platform/kernel/base/futex.h"
#include "platform/kernel/threads/dispatch.h"
#include "platform/kernel/threads/requests.h"
#include "platform/kernel/threads/signalfocus.h"
#include <algorithm>
#include <atomic>
#include <csignal>
#include <iterator>

struct Signal
{
    SignalKind kind;
    int host;
    struct sigaction previous;
};

static Signal signals[] = {
    {XCPT_SIGNAL_INTR, SIGINT},
    {XCPT_SIGNAL_BREAK, SIGQUIT},
    {XCPT_SIGNAL_KILLPROC, SIGTERM},
    {XCPT_SIGNAL_KILLPROC, SIGHUP},
};

static std::atomic<uint32_t> due; // one bit for each entry of the table
static std::atomic<bool> isBeingHandled;
static std::atomic<const Deadline*> endOfPatience; // null until signals are put off
static bool hasFocus;
static std::atomic<uint32_t> focusedChildren;

// While one signal is being handled the next one waits.
struct BeingHandled
{
    BeingHandled() { isBeingHandled = true; }
    ~BeingHandled() { isBeingHandled = false; }
};

bool areSignalsPutOff()
{
    const Deadline* end = endOfPatience;
    return end && end->left();
}

// The host sends it again when the time is up.
static void sendAgainLater(int signal)
{
    sigevent event = {};
    event.sigev_notify = SIGEV_SIGNAL;
    event.sigev_signo = signal;
    const itimerspec time = {{}, *endOfPatience.load()->moment()};
    timer_t timer;
    if (timer_create(CLOCK_MONOTONIC, &event, &timer) == 0)
        timer_settime(timer, TIMER_ABSTIME, &time, nullptr);
}

static void askForNextSignal()
{
    const uint32_t waiting = due;
    if (!waiting || isBeingHandled)
        return;
    if (areSignalsPutOff())
        sendAgainLater(signals[__builtin_ctz(waiting)].host);
    else
        askForSignals();
}

// The handler of one signal may leave by an exception while the next one waits.
struct NextSignal
{
    ~NextSignal() { askForNextSignal(); }
};

static void handle(const Signal& signal, ucontext_t& place)
{
    BeingHandled guard;
    ExceptionReport report = {
        .number = XCPT_SIGNAL, .parameterCount = 1, .parameters = {signal.kind}};
    report.address = reinterpret_cast<void*>(place.uc_mcontext.gregs[REG_RIP]);
    ExceptionContext context = fromHostContext(place);
    if (!dispatchException(report, context)) {
        unwindForEnd();
        endBySignal(signal.host);
    }
    toHostContext(context, place);
}

bool takeSignals(ucontext_t& place)
{
    NextSignal next;
    bool tookAny = false;
    for (; due && !isBeingHandled && !areSignalsPutOff(); tookAny = true) {
        int first = __builtin_ctz(due);
        due &= ~(1u << first);
        handle(signals[first], place);
    }
    return tookAny;
}

FocusOfChild::FocusOfChild() { ++focusedChildren; }
FocusOfChild::~FocusOfChild() { --focusedChildren; }

// A thread that waits for signals would need them blocked on all others, and every program started
// from here would inherit that.
static void onHostSignal(int number, siginfo_t*, void* place)
{
    bool isTyped = number == SIGINT || number == SIGQUIT;
    if (isTyped && focusedChildren)
        return;
    const uint32_t before = due;
    for (uint32_t i = 0; i < std::size(signals); ++i)
        if (signals[i].host == number)
            due |= 1u << i;
    if (areSignalsPutOff()) {
        if (due != before)
            sendAgainLater(number);
    } else if (askForSignalsFrom(*static_cast<ucontext_t*>(place)) != NO_ERROR) {
        endBySignal(number);
    }
}

ReturnCode DosAcknowledgeSignalException(uintptr_t)
{
    isBeingHandled = false;
    askForNextSignal();
    return NO_ERROR;
}

void loseWaitingSignals() { due = 0; }

void putOffSignals(uint32_t milliseconds)
{
    static const Deadline end(milliseconds);
    endOfPatience = &end;
    // A handler that ends the program never returns.
    DosAcknowledgeSignalException(0);
}

// The one that a kind is named after. Null for a number that is no kind.
static Signal* signalOf(uintptr_t kind)
{
    Signal* const found = std::ranges::find(signals, kind, &Signal::kind);
    return found == std::end(signals) ? nullptr : found;
}

ReturnCode repeatSignalException(uintptr_t kind)
{
    const Signal* signal = signalOf(kind);
    if (!signal)
        return ERROR_INVALID_PARAMETER;
    due |= 1u << (signal - signals);
    askForSignals();
    doWhatIsAsked();
    return NO_ERROR;
}

static void catchSignal(const Signal& signal)
{
    struct sigaction action = {};
    action.sa_sigaction = onHostSignal;
    action.sa_flags = SA_SIGINFO | SA_RESTART;
    sigfillset(&action.sa_mask);
    sigaction(signal.host, &action, nullptr);
}

// What the parent ignores stays ignored, and a program's own handlers stay when the layer is loaded
// late.
static void catchAtFirst(Signal& signal)
{
    sigaction(signal.host, nullptr, &signal.previous);
    if (signal.previous.sa_handler == SIG_DFL)
        catchSignal(signal);
}

bool isIgnoredByParent(uintptr_t kind)
{
    const Signal* signal = signalOf(kind);
    return signal && hasFocus && signal->previous.sa_handler == SIG_IGN;
}

void stopIgnoring(uintptr_t kind)
{
    Signal* const signal = signalOf(kind);
    signal->previous.sa_handler = SIG_DFL;
    catchSignal(*signal);
}

// Programs started from here do not inherit a handler, as they would inherit a signal that is
// ignored.
void endureClosedPipes()
{
    struct sigaction action = {};
    sigaction(SIGPIPE, nullptr, &action);
    if (action.sa_handler != SIG_DFL)
        return;
    action.sa_handler = [](int) {};
    action.sa_flags = SA_RESTART;
    sigaction(SIGPIPE, &action, nullptr);
}

ReturnCode DosSetSignalExceptionFocus(uint32_t on)
{
    if (hasFocus == bool(on))
        return NO_ERROR;
    hasFocus = on;
    for (Signal& signal : signals) {
        if (on)
            catchAtFirst(signal);
        else
            sigaction(signal.host, &signal.previous, nullptr);
    }
    return NO_ERROR;
}
