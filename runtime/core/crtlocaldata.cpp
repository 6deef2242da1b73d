/*
 * Holds each thread's record and takes the buffers for it straight from the platform, so that
 * releaseLocalData has to give them back with DosFreeMem and not with free.
 */
#include "runtime/core/crtlocaldata.hpp"
#include "platform/kernel/memory.h"
#include "platform/kernel/threads.h"

constinit thread_local CrtLocalData crtLocal = {.randomState = 1};

int* _errno() { return &crtLocal.error; }
int* __doserrno() { return &crtLocal.platformError; }

void* allocateForThread(size_t size)
{
    // Only threads that have called the platform are announced when they end.
    currentThreadId();
    void* memory;
    const uint32_t flags = MEMORY_READ | MEMORY_WRITE | MEMORY_COMMIT;
    return DosAllocMem(&memory, size, flags) == NO_ERROR ? memory : nullptr;
}

void releaseLocalData()
{
    void* owned[] = {crtLocal.timeText,      crtLocal.timeRecord,   crtLocal.temporaryName,
                     crtLocal.numberMessage, crtLocal.errorMessage, crtLocal.floatText,
                     crtLocal.textLines};
    for (void* buffer : owned)
        if (buffer)
            DosFreeMem(buffer);
    // Clears the freed pointers too, so that ownedBuffer allocates anew and a second release frees
    // nothing.
    crtLocal = {.randomState = 1};
}
