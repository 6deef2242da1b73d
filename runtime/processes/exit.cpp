// The ways in which a program ends.
#include "platform/kernel/exceptions.h"
#include "runtime/core/crtglobaldata.hpp"
#include "runtime/processes/startup.hpp"
#include <signal.h>
#include <stdlib.h>

struct ExitList
{
    int count;
    bool runsAtHostExit;
    void (*functions[32])();
};

static constinit ExitList exitList{};
// 0 until a thread begins to end the program. The others leave that to it.
static constinit uint32_t endingThread = 0;

// The exit functions may be saving the user's work, but also wait for ever. Other threads that want
// to end the program leave them as much time as signals do, and look again after each step.
constexpr uint32_t STEP = 10; // milliseconds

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
    // A registration that is under way still counts.
    {
        CrtSemGuard guard(crtGlobal.locks.exitFunctions);
    }
    while (exitList.count > 0)
        exitList.functions[--exitList.count]();
}

// False when another thread is ending the program.
static bool finishWork()
{
    putOffSignals(TIME_TO_SAVE);
    if (isFirstToEnd())
        runExitFunctions();
    return isEnding();
}

// The first thread that ends the program tells with which status.
static constinit const int* statusOfProgram = nullptr;

[[noreturn]] static void endProgram(int status)
{
    __atomic_store_n(&statusOfProgram, &status, __ATOMIC_RELEASE);
    DosExit(EXIT_PROCESS, status);
}

extern "C" {
int on_exit(void (*function)(int status, void*), void*); // the host's
[[noreturn]] void hostExit(int status) __asm__("exit");
const char* gnu_get_libc_version();
int strverscmp(const char*, const char*);
}

// Newer hosts let one thread only into their exit. The other one waits outside.
static bool isAloneInHostExit() { return strverscmp(gnu_get_libc_version(), "2.41") >= 0; }

// Returning from main ends the program through the host's exit list. While another thread runs the
// exit functions, the main thread waits there, and ends the program for it where only it can.
static void runAtHostExit(int status, void*)
{
    if (finishWork())
        return;
    while (areSignalsPutOff()) {
        const int* other = __atomic_load_n(&statusOfProgram, __ATOMIC_ACQUIRE);
        if (other && isAloneInHostExit())
            hostExit(*other);
        DosSleep(STEP);
    }
    _terminate(status);
}

static bool addExitFunction(void (*function)())
{
    CrtSemGuard guard(crtGlobal.locks.exitFunctions);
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
    if (!finishWork())
        while (areSignalsPutOff())
            DosSleep(STEP);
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
            endProgram(status);
        writeLastOutput();
    }
    leaveProcess(status);
}
