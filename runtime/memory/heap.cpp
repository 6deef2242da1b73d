#include "runtime/memory/heap.hpp"
#include "platform/kernel/memory.h"
#include "runtime/memory/debugblock.hpp"
#include "runtime/memory/threadheap.hpp"

enum : size_t { SMALLEST_SEGMENT = 33, TILE = 65536 };

// Marks in a segment's two words, between the address or size and the odd bytes.
enum : uint64_t {
    SEGMENT_MARK = 0xBEEF << 4,
    SEGMENT_END_MARK = 0xBEEB << 4,
    MARK_BITS = 0x1FFFF0,
};

bool HeapSegment::isSound() const
{
    return (link & MARK_BITS) == SEGMENT_MARK && (extent & MARK_BITS) == SEGMENT_END_MARK;
}

HeapSegment* CrtHeap::addSegment(void* memory, size_t size, bool clean)
{
    auto start = reinterpret_cast<uintptr_t>(memory);
    size_t skipped = -start % GRANULE;
    if (size < skipped + SMALLEST_SEGMENT)
        return nullptr;
    size_t usable = (size - skipped) & ~(GRANULE - 1);
    if (usable < SMALLEST_SEGMENT)
        return nullptr;

    auto* segment = reinterpret_cast<HeapSegment*>(start + skipped);
    size_t unused = size - skipped - usable;
    segment->link = pack(reinterpret_cast<uintptr_t>(segments), SEGMENT_MARK | skipped);
    segment->extent = pack(usable - sizeof *segment, SEGMENT_END_MARK | unused);
    segments = segment;
    totalSize += segment->size();
    freeBlocks.add(segment->begin(), segment->size(), clean);
    return segment;
}

// Its memory must have left the free tree.
void CrtHeap::releaseSegment(HeapSegment* segment)
{
    if (segment == segments) {
        segments = segment->older();
    } else {
        HeapSegment* newer = segments;
        while (newer->older() != segment)
            newer = newer->older();
        newer->link = (segment->link & ~BELOW_PACKED) | (newer->link & BELOW_PACKED);
    }
    totalSize -= segment->size();
    release(this, segment->memory(), segment->memorySize());
}

void CrtHeap::extendNewestSegment(size_t size)
{
    Block* added = segments->end();
    segments->extent = pack(segments->size() + size, segments->extent & BELOW_PACKED);
    totalSize += size;
    freeBlocks.add(added, size, true);
}

// Makes sure that there is a free block of this size.
bool CrtHeap::reserve(size_t size)
{
    if (freeBlocks.largest() >= size)
        return true;
    if (!getmore)
        return false;
    size_t memorySize = size + 2 * GRANULE;
    int clean = 0;
    void* memory = getmore(this, &memorySize, &clean);
    if (!memory)
        return false;
    if (ofThread && segments && segments->end() == memory)
        extendNewestSegment(memorySize);
    else if (!addSegment(memory, memorySize, clean))
        return false;
    return freeBlocks.largest() >= size;
}

bool CrtHeap::holds(const Block* block) const
{
    for (HeapSegment* segment = segments; segment; segment = segment->older())
        if (block >= segment->begin() && block < segment->end())
            return true;
    return false;
}

size_t CrtHeap::sizeOf(Block* block)
{
    uint64_t first = block->first(); // once: it may change
    size_t number = first >> Block::STATE_WIDTH;
    switch (first & Block::STATE_BITS) {
    case BLOCK_FREE:
    case BLOCK_CLEAN:
        return FreeTree::sizeOf(block);
    case BLOCK_AT_HAND:
    case BLOCK_ON_WAY:
        return number;
    case BLOCK_PIECE:
        return PieceLists::sizeOf(block);
    case BLOCK_ROOMY:
        return roomySizeFor(number);
    case BLOCK_SEGMENT:
        return (reinterpret_cast<HeapSegment*>(block) - 1)->size();
    default:
        return blockSizeFor(number);
    }
}

Block* CrtHeap::take(size_t request, BlockState state, bool& clean)
{
    size_t size = blockSizeFor(request);
    Block** pool = poolFor(size);
    if (pool && *pool) {
        Block* block = *pool;
        *pool = block->nextAtHand();
        pools.bytes -= size;
        ++pools.allocations;
        block->use(this, request, state);
        return block;
    }
    if (ThreadHeap* own = asThreadHeap(*this); own && size <= LARGEST_SMALL) {
        Block* block = own->takeRow(size, 1).block;
        if (block)
            block->use(this, request, state);
        return block;
    }

    HeapSegment* newest = segments;
    if (!reserve(size))
        return nullptr;
    // A tiled heap gives what was fetched for a large block to that block alone.
    bool whole = tiled && state == BLOCK_USED && segments != newest && segments->size() > TILE;
    FreePiece piece = freeBlocks.take(size, whole ? segments->size() : size);
    bytesInUse += piece.size;
    clean = piece.clean;
    piece.block->use(this, request, whole ? BLOCK_SEGMENT : state);
    return piece.block;
}

void* CrtHeap::allocate(size_t request, bool zeroed, BlockState state)
{
    bool clean = false;
    if (!request || request > LARGEST_REQUEST)
        return nullptr;
    Block* block = take(request, state, clean);
    if (!block)
        return nullptr;
    ++allocations;
    if (zeroed && !clean)
        __builtin_memset(block->memory(), 0, request);
    return block->memory();
}

void CrtHeap::free(Block* block)
{
    if (block->state() == BLOCK_DEBUGGED) {
        DebugRecord::of(block)->leave(*this);
        block = DebugRecord::of(block)->block();
    }
    size_t size = sizeOf(block);
    ++frees;
    if (block->state() == BLOCK_SEGMENT && release) {
        block->keepAtHand(size, nullptr);
        bytesInUse -= size;
        releaseSegment(reinterpret_cast<HeapSegment*>(block) - 1);
    } else if (Block** pool = poolFor(size)) {
        block->keepAtHand(size, *pool);
        block->mark(size);
        *pool = block;
        pools.bytes += size;
        ++pools.frees;
    } else {
        putBack(block, size);
    }
}

void CrtHeap::putBack(Block* block, size_t size)
{
    if (ThreadHeap* own = asThreadHeap(*this)) {
        own->putBackPiece(block, size);
        return;
    }
    bytesInUse -= size;
    freeBlocks.add(block, size);
}

// The tail becomes free; the block stays where it is.
void CrtHeap::shrink(Block* block, size_t request)
{
    size_t before = sizeOf(block), after = blockSizeFor(request);
    resize(block, request);
    putBack(block->after(after), before - after);
}

// Takes room from the free block behind, which the heap may make larger. False if there isn't
// enough.
bool CrtHeap::extend(Block* block, size_t request)
{
    size_t before = sizeOf(block), missing = roomySizeFor(request) - before;
    Block* next = block->after(before);
    Block* end = next->isFree() ? next->after(FreeTree::sizeOf(next)) : next;
    if (end == segments->end())
        reserve(missing);
    if (!next->isFree() || FreeTree::sizeOf(next) < missing)
        return false;
    size_t rest = FreeTree::sizeOf(next) - missing;
    bool clean = next->state() == BLOCK_CLEAN;
    freeBlocks.remove(next);
    if (rest)
        freeBlocks.add(next->after(missing), rest, clean);
    bytesInUse += missing;
    resize(block, request, BLOCK_ROOMY);
    return true;
}

bool CrtHeap::releaseFreeSegments()
{
    HeapSegment* older;
    for (HeapSegment* segment = segments; segment; segment = older) {
        if (!segment->isSound())
            return false;
        older = segment->older();
        if (segment == initialSegment || !segment->isFree())
            continue;
        freeBlocks.remove(segment->begin());
        releaseSegment(segment);
    }
    return true;
}

Block* findUsedBlock(const void* memory)
{
    constexpr uintptr_t ADDRESS_END = uintptr_t(1) << 47;
    Block* block = Block::of(memory);
    if (!memory || reinterpret_cast<uintptr_t>(memory) % GRANULE)
        return nullptr;
    const bool isSure = mayHaveHeader(memory) || threadHeap->remembers(block);
    if (!isSure && !isReadable(block))
        return nullptr;
    if (!block->isOfProgram())
        return nullptr;
    uintptr_t heap = block->sealedHeap();
    if (!heap || heap >= ADDRESS_END || heap % GRANULE)
        return nullptr;
    if (!heapOf(block)->isSound())
        return nullptr;
    if (!isSure && heapOf(block)->ofThread)
        threadHeap->remember(block);
    return block;
}
