#include "runtime/numbers/binaryfloat.hpp"
#include <bit>

static constexpr uint64_t TOP_BIT = uint64_t{1} << 63;

// Brings the top bit of the significand to its place.
static BinaryFloat normalised(uint64_t significand, int exponent, uint8_t precision, bool negative)
{
    if (significand == 0)
        return {0, 0, precision, BinaryFloat::FINITE, negative};
    int shift = __builtin_clzll(significand);
    return {significand << shift, exponent - shift, precision, BinaryFloat::FINITE, negative};
}

BinaryFloat splitFloat(double value)
{
    constexpr int BIAS = 1023, SPECIAL = 0x7FF;
    uint64_t bits = std::bit_cast<uint64_t>(value);
    bool negative = bits >> 63;
    int exponent = bits >> 52 & SPECIAL;
    uint64_t fraction = bits << 12 >> 1; // behind the top bit, which is not stored
    if (exponent == SPECIAL)
        return {0, 0, 53, fraction ? BinaryFloat::NOT_A_NUMBER : BinaryFloat::INFINITE, negative};
    if (exponent == 0)
        return normalised(fraction, 1 - BIAS - 63, 53, negative);
    return {TOP_BIT | fraction, exponent - BIAS - 63, 53, BinaryFloat::FINITE, negative};
}

namespace {

struct LongDoubleBits
{
    uint64_t significand;
    uint16_t signAndExponent;
};
constexpr int LONG_DOUBLE_SIZE = 10; // without what fills it up

}

BinaryFloat splitFloat(long double value)
{
    constexpr int BIAS = 16383, SPECIAL = 0x7FFF;
    LongDoubleBits bits;
    __builtin_memcpy(&bits, &value, LONG_DOUBLE_SIZE);
    bool negative = bits.signAndExponent >> 15;
    int exponent = bits.signAndExponent & SPECIAL;
    if (exponent == SPECIAL)
        return {0, 0, 64,
                bits.significand == TOP_BIT ? BinaryFloat::INFINITE : BinaryFloat::NOT_A_NUMBER,
                negative};
    return normalised(bits.significand, (exponent ? exponent : 1) - BIAS - 63, 64, negative);
}

void joinFloat(uint64_t significand, int exponent, double& value)
{
    uint64_t storedExponent = static_cast<uint64_t>(exponent + 1023 + 52);
    uint64_t fraction = significand & ((uint64_t{1} << 52) - 1);
    value = std::bit_cast<double>(storedExponent << 52 | fraction);
}

void joinFloat(uint64_t significand, int exponent, long double& value)
{
    LongDoubleBits bits = {significand, static_cast<uint16_t>(exponent + 16383 + 63)};
    value = 0;
    __builtin_memcpy(&value, &bits, LONG_DOUBLE_SIZE);
}
