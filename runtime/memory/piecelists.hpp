// Free pieces no larger than small blocks, by size. The smallest that will do is found at once.
#pragma once
#include "runtime/memory/heapblock.hpp"

// With room for a buffer of 4096 bytes.
constexpr size_t LARGEST_SMALL = blockSizeFor(4096);
constexpr size_t SMALL_SIZES = LARGEST_SMALL / GRANULE + 1;

class PieceLists
{
public:
    void add(Block* piece, size_t size)
    {
        size_t granules = size / GRANULE;
        piece->keepAtHand(size, lists[granules]);
        piece->mark(size);
        lists[granules] = piece;
        used[granules / 64] |= uint64_t(1) << granules % 64;
        sum += size;
    }

    // Null when there is none of this size or more.
    Block* take(size_t size)
    {
        size_t granules = size / GRANULE, word = granules / 64;
        uint64_t bits = used[word] & ~uint64_t(0) << granules % 64;
        while (!bits) {
            if (++word == WORDS)
                return nullptr;
            bits = used[word];
        }
        granules = word * 64 + __builtin_ctzl(bits);
        Block* piece = lists[granules];
        lists[granules] = piece->nextAtHand();
        if (!lists[granules])
            used[word] &= ~(bits & -bits);
        piece->keepAtHand(granules * GRANULE, nullptr); // in case it was written over
        sum -= granules * GRANULE;
        return piece;
    }

    size_t bytes() const { return sum; }
    Block* const* begin() const { return lists; }
    Block* const* end() const { return lists + SMALL_SIZES; }

private:
    static constexpr size_t WORDS = SMALL_SIZES / 64 + 1;
    Block* lists[SMALL_SIZES] = {}; // by the number of granules
    uint64_t used[WORDS] = {};      // a bit for each list that is not empty
    size_t sum = 0;
};
