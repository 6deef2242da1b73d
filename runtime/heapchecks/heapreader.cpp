#include "runtime/heapchecks/heapreader.hpp"
#include "platform/kernel/memory.h"
#include "runtime/memory/debugblock.hpp"
#include "runtime/memory/threadheap.hpp"

// Segments first: what is read later may only lie in them.
static HeapFault checkSegments(const CrtHeap& heap)
{
    size_t total = 0;
    for (HeapSegment* segment = heap.segments; segment; segment = segment->older()) {
        if (!isReadable(segment) || !segment->isSound())
            return {HEAP_SEGMENT_DAMAGED, segment};
        total += segment->size();
        if (total > heap.totalSize)
            break;
    }
    if (total != heap.totalSize)
        return {HEAP_SEGMENTS_DO_NOT_ADD_UP, &heap};
    return {};
}

HeapReader::HeapReader(CrtHeap& heap)
    : heap(heap), segment(heap.segments), found(checkSegments(heap))
{
    if (!segment || found)
        return;
    // Settling follows all links.
    Block* damaged = findDamage(heap.freeBlocks.top(), nullptr, Block::at(UINTPTR_MAX));
    if (ThreadHeap* own = asThreadHeap(heap); own && !damaged)
        damaged = own->findDamageAtHand();
    if (damaged) {
        found = {HEAP_FREE_BLOCK_DAMAGED, damaged};
        return;
    }
    settle(heap);
    block = segment->begin();
}

// The first block of a tree that is no free one, or that links to what lies on the wrong side of it
// or in no segment.
Block* HeapReader::findDamage(Block* top, const Block* start, const Block* end) const
{
    if (!top)
        return nullptr;
    auto leadsInto = [this](const Block* linked, const Block* from, const Block* to) {
        return !linked || (linked >= from && linked < to && heap.holds(linked));
    };
    Block *lower = FreeTree::below(top), *higher = FreeTree::above(top);
    if (!top->isFree() || !leadsInto(lower, start, top) || !leadsInto(higher, top + 1, end))
        return top;
    if (Block* damaged = findDamage(lower, start, top))
        return damaged;
    return findDamage(higher, top + 1, end);
}

Block* HeapReader::next()
{
    if (found || !segment)
        return nullptr;
    if (block == segment->end()) {
        segment = segment->older();
        if (!segment) {
            if (freeBytes + heap.bytesInUse != heap.totalSize)
                found = {HEAP_SIZES_DO_NOT_ADD_UP, &heap};
            return nullptr;
        }
        block = segment->begin();
    }

    Block* current = block;
    if (!isSound(current, segment->end()->address() - current->address())) {
        found = {current->isFree() ? HEAP_FREE_BLOCK_DAMAGED : HEAP_USED_BLOCK_DAMAGED, current,
                 current->memory()};
        return nullptr;
    }
    if (current->state() == BLOCK_DEBUG && (found = DebugRecord::in(current)->check(heap)))
        return nullptr;
    size_t size = CrtHeap::sizeOf(current);
    if (current->isFree())
        freeBytes += size;
    block = current->after(size);
    return current;
}

bool HeapReader::isSound(Block* block, size_t room) const
{
    size_t size = CrtHeap::sizeOf(block);
    if (!size || size > room || size % GRANULE)
        return false;
    for (;;) {
        uint64_t first = block->first(), second = block->second();
        switch (first & Block::STATE_BITS) {
        case BLOCK_FREE:
        case BLOCK_CLEAN:
            return FreeTree::isMarked(block) && isInFreeTree(block);
        case BLOCK_ON_WAY:
            return true;
        case BLOCK_PIECE:
            return PieceLists::isPiece(block);
        case BLOCK_AT_HAND: // in a pool; those of a running thread may change at any moment
            return heap.ofThread || (block->isMarked(size) && leadsOn(block->nextAtHand()));
        case BLOCK_USED:
        case BLOCK_ROOMY:
        case BLOCK_SEGMENT:
        case BLOCK_DEBUG:
            if (block->isSealed(&heap, first, second))
                return true;
            if (block->first() == first && block->second() == second)
                return false;
            break; // its thread has just freed or taken it
        default:
            return false;
        }
    }
}

bool HeapReader::leadsOn(const Block* next) const { return !next || heap.holds(next); }

bool HeapReader::isInFreeTree(const Block* wanted) const
{
    Block* block = heap.freeBlocks.top();
    while (heap.holds(block) && block->isFree()) {
        if (block == wanted)
            return true;
        block = FreeTree::towards(block, wanted);
    }
    return false;
}
