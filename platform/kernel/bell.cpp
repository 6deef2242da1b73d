#include "platform/kernel/blocking.h"
#include "platform/kernel/thread.h"

// The lowest bit of a bell says that its thread sleeps; the others count the rings.
enum : uint32_t { ASLEEP = 1, RING = 2 };

uint32_t bellCount() { return currentThread().bell / RING; }

void ringBell(uint32_t threadId)
{
    Thread* thread = findThread(threadId);
    if (thread && thread->bell.fetch_add(RING) & ASLEEP)
        futexWake(thread->bell, 1);
}

ReturnCode awaitBell(uint32_t seenCount, uint32_t timeout)
{
    FutexWord& bell = currentThread().bell;
    const Deadline deadline(timeout);
    ReturnCode result = NO_ERROR;
    while (!result && bell / RING == seenCount) {
        bell |= ASLEEP;
        result = sleepOn(bell, seenCount * RING | ASLEEP, deadline);
        bell &= ~ASLEEP;
    }
    return bell / RING == seenCount ? result : ReturnCode{NO_ERROR};
}
