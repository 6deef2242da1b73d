/*
 * Checks that searching, indexing and editing an IZeroBasedString all count positions from 0 and
 * that indexes outside the text throw.
 */
#include "check.h"
#include "iexcept.hpp"
#include "izerostr.hpp"
#include <cctype>

TEST("positions count from 0")
{
    const IZeroBasedString text = "abcabc";
    CHECK_EQUAL(text.indexOf('c'), 2);
    // The search starts at 3, so it passes the "c" at 2 and finds the one at 5.
    CHECK_EQUAL(text.indexOf("c", 3), 5);
    CHECK_EQUAL(text.indexOf('x'), IZeroBasedString::notFound);
    CHECK_EQUAL(text.lastIndexOf("ab"), 3);
    CHECK_EQUAL(text.lastIndexOf(isalpha, 1), 1);
    CHECK_EQUAL(text.occurrencesOf('a', 1), 1);
    CHECK_EQUAL(IZeroBasedString("a bc").indexOfWord(2), 2);
    CHECK_EQUAL(text[0], 'a');
    CHECK_EQUAL(text[5], 'c');
    CHECK_THROWS(IInvalidRequest, text[6]);
    CHECK_THROWS(IInvalidRequest, text[-1]);
    CHECK_EQUAL(text[5L], 'c');
    // Cut to 32 bits this index would be 0, a valid position, so the check has to see its full
    // width.
    CHECK_THROWS(IInvalidRequest, text[1UL << 32]);

    IZeroBasedString changed = text;
    // Writing to the copy must not reach text, whose last letters are compared again below.
    changed[5] = 'x';
    CHECK_THROWS(IInvalidRequest, changed[6]);
    CHECK_EQUAL(changed, "abcabx");

    CHECK_EQUAL(text.subString(4), "bc");
    CHECK_EQUAL(text.subString(5, 2, '*'), "c*");
    CHECK_EQUAL(IZeroBasedString::remove(text, 1, 4), "ac");
    CHECK_EQUAL(IZeroBasedString::change(text, 'a', "x", 1), "abcxbc");
    CHECK_EQUAL(IZeroBasedString(text).overlayWith("xy", 1).insert("<").upperCase(), "<AXYABC");
    // The insertion goes behind the given position, here behind the "a" at 0.
    CHECK_EQUAL(IZeroBasedString("ab").insert('-', 0), "a-b");
}
