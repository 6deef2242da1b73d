/*
 * Turns binary floating-point values into decimal digits and decimal text into the nearest binary
 * value. Both ways first multiply a 64-bit significand by a power of ten with a known bound on the
 * error, and compare exact numbers in BigNumber only when that bound leaves the rounding open. For
 * digits, the parts from splitFloat go through scale into fixed point; then either the roundest
 * number that still stands for the value or the plainly rounded one is written out. For text,
 * nearest encloses the result between two candidates and narrows them down against the digits
 * themselves.
 */
#include "runtime/core/decimal.hpp"
#include "runtime/core/bignumber.hpp"
#include "runtime/core/poweroften.hpp"
#include "runtime/core/writedecimal.hpp"
#include <bit>
#include <limits>

using Wide = unsigned __int128;

namespace {

// What the formats of the two types need.
template <class Float>
struct Format;

template <>
struct Format<double>
{
    // Counts the leading 1, which a double implies but does not store.
    static constexpr int PRECISION = 53;
    static constexpr int LOWEST_EXPONENT = -1022; // of normal values in [1, 2)
    static constexpr int HIGHEST_EXPONENT = 1023;
    static constexpr int TEXT_DIGITS = 770; // enough to tell any text from any tie
    static constexpr int BIG_WORDS = 52;
};

template <>
struct Format<long double>
{
    static constexpr int PRECISION = 64;
    static constexpr int LOWEST_EXPONENT = -16382;
    static constexpr int HIGHEST_EXPONENT = 16383;
    static constexpr int TEXT_DIGITS = 11570;
    static constexpr int BIG_WORDS = 640;
};

constexpr struct PowersOfTen
{
    // The last entry, 10^19, is the largest power of ten that fits in 64 bits.
    uint64_t values[20] = {1};
    constexpr PowersOfTen()
    {
        for (int i = 1; i < 20; ++i)
            values[i] = values[i - 1] * 10;
    }
    constexpr uint64_t operator[](int n) const { return values[n]; }
} POWERS;

}

// Treats the significand as a whole number with bit 63 set, so the exponent is 63 lower than
// usual: 1.0 becomes 2^63 × 2^-63.
BinaryFloat splitFloat(double value)
{
    uint64_t bits = std::bit_cast<uint64_t>(value);
    bool negative = bits >> 63;
    int exponent = bits >> 52 & 0x7FF;
    uint64_t fraction = bits << 12;
    if (exponent == 0x7FF)
        return {fraction, 0, 53, fraction ? BinaryFloat::NOT_A_NUMBER : BinaryFloat::INFINITE,
                negative};
    if (exponent != 0)
        return {uint64_t{1} << 63 | fraction >> 1, exponent - 1023 - 63, 53, BinaryFloat::FINITE,
                negative};
    if (fraction == 0)
        return {0, 0, 53, BinaryFloat::FINITE, negative};
    // A subnormal value has no implied 1, so its highest set bit moves to the top. For the
    // smallest one fraction is 2^12, shift is 51 and the exponent -1137, which gives 2^63 ×
    // 2^-1137 = 2^-1074.
    int shift = __builtin_clzll(fraction);
    return {fraction << shift, -1023 - 63 - shift, 53, BinaryFloat::FINITE, negative};
}

BinaryFloat splitFloat(long double value)
{
    struct
    {
        uint64_t significand;
        uint16_t signAndExponent;
    } bits;
    // The value takes 10 bytes of a long double; the others are padding.
    __builtin_memcpy(&bits, &value, 10);
    bool negative = bits.signAndExponent >> 15;
    int exponent = bits.signAndExponent & 0x7FFF;
    constexpr uint64_t INTEGER_BIT = uint64_t{1} << 63;
    if (exponent == 0x7FFF)
        return {bits.significand, 0, 64,
                bits.significand == INTEGER_BIT ? BinaryFloat::INFINITE : BinaryFloat::NOT_A_NUMBER,
                negative};
    if (bits.significand == 0)
        return {0, 0, 64, BinaryFloat::FINITE, negative};
    // Subnormal values share the scale of the lowest normal ones, whose exponent field is 1.
    if (exponent == 0)
        exponent = 1;
    int shift = __builtin_clzll(bits.significand);
    return {bits.significand << shift, exponent - 16383 - 63 - shift, 64, BinaryFloat::FINITE,
            negative};
}

// --- Digits of a value

namespace {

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
    // Cannot overflow: (2^64 - 1)² plus a number below 2^64 stays under 2^128.
    Wide upper = static_cast<Wide>(value.significand) * high +
                 (static_cast<Wide>(value.significand) * low >> 64);
    // The 64 bits that upper already leaves out are taken off the shift.
    int shift = -(value.exponent + ten.exponent + Scaled::PLACES) - 64;
    // Half a unit in the value's last place is 2^(63 - precision) units of its significand. So
    // reach is the power of ten alone, shifted by precision + 1 bits more than the product.
    return {shiftRight(upper, shift), shiftRight(ten.significand, shift + value.precision + 1),
            ten.exact};
}

// Compares value × 10^power with half an odd number.
template <class Big>
int compareWithHalf(const BinaryFloat& value, int power, Wide twice)
{
    // As 10^n is 5^n × 2^n, both factors can be applied separately. A negative power multiplies
    // the other side instead, so both sides stay whole and the comparison is exact.
    Big left(value.significand), right(twice);
    (power > 0 ? left : right).multiplyByPowerOfFive(power > 0 ? power : -power);
    // The 1 doubles the value, to match twice.
    int shift = value.exponent + power + 1;
    (shift > 0 ? left : right).shiftLeft(shift > 0 ? shift : -shift);
    return left.compare(right);
}

// value × 10^power as a whole number.
Wide rounded(const BinaryFloat& value, int power, const Scaled& scaled)
{
    constexpr uint64_t HALF = Scaled::ONE / 2;
    Wide whole = scaled.whole();
    uint64_t fraction = scaled.fraction();
    // The product is never too large, so reaching the half here settles it for the exact value
    // too.
    if (fraction >= HALF)
        return whole + 1;
    if (scaled.exact || fraction < HALF - Scaled::SLACK)
        return whole;
    // Within SLACK below the half, the exact value may lie on either side of it or on it. A tie
    // goes up, as order 0 shows.
    Wide twice = whole * 2 + 1;
    int order =
        value.precision == Format<double>::PRECISION
            ? compareWithHalf<BigNumber<Format<double>::BIG_WORDS>>(value, power, twice)
            : compareWithHalf<BigNumber<Format<long double>::BIG_WORDS>>(value, power, twice);
    return order >= 0 ? whole + 1 : whole;
}

// The number of digits before the decimal point, or one more.
int estimatedExponent(const BinaryFloat& value)
{
    // The tangent to the logarithm at 1.5 lies above it. Fractions of 2^32.
    constexpr int64_t LOG10_OF_2 = 1292913986;
    constexpr int64_t SLOPE = 1243520406;
    constexpr int64_t AT_ZERO = -1108974390;
    // The shift by 40 leaves 24 bits, with 2^23 standing for 1. For 9.9 = 1.2375 × 2^3 the sum is
    // about 1.003 instead of 0.996, so the answer is 2 although one digit stands before the point;
    // significantDigits corrects that.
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
    // The estimate is the right length or one too small, and the table decides: 999 and 1000 both
    // have 10 bits and give 3, but only 1000 reaches POWERS[3] and gets 4. Zero has length 0.
    int length = (64 - __builtin_clzll(word | 1)) * 1233 >> 12; // × log10(2)
    return length + (word >= POWERS[length]);
}

// The digits of number ÷ 10^place.
DecimalDigits digitsOf(Wide number, int place)
{
    DecimalDigits digits;
    digits.count = lengthOf(number);
    // 12345 at place 2 is 123.45, hence 0.12345 × 10^3.
    digits.exponent = digits.count - place;
    char* end = digits.text + digits.count;
    if (number >> 64 == 0) {
        writeDecimal(end, static_cast<uint64_t>(number));
    } else {
        // The lower ten digits may begin with zeros, which writeDecimal is not told about, so they
        // are laid down first.
        __builtin_memset(end - 10, '0', 10);
        writeDecimal(end, static_cast<uint64_t>(number % POWERS[10]));
        writeDecimal(end - 10, static_cast<uint64_t>(number / POWERS[10]));
    }
    return digits;
}

// The roundest whole number within reach that has at least one digit less than this; 0 if none.
Wide roundestInReach(const BinaryFloat& value, const Scaled& scaled, int surplusDigits)
{
    bool isPowerOfTwo = value.significand << 1 == 0; // its lower neighbour is nearer
    Wide reach = isPowerOfTwo ? scaled.reach / 2 : scaled.reach;
    Wide whole = scaled.whole();
    // Starts with the most digits dropped, so the first hit is the roundest. For 0.1 at place 17
    // the scaled value is about 10000000000000000.555 and reach about 0.694; with two digits
    // dropped the distance is 0.555, so the digits become a 1 and zeros.
    for (int dropped = surplusDigits; dropped > 0; --dropped) {
        uint64_t unit = POWERS[dropped];
        uint64_t rest = whole >> 64 == 0 ? static_cast<uint64_t>(whole) % unit
                                         : static_cast<uint64_t>(whole % unit);
        Wide above = static_cast<Wide>(rest) << Scaled::PLACES | scaled.fraction();
        Wide below = (static_cast<Wide>(unit) << Scaled::PLACES) - above;
        // SLACK counts against the candidate, so an inexact product cannot let in a number that is
        // out of reach.
        if ((above < below ? above : below) + Scaled::SLACK < reach)
            return whole - rest + (above < below ? 0 : unit);
    }
    return 0;
}

DecimalDigits digitsToPlace(const BinaryFloat& value, int place, const Scaled& scaled)
{
    // Up to safeDigits, plain rounding is enough; only digits beyond these can be more than the
    // value determines.
    int surplusDigits = lengthOf(scaled.whole()) - safeDigits(value);
    Wide whole = surplusDigits > 0 ? roundestInReach(value, scaled, surplusDigits) : 0;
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
    // The estimated exponent was one too high, which left a digit too few. For 9.9 and a count of
    // 3, place 1 gives 99, and place 2 then gives 990.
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
    // In 64 bits, since a caller's place near the limits of int would overflow the sum.
    int64_t count = int64_t{place} + estimatedExponent(value);
    // The value is then less than a tenth of a unit at this place and rounds to nothing. A count
    // of 0 must go on: 0.06 at place 1 scales to 0.6 and rounds up to 0.1.
    if (count < 0)
        return {{}, 0, -place};
    if (count > enoughDigits(value))
        return significantDigits(value, enoughDigits(value));
    return digitsToPlace(value, place, scale(value, place));
}

// --- The nearest value

namespace {

bool isDigit(char character) { return character >= '0' && character <= '9'; }

// Compares the number in the text with odd × 2^exponent.
template <class Float>
int compareWithTie(const DecimalText& text, Wide odd, int exponent)
{
    using Big = BigNumber<Format<Float>::BIG_WORDS>;
    constexpr uint64_t CHUNK = POWERS[18];
    Big left(0), right(odd);
    int digits = 0;
    uint64_t chunk = 0, unit = 1;
    const char* at = text.first;
    for (; at != text.end && digits < Format<Float>::TEXT_DIGITS; at += text.step) {
        if (!isDigit(*at))
            continue;
        // Gathers 18 digits in a machine word before each costly step on the big number.
        if (unit == CHUNK) {
            left.multiplyAdd(unit, chunk);
            chunk = 0;
            unit = 1;
        }
        chunk = chunk * 10 + static_cast<uint64_t>(*at - '0');
        unit *= 10;
        ++digits;
    }
    // Digits past the limit count only as a whole: if one is not zero, the text is above a tie
    // that it otherwise equals.
    bool more = false;
    for (; at != text.end; at += text.step)
        more |= isDigit(*at) && *at != '0';
    left.multiplyAdd(unit, chunk);
    // The text's exponent belongs to its leading digits; each further digit read makes the number
    // ten times larger. With 25 digits read and an exponent of 4, power is -2.
    int power = text.exponent - (text.cut ? digits - LEADING_DIGITS : 0);

    (power > 0 ? left : right).multiplyByPowerOfFive(power > 0 ? power : -power);
    int shift = power - exponent;
    (shift > 0 ? left : right).shiftLeft(shift > 0 ? shift : -shift);
    int order = left.compare(right);
    return order == 0 ? more : order;
}

// The exponent must be that of a normal value, which nearest checks first. The last parameter only
// selects the overload.
double join(uint64_t significand, int exponent, double)
{
    uint64_t fraction = significand & ((uint64_t{1} << 52) - 1);
    return std::bit_cast<double>(static_cast<uint64_t>(exponent + 1023) << 52 | fraction);
}

long double join(uint64_t significand, int exponent, long double)
{
    long double value = 0;
    uint16_t signAndExponent = static_cast<uint16_t>(exponent + 16383);
    __builtin_memcpy(&value, &significand, 8);
    __builtin_memcpy(reinterpret_cast<char*>(&value) + 8, &signAndExponent, 2);
    return value;
}

template <class Float>
bool nearest(const DecimalText& text, Float& result)
{
    using Kind = Format<Float>;
    constexpr int LOWEST_POWER = -5000, HIGHEST_POWER = 4950;
    result = 0;
    if (text.leading == 0)
        return true;
    // Beyond these limits the result is certain for both types, as leading has at most 19 digits,
    // and powerOfTen gets no power outside them.
    if (text.exponent < LOWEST_POWER)
        return false;
    if (text.exponent > HIGHEST_POWER) {
        result = std::numeric_limits<Float>::infinity();
        return false;
    }

    // The number is between product and product + slack, times 2^exponent.
    PowerOfTen ten = powerOfTen(text.exponent);
    int shift = __builtin_clzll(text.leading);
    uint64_t leading = text.leading << shift;
    // The final shift by one leaves room at the top for adding half and slack.
    Wide product = (static_cast<Wide>(leading) * static_cast<uint64_t>(ten.significand >> 64) +
                    (static_cast<Wide>(leading) * static_cast<uint64_t>(ten.significand) >> 64)) >>
                   1;
    Wide slack = ten.exact ? 1 : 4;
    // The digits cut off are worth less than one unit of leading, which is this much of the
    // product.
    if (text.cut)
        slack += (ten.significand >> (65 - shift)) + 1;
    int exponent = ten.exponent + 65 - shift;

    // Both ends rounded. When they differ, only a comparison with all digits can tell.
    int surplus = (product >> 126 != 0 ? 127 : 126) - Kind::PRECISION;
    // The 1 taken off makes low round a tie down while high rounds it up, so a possible tie always
    // leaves the two different.
    Wide half = Wide{1} << (surplus - 1);
    Wide low = (product + half - 1) >> surplus;
    Wide high = (product + half + slack) >> surplus;
    exponent += surplus;
    while (low != high) {
        // Tests the tie between middle and middle + 1. For 9007199254740993, low is 2^52 and high
        // 2^52 + 1 in units of 2; the text equals the tie, and the even 2^52 wins, giving
        // 9007199254740992.
        Wide middle = low + (high - low) / 2;
        int order = compareWithTie<Float>(text, middle * 2 + 1, exponent - 1);
        if (order == 0)
            low = high = middle + middle % 2;
        else if (order > 0)
            low = middle + 1;
        else
            high = middle;
    }

    exponent += Kind::PRECISION - 1;
    // Rounding up may carry into one bit more, 2^53 for a double; halving that loses nothing. The
    // range checks come after it, so a number that rounds up to the lowest normal value is
    // accepted.
    if (low >> Kind::PRECISION != 0) {
        low >>= 1;
        ++exponent;
    }
    if (exponent < Kind::LOWEST_EXPONENT)
        return false;
    if (exponent > Kind::HIGHEST_EXPONENT) {
        result = std::numeric_limits<Float>::infinity();
        return false;
    }
    result = join(static_cast<uint64_t>(low), exponent, Float{});
    return true;
}

}

bool nearestFloat(const DecimalText& text, double& result) { return nearest(text, result); }

bool nearestFloat(const DecimalText& text, long double& result) { return nearest(text, result); }
