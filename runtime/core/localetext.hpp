// What conversions and formatted text ask of the current locale.
#pragma once
#include <stdint.h>

struct NumberStyle
{
    char decimalPoint;
    const char* separator; // between groups of digits
    const char* grouping;  // sizes of the groups from the right, the last one repeating
};
extern constinit NumberStyle numberStyle; // setlocale keeps it up to date

inline bool isSpace(unsigned character) { return character == ' ' || character - '\t' < 5; }

// The bytes of a wide character: their number, or -1 when it has none.
constexpr int LONGEST_CHARACTER = 4;
int characterToBytes(char* bytes, uint16_t character);

// The same for the character that a text begins with, which may have two places there. Passes over
// it.
int takeBytes(char* bytes, const wchar_t*& text);

// The character that the bytes begin with: its length, -1 when there is none, or -2 when more bytes
// are needed to tell.
int bytesToCharacter(uint16_t* character, const char* bytes, int count);

// The same, but answers how many places the character takes in a wide text: 1 or 2. To be asked
// anew for each byte that comes.
int bytesToPlaces(wchar_t (&places)[2], const char* bytes, int count);
