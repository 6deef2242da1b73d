#include "runtime/numbers/nearestfloat.hpp"
#include "runtime/numbers/bignumber.hpp"
#include "runtime/numbers/binaryfloat.hpp"
#include "runtime/numbers/formatnumber.hpp"
#include "runtime/numbers/poweroften.hpp"
#include <limits>

using Wide = unsigned __int128;

namespace {

// How many digits of a text may matter: no tie between two values has more. And the size of the
// numbers that show it.
template <class Float>
constexpr int MOST_DIGITS = 770;
template <>
constexpr int MOST_DIGITS<long double> = 11570;
template <class Float>
using Big = BigNumber<MOST_DIGITS<Float> / 18 + 10>;

// All whole numbers that the one in the text may be nearest to, times 2^exponent.
struct Candidates
{
    Wide low, high;
    int exponent;
};

// Reads the digits that matter, in the order of the text; `more` tells of others behind them.
template <class Float>
int readDigits(const DecimalText& text, Big<Float>& number, bool& more)
{
    constexpr uint64_t CHUNK = 1'000'000'000'000'000'000;
    int count = 0;
    uint64_t chunk = 0, unit = 1;
    const char* at = text.first;
    for (; at != text.end && count < MOST_DIGITS<Float>; at += text.step) {
        if (!isDigit(*at))
            continue;
        if (unit == CHUNK) {
            number.multiplyAdd(unit, chunk);
            chunk = 0;
            unit = 1;
        }
        chunk = chunk * 10 + static_cast<uint64_t>(*at - '0');
        unit *= 10;
        ++count;
    }
    number.multiplyAdd(unit, chunk);
    for (; at != text.end; at += text.step)
        more |= isDigit(*at) && *at != '0';
    return count;
}

// Compares the number in the text with (whole + 1/2) × 2^exponent.
template <class Float>
int compareWithTie(const DecimalText& text, Wide whole, int exponent)
{
    Big<Float> left(0), right(whole * 2 + 1);
    bool more = false;
    int count = readDigits<Float>(text, left, more);
    int power = text.exponent - (text.cut ? count - LEADING_DIGITS : 0);
    (power > 0 ? left : right).multiplyByPowerOfFive(power > 0 ? power : -power);
    int shift = power - (exponent - 1);
    (shift > 0 ? left : right).shiftLeft(shift > 0 ? shift : -shift);
    int order = left.compare(right);
    return order == 0 ? more : order;
}

// Rounds the leading digits, and the number that they may fall short of, to so many bits.
Candidates findCandidates(const DecimalText& text, int precision)
{
    PowerOfTen ten = powerOfTen(text.exponent);
    uint64_t high = ten.significand >> 64, low = ten.significand;
    int shift = __builtin_clzll(text.leading);
    uint64_t leading = text.leading << shift;
    Wide product =
        (static_cast<Wide>(leading) * high + (static_cast<Wide>(leading) * low >> 64)) >> 1;
    Wide missing = ten.exact ? 1 : 4;
    if (text.cut)
        missing += (ten.significand >> (65 - shift)) + 1;

    int surplus = (product >> 126 != 0 ? 127 : 126) - precision;
    Wide half = Wide{1} << (surplus - 1);
    return {(product + half - 1) >> surplus, (product + half + missing) >> surplus,
            ten.exponent + 65 - shift + surplus};
}

// Only a comparison with all digits can tell them apart. Ties go to the even number.
template <class Float>
Wide choose(const DecimalText& text, Candidates candidates)
{
    while (candidates.low != candidates.high) {
        Wide middle = candidates.low + (candidates.high - candidates.low) / 2;
        int order = compareWithTie<Float>(text, middle, candidates.exponent);
        if (order == 0)
            return middle + middle % 2;
        if (order > 0)
            candidates.low = middle + 1;
        else
            candidates.high = middle;
    }
    return candidates.low;
}

template <class Float>
bool overflow(Float& result)
{
    result = std::numeric_limits<Float>::infinity();
    return false;
}

template <class Float>
bool findNearest(const DecimalText& text, Float& result)
{
    constexpr int LOWEST_POWER = -5000, HIGHEST_POWER = 4950; // beyond the range of both types
    result = 0;
    if (text.leading == 0)
        return true;
    if (text.exponent < LOWEST_POWER)
        return false;
    if (text.exponent > HIGHEST_POWER)
        return overflow(result);

    // What is far out of range stays out of the long comparisons.
    using Format = FloatFormat<Float>;
    constexpr int LOWEST = Format::LOWEST_EXPONENT - Format::PRECISION + 1;
    constexpr int HIGHEST = Format::HIGHEST_EXPONENT - Format::PRECISION + 1;
    Candidates candidates = findCandidates(text, Format::PRECISION);
    if (candidates.exponent < LOWEST - 1)
        return false;
    if (candidates.exponent > HIGHEST)
        return overflow(result);

    Wide significand = choose<Float>(text, candidates);
    int exponent = candidates.exponent;
    if (significand >> Format::PRECISION != 0) {
        significand >>= 1;
        ++exponent;
    }
    if (exponent < LOWEST)
        return false;
    if (exponent > HIGHEST)
        return overflow(result);
    joinFloat(static_cast<uint64_t>(significand), exponent, result);
    return true;
}

}

bool nearestFloat(const DecimalText& text, double& result) { return findNearest(text, result); }

bool nearestFloat(const DecimalText& text, long double& result)
{
    return findNearest(text, result);
}
