// A resource's data, read value by value. Behind its end all numbers are 0 and all texts empty, and
// isDamaged tells of it.
#pragma once
#include "platform/kernel/characters.h"
#include "platform/kernel/modules.h"
#include <string.h>

// Holds only a view of the data, so the resource must outlive the reader and the blocks from
// takeBlock. Texts are copies of their own.
class ResourceReader
{
public:
    explicit ResourceReader(const Resource& resource)
        : rest(static_cast<const char*>(resource.data), resource.size)
    {}

    uint16_t take16() { return takeNumber<uint16_t>(); }
    uint32_t take32() { return takeNumber<uint32_t>(); }
    // The length comes first, in 16 bits, and counts the bytes before conversion.
    std::string takeText() { return inProcessCodePage(take(take16())); }
    std::string_view takeBlock() { return take(take32()); }
    bool isDamaged() const { return damaged; }

private:
    template <class Number>
    Number takeNumber()
    {
        Number number = 0;
        const std::string_view bytes = take(sizeof number);
        // Copied bytewise, since a number may lie at any address in the data.
        memcpy(&number, bytes.data(), bytes.size());
        return number;
    }

    std::string_view take(size_t size)
    {
        // Damage is lasting: with 3 bytes left, take32 fails, and a take16 after it fails too
        // although 2 bytes would fit. Otherwise later values would be read from the wrong place.
        if (damaged || size > rest.size()) {
            damaged = true;
            return "";
        }
        const std::string_view taken = rest.substr(0, size);
        rest.remove_prefix(size);
        return taken;
    }

    std::string_view rest;
    bool damaged = false;
};
