#include "runtime/memory/heappages.hpp"
#include "platform/kernel/memory.h"
#include "runtime/memory/threadheap.hpp"

enum : size_t { GROWTH = 65536, MOST_GROWTH = 32 << 20 };

// The last granule never becomes the heap's. It stays zero, so that whoever looks for a free block
// behind the last one finds none.
static size_t rounded(size_t size)
{
    return ((size + GRANULE + GROWTH - 1) & ~(GROWTH - 1)) - GRANULE;
}

// A heap grows in proportion to its size, so that a large one need not ask often. What is never
// touched costs nothing.
static size_t growth(const CrtHeap& heap)
{
    if (heap.tiled)
        return 0;
    size_t share = heap.totalSize / 8;
    return share < MOST_GROWTH ? share : MOST_GROWTH;
}

static void* takeNext(AddressRange& range, size_t* size)
{
    constexpr uint32_t flags = MEMORY_READ | MEMORY_WRITE | MEMORY_COMMIT;
    char* memory = range.next;
    size_t start = reinterpret_cast<uintptr_t>(memory), more = rounded(start + *size) - start;
    if (more + GRANULE > size_t(range.end - memory) ||
        DosSetMem(memory, more + GRANULE, flags) != NO_ERROR)
        return nullptr;
    range.next += more;
    *size = more;
    return memory;
}

// Only where addresses are plentiful: the first heaps would leave none to those of other threads.
static bool setAside(void** start, size_t length)
{
    constexpr uint32_t flags = MEMORY_READ | MEMORY_WRITE;
    void* plenty;
    if (DosAllocMem(&plenty, 16 * length, flags) != NO_ERROR)
        return false;
    DosFreeMem(plenty);
    return DosAllocMem(start, length, flags) == NO_ERROR;
}

// Memory behind the newest segment, which then grows. Where there is no room, a new segment begins
// in addresses that are set aside for it to grow.
static void* extend(CrtHeap& heap, size_t* size)
{
    constexpr size_t LENGTH = size_t(1) << 30;
    AddressRange& range = heap.range;
    if (heap.segments && heap.segments->end() == static_cast<void*>(range.next))
        if (void* memory = takeNext(range, size))
            return memory;

    void* start;
    if (*size > LENGTH / 2 || !setAside(&start, LENGTH))
        return nullptr;
    range = {static_cast<char*>(start), static_cast<char*>(start) + LENGTH};
    void* memory = takeNext(range, size);
    if (!memory) {
        range = {};
        DosFreeMem(start);
    }
    return memory;
}

static void* getPages(CrtHeap& heap, size_t* size)
{
    constexpr uint32_t flags = MEMORY_READ | MEMORY_WRITE | MEMORY_COMMIT;
    if (heap.ofThread)
        if (void* memory = extend(heap, size))
            return memory;
    // Where addresses are limited, as by ulimit -v, none can be set aside.
    void* memory;
    *size = rounded(*size);
    return DosAllocMem(&memory, *size + GRANULE, flags) == NO_ERROR ? memory : nullptr;
}

void* getHeapPages(CrtHeap* heap, size_t* size, int* clean)
{
    if (heap->ofThread)
        heap->ofThread->discardPages(*heap);
    const size_t needed = *size;
    *clean = 1;
    *size = growth(*heap);
    if (*size > needed)
        if (void* memory = getPages(*heap, size))
            return memory;
    *size = needed;
    return getPages(*heap, size);
}

void freeHeapPages(CrtHeap* heap, void* memory, size_t size)
{
    for (ThreadHeap* part = ThreadHeap::first(); part; part = part->following())
        part->forgetBlocks();
    if (static_cast<char*>(memory) + size == heap->range.next)
        heap->range = {};
    DosFreeMem(memory);
}
