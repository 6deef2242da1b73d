/*
 * Runs the runtime's scanf family over prepared texts and checks both the returned count and every
 * variable the scan should or should not have touched. The first tests hold fixed cases for
 * integers, floating point, texts, sets, numbered arguments and wide strings. The last one
 * composes random texts and formats, scans each with the runtime and with the host, and demands
 * equal counts and equal memory.
 */
#include "check.h"
#include "tests/runtime/randomvalues.h"
#include <limits.h>
#include <stdio.h>
#include <string.h>
#include <wchar.h>

#pragma GCC diagnostic ignored "-Wformat" // odd formats are what we want to see
#pragma GCC diagnostic ignored "-Wformat-extra-args"

TEST("whole numbers")
{
    // Each row is scanned into one long. A count of -1 means that the input ended before anything
    // was converted or refused. Width counts the sign: "+777777" with "%3lo" reads just "+77",
    // which is octal for 63.
    struct
    {
        const char* text;
        const char* format;
        int count;
        long value;
    } static const cases[] = {
        {"  42abc", "%ld", 1, 42},
        {"-0x1f", "%lli", 1, -31},
        {"017", "%li", 1, 15},
        {"0x1fg", "%lx", 1, 31},
        {"+777777", "%3lo", 1, 63},
        {"-1", "%zu", 1, -1},
        {"123456789012", "%jd", 1, 123456789012},
        {"2", "%td", 1, 2},
        {"99999999999999999999", "%ld", 1, LONG_MAX},
        {"-99999999999999999999", "%ld", 1, LONG_MIN},
        {"x", "%ld", 0, 7},
        {"-", "%ld", 0, 7},
        {"", "%ld", -1, 7},
        {"12", "%0ld", 1, 0},
        {"12 34", "%*d%ld", 1, 34},
        {"5 % 6", "%*d%% %ld", 1, 6},
        {"5;6", "%*d,%ld", 0, 7},
        {"abc", "abcd%ld", -1, 7},
    };
    for (const auto& row : cases) {
        check::Case label(row.format);
        // Seven marks the variable as untouched: "x" with "%ld" must return 0 and leave the 7 in
        // place.
        long value = 7;
        CHECK_EQUAL(sscanf(row.text, row.format, &value), row.count);
        CHECK_EQUAL(value, row.value);
    }

    int number;
    short small;
    signed char bytes[] = {7, 7};
    // Too large a number is clamped for int, but 65537 is 0x10001, of which the short keeps the
    // low 16 bits, 1. The second signed char must stay 7, or %hhd would have written more than one
    // byte.
    CHECK_EQUAL(sscanf("99999999999999 65537 -2", "%d%hd%hhd", &number, &small, bytes), 3);
    CHECK_EQUAL(number, INT_MAX);
    CHECK_EQUAL(small, 1);
    CHECK_EQUAL(bytes[0], -2);
    CHECK_EQUAL(bytes[1], 7);
}

TEST("floating-point numbers")
{
    float single;
    double number;
    long double large;
    // The value 1e4000 lies beyond the range of double, so it arrives only if it is scanned as a
    // long double throughout.
    CHECK_EQUAL(sscanf("1.5 -.25e1 1e4000", "%f%lf%Lf", &single, &number, &large), 3);
    CHECK_EQUAL(single, 1.5);
    CHECK_EQUAL(number, -2.5);
    CHECK(large == 1e4000L);

    int length = 7;
    // An exponent without digits makes the whole number fail, so the scan stops before %n and
    // length keeps its 7.
    CHECK_EQUAL(sscanf("1e", "%f%n", &single, &length), 0);
    CHECK_EQUAL(length, 7);
    CHECK_EQUAL(sscanf(".", "%f", &single), 0);

    CHECK_EQUAL(sscanf("-inf", "%lf", &number), 0);
    CHECK_EQUAL(_sscanfieee("-inf", "%lf", &number), 1);
    CHECK_EQUAL(number, -__builtin_inf());
    // The text agrees with "infinity" up to the last letter, and having gone past "inf" the scan
    // cannot fall back to it. In "nano" below, "nan" is complete, and the scan ends before the 'o'
    // at position 3.
    CHECK_EQUAL(_sscanfieee("infinite", "%lf", &number), 0);
    CHECK_EQUAL(_sscanfieee("nano", "%F%n", &single, &length), 1);
    // Only a NaN differs from itself.
    CHECK(single != single);
    CHECK_EQUAL(length, 3);
}

TEST("texts, sets and characters")
{
    // The dots reveal what %3c leaves alone: it stores a blank, 'c' and 'd', the fourth dot
    // survives, and the zeros behind it end the string.
    char text[20], rest[20] = "....";
    CHECK_EQUAL(sscanf("  ab cdef", "%s%3c", text, rest), 2);
    CHECK_EQUAL(text, "ab");
    CHECK_EQUAL(rest, " cd."); // no end is added

    // '-' is a character like any other, and so is ']' at the beginning.
    CHECK_EQUAL(sscanf("a-z]b", "%[]a-z]%s", text, rest), 2);
    CHECK_EQUAL(text, "a-z]");
    CHECK_EQUAL(rest, "b");
    CHECK_EQUAL(sscanf("b", "%[a-z]", text), 0);
    // The set stops at the blank, the blanks in the format skip those around '=', and the width
    // cuts "value" to four characters.
    CHECK_EQUAL(sscanf("key = value", "%[^= ] = %4s", text, rest), 2);
    CHECK_EQUAL(text, "key");
    CHECK_EQUAL(rest, "valu");

    wchar_t wide[20];
    CHECK_EQUAL(sscanf("one two", "%ls %2lc", wide, wide + 4), 2);
    // Twelve bytes are six wide characters of two bytes: "one" with its end, then "tw" at index 4,
    // which gets no end of its own.
    CHECK(__builtin_memcmp(wide, L"one\0tw", 12) == 0);
}

TEST("arguments by number, and more than twelve")
{
    int v[14] = {};
    // The first number in the text goes to the fourteenth pointer, so 77 lands in v[13], 88 in
    // v[1] and 99 in v[0].
    CHECK_EQUAL(sscanf("77 88 99", "%14$d %2$d %1$d", v, v + 1, v + 2, v + 3, v + 4, v + 5, v + 6,
                       v + 7, v + 8, v + 9, v + 10, v + 11, v + 12, v + 13),
                3);
    CHECK_EQUAL(v[13], 77);
    CHECK_EQUAL(v[1], 88);
    CHECK_EQUAL(v[0], 99);
}

TEST("wide strings")
{
    int number, position;
    wchar_t word[10];
    double value;
    // The %n stores 5, the characters of "12 ab", but does not count as a conversion, so the
    // result is 3.
    CHECK_EQUAL(swscanf(L"12 ab 1.5", L"%d %ls%n%lf", &number, word, &position, &value), 3);
    CHECK_EQUAL(number, 12);
    CHECK(__builtin_memcmp(word, L"ab", 6) == 0);
    CHECK_EQUAL(position, 5);
    CHECK_EQUAL(value, 1.5);
    CHECK_EQUAL(_swscanfieee(L"inf", L"%lf", &value), 1);
    CHECK_EQUAL(swscanf(L"", L"%d", &number), -1);
}

// The host's functions, under their own names.
extern "C" int hostSscanf(const char*, const char*, ...) __asm__("sscanf");
extern "C" int hostSprintf(char*, const char*, ...) __asm__("sprintf");

TEST("random texts and formats scan as on the host")
{
    Random random;
    for (int i = 0; i < 20'000; ++i) {
        char text[200], format[60];
        char* in = text;
        char* to = format;
        for (int field = 0; field < 3; ++field) {
            switch (random.below(3)) {
            // Shifting by a random distance yields numbers of every magnitude, where unshifted
            // words would nearly all be long; the sign survives.
            case 0:
                in += hostSprintf(in, "%ld ", static_cast<long>(random.word()) >> random.below(64));
                break;
            case 1:
                in += hostSprintf(in, "%.*g%s", random.below(20), random.number(),
                                  random.below(2) ? " " : "");
                break;
            default:
                for (unsigned count = random.below(8); count > 0; --count)
                    *in++ = "0123abcx+-.x \t"[random.below(14)];
            }
            // The suppressed "%*lu" takes no argument, so three conversions and the closing %n
            // need at most four pointers.
            static const char* const conversions[] = {"%ld", "%li", "%lu", "%lx",     "%lo", "%*lu",
                                                      "%9s", "%5c", "%3s", "%[^-01]", " %lu"};
            to += hostSprintf(to, "%s", conversions[random.below(11)]);
        }
        // The closing %n also compares how far both scans got, provided that all conversions
        // before it succeeded.
        strcpy(to, "%n");
        *in = '\0';

        // Both sides start with the same zeros, so the comparison of all bytes also finds a write
        // where the other side made none. The alignment suits the long conversions.
        alignas(8) char ours[4][24] = {}, hosts[4][24] = {};
        check::Case label(text);
        check::Case inner(format);
        CHECK_EQUAL(sscanf(text, format, ours, ours + 1, ours + 2, ours + 3),
                    hostSscanf(text, format, hosts, hosts + 1, hosts + 2, hosts + 3));
        CHECK(__builtin_memcmp(ours, hosts, sizeof ours) == 0);
    }
}
