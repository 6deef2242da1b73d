// The free blocks of a heap, ordered by address from left to right and by size from the root down.
// So the largest is at the root, and the lowest that is large enough is found by going left.
//
// The nodes lie in the headers of the blocks themselves. So the tree needs no other memory, and
// works for every process that shares a heap.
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
    size_t largest() const { return root ? sizeOf(top()) : 0; }

    // From the lowest block of at least this size: as much as it has, up to the most. Not to be
    // called when there is none.
    FreePiece take(size_t size, size_t most);
    // Merges the block with free neighbours.
    void add(Block* block, size_t size, bool clean = false);
    void remove(Block* block);

    // Gives back what the pages of large blocks hold.
    void discardPages() const { discardPages(top()); }

    static size_t sizeOf(const Block* block)
    {
        uint64_t upper = (block->words[0] & BELOW_PACKED) >> Block::STATE_WIDTH;
        return (upper << 21 | (block->words[1] & BELOW_PACKED)) * GRANULE;
    }
    static void markUsedBefore(Block* block) // no longer clean
    {
        block->mark(sizeOf(block));
        block->words[0] = (block->words[0] & ~uint64_t(Block::STATE_BITS)) | BLOCK_FREE;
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

    static void write(const FreePiece& piece);
    static bool outranks(const Block* one, const Block* other);
    static void join(Link& first, Block* left, Block* middle, Block* right);
    static void unlink(Link& place)
    {
        join(place, below(target(place)), nullptr, above(target(place)));
    }
    static void discardPages(Block* top);
    void insert(Block* block);

    Link root = 0;
};
