/*
 * Two tables are filled at compile time by multiplying and dividing a 256-bit fraction by five
 * again and again, and powerOfTen multiplies one entry of each at run time. Factors of two touch
 * only the exponent, so the fraction leaves them out and powerOfTen works out the exponent by
 * itself. The 256 bits keep what is cut in thousands of steps far below the 128 bits that are
 * stored.
 */
#include "runtime/numbers/poweroften.hpp"
#include <stdint.h>

using Wide = unsigned __int128;

// 10^n is the product of one entry from each of two tables: 10^(n mod STEP), which is exact, and a
// power of 10^STEP.
static constexpr int STEP = 56;
static constexpr int REACH = 90;

namespace {

// 256 bits below a binary point that stays in front of the top bit. Only the compiler uses this.
struct LongFraction
{
    uint64_t words[4] = {0, 0, 0, uint64_t{1} << 63}; // lowest first

    constexpr Wide top() const { return static_cast<Wide>(words[3]) << 64 | words[2]; }

    // The fraction is at least 1/2, so the carry is 2 to 4. Shifting it in from above, two or
    // three times, sets the top bit again.
    constexpr void timesFive()
    {
        uint64_t carry = 0;
        for (uint64_t& word : words) {
            Wide product = static_cast<Wide>(word) * 5 + carry;
            word = product;
            carry = product >> 64;
        }
        while (carry != 0) {
            for (int i = 0; i < 3; ++i)
                words[i] = words[i] >> 1 | words[i + 1] << 63;
            words[3] = words[3] >> 1 | carry << 63;
            carry >>= 1;
        }
    }

    constexpr void dividedByFive()
    {
        uint64_t rest = 0;
        for (int i = 4; i-- > 0;) {
            // rest is below 5, so the quotient fits in 64 bits.
            Wide part = static_cast<Wide>(rest) << 64 | words[i];
            words[i] = part / 5;
            rest = part % 5;
        }
        while (words[3] >> 63 == 0) {
            for (int i = 3; i > 0; --i)
                words[i] = words[i] << 1 | words[i - 1] >> 63;
            words[0] <<= 1;
        }
    }
};

struct Tables
{
    // 5^55 fits in 128 bits and 5^56 doesn't, so these are exact.
    Wide small[STEP];
    Wide large[2 * REACH]; // the first is 10^(-STEP × REACH)

    constexpr Tables() : small(), large()
    {
        LongFraction up;
        for (int i = 0; i < STEP * REACH; ++i) {
            if (i < STEP)
                small[i] = up.top();
            if (i % STEP == 0)
                large[REACH + i / STEP] = up.top();
            up.timesFive();
        }
        LongFraction down;
        for (int i = 1; i <= STEP * REACH; ++i) {
            down.dividedByFive();
            if (i % STEP == 0)
                large[REACH - i / STEP] = down.top();
        }
    }
};

}

static constexpr Tables TABLES;

static Wide upperHalf(Wide a, Wide b)
{
    uint64_t aLow = a, aHigh = a >> 64, bLow = b, bHigh = b >> 64;
    Wide cross = static_cast<Wide>(aHigh) * bLow;
    Wide other = static_cast<Wide>(aLow) * bHigh;
    Wide middle = (static_cast<Wide>(aLow) * bLow >> 64) + static_cast<uint64_t>(cross) +
                  static_cast<uint64_t>(other);
    return static_cast<Wide>(aHigh) * bHigh + (cross >> 64) + (other >> 64) + (middle >> 64);
}

PowerOfTen powerOfTen(int n)
{
    constexpr int64_t LOG2_OF_10 = 14267572527; // × 2^32
    // The shift rounds down, below 0 too: for n = 3, 9.97 becomes 9 and the exponent -118; for n =
    // -1, -3.32 becomes -4.
    int exponent = static_cast<int>(n * LOG2_OF_10 >> 32) - 127;
    if (n >= 0 && n < STEP)
        return {TABLES.small[n], exponent, true};

    // Never negative. n = -1 gives 5039, so entries 89 and 55: 10^-56 × 10^55.
    int index = n + STEP * REACH;
    Wide product = upperHalf(TABLES.large[index / STEP], TABLES.small[index % STEP]);
    // Two factors of at least 1/2 make at least 1/4, so one shift is enough.
    if (product >> 127 == 0)
        product <<= 1;
    return {product, exponent, false};
}
