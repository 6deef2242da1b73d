// Free pieces no larger than small blocks, by size. The smallest that will do is found at once, and
// so is the one that ends where a block begins.
#pragma once
#include "runtime/memory/heapblock.hpp"

// With room for a buffer of 4096 bytes.
constexpr size_t LARGEST_SMALL = blockSizeFor(4096);
constexpr size_t SMALL_SIZES = LARGEST_SMALL / GRANULE + 1;

// A piece's words are {the previous one of its list, size, state} and the next one. Its last word
// tells its size to the block behind. A single granule has room for no more than that, and is too
// small for any request, so it is in no list.
class PieceLists
{
public:
    void add(Block* piece, size_t size)
    {
        size_t granules = size / GRANULE;
        piece->words[0] = headerFor(granules);
        if (size > GRANULE) {
            link(piece, lists[granules]);
            lists[granules] = piece;
            used[granules / 64] |= uint64_t(1) << granules % 64;
        }
        seal(piece, size);
        sum += size;
    }

    // Answers its size.
    size_t remove(Block* piece)
    {
        size_t size = sizeOf(piece), granules = size / GRANULE;
        if (size > GRANULE) {
            Block *previous = previousOf(piece), *next = piece->nextAtHand();
            link(previous, next);
            if (!previous)
                replaceFirst(granules, next);
        }
        lastWord(piece->after(size)) = 0; // the program may leave it as it is
        sum -= size;
        return size;
    }

    // Null when there is none of this size or more.
    Block* find(size_t size)
    {
        size_t granules = size / GRANULE, word = granules / 64;
        uint64_t bits = used[word] & ~uint64_t(0) << granules % 64;
        for (;;) {
            while (!bits) {
                if (++word == WORDS)
                    return nullptr;
                bits = used[word];
            }
            granules = word * 64 + __builtin_ctzl(bits);
            if (lists[granules]->first() == headerFor(granules))
                return lists[granules];
            replaceFirst(granules, nullptr); // written over, as its links may be
            bits &= bits - 1;
        }
    }

    static size_t sizeOf(const Block* piece)
    {
        return ((piece->first() & BELOW_PACKED) >> Block::STATE_WIDTH) * GRANULE;
    }
    static bool isPiece(Block* block)
    {
        if (block->state() != BLOCK_PIECE)
            return false;
        size_t size = sizeOf(block);
        return size <= LARGEST_SMALL && block->isMarked(size) &&
               lastWord(block->after(size)) == sealFor(block->after(size), size);
    }
    static bool isBehind(const Block* other, const Block* piece)
    {
        return piece->state() == BLOCK_PIECE && previousOf(piece) == other;
    }
    // Writes a byte all over a piece.
    static void fill(Block* piece, int byte)
    {
        size_t size = sizeOf(piece);
        __builtin_memset(piece->memory(), byte, size - sizeof *piece);
        seal(piece, size);
    }

    // The piece that ends where a block begins, or null. What lies there may be the program's.
    __attribute__((no_sanitize("thread"))) static Block* before(Block* block)
    {
        size_t size = lastWord(block) * GATHER - seed(block);
        if (size - 1 >= LARGEST_SMALL)
            return nullptr;
        Block* piece = Block::at(block->address() - size);
        return isPiece(piece) && sizeOf(piece) == size ? piece : nullptr;
    }
    // The same for free blocks that are larger than pieces. It may be out of date.
    __attribute__((no_sanitize("thread"))) static bool isBehindLarge(Block* block)
    {
        return lastWord(block) == sealFor(block, 0);
    }
    static void sealLarge(Block* end) { lastWord(end) = sealFor(end, 0); }

    size_t largest() const
    {
        size_t granules = SMALL_SIZES - 1;
        while (granules && !lists[granules])
            --granules;
        return granules * GRANULE;
    }
    size_t bytes() const { return sum; }
    Block* const* begin() const { return lists; }
    Block* const* end() const { return lists + SMALL_SIZES; }

private:
    // Shows that nobody has written there since, and where the piece begins.
    static void seal(Block* piece, size_t size)
    {
        piece->mark(size);
        lastWord(piece->after(size)) = sealFor(piece->after(size), size);
    }
    // Of the first piece in a list.
    static uint64_t headerFor(size_t granules)
    {
        return granules << Block::STATE_WIDTH | BLOCK_PIECE;
    }
    static Block* previousOf(const Block* piece) { return Block::at(unpack(piece->first())); }
    static void link(Block* piece, Block* next)
    {
        if (piece)
            piece->words[1] = reinterpret_cast<uintptr_t>(next);
        if (next)
            next->words[0] =
                pack(reinterpret_cast<uintptr_t>(piece), next->words[0] & BELOW_PACKED);
    }
    void replaceFirst(size_t granules, Block* next)
    {
        lists[granules] = next;
        if (!next)
            used[granules / 64] &= ~(uint64_t(1) << granules % 64);
    }

    static uint64_t& lastWord(Block* end) { return (end - 1)->words[1]; }
    // Old seals stay in what the program gets. Where it writes over a part of one, or copies it to
    // another place, what is left tells no size that a piece can have.
    static uint64_t sealFor(const Block* end, size_t size) { return (seed(end) + size) * SCATTER; }
    static uint64_t seed(const Block* end) { return end->address() * SCATTER; }

    static constexpr size_t WORDS = SMALL_SIZES / 64 + 1;
    Block* lists[SMALL_SIZES] = {}; // by the number of granules
    uint64_t used[WORDS] = {};      // a bit for each list that is not empty
    size_t sum = 0;
};
