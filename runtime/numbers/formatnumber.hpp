// Digits, and what formats hold beside letters: numbers and the lengths of arguments.
#pragma once
#include <limits.h>

template <class Character>
constexpr bool isDigit(Character character)
{
    return character >= '0' && character <= '9';
}

// Passes over a number, which may be missing. INT_MAX stands for all that are larger.
inline int passNumber(const char*& at)
{
    long number = 0;
    for (; isDigit(*at); ++at)
        if (number < INT_MAX)
            number = number * 10 + (*at - '0');
    return number < INT_MAX ? static_cast<int>(number) : INT_MAX;
}

// Passes over a length, which may be missing: 'l' stands for all that are as wide as a long, 'b'
// for "hh", a blank for none.
inline char passLength(const char*& at)
{
    char letter = *at;
    switch (letter) {
    case 'h':
    case 'l':
        ++at;
        if (*at != letter)
            return letter;
        ++at;
        return letter == 'h' ? 'b' : 'l';
    case 'j':
    case 't':
    case 'z':
        ++at;
        return 'l';
    case 'L':
        ++at;
        return 'L';
    default:
        return ' ';
    }
}
