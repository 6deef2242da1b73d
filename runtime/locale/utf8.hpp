#pragma once
#include "platform/kernel/utf8.h"

// Takes a character from a wide text, where some have two places.
inline char32_t takeWide(const wchar_t*& text)
{
    char32_t first = *text++;
    bool isPair = first >= 0xD800 && first < 0xDC00 && *text >= 0xDC00 && *text < 0xE000;
    return isPair ? 0x10000 + ((first - 0xD800) << 10) + (*text++ - 0xDC00) : first;
}
