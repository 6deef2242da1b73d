#include "runtime/memory/threadheap.hpp"
#include "platform/kernel/memory.h"
#include "platform/kernel/threads.h"
#include <new>

static constinit ThreadHeap notStarted(0);
static constinit ThreadHeap ended(0);
constinit thread_local ThreadHeap* threadHeap = &notStarted;

// The first thread gets the one that programs know. No heap ever goes.
static constinit ThreadHeap firstHeap;
static constinit CrtSem joining{};
static constinit bool isToldOfEnds = false; // under that lock
extern CrtHeap* const _reg_heap = &firstHeap;

ThreadHeap* ThreadHeap::first() { return &firstHeap; }

static ThreadHeap* make()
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
        if (heap->isIdle())
            return heap;
    ThreadHeap* heap = make();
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

    currentThreadId(); // from now on the layer tells when the thread ends
    requestSem(&joining, WAIT_FOREVER);
    if (!isToldOfEnds)
        addThreadExitHook(leave);
    isToldOfEnds = true;
    ThreadHeap* heap = findIdle();
    if (heap) {
        HeapLock lock(*heap); // someone may be settling it
        heap->setIdle(false);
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
        left->setIdle(true);
    }
}

void* ThreadHeap::allocateHere(size_t request, bool zeroed)
{
    if (!request || request > LARGEST_REQUEST)
        return nullptr;
    ThreadHeap* own = ofThisThread();
    if (!own || zeroed || blockSizeFor(request) >= SIZES * GRANULE)
        return ofCaller().allocateLarge(request, zeroed);
    own->fetch(blockSizeFor(request));
    return own->takeAtHand(request);
}

// Of pictures and the like, only the place stays with the program. Smaller blocks are often taken
// again soon, and new pages cost time.
static void discardHuge(Block* block)
{
    constexpr size_t HUGE = 32 << 20;
    if (const size_t size = CrtHeap::sizeOf(block); size >= HUGE)
        discardMemory(block->memory(), size - sizeof *block);
}

void ThreadHeap::takeBack(Block* block)
{
    if (this == threadHeap) {
        if (!keepAtHand(block))
            freeLarge(block);
        return;
    }
    discardHuge(block);
    block->mark(sizeOf(block));
    Block* top = __atomic_load_n(&returned, __ATOMIC_RELAXED);
    do
        block->keepAtHand(sizeOf(block), top);
    while (!__atomic_compare_exchange_n(&returned, &top, block, true, __ATOMIC_RELEASE,
                                        __ATOMIC_RELAXED));
}

// Several blocks at once, from memory that is set aside for small ones. It comes from the lowest
// place that will do, so that small blocks gather instead of spreading.
void ThreadHeap::fetch(size_t size)
{
    constexpr size_t SET_ASIDE = 262144, FETCHED = 4096;
    HeapLock lock(*this);
    collectReturned();
    List& list = atHand[size / GRANULE];
    if (list.first)
        return;
    if (small.largest() < size) {
        if (!reserveHere(size))
            return;
        FreePiece piece = large.take(size, SET_ASIDE);
        if (!small.add(piece.block, piece.size)) {
            putBack(piece.block, piece.size);
            return;
        }
    }
    FreePiece piece = small.take(size, size + FETCHED / size * size);
    size_t count = piece.size / size;
    if (size_t rest = piece.size % size)
        small.add(piece.block->after(count * size), rest);
    for (size_t i = count; i--;)
        list.add(piece.block->after(i * size), size);
}

void* ThreadHeap::allocateLarge(size_t request, bool zeroed)
{
    HeapLock lock(*this);
    size_t size = blockSizeFor(request);
    collectReturned();
    if (!reserveHere(size))
        return nullptr;
    FreePiece piece = large.take(size, size);
    piece.block->use(this, request);
    ++allocations;
    void* memory = piece.block->memory();
    return zeroed && !piece.clean ? __builtin_memset(memory, 0, request) : memory;
}

void ThreadHeap::freeLarge(Block* block)
{
    discardHuge(block);
    HeapLock lock(*this);
    size_t size = sizeOf(block);
    ++frees;
    block->keepAtHand(size, nullptr);
    if (!large.add(block, size))
        putBack(block, size);
}

// Makes sure that there is a large free block of this size.
bool ThreadHeap::reserveHere(size_t size)
{
    if (large.largest() >= size)
        return true;
    if (this == threadHeap && isWorthMerging())
        settle();
    adopt();
    if (large.largest() < size && reserve(size))
        adopt();
    return large.largest() >= size;
}

// Takes over what the heap has as free: new memory, and what was settled.
void ThreadHeap::adopt()
{
    while (freeBlocks.largest()) {
        FreePiece piece = freeBlocks.take(GRANULE, SIZE_MAX);
        bytesInUse += piece.size;
        if (!large.add(piece.block, piece.size, piece.clean)) {
            putBack(piece.block, piece.size);
            return;
        }
    }
}

// Those of another running thread change at any moment.
bool ThreadHeap::mayEmptyLists() const { return this == threadHeap || isIdle(); }

void ThreadHeap::settle()
{
    collectReturned();
    if (mayEmptyLists())
        emptyLists();
    Tree* trees[] = {&large, &small};
    for (Tree* tree : trees) {
        while (tree->largest()) {
            FreePiece piece = tree->take(GRANULE, SIZE_MAX);
            putBack(piece.block, piece.size);
        }
    }
}

// Merging what is at hand takes a while for each block. So it is only done, before the heap would
// grow, when many more blocks were freed since the last time.
bool ThreadHeap::isWorthMerging()
{
    constexpr size_t FREES_FOR_EACH = 16;
    size_t blocks = 0, freesSoFar = 0;
    for (const List& list : atHand) {
        blocks += list.count;
        freesSoFar += list.frees;
    }
    if (freesSoFar - freesAtLastMerge < FREES_FOR_EACH * blocks)
        return false;
    freesAtLastMerge = freesSoFar;
    return true;
}

void ThreadHeap::collectReturned()
{
    if (!__atomic_load_n(&returned, __ATOMIC_RELAXED))
        return;
    Block* block = __atomic_exchange_n(&returned, nullptr, __ATOMIC_ACQUIRE);
    while (block) {
        Block* next = block->nextAtHand();
        size_t size = block->number();
        if (this == threadHeap && size < SIZES * GRANULE)
            atHand[size / GRANULE].add(block, size);
        else if (!large.add(block, size))
            putBack(block, size);
        ++frees;
        block = next;
    }
}

Block* ThreadHeap::findDamage(Block* list) const
{
    size_t most = totalSize / GRANULE;
    for (Block* block = list; block; block = block->nextAtHand()) {
        const Block* next = block->nextAtHand();
        if (block->state() != BLOCK_AT_HAND || !block->isMarked(block->number()) ||
            (next && !holds(next)) || !most--)
            return block;
    }
    return nullptr;
}

Block* ThreadHeap::findDamageAtHand() const
{
    if (Block* damaged = findDamage(__atomic_load_n(&returned, __ATOMIC_ACQUIRE)))
        return damaged;
    if (mayEmptyLists())
        for (const List& list : atHand)
            if (Block* damaged = findDamage(list.first))
                return damaged;
    return nullptr;
}

void ThreadHeap::emptyLists()
{
    for (size_t granules = 0; granules < SIZES; ++granules) {
        List& list = atHand[granules];
        size_t size = granules * GRANULE;
        while (list.first && list.first->isAtHand(size))
            putBack(list.take(), size);
    }
}

void ThreadHeap::addOwnNumbers(_ustats_t& statistics) const
{
    for (size_t granules = 0; granules < SIZES; ++granules) {
        const List& list = atHand[granules];
        size_t size = granules * GRANULE;
        size_t newAllocations = __atomic_load_n(&list.allocations, __ATOMIC_RELAXED);
        size_t newFrees = __atomic_load_n(&list.frees, __ATOMIC_RELAXED);
        statistics._used -= __atomic_load_n(&list.count, __ATOMIC_RELAXED) * size;
        statistics._allocations += newAllocations;
        statistics._frees += newFrees;
        if (firstHeap.pools.list(size)) {
            statistics._pool_allocations += newAllocations;
            statistics._pool_frees += newFrees;
        }
    }
}
