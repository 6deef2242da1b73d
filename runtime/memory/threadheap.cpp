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

void ThreadHeap::lockAll()
{
    requestSem(&joining, WAIT_FOREVER);
    requestSem(&tiledHeap.lock, WAIT_FOREVER);
    for (ThreadHeap* heap = &firstHeap; heap; heap = heap->next) {
        requestSem(&heap->lock, WAIT_FOREVER);
        requestSem(&heap->large.lock, WAIT_FOREVER);
    }
}

void ThreadHeap::unlockAll()
{
    for (ThreadHeap* heap = &firstHeap; heap; heap = heap->next) {
        releaseSem(&heap->large.lock);
        releaseSem(&heap->lock);
    }
    releaseSem(&tiledHeap.lock);
    releaseSem(&joining);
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
        left->giveBack();
    }
}

void* ThreadHeap::allocateHere(size_t request, bool zeroed)
{
    if (!request || request > LARGEST_REQUEST)
        return nullptr;
    ThreadHeap* own = ofThisThread();
    size_t size = blockSizeFor(request);
    if (own && size <= LARGEST_SMALL) {
        own->fetch(size);
        void* memory = own->takeAtHand(request);
        return zeroed && memory ? __builtin_memset(memory, 0, request) : memory;
    }
    ThreadHeap& part = ofCaller();
    CrtHeap& heap = size <= LARGEST_SMALL ? part : part.large;
    HeapLock lock(heap);
    return heap.allocate(request, zeroed);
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
    if (this == threadHeap && keepAtHand(block))
        return;
    if (heapOf(block) == &large) {
        discardHuge(block);
        HeapLock lock(large);
        large.free(block);
        return;
    }
    size_t size = sizeOf(block);
    if (isIdle() && takeBackWhileIdle(block, size))
        return;
    block->mark(size);
    Block* top = __atomic_load_n(&returned, __ATOMIC_RELAXED);
    do
        block->keepAtHand(size, top, BLOCK_ON_WAY);
    while (!__atomic_compare_exchange_n(&returned, &top, block, true, __ATOMIC_RELEASE,
                                        __ATOMIC_RELAXED));
}

// No thread will look for what returns, perhaps for ever.
bool ThreadHeap::takeBackWhileIdle(Block* block, size_t size)
{
    constexpr size_t LOOK_EVERY = 1024;
    HeapLock lock(*this);
    if (!isIdle())
        return false;
    atHand[size / GRANULE].add(block, size);
    if (++frees % LOOK_EVERY == 0 && bytesAtHand() >= totalSize / 8)
        giveBack();
    return true;
}

void ThreadHeap::giveBack()
{
    collectReturned();
    merge();
    discardPages(*this);
}

void ThreadHeap::discardPages(CrtHeap& growing)
{
    growing.freeBlocks.discardPages();
    CrtHeap& other = &growing == this ? large : *this;
    if (requestSem(&other.lock, 0) != NO_ERROR) // whoever has it may be waiting for this one
        return;
    other.freeBlocks.discardPages();
    releaseSem(&other.lock);
}

// Takes several blocks at once when many of this size were wanted before.
void ThreadHeap::fetch(size_t size)
{
    HeapLock lock(*this);
    collectReturned();
    List& list = atHand[size / GRANULE];
    if (list.first)
        return;
    constexpr size_t LOOK_EVERY = 64;
    if (++fetches % LOOK_EVERY == 0 && bytesAtHand() >= totalSize / 2)
        merge();
    const size_t usual = 1 + list.allocations / 8, most = LARGEST_SMALL / size;
    FreePiece row = takeRow(size, usual < most ? usual : most);
    for (size_t rest = row.size; rest; rest -= size)
        list.add(row.block->after(rest - size), size);
}

FreePiece ThreadHeap::takeRow(size_t size, size_t count)
{
    Block* piece = pieces.find(size);
    if (!piece && freeBlocks.largest() < size && ownsLists() && bytesAtHand() >= totalSize / 8) {
        merge();
        piece = pieces.find(size);
    }
    FreePiece row = {};
    if (piece) {
        row = {piece, pieces.remove(piece), false};
    } else if (reserve(size)) {
        row = freeBlocks.take(size, count * size);
        bytesInUse += row.size;
    }
    const size_t room = row.size;
    row.size = size * (room / size < count ? room / size : count);
    if (room > row.size)
        pieces.add(row.block->after(row.size), room - row.size);
    return row;
}

size_t ThreadHeap::bytesAtHand() const
{
    size_t granules = 0;
    for (size_t size = 0; size < SMALL_SIZES; ++size)
        granules += atHand[size].count * size;
    return granules * GRANULE;
}

// Those of another running thread change at any moment.
bool ThreadHeap::ownsLists() const { return this == threadHeap || isIdle(); }

void ThreadHeap::settle()
{
    collectReturned();
    if (ownsLists())
        merge();
}

// Each block of a list takes in what is free behind it. When all lists are through, no free block
// or piece lies behind one that no other has taken in.
void ThreadHeap::joinFollowing(Block* list, Block*& joined)
{
    while (Block* block = list) {
        list = block->nextAtHand();
        if (block->state() == BLOCK_JOINED)
            continue;
        if (!block->isAtHand()) // written over, as its link may be
            return;
        size_t size = block->number();
        Block* next = block->after(size);
        while (next->isAtHand() || PieceLists::isPiece(next)) {
            size += next->isAtHand() ? next->number() : pieces.remove(next);
            next->join();
            next = block->after(size);
        }
        block->keepAtHand(size, joined);
        joined = block;
    }
}

// Touches only what was freed since the last time, and its neighbours.
void ThreadHeap::merge()
{
    Block* joined = nullptr;
    for (List& list : atHand) {
        joinFollowing(list.first, joined);
        list.first = nullptr;
        __atomic_store_n(&list.count, 0, __ATOMIC_RELAXED);
    }
    while (Block* block = joined) {
        joined = block->nextAtHand();
        if (block->state() != BLOCK_JOINED)
            putBackPiece(block, block->number());
    }
}

// Pieces are quicker to find in their lists than in the tree.
void ThreadHeap::putBackPiece(Block* block, size_t size)
{
    if (Block* next = block->after(size); PieceLists::isPiece(next))
        size += pieces.remove(next);
    if (Block* before = PieceLists::before(block)) {
        size += pieces.remove(before);
        block = before;
    }
    Block* end = block->after(size);
    if (size <= LARGEST_SMALL && !end->isFree() && !PieceLists::isBehindLarge(block)) {
        pieces.add(block, size);
        return;
    }
    PieceLists::sealLarge(end);
    bytesInUse -= size;
    freeBlocks.add(block, size);
}

void ThreadHeap::collectReturned()
{
    if (!__atomic_load_n(&returned, __ATOMIC_RELAXED))
        return;
    Block* block = __atomic_exchange_n(&returned, nullptr, __ATOMIC_ACQUIRE);
    while (block) {
        Block* next = block->nextAtHand();
        size_t size = block->number();
        if (ownsLists())
            atHand[size / GRANULE].add(block, size);
        else
            putBack(block, size);
        ++frees;
        block = next;
    }
}

Block* ThreadHeap::findDamage(Block* list) const
{
    size_t most = totalSize / GRANULE;
    const Block* previous = nullptr;
    for (Block* block = list; block; block = block->nextAtHand()) {
        const Block* next = block->nextAtHand();
        const bool isKept = block->state() == BLOCK_AT_HAND || block->state() == BLOCK_ON_WAY ||
                            PieceLists::isBehind(previous, block);
        if (!isKept || !block->isMarked(sizeOf(block)) || (next && !holds(next)) || !most--)
            return block;
        previous = block;
    }
    return nullptr;
}

Block* ThreadHeap::findDamageAtHand() const
{
    if (Block* damaged = findDamage(__atomic_load_n(&returned, __ATOMIC_ACQUIRE)))
        return damaged;
    for (Block* list : pieces)
        if (Block* damaged = findDamage(list))
            return damaged;
    if (ownsLists())
        for (const List& list : atHand)
            if (Block* damaged = findDamage(list.first))
                return damaged;
    return nullptr;
}

void ThreadHeap::addOwnNumbers(_ustats_t& statistics) const
{
    statistics._used -= pieces.bytes();
    if (pieces.largest() > statistics._largest_free)
        statistics._largest_free = pieces.largest();
    for (size_t granules = 0; granules < SMALL_SIZES; ++granules) {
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
