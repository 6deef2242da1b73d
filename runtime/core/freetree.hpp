// The free blocks of a heap, with the nodes of the tree in the headers of the blocks themselves. So
// it needs no other memory, and works for every process that shares a heap.
#pragma once
#include "runtime/core/addresstree.hpp"

// words[0]: link to the lower blocks, upper part of the size, state. words[1]: link to the higher
// ones, lower part of the size. Sizes count granules. This way a block of one granule is a node
// too.
struct NodesInBlocks
{
    using Node = Block;
    using Link = uint64_t; // an address in the upper 43 bits

    static constexpr int ADDRESS_SHIFT = 17; // it has 47 bits, the lowest 4 of them zero
    static constexpr uint64_t BELOW_LINK = (1 << 21) - 1;

    static Block* target(Link link) { return Block::at(link >> 21 << 4); }
    static void aim(Link& link, const Block* block)
    {
        link = reinterpret_cast<uintptr_t>(block) << ADDRESS_SHIFT | (link & BELOW_LINK);
    }
    static Link* links(Block* block) { return block->words; }

    static Block* start(Block* block) { return block; }
    static const Block* start(const Block* block) { return block; }
    static size_t size(const Block* block)
    {
        uint64_t upper = (block->words[0] & BELOW_LINK) >> Block::STATE_WIDTH;
        return (upper << 21 | (block->words[1] & BELOW_LINK)) * GRANULE;
    }
    static bool isClean(const Block* block) { return block->state() == BLOCK_CLEAN; }

    static Block* make(const FreePiece& piece)
    {
        size_t granules = piece.size / GRANULE;
        piece.block->words[0] =
            granules >> 21 << Block::STATE_WIDTH | (piece.clean ? BLOCK_CLEAN : BLOCK_FREE);
        piece.block->words[1] = granules & BELOW_LINK;
        return piece.block;
    }
    static Block* renew(Block*, const FreePiece& piece) { return make(piece); }
    static void drop(Block*) {}
};

class FreeTree : public AddressTree<NodesInBlocks>
{
public:
    static size_t sizeOf(const Block* block) { return size(block); }
    static void markUsedBefore(Block* block) // no longer clean
    {
        block->words[0] = (block->words[0] & ~uint64_t(Block::STATE_BITS)) | BLOCK_FREE;
    }

    // For checks, which trust no link: the way down to a block.
    Block* top() const { return target(root); }
    static Block* towards(Block* block, const Block* wanted)
    {
        return target(sideOf(block, wanted));
    }
};
