/*
 * Passes each mutex call to the named or the private kind. Creation decides by whether there is a
 * name, later calls by the kind that the handle carries.
 */
#include "platform/kernel/semaphores/mutexsemaphores.h"
#include "platform/kernel/base/handletable.h"
#include "platform/kernel/semaphores.h"

static bool isNamed(uint32_t mutex) { return kindOf(mutex) == NAMED_MUTEX; }

ReturnCode DosCreateMutexSem(const char* name, uint32_t* mutex, uint32_t flags, uint32_t owned)
{
    // The flags reach private mutexes only.
    return name ? createNamedMutex(name, mutex, owned) : createPrivateMutex(mutex, flags, owned);
}

ReturnCode DosOpenMutexSem(const char* name, uint32_t* mutex)
{
    // Only named mutexes can be opened, since a private one has no name to find it by.
    return openNamedMutex(name, mutex);
}

ReturnCode createOrOpenMutexSem(const char* name, uint32_t* mutex)
{
    return createOrOpenNamedMutex(name, mutex);
}

ReturnCode WinRequestMutexSem(uint32_t mutex, uint32_t timeout)
{
    return isNamed(mutex) ? requestNamedMutex(mutex, timeout) : requestPrivateMutex(mutex, timeout);
}

ReturnCode DosReleaseMutexSem(uint32_t mutex)
{
    return isNamed(mutex) ? releaseNamedMutex(mutex) : releasePrivateMutex(mutex);
}

ReturnCode DosCloseMutexSem(uint32_t mutex)
{
    return isNamed(mutex) ? closeNamedMutex(mutex) : closePrivateMutex(mutex);
}
