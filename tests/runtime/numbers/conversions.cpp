/*
 * Checks the conversions between text and numbers in both directions, for narrow and wide text.
 * Tables give the expected value, the length read and errno for chosen cases; after them random
 * numbers go to text and back, and random texts are read both here and by the host's functions,
 * which serve as the measure. Each table row clears errno first, since a success is expected to
 * leave it at 0.
 */
#include "check.h"
#include "tests/runtime/randomvalues.h"
#include <errno.h>
#include <limits.h>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>
#include <wchar.h>

static constexpr double INFINITE = __builtin_inf();

TEST("texts to whole numbers")
{
    struct
    {
        const char* text;
        // With 0 the text decides: "0x1F" is read in base 16 and "017" in base 8. In "08" the 8 is
        // no octal digit, so only the 0 counts. Bases 37 and -1 are out of range and read nothing.
        int base;
        long value;
        // Measured from the start of the text, blanks and sign included: " \t-12x" gives 5. Where
        // no digit follows, as in "- 5", it is 0, and in "0x" only the zero is read.
        int length; // of what was read
        int error;
    } static const cases[] = {
        {" \t-12x", 10, -12, 5, 0},
        {"0x1F", 0, 31, 4, 0},
        {"017", 0, 15, 3, 0},
        {"08", 0, 0, 1, 0},
        {"0x", 16, 0, 1, 0},
        {"+zZ!", 36, 35 * 36 + 35, 3, 0},
        {"9223372036854775807", 10, LONG_MAX, 19, 0},
        {"9223372036854775808 ", 10, LONG_MAX, 19, ERANGE},
        {"-9223372036854775808", 10, LONG_MIN, 20, 0},
        {"-9223372036854775809", 10, LONG_MIN, 20, ERANGE},
        {"- 5", 10, 0, 0, 0},
        {"12", 37, 0, 0, EDOM},
        {"12", -1, 0, 0, EDOM},
    };
    for (const auto& row : cases) {
        check::Case label(row.text);
        char* end;
        errno = 0;
        CHECK_EQUAL(strtol(row.text, &end, row.base), row.value);
        CHECK_EQUAL(end - row.text, row.length);
        CHECK_EQUAL(errno, row.error);
    }
    // The minus sign is applied to the unsigned value, so 1 wraps around to the largest number.
    CHECK_EQUAL(strtoul("-1", nullptr, 10), ULONG_MAX);
    // An overflow is answered with the largest number as it is; negating that as well would give
    // 1.
    CHECK_EQUAL(strtoul("-99999999999999999999", nullptr, 10), ULONG_MAX);
    // 2147483648 is 2^31, and its low 32 bits read as an int are INT_MIN, so atoi does not stop at
    // INT_MAX.
    CHECK_EQUAL(atoi("2147483648"), INT_MIN);

    wchar_t* end;
    errno = 0;
    CHECK_EQUAL(wcstol(L"-7f", &end, 16), -0x7f);
    CHECK_EQUAL(*end, L'\0');
    // The wide functions report a bad base as EINVAL, where strtol above gives EDOM.
    CHECK_EQUAL(wcstoul(L"1", nullptr, 1), 0);
    CHECK_EQUAL(errno, EINVAL);
}

TEST("whole numbers to texts")
{
    char text[70];
    // In base 16 the 32 bits are written as they stand; the minus sign belongs to base 10.
    CHECK_EQUAL(_itoa(-1, text, 16), "ffffffff");
    CHECK_EQUAL(_itoa(-1, text, 10), "-1");
    CHECK_EQUAL(_ltoa(LONG_MIN, text, 10), "-9223372036854775808");
    CHECK_EQUAL(_ultoa(ULONG_MAX, text, 36), "3w5e11264sgsf");
    CHECK_EQUAL(_itoa(0, text, 2), "0");
    CHECK_EQUAL(_itoa(5, text, 37), "");
}

TEST("texts to floating-point numbers")
{
    struct
    {
        const char* text;
        // 9007199254740993 is 2^53 + 1, halfway between two doubles, and goes to the even one,
        // 9007199254740992. A single 1 far behind the point breaks the tie upwards to
        // 9007199254740994. Results beneath the normal range, such as 1e-320, become 0 with
        // ERANGE.
        double value;
        int length;
        int error;
    } static const cases[] = {
        {" -12.5e1x", -125, 8, 0},
        {"1e+", 1, 1, 0},
        {"0x10", 0, 1, 0},
        {".5", .5, 2, 0},
        {"5.", 5, 2, 0},
        {".", 0, 0, 0},
        {"inf", 0, 0, 0},
        {"1e400", INFINITE, 5, ERANGE},
        {"-1e99999999999999999999", -INFINITE, 23, ERANGE},
        {"1e-320", 0, 6, ERANGE}, // too small for full precision
        {"0e99999", 0, 7, 0},
        {"0.000000000000000000001e21", 1, 26, 0},
        // The nearest one, however far the digit that decides is.
        {"9007199254740993", 9007199254740992, 16, 0},
        {"9007199254740993.00000000000000000000000000000000000001", 9007199254740994, 55, 0},
        {"9007199254740995", 9007199254740996, 16, 0},
        {"2.2250738585072014e-308", 2.2250738585072014e-308, 23, 0},
        {"1.7976931348623158e308", 1.7976931348623157e308, 22, 0},
        {"6.631236846766476e-316", 0, 22, ERANGE},
        {"8.5e22", 8.5e22, 6, 0},
        {"12345678901234567890123456789e3000", INFINITE, 34, ERANGE},
        {"12345678901234567890123456789e-3000", 0, 35, ERANGE},
    };
    for (const auto& row : cases) {
        check::Case label(row.text);
        char* end;
        errno = 0;
        CHECK_EQUAL(strtod(row.text, &end), row.value);
        CHECK_EQUAL(end - row.text, row.length);
        CHECK_EQUAL(errno, row.error);
    }
    // The table cannot show the sign of a zero, because -0 equals 0.
    CHECK(!__builtin_signbit(strtod("-", nullptr)));
    CHECK(__builtin_signbit(strtod("-0", nullptr)));
    char* end;
    CHECK_EQUAL(_strtodieee("-Infinity!", &end), -INFINITE);
    CHECK_EQUAL(*end, '!');
    // The word is incomplete, so just "inf" is read and the end points at the second 'i'.
    CHECK_EQUAL(_strtodieee("infinit", &end), INFINITE);
    CHECK_EQUAL(*end, 'i');
    // Far too small for a double, but within the range of a long double.
    CHECK(strtold("1e-4900", nullptr) == 1e-4900L);

    wchar_t* wideEnd;
    CHECK_EQUAL(wcstod(L" 1.25e2x", &wideEnd), 125);
    CHECK_EQUAL(*wideEnd, L'x');
}

// The labels bind these names to the host's symbols, so both versions can be called side by side.
extern "C" double hostStrtod(const char*, char**) __asm__("strtod");
extern "C" long double hostStrtold(const char*, char**) __asm__("strtold");

TEST("numbers survive the way to text and back, and texts read as on the host")
{
    Random random;
    char text[100];
    for (int i = 0; i < 25'000; ++i) {
        double value = random.number();
        // 17 significant digits are enough to tell any double from its neighbours.
        sprintf(text, "%.17g", value);
        CHECK_EQUAL(strtod(text, nullptr), value);
        CHECK_EQUAL(hostStrtod(text, nullptr), value);

        // Adds up to 999 units of 2^-63, so the bits of a long double that lie behind a double's
        // 53 are used too. 21 digits keep them all.
        long double longValue = value * (1 + random.below(1000) * 0x1p-63L);
        sprintf(text, "%.21Lg", longValue);
        CHECK(strtold(text, nullptr) == longValue);

        // Up to 40 digits before the point and 20 behind it, with exponents from -4960 to 4939,
        // which reach past the largest long double.
        sprintf(text, "%lu%lu.%lue%d", random.word(), random.word(), random.word(),
                static_cast<int>(random.below(9'900)) - 4'960);
        CHECK(strtold(text, nullptr) == hostStrtold(text, nullptr));
        // Overwrites the exponent in place and keeps the digits; the new one runs from -340 to
        // 259, to suit a double.
        sprintf(strchr(text, 'e'), "e%d", static_cast<int>(random.below(600)) - 340);
        double hosts = hostStrtod(text, nullptr);
        // The host returns denormal numbers where strtod here gives 0. Infinity is not normal
        // either, so the comparison with 1 lets it through.
        CHECK_EQUAL(strtod(text, nullptr), __builtin_isnormal(hosts) || hosts > 1 ? hosts : 0);
        CHECK(strtold(text, nullptr) == hostStrtold(text, nullptr));
    }
}

TEST("floating-point numbers to digits")
{
    int point, negative;
    // The double nearest to 0.1 begins 0.10000000000000000555, so the zeros show that its exact
    // tail is not written out.
    CHECK_EQUAL(_ecvt(0.1, 20, &point, &negative), "10000000000000000000");
    CHECK_EQUAL(point, 0);
    // Two digits of 9.96 round up to 10, which moves the point from 1 to 2.
    CHECK_EQUAL(_ecvt(-9.96, 2, &point, &negative), "10");
    CHECK_EQUAL(point, 2);
    CHECK_EQUAL(negative, 1);
    CHECK_EQUAL(_ecvt(-INFINITE, 2, &point, &negative), "INFINITY");
    CHECK_EQUAL(_fcvt(0.6, 0, &point, &negative), "1");
    CHECK_EQUAL(point, 1);
    CHECK_EQUAL(_fcvt(0.4, 0, &point, &negative), "");
    // No digit is left, but the point still tells the size: 0.0014 is 0.14 times 10^-2.
    CHECK_EQUAL(_fcvt(0.0014, 0, &point, &negative), "");
    CHECK_EQUAL(point, -2);
    CHECK_EQUAL(_fcvt(12.345, 1, &point, &negative), "123");
    CHECK_EQUAL(point, 2);

    struct
    {
        double value;
        // Also decides the form: 1e10 has more places before the point than 3 digits can fill and
        // gets an exponent, while 100 fits into 4. With -1 the text stays empty.
        int digits;
        const char* text;
    } static const cases[] = {
        {1e10, 3, "1.e+10"},   {100, 4, "100."},  {0.05, 3, "5.e-02"},        {0, 3, "0."},
        {0, 0, "0"},           {-0.5, 2, "-0.5"}, {1.25e100, 5, "1.25e+100"}, {5, -1, ""},
        {1234.5, 6, "1234.5"}, {0.5, 0, "0.5"},
    };
    for (const auto& row : cases) {
        char text[40];
        CHECK_EQUAL(_gcvt(row.value, row.digits, text), row.text);
    }
}
