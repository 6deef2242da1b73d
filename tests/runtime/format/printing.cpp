/*
 * Checks the printf family, first against written-out texts and then against the host's own
 * sprintf. Fixed cases cover what the host would do differently, such as rounding and unknown
 * conversions; random formats and values cover the common ground. Both ways compare the returned
 * length as well as the text.
 */
#include "check.h"
#include "tests/runtime/randomvalues.h"
#include <limits.h>
#include <stdio.h>
#include <string.h>
#include <wchar.h>

#pragma GCC diagnostic ignored "-Wformat" // odd formats are what we want to see
#pragma GCC diagnostic ignored "-Wformat-overflow"

static constexpr double INFINITE = __builtin_inf();
static constexpr double NOT_A_NUMBER = __builtin_nan("");

template <class... Arguments>
static void prints(const char* expected, const char* format, Arguments... arguments)
{
    check::Case label(format);
    // sprintf knows no limit, so an expected text has to stay below 500 characters.
    char text[500];
    CHECK_EQUAL(sprintf(text, format, arguments...), strlen(expected));
    CHECK_EQUAL(text, expected);
}

TEST("whole numbers")
{
    prints("-1|9223372036854775807|18446744073709551615 bytes in file|-2|255",
           "%jd|%lld|%zu bytes in %s|%td|%hhu", -1L, LONG_MAX, ULONG_MAX, "file", -2L, -1);
    // The precision sets the least number of digits and the width pads with spaces: 7 becomes 007,
    // then two spaces in front. Zero gets no 0X.
    prints("  007|ff   |010|0", "%5.3d|%-5x|%#o|%#X", 7, 255, 8, 0);
    // The h conversions keep the low 16 bits, so 32768 turns into -32768 and -1 into 65535.
    prints("-32768|65535|-9223372036854775808", "%hd|%hu|%ld", 32768, -1, LONG_MIN);
    prints("[+5][ 5][-0005][5    ][][0]", "[%+d][% d][%05d][%-05d][%.0d][%o]", 5, 5, -5, 5, 0, 0);
    prints("1A2B|0X1A2B", "%p|%#p", 0x1A2BL, 0x1A2BL);
    // A negative width from an argument means left-aligned, and a negative precision counts as
    // none.
    prints("   42|42   |042|42", "%*d|%*d|%.*d|%.*d", 5, 42, -5, 42, 3, 42, -3, 42);
}

TEST("texts and characters")
{
    prints("    a|b    |abc|(null)|x", "%05s|%-5s|%.3s|%s|%c", "a", "b", "abcdef", nullptr, 'x');
    // An unknown conversion prints its own letter, without width and without using up an argument.
    prints("%|q| 100%", "%5%|%-5q|%4d%%", 100);
    prints("ab|  z|abc|", "%.2S|%3C|%#.3ls|%S", L"abc", L'z', L"abcd", L"");
}

TEST("floating-point numbers")
{
    prints("0.13|3|0.1|-0.001", "%.2f|%.0f|%.1f|%.3f", 0.125, 2.5, 0.05, -0.0005);
    // Halves round away from zero in the shortest decimal digits, not in the binary value: 2.675
    // is stored slightly lower, yet gives 2.68.
    prints("2.68|1.01|10.00|1|0", "%.2f|%.2f|%.2f|%.0f|%.0f", 2.675, 1.005, 9.995, 0.5, 0.4);
    prints("0.10000000000000000000|0.1|0.30000000000000004", "%.20f|%.17g|%.17g", 0.1, 0.1,
           0.1 + 0.2);
    prints("0e+00|1.000000e+100|9.999E-4900", "%.0e|%e|%.3LE", 0.0, 1e100, 9.999e-4900L);
    // Form g turns to an exponent below 1e-4 or when the digits exceed the precision, 6 by
    // default: 1e5 is written out, 1e6 is not. The # keeps the point and the zeros.
    prints("0.000123|1e-05|1e+06|100000|0.|1.00000", "%.3g|%g|%g|%g|%#.0f|%#g", 0.0001234, 1e-5,
           1e6, 1e5, 0.0, 1.0);
    // Rounding 9.996 carries into a new digit in front.
    prints("-01.50|+1.50 | 1.50|10.00", "%06.2f|%-+6.2f|% .2f|%.2f", -1.5, 1.5, 1.5, 9.996);
    // The shortest of these lie half way to the next value.
    prints("1e+23|2e+23|100000000000000000000000|-8.5e+22", "%.17g|%.17g|%.0f|%.17g", 1e23, 2e23,
           1e23, -8.5e22);
    // Zeros never pad an infinity; the field is filled with spaces.
    prints("infinity|-INFINITY|NAN|  infinity", "%f|%E|%G|%010f", INFINITE, -INFINITE, NOT_A_NUMBER,
           INFINITE);
    // F is an unknown conversion for plain sprintf and prints as a letter; the ieee variant below
    // knows it.
    prints("F", "%F", 1.0);

    char text[20];
    CHECK_EQUAL(_sprintfieee(text, "%F", 1.0), 8);
    CHECK_EQUAL(text, "1.000000");
}

TEST("arguments by number")
{
    prints("b a", "%2$s %1$s", "a", "b");
    // Argument 2 serves twice, as a number and as the width 3 of the last field.
    prints("x 3.5 3 1|  2", "x %3$g %2$d %1$ld|%4$*2$d", 1L, 3, 3.5, 2);
    prints("14 1 13",
           "%14$d %1$d%2$.0d%3$.0d%4$.0d%5$.0d%6$.0d%7$.0d%8$.0d%9$.0d%10$.0d%11$.0d"
           "%12$.0d %13$d",
           1, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 13, 14);

    char text[200];
#define TEN_TIMES(value) value, value, value, value, value, value, value, value, value, value
    char format[1000], *end = format;
    // The format asks for the last argument first, so the types of all hundred must be known
    // before one can be fetched.
    for (int number = 100; number > 0; --number)
        end += sprintf(end, "%%%d$d", number);
    CHECK_EQUAL(sprintf(text, format, TEN_TIMES(TEN_TIMES(7))), 100);
    CHECK_EQUAL(strspn(text, "7"), 100);
    CHECK_EQUAL(sprintf(text, "%2$d", 1, 2), -1); // nobody knows the size of the first
    // One argument cannot be both a pointer and a double.
    CHECK_EQUAL(sprintf(text, "%1$s %1$f", "a"), -1);
}

TEST("%n stores what was written")
{
    int all = 0;
    short some = 0;
    prints("four five", "four%hn five%n", &some, &all);
    CHECK_EQUAL(some, 4);
    CHECK_EQUAL(all, 9);
}

TEST("wide strings")
{
    wchar_t text[20];
    int length;
    CHECK_EQUAL(swprintf(text, 20, L"%ls %s%n %.2f", L"one", "two", &length, 1.5), 12);
    // 26 bytes are twelve characters and the ending zero, two bytes each.
    CHECK(__builtin_memcmp(text, L"one two 1.50", 26) == 0);
    CHECK_EQUAL(length, 7);
    // Room for four holds three digits and the zero; the result counts what was stored.
    CHECK_EQUAL(swprintf(text, 4, L"%d", 123456), 3);
    CHECK(__builtin_memcmp(text, L"123", 8) == 0);
    CHECK_EQUAL(swprintf(text, 0, L"1"), -1);
    CHECK_EQUAL(_swprintfieee(text, 20, L"%F", INFINITE), 8);
}

// The host's function, under its own name.
extern "C" int hostSprintf(char*, const char*, ...) __asm__("sprintf");

template <class Argument>
static void printsAsTheHost(const char* format, Argument argument)
{
    char ours[500], hosts[500];
    int length = sprintf(ours, format, argument);
    check::Case label(format);
    CHECK_EQUAL(length, hostSprintf(hosts, format, argument));
    CHECK_EQUAL(ours, hosts);
}

// '%', flags, a width and a precision, each or none of them.
static char* randomFormat(Random& random, char* format, unsigned highestPrecision)
{
    *format++ = '%';
    for (unsigned count = random.below(4); count > 0; --count)
        *format++ = "-+ 0#"[random.below(5)];
    // Built with the host's function, so that a fault in the tested one cannot spoil its own test
    // formats.
    if (random.below(2))
        format += hostSprintf(format, "%u", 1 + random.below(30));
    if (random.below(2))
        format += hostSprintf(format, ".%u", random.below(highestPrecision + 1));
    // The text is not reliably terminated yet: the caller adds the conversion and the zero.
    return format;
}

TEST("random formats and values print as on the host")
{
    Random random;
    char format[20];
    for (int i = 0; i < 30'000; ++i) {
        char* end = randomFormat(random, format, 20);
        strcpy(end, random.below(2) ? "l" : "");
        end += strlen(end);
        *end++ = "diuxX"[random.below(5)];
        *end = '\0';
        // The random shift yields short numbers as often as long ones.
        printsAsTheHost(format, random.word() >> random.below(64));

        // More digits than a value determines are zeros here.
        end = randomFormat(random, format, 14);
        *end++ = "eEgG"[random.below(4)];
        *end = '\0';
        printsAsTheHost(format, random.number());
    }
}
