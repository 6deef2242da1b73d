#include "runtime/core/crtlocaldata.hpp"
#include "platform/kernel/threads.h"
#include <malloc.h>

constinit thread_local CrtLocalData crtLocal = {.randomState = 1};

int* _errno() { return &crtLocal.error; }
int* __doserrno() { return &crtLocal.platformError; }

void* allocateForThread(size_t size)
{
    // Only threads that have called the platform are announced when they end.
    currentThreadId();
    return _umalloc(_reg_heap, size);
}

void releaseLocalData()
{
    void* owned[] = {crtLocal.timeText,      crtLocal.timeRecord,   crtLocal.temporaryName,
                     crtLocal.numberMessage, crtLocal.errorMessage, crtLocal.floatText,
                     crtLocal.textLines};
    for (void* buffer : owned)
        free(buffer);
    crtLocal = {.randomState = 1};
}
