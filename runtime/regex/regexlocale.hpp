// What regular expressions ask of the current locale: here, with the answers of the "C" locale.
#pragma once
#include "runtime/core/crtglobaldata.hpp"
#include <ctype.h>
#include <stddef.h>
#include <string.h>

struct CollatingElement // several characters that collate as one
{
    const char* text; // behind the first character; null ends a list
    uint16_t value;
};

struct CollatingCharacter
{
    uint16_t weights[4];              // as many as there are orders, and the element's own
    const CollatingElement* elements; // that begin with this character
};

struct CollateObject
{
    uint8_t orders = 0;
    uint16_t smallest = 0, largest = 255; // characters
    uint16_t smallestWeight = 0, largestWeight = 255;
    const CollatingCharacter* characters = nullptr;
};

inline bool hasLongCharacters() { return true; }

inline bool isLeadByte(uint8_t byte)
{
    const uint8_t* range = crtGlobal.leadByteRanges;
    for (; range && *range; range += 2)
        if (byte >= range[0] && byte <= range[1])
            return true;
    return false;
}

// The bytes of the character that a text begins with, or -1 when it is none. 0 at the text's end.
inline int readCharacter(wchar_t* character, const uint8_t* text)
{
    bool isDouble = isLeadByte(*text);
    if (isDouble && !text[1])
        return -1;
    *character = isDouble ? *text << 8 | text[1] : *text;
    return isDouble ? 2 : *text != 0;
}

// What is no character counts as one byte. In all code sets the bytes of ASCII stand for
// themselves.
inline int characterLength(const uint8_t* text)
{
    wchar_t ignored;
    int length = *text < 0x80 ? 1 : readCharacter(&ignored, text);
    return length > 0 ? length : 1;
}

inline int writeCharacter(uint8_t* text, wchar_t character)
{
    int length = 0;
    if (character > 0xFF)
        text[length++] = character >> 8;
    text[length++] = character;
    return length;
}

inline wchar_t otherCase(wchar_t character)
{
    if (character > 0xFF)
        return character;
    int upper = toupper(character);
    return upper != character ? upper : tolower(character);
}

inline wchar_t lowerCase(wchar_t character)
{
    return character > 0xFF ? character : tolower(character);
}

// 0 for an unknown name.
inline unsigned classNamed(const char* name)
{
    static constexpr struct
    {
        char name[8];
        unsigned mask;
    } classes[] = {
        {"alnum", _CTYPE_ALNUM}, {"alpha", _CTYPE_ALPHA}, {"blank", _CTYPE_BLANK},
        {"cntrl", _CTYPE_CNTRL}, {"digit", _CTYPE_DIGIT}, {"graph", _CTYPE_GRAPH},
        {"lower", _CTYPE_LOWER}, {"print", _CTYPE_PRINT}, {"punct", _CTYPE_PUNCT},
        {"space", _CTYPE_SPACE}, {"upper", _CTYPE_UPPER}, {"xdigit", _CTYPE_XDIGIT},
    };
    for (const auto& known : classes)
        if (strcmp(name, known.name) == 0)
            return known.mask;
    return 0;
}

inline bool isInClass(wchar_t character, unsigned mask)
{
    return character <= 0xFF && _ctype[character] & mask;
}
