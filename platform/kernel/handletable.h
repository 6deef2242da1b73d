// Records that callers know by a 32-bit number made of kind, generation and place. The generation
// changes when a record is freed, so a stale number finds nothing.
#pragma once
#include "platform/kernel/futex.h"

enum HandleKind : uint32_t { PRIVATE_EVENT = 1, PRIVATE_MUTEX, AREA_EVENT, AREA_MUTEX, AREA_QUEUE };

inline uint32_t kindOf(uint32_t handle) { return handle >> 28; }

template <class Record, HandleKind kind>
class HandleTable
{
public:
    // The record is as its last user left it. Null when the table is full.
    Record* add(uint32_t* handle)
    {
        Locked guard(lock);
        uint32_t place = firstFree ? firstFree : highest + 1;
        if (place == LIMIT)
            return nullptr;
        Entry& entry = entries[place];
        if (firstFree)
            firstFree = entry.nextFree;
        else
            highest = place;
        *handle = handleOf(place, ++entry.serial);
        return &entry.record;
    }

    Record* find(uint32_t handle)
    {
        Entry& entry = entries[handle % LIMIT];
        uint32_t serial = entry.serial.load(std::memory_order_acquire);
        return serial % 2 && handleOf(handle % LIMIT, serial) == handle ? &entry.record : nullptr;
    }

    bool remove(uint32_t handle)
    {
        Locked guard(lock);
        if (!find(handle))
            return false;
        uint32_t place = handle % LIMIT;
        ++entries[place].serial;
        entries[place].nextFree = firstFree;
        firstFree = place;
        return true;
    }

    Lock lock;

private:
    enum : uint32_t { LIMIT = 1 << 20 };
    struct Entry
    {
        Record record;
        std::atomic<uint32_t> serial{0}; // odd while in use
        uint32_t nextFree = 0;
    };

    static uint32_t handleOf(uint32_t place, uint32_t serial)
    {
        return kind << 28 | (serial >> 1) % 256 << 20 | place;
    }

    uint32_t firstFree = 0;
    uint32_t highest = 0; // place 0 stays empty
    Entry entries[LIMIT]{};
};
