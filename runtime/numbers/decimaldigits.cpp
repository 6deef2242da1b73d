#include "runtime/numbers/decimaldigits.hpp"
#include "runtime/numbers/bignumber.hpp"
#include "runtime/numbers/poweroften.hpp"
#include "runtime/numbers/writedecimal.hpp"

using Wide = unsigned __int128;

namespace {

constexpr struct PowersOfTen
{
    uint64_t values[20] = {1};
    constexpr PowersOfTen()
    {
        for (int i = 1; i < 20; ++i)
            values[i] = values[i - 1] * 10;
    }
    constexpr uint64_t operator[](int n) const { return values[n]; }
} POWERS;

// value × 10^power in fixed point: short of the exact product by less than SLACK, unless exact,
// when only bits below the last place are lost.
struct Scaled
{
    static constexpr int PLACES = 56;
    static constexpr uint64_t ONE = uint64_t{1} << PLACES;
    static constexpr uint64_t SLACK = 8;

    Wide product;
    Wide reach; // half the distance to the next value of the same precision
    bool exact;

    Wide whole() const { return product >> PLACES; }
    uint64_t fraction() const { return static_cast<uint64_t>(product) & (ONE - 1); }
};

Wide shiftRight(Wide value, int bits) { return bits < 128 ? value >> bits : 0; }

// Inlined, for the halves of wide numbers are slow to pass through memory.
[[gnu::always_inline]] inline Scaled scale(const BinaryFloat& value, int power)
{
    PowerOfTen ten = powerOfTen(power);
    uint64_t high = ten.significand >> 64, low = ten.significand;
    Wide upper = static_cast<Wide>(value.significand) * high +
                 (static_cast<Wide>(value.significand) * low >> 64);
    int shift = -(value.exponent + ten.exponent + Scaled::PLACES) - 64;
    return {shiftRight(upper, shift), shiftRight(ten.significand, shift + value.precision + 1),
            ten.exact};
}

// Compares significand × 2^exponent × 10^power with halves ÷ 2.
template <class Float>
int compareWithHalves(Wide significand, int exponent, int power, Wide halves)
{
    using Big = BigNumber<FloatFormat<Float>::HIGHEST_EXPONENT / 64 + 16>;
    Big left(significand), right(halves);
    (power > 0 ? left : right).multiplyByPowerOfFive(power > 0 ? power : -power);
    int shift = exponent + power + 1;
    (shift > 0 ? left : right).shiftLeft(shift > 0 ? shift : -shift);
    return left.compare(right);
}

bool isDouble(const BinaryFloat& value)
{
    return value.precision == FloatFormat<double>::PRECISION;
}

// value × 10^power as a whole number.
Wide rounded(const BinaryFloat& value, int power, const Scaled& scaled)
{
    constexpr uint64_t HALF = Scaled::ONE / 2;
    Wide whole = scaled.whole();
    uint64_t fraction = scaled.fraction();
    if (fraction >= HALF)
        return whole + 1;
    if (scaled.exact || fraction < HALF - Scaled::SLACK)
        return whole;
    auto compare = isDouble(value) ? compareWithHalves<double> : compareWithHalves<long double>;
    int order = compare(value.significand, value.exponent, power, whole * 2 + 1);
    return order >= 0 ? whole + 1 : whole;
}

// The number of digits before the decimal point, or one more.
int estimatedExponent(const BinaryFloat& value)
{
    // The tangent to the logarithm at 1.5 lies above it. Fractions of 2^32.
    constexpr int64_t LOG10_OF_2 = 1292913986;
    constexpr int64_t SLOPE = 1243520406;
    constexpr int64_t AT_ZERO = -1108974390;
    int64_t logarithm = (value.exponent + 63) * LOG10_OF_2 + AT_ZERO +
                        (static_cast<int64_t>(value.significand >> 40) * SLOPE >> 23);
    return static_cast<int>(logarithm >> 32) + 1;
}

// Every decimal number with this many digits survives the way to binary and back.
int safeDigits(const BinaryFloat& value) { return value.precision == 53 ? 15 : 18; }

// This many digits tell every value from its neighbours.
int enoughDigits(const BinaryFloat& value) { return value.precision == 53 ? 17 : 21; }

int lengthOf(Wide number)
{
    if (number >> 64 != 0)
        return 10 + lengthOf(number / POWERS[10]);
    uint64_t word = number;
    int length = (64 - __builtin_clzll(word | 1)) * 1233 >> 12; // × log10(2)
    return length + (word >= POWERS[length]);
}

// The digits of number ÷ 10^place.
DecimalDigits digitsOf(Wide number, int place)
{
    DecimalDigits digits;
    digits.count = lengthOf(number);
    digits.exponent = digits.count - place;
    char* end = digits.text + digits.count;
    if (number >> 64 == 0) {
        writeDecimal(end, static_cast<uint64_t>(number));
    } else {
        __builtin_memset(end - 10, '0', 10);
        writeDecimal(end, static_cast<uint64_t>(number % POWERS[10]));
        writeDecimal(end - 10, static_cast<uint64_t>(number / POWERS[10]));
    }
    return digits;
}

// The lower neighbour of a power of two is nearer than the upper one.
bool isPowerOfTwo(const BinaryFloat& value) { return value.significand << 1 == 0; }

// Whether a number near the end of the reach of value × 10^power reads back as the value. The end
// itself does if the significand is even.
bool readsBack(const BinaryFloat& value, int power, Wide number, bool isAbove)
{
    Wide lastBit = Wide{1} << (64 - value.precision);
    Wide reach = isPowerOfTwo(value) ? lastBit : lastBit * 2; // in quarters, as the end below
    Wide quarters = static_cast<Wide>(value.significand) * 4;
    Wide end = isAbove ? quarters + reach : quarters - reach;
    auto compare = isDouble(value) ? compareWithHalves<double> : compareWithHalves<long double>;
    int order = compare(end, value.exponent - 2, power, number * 2);
    bool isEven = (value.significand & lastBit) == 0;
    return order == 0 ? isEven : (order > 0) == isAbove;
}

// The roundest whole number within reach that has at least one digit less than this; 0 if none.
Wide roundestInReach(const BinaryFloat& value, int power, const Scaled& scaled, int surplusDigits)
{
    Wide reach = isPowerOfTwo(value) ? scaled.reach / 2 : scaled.reach;
    Wide whole = scaled.whole();
    for (int dropped = surplusDigits; dropped > 0; --dropped) {
        uint64_t unit = POWERS[dropped];
        uint64_t rest = whole >> 64 == 0 ? static_cast<uint64_t>(whole) % unit
                                         : static_cast<uint64_t>(whole % unit);
        Wide above = static_cast<Wide>(rest) << Scaled::PLACES | scaled.fraction();
        Wide below = (static_cast<Wide>(unit) << Scaled::PLACES) - above;
        bool goesUp = below <= above;
        Wide distance = goesUp ? below : above;
        if (distance >= reach + Scaled::SLACK)
            continue;
        Wide number = whole - rest + (goesUp ? unit : 0);
        if (distance + Scaled::SLACK < reach || readsBack(value, power, number, goesUp))
            return number;
    }
    return 0;
}

DecimalDigits digitsToPlace(const BinaryFloat& value, int place, const Scaled& scaled)
{
    int surplusDigits = lengthOf(scaled.whole()) - safeDigits(value);
    Wide whole = surplusDigits > 0 ? roundestInReach(value, place, scaled, surplusDigits) : 0;
    return digitsOf(whole != 0 ? whole : rounded(value, place, scaled), place);
}

}

DecimalDigits significantDigits(const BinaryFloat& value, int count)
{
    if (value.significand == 0)
        return {{}, 0, 0};
    count = count < enoughDigits(value) ? count : enoughDigits(value);
    int place = count - estimatedExponent(value);
    Scaled scaled = scale(value, place);
    if (lengthOf(scaled.whole()) < count)
        scaled = scale(value, ++place);
    DecimalDigits digits = digitsToPlace(value, place, scaled);
    digits.count = count; // without the 0 that 99… rounded up brings
    return digits;
}

DecimalDigits digitsToPlace(const BinaryFloat& value, int place)
{
    if (value.significand == 0)
        return {{}, 0, 0};
    int64_t count = int64_t{place} + estimatedExponent(value);
    if (count < 0)
        return {{}, 0, -place};
    if (count > enoughDigits(value))
        return significantDigits(value, enoughDigits(value));
    return digitsToPlace(value, place, scale(value, place));
}
