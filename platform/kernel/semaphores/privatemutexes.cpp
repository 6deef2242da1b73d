#include "platform/kernel/base/fork.h"
#include "platform/kernel/base/handletable.h"
#include "platform/kernel/semaphores.h"
#include "platform/kernel/semaphores/mutexsemaphores.h"
#include "platform/kernel/threads/bell.h"
#include "platform/kernel/threads/requests.h"
#include "platform/kernel/windowhooks.h"
#include <algorithm>

// The owner's thread id, or 0, and some notes.
enum : uint32_t {
    WAITED = 1u << 31,    // threads queue for it
    WOKEN = 1u << 30,     // one of them is on its way to take it; no other needs to be woken
    ABANDONED = 1u << 29, // the owner ended without a release, and nobody was told yet
    OWNER = ABANDONED - 1,
};

struct PrivateMutex
{
    FutexWord state{0};
    uint32_t depth = 0;
    uint32_t flags = 0;
    Thread* firstWaiter = nullptr; // under the lock, as the queue behind it
};

Lock mutexesLock;
static constinit HandleTable<PrivateMutex, PRIVATE_MUTEX, 1 << 20> mutexes;

static void startOwning(PrivateMutex& mutex, Thread& self)
{
    mutex.depth = 1;
    ++self.ownedMutexes;
    self.undisturbed += mutex.flags & MUTEX_UNDISTURBED;
}

static void stopOwning(const PrivateMutex& mutex, Thread& self)
{
    --self.ownedMutexes;
    self.undisturbed -= mutex.flags & MUTEX_UNDISTURBED;
}

// ERROR_TIMEOUT when another thread has it.
static ReturnCode take(PrivateMutex& mutex, Thread& self)
{
    uint32_t seen = 0;
    for (;;) {
        bool isFree = !(seen & ABANDONED);
        uint32_t wanted = (seen & (WAITED | WOKEN)) | (isFree ? self.second.id : 0);
        if (mutex.state.compare_exchange_strong(seen, wanted, std::memory_order_acquire)) {
            if (!isFree)
                return ERROR_OWNER_DIED;
            startOwning(mutex, self);
            return NO_ERROR;
        }
        if (seen & OWNER)
            return ERROR_TIMEOUT;
    }
}

// Under the lock.
static void wakeFirstWaiter(PrivateMutex& mutex)
{
    if (!mutex.firstWaiter)
        return;
    mutex.state |= WOKEN;
    ring(*mutex.firstWaiter);
}

static void wakeNext(PrivateMutex& mutex)
{
    Locked lock(mutexesLock);
    wakeFirstWaiter(mutex);
}

[[gnu::noinline]] static void giveToOthers(PrivateMutex& mutex)
{
    if (!(mutex.state.fetch_and(~OWNER) & WOKEN))
        wakeNext(mutex);
}

static void joinQueue(PrivateMutex& mutex, Thread& self)
{
    Locked lock(mutexesLock);
    Thread** last = &mutex.firstWaiter;
    while (*last)
        last = &(*last)->nextWaiter;
    *last = &self;
    self.nextWaiter = nullptr;
    mutex.state |= WAITED;
}

// Whoever leaves without the mutex may have been the one on its way to it, and passes that on.
static void leaveQueue(PrivateMutex& mutex, Thread& self)
{
    Locked lock(mutexesLock);
    Thread** link = &mutex.firstWaiter;
    while (*link && *link != &self)
        link = &(*link)->nextWaiter;
    if (*link)
        *link = self.nextWaiter;
    uint32_t state = mutex.state &= mutex.firstWaiter ? ~WOKEN : ~(WOKEN | WAITED);
    if (!(state & OWNER))
        wakeFirstWaiter(mutex);
}

// The thread is in the queue only while it sleeps: outside, programs' code may run and the thread
// may end.
static ReturnCode sleepInQueue(PrivateMutex& mutex, Thread& self, uint32_t seenRings,
                               const Deadline& deadline)
{
    joinQueue(mutex, self);
    ReturnCode result = take(mutex, self);
    if (result == ERROR_TIMEOUT) {
        sleepUntilBell(self, seenRings, deadline);
        mutex.state &= ~WOKEN;
        result = take(mutex, self);
    }
    leaveQueue(mutex, self);
    return result;
}

// Most owners give a mutex back at once. Messages are served only while one keeps it longer: they
// may ask for the same mutex, and so pile up on the stack.
static ReturnCode takeInTurn(uint32_t handle, PrivateMutex& mutex, Thread& self, uint32_t timeout)
{
    static constexpr uint32_t PATIENCE = 10; // milliseconds
    const Deadline deadline(timeout), patience(std::min(timeout, PATIENCE));
    do {
        const uint32_t seenRings = bellCount();
        if (doWhatIsAsked())
            return ERROR_INTERRUPT;
        const bool isPatient = patience.left();
        if (const WindowHooks* hooks = windowHooks(); hooks && !isPatient)
            hooks->serveSentMessages();
        if (mutexes.find(handle) != &mutex)
            return ERROR_INVALID_HANDLE;
        const ReturnCode result =
            sleepInQueue(mutex, self, seenRings, isPatient ? patience : deadline);
        if (result != ERROR_TIMEOUT)
            return result;
    } while (deadline.left());
    return ERROR_TIMEOUT;
}

// Out of the way of the uncontended request, which is a few instructions.
[[gnu::noinline]] static ReturnCode takeFromOthers(uint32_t handle, PrivateMutex& mutex,
                                                   Thread& self, uint32_t timeout)
{
    ReturnCode result = take(mutex, self);
    if (result == ERROR_TIMEOUT && timeout)
        result = takeInTurn(handle, mutex, self, timeout);
    if (result == ERROR_OWNER_DIED)
        wakeNext(mutex);
    return result;
}

ReturnCode requestPrivateMutex(uint32_t handle, uint32_t timeout)
{
    Thread& self = currentThread();
    PrivateMutex* mutex = mutexes.find(handle);
    if (!mutex)
        return ERROR_INVALID_HANDLE;
    uint32_t seen = 0;
    if (mutex->state.compare_exchange_strong(seen, self.second.id, std::memory_order_acquire)) {
        startOwning(*mutex, self);
        return NO_ERROR;
    }
    if ((seen & OWNER) == self.second.id) {
        ++mutex->depth;
        return NO_ERROR;
    }
    return takeFromOthers(handle, *mutex, self, timeout);
}

ReturnCode releasePrivateMutex(uint32_t handle)
{
    Thread& self = currentThread();
    PrivateMutex* mutex = mutexes.find(handle);
    if (!mutex)
        return ERROR_INVALID_HANDLE;
    uint32_t seen = mutex->state.load(std::memory_order_relaxed);
    if ((seen & OWNER) != self.second.id)
        return ERROR_NOT_OWNER;
    if (--mutex->depth)
        return NO_ERROR;
    stopOwning(*mutex, self);
    if (seen != self.second.id ||
        !mutex->state.compare_exchange_strong(seen, 0, std::memory_order_release))
        giveToOthers(*mutex);
    return NO_ERROR;
}

ReturnCode createPrivateMutex(uint32_t* handle, uint32_t flags, bool owned)
{
    Thread& self = currentThread();
    Locked lock(mutexesLock);
    PrivateMutex* mutex = mutexes.add(handle);
    if (!mutex)
        return ERROR_TOO_MANY_SEMAPHORES;
    mutex->firstWaiter = nullptr;
    mutex->flags = flags;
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
        stopOwning(*mutex, self);
    mutexes.remove(handle);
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
        mutex.state = (mutex.state & WAITED) | ABANDONED;
        wakeFirstWaiter(mutex);
    });
}

void loseOtherMutexOwners()
{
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
