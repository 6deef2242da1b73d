// The memory through which an item's contents go to another process: its size, then the text.
#pragma once
#include "platform/kernel/memory.h"
#include <cstdint>
#include <cstring>
#include <string_view>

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
    void fill(std::string_view data)
    {
        if (const std::size_t room = textSize())
            text[data.copy(text, room - 1)] = 0;
    }
    std::string_view read() const { return {text, strnlen(text, textSize())}; }
};
