/*
 * Checks the functions that return formatted text from a common buffer, including their widths and
 * what happens when a text is too long for it.
 */
#include "check.h"
#include <stdio.h>
#include <stream.h>
#include <string.h>

TEST("values become texts in a buffer that they share")
{
    CHECK_EQUAL(dec(-5, 4), "  -5");
    CHECK_EQUAL(dec(-12345, 3), "345");
    CHECK_EQUAL(dec(-12345), "-12345");
    CHECK_EQUAL(hex(255), "ff");
    CHECK_EQUAL(oct(8, 4), "  10");
    CHECK_EQUAL(chr('A', 3), "  A");
    CHECK_EQUAL(str("word", 6), "  word");
    CHECK_EQUAL(str("word", 2), "word");
    char line[100];
    sprintf(line, "%s, %s", form("%d apples", 3), form("%s", "a pear"));
    CHECK_EQUAL(line, "3 apples, a pear");
    // Lengths run from 1 to 900 and start over, so later texts have to reuse the buffer's space
    // and still be whole.
    for (int i = 0; i < 2000; ++i)
        CHECK_EQUAL(strlen(form("%*d", i % 900 + 1, 7)), i % 900 + 1);
}

CHILD(formatsTooMuch)
{
    form("%2000d", 1);
    return 0;
}
TEST("a text that has no room is refused")
{
    check::Ending ending = check::run(formatsTooMuch);
    CHECK_EQUAL(ending.exitCode, 3);
    CHECK(strstr(ending.errors, "longer than the buffer"));
}
