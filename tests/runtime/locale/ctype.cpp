/*
 * Checks the table of character classes and the change of case for every value from -1 to 255,
 * with the C locale's rules.
 */
#include "check.h"
#include <ctype.h>

TEST("every byte has its classes")
{
    struct
    {
        // Both ends are included, and the rows follow each other without a gap, -1 being EOF.
        int first, last, classes;
    } ranges[] = {
        {-1, -1, 0},       {0, 8, 0x20},       {9, 9, 0x1028},    {10, 13, 0x28},
        {14, 31, 0x20},    {' ', ' ', 0x140C}, {'!', '/', 0x610}, {'0', '9', 0xE03},
        {':', '@', 0x610}, {'A', 'F', 0xF81},  {'G', 'Z', 0xF80}, {'[', '`', 0x610},
        {'a', 'f', 0xF41}, {'g', 'z', 0xF40},  {'{', '~', 0x610}, {127, 127, 0x20},
        {128, 255, 0},
    };
    for (auto [first, last, classes] : ranges) {
        check::Case label(first);
        for (int c = first; c <= last; ++c)
            CHECK_EQUAL(_ctype[c], classes);
    }
    CHECK(isprint(' ') && isblank('\t') && !isgraph(' '));
}

TEST("only the letters of the C locale change their case")
{
    for (int c = -1; c < 256; ++c) {
        CHECK_EQUAL(toupper(c), c >= 'a' && c <= 'z' ? c - 32 : c);
        CHECK_EQUAL(tolower(c), c >= 'A' && c <= 'Z' ? c + 32 : c);
    }
    const char accented = '\xE9'; // as programs have it from a text
    // Where char is signed this argument is -23, and the result must be the byte's value, 233.
    CHECK_EQUAL(toupper(accented), 0xE9);
}
