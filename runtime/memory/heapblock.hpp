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

// What a large block takes that has grown. Up to there it can go on growing where it is.
constexpr size_t roomySizeFor(size_t request)
{
    size_t size = blockSizeFor(request);
    size_t step = size_t(1) << (62 - __builtin_clzl(size));
    return (size + step - 1) & ~(step - 1);
}

// An address, or a size, in the upper 43 bits of a word: both are whole granules, and addresses
// have 47 bits. The 21 bits below are free for other uses.
constexpr uint64_t BELOW_PACKED = (1 << 21) - 1;
constexpr uint64_t unpack(uint64_t word) { return word >> 21 << 4; }
constexpr uint64_t pack(uint64_t value, uint64_t below) { return value << 17 | below; }

// Multiplying by one undoes the other. So a byte written over changes many bits of what is read.
constexpr uint64_t SCATTER = 0xD6E8FEB86659FD93, GATHER = 0xCFEE444D8B59A89B;
static_assert(SCATTER * GATHER == 1);

enum BlockState : uint64_t {
    BLOCK_FREE = 1,
    BLOCK_CLEAN,    // free, and every byte behind the header is zero
    BLOCK_AT_HAND,  // kept by a thread or a pool for the next request of its size
    BLOCK_ON_WAY,   // changes its request, or goes back to the thread that it came from
    BLOCK_USED,     // the program's
    BLOCK_ROOMY,    // the program's; takes more than was asked for
    BLOCK_SEGMENT,  // the program's; takes its whole segment, whatever was asked for
    BLOCK_DEBUG,    // holds a debug record with the program's bytes behind it
    BLOCK_DEBUGGED, // the inner header of such a block, the one that the program's pointer shows
    BLOCK_PIECE,    // free, and in a thread's lists, see piecelists.hpp
    BLOCK_JOINED,   // no longer one: a part of the free block before it
};

// A used block's words are {request, state} and a seal made from these, the block's address and its
// heap. Whatever was not handed out by a heap, or was freed, or has been written over, has no seal.
// A block at hand has {size, state} and the next one of its list.
// The words of a free block are links of the free tree, see freetree.hpp.
//
// A walk may look at a block while its thread takes or frees it. So a seal is written before the
// state that needs it, and the state is taken away before the seal.
struct Block
{
    static Block* at(uintptr_t address) { return reinterpret_cast<Block*>(address); }
    static Block* of(const void* memory)
    {
        return at(reinterpret_cast<uintptr_t>(memory) - sizeof(Block));
    }
    uintptr_t address() const { return reinterpret_cast<uintptr_t>(this); }
    Block* after(size_t bytes) const { return at(address() + bytes); }
    void* memory() { return this + 1; }

    uint64_t first() const { return __atomic_load_n(&words[0], __ATOMIC_ACQUIRE); }
    uint64_t second() const { return __atomic_load_n(&words[1], __ATOMIC_ACQUIRE); }
    BlockState state() const { return BlockState(first() & STATE_BITS); }
    size_t number() const { return first() >> STATE_WIDTH; }
    bool isFree() const { return state() == BLOCK_FREE || state() == BLOCK_CLEAN; }
    bool isOfProgram() const
    {
        constexpr uint64_t states =
            1 << BLOCK_USED | 1 << BLOCK_ROOMY | 1 << BLOCK_SEGMENT | 1 << BLOCK_DEBUGGED;
        return states >> state() & 1;
    }

    // Must not be in use.
    void use(const CrtHeap* heap, size_t request, BlockState state = BLOCK_USED)
    {
        uint64_t first = request << STATE_WIDTH | state;
        __atomic_store_n(&words[1], sealFor(heap, first), __ATOMIC_RELEASE);
        __atomic_store_n(&words[0], first, __ATOMIC_RELEASE);
    }
    void keepAtHand(size_t size, Block* next, BlockState state = BLOCK_AT_HAND)
    {
        __atomic_store_n(&words[0], size << STATE_WIDTH | state, __ATOMIC_RELEASE);
        __atomic_store_n(&words[1], reinterpret_cast<uintptr_t>(next), __ATOMIC_RELEASE);
    }
    // What a freed block holds where the program's bytes began shows whether it still writes there.
    // A block of one granule has only its words.
    void mark(size_t size)
    {
        if (size > GRANULE)
            this[1].words[0] = FREED;
    }
    bool isMarked(size_t size) const { return size <= GRANULE || this[1].words[0] == FREED; }

    void join() { __atomic_store_n(&words[0], BLOCK_JOINED, __ATOMIC_RELEASE); }

    bool isAtHand() const { return state() == BLOCK_AT_HAND && isMarked(number()); }
    Block* nextAtHand() const { return at(second()); }

    bool belongsTo(const CrtHeap* heap) const { return isSealed(heap, first(), second()); }
    bool isSealed(const CrtHeap* heap, uint64_t first, uint64_t second) const
    {
        return second == sealFor(heap, first);
    }
    // The heap that the seal names. For a block without one it is hardly ever an address.
    uintptr_t sealedHeap() const { return (second() - seed(first())) * GATHER; }

    enum : uint64_t { STATE_WIDTH = 4, STATE_BITS = 15 };
    uint64_t words[2];

private:
    static constexpr uint64_t FREED = 0xDDDDDDDDDDDDDDDD;

    uint64_t seed(uint64_t first) const
    {
        return (first + address()) * 0x9E3779B97F4A7C15 ^ 0xA5C39D17E42B680F;
    }
    uint64_t sealFor(const CrtHeap* heap, uint64_t first) const
    {
        return seed(first) + reinterpret_cast<uintptr_t>(heap) * SCATTER;
    }
};
