/*
 * Implements mutexes that processes share by name. Their records lie in a common area and are
 * reached by handle or through hashed chains of names. Each has a robust pthread mutex for the
 * locking itself, with the owner and the nesting depth beside it. A mutex that ends loses its name
 * at once, but its record stays until the lock is free, so release, a late request or a sweep may
 * be what finally removes it.
 */
#include "platform/kernel/memory/uses.h"
#include "platform/kernel/semaphores/mutexsemaphores.h"
#include "platform/kernel/textbuffer.h"
#include "platform/kernel/threads/requests.h"
#include "platform/kernel/threads/thread.h"
#include "platform/kernel/windowhooks.h"
#include <algorithm>
#include <cerrno>
#include <cstring>

static uint32_t& chainOf(const char* name)
{
    uint32_t hash = 2166136261;
    // Every process must reach the same chain for a name. The cast keeps bytes above 127 from
    // being sign-extended.
    for (; *name; ++name)
        hash = (hash ^ static_cast<unsigned char>(*name)) * 16777619;
    return area().names[hash % NAME_CHAINS];
}

// The link that leads to the mutex of that name, or to 0.
static uint32_t* findName(const char* name)
{
    // Returning the link instead of the mutex lets add append a new handle and endNamedMutex
    // unhook one without a second walk.
    uint32_t* link = &chainOf(name);
    while (*link) {
        NamedMutex* mutex = area().mutexes.find(*link);
        if (!strcmp(mutex->name, name))
            break;
        link = &mutex->nextName;
    }
    return link;
}

static ReturnCode add(const char* name, uint32_t* handle, uint32_t process)
{
    NamedMutex* mutex = area().mutexes.add(handle);
    if (!mutex)
        return ERROR_TOO_MANY_SEMAPHORES;
    mutex->firstUse = 0;
    mutex->nextName = 0;
    mutex->isClosed = false;
    copyText(name, mutex->name, sizeof mutex->name);
    makeRobustLock(mutex->lock);
    mutex->owner = 0;
    mutex->depth = 0;
    // Done before the name is linked, so that after a failure no chain leads to the removed
    // record.
    if (!addUse(*handle, process)) {
        area().mutexes.remove(*handle);
        return ERROR_SYSTEM_LIMIT;
    }
    *findName(name) = *handle;
    return NO_ERROR;
}

enum OpenWish { CREATE, OPEN, CREATE_OR_OPEN };

static ReturnCode makeOrFind(const char* name, uint32_t* handle, OpenWish wish)
{
    const uint32_t process = ownProcessInArea();
    bool exists = isInUse(*findName(name));
    if (!exists)
        return wish == OPEN ? ERROR_SEMAPHORE_NOT_FOUND : add(name, handle, process);
    if (wish == CREATE)
        return ERROR_DUPLICATE_NAME;
    *handle = *findName(name);
    return addUse(*handle, process) ? NO_ERROR : ERROR_SYSTEM_LIMIT;
}

static ReturnCode open(const char* name, uint32_t* handle, OpenWish wish)
{
    // The name must fit with its zero byte; a shortened copy would never match the full name
    // again.
    if (strlen(name) >= sizeof NamedMutex::name)
        return ERROR_FILENAME_EXCED_RANGE;
    return takeFromArea([=] { return makeOrFind(name, handle, wish); });
}

ReturnCode createNamedMutex(const char* name, uint32_t* mutex, bool owned)
{
    ReturnCode result = open(name, mutex, CREATE);
    // Another process may open and take the mutex in between. The timeout of 0 then gives
    // ERROR_TIMEOUT instead of a wait.
    return result || !owned ? result : requestNamedMutex(*mutex, 0);
}

ReturnCode openNamedMutex(const char* name, uint32_t* mutex) { return open(name, mutex, OPEN); }

ReturnCode createOrOpenNamedMutex(const char* name, uint32_t* mutex)
{
    return open(name, mutex, CREATE_OR_OPEN);
}

static ReturnCode startOwning(NamedMutex& mutex, const Thread& self, int lockResult)
{
    // The caller learns of the death but doesn't get the mutex; the next request can take it
    // normally.
    if (lockResult == EOWNERDEAD) {
        mutex.owner = 0;
        // Must come before the unlock, or the host would make the lock unusable for good.
        pthread_mutex_consistent(&mutex.lock);
        pthread_mutex_unlock(&mutex.lock);
        return ERROR_OWNER_DIED;
    }
    mutex.owner.store(self.hostId, std::memory_order_relaxed); // only the owner asks for it
    mutex.depth = 1;
    return NO_ERROR;
}

// The host remembers which locks a thread has, so a lock's memory must not get another meaning
// before it is free.
static bool comesFree(NamedMutex& mutex)
{
    // The owner already has the lock, and trying it again would only report EBUSY.
    if (mutex.owner != currentThread().hostId) {
        int result = pthread_mutex_trylock(&mutex.lock);
        if (result == EBUSY)
            return false;
        if (result == EOWNERDEAD)
            pthread_mutex_consistent(&mutex.lock);
    }
    mutex.owner = 0;
    pthread_mutex_unlock(&mutex.lock);
    return true;
}

// All have closed it while this thread still had it.
static void endClosedMutex(uint32_t handle)
{
    AreaLocked lock;
    NamedMutex* mutex = area().mutexes.find(handle);
    // Looked up afresh under the lock, because another thread may have removed the record by now.
    if (mutex && mutex->isClosed && comesFree(*mutex))
        area().mutexes.remove(handle);
}

static bool isOpen(uint32_t handle, const NamedMutex& mutex)
{
    // The address is compared too, since the handle may no longer lead to the record that the
    // caller holds.
    return area().mutexes.find(handle) == &mutex && !mutex.isClosed;
}

ReturnCode requestNamedMutex(uint32_t handle, uint32_t timeout)
{
    constexpr int SLICE = 5; // how long a sent message waits at most

    Thread& self = currentThread();
    NamedMutex* mutex = area().mutexes.find(handle);
    if (!mutex)
        return ERROR_INVALID_HANDLE;
    // Only this thread ever stores its own id here, so an outdated value can't pass for ownership.
    if (mutex->owner == self.hostId) {
        ++mutex->depth;
        return NO_ERROR;
    }

    // A free mutex is taken here without serving messages or requests.
    int result = pthread_mutex_trylock(&mutex->lock);
    if (result != EBUSY)
        return startOwning(*mutex, self, result);

    const Deadline deadline(timeout);
    while (result == EBUSY || result == ETIMEDOUT) {
        uint32_t left = deadline.left();
        if (!left)
            return ERROR_TIMEOUT;
        if (doWhatIsAsked())
            return ERROR_INTERRUPT;
        if (const WindowHooks* hooks = windowHooks())
            hooks->serveSentMessages();
        // Checked after the messages, whose handlers may have closed the mutex.
        if (!isOpen(handle, *mutex))
            return ERROR_INVALID_HANDLE;
        // Short slices bring the loop back to messages and closing: a timeout of 12 is waited out
        // as about 5, 5 and 2.
        result = lockBefore(mutex->lock, Deadline(std::min<uint32_t>(left, SLICE)));
    }
    const ReturnCode code = startOwning(*mutex, self, result);
    if (isOpen(handle, *mutex))
        return code;
    // The mutex was closed during the last slice. The lock just won goes back, and the record that
    // had to stay because of it can go.
    if (code == NO_ERROR) { // else it isn't this thread's
        mutex->owner = 0;
        pthread_mutex_unlock(&mutex->lock);
        endClosedMutex(handle);
    }
    return ERROR_INVALID_HANDLE;
}

ReturnCode releaseNamedMutex(uint32_t handle)
{
    Thread& self = currentThread();
    NamedMutex* mutex = area().mutexes.find(handle);
    if (!mutex)
        return ERROR_INVALID_HANDLE;
    if (mutex->owner != self.hostId)
        return ERROR_NOT_OWNER;
    if (--mutex->depth)
        return NO_ERROR;
    // Cleared before the unlock, since afterwards the next owner may already have stored its id.
    mutex->owner.store(0, std::memory_order_relaxed);
    pthread_mutex_unlock(&mutex->lock);
    // Whoever closed the mutex couldn't remove it while this thread had the lock, so that falls to
    // the release.
    if (mutex->isClosed)
        endClosedMutex(handle);
    return NO_ERROR;
}

ReturnCode closeNamedMutex(uint32_t handle)
{
    AreaLocked lock;
    return dropUse(handle, ownProcessInArea()) ? NO_ERROR : ERROR_INVALID_HANDLE;
}

void endNamedMutex(uint32_t handle)
{
    NamedMutex* mutex = area().mutexes.find(handle);
    uint32_t* link = findName(mutex->name);
    // The name may lead elsewhere or nowhere, and then the chain must stay as it is.
    if (*link == handle)
        *link = mutex->nextName;
    // Set before the lock is tried, so that an owner who still has it finds the mark on release.
    mutex->isClosed = true;
    if (comesFree(*mutex))
        area().mutexes.remove(handle);
}

// Collects closed mutexes whose owner died and so never released them; comesFree recovers their
// locks first.
void endClosedMutexes()
{
    area().mutexes.forEach([](uint32_t handle, NamedMutex& mutex) {
        if (mutex.isClosed && comesFree(mutex))
            area().mutexes.remove(handle);
    });
}
