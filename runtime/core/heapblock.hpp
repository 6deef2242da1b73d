// The pieces that a heap's memory consists of. Each starts with two words that tell its state and
// size, so a heap can be read from end to end. What a program gets lies behind them.
#pragma once
#include <stddef.h>
#include <stdint.h>

struct CrtHeap;

constexpr size_t GRANULE = 16;
constexpr size_t LARGEST_REQUEST = size_t(1) << 41;

// What a block of a program's takes, its header included.
constexpr size_t blockSizeFor(size_t request)
{
    return (request + sizeof(uint64_t[2]) + GRANULE - 1) & ~(GRANULE - 1);
}

enum BlockState : uint64_t {
    BLOCK_FREE = 1,
    BLOCK_CLEAN,    // free, and every byte behind the header is zero
    BLOCK_AT_HAND,  // kept by a thread or a pool for the next request of its size
    BLOCK_USED,     // the program's
    BLOCK_SEGMENT,  // the program's; takes its whole segment, whatever was asked for
    BLOCK_DEBUG,    // holds a debug record with the program's bytes behind it
    BLOCK_DEBUGGED, // the inner header of such a block, the one that the program's pointer shows
};

// A used block's words are {request, state} and a seal made from these, the block's address and its
// heap. Whatever was not handed out by a heap, or was freed, or has been written over, has no seal.
// A block at hand has {size, state} and the next one of its list.
// The words of a free block are links of the free tree, see freetree.hpp.
// Other threads may read the words during a walk while the owner changes them.
struct Block
{
    static Block* at(uintptr_t address) { return reinterpret_cast<Block*>(address); }
    static Block* of(const void* memory)
    {
        return at(reinterpret_cast<uintptr_t>(memory) - sizeof(Block));
    }
    uintptr_t address() const { return reinterpret_cast<uintptr_t>(this); }
    Block* after(size_t bytes) { return at(address() + bytes); }
    void* memory() { return this + 1; }

    uint64_t first() const { return __atomic_load_n(&words[0], __ATOMIC_RELAXED); }
    uint64_t second() const { return __atomic_load_n(&words[1], __ATOMIC_RELAXED); }
    BlockState state() const { return BlockState(first() & 15); }
    size_t number() const { return first() >> 4; }
    bool isFree() const { return state() == BLOCK_FREE || state() == BLOCK_CLEAN; }

    void mark(BlockState state, size_t number, uint64_t other)
    {
        __atomic_store_n(&words[0], number << 4 | state, __ATOMIC_RELAXED);
        __atomic_store_n(&words[1], other, __ATOMIC_RELAXED);
    }
    void use(const CrtHeap* heap, size_t request, BlockState state = BLOCK_USED)
    {
        mark(state, request, sealFor(heap, request << 4 | state));
    }
    void keepAtHand(size_t size, Block* next)
    {
        mark(BLOCK_AT_HAND, size, reinterpret_cast<uintptr_t>(next));
    }
    Block* nextAtHand() const { return at(second()); }

    bool belongsTo(const CrtHeap* heap) const { return second() == sealFor(heap, first()); }
    // The heap that the seal names; any address at all for a block without a seal.
    uintptr_t sealedHeap() const { return second() - seed(first()); }

    uint64_t words[2];

private:
    uint64_t seed(uint64_t first) const
    {
        return (first + address()) * 0x9E3779B97F4A7C15 ^ 0xA5C39D17E42B680F;
    }
    uint64_t sealFor(const CrtHeap* heap, uint64_t first) const
    {
        return seed(first) + reinterpret_cast<uintptr_t>(heap);
    }
};
