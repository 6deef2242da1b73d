/*
 * Gives each thread a heap of its own and handles what its lists cannot serve at once. A thread's
 * first request replaces the placeholder notStarted by an idle heap or a new one, and leave makes
 * that heap idle again. Small requests fetch a batch of blocks into the lists, and larger ones are
 * cut from the open block or the tree under the heap's lock. Blocks that other threads free wait
 * on returned until someone with the lock collects them.
 */
#include "runtime/core/threadheap.hpp"
#include "platform/kernel/memory.h"
#include "platform/kernel/threads.h"
#include <new>

// Both placeholders have empty lists, so takeAtHand works on them without a test for null. They
// are two so that ofThisThread can tell a thread that has yet to join from one that has left.
static constinit ThreadHeap notStarted(0);
static constinit ThreadHeap ended(0);
constinit thread_local ThreadHeap* threadHeap = &notStarted;

// The first thread gets the one that programs know. No heap ever goes.
static constinit ThreadHeap firstHeap;
static constinit CrtSem joining;
CrtHeap* const _reg_heap = &firstHeap;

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
        if (__atomic_load_n(&heap->idle, __ATOMIC_RELAXED))
            return heap;
    ThreadHeap* heap = make();
    if (heap) {
        // The link is set before the heap is published with release order, so that following(),
        // which takes no part in joining, sees a finished heap.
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
    // The thread gives up its pointer before the heap becomes idle. From then on a new thread may
    // own it, and its lists allow only one user without the lock.
    threadHeap = &ended;
    if (left != &notStarted) {
        HeapLock lock(*left);
        left->idle = true;
    }
}

void* ThreadHeap::allocateHere(size_t request, bool zeroed)
{
    if (!request || request > LARGEST_REQUEST)
        return nullptr;
    ThreadHeap* own = ofThisThread();
    // Zeroed requests go this way even when small, since takeAtHand does not clear memory. Sizes
    // from SIZES granules up have no list.
    if (!own || zeroed || blockSizeFor(request) >= SIZES * GRANULE)
        return ofCaller().allocateLarge(request, zeroed);
    own->fetch(blockSizeFor(request));
    return own->takeAtHand(request);
}

void ThreadHeap::takeBack(Block* block)
{
    if (this == threadHeap) {
        if (!keepAtHand(block))
            freeLarge(block);
        return;
    }
    Block* top = __atomic_load_n(&returned, __ATOMIC_RELAXED);
    // The block is linked anew on each try, as a failed exchange loads the current top. The
    // release order makes the link visible to collectReturned, which takes the whole chain at once
    // and never a single block.
    do
        block->keepAtHand(sizeOf(block), top);
    while (!__atomic_compare_exchange_n(&returned, &top, block, true, __ATOMIC_RELEASE,
                                        __ATOMIC_RELAXED));
}

// Merging what is at hand takes a while for each block. So it is only done, before the heap would
// grow, when many more blocks were freed since the last time.
bool ThreadHeap::isWorthMerging()
{
    constexpr size_t FREES_FOR_EACH = 16;
    size_t blocks = 0;
    for (const List& list : atHand)
        blocks += list.count;
    // With 10 blocks at hand, 160 quick frees must have come since the last merge.
    if (quickFrees - freesAtLastMerge < FREES_FOR_EACH * blocks)
        return false;
    freesAtLastMerge = quickFrees;
    return true;
}

bool ThreadHeap::reserveMerging(size_t size)
{
    collectReturned();
    // The cheaper sources come first: returned blocks, then the open one, then the lists. The
    // lists are only touched by their own thread, as it uses them without the lock; a thread
    // without a heap gets here with the first one.
    if (freeBlocks.largest() < size) {
        closeOpen();
        if (freeBlocks.largest() < size && this == threadHeap && isWorthMerging())
            putBackLists();
    }
    return reserve(size);
}

// Several blocks at once.
void ThreadHeap::fetch(size_t size)
{
    constexpr size_t BYTES = 4096;
    HeapLock lock(*this);
    if (!reserveMerging(size))
        return;
    // Asks for one block at least. For a size of 48 the upper bound is 48 + 85 * 48 = 4128 bytes,
    // or 86 blocks.
    FreeTree::Piece piece = freeBlocks.take(size, size + BYTES / size * size);
    bytesInUse += piece.size;
    size_t count = piece.size / size;
    if (size_t rest = piece.size % size)
        putBack(piece.block->after(count * size), rest);

    List& list = atHand[size / GRANULE];
    // Runs backwards so that the list hands out the lowest address first.
    for (size_t i = count; i--;) {
        Block* block = piece.block->after(i * size);
        block->keepAtHand(size, list.first);
        list.first = block;
    }
    change(list.count, count);
}

void* ThreadHeap::allocateLarge(size_t request, bool zeroed)
{
    HeapLock lock(*this);
    size_t size = blockSizeFor(request);
    if (open.size < size) {
        reserveMerging(size);
        return allocate(request, zeroed);
    }
    Block* block = open.block;
    setOpen(block->after(size), open.size - size);
    block->use(this, request);
    ++allocations;
    return zeroed ? __builtin_memset(block->memory(), 0, request) : block->memory();
}

void ThreadHeap::freeLarge(Block* block)
{
    HeapLock lock(*this);
    size_t size = sizeOf(block);
    ++frees;
    // A block just before or behind the open one joins it. Otherwise the open one goes to the tree
    // and this block takes its place.
    if (open.size && block->after(size) == open.block) {
        setOpen(block, size + open.size);
    } else if (open.size && open.block->after(open.size) == block) {
        setOpen(open.block, open.size + size);
    } else {
        closeOpen();
        setOpen(block, size);
    }
}

void ThreadHeap::setOpen(Block* block, size_t size)
{
    open = {block, size};
    // When all of the open block was cut off, this address is already behind it, and nothing may
    // be written there.
    if (size)
        block->keepAtHand(size, nullptr);
}

void ThreadHeap::closeOpen()
{
    if (open.size)
        putBack(open.block, open.size);
    open = {};
}

void ThreadHeap::collectReturned()
{
    if (!__atomic_load_n(&returned, __ATOMIC_RELAXED))
        return;
    Block* block = __atomic_exchange_n(&returned, nullptr, __ATOMIC_ACQUIRE);
    while (block) {
        // Read first, because the block is no longer ours to read once it is put back.
        Block* next = block->nextAtHand();
        putBack(block, block->number());
        ++frees;
        block = next;
    }
}

void ThreadHeap::putBackLists()
{
    for (List& list : atHand) {
        while (Block* block = list.first) {
            list.first = block->nextAtHand();
            putBack(block, block->number());
        }
        // Unsigned arithmetic wraps, so adding the negated count gives exactly 0.
        change(list.count, -list.count);
    }
}

void ThreadHeap::settle()
{
    collectReturned();
    closeOpen();
    // A running thread changes its lists without this lock, so only one's own or those of an idle
    // heap can be emptied.
    if (this == threadHeap || idle)
        putBackLists();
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
    // Blocks at hand were counted as used when they were fetched, though no program holds them.
    // The owner may be changing the numbers meanwhile, so they are a snapshot.
    statistics._used -= bytesAtHand();
    statistics._allocations += __atomic_load_n(&quickAllocations, __ATOMIC_RELAXED);
    statistics._frees += __atomic_load_n(&quickFrees, __ATOMIC_RELAXED);
}
