// A heap: memory in segments, cut into blocks.
#pragma once
#include "runtime/core/crtsem.hpp"
#include "runtime/exceptions/signalhold.hpp"
#include "runtime/memory/freetree.hpp"
#include "runtime/memory/heapfault.hpp"

// At the start of each piece of memory that a heap was given. The usable rest follows.
struct HeapSegment
{
    bool isSound() const;
    HeapSegment* older() const { return reinterpret_cast<HeapSegment*>(unpack(link)); }
    size_t size() const { return unpack(extent); }
    Block* begin() { return reinterpret_cast<Block*>(this + 1); }
    Block* end() { return begin()->after(size()); }
    bool isFree() { return begin()->isFree() && FreeTree::sizeOf(begin()) == size(); }

    // The memory as it was given.
    void* memory() { return reinterpret_cast<char*>(this) - (link & 15); }
    size_t memorySize() const { return (link & 15) + sizeof *this + size() + (extent & 15); }

    uint64_t link;   // the next older segment, a mark, bytes skipped in front
    uint64_t extent; // usable size, a mark, bytes unused at the end
};

// Freed blocks of some sizes, kept for the next request of their size.
struct HeapPools
{
    Block** list(size_t size) const; // null when blocks of this size are not kept

    size_t minimum, maximum; // requests, as they were asked for
    size_t bytes, allocations, frees;
    uint32_t option1, option2;
    Block** lists; // a block of the heap; null without pools
};

// Addresses set aside for a heap, so that its newest segment can grow.
struct AddressRange
{
    char *next, *end;
};

class ThreadHeap;
struct DebugFileName;
struct DebugRecord;

struct CrtHeap
{
    enum : uint32_t { SOUND = 0xBEEFAAAA, DESTROYED = 0xDEADBEEF };

    bool isSound() const { return signature == SOUND && endSignature == SOUND; }
    static size_t sizeOf(Block* block);
    bool holds(const Block* block) const; // in one of its segments
    // Notes a new request for a used block that is large enough.
    void resize(Block* block, size_t request, BlockState state = BLOCK_USED)
    {
        block->keepAtHand(sizeOf(block), nullptr, BLOCK_ON_WAY);
        block->use(this, request, state);
    }

    // These are called under the lock.
    HeapSegment* addSegment(void* memory, size_t size, bool clean);
    void releaseSegment(HeapSegment* segment);
    void extendNewestSegment(size_t size);
    bool reserve(size_t size);
    void* allocate(size_t request, bool zeroed = false, BlockState state = BLOCK_USED);
    void free(Block* block);
    void putBack(Block* block, size_t size);
    void shrink(Block* block, size_t request);
    bool extend(Block* block, size_t request);
    bool releaseFreeSegments();
    bool emptyPool(size_t size);
    void emptyPools();

    uint32_t signature;
    bool tiled, shared;
    ThreadHeap* ofThread; // this is a part of it, and so of the run-time heap
    CrtSem lock;
    size_t totalSize;  // of all segments
    size_t bytesInUse; // pooled blocks too
    FreeTree freeBlocks;
    HeapSegment* segments;       // newest first
    HeapSegment* initialSegment; // lies behind this record and is never given back
    _ugetmore_t getmore;         // these two may be null
    _urelease_t release;
    size_t allocations, frees;
    HeapPools pools;
    DebugRecord* debugRecords; // newest first
    DebugFileName* fileNames;  // of a shared heap's debug blocks
    SourcePlace lastCheck;     // the last debug check that found all well
    AddressRange range;        // for parts of the run-time heap
    uint32_t endSignature;

private:
    Block** poolFor(size_t size) const { return ofThread ? nullptr : pools.list(size); }
    Block* take(size_t request, BlockState state, bool& clean);
};
static_assert(sizeof(CrtHeap) <= 256, "programs give a heap 256 bytes for itself");

class HeapLock
{
public:
    explicit HeapLock(CrtHeap& heap) : lock(heap.lock) { requestSem(&lock, WAIT_FOREVER); }
    ~HeapLock() { releaseSem(&lock); }
    HeapLock(const HeapLock&) = delete;

private:
    CrtSem& lock;
};

// For a heap of the program's, which calls the program for memory and to give it back.
class ProgramHeapLock
{
public:
    explicit ProgramHeapLock(CrtHeap& heap) : lock(heap) {}

private:
    SignalHold hold{SignalHold::holdBackFromActions};
    HeapLock lock;
};

// Whether the bytes in front of an address can be read as a header, whatever the address is. At the
// start of a page they may not even be there.
inline bool mayHaveHeader(const void* memory)
{
    auto address = reinterpret_cast<uintptr_t>(memory);
    return address % GRANULE == 0 && address % 4096 != 0;
}

// The used block behind a program's pointer, or null for what no heap has handed out.
[[gnu::access(none, 1)]] Block* findUsedBlock(const void* memory);
inline CrtHeap* heapOf(const Block* usedBlock)
{
    return reinterpret_cast<CrtHeap*>(usedBlock->sealedHeap());
}

// Behind _tmalloc. There is no other way to it.
extern constinit CrtHeap tiledHeap;
