/*
 * Sleeps and wakes through the futex system call, and turns its errors into the layer's codes.
 */
#include "platform/kernel/wordwait.h"
#include <cerrno>
#include <ctime>
#include <linux/futex.h>
#include <sys/syscall.h>
#include <unistd.h>

static int operation(int name, WordScope scope)
{
    // Sleeper and waker must name the same scope, or the wake finds nobody.
    return scope == WORD_IN_PROCESS ? name | FUTEX_PRIVATE_FLAG : name;
}

ReturnCode sleepOnWord(const uint32_t* word, uint32_t value, uint32_t timeout, WordScope scope)
{
    // A relative time: 2500 ms become 2 s and 500,000,000 ns.
    timespec span = {timeout / 1000, timeout % 1000 * 1'000'000L};
    timespec* limit = timeout == WAIT_FOREVER ? nullptr : &span;
    // EAGAIN means that the word already held another value.
    if (syscall(SYS_futex, word, operation(FUTEX_WAIT, scope), value, limit, nullptr, 0) == 0 ||
        errno == EAGAIN)
        return NO_ERROR;
    if (errno == ETIMEDOUT)
        return ERROR_TIMEOUT;
    return errno == EINTR ? ERROR_INTERRUPT : ERROR_INVALID_ADDRESS;
}

void wakeSleepers(const uint32_t* word, uint32_t most, WordScope scope)
{
    syscall(SYS_futex, word, operation(FUTEX_WAKE, scope), most, nullptr, nullptr, 0);
}
