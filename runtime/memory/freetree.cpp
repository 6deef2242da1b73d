#include "runtime/memory/freetree.hpp"
#include "platform/kernel/memory.h"

void FreeTree::write(const FreePiece& piece)
{
    size_t granules = piece.size / GRANULE;
    piece.block->words[0] =
        granules >> 21 << Block::STATE_WIDTH | (piece.clean ? BLOCK_CLEAN : BLOCK_FREE);
    piece.block->words[1] = granules & BELOW_PACKED;
    if (!piece.clean)
        piece.block->mark(piece.size);
}

FreePiece FreeTree::take(size_t size, size_t most)
{
    Link* place = &root;
    Block* block = top();
    for (Block* left; (left = below(block)) && sizeOf(left) >= size; block = left)
        place = &block->words[0];

    FreePiece piece = {block, sizeOf(block), block->state() == BLOCK_CLEAN};
    Block *left = below(block), *right = above(block), *rest = nullptr;
    if (piece.size > most) {
        rest = block->after(most);
        write({rest, piece.size - most, piece.clean});
        piece.size = most;
    }
    join(*place, left, rest, right);
    return piece;
}

void FreeTree::add(Block* block, size_t size, bool clean)
{
    FreePiece piece = {block, size, clean};
    Link* place = &root;
    while (Block* other = target(*place)) {
        size_t otherSize = sizeOf(other);
        bool isBefore = other->after(otherSize) == piece.block;
        if (!isBefore && piece.block->after(piece.size) != other) {
            place = &sideOf(other, piece.block);
            continue;
        }
        // Only the first block's header is left out of what is clean.
        piece.clean = piece.clean && isBefore && other->state() == BLOCK_CLEAN;
        piece.size += otherSize;
        if (isBefore)
            piece.block = other;
        unlink(*place);
    }
    write(piece);
    insert(piece.block);
}

void FreeTree::remove(Block* block)
{
    Link* place = &root;
    while (target(*place) != block)
        place = &sideOf(target(*place), block);
    unlink(*place);
}

// Among blocks of one size chance decides, or they would make a list instead of a tree.
bool FreeTree::outranks(const Block* one, const Block* other)
{
    if (!one || !other)
        return one;
    size_t size = sizeOf(one), otherSize = sizeOf(other);
    if (size != otherSize) [[likely]]
        return size > otherSize;
    constexpr uint64_t SCATTER = 0x9E3779B97F4A7C15;
    return one->address() * SCATTER > other->address() * SCATTER;
}

// Makes one tree of two and a block between them, or none.
void FreeTree::join(Link& first, Block* left, Block* middle, Block* right)
{
    Link* place = &first;
    Block* sides[2] = {left, right};
    while (middle ? sides[0] || sides[1] : sides[0] && sides[1]) {
        bool larger = outranks(sides[1], sides[0]);
        Block* top = sides[larger];
        if (middle && !outranks(top, middle))
            break;
        aim(*place, top);
        place = &top->words[!larger];
        sides[larger] = target(*place);
    }
    if (!middle) {
        aim(*place, sides[0] ? sides[0] : sides[1]);
        return;
    }
    aim(*place, middle);
    aim(middle->words[0], sides[0]);
    aim(middle->words[1], sides[1]);
}

void FreeTree::insert(Block* block)
{
    Link* place = &root;
    Block* other;
    while (outranks(other = target(*place), block))
        place = &sideOf(other, block);
    aim(*place, block);

    // What was below the place is parted into lower and higher blocks.
    Link* sides[2] = {&block->words[0], &block->words[1]};
    while (other) {
        bool isLower = other < block;
        aim(*sides[!isLower], other);
        sides[!isLower] = &other->words[isLower];
        other = target(*sides[!isLower]);
    }
    aim(*sides[0], nullptr);
    aim(*sides[1], nullptr);
}

void FreeTree::discardPages(Block* top)
{
    // The next thread takes the heap of one that ends: new pages cost more than a short thread.
    constexpr size_t LARGE = 1 << 20;
    if (!top || sizeOf(top) < LARGE)
        return;
    discardMemory(top + 2, sizeOf(top) - 2 * sizeof *top); // its header and mark stay
    discardPages(below(top));
    discardPages(above(top));
}
