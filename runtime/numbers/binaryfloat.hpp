// The parts of a floating-point value.
#pragma once
#include <stdint.h>

template <class Float>
struct FloatFormat;

template <>
struct FloatFormat<double>
{
    static constexpr int PRECISION = 53;          // bits
    static constexpr int LOWEST_EXPONENT = -1022; // of normal values, as in [1, 2) × 2^exponent
    static constexpr int HIGHEST_EXPONENT = 1023;
};

template <>
struct FloatFormat<long double>
{
    static constexpr int PRECISION = 64;
    static constexpr int LOWEST_EXPONENT = -16382;
    static constexpr int HIGHEST_EXPONENT = 16383;
};

// The value is significand × 2^exponent; the top bit of the significand is set unless it is zero.
struct BinaryFloat
{
    enum Kind : uint8_t { FINITE, INFINITE, NOT_A_NUMBER };

    uint64_t significand;
    int exponent;
    uint8_t precision; // that of the type, whatever the value
    Kind kind;
    bool negative;
};

BinaryFloat splitFloat(double value);
BinaryFloat splitFloat(long double value);

// significand × 2^exponent, which has exactly the precision of the type and is normal.
void joinFloat(uint64_t significand, int exponent, double& value);
void joinFloat(uint64_t significand, int exponent, long double& value);
