// Waiting for the end of threads. Who waits for any of them means those that the layer started: the
// host's own may never end, and are joined by whoever started them.
#include "platform/kernel/threads/blocking.h"
#include "platform/kernel/threads/thread.h"

static ReturnCode awaitEnd(Thread& thread)
{
    const uint32_t life = thread.lives;
    const Deadline never(WAIT_FOREVER);
    ReturnCode result = NO_ERROR;
    while (!result && thread.isRunning() && thread.lives == life)
        result = sleepOn(thread.lives, life, never);
    return result;
}

static ReturnCode waitForOne(uint32_t id, WaitOption option)
{
    Thread* thread = findThread(id);
    if (!thread || thread == &currentThread())
        return ERROR_INVALID_THREADID;
    if (option == WAIT_NOT)
        return thread->isRunning() ? ERROR_THREAD_NOT_TERMINATED : NO_ERROR;
    if (ReturnCode result = awaitEnd(*thread))
        return result;
    thread->collector = currentThreadId();
    return NO_ERROR;
}

// The earliest end that the thread was not told yet and has not waited for by id.
static Thread* nextEnded(const Thread& self)
{
    Thread* next = nullptr;
    for (uint32_t id = MAIN_THREAD; id <= highestThreadId(); ++id) {
        Thread* thread = findThread(id);
        if (thread && thread->lastEnd > self.toldEnds && thread->collector != self.second.id &&
            (!next || thread->lastEnd < next->lastEnd))
            next = thread;
    }
    return next;
}

// The main thread ends with the process, and who waits in here itself does not end either.
static bool canAnyEnd(const Thread& self)
{
    for (uint32_t id = MAIN_THREAD + 1; id <= highestThreadId(); ++id) {
        const Thread* thread = findThread(id);
        if (!thread || thread == &self || !thread->isRunning() || !thread->function)
            continue;
        bool isStuck = thread->waitsForAny && !nextEnded(*thread);
        if (!isStuck)
            return true;
    }
    return false;
}

static ReturnCode waitForAny(uint32_t* id, WaitOption option)
{
    Thread& self = currentThread();
    const Deadline never(WAIT_FOREVER);
    for (;;) {
        uint32_t seenEnds;
        {
            Locked lock(threadTableLock);
            self.waitsForAny = false;
            if (Thread* ended = nextEnded(self)) {
                self.toldEnds = ended->lastEnd;
                *id = ended->second.id;
                return NO_ERROR;
            }
            if (!canAnyEnd(self))
                return ERROR_INVALID_THREADID;
            if (option == WAIT_NOT)
                return ERROR_THREAD_NOT_TERMINATED;
            self.waitsForAny = true;
            seenEnds = threadEnds;
        }
        if (ReturnCode result = sleepOn(threadEnds, seenEnds, never)) {
            self.waitsForAny = false;
            return result;
        }
    }
}

ReturnCode DosWaitThread(uint32_t* id, WaitOption option)
{
    return *id ? waitForOne(*id, option) : waitForAny(id, option);
}
