// Prints a table for all 16-bit numbers in two steps: the index tells which block of 256 values
// serves for a high byte. Equal blocks are written once. Block 0 stands for blocks without anything
// to say.
#pragma once
#include <array>
#include <cstdint>
#include <cstdio>
#include <map>

template <class ValueOf, class SaysNothing>
void printBlocks(const char* name, const char* type, ValueOf valueOf, SaysNothing saysNothing)
{
    std::map<std::array<uint32_t, 256>, int> known;
    std::array<int, 256> index;
    std::printf("static constexpr %s %sBlocks[] = {\n", type, name);
    auto print = [](const std::array<uint32_t, 256>& block) {
        for (uint32_t value : block)
            std::printf("%u,", value);
        std::printf("\n");
    };
    print({});
    for (int high = 0; high < 256; ++high) {
        std::array<uint32_t, 256> block;
        bool isNeeded = false;
        for (int low = 0; low < 256; ++low) {
            uint32_t character = high << 8 | low;
            block[low] = valueOf(character);
            isNeeded |= !saysNothing(character, block[low]);
        }
        index[high] = 0;
        if (!isNeeded)
            continue;
        auto [place, isNew] = known.try_emplace(block, known.size() + 1);
        index[high] = place->second;
        if (isNew)
            print(block);
    }
    std::printf("};\nstatic constexpr uint8_t %sIndex[] = {", name);
    for (int block : index)
        std::printf("%d,", block);
    std::printf("};\n");
}
