// The ways in which a program ends.
#include "runtime/core/crtglobaldata.hpp"
#include "runtime/exceptions/signalhold.hpp"
#include <cxxabi.h>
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
static constinit uint32_t exitingThread = 0;

// True for the thread that ends the program, at its first call. Others wait here for the end.
static bool beginExit()
{
    uint32_t nobody = 0;
    uint32_t self = currentThreadId();
    if (__atomic_compare_exchange_n(&exitingThread, &nobody, self, false, __ATOMIC_ACQ_REL,
                                    __ATOMIC_ACQUIRE))
        return true;
    while (nobody != self)
        DosSleep(WAIT_FOREVER);
    return false;
}

static void runExitFunctions()
{
    setFlag(CRT_EXITING);
    // A registration that is under way still counts.
    {
        CrtSemGuard guard(exitList.lock);
    }
    while (exitList.count > 0)
        exitList.functions[--exitList.count]();
}

// Returning from main ends the program through the host's exit list.
static void runAtHostExit(void*)
{
    SignalHold hold;
    if (beginExit())
        runExitFunctions();
}

static bool addExitFunction(void (*function)())
{
    CrtSemGuard guard(exitList.lock);
    if (exitList.count == sizeof exitList.functions / sizeof *exitList.functions)
        return false;
    if (!exitList.runsAtHostExit && abi::__cxa_atexit(runAtHostExit, nullptr, nullptr) != 0)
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
    SignalHold hold;
    if (beginExit())
        runExitFunctions();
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

// Without the exit functions. A program that aborts runs no clean-up of its libraries either.
void _terminate(int status)
{
    if (hasFlag(CRT_ABORTING))
        leaveProcess(status);
    beginExit();
    DosExit(EXIT_PROCESS, status);
}
