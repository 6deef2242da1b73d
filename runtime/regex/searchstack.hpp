// Where a search can go on when it comes to a dead end, and what must be undone for it.
#pragma once
#include <stdint.h>
#include <stdlib.h>
#include <string.h>

// How often a group has matched, and where it did last.
struct GroupState
{
    const uint8_t* start;
    const uint8_t* end;
    uint32_t count;
};

struct SearchFrame
{
    enum Kind : uint8_t {
        UNDO,         // the group had this state
        GO_ON,        // the same, and the search goes on at the instruction and the position
        GIVE_BACK,    // a repetition may end at the position, or units before it down to the floor
        ALTERNATIVES, // the instruction is the header of the next one
        REMEMBER,     // what comes of the place, and a failure for all places up to the top
    };
    Kind kind;
    uint8_t group;
    bool hasMatched; // one of the alternatives
    uint32_t unit;
    const uint8_t* instruction;
    const uint8_t* position;
    union
    {
        GroupState state;
        const uint8_t* floor;
        const uint8_t* top;
    };
};

class SearchStack
{
public:
    SearchStack() = default;
    ~SearchStack()
    {
        if (frames != own)
            free(frames);
    }
    SearchStack(const SearchStack&) = delete;

    bool isEmpty() const { return count == 0; }
    SearchFrame& top() { return frames[count - 1]; }
    void pop() { --count; }

    // Without memory for it the frame is lost, and so is the search.
    SearchFrame& push(SearchFrame::Kind kind)
    {
        SearchFrame& frame = count < room || grow() ? frames[count++] : lost;
        frame.kind = kind;
        return frame;
    }
    bool hasLost() const { return isFull; }

private:
    static constexpr size_t OWN = 64;

    [[gnu::noinline]] bool grow()
    {
        auto* larger = static_cast<SearchFrame*>(malloc(room * 2 * sizeof *frames));
        if (!larger) {
            isFull = true;
            return false;
        }
        memcpy(static_cast<void*>(larger), frames, count * sizeof *frames);
        if (frames != own)
            free(frames);
        frames = larger;
        room *= 2;
        return true;
    }

    SearchFrame own[OWN], lost;
    SearchFrame* frames = own;
    size_t count = 0, room = OWN;
    bool isFull = false;
};
