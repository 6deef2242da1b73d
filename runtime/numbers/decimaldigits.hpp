// The decimal digits of a floating-point value, rounded from its exact value.
#pragma once
#include "runtime/numbers/binaryfloat.hpp"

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
