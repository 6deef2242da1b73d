// The run time's lock. All zeros is a free lock, so that a static one needs no start-up.
#pragma once
#include "platform/kernel/threads.h"

enum SemState : uint32_t { SEM_FREE, SEM_OWNED, SEM_CONTENDED };

struct CrtSem
{
    uint32_t state;  // one of SemState
    uint32_t shared; // lies in memory that other processes use too
};

extern "C" {
// Not recursive. 0 when owned, else the platform's return code. Time-outs are milliseconds.
[[gnu::visibility("default")]] int requestSem(CrtSem* lock,
                                              uint32_t timeout) __asm__("_R__RequestSem");
[[gnu::visibility("default")]] int releaseSem(CrtSem* lock) __asm__("_R__ReleaseSem");
}

inline bool changeSem(CrtSem& lock, SemState from, SemState to, int order)
{
    uint32_t expected = from;
    return __atomic_compare_exchange_n(&lock.state, &expected, to, false, order, __ATOMIC_RELAXED);
}

inline bool takeFreeSem(CrtSem& lock)
{
    if (!isOnlyThread() || lock.shared || lock.state != SEM_FREE)
        return changeSem(lock, SEM_FREE, SEM_OWNED, __ATOMIC_ACQUIRE);
    lock.state = SEM_OWNED;
    return true;
}

// The same without a time-out, and quick while nobody else wants the lock.
inline void acquireSem(CrtSem& lock)
{
    if (!takeFreeSem(lock))
        requestSem(&lock, WAIT_FOREVER);
}
inline void dropSem(CrtSem& lock)
{
    if (isOnlyThread() && !lock.shared)
        lock.state = SEM_FREE;
    else if (!changeSem(lock, SEM_OWNED, SEM_FREE, __ATOMIC_RELEASE))
        releaseSem(&lock);
}

// Owns a lock for a scope. The platform delivers signals only while the program's own code runs or
// a call blocks: who does either under a lock needs a SignalHold around it.
class CrtSemGuard
{
public:
    explicit CrtSemGuard(CrtSem& lock) : lock(lock) { acquireSem(lock); }
    ~CrtSemGuard() { dropSem(lock); }
    CrtSemGuard(const CrtSemGuard&) = delete;

private:
    CrtSem& lock;
};
