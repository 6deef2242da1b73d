// Reads a heap from end to end and looks whether all fits together.
#pragma once
#include "runtime/memory/heap.hpp"
#include "runtime/memory/heapfault.hpp"

// To be used under the heap's lock.
class HeapReader
{
public:
    explicit HeapReader(CrtHeap& heap);

    // The next sound block; null at the end, or when something is damaged.
    Block* next();
    HeapFault fault() const { return found; }

private:
    Block* findDamage(Block* top, const Block* start, const Block* end) const;
    bool isSound(Block* block, size_t room) const;
    bool leadsOn(const Block* next) const;
    bool isInFreeTree(const Block* block) const;

    CrtHeap& heap;
    HeapSegment* segment;
    Block* block = nullptr; // the one that comes next
    size_t freeBytes = 0;
    HeapFault found = {};
};

// Merges what is free, unless links that this would follow are damaged.
inline void settleIfSound(CrtHeap& heap) { HeapReader reader(heap); }
