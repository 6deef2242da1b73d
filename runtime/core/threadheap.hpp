// The run-time heap, which is one heap to programs, is made of a heap for each thread. A thread
// takes from its own, and small blocks that it frees stay at hand for its next requests, so neither
// needs a lock. What it frees of another thread's returns there.
#pragma once
#include "runtime/core/heap.hpp"
#include "runtime/core/heappages.hpp"

class ThreadHeap : public CrtHeap
{
public:
    constexpr explicit ThreadHeap(uint32_t signature = SOUND)
        : CrtHeap{.signature = signature,
                  .ofThread = true,
                  .getmore = getHeapPages,
                  .release = freeHeapPages,
                  .endSignature = signature}
    {}

    // Null when there is no block of the size at hand.
    void* takeAtHand(size_t request)
    {
        size_t granules = (request + sizeof(Block) + GRANULE - 1) / GRANULE;
        if (granules >= SIZES || !atHand[granules].first)
            return nullptr;
        List& list = atHand[granules];
        Block* block = list.first;
        list.first = block->nextAtHand();
        change(list.count, -1);
        change(quickAllocations, 1);
        block->use(this, request);
        return block->memory();
    }

    // False for what is not this thread's or not small.
    bool keepAtHand(Block* block)
    {
        size_t granules = blockSizeFor(block->number()) / GRANULE;
        if (!block->belongsTo(this) || block->state() != BLOCK_USED || granules >= SIZES)
            return false;
        List& list = atHand[granules];
        block->keepAtHand(granules * GRANULE, list.first);
        list.first = block;
        change(list.count, 1);
        change(quickFrees, 1);
        return true;
    }

    // The slower ways, for what is not at hand or large, and for blocks of any thread's.
    static void* allocateHere(size_t request, bool zeroed = false);
    void takeBack(Block* block);

    // For other uses under its lock. A thread that is ending uses the first thread's.
    static ThreadHeap& ofCaller();

    // All of them.
    static ThreadHeap* first();
    ThreadHeap* following() const { return __atomic_load_n(&next, __ATOMIC_ACQUIRE); }

    // Under the lock: merges all that is free, but for what a running thread has at hand.
    void settle();
    // What threads did without the lock.
    void addOwnNumbers(_ustats_t& statistics) const;

private:
    static constexpr size_t SIZES = 65;
    struct List
    {
        Block* first;
        size_t count;
    };

    static ThreadHeap* ofThisThread();
    static ThreadHeap* findIdle();
    static void leave(uint32_t threadId);

    void fetch(size_t size);
    void* allocateLarge(size_t request, bool zeroed);
    void freeLarge(Block* block);
    void setOpen(Block* block, size_t size);
    void closeOpen();
    bool reserveMerging(size_t size);
    bool isWorthMerging();
    void collectReturned();
    void putBackLists();
    size_t bytesAtHand() const;

    // Other threads may read the number.
    static void change(size_t& number, size_t by)
    {
        __atomic_store_n(&number, number + by, __ATOMIC_RELAXED);
    }

    List atHand[SIZES] = {}; // by the number of granules
    size_t quickAllocations = 0, quickFrees = 0;
    size_t freesAtLastMerge = 0;
    // The large block freed last. Requests are cut from its start, and go back to it when they are
    // freed soon: buffers that live for a moment never reach the tree.
    struct
    {
        Block* block;
        size_t size;
    } open = {};
    Block* returned = nullptr; // freed by other threads
    ThreadHeap* next = nullptr;
    bool idle = true; // without a thread; the next new one takes it over
};

// At first one that has nothing and takes nothing.
extern constinit thread_local ThreadHeap* threadHeap [[gnu::tls_model("initial-exec")]];

// Calls for a heap under its lock, and for the run-time heap for each of its parts. Ends at an
// answer other than 0.
template <class Visit>
int eachPart(CrtHeap& heap, Visit visit)
{
    if (!heap.ofThread) {
        ProgramHeapLock lock(heap);
        return visit(heap);
    }
    for (ThreadHeap* part = ThreadHeap::first(); part; part = part->following()) {
        ProgramHeapLock lock(*part);
        part->settle();
        if (int answer = visit(*part))
            return answer;
    }
    return 0;
}
