// A set of collating weights in a program. Of its 256 blocks with a bit for each of 256 weights
// most are the same, so each is there once, and an index tells which one serves.
#pragma once
#include "runtime/regex/regexprogram.hpp"
#include <string.h>

struct WeightSet
{
    static constexpr int BLOCKS = 256;
    static constexpr size_t WHOLE = size_t{BLOCKS} * BYTESET_SIZE; // bytes when nothing is left out
    using Block = uint8_t[BYTESET_SIZE];

    uint8_t index[BLOCKS];
    uint8_t last; // block
    Block blocks[BLOCKS];

    static const WeightSet& at(const uint8_t* operand)
    {
        return *reinterpret_cast<const WeightSet*>(operand);
    }
    size_t size() const { return offsetof(WeightSet, blocks) + (last + 1) * sizeof(Block); }
    bool has(uint16_t weight) const { return hasBit(blocks[index[weight >> 8]], weight & 0xFF); }

    void set(const uint8_t* members)
    {
        int count = 0, same = 0;
        auto isSame = [&] { return memcmp(blocks[same], members, sizeof(Block)) == 0; };
        for (int i = 0; i < BLOCKS; ++i, members += sizeof(Block)) {
            if (i == 0 || !isSame()) { // mostly it is as the one before
                same = 0;
                while (same < count && !isSame())
                    ++same;
            }
            if (same == count)
                memcpy(blocks[count++], members, sizeof(Block));
            index[i] = same;
        }
        last = count - 1;
    }
};
