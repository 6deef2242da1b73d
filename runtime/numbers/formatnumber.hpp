// Digits, and the numbers that formats hold.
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
