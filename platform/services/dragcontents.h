// The memory through which an item's contents go to another process: its size, then the text in
// UTF-8.
#pragma once
#include "platform/kernel/characters.h"
#include "platform/kernel/memory.h"
#include <cstdint>
#include <string>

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
    // Cuts it to the room. Data may hold any bytes, so the size tells where they end.
    void fill(const std::string& data)
    {
        const std::size_t room = textSize();
        if (!room)
            return;
        const std::size_t length = (isUtf8() ? data : hostText(data)).copy(text, room - 1);
        text[length] = 0;
        size = static_cast<std::uint32_t>(sizeof *this + length + 1);
    }
    std::string read() const
    {
        const std::size_t room = textSize();
        return room ? inProcessCodePage({text, room - 1}) : std::string();
    }
    // For a text of the process with its end.
    static std::size_t roomFor(std::size_t length) { return (isUtf8() ? length : 3 * length) + 1; }
};
