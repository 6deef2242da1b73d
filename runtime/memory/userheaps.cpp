// Heaps over memory that the program provides, and what can be asked of any heap.
#include "runtime/core/crtlocaldata.hpp"
#include "runtime/heapchecks/heapreader.hpp"
#include "runtime/memory/threadheap.hpp"
#include <new>

static bool isSound(const CrtHeap* heap) { return heap && heap->isSound(); }

CrtHeap* _ucreate(void* memory, size_t size, int clean, unsigned kind, _ugetmore_t getmore,
                  _urelease_t release)
{
    constexpr size_t OWN_SIZE = 256;
    bool shared = kind & _UHEAP_SHARED;
    kind &= ~_UHEAP_SHARED;
    size_t skipped = -reinterpret_cast<uintptr_t>(memory) % GRANULE;
    if (!memory || size < OWN_SIZE + skipped || (kind != _UHEAP_REGULAR && kind != _UHEAP_TILED))
        return nullptr;

    size -= skipped;
    void* start = __builtin_memset(static_cast<char*>(memory) + skipped, 0, size);
    auto* heap = new (start) CrtHeap{.signature = CrtHeap::SOUND,
                                     .tiled = kind == _UHEAP_TILED,
                                     .shared = shared,
                                     .lock = {.state = 0, .shared = shared},
                                     .getmore = getmore,
                                     .release = release,
                                     .endSignature = CrtHeap::SOUND};
    heap->initialSegment =
        heap->addSegment(static_cast<char*>(start) + OWN_SIZE, size - OWN_SIZE, clean);
    return heap;
}

// The run-time heap looks for a free block behind the last one, and has to find none.
static size_t withoutEnd(void* memory, size_t size)
{
    const size_t left = (reinterpret_cast<uintptr_t>(memory) + size) % GRANULE + GRANULE;
    if (size < left)
        return 0;
    __builtin_memset(static_cast<char*>(memory) + size - left, 0, GRANULE);
    return size - left;
}

CrtHeap* _uaddmem(CrtHeap* heap, void* memory, size_t size, int clean)
{
    if (!isSound(heap) || !memory)
        return nullptr;
    if (heap->ofThread)
        size = withoutEnd(memory, size);
    HeapLock lock(*heap);
    return heap->addSegment(memory, size, clean) ? heap : nullptr;
}

int _udestroy(CrtHeap* heap, int force)
{
    if (!isSound(heap) || heap->ofThread)
        return -1;
    if (!force && heap->bytesInUse)
        return 0;
    HeapSegment* older;
    for (HeapSegment* segment = heap->segments; heap->release && segment; segment = older) {
        if (!segment->isSound())
            return -1;
        older = segment->older();
        if (segment != heap->initialSegment)
            heap->release(heap, segment->memory(), segment->memorySize());
    }
    *heap = {.signature = CrtHeap::DESTROYED, .endSignature = CrtHeap::DESTROYED};
    return 0;
}

// A shared heap's lock is a word in it, so there is nothing to open.
int _uopen(CrtHeap* heap) { return isSound(heap) && !heap->ofThread ? 0 : -1; }
int _uclose(CrtHeap* heap) { return _uopen(heap); }

CrtHeap* _udefault(CrtHeap* heap)
{
    CrtHeap* previous = crtLocal.defaultHeap ? crtLocal.defaultHeap : _reg_heap;
    if (!heap)
        return previous;
    if (!heap->isSound())
        return nullptr;
    crtLocal.defaultHeap = heap == _reg_heap ? nullptr : heap;
    return previous;
}

int _uheapmin(CrtHeap* heap)
{
    if (!isSound(heap))
        return -1;
    return eachPart(*heap, [](CrtHeap& part) {
        constexpr uint32_t KEEP_POOLS = 1;
        if (HeapReader(part).fault()) // else all is merged now
            return -1;
        if (!(part.pools.option2 & KEEP_POOLS))
            part.emptyPools();
        if (part.release && !part.releaseFreeSegments())
            return -1;
        if (part.ofThread)
            part.freeBlocks.discardPages();
        return 0;
    });
}

int _heapmin() { return _uheapmin(_udefault(nullptr)); }

int _ustats(CrtHeap* heap, _ustats_t* statistics)
{
    if (!isSound(heap) || !statistics)
        return -1;
    const HeapPools& pools = heap->pools;
    *statistics = {._tiled = heap->tiled,
                   ._shared = heap->shared,
                   ._pool_minimum = pools.minimum,
                   ._pool_maximum = pools.maximum,
                   ._pooled = pools.bytes,
                   ._pool_allocations = pools.allocations,
                   ._pool_frees = pools.frees};
    return eachPart(*heap, [&](CrtHeap& part) {
        settleIfSound(part);
        statistics->_total += part.totalSize;
        statistics->_used += part.bytesInUse;
        statistics->_allocations += part.allocations;
        statistics->_frees += part.frees;
        if (part.freeBlocks.largest() > statistics->_largest_free)
            statistics->_largest_free = part.freeBlocks.largest();
        if (ThreadHeap* own = asThreadHeap(part))
            own->addOwnNumbers(*statistics);
        return 0;
    });
}
