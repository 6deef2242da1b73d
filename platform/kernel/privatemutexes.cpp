/*
 * Mutexes between the threads of one process. The owner and both notes share one atomic word, so a
 * free mutex is taken without the lock; a thread that finds it taken joins a queue and sleeps
 * until its bell rings. A release wakes the first waiter but hands it nothing: it must win the
 * mutex in take() like any other thread. The lock guards the queues, and handles are added and
 * removed under it.
 */
#include "platform/kernel/bell.h"
#include "platform/kernel/fork.h"
#include "platform/kernel/handletable.h"
#include "platform/kernel/mutexsemaphores.h"
#include "platform/kernel/requests.h"
#include "platform/kernel/windowhooks.h"

// The owner's thread id, or 0, and two notes.
enum : uint32_t {
    WAITED = 1u << 31,    // threads queue for it
    ABANDONED = 1u << 30, // the owner ended without a release, and nobody was told yet
    // All bits below the notes, so thread ids must stay under 1 << 30.
    OWNER = ABANDONED - 1,
};

struct PrivateMutex
{
    FutexWord state{0};
    // Only the owner changes it, so it needs no atomic.
    uint32_t depth = 0;
    Thread* firstWaiter = nullptr; // under the lock, as the queue behind it
};

Lock mutexesLock;
static constinit HandleTable<PrivateMutex, PRIVATE_MUTEX, 1 << 20> mutexes;

// ERROR_TIMEOUT when another thread has it.
static ReturnCode take(PrivateMutex& mutex, Thread& self)
{
    // Guesses that the mutex is free and has no waiters. A failed exchange puts the real state in
    // here, and the next round works with that.
    uint32_t seen = 0;
    for (;;) {
        bool isFree = !(seen & ABANDONED);
        // An abandoned mutex isn't taken: the exchange only clears the note, so WAITED | ABANDONED
        // becomes WAITED. One caller thus learns of the owner's end, and the mutex is free for the
        // next request.
        uint32_t wanted = (seen & WAITED) | (isFree ? self.second.id : 0);
        if (mutex.state.compare_exchange_strong(seen, wanted)) {
            if (!isFree)
                return ERROR_OWNER_DIED;
            mutex.depth = 1;
            ++self.ownedMutexes;
            return NO_ERROR;
        }
        if (seen & OWNER)
            return ERROR_TIMEOUT;
    }
}

static void joinQueue(PrivateMutex& mutex, Thread& self)
{
    Locked lock(mutexesLock);
    Thread** last = &mutex.firstWaiter;
    while (*last)
        last = &(*last)->nextWaiter;
    *last = &self;
    self.nextWaiter = nullptr;
    // Set under the same lock as the queue, so that an owner who sees the note on release finds
    // the waiter there.
    mutex.state |= WAITED;
}

static void leaveQueue(PrivateMutex& mutex, Thread& self)
{
    Locked lock(mutexesLock);
    Thread** link = &mutex.firstWaiter;
    while (*link && *link != &self)
        link = &(*link)->nextWaiter;
    if (*link)
        *link = self.nextWaiter;
    if (!mutex.firstWaiter)
        mutex.state &= ~WAITED;
}

static void ringFirstWaiter(PrivateMutex& mutex)
{
    Locked lock(mutexesLock);
    if (mutex.firstWaiter)
        ring(*mutex.firstWaiter);
}

// The thread is in the queue only while it sleeps: outside, programs' code may run and the thread
// may end.
static ReturnCode sleepInQueue(PrivateMutex& mutex, Thread& self, const Deadline& deadline)
{
    // The order matters. A release before the second take() leaves the mutex free for it; a later
    // one sees WAITED and rings, and the count read beforehand shows that ring. Trying before
    // joining could miss a release and sleep on.
    joinQueue(mutex, self);
    uint32_t seenRings = bellCount();
    ReturnCode result = take(mutex, self);
    if (result == ERROR_TIMEOUT) {
        sleepUntilBell(self, seenRings, deadline);
        result = take(mutex, self);
    }
    leaveQueue(mutex, self);
    return result;
}

ReturnCode requestPrivateMutex(uint32_t handle, uint32_t timeout)
{
    Thread& self = currentThread();
    PrivateMutex* mutex = mutexes.find(handle);
    if (!mutex)
        return ERROR_INVALID_HANDLE;
    // No other thread puts this id there, so the answer holds without the lock. Each nested
    // request needs a release of its own.
    if ((mutex->state & OWNER) == self.second.id) {
        ++mutex->depth;
        return NO_ERROR;
    }

    ReturnCode result = take(*mutex, self);
    if (result == ERROR_TIMEOUT && timeout) {
        const Deadline deadline(timeout);
        while ((result = sleepInQueue(*mutex, self, deadline)) == ERROR_TIMEOUT) {
            if (doWhatIsAsked())
                return ERROR_INTERRUPT;
            // An owner may be waiting for this thread to answer a message; without this, both
            // could wait for each other.
            if (const WindowHooks* hooks = windowHooks())
                hooks->serveSentMessages();
            if (!deadline.left())
                return ERROR_TIMEOUT;
            // The mutex may have been closed during the sleep or the calls above.
            if (mutexes.find(handle) != mutex)
                return ERROR_INVALID_HANDLE;
        }
    }
    // The ring for the abandoned mutex was used up by this thread, which didn't take it. Passing
    // it on keeps the others from sleeping beside a free mutex.
    if (result == ERROR_OWNER_DIED)
        ringFirstWaiter(*mutex);
    return result;
}

ReturnCode releasePrivateMutex(uint32_t handle)
{
    Thread& self = currentThread();
    PrivateMutex* mutex = mutexes.find(handle);
    if (!mutex)
        return ERROR_INVALID_HANDLE;
    if ((mutex->state & OWNER) != self.second.id)
        return ERROR_NOT_OWNER;
    if (--mutex->depth)
        return NO_ERROR;
    // Counted before the mutex is let go, as another thread may have it right after the exchange.
    --self.ownedMutexes;
    // Clears the owner and reads the note in one step, so a waiter who joins just before isn't
    // overlooked.
    if (mutex->state.fetch_and(WAITED) & WAITED)
        ringFirstWaiter(*mutex);
    return NO_ERROR;
}

ReturnCode createPrivateMutex(uint32_t* handle, bool owned)
{
    Thread& self = currentThread();
    Locked lock(mutexesLock);
    PrivateMutex* mutex = mutexes.add(handle);
    if (!mutex)
        return ERROR_TOO_MANY_SEMAPHORES;
    mutex->firstWaiter = nullptr;
    mutex->state = 0;
    return owned ? take(*mutex, self) : ReturnCode{NO_ERROR};
}

ReturnCode closePrivateMutex(uint32_t handle)
{
    Thread& self = currentThread();
    Locked lock(mutexesLock);
    PrivateMutex* mutex = mutexes.find(handle);
    if (!mutex)
        return ERROR_INVALID_HANDLE;
    if ((mutex->state & OWNER) == self.second.id)
        --self.ownedMutexes;
    mutexes.remove(handle);
    // Rings them all, not just the first: whoever still can't take the mutex finds the handle gone
    // and returns ERROR_INVALID_HANDLE.
    for (Thread* waiter = mutex->firstWaiter; waiter; waiter = waiter->nextWaiter)
        ring(*waiter);
    return NO_ERROR;
}

void abandonPrivateMutexes(uint32_t threadId)
{
    Locked lock(mutexesLock);
    mutexes.forEach([threadId](uint32_t, PrivateMutex& mutex) {
        if ((mutex.state & OWNER) != threadId)
            return;
        // The queue's note stays, and the next take() reports the owner's end.
        mutex.state = (mutex.state & WAITED) | ABANDONED;
        if (mutex.firstWaiter)
            ring(*mutex.firstWaiter);
    });
}

void loseOtherMutexOwners()
{
    // Takes no lock, so no other thread may run meanwhile. The queues are emptied, as the threads
    // in them are gone. With survivor 5, WAITED | 7 becomes ABANDONED and WAITED | 5 becomes 5.
    const uint32_t survivor = callingThread ? callingThread->second.id : 0;
    mutexes.forEach([survivor](uint32_t, PrivateMutex& mutex) {
        uint32_t owner = mutex.state & OWNER;
        mutex.firstWaiter = nullptr;
        if (owner && owner != survivor)
            mutex.state = ABANDONED;
        else
            mutex.state &= ~WAITED;
    });
}
