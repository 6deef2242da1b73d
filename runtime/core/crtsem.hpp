// The run time's lock. All zeros is a free lock, so that a static one needs no start-up.
#pragma once
#include "platform/kernel/exceptions.h"

struct CrtSem
{
    uint32_t state;  // free, owned, or owned while others wait
    uint32_t shared; // lies in memory that other processes use too
};

extern "C" {
// Not recursive. 0 when owned, else the platform's return code. Time-outs are milliseconds.
[[gnu::visibility("default")]] int requestSem(CrtSem* lock,
                                              uint32_t timeout) __asm__("_R__RequestSem");
[[gnu::visibility("default")]] int releaseSem(CrtSem* lock) __asm__("_R__ReleaseSem");
}

// Holds back Ctrl-C, break and kill requests for a scope; what came meanwhile is raised at its end.
// No handler of the program runs in between.
class SignalHold : ExceptionRegistration
{
public:
    SignalHold();
    ~SignalHold() noexcept(false);
    SignalHold(const SignalHold&) = delete;

private:
    static int32_t handle(ExceptionReport*, ExceptionRegistration*, ExceptionContext*, void*);
    void raiseHeldBack();
    uint32_t heldBack = 0;
};

// Owns a lock for a scope, and holds back signals as long.
class CrtSemGuard
{
public:
    explicit CrtSemGuard(CrtSem& lock) : lock(lock) { requestSem(&lock, WAIT_FOREVER); }
    ~CrtSemGuard() noexcept(false) { releaseSem(&lock); }
    CrtSemGuard(const CrtSemGuard&) = delete;

private:
    SignalHold hold;
    CrtSem& lock;
};
