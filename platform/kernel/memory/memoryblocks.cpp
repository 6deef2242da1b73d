#include "platform/kernel/memory/memoryblocks.h"
#include <cstdlib>

Lock memoryBlocksLock;

// A hash table with linear probing, never more than half full.
static MemoryBlock* blocks;
static size_t capacity; // a power of two
static size_t count;

static size_t homeOf(const void* address)
{
    return (reinterpret_cast<uintptr_t>(address) >> 12) * 0x9E3779B97F4A7C15 >> 20 & (capacity - 1);
}

static size_t next(size_t place) { return (place + 1) & (capacity - 1); }

static void put(const MemoryBlock& block)
{
    size_t place = homeOf(block.address);
    while (blocks[place].address)
        place = next(place);
    blocks[place] = block;
}

static bool grow()
{
    size_t newCapacity = capacity ? capacity * 2 : 256;
    auto* larger = static_cast<MemoryBlock*>(calloc(newCapacity, sizeof(MemoryBlock)));
    if (!larger)
        return false;
    MemoryBlock* old = blocks;
    size_t oldCapacity = capacity;
    blocks = larger;
    capacity = newCapacity;
    for (size_t i = 0; i < oldCapacity; ++i)
        if (old[i].address)
            put(old[i]);
    free(old);
    return true;
}

bool addMemoryBlock(const MemoryBlock& block)
{
    if (count * 2 >= capacity && !grow())
        return false;
    put(block);
    ++count;
    return true;
}

MemoryBlock* findMemoryBlock(const void* address)
{
    if (!capacity)
        return nullptr;
    size_t place = homeOf(address);
    while (blocks[place].address && blocks[place].address != address)
        place = next(place);
    return blocks[place].address ? &blocks[place] : nullptr;
}

// Whoever was pushed past the gap by its neighbours moves back into it.
void removeMemoryBlock(MemoryBlock* block)
{
    size_t gap = block - blocks;
    for (size_t place = next(gap); blocks[place].address; place = next(place)) {
        size_t distanceFromHome = (place - homeOf(blocks[place].address)) & (capacity - 1);
        size_t distanceFromGap = (place - gap) & (capacity - 1);
        if (distanceFromHome >= distanceFromGap) {
            blocks[gap] = blocks[place];
            gap = place;
        }
    }
    blocks[gap] = {};
    --count;
}
