#include "runtime/regex/searchmemory.hpp"
#include <stdlib.h>
#include <string.h>

enum : size_t { FIRST_ROOM = 1024, TRIAL_ROOM = 1 << 17, LARGEST_ROOM = 1 << 23 };

SearchMemory::~SearchMemory() { free(entries); }

void SearchMemory::forgetAll()
{
    free(entries);
    entries = nullptr;
    room = count = kept = hits = 0;
}

// Its entry, or the free one where it belongs.
SearchMemory::Entry* SearchMemory::find(const SearchPlace& place) const
{
    uint64_t mixed = (place.context ^ place.instruction) * 0x9E3779B97F4A7C15 + place.position;
    mixed = (mixed ^ mixed >> 32) * 0xD6E8FEB86659FD93;
    for (size_t i = mixed >> 32;; ++i) {
        Entry* entry = &entries[i & (room - 1)];
        if (entry->result == UNKNOWN || entry->place == place)
            return entry;
    }
}

SearchMemory::Result SearchMemory::recall(const SearchPlace& place)
{
    const Result known = room ? find(place)->result : UNKNOWN;
    hits += known != UNKNOWN;
    return known;
}

void SearchMemory::keep(const SearchPlace& place, Result result)
{
    if (count >= room / 4 * 3 && !grow())
        startAnew();
    if (!room)
        return;
    Entry* entry = find(place);
    count += entry->result == UNKNOWN;
    ++kept;
    *entry = {place, result};
}

// A search goes back from the end of the text, and forward again from where it came to last. So it
// needs the latest places most.
void SearchMemory::startAnew()
{
    if (count > 0)
        memset(entries, 0, room * sizeof *entries);
    count = 0;
}

bool SearchMemory::grow()
{
    if (room == LARGEST_ROOM || (room >= TRIAL_ROOM && !isWorthwhile()))
        return false;
    Entry* const old = entries;
    const size_t oldRoom = room;
    room = room ? room * 2 : FIRST_ROOM;
    entries = static_cast<Entry*>(calloc(room, sizeof *entries));
    if (!entries) {
        entries = old;
        room = oldRoom;
        return false;
    }
    for (size_t i = 0; i < oldRoom; ++i)
        if (old[i].result != UNKNOWN)
            *find(old[i].place) = old[i];
    free(old);
    return true;
}
