// Records that are known by a 32-bit number made of kind, generation and place. The generation
// changes when a record is freed, so a stale number finds nothing.
//
// Finding needs no lock; everything else is done under the owner's. In memory between processes a
// process may die at any moment: the order of the steps loses a place then, but never gives one
// out twice.
#pragma once
#include "platform/kernel/base/futex.h"
#include "platform/kernel/base/pages.h"
#include <cstddef>

enum HandleKind : uint32_t {
    PRIVATE_EVENT = 1,
    PRIVATE_MUTEX,
    SHARED_EVENT,
    NAMED_MUTEX,
    QUEUE,
    SHARED_MEMORY,
    // Only the layer itself sees these.
    QUEUE_ELEMENT,
    USE,
    PROCESS,
};

inline HandleKind kindOf(uint32_t handle) { return static_cast<HandleKind>(handle >> 28); }

template <class Record, HandleKind kind, uint32_t LIMIT>
class HandleTable
{
public:
    // The record is as its last user left it. Null when the table is full.
    Record* add(uint32_t* handle)
    {
        uint32_t place = firstFree ? firstFree.load() : highest + 1;
        if (place == LIMIT)
            return nullptr;
        Entry& entry = at(place);
        if (firstFree)
            firstFree = entry.nextFree.load();
        else if (commitMemory(&entry, sizeof entry))
            highest = place;
        else
            return nullptr;
        *handle = kind << 28 | ++entry.generation * LIMIT % KIND_STEP | place;
        entry.handle = *handle;
        return &entry.record;
    }

    Record* find(uint32_t handle)
    {
        Entry& entry = at(handle % LIMIT);
        bool isInUse = handle && entry.handle.load(std::memory_order_acquire) == handle;
        return isInUse ? &entry.record : nullptr;
    }

    void remove(uint32_t handle)
    {
        if (!find(handle)) // else its place may be given to two others
            return;
        const uint32_t place = handle % LIMIT;
        Entry& entry = at(place);
        entry.handle = 0;
        entry.nextFree = firstFree.load();
        firstFree = place;
    }

    // The function may remove records.
    template <class Function>
    void forEach(Function function)
    {
        for (uint32_t place = 1; place <= highest; ++place)
            if (uint32_t handle = at(place).handle)
                function(handle, at(place).record);
    }

private:
    static constexpr uint32_t KIND_STEP = 1 << 28; // the generation fills what lies between
    static_assert(LIMIT <= 1 << 20 && !(LIMIT & (LIMIT - 1)));
    struct Entry
    {
        Record record;
        std::atomic<uint32_t> handle; // while in use
        std::atomic<uint32_t> nextFree;
        uint32_t generation;
    };

    Entry& at(uint32_t place) { return reinterpret_cast<Entry*>(entries)[place]; }

    std::atomic<uint32_t> firstFree{0};
    std::atomic<uint32_t> highest{0}; // place 0 stays empty
    // Zero at first. As records they would be too many for compilers that make them one by one.
    alignas(Entry) std::byte entries[LIMIT * sizeof(Entry)]{};
};
