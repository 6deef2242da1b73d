/*
 * Takes, commits and frees blocks of memory, and shows by writing into them that one use leaves no
 * traces for the next. The tests don't depend on each other. They hold the layer to blocks that
 * begin on a page, come filled with zeros, and are known to DosFreeMem by their first address
 * until they are freed.
 */
#include "platform/kernel/memory.h"
#include "check.h"
#include <algorithm>
#include <cstring>

static bool isZero(const void* memory, size_t size)
{
    auto* bytes = static_cast<const char*>(memory);
    return std::all_of(bytes, bytes + size, [](char byte) { return byte == 0; });
}

constexpr uint32_t ORDINARY = MEMORY_READ | MEMORY_WRITE | MEMORY_COMMIT;

TEST("fresh memory is whole pages of zeros, whoever used it before")
{
    for (size_t size : {1, 512, 4096, 65536, 63005}) {
        check::Case row(size);
        for (int round = 0; round < 3; ++round) {
            void* block;
            CHECK_EQUAL(DosAllocMem(&block, size, ORDINARY), NO_ERROR);
            size_t whole = (size + 4095) / 4096 * 4096;
            CHECK_EQUAL(reinterpret_cast<uintptr_t>(block) % 4096, 0);
            CHECK(isZero(block, whole));
            // This filling would show up in the next round if the memory came back unwiped.
            std::memset(block, 0xAA, whole);
            CHECK_EQUAL(DosFreeMem(block), NO_ERROR);
            CHECK_EQUAL(DosFreeMem(block), ERROR_INVALID_ADDRESS);
        }
    }
}

TEST("a reserved range is committed part by part")
{
    void* block;
    CHECK_EQUAL(DosAllocMem(&block, 266240, MEMORY_READ | MEMORY_WRITE), NO_ERROR);
    char* page = static_cast<char*>(block) + 40 * 4096;
    CHECK_EQUAL(DosSetMem(page, 4096, ORDINARY), NO_ERROR);
    CHECK(isZero(page, 4096));
    page[4095] = 1;
    CHECK_EQUAL(DosFreeMem(block), NO_ERROR);
}

TEST("many blocks are told apart, in whatever order they go")
{
    constexpr int COUNT = 2000;
    static void* blocks[COUNT];
    for (int i = 0; i < COUNT; ++i) {
        CHECK_EQUAL(DosAllocMem(&blocks[i], 4096 * (1 + i % 3), ORDINARY), NO_ERROR);
        *static_cast<int*>(blocks[i]) = i;
    }
    for (int i = 0; i < COUNT; ++i) {
        // 7 and 2000 have no common factor, so this walks over each block once, out of order.
        void* block = blocks[i * 7 % COUNT];
        CHECK_EQUAL(*static_cast<int*>(block), i * 7 % COUNT);
        CHECK_EQUAL(DosFreeMem(block), NO_ERROR);
    }
}
