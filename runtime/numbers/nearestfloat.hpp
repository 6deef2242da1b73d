// The floating-point value of a number in a text, rounded from all of its digits.
#pragma once
#include <stdint.h>

// A number as a text shows it: digits with at most one other character, the decimal point, among
// them.
constexpr int LEADING_DIGITS = 19;
struct DecimalText
{
    const char* first; // the first digit that is not 0
    const char* end;
    int step;         // bytes from one character to the next
    uint64_t leading; // at most LEADING_DIGITS of the digits as a number,
    int exponent;     // to be multiplied by 10^exponent
    bool cut;         // whether more digits follow those
};

// The nearest double or long double, ties going to the even one. False when the result is too large
// or below the smallest normal value; it is then infinite or 0.
bool nearestFloat(const DecimalText& text, double& result);
bool nearestFloat(const DecimalText& text, long double& result);
