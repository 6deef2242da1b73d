/*
 * Takes and gives back mutex semaphores and turns their return codes into exceptions.
 * IResource::lock() and unlock() go through one lock object that the resource makes when first
 * locked, while an IResourceLock in a scope asks the same handle on its own. A lock object counts
 * in timesTaken what it took and gives that back when it ends. Derived resources call
 * releaseOwnLock() before they close the handle, as their handle() is gone once ~IResource() runs.
 */
#include "ireslock.hpp"
#include "iexcept.hpp"
#include "librarymessages.h"
#include "platform/kernel/semaphores.h"
#include "platform/kernel/timeouts.h"

static_assert(ISharedResource::ownerDied == ERROR_OWNER_DIED);

static void checkCode(ReturnCode code, const char* callName, const char* function,
                      unsigned long line)
{
    if (code != NO_ERROR)
        IException::throwSystemError(code, callName,
                                     IExceptionLocation::in("ireslock", function, line),
                                     IException::accessError, IException::recoverable);
}

static void checkRelease(ReturnCode code)
{
    checkCode(code, "DosReleaseMutexSem", "IResourceLock::clearLock()", 503);
}

// The error is logged when it is thrown, and that is all that an ending object can do about it.
template <class Action>
static void logFailure(Action action) noexcept
{
    // Other exceptions would leave a noexcept function and end the program.
    try {
        action();
    } catch (const IException&) {
    }
}

IResource::~IResource()
{
    // A class that forgot to give its lock back has no handle any more.
    if (IResourceLock* lock = ownLock) {
        // Keeps the destructor of the lock from releasing, for which it would call the pure
        // handle().
        lock->timesTaken = 0;
        delete lock;
    }
}

void IResource::lock(long timeOut)
{
    if (!ownLock) {
        auto* fresh = new IResourceLock(*this, IResourceLock::unlocked);
        IResourceLock* none = nullptr;
        // Threads may get here together: the first one's lock stays, the others delete theirs,
        // which took nothing and so release nothing.
        if (!ownLock.compare_exchange_strong(none, fresh))
            delete fresh;
    }
    ownLock.load()->setLock(timeOut);
}

void IResource::unlock()
{
    if (IResourceLock* lock = ownLock)
        lock->clearLock();
}

// The null left behind keeps ~IResource() from deleting the lock again.
void IResource::releaseOwnLock() { delete ownLock.exchange(nullptr); }

IPrivateResource::IPrivateResource() : IPrivateResource(0) {}

IPrivateResource::IPrivateResource(std::uint32_t mutexFlags)
{
    checkCode(DosCreateMutexSem(nullptr, &mutex, mutexFlags, false), "DosCreateMutexSem",
              "IPrivateResource::IPrivateResource()", 123);
}

IPrivateResource::~IPrivateResource()
{
    releaseOwnLock();
    logFailure([this] {
        checkCode(DosCloseMutexSem(mutex), "DosCloseMutexSem",
                  "IPrivateResource::~IPrivateResource()", 167);
    });
}

unsigned long IPrivateResource::handle() const { return mutex; }

static IString nameFor(const char* key) { return "\\SEM32\\" + IString(key); }

ISharedResource::ISharedResource(const char* key) : semaphoreName(nameFor(key))
{
    checkCode(createOrOpenMutexSem(semaphoreName, &mutex), "DosCreateMutexSem",
              "ISharedResource::ISharedResource(const char*)", 225);
}

std::unique_ptr<ISharedResource> ISharedResource::openIfPossible(const char* key)
{
    const IString name = nameFor(key);
    std::uint32_t mutex;
    if (createOrOpenMutexSem(name, &mutex) != NO_ERROR)
        return nullptr;
    // std::make_unique couldn't call the private constructor.
    return std::unique_ptr<ISharedResource>(new ISharedResource(name, mutex));
}

ISharedResource::~ISharedResource()
{
    releaseOwnLock();
    logFailure([this] {
        checkCode(DosCloseMutexSem(mutex), "DosCloseMutexSem",
                  "ISharedResource::~ISharedResource()", 308);
    });
}

unsigned long ISharedResource::handle() const { return mutex; }

IString ISharedResource::name() const { return semaphoreName; }

// Only the lock object of a resource is used by several threads, and not before or after its life.
IResourceLock::IResourceLock(IResource& resource, long timeOut) : resource(resource)
{
    // Throws when the lock isn't got; no destructor runs then, so nothing is released that wasn't
    // taken.
    request(timeOut);
    timesTaken.store(1, std::memory_order_relaxed);
}

IResourceLock::~IResourceLock()
{
    logFailure([this] {
        for (unsigned left = timesTaken.load(std::memory_order_relaxed); left; --left)
            release();
    });
}

void IResourceLock::setLock(long timeOut)
{
    request(timeOut);
    ++timesTaken;
}

void IResourceLock::clearLock()
{
    // What another lock object took stays taken.
    if (!timesTaken)
        checkRelease(ERROR_NOT_OWNER);
    // A refusal throws before the count changes. Once released, another thread may take the lock
    // through this object and count up at once, which is why timesTaken is atomic.
    release();
    --timesTaken;
}

void IResourceLock::request(long timeOut) const
{
    const std::uint32_t mutex = resource.handle();
    // With a handle of 0 there is nothing to wait for; release() leaves it alone as well.
    ReturnCode code = mutex ? WinRequestMutexSem(mutex, timeOutOf(timeOut)) : NO_ERROR;
    if (code == NO_ERROR)
        return;
    const char* function = "IResourceLock::setLock(long)";
    if (code == ERROR_TIMEOUT)
        IException::throwLibraryError(LibraryMessage::lockNotFree,
                                      IExceptionLocation::in("ireslock", function, 396),
                                      IException::outOfSystemResource, IException::recoverable);
    // ERROR_OWNER_DIED ends here too and throws, so the lock isn't counted as taken.
    checkCode(code, "WinRequestMutexSem", function, 403);
}

void IResourceLock::release() const
{
    const std::uint32_t mutex = resource.handle();
    checkRelease(mutex ? DosReleaseMutexSem(mutex) : NO_ERROR);
}
