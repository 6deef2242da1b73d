// The ways in which a program ends.
#include "platform/kernel/exceptions.h"
#include "runtime/core/crtglobaldata.hpp"
#include "runtime/processes/startup.hpp"
#include <signal.h>
#include <stdlib.h>

struct ExitList
{
    CrtSem lock;
    int count;
    bool runsAtHostExit;
    void (*functions[32])();
};

static constinit ExitList exitList{};
// 0 until a thread begins to end the program. The others leave that to it.
static constinit uint32_t endingThread = 0;

static bool isFirstToEnd()
{
    uint32_t nobody = 0;
    return __atomic_compare_exchange_n(&endingThread, &nobody, currentThreadId(), false,
                                       __ATOMIC_ACQ_REL, __ATOMIC_ACQUIRE);
}

static bool isEnding()
{
    return __atomic_load_n(&endingThread, __ATOMIC_ACQUIRE) == currentThreadId();
}

static void runExitFunctions()
{
    setFlag(CRT_EXITING);
    // When the handler of a signal has called exit, it never returns. The next signal comes anyway.
    DosAcknowledgeSignalException(XCPT_SIGNAL_INTR);
    // A registration that is under way still counts.
    {
        CrtSemGuard guard(exitList.lock);
    }
    while (exitList.count > 0)
        exitList.functions[--exitList.count]();
}

// The functions of another thread may be saving the user's work, but also wait for this one.
static void leaveTimeToFinish()
{
    enum : uint32_t { PATIENCE = 10'000, STEP = 100 }; // milliseconds
    for (uint32_t waited = 0; waited < PATIENCE; waited += STEP)
        DosSleep(STEP); // a signal ends one step at most
}

static void finishWork()
{
    if (isFirstToEnd())
        runExitFunctions();
    else if (!isEnding())
        leaveTimeToFinish();
}

// Returning from main ends the program through the host's exit list.
extern "C" int on_exit(void (*function)(int status, void*), void*); // the host's
static void runAtHostExit(int status, void*)
{
    finishWork();
    if (!isEnding())
        _terminate(status);
}

static bool addExitFunction(void (*function)())
{
    CrtSemGuard guard(exitList.lock);
    if (exitList.count == sizeof exitList.functions / sizeof *exitList.functions)
        return false;
    if (!exitList.runsAtHostExit && on_exit(runAtHostExit, nullptr) != 0)
        return false;
    exitList.runsAtHostExit = true;
    exitList.functions[exitList.count++] = function;
    return true;
}

int atexit(void (*function)()) { return hasFlag(CRT_EXITING) || !addExitFunction(function); }

_onexit_t _onexit(_onexit_t function)
{
    return addExitFunction(reinterpret_cast<void (*)()>(function)) ? function : nullptr;
}

void exit(int status)
{
    finishWork();
    _terminate(status);
}

void _exit(int status)
{
    setFlag(CRT_ABORTING);
    _terminate(status);
}

void abort()
{
    raise(SIGABRT);
    setFlag(CRT_ABORTING);
    _terminate(3);
}

// Without the exit functions. A program that aborts runs no clean-up of its libraries either, and
// none runs twice: where another thread is at it, only what was printed is written.
void _terminate(int status)
{
    if (!hasFlag(CRT_ABORTING)) {
        if (isFirstToEnd() || isEnding())
            DosExit(EXIT_PROCESS, status);
        writeLastOutput();
    }
    leaveProcess(status);
}
