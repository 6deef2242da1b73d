/*
 * Lets a thread sleep until another one rings its bell. The count of rings and the sleeper's mark
 * share one word, so a ring skips the wake call when nobody sleeps.
 */
#include "platform/kernel/threads/bell.h"
#include "platform/kernel/threads/blockingcall.h"

// The lowest bit of a bell says that its thread sleeps; the others count the rings.
enum : uint32_t { ASLEEP = 1, RING = 2 };

void ring(Thread& thread)
{
    if (thread.bell.fetch_add(RING) & ASLEEP)
        futexWake(thread.bell, 1);
}

ReturnCode sleepUntilBell(Thread& self, uint32_t seenCount, const Deadline& deadline)
{
    self.bell |= ASLEEP;
    // For count 3 the expected word is 7. A ring just before the wait makes it 9, and the futex
    // doesn't sleep.
    ReturnCode result = interruptibleCall(
        [&] { return futexWait(self.bell, seenCount * RING | ASLEEP, deadline); });
    self.bell &= ~ASLEEP;
    return self.bell / RING == seenCount ? result : ReturnCode{NO_ERROR};
}

uint32_t bellCount() { return currentThread().bell / RING; }

void ringBell(uint32_t threadId)
{
    if (Thread* thread = findThread(threadId))
        ring(*thread);
}

ReturnCode awaitBell(uint32_t seenCount, uint32_t timeout)
{
    Thread& self = currentThread();
    const Deadline deadline(timeout);
    while (self.bell / RING == seenCount) {
        if (ReturnCode result = doWhatIsAsked())
            return result;
        // After an interrupt the loop serves what is asked and sleeps on with the same deadline.
        if (sleepUntilBell(self, seenCount, deadline) == ERROR_TIMEOUT)
            return ERROR_TIMEOUT;
    }
    return NO_ERROR;
}
