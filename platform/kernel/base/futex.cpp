/*
 * Puts threads to sleep on a 32-bit word through the host's futex call, and builds the slow path
 * of the lock on that. A time-out becomes one fixed moment on the monotonic clock, so a caller
 * that sleeps again after waking keeps its first end.
 */
#include "platform/kernel/base/futex.h"
#include <cerrno>
#include <linux/futex.h>
#include <sys/syscall.h>
#include <unistd.h>

static timespec now()
{
    timespec time;
    clock_gettime(CLOCK_MONOTONIC, &time);
    return time;
}

Deadline::Deadline(uint32_t timeout) : endless(timeout == WAIT_FOREVER), end{}
{
    if (endless)
        return;
    end = now();
    end.tv_sec += timeout / 1000;
    end.tv_nsec += timeout % 1000 * 1'000'000;
    // The host refuses a tv_nsec of a whole second or more: 1500 ms from 10.7 s gives 11 s and
    // 1,200,000,000 ns, carried to 12.2 s.
    if (end.tv_nsec >= 1'000'000'000) {
        end.tv_nsec -= 1'000'000'000;
        ++end.tv_sec;
    }
}

uint32_t Deadline::left() const
{
    if (endless)
        return WAIT_FOREVER;
    timespec time = now();
    int64_t left = (end.tv_sec - time.tv_sec) * 1'000'000'000 + end.tv_nsec - time.tv_nsec;
    // Rounds up, so that 1 ns left counts as 1 ms and not as passed.
    return left > 0 ? (left + 999'999) / 1'000'000 : 0;
}

static int operation(int name, Reach reach)
{
    return reach == Reach::process ? name | FUTEX_PRIVATE_FLAG : name;
}

ReturnCode futexWait(FutexWord& word, uint32_t expected, const Deadline& deadline, Reach reach)
{
    // This form of the wait takes an absolute time, as Deadline holds; plain FUTEX_WAIT would read
    // it as a duration.
    if (!syscall(SYS_futex, &word, operation(FUTEX_WAIT_BITSET, reach), expected, deadline.moment(),
                 nullptr, FUTEX_BITSET_MATCH_ANY))
        return NO_ERROR;
    if (errno == ETIMEDOUT)
        return ERROR_TIMEOUT;
    return errno == EINTR ? ERROR_INTERRUPT : NO_ERROR;
}

void futexWake(FutexWord& word, uint32_t count, Reach reach)
{
    syscall(SYS_futex, &word, operation(FUTEX_WAKE, reach), count);
}

void Lock::takeSlowly()
{
    const Deadline never(WAIT_FOREVER);
    // Takes the lock as contended even when it was open, since others may still sleep; giveBack()
    // then wakes one of them, at worst for nothing.
    while (state.exchange(contended, std::memory_order_acquire) != open)
        futexWait(state, contended, never);
}
