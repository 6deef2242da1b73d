// Binary floating-point values to decimal digits and back, rounded from the exact value.
#pragma once
#include <stdint.h>

// The value is significand × 2^exponent; the top bit of the significand is set unless it is zero.
struct BinaryFloat
{
    enum Kind : uint8_t { FINITE, INFINITE, NOT_A_NUMBER };

    uint64_t significand;
    int exponent;
    uint8_t precision; // 53 or 64 bits, whatever the value
    Kind kind;
    bool negative;
};

BinaryFloat splitFloat(double value);
BinaryFloat splitFloat(long double value);

// 0.d1d2d3… × 10^exponent. What follows the digits is zeros.
struct DecimalDigits
{
    char text[24];
    int count;
    int exponent;
};

// The first digits of a finite value, or those up to a place behind the decimal point. Halves round
// up. Digits that the precision of the value does not determine are zeros: as soon as fewer digits
// than asked for read back as the same value, they are the result.
DecimalDigits significantDigits(const BinaryFloat& value, int count);
DecimalDigits digitsToPlace(const BinaryFloat& value, int place);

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
