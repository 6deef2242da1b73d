// Characters as the current locale has them. In all code sets the bytes of ASCII stand for
// themselves.
#pragma once
#include <limits.h>
#include <stdint.h>
#include <stdlib.h>
#include <wctype.h>

inline bool isAscii(uint8_t byte) { return byte < 0x80; }
inline bool hasLongCharacters() { return _mb_cur_max > 1; }

// Stands for those that a wide character cannot hold.
constexpr wchar_t LONG_CHARACTER = 0xFFFF;

// The bytes of the character that a text begins with: 0 at the text's end, -1 when it is none.
inline int readCharacter(wchar_t* character, const uint8_t* text)
{
    *character = *text;
    if (isAscii(*text))
        return *text != 0;
    auto* bytes = reinterpret_cast<const char*>(text);
    if (int length = mbtowc(character, bytes, _mb_cur_max); length >= 0)
        return length;
    const int length = mblen(bytes, _mb_cur_max);
    if (length > 0)
        *character = LONG_CHARACTER;
    return length;
}

// What is no character counts as one byte.
inline int characterLength(const uint8_t* text)
{
    wchar_t ignored;
    int length = isAscii(*text) ? 1 : readCharacter(&ignored, text);
    return length > 0 ? length : 1;
}

inline int writeCharacter(uint8_t* text, wchar_t character)
{
    return wctomb(reinterpret_cast<char*>(text), character);
}

inline wchar_t otherCase(wchar_t character)
{
    wchar_t upper = towupper(character);
    return upper != character ? upper : towlower(character);
}

inline uint8_t otherCaseOfByte(uint8_t byte)
{
    uint8_t other[MB_LEN_MAX];
    wint_t character = btowc(byte);
    return character != WEOF && writeCharacter(other, otherCase(character)) == 1 ? *other : byte;
}
