#include "runtime/core/freetree.hpp"

// words[0]: link to the left, upper part of the size, state. words[1]: link to the right, lower
// part of the size. Sizes count granules. This way a free block of a single granule is a node as
// well.
enum : uint64_t {
    LINK_SHIFT = 17, // an address has 47 bits, the lowest 4 of them zero
    BELOW_LINK = (1 << 21) - 1,
    STATE_BITS = 4,
    UPPER_SIZE = BELOW_LINK >> STATE_BITS,
};

void FreeTree::aim(Link& link, const Block* block)
{
    link = reinterpret_cast<uintptr_t>(block) << LINK_SHIFT | (link & BELOW_LINK);
}

size_t FreeTree::sizeOf(const Block* block)
{
    uint64_t upper = block->words[0] >> STATE_BITS & UPPER_SIZE;
    return (upper << 21 | (block->words[1] & BELOW_LINK)) * GRANULE;
}

void FreeTree::setSize(Block* block, size_t size, BlockState state)
{
    size_t granules = size / GRANULE;
    block->words[0] = granules >> 21 << STATE_BITS | state;
    block->words[1] = granules & BELOW_LINK;
}

void FreeTree::markUsedBefore(Block* block)
{
    constexpr uint64_t stateBits = (1 << STATE_BITS) - 1;
    block->words[0] = (block->words[0] & ~stateBits) | BLOCK_FREE;
}

const Block* FreeTree::lower(const Block* block) { return target(block->words[0]); }
const Block* FreeTree::higher(const Block* block) { return target(block->words[1]); }
const Block* FreeTree::root() const { return target(rootLink); }
size_t FreeTree::largest() const { return rootLink ? sizeOf(root()) : 0; }

// Among blocks of one size chance decides, or they would make a list instead of a tree.
inline bool FreeTree::outranks(const Block* one, const Block* other)
{
    if (!one || !other)
        return one;
    size_t size = sizeOf(one), otherSize = sizeOf(other);
    if (size != otherSize) [[likely]]
        return size > otherSize;
    return one->address() * 0x9E3779B97F4A7C15 > other->address() * 0x9E3779B97F4A7C15;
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

void FreeTree::unlink(Link& place)
{
    Block* block = target(place);
    join(place, target(block->words[0]), nullptr, target(block->words[1]));
}

FreeTree::Piece FreeTree::take(size_t size, size_t most)
{
    Link* place = &rootLink;
    Block* block = target(rootLink);
    for (Block* left; (left = target(block->words[0])) && sizeOf(left) >= size; block = left)
        place = &block->words[0];

    size_t whole = sizeOf(block);
    Block* rest = nullptr;
    if (whole > most) {
        rest = block->after(most);
        setSize(rest, whole - most, block->state());
        whole = most;
    }
    join(*place, target(block->words[0]), rest, target(block->words[1]));
    return {block, whole, block->state() == BLOCK_CLEAN};
}

void FreeTree::add(Block* block, size_t size, bool clean)
{
    Link* place = &rootLink;
    while (Block* other = target(*place)) {
        size_t otherSize = sizeOf(other);
        if (other->after(otherSize) == block)
            block = other;
        else if (block->after(size) != other) {
            place = &other->words[other < block];
            continue;
        }
        size += otherSize;
        clean = false;
        unlink(*place);
    }
    setSize(block, size, clean ? BLOCK_CLEAN : BLOCK_FREE);
    insert(block);
}

void FreeTree::insert(Block* block)
{
    Link* place = &rootLink;
    Block* other;
    while (outranks(other = target(*place), block))
        place = &other->words[other < block];
    aim(*place, block);

    // What was below the place is parted into lower and higher blocks.
    Link* sides[2] = {&block->words[0], &block->words[1]};
    while (other) {
        bool isLower = other < block;
        aim(*sides[!isLower], other);
        sides[!isLower] = &other->words[isLower];
        other = target(other->words[isLower]);
    }
    aim(*sides[0], nullptr);
    aim(*sides[1], nullptr);
}

void FreeTree::remove(Block* block)
{
    Link* place = &rootLink;
    while (target(*place) != block)
        place = &target(*place)->words[target(*place) < block];
    unlink(*place);
}
