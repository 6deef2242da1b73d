// Whole numbers to decimal digits, two at a time.
#pragma once
#include <stdint.h>

struct DigitPairs
{
    char text[200];
    constexpr DigitPairs() : text()
    {
        for (int i = 0; i < 200; ++i)
            text[i] = static_cast<char>('0' + (i % 2 ? i / 2 % 10 : i / 20));
    }
};
inline constexpr DigitPairs DIGIT_PAIRS;

// Writes the digits in front of `end` and answers where they begin. 0 has none.
inline char* writeDecimal(char* end, uint64_t value)
{
    for (; value >= 10; value /= 100) {
        end -= 2;
        __builtin_memcpy(end, DIGIT_PAIRS.text + value % 100 * 2, 2);
    }
    if (value > 0)
        *--end = static_cast<char>('0' + value);
    return end;
}
