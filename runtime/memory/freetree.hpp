// The free blocks of a heap, ordered by address from left to right. Each knows the largest size
// from itself on down, so one way through the tree leads to the lowest that is large enough.
//
// The nodes lie in the blocks themselves. So the tree needs no other memory, and works for every
// process that shares a heap.
#pragma once
#include "runtime/memory/heapblock.hpp"

struct FreePiece
{
    Block* block;
    size_t size;
    bool clean; // all zero behind the block's header
};

class FreeTree
{
public:
    size_t largest() const { return largestIn(top()); }

    // From the lowest block of at least this size: as much as it has, up to the most. Not to be
    // called when there is none.
    FreePiece take(size_t size, size_t most) { return take(root, size, most); }
    // Merges the block with free neighbours.
    void add(Block* block, size_t size, bool clean = false);
    void remove(Block* block) { remove(root, block); }

    // Gives back what the pages of large blocks hold.
    void discardPages() const { discardPages(top()); }

    static size_t sizeOf(const Block* block)
    {
        uint64_t upper = (block->words[0] & BELOW_PACKED) >> Block::STATE_WIDTH;
        return (upper << 21 | (block->words[1] & BELOW_PACKED)) * GRANULE;
    }
    // Writes a byte all over a block, which is no longer clean then.
    static void fill(Block* block, int byte);
    // False when the program has written into the block after it was freed.
    static bool isMarked(const Block* block)
    {
        return sizeOf(block) == GRANULE || markOf(block) == markFor(findLargest(block));
    }

    // For checks, which trust no link: the way down to a block.
    Block* top() const { return target(root); }
    static Block* below(const Block* block) { return target(block->words[0]); }
    static Block* above(const Block* block) { return target(block->words[1]); }
    static Block* towards(Block* block, const Block* wanted)
    {
        return target(sideOf(block, wanted));
    }

private:
    // words[0]: link to the lower blocks, upper part of the size, state. words[1]: link to the
    // higher ones, lower part of the size. Sizes count granules. This way a block of one granule is
    // a node too.
    using Link = uint64_t;
    static Block* target(Link link) { return Block::at(unpack(link)); }
    static void aim(Link& link, const Block* block)
    {
        link = pack(reinterpret_cast<uintptr_t>(block), link & BELOW_PACKED);
    }
    // The link behind which the other block is.
    static Link& sideOf(Block* block, const Block* other) { return block->words[block < other]; }

    // The largest size from a block on down is its mark, where the program's bytes began. A block
    // of one granule has no room for it, and only others of one granule below.
    static uint64_t& markOf(Block* block) { return block[1].words[0]; }
    static uint64_t markOf(const Block* block) { return block[1].words[0]; }
    static uint64_t markFor(size_t largest) { return (largest + 1) * SCATTER; }
    // 0 when the program has written there.
    static size_t readMark(const Block* block)
    {
        constexpr uint64_t SIZES = (uint64_t(1) << 42) - GRANULE;
        const size_t largest = markOf(block) * GATHER - 1;
        return largest & ~SIZES ? 0 : largest;
    }
    static size_t largestIn(const Block* top)
    {
        if (!top || sizeOf(top) == GRANULE)
            return top ? GRANULE : 0;
        const size_t largest = readMark(top);
        return largest ? largest : findLargest(top);
    }
    static size_t findLargest(const Block* top);
    static void note(Block* top, size_t largest);
    static void noteGain(Block* top, const Block* added); // below it
    static void noteLoss(Block* top);

    static void write(const FreePiece& piece);
    static bool outranks(const Block* one, const Block* other);
    static void join(Link& first, Block* left, Block* middle, Block* right);
    static void part(Block* top, const Block* middle, Link& lower, Link& higher);
    static FreePiece take(Link& place, size_t size, size_t most);
    static FreePiece cut(Link& place, size_t most);
    static void remove(Link& place, Block* block);
    static void discardPages(Block* top);
    void insert(Block* block);

    Link root = 0;
};
