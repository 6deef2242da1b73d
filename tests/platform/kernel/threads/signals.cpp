/*
 * Sends real signals to the process and checks that they arrive as exceptions on the main thread,
 * end blocked calls, wait where they have to, and end the process if nobody takes them. Catching
 * asks for signal exceptions and registers a handler; take counts the interrupts in taken, on
 * which several loops wait. That count is never reset by itself, so a test sets it to 0 or runs in
 * a child that starts afresh.
 */
#include "check.h"
#include "platform/kernel/exceptions.h"
#include "platform/kernel/files.h"
#include "platform/kernel/programs.h"
#include "platform/kernel/semaphores.h"
#include "platform/kernel/threads.h"
#include <atomic>
#include <csetjmp>
#include <csignal>
#include <cstdio>
#include <ctime>
#include <thread>
#include <unistd.h>

static std::atomic<int> taken;
static std::atomic<uint32_t> takingThread;

static int32_t take(ExceptionReport* report, ExceptionRegistration*, ExceptionContext*, void*)
{
    // The parameter is looked at only for signals, as it means something else in other exceptions.
    if (report->number != XCPT_SIGNAL || report->parameters[0] != XCPT_SIGNAL_INTR)
        return XCPT_CONTINUE_SEARCH;
    takingThread = currentThreadId();
    ++taken;
    return XCPT_CONTINUE_EXECUTION;
}

struct Catching : ExceptionRegistration
{
    explicit Catching(ExceptionHandler handler) : ExceptionRegistration{nullptr, handler}
    {
        DosSetSignalExceptionFocus(1);
        DosSetExceptionHandler(this);
    }
    ~Catching() { DosUnsetExceptionHandler(this); }
};

// Interrupts the process again and again: the first time may come before the main thread blocks.
class Interrupting
{
public:
    Interrupting()
        : sender([this] {
              while (!done) {
                  kill(getpid(), SIGINT);
                  usleep(5000);
              }
          })
    {}
    ~Interrupting()
    {
        // Set before the join, which would otherwise wait for ever.
        done = true;
        sender.join();
        // A signal breaks off usleep with a result other than 0, so this goes on until 20
        // milliseconds pass undisturbed. A late signal would count for the next case.
        while (usleep(20'000) != 0) // the last one may still be on its way
            ;
    }

private:
    // Declared before the thread, which reads it as soon as it starts.
    std::atomic<bool> done{false};
    std::thread sender;
};

// The writing end stays open and silent, so there is neither data nor an end of file, and only a
// signal can end the read.
static ReturnCode readForEver()
{
    int silent[2];
    char byte;
    size_t count;
    return pipe(silent) == 0 ? DosRead(silent[0], &byte, 1, &count) : 1;
}

static ReturnCode waitForEver()
{
    uint32_t event;
    DosCreateEventSem(nullptr, &event, SEMAPHORE_PRIVATE, 0);
    return DosWaitEventSem(event, WAIT_FOREVER);
}

// In the program's own code, and in a wait of the host's.
static ReturnCode calculate()
{
    // Nothing blocks here, so the handler has to break into the running loop, and the loop has to
    // go on afterwards.
    while (!taken)
        ;
    return ERROR_INTERRUPT;
}

extern "C" uint32_t calculateUntil(const std::atomic<int>& event);

static ReturnCode calculateInLibrary()
{
    return calculateUntil(taken) ? ERROR_INTERRUPT : NO_ERROR;
}

static ReturnCode joinThread()
{
    // The other thread ends only after the handler has run, so the handler must get its turn while
    // the main thread is inside join.
    std::thread([] {
        while (!taken)
            usleep(1000);
    }).join();
    return ERROR_INTERRUPT;
}

static ReturnCode sleepInHost()
{
    // sleep returns early when a signal has been handled; the full minute would mean that none
    // came.
    sleep(60);
    return taken ? ERROR_INTERRUPT : NO_ERROR;
}

TEST("a signal reaches the main thread wherever it is, and blocked calls end")
{
    Catching handler(take);
    const struct
    {
        const char* name;
        ReturnCode (*stay)();
    } cases[] = {{"read", readForEver},       {"wait", waitForEver},
                 {"calculation", calculate},  {"library's calculation", calculateInLibrary},
                 {"host's wait", joinThread}, {"host's sleep", sleepInHost}};
    for (auto& place : cases) {
        check::Case name(place.name);
        // Reset before the sender starts, so that only signals of this case count.
        taken = 0;
        Interrupting interrupting;
        CHECK_EQUAL(place.stay(), ERROR_INTERRUPT);
        CHECK(taken > 0);
        CHECK_EQUAL(takingThread.load(), 1);
    }
}

TEST("signals go on ending blocked calls, however many have come")
{
    Catching handler(take);
    Interrupting interrupting;
    // Each read needs a signal of its own to end.
    for (int i = 0; i < 30; ++i)
        CHECK_EQUAL(readForEver(), ERROR_INTERRUPT);
}

TEST("a signal that waits for its turn ends no use of an ordinary file")
{
    Catching handler(take);
    taken = 0;
    // The critical section holds the signal back, so it is due just when the file is used. The
    // file calls must still succeed, and the signal must be taken exactly once.
    DosEnterCritSec();
    kill(getpid(), SIGINT);
    DosExitCritSec();
    uint32_t file, action;
    char byte;
    size_t count;
    CHECK_EQUAL(DosOpen("/proc/self/exe", &file, &action, 0, OPEN_EXISTING, ACCESS_READ), NO_ERROR);
    CHECK_EQUAL(DosRead(file, &byte, 1, &count), NO_ERROR);
    DosClose(file);
    CHECK_EQUAL(taken.load(), 1);
}

// Counts processor time and never blocks: 30 milliseconds are 30,000 ticks of a clock with a
// million a second.
static void spin(int milliseconds)
{
    for (clock_t end = clock() + milliseconds * (CLOCKS_PER_SEC / 1000); clock() < end;)
        ;
}

CHILD(interruptedWhileLocked)
{
    Catching handler(take);
    DosEnterCritSec();
    kill(getpid(), SIGINT);
    spin(30);
    // Copied before the section is left, since the signal may be taken right after.
    int takenInside = taken;
    DosExitCritSec();
    // Returns only when the signal has come after all, so a lost one would hang here.
    calculate();
    return takenInside;
}

TEST("a signal waits until the main thread has left the critical section")
{
    CHECK_EQUAL(check::run(interruptedWhileLocked).exitCode, 0);
}

static jmp_buf wayOut;

// The first signal's handler gets a second one, and leaves by a jump that acknowledges.
CHILD(leavesHandlerByJump)
{
    static volatile int depth, deepest;
    Catching handler([](ExceptionReport* report, ExceptionRegistration* self, auto*, void*) {
        if (report->flags & EXCEPTION_UNWINDING)
            return int32_t{XCPT_CONTINUE_SEARCH};
        // A second signal inside the first handler would raise this to 2, and deepest would keep
        // it.
        depth = depth + 1;
        deepest = depth > deepest ? depth : deepest;
        if (++taken == 1) {
            kill(getpid(), SIGINT);
            spin(30);
        }
        // The jump skips the rest of the handler, so the depth is put back by hand.
        depth = 0;
        DosUnwindException(self);
        // The handler never returns to say that it is done, so it must acknowledge before it
        // jumps, or the second signal would go on waiting.
        DosAcknowledgeSignalException(report->parameters[0]);
        longjmp(wayOut, 1);
    });
    setjmp(wayOut);
    // Both jumps come back to this place, but only the first pass, with nothing taken yet, sends a
    // signal.
    if (!taken)
        kill(getpid(), SIGINT);
    while (taken < 2)
        ;
    return deepest;
}

TEST("the next signal waits until the first is acknowledged")
{
    CHECK_EQUAL(check::run(leavesHandlerByJump).exitCode, 1);
}

// Another one of the same kind comes while the first is being handled.
CHILD(takesTwo)
{
    Catching handler([](auto*, auto*, auto*, void*) {
        if (++taken == 1)
            kill(getpid(), SIGINT);
        return int32_t{XCPT_CONTINUE_EXECUTION};
    });
    kill(getpid(), SIGINT);
    while (taken < 2)
        ;
    return taken;
}

TEST("a signal that comes while another is handled is not lost")
{
    CHECK_EQUAL(check::run(takesTwo).exitCode, 2);
}

CHILD(putsSignalsOff)
{
    Catching handler(take);
    putOffSignals(100);
    kill(getpid(), SIGINT);
    kill(getpid(), SIGINT);
    int takenEarly = 0;
    // The count is read before asking whether signals are still put off, so each value kept in
    // takenEarly is surely from that time.
    for (int seen = taken; areSignalsPutOff(); seen = taken)
        takenEarly = seen;
    calculate();
    return takenEarly;
}

TEST("signals wait for a program that is ending, but not for ever")
{
    CHECK_EQUAL(check::run(putsSignalsOff).exitCode, 0);
}

template <int signal>
static int endBy()
{
    Catching handler([](ExceptionReport* report, auto*, auto*, void*) {
        // Called first for the signal and then for the unwinding at the end, hence "kind 1,
        // unwound" for an interrupt.
        printf(report->flags & EXCEPTION_EXIT_UNWINDING ? "unwound" : "kind %d, ",
               int(report->parameters[0]));
        fflush(stdout);
        return int32_t{XCPT_CONTINUE_SEARCH};
    });
    kill(getpid(), signal);
    // pause returns after a handled signal, so it is called again until the process ends.
    for (;;)
        pause();
}
CHILD(endsByInterrupt) { return endBy<SIGINT>(); }
CHILD(endsByBreak) { return endBy<SIGQUIT>(); }
CHILD(endsByTerminate) { return endBy<SIGTERM>(); }
CHILD(endsByHangUp) { return endBy<SIGHUP>(); }

TEST("the parent sees a signal that nobody handles")
{
    const struct
    {
        check::ChildBody child;
        int signal;
        const char* output;
    } cases[] = {{endsByInterrupt, SIGINT, "kind 1, unwound"},
                 {endsByBreak, SIGQUIT, "kind 4, unwound"},
                 {endsByTerminate, SIGTERM, "kind 3, unwound"},
                 {endsByHangUp, SIGHUP, "kind 3, unwound"}};
    for (auto& expected : cases) {
        check::Ending ending = check::run(expected.child);
        CHECK_EQUAL(ending.signal, expected.signal);
        CHECK_EQUAL(ending.output, expected.output);
    }
}

CHILD(runsInterruptedProgram)
{
    Catching handler(take);
    ProgramResult result;
    // PPID is the shell's parent, this process, which gets the interrupt while it waits. The
    // literal's own terminator adds the second zero that closes the list.
    char arguments[] = "sh\0/c kill -INT $PPID; exit 5\0";
    DosExecPgm(nullptr, 0, EXEC_SYNC, arguments, nullptr, &result, "/bin/sh");
    return taken ? 1 : result.result;
}

TEST("an interrupt typed while another program runs is for that program")
{
    CHECK_EQUAL(check::run(runsInterruptedProgram).exitCode, 5);
}

CHILD(ignoresHangUp)
{
    // Set before Catching, just as a parent's choice would be in place from the start. take does
    // not accept a hang-up, so one that got through would end the process by its signal.
    signal(SIGHUP, SIG_IGN);
    Catching handler(take);
    kill(getpid(), SIGHUP);
    return 0;
}

TEST("what the parent set to be ignored stays ignored")
{
    CHECK_EQUAL(check::run(ignoresHangUp).exitCode, 0);
}
