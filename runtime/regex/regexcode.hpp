// The byte code while it is made. There must be room for what is put in: makeRoom comes first.
#pragma once
#include <stdint.h>
#include <stdlib.h>
#include <string.h>

// Owns a growing block of bytes that can be appended to and edited in the middle. Hold on to
// places as indexes, not as pointers, because makeRoom may move the block.
class RegexCode
{
public:
    RegexCode() = default;
    ~RegexCode() { free(bytes); }
    RegexCode(const RegexCode&) = delete;

    bool makeRoom(size_t count)
    {
        if (room - length >= count)
            return true;
        // Rounding down still leaves enough: 10 more bytes in a full block of 128 make 330, and so
        // 256.
        size_t larger = (room + room / 2 + count + STEP) / STEP * STEP;
        auto* moved = static_cast<uint8_t*>(realloc(bytes, larger));
        // The old block is still valid and owned here.
        if (!moved)
            return false;
        bytes = moved;
        room = larger;
        return true;
    }

    template <class... Bytes>
    void put(Bytes... added)
    {
        ((bytes[length++] = static_cast<uint8_t>(added)), ...);
    }
    void putBytes(const uint8_t* added, size_t count)
    {
        memcpy(bytes + length, added, count);
        length += count;
    }

    void extend(size_t count) { length += count; } // by what was written behind the end

    // The gap keeps its old bytes until the caller overwrites them.
    void insert(size_t place, size_t count)
    {
        memmove(bytes + place + count, bytes + place, length - place);
        length += count;
    }
    void remove(size_t place, size_t count)
    {
        memmove(bytes + place, bytes + place + count, length - place - count);
        length -= count;
    }

    uint8_t& operator[](size_t place) { return bytes[place]; }
    size_t size() const { return length; }
    // The caller must free the block. Nothing may be put in afterwards.
    uint8_t* release()
    {
        uint8_t* released = bytes;
        bytes = nullptr;
        return released;
    }

private:
    static constexpr size_t STEP = 128;
    uint8_t* bytes = nullptr;
    size_t length = 0, room = 0;
};
