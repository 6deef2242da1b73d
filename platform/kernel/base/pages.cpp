#include "platform/kernel/base/pages.h"
#include <cerrno>
#include <cstring>
#include <sys/mman.h>

bool commitMemory(void* start, size_t size)
{
    auto first = reinterpret_cast<uintptr_t>(start) & ~(PAGE - 1);
    auto end = wholePages(reinterpret_cast<uintptr_t>(start) + size);
    // Hosts that do not know how to reserve do it on the first access.
    return !madvise(reinterpret_cast<void*>(first), end - first, MADV_POPULATE_WRITE) ||
           errno == EINVAL;
}

void decommitMemory(void* start, size_t size)
{
    if (madvise(start, size, MADV_REMOVE))
        memset(start, 0, size);
}
