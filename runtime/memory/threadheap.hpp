// The run-time heap, which is one heap to programs, is made of a heap for each thread. A thread
// takes from its own, and small blocks that it frees stay at hand for its next requests, so neither
// needs a lock. What it frees of another thread's returns there.
//
// To merge each small block with its neighbours as soon as it is freed would cost more than all the
// rest. So they are merged together, when the heap would have to grow while much of it is at hand,
// or when most of it is, so that what a program builds next doesn't lie scattered. Programs that go
// on using the same sizes never get there, and others take little more memory than if all were
// merged at once. Only what was freed since the last time is touched, however many gaps there are.
//
// Large blocks have a heap beside that of the small ones. Among each other, small ones that live
// long would settle wherever a large one was freed, and the next large one would need new memory.
#pragma once
#include "runtime/memory/heap.hpp"
#include "runtime/memory/heappages.hpp"
#include "runtime/memory/piecelists.hpp"

class ThreadHeap : public CrtHeap
{
public:
    constexpr explicit ThreadHeap(uint32_t signature = SOUND)
        : CrtHeap(partOf(this, signature)), large(partOf(this, signature))
    {}

    // Null when there is no block of the size at hand.
    void* takeAtHand(size_t request)
    {
        size_t granules = (request + sizeof(Block) + GRANULE - 1) / GRANULE;
        Block* block = granules < SMALL_SIZES ? atHand[granules].take() : nullptr;
        if (!block)
            return nullptr;
        increase(atHand[granules].allocations);
        block->use(this, request);
        return block->memory();
    }

    // False for what is not this thread's or not small.
    bool keepAtHand(Block* block)
    {
        size_t granules = blockSizeFor(block->number()) / GRANULE;
        if (!block->belongsTo(this) || block->state() != BLOCK_USED || granules >= SMALL_SIZES)
            return false;
        atHand[granules].add(block, granules * GRANULE);
        increase(atHand[granules].frees);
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
    // Around a fork, and the tiled heap with them.
    static void lockAll();
    static void unlockAll();

    // Under the lock: merges all that is free, but for what a running thread has at hand.
    void settle();
    // Under the lock, on any thread: what small blocks are cut from, and return to.
    // As many blocks of a size beside each other as are wanted, or fewer; none without memory.
    FreePiece takeRow(size_t size, size_t count);
    void putBackPiece(Block* block, size_t size);
    // Before this heap or the one for large blocks grows, the host gets back what both don't use.
    void discardPages(CrtHeap& growing);
    // The first block whose link settling must not follow, as it has been written over.
    Block* findDamageAtHand() const;
    // What threads did without the lock, also for the pools of the run-time heap.
    void addOwnNumbers(_ustats_t& statistics) const;

    // Whether there is memory in front of the start of a page only the host can tell, which takes
    // long. So a thread remembers some blocks of the run-time heap whose headers it found there.
    bool remembers(const Block* block)
    {
        return __atomic_load_n(&found(block), __ATOMIC_RELAXED) == block;
    }
    void remember(const Block* block) { __atomic_store_n(&found(block), block, __ATOMIC_RELAXED); }
    void forgetBlocks()
    {
        for (const Block*& block : atPageEnds)
            __atomic_store_n(&block, nullptr, __ATOMIC_RELAXED);
    }

    alignas(GRANULE) CrtHeap large; // for blocks that are never kept at hand

private:
    // Blocks of one size. Other threads may read the numbers.
    struct List
    {
        void add(Block* block, size_t size)
        {
            block->keepAtHand(size, first);
            block->mark(size);
            first = block;
            increase(count);
        }
        Block* take()
        {
            Block* block = first;
            if (block) {
                first = block->nextAtHand();
                increase(count, -1);
            }
            return block;
        }

        Block* first;
        size_t count;
        size_t allocations, frees; // by the program
    };
    static void increase(size_t& number, size_t by = 1)
    {
        __atomic_store_n(&number, number + by, __ATOMIC_RELAXED);
    }

    static constexpr CrtHeap partOf(ThreadHeap* heap, uint32_t signature)
    {
        return {.signature = signature,
                .ofThread = heap,
                .getmore = getHeapPages,
                .release = freeHeapPages,
                .endSignature = signature};
    }

    bool isIdle() const { return __atomic_load_n(&idle, __ATOMIC_RELAXED); }
    void setIdle(bool is) { __atomic_store_n(&idle, is, __ATOMIC_RELAXED); }

    static ThreadHeap* ofThisThread();
    static ThreadHeap* findIdle();
    static void leave(uint32_t threadId);

    void fetch(size_t size);
    bool takeBackWhileIdle(Block* block, size_t size);
    void giveBack();
    size_t bytesAtHand() const;
    void joinFollowing(Block* list, Block*& joined);
    void merge();
    void collectReturned();
    bool ownsLists() const;
    Block* findDamage(Block* list) const;

    List atHand[SMALL_SIZES] = {}; // by the number of granules
    PieceLists pieces;             // merged, to be cut into blocks of whatever size is wanted
    size_t fetches = 0;

    const Block*& found(const Block* block)
    {
        return atPageEnds[block->address() / 4096 % (sizeof atPageEnds / sizeof *atPageEnds)];
    }
    const Block* atPageEnds[16] = {};

    // By other threads, which would slow down its neighbours.
    alignas(64) Block* returned = nullptr;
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
        CrtHeap* const halves[] = {part, &part->large};
        for (CrtHeap* half : halves) {
            HeapLock lock(*half);
            if (int answer = visit(*half))
                return answer;
        }
    }
    return 0;
}

// The same heap, or null when it keeps no blocks at hand.
inline ThreadHeap* asThreadHeap(CrtHeap& heap)
{
    return heap.ofThread == &heap ? heap.ofThread : nullptr;
}

inline void settle(CrtHeap& heap)
{
    if (ThreadHeap* own = asThreadHeap(heap))
        own->settle();
}
