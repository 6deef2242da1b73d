// What a search does once it takes long: it remembers what came of the places it has been at.
#include "platform/kernel/threads.h"
#include "runtime/regex/regexsearch.hpp"

// Steps for each byte of the text before a search begins to remember. For a part of the steps so
// far it then tries whether that helps.
enum : size_t { PATIENCE_PER_BYTE = 64, TRIAL_PART = 16 };

// Remembering helps where roads meet again. Where they hardly do it only takes time, and is not
// tried again before the search has become much longer.
void RegexSearch::reconsider()
{
    DosSleep(0); // Ctrl-C and requests to end the program need not wait for the search
    const size_t enough = PATIENCE_PER_BYTE * strlen(reinterpret_cast<const char*>(text));
    if (effort <= enough) {
        patience = enough;
    } else if (!isRemembering || memory.isWorthwhile()) {
        isRemembering = true;
        patience = effort + effort / TRIAL_PART;
    } else {
        isRemembering = false;
        memory.forgetAll();
        patience = effort * 2;
    }
}

RegexSearch::Outcome RegexSearch::recallHere()
{
    switch (recall(code, at)) {
    case SearchMemory::FAILED:
        return DEAD_END;
    case SearchMemory::MATCHED:
        return KNOWN_MATCH;
    default:
        SearchFrame& frame = stack.push(SearchFrame::REMEMBER);
        frame.instruction = code;
        frame.position = frame.top = at;
        return GOES_ON;
    }
}

// The same for a repetition without a limit. It need not go on to where it is known to fail.
RegexSearch::Outcome RegexSearch::rememberUnits(const Repeated& unit, const uint8_t** stop)
{
    if (Outcome known = remember())
        return known;
    if (unit.more != WITHOUT_LIMIT)
        return GOES_ON;
    const uint8_t* top = at;
    for (;;) {
        const uint8_t* next = step(unit.opcode, unit.operands, top);
        SearchMemory::Result known = next ? recall(code, next) : SearchMemory::FAILED;
        if (known == SearchMemory::MATCHED)
            return KNOWN_MATCH;
        if (known == SearchMemory::FAILED || next == top)
            break;
        top = next;
    }
    *stop = stack.top().top = top;
    return GOES_ON;
}

// From each place on the way to the top, a repetition could only have gone on as it did.
void RegexSearch::keepFailure(const SearchFrame& frame)
{
    if (!isRemembering)
        return;
    const Repeated unit = decode(frame.instruction);
    const uint8_t* position = frame.position;
    for (;; position = step(unit.opcode, unit.operands, position)) {
        memory.keep(placeOf(frame.instruction, position), SearchMemory::FAILED);
        if (position == frame.top)
            return;
    }
}

SearchMemory::Result RegexSearch::recall(const uint8_t* instruction, const uint8_t* position)
{
    return memory.recall(placeOf(instruction, position));
}

// How the search goes on from a place depends on the groups around it, and on what back-references
// will ask for.
SearchPlace RegexSearch::placeOf(const uint8_t* instruction, const uint8_t* position) const
{
    uint64_t context = 0;
    auto mix = [&](uint64_t value) { context = (context + value) * 0x9E3779B97F4A7C15 ^ value; };
    for (int i = 1; i < GROUPS; ++i) {
        const GroupState& group = groups[i];
        if (startOf(i) < instruction && instruction <= endOf(i))
            mix(group.count * 2 + (group.start != position));
        if (groupsRead >> i & 1) {
            mix(group.start - text);
            mix(group.end - text);
        }
    }
    return {context, static_cast<uint32_t>(instruction - program),
            static_cast<uint32_t>(position - text)};
}
