/*
 * Takes and releases the lock where the inline functions of the header cannot settle it at once: a
 * thread that finds it owned marks it contended and sleeps on its state until a release wakes it.
 */
#include "runtime/core/crtsem.hpp"
#include "platform/kernel/system.h"
#include "platform/kernel/wordwait.h"

static WordScope scopeOf(const CrtSem& lock)
{
    return lock.shared ? WORD_BETWEEN_PROCESSES : WORD_IN_PROCESS;
}

static uint32_t milliseconds()
{
    uint32_t count = 0;
    DosQuerySysInfo(QSV_MS_COUNT, QSV_MS_COUNT, &count, sizeof count);
    return count;
}

// Who has slept cannot know whether others still do, and so takes the lock as contended.
static int sleepUntilTaken(CrtSem& lock, uint32_t timeout)
{
    uint32_t start = timeout == WAIT_FOREVER ? 0 : milliseconds();
    while (__atomic_exchange_n(&lock.state, SEM_CONTENDED, __ATOMIC_ACQUIRE) != SEM_FREE) {
        uint32_t left = timeout;
        if (timeout != WAIT_FOREVER) {
            // Unsigned subtraction stays right when the counter wraps: from 0xFFFFFFF0 to 0x10 it
            // gives 32.
            uint32_t passed = milliseconds() - start;
            if (passed >= timeout)
                return ERROR_TIMEOUT;
            left = timeout - passed;
        }
        sleepOnWord(&lock.state, SEM_CONTENDED, left, scopeOf(lock));
    }
    return NO_ERROR;
}

int requestSem(CrtSem* lock, uint32_t timeout)
{
    return takeFreeSem(*lock) ? int{NO_ERROR} : sleepUntilTaken(*lock, timeout);
}

int releaseSem(CrtSem* lock)
{
    // Wakes one sleeper at most: that one takes the lock as contended, so its own release wakes
    // the next.
    if (isOnlyThread() && !lock->shared)
        lock->state = SEM_FREE;
    else if (__atomic_exchange_n(&lock->state, SEM_FREE, __ATOMIC_RELEASE) == SEM_CONTENDED)
        wakeSleepers(&lock->state, 1, scopeOf(*lock));
    return NO_ERROR;
}
