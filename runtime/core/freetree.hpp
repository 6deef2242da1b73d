// A heap's free blocks, ordered by address from left to right and by size from the root down. So
// the largest is at the root, and the lowest that is large enough is found by going left.
#pragma once
#include "runtime/core/heapblock.hpp"

class FreeTree
{
public:
    struct Piece
    {
        Block* block;
        size_t size;
        bool clean;
    };

    size_t largest() const;

    // From the lowest block of at least this size: as much as it has, up to the most. Not to be called
    // when there is none.
    Piece take(size_t size, size_t most);

    // Merges the block with free neighbours.
    void add(Block* block, size_t size, bool clean = false);
    void remove(Block* block);

    static void markUsedBefore(Block* block); // no longer clean
    static size_t sizeOf(const Block* block);
    static const Block* lower(const Block* block);
    static const Block* higher(const Block* block);
    const Block* root() const;

private:
    // An address in the upper 43 bits. What is below them belongs to the block that holds the link.
    using Link = uint64_t;
    static Block* target(Link link) { return Block::at(link >> 21 << 4); }
    static void aim(Link& link, const Block* block);
    static void setSize(Block* block, size_t size, BlockState state);
    static bool outranks(const Block* one, const Block* other);
    static void join(Link& place, Block* left, Block* middle, Block* right);
    static void unlink(Link& place);
    void insert(Block* block);

    Link rootLink;
};
