#include "runtime/memory/freetree.hpp"
#include "platform/kernel/memory.h"

void FreeTree::write(const FreePiece& piece)
{
    size_t granules = piece.size / GRANULE;
    piece.block->words[0] =
        granules >> 21 << Block::STATE_WIDTH | (piece.clean ? BLOCK_CLEAN : BLOCK_FREE);
    piece.block->words[1] = granules & BELOW_PACKED;
    if (piece.size > GRANULE)
        markOf(piece.block) = markFor(piece.size);
}

void FreeTree::fill(Block* block, int byte)
{
    const size_t size = sizeOf(block), largest = largestIn(block);
    __builtin_memset(block->memory(), byte, size - sizeof *block);
    block->words[0] = (block->words[0] & ~uint64_t(Block::STATE_BITS)) | BLOCK_FREE;
    if (size > GRANULE)
        markOf(block) = markFor(largest);
}

size_t FreeTree::findLargest(const Block* top)
{
    const size_t lower = largestIn(below(top)), higher = largestIn(above(top));
    const size_t most = lower > higher ? lower : higher, own = sizeOf(top);
    return own > most ? own : most;
}

// A mark that was written over stays, for checks to find.
void FreeTree::note(Block* top, size_t largest)
{
    if (readMark(top))
        markOf(top) = markFor(largest);
}

void FreeTree::noteGain(Block* top, const Block* added)
{
    if (const size_t size = largestIn(added); size > largestIn(top))
        note(top, size);
}

void FreeTree::noteLoss(Block* top)
{
    if (largestIn(top) > sizeOf(top))
        note(top, findLargest(top));
}

FreePiece FreeTree::take(Link& place, size_t size, size_t most)
{
    Block* top = target(place);
    const bool isBelow = largestIn(below(top)) >= size;
    if (!isBelow && sizeOf(top) >= size)
        return cut(place, most);
    FreePiece piece = take(top->words[!isBelow], size, most);
    if (largestIn(top) == sizeOf(piece.block)) // else it is another's
        noteLoss(top);
    return piece;
}

FreePiece FreeTree::cut(Link& place, size_t most)
{
    Block *block = target(place), *rest = nullptr;
    FreePiece piece = {block, sizeOf(block), block->state() == BLOCK_CLEAN};
    if (piece.size > most) {
        rest = block->after(most);
        write({rest, piece.size - most, piece.clean});
        piece.size = most;
    }
    join(place, below(block), rest, above(block));
    if (piece.clean)
        markOf(block) = 0;
    return piece;
}

void FreeTree::remove(Link& place, Block* block)
{
    Block* top = target(place);
    if (top == block) {
        join(place, below(block), nullptr, above(block));
        return;
    }
    remove(sideOf(top, block), block);
    noteLoss(top);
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
        join(*place, below(other), nullptr, above(other));
    }
    write(piece);
    insert(piece.block);
}

// Chance decides, so the tree stays balanced, in whatever order sizes and addresses come. It lies
// in a block's end, which stays the same when its start is taken.
bool FreeTree::outranks(const Block* one, const Block* other)
{
    if (!one || !other)
        return one;
    const size_t size = sizeOf(one), otherSize = sizeOf(other);
    if ((size == GRANULE) != (otherSize == GRANULE))
        return otherSize == GRANULE;
    auto chance = [](const Block* end) {
        return __builtin_bswap64(end->address() * SCATTER) * SCATTER;
    };
    return chance(one->after(size)) > chance(other->after(otherSize));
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
        noteGain(top, sides[!larger]);
        noteGain(top, middle);
        aim(*place, top);
        place = &top->words[!larger];
        sides[larger] = target(*place);
    }
    if (!middle) {
        aim(*place, sides[0] ? sides[0] : sides[1]);
        return;
    }
    noteGain(middle, sides[0]);
    noteGain(middle, sides[1]);
    aim(*place, middle);
    aim(middle->words[0], sides[0]);
    aim(middle->words[1], sides[1]);
}

void FreeTree::insert(Block* block)
{
    Link* place = &root;
    Block* other;
    while (outranks(other = target(*place), block)) {
        noteGain(other, block);
        place = &sideOf(other, block);
    }
    noteGain(block, other);
    aim(*place, block);
    part(other, block, block->words[0], block->words[1]);
}

// Makes two trees of one: what lies below a block, and above it.
void FreeTree::part(Block* top, const Block* middle, Link& lower, Link& higher)
{
    if (!top) {
        aim(lower, nullptr);
        aim(higher, nullptr);
        return;
    }
    if (top < middle) {
        aim(lower, top);
        part(above(top), middle, top->words[1], higher);
    } else {
        aim(higher, top);
        part(below(top), middle, lower, top->words[0]);
    }
    noteLoss(top);
}

void FreeTree::discardPages(Block* top)
{
    // The next thread takes the heap of one that ends: new pages cost more than a short thread.
    constexpr size_t LARGE = 1 << 20;
    if (largestIn(top) < LARGE)
        return;
    if (const size_t size = sizeOf(top); size >= LARGE)
        discardMemory(top + 2, size - 3 * sizeof *top); // its header and marks stay
    discardPages(below(top));
    discardPages(above(top));
}
