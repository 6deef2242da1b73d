// The run time's lock. All zeros is a free lock, so that a static one needs no start-up.
#pragma once
#include "platform/kernel/errors.h"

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

// Owns a lock for a scope. The platform delivers signals only while the program's own code runs or
// a call blocks: who does either under a lock needs a SignalHold around it.
class CrtSemGuard
{
public:
    explicit CrtSemGuard(CrtSem& lock) : lock(lock) { requestSem(&lock, WAIT_FOREVER); }
    ~CrtSemGuard() { releaseSem(&lock); }
    CrtSemGuard(const CrtSemGuard&) = delete;

private:
    CrtSem& lock;
};
