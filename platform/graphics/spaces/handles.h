// The numbers by which programs know the objects of the drawing side.
#pragma once
#include <atomic>
#include <mutex>
#include <stdint.h>

namespace graphics {

enum class HandleKind : uint32_t { space = 1, device, bitmap, region, pointer };

// Objects live in the table and never move. A handle holds its object's kind, generation and place,
// so that the handle of an object that is gone finds nothing, also after others took the place.
// Looking up takes no lock. An object is used by one thread at a time; its clear() makes it as new.
template <class Object>
class HandleTable
{
public:
    struct Entry
    {
        uint32_t handle = 0;
        Object* object = nullptr;
    };

    // A place rests until so many others are free, which keeps dead handles dead for long.
    constexpr HandleTable(HandleKind kind, uint32_t rest)
        : kindBits(static_cast<uint32_t>(kind) << 28), rest(rest)
    {}

    Object* find(uint32_t handle) const
    {
        Slot* slot = slotAt(handle & placeMask);
        if (!slot || handle == 0 || slot->handle.load(std::memory_order_acquire) != handle)
            return nullptr;
        return &slot->object;
    }

    // An entry of zeros when the table is full.
    Entry add()
    {
        std::lock_guard guard(lock);
        uint32_t place = freeCount > rest || used == placeCount ? takeFree() : takeNew();
        if (place == none)
            return {};
        Slot* slot = slotAt(place);
        slot->generation = (slot->generation + 1) & generationMask;
        uint32_t handle = kindBits | slot->generation << placeBits | place;
        slot->handle.store(handle, std::memory_order_release);
        return {handle, &slot->object};
    }

    bool remove(uint32_t handle)
    {
        if (!find(handle))
            return false;
        uint32_t place = handle & placeMask;
        Slot* slot = slotAt(place);
        if (!slot->handle.compare_exchange_strong(handle, 0))
            return false;
        slot->object.clear();

        std::lock_guard guard(lock);
        slot->nextFree = none;
        (lastFree == none ? firstFree : slotAt(lastFree)->nextFree) = place;
        lastFree = place;
        ++freeCount;
        return true;
    }

private:
    static constexpr uint32_t placeBits = 18, placeCount = 1 << placeBits;
    static constexpr uint32_t placeMask = placeCount - 1, generationMask = 0x3FF;
    static constexpr uint32_t none = 0xFFFFFFFF;
    static constexpr uint32_t chunkSize = 64;

    struct Slot
    {
        std::atomic<uint32_t> handle{0};
        uint32_t generation = 0;
        uint32_t nextFree = none;
        Object object;
    };

    Slot* slotAt(uint32_t place) const
    {
        Slot* chunk = chunks[place / chunkSize].load(std::memory_order_acquire);
        return chunk ? chunk + place % chunkSize : nullptr;
    }

    uint32_t takeNew()
    {
        if (used % chunkSize == 0)
            chunks[used / chunkSize].store(new Slot[chunkSize], std::memory_order_release);
        return used++;
    }

    uint32_t takeFree()
    {
        if (firstFree == none)
            return none;
        uint32_t place = firstFree;
        firstFree = slotAt(place)->nextFree;
        if (firstFree == none)
            lastFree = none;
        --freeCount;
        return place;
    }

    const uint32_t kindBits, rest;
    std::atomic<Slot*> chunks[placeCount / chunkSize]{};
    std::mutex lock; // for the members below
    uint32_t used = 0, freeCount = 0;
    uint32_t firstFree = none, lastFree = none;
};

}
