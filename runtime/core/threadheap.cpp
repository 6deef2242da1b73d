#include "runtime/core/threadheap.hpp"
#include "platform/kernel/memory.h"
#include "platform/kernel/threads.h"
#include <new>

enum : size_t { FETCHED_BYTES = 4096, MERGED_BYTES = 1 << 20 };

static constinit ThreadHeap notStarted(0);
static constinit ThreadHeap ended(0);
constinit thread_local ThreadHeap* threadHeap = &notStarted;

// The first thread gets the one that programs know. No heap ever goes.
static constinit ThreadHeap firstHeap;
static constinit CrtSem joining;
CrtHeap* const _reg_heap = &firstHeap;

ThreadHeap* ThreadHeap::first() { return &firstHeap; }

static ThreadHeap* makeHeap()
{
    constexpr uint32_t flags = MEMORY_READ | MEMORY_WRITE | MEMORY_COMMIT;
    void* memory;
    if (DosAllocMem(&memory, sizeof(ThreadHeap), flags) != NO_ERROR)
        return nullptr;
    return new (memory) ThreadHeap;
}

ThreadHeap* ThreadHeap::findIdle()
{
    for (ThreadHeap* heap = &firstHeap; heap; heap = heap->next)
        if (__atomic_load_n(&heap->idle, __ATOMIC_RELAXED))
            return heap;
    ThreadHeap* heap = makeHeap();
    if (heap) {
        heap->next = firstHeap.next;
        __atomic_store_n(&firstHeap.next, heap, __ATOMIC_RELEASE);
    }
    return heap;
}

// Null for a thread that is ending, and without memory.
ThreadHeap* ThreadHeap::ofThisThread()
{
    if (threadHeap == &ended)
        return nullptr;
    if (threadHeap != &notStarted)
        return threadHeap;

    requestSem(&joining, WAIT_FOREVER);
    if (firstHeap.idle && !firstHeap.next)
        addThreadExitHook(leave);
    ThreadHeap* heap = findIdle();
    if (heap) {
        HeapLock lock(*heap); // someone may be settling it
        heap->idle = false;
        threadHeap = heap;
    }
    releaseSem(&joining);
    return heap;
}

ThreadHeap& ThreadHeap::ofCaller()
{
    ThreadHeap* own = ofThisThread();
    return own ? *own : firstHeap;
}

void ThreadHeap::leave(uint32_t)
{
    ThreadHeap* left = threadHeap;
    threadHeap = &ended;
    if (left != &notStarted) {
        HeapLock lock(*left);
        left->idle = true;
    }
}

void* ThreadHeap::allocateHere(size_t request, bool zeroed)
{
    ThreadHeap* own = ofThisThread();
    size_t size = blockSizeFor(request);
    if (own && request && size < SIZES * GRANULE && !zeroed) {
        own->fetch(size);
        return own->takeAtHand(request);
    }
    ThreadHeap& heap = ofCaller();
    HeapLock lock(heap);
    heap.prepare(size);
    return heap.allocate(request, zeroed);
}

void ThreadHeap::takeBack(Block* block)
{
    if (this == threadHeap) {
        HeapLock lock(*this);
        free(block);
        return;
    }
    Block* top = __atomic_load_n(&returned, __ATOMIC_RELAXED);
    do
        block->keepAtHand(sizeOf(block), top);
    while (!__atomic_compare_exchange_n(&returned, &top, block, true, __ATOMIC_RELEASE,
                                        __ATOMIC_RELAXED));
}

// Before the heap grows, what is at hand is merged, if that promises enough.
void ThreadHeap::prepare(size_t size)
{
    collectReturned();
    if (freeBlocks.largest() < size && bytesAtHand() > MERGED_BYTES + totalSize / 4)
        putAllBack();
}

void ThreadHeap::fetch(size_t size)
{
    HeapLock lock(*this);
    prepare(size);
    if (!reserve(size))
        return;
    FreeTree::Piece piece = freeBlocks.take(size, 1 + FETCHED_BYTES / size);
    bytesInUse += piece.size;
    List& list = atHand[size / GRANULE];
    for (size_t left = piece.size; left; left -= size) {
        Block* block = piece.block->after(left - size);
        block->keepAtHand(size, list.first);
        list.first = block;
    }
    change(list.count, piece.size / size);
}

void ThreadHeap::collectReturned()
{
    if (!__atomic_load_n(&returned, __ATOMIC_RELAXED))
        return;
    Block* block = __atomic_exchange_n(&returned, nullptr, __ATOMIC_ACQUIRE);
    while (block) {
        Block* next = block->nextAtHand();
        putBack(block, block->number());
        ++frees;
        block = next;
    }
}

void ThreadHeap::putAllBack()
{
    for (List& list : atHand) {
        while (Block* block = list.first) {
            list.first = block->nextAtHand();
            putBack(block, block->number());
        }
        change(list.count, -list.count);
    }
}

void ThreadHeap::settle()
{
    collectReturned();
    if (this == threadHeap || idle)
        putAllBack();
}

size_t ThreadHeap::bytesAtHand() const
{
    size_t bytes = 0;
    for (size_t granules = 0; granules < SIZES; ++granules)
        bytes += __atomic_load_n(&atHand[granules].count, __ATOMIC_RELAXED) * granules * GRANULE;
    return bytes;
}

void ThreadHeap::addOwnNumbers(_ustats_t& statistics) const
{
    statistics._used -= bytesAtHand();
    statistics._allocations += __atomic_load_n(&quickAllocations, __ATOMIC_RELAXED);
    statistics._frees += __atomic_load_n(&quickFrees, __ATOMIC_RELAXED);
}
