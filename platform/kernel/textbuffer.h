// Texts for callers who bring a buffer.
#pragma once
#include <stddef.h>
#include <string_view>

// As much as there is room for, with a zero behind it. Answers how many bytes that are.
inline size_t copyText(std::string_view text, char* buffer, size_t size)
{
    if (!buffer || !size)
        return 0;
    const size_t length = text.copy(buffer, size - 1);
    buffer[length] = 0;
    return length;
}
