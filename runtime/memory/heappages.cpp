#include "runtime/memory/heappages.hpp"
#include "platform/kernel/memory.h"
#include "runtime/memory/threadheap.hpp"

enum : size_t { GROWTH = 65536, MOST_GROWTH = 32 << 20 };

static size_t rounded(size_t size) { return (size + GROWTH - 1) & ~(GROWTH - 1); }

// A heap grows in proportion to its size, so that a large one need not ask often. What is never
// touched costs nothing.
static size_t growth(const CrtHeap& heap)
{
    if (heap.tiled)
        return 0;
    size_t share = rounded(heap.totalSize / 8);
    return share < MOST_GROWTH ? share : MOST_GROWTH;
}

void* getHeapPages(CrtHeap* heap, size_t* size, int* clean)
{
    constexpr uint32_t flags = MEMORY_READ | MEMORY_WRITE | MEMORY_COMMIT;
    size_t needed = rounded(*size), wanted = growth(*heap);
    void* memory = nullptr;
    *clean = 1;
    *size = wanted;
    if (wanted > needed && DosAllocMem(&memory, wanted, flags) == NO_ERROR)
        return memory;
    *size = needed;
    return DosAllocMem(&memory, needed, flags) == NO_ERROR ? memory : nullptr;
}

void freeHeapPages(CrtHeap*, void* memory, size_t)
{
    for (ThreadHeap* part = ThreadHeap::first(); part; part = part->following())
        part->forgetBlocks();
    DosFreeMem(memory);
}
