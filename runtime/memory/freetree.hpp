// The free blocks of a heap, with the nodes of the tree in the headers of the blocks themselves. So
// it needs no other memory, and works for every process that shares a heap.
#pragma once
#include "runtime/memory/addresstree.hpp"

// words[0]: link to the lower blocks, upper part of the size, state. words[1]: link to the higher
// ones, lower part of the size. Sizes count granules. This way a block of one granule is a node
// too.
struct NodesInBlocks
{
    using Node = Block;
    using Link = uint64_t;

    static Block* target(Link link) { return Block::at(unpack(link)); }
    static void aim(Link& link, const Block* block)
    {
        link = pack(reinterpret_cast<uintptr_t>(block), link & BELOW_PACKED);
    }
    static Link* links(Block* block) { return block->words; }

    static Block* start(Block* block) { return block; }
    static const Block* start(const Block* block) { return block; }
    static size_t size(const Block* block)
    {
        uint64_t upper = (block->words[0] & BELOW_PACKED) >> Block::STATE_WIDTH;
        return (upper << 21 | (block->words[1] & BELOW_PACKED)) * GRANULE;
    }
    static bool isClean(const Block* block) { return block->state() == BLOCK_CLEAN; }

    static Block* make(const FreePiece& piece)
    {
        size_t granules = piece.size / GRANULE;
        piece.block->words[0] =
            granules >> 21 << Block::STATE_WIDTH | (piece.clean ? BLOCK_CLEAN : BLOCK_FREE);
        piece.block->words[1] = granules & BELOW_PACKED;
        if (!piece.clean)
            piece.block->mark(piece.size);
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
        block->mark(size(block));
        block->words[0] = (block->words[0] & ~uint64_t(Block::STATE_BITS)) | BLOCK_FREE;
    }

    // For checks, which trust no link: the way down to a block.
    Block* top() const { return target(root); }
    using AddressTree::below, AddressTree::above;
    static Block* towards(Block* block, const Block* wanted)
    {
        return target(sideOf(block, wanted));
    }
};
