/*
 * Moves formatted text into a window and deals with what does not fit. While there is room, put
 * copies; otherwise spill either empties the window into the target or, for a plain buffer, stores
 * what fits and counts the rest. The free space room shrinks as next advances, and gone plus the
 * bytes between begin and next is the total, so a change to one of them must keep the others in
 * step. A failed write is remembered, and after it send counts bytes without calling the target.
 */
#include "runtime/format/textoutput.hpp"

template <class Word>
static void copyEnds(char* to, const char* from, size_t length)
{
    // Needs a length from one to two words. For 11 bytes and 8-byte words the moves cover bytes 0
    // to 7 and 3 to 10.
    Word first, last;
    __builtin_memcpy(&first, from, sizeof first);
    __builtin_memcpy(&last, from + length - sizeof last, sizeof last);
    __builtin_memcpy(to, &first, sizeof first);
    __builtin_memcpy(to + length - sizeof last, &last, sizeof last);
}

// Most texts are short: two moves that may overlap spare the call.
static void copy(char* to, const char* from, size_t length)
{
    if (length > 16) {
        __builtin_memcpy(to, from, length);
    } else if (length >= 8) {
        copyEnds<uint64_t>(to, from, length);
    } else if (length >= 4) {
        copyEnds<uint32_t>(to, from, length);
    } else if (length > 0) {
        // Covers 1 to 3 bytes without a loop: length 2 writes places 0, 1 and 1, length 3 writes
        // 0, 1 and 2.
        to[0] = from[0];
        to[length / 2] = from[length / 2];
        to[length - 1] = from[length - 1];
    }
}

void TextOutput::put(const char* text, size_t length)
{
    if (length > room)
        return spill(text, length);
    copy(next, text, length);
    next += length;
    room -= length;
}

void TextOutput::fillRun(char character, long count)
{
    while (count > 0) {
        size_t length = static_cast<size_t>(count) < room ? static_cast<size_t>(count) : room;
        __builtin_memset(next, character, length);
        next += length;
        room -= length;
        count -= static_cast<long>(length);
        if (count == 0 || failed)
            return;
        // Without a target room stays 0 from here on, so the rest of the run is counted in one
        // step; looping would not end.
        if (!target) {
            gone += static_cast<size_t>(count);
            return;
        }
        flush();
    }
}

size_t TextOutput::position()
{
    if (!target || !target->position)
        return total();
    // The target knows only of bytes it has received, so those still in the window must go first.
    flush();
    return target->position(target->where);
}

void TextOutput::flush()
{
    size_t length = static_cast<size_t>(next - begin);
    next = begin;
    room += length;
    send(begin, length);
}

void TextOutput::send(const char* text, size_t length)
{
    failed = failed || (length > 0 && !target->write(target->where, text, length));
    gone += length;
}

void TextOutput::spill(const char* text, size_t length)
{
    if (target) {
        flush();
        // The window is empty now. Text longer than all of it goes straight to the target, as put
        // would come back here without end.
        if (length > room)
            return send(text, length);
        return put(text, length);
    }
    __builtin_memcpy(next, text, room);
    next += room;
    gone += length - room;
    room = 0;
}
