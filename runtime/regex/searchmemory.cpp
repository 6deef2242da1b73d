#include "runtime/regex/searchmemory.hpp"
#include <stdlib.h>
#include <string.h>

static constexpr size_t FIRST_ROOM = 1024, TRIAL_ROOM = 1 << 17, LARGEST_ROOM = 1 << 23;

SearchMemory::~SearchMemory() { free(entries); }

void SearchMemory::forgetAll()
{
    free(entries);
    entries = nullptr;
    room = count = kept = hits = 0;
}

// Its entry, or the free one where it belongs.
SearchMemory::Entry* SearchMemory::find(SearchPlace place) const
{
    place.position -= place.position % PLACES;
    uint64_t mixed = (place.context ^ place.instruction) * 0x9E3779B97F4A7C15 + place.position;
    mixed = (mixed ^ mixed >> 32) * 0xD6E8FEB86659FD93;
    for (size_t i = mixed >> 32;; ++i) {
        Entry* entry = &entries[i & (room - 1)];
        if (!entry->known)
            entry->first = place;
        if (entry->first == place)
            return entry;
    }
}

SearchMemory::Result SearchMemory::recall(const SearchPlace& place)
{
    if (!room)
        return UNKNOWN;
    const Entry* entry = find(place);
    if (!(entry->known & bitOf(place)))
        return UNKNOWN;
    ++hits;
    return entry->matched & bitOf(place) ? MATCHED : FAILED;
}

void SearchMemory::keep(const SearchPlace& place, Result result)
{
    if (count >= room / 4 * 3 && !grow())
        startAnew();
    if (!room)
        return;
    farthest = place.position > farthest ? place.position : farthest;
    Entry* entry = find(place);
    count += !entry->known;
    ++kept;
    entry->known |= bitOf(place);
    if (result == MATCHED)
        entry->matched |= bitOf(place);
    else
        entry->matched &= ~bitOf(place);
}

// A search goes back from the end of the text, and forward again from where it came to last. So it
// needs the latest places most.
void SearchMemory::startAnew()
{
    if (count > 0)
        memset(entries, 0, room * sizeof *entries);
    count = 0;
}

// Nothing can be of use before the search has gone through the text once, and that must fit.
bool SearchMemory::grow()
{
    const size_t enough = farthest / 2 > TRIAL_ROOM ? farthest / 2 : TRIAL_ROOM;
    if (room == LARGEST_ROOM || (room >= enough && !isWorthwhile()))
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
        if (old[i].known)
            *find(old[i].first) = old[i];
    free(old);
    return true;
}
