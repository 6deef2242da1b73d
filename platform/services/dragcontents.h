// The memory through which an item's contents go to another process: its size, then the text in
// UTF-8.
#pragma once
#include "platform/kernel/characters.h"
#include "platform/kernel/memory.h"
#include <cstdint>
#include <cstring>

struct SharedContents
{
    std::uint32_t size; // of all
    char text[];

    // What one side says about the size is not believed.
    std::uint32_t textSize() const
    {
        const std::size_t real = sizeOfSharedMem(this);
        const std::size_t told = real < sizeof *this ? 0 : size;
        return static_cast<std::uint32_t>(told < sizeof *this ? 0
                                          : told < real       ? told - sizeof *this
                                                              : real - sizeof *this);
    }
    // Cuts it to the room.
    void fill(const std::string& data)
    {
        if (const std::size_t room = textSize())
            text[hostText(data).copy(text, room - 1)] = 0;
    }
    std::string read() const { return inProcessCodePage({text, strnlen(text, textSize())}); }
    // For a text of the process with its end.
    static std::size_t roomFor(std::size_t length) { return (isUtf8() ? length : 3 * length) + 1; }
};
