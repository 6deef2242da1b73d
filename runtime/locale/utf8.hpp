#pragma once
#include <stddef.h>
#include <stdint.h>

enum Utf8Result : int { NO_CHARACTER = -1, INCOMPLETE_CHARACTER = -2 };

inline bool isSurrogate(char32_t character) { return character >= 0xD800 && character < 0xE000; }

// The length of the text's first character, or why there is none.
inline int decodeUtf8(char32_t& character, const char* text, size_t size)
{
    uint8_t first = text[0];
    character = first;
    if (first < 0x80)
        return 1;
    if (first < 0xC2 || first > 0xF4)
        return NO_CHARACTER;
    size_t length = first < 0xE0 ? 2 : first < 0xF0 ? 3 : 4;
    character &= 0x7F >> length;
    for (size_t i = 1; i < length; ++i) {
        if (i == size)
            return INCOMPLETE_CHARACTER;
        if ((text[i] & 0xC0) != 0x80)
            return NO_CHARACTER;
        character = character << 6 | (text[i] & 0x3F);
    }
    constexpr char32_t smallest[] = {0, 0, 0x80, 0x800, 0x10000};
    bool isValid =
        character >= smallest[length] && character <= 0x10FFFF && !isSurrogate(character);
    return isValid ? static_cast<int>(length) : int{NO_CHARACTER};
}

// Writes a character and answers its length.
inline int encodeUtf8(char* bytes, char32_t character)
{
    if (character < 0x80) {
        *bytes = character;
        return 1;
    }
    if (isSurrogate(character))
        return NO_CHARACTER;
    int length = character < 0x800 ? 2 : character < 0x10000 ? 3 : 4;
    for (int i = length - 1; i > 0; --i, character >>= 6)
        bytes[i] = 0x80 | (character & 0x3F);
    *bytes = (0xF00 >> length) | character;
    return length;
}

// Takes a character from a wide text, where some have two places.
inline char32_t takeWide(const wchar_t*& text)
{
    char32_t first = *text++;
    bool isPair = first >= 0xD800 && first < 0xDC00 && *text >= 0xDC00 && *text < 0xE000;
    return isPair ? 0x10000 + ((first - 0xD800) << 10) + (*text++ - 0xDC00) : first;
}
