// The window through which formatted text leaves: a caller's buffer, or a chunk that is sent on
// whenever it is full.
#pragma once
#include "runtime/format/printengine.hpp"
#include <stdint.h>

class TextOutput
{
public:
    // Text beyond the size is counted and dropped. One more byte must be there for the NUL.
    TextOutput(char* buffer, size_t size) : begin(buffer), next(buffer), room(size) {}
    TextOutput(const TextTarget& target, char* chunk, size_t size)
        : begin(chunk), next(chunk), room(size), target(&target)
    {}

    void put(char character)
    {
        if (room == 0)
            return spill(&character, 1);
        *next++ = character;
        --room;
    }

    void put(const char* text, size_t length);

    void fill(char character, long count)
    {
        if (count > 0)
            fillRun(character, count);
    }

    size_t total() const { return gone + static_cast<size_t>(next - begin); }
    size_t position();
    bool hasTarget() const { return target != nullptr; }
    bool hasFailed() const { return failed; }
    void flush();
    void end() const { *next = '\0'; }

private:
    void fillRun(char character, long count);
    void spill(const char* text, size_t length);
    void send(const char* text, size_t length);

    char* begin;
    char* next;
    size_t room;
    size_t gone = 0; // bytes that have left the window or found no room
    const TextTarget* target = nullptr;
    bool failed = false;
};
