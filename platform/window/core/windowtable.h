// Finds windows by handle.
#pragma once
#include "platform/window/records.h"
#include <utility>
#include <vector>

struct Window;

// Open addressing with linear probing: a window lies at its home slot or in the first free one
// behind it, wrapping at the end. Handle 0 marks a free slot and so can't be added.
class WindowTable
{
public:
    // A free slot ends the search and holds a null window, so an unknown handle, or 0, gives null.
    Window* find(WindowHandle handle) const
    {
        for (size_t i = home(handle);; i = (i + 1) & mask)
            if (entries[i].handle == handle || !entries[i].handle)
                return entries[i].window;
    }

    void add(WindowHandle handle, Window& window)
    {
        // At least half of the slots stay free, which ends each search. The 129th window makes 258
        // > 256 and so doubles the table first.
        if (2 * ++count > entries.size())
            grow();
        put({handle, &window});
    }

    void remove(WindowHandle handle)
    {
        size_t i = home(handle);
        // Only a handle that is in the table ends this loop.
        while (entries[i].handle != handle)
            i = (i + 1) & mask;
        entries[i] = {};
        --count;
        // Those behind may have come to their place past this one.
        for (i = (i + 1) & mask; entries[i].handle; i = (i + 1) & mask)
            put(std::exchange(entries[i], {}));
    }

    // Goes in slot order. The call must not add or remove windows, as both move entries.
    template <class Call>
    void forEach(Call&& call) const
    {
        for (const Entry& entry : entries)
            if (entry.handle)
                call(*entry.window);
    }

private:
    struct Entry
    {
        WindowHandle handle = 0;
        Window* window = nullptr;
    };

    // Handles rise one by one; this spreads them evenly over the table.
    size_t home(WindowHandle handle) const { return (handle * 0x9E3779B1u) >> shift; }

    void put(Entry entry)
    {
        size_t i = home(entry.handle);
        while (entries[i].handle)
            i = (i + 1) & mask;
        entries[i] = entry;
    }

    void grow()
    {
        std::vector<Entry> before(2 * entries.size());
        before.swap(entries);
        mask = entries.size() - 1;
        // Twice the slots take one more bit of the product: a shift of 24 gives 0 to 255, one of
        // 23 gives 0 to 511.
        --shift;
        for (const Entry& entry : before)
            if (entry.handle)
                put(entry);
    }

    static constexpr int FIRST_BITS = 8;
    std::vector<Entry> entries = std::vector<Entry>(1 << FIRST_BITS);
    size_t mask = entries.size() - 1;
    int shift = 32 - FIRST_BITS;
    size_t count = 0;
};
