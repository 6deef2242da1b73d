#include "ireslock.hpp"
#include "iexcept.hpp"
#include "platform/kernel/semaphores.h"

static void checkCode(ReturnCode code, const char* callName, const char* function,
                      unsigned long line)
{
    if (code != NO_ERROR)
        IException::throwSystemError(code, callName, IExceptionLocation("ireslock", function, line),
                                     IException::accessError, IException::recoverable);
}

// The error is logged when it is thrown, and that is all that an ending object can do about it.
template <class Action>
static void logFailure(Action action) noexcept
{
    try {
        action();
    } catch (const IException&) {
    }
}

IResource::~IResource()
{
    // A class that forgot to give its lock back has no handle any more.
    if (IResourceLock* lock = ownLock) {
        lock->timesTaken = 0;
        delete lock;
    }
}

void IResource::lock(long timeOut)
{
    if (!ownLock) {
        auto* fresh = new IResourceLock(*this, IResourceLock::unlocked);
        IResourceLock* none = nullptr;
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

void IResource::releaseOwnLock() { delete ownLock.exchange(nullptr); }

IPrivateResource::IPrivateResource()
{
    checkCode(DosCreateMutexSem(nullptr, &mutex, 0, false), "DosCreateMutexSem",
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

ISharedResource::ISharedResource(const char* key) : semaphoreName("\\SEM32\\" + IString(key))
{
    checkCode(createOrOpenMutexSem(semaphoreName, &mutex), "DosCreateMutexSem",
              "ISharedResource::ISharedResource(const char*)", 225);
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

IResourceLock::IResourceLock(IResource& resource, long timeOut) : resource(resource)
{
    IResourceLock::setLock(timeOut);
}

IResourceLock::~IResourceLock()
{
    logFailure([this] {
        while (timesTaken)
            IResourceLock::clearLock();
    });
}

void IResourceLock::setLock(long timeOut)
{
    uint32_t mutex = resource.handle();
    ReturnCode code = mutex ? WinRequestMutexSem(mutex, timeOut) : NO_ERROR;
    const char* function = "IResourceLock::setLock(long)";
    if (code == ERROR_TIMEOUT)
        IException::throwLibraryError(49, IExceptionLocation("ireslock", function, 396),
                                      IException::outOfSystemResource, IException::recoverable);
    checkCode(code, "WinRequestMutexSem", function, 403);
    ++timesTaken;
}

void IResourceLock::clearLock()
{
    // What another lock object took stays taken.
    uint32_t mutex = resource.handle();
    ReturnCode code = !timesTaken ? ERROR_NOT_OWNER : mutex ? DosReleaseMutexSem(mutex) : NO_ERROR;
    checkCode(code, "DosReleaseMutexSem", "IResourceLock::clearLock()", 503);
    --timesTaken;
}
