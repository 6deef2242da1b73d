/*
 * Puts heaps under a long random mix of allocating, resizing and freeing, and keeps a record of
 * every block's size and fill byte beside them. Each step picks a slot, verifies its block against
 * the record, then changes both. Damage to a block is only remembered in a flag, which the test
 * reads after freeing everything, while the heap's own check runs every thousand steps. The same
 * seed drives a private heap and then the regular one.
 */
#include "check.h"
#include "platform/kernel/threads.h"
#include <malloc.h>
#include <process.h>
#include <stdint.h>
#include <stdlib.h>
#include <string.h>

// A linear congruential generator: the same seed gives the same requests on every run, so a
// failure can be repeated.
class Random
{
public:
    explicit Random(uint32_t seed) : state(seed) {}
    uint32_t below(uint32_t limit)
    {
        state = state * 6364136223846793005 + 1442695040888963407;
        // The low bits of such a generator repeat after short periods, so only the upper 31 are
        // used. The limit must not be 0.
        return (state >> 33) % limit;
    }

private:
    uint64_t state;
};

// A heap over a piece of memory of its own, as programs make them.
class OwnHeap
{
public:
    explicit OwnHeap(size_t size, unsigned kind = _UHEAP_REGULAR)
        : memory(malloc(size)), heap(_ucreate(memory, size, 0, kind, nullptr, nullptr))
    {}
    ~OwnHeap()
    {
        // The heap lies in the memory, so it has to be destroyed before the memory is given back.
        _udestroy(heap, 1);
        free(memory);
    }
    OwnHeap(const OwnHeap&) = delete;
    operator CrtHeap*() const { return heap; }
    _ustats_t statistics() const
    {
        _ustats_t statistics;
        _ustats(heap, &statistics);
        return statistics;
    }

private:
    // Has to stay in front of heap: members are initialized in the order of declaration, and
    // _ucreate needs this pointer.
    void* memory;
    CrtHeap* heap;
};

// What a program knows about its blocks: each holds its own pattern to the last byte.
class Blocks
{
public:
    enum : size_t { COUNT = 500 };

    explicit Blocks(uint32_t seed) : random(seed) {}

    void step(CrtHeap* heap)
    {
        Known& known = all[random.below(COUNT)];
        check(known);
        uint32_t action = random.below(10);
        // Nineteen times out of twenty the size is 1 to 300, otherwise 1 to 20000.
        size_t size = 1 + random.below(random.below(20) ? 300 : 20000);
        if (!known.bytes) {
            known.bytes =
                static_cast<uint8_t*>(action < 2 ? _ucalloc(heap, 1, size) : _umalloc(heap, size));
            for (size_t i = 0; action < 2 && known.bytes && i < size; ++i)
                if (known.bytes[i])
                    damaged = true;
        } else if (action < 4) {
            void* moved = realloc(known.bytes, size);
            // A failed realloc leaves the old block as it was, so the record stays valid too.
            if (!moved)
                return;
            known.bytes = static_cast<uint8_t*>(moved);
            // Only the part common to both sizes must have survived: growing from 100 to 300
            // bytes, or shrinking from 300 to 100, checks 100.
            check({known.bytes, known.size < size ? known.size : size, known.pattern});
        } else {
            free(known.bytes);
            known = {};
            return;
        }
        // After a failed allocation the slot counts as empty, and size 0 keeps later checks from
        // reading through the null pointer.
        known.size = known.bytes ? size : 0;
        // The pattern is 1 to 255, so zeroed memory cannot pass for a block's contents.
        known.pattern = random.below(255) + 1;
        memset(known.bytes, known.pattern, known.size);
        if (known.bytes && _msize(known.bytes) != size)
            damaged = true;
    }

    void freeAll()
    {
        for (Known& known : all) {
            check(known);
            free(known.bytes);
            known = {};
        }
    }

    bool damaged = false;

private:
    struct Known
    {
        uint8_t* bytes;
        size_t size;
        int pattern;
    };
    void check(const Known& known)
    {
        // Blocks must lie on multiples of 16; an empty slot's null pointer passes as well.
        if (reinterpret_cast<uintptr_t>(known.bytes) % 16)
            damaged = true;
        for (size_t i = 0; i < known.size; ++i)
            if (known.bytes[i] != known.pattern)
                damaged = true;
    }

    Known all[COUNT] = {};
    Random random;
};

TEST("a million random requests leave every block and the heap as they should be")
{
    OwnHeap own(600'000);
    CrtHeap* heaps[] = {own, _reg_heap};
    for (CrtHeap* heap : heaps) {
        Blocks blocks(1);
        for (int i = 0; i < 500'000; ++i) {
            blocks.step(heap);
            if (i % 1000 == 0 && _uheapchk(heap) != _UHEAP_SOUND) {
                // A string literal is never null, so its negation is false and the check fails
                // here in any case.
                CHECK(!"sound");
                return;
            }
        }
        blocks.freeAll();
        CHECK(!blocks.damaged);
        CHECK_EQUAL(_uheapchk(heap), _UHEAP_SOUND);
    }
    CHECK_EQUAL(own.statistics()._used, 0);
    // One free piece as large as the whole heap shows that all freed neighbours were joined again.
    CHECK_EQUAL(own.statistics()._largest_free, own.statistics()._total);
}
