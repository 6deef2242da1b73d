/*
 * Checks how a parser hands out pieces of a text to the targets that follow it. Patterns and
 * positions divide the text into sections; within a section each target but the last gets one
 * word, and the last gets what remains, blanks included.
 */
#include "check.h"
#include "istrpars.hpp"
#include <cctype>

using Parser = IStringParser;

TEST("words and patterns take a text apart")
{
    IString a, b, c;

    IString("one two three") >> a >> b;
    CHECK_EQUAL(a, "one");
    CHECK_EQUAL(b, "two three");

    IString("one   two") >> a >> b;
    // Just one of the three blanks counts as the separator; the last target keeps the others.
    CHECK_EQUAL(b, "  two");

    IString("k=v;rest") >> a >> '=' >> b >> ";" >> c;
    CHECK_EQUAL(a, "k");
    CHECK_EQUAL(b, "v");
    CHECK_EQUAL(c, "rest");

    b = "old";
    // A pattern that is not found matches at the end: a gets the whole text, and b is emptied
    // instead of keeping its old value.
    IString("abc") >> a >> IString("x") >> b;
    CHECK_EQUAL(a, "abc");
    CHECK_EQUAL(b, "");

    IString(" first second = third") >> a >> b >> "=" >> c;
    CHECK_EQUAL(a, "first");
    CHECK_EQUAL(b, "second ");
    CHECK_EQUAL(c, " third");
}

TEST("words can be skipped")
{
    IString a, b;
    IString("a b c") >> a >> Parser::skipWord >> b;
    CHECK_EQUAL(a, "a");
    CHECK_EQUAL(b, "c");

    IString("a b c d;e") >> Parser::SkipWords(2) >> a >> b >> ';';
    CHECK_EQUAL(a, "c");
    CHECK_EQUAL(b, "d");

    IString("a") >> a >> Parser::SkipWords(3) >> b;
    CHECK_EQUAL(b, "");
}

TEST("positions cut a text")
{
    IString a, b;
    IString("abcdef") >> Parser::To{3} >> a >> Parser::To{5} >> b;
    CHECK_EQUAL(a, "cd");
    CHECK_EQUAL(b, "ef");

    // Forward counts from the start of the match, here 3, not from behind it: a gets positions 3
    // and 4, and b starts at 5.
    IString("abcdefg") >> "c" >> a >> Parser::Forward{2} >> b;
    CHECK_EQUAL(a, "cd");
    CHECK_EQUAL(b, "efg");

    // Moving back from 5 to 3 leaves a with the text up to the end, and b reads part of it again.
    IString("abcdefg") >> "e" >> a >> Parser::By{-2} >> b;
    CHECK_EQUAL(a, "efg");
    CHECK_EQUAL(b, "cdefg");

    IString("ab12") >> a >> isdigit >> b;
    CHECK_EQUAL(a, "ab");
    CHECK_EQUAL(b, "12");

    IString("abc") >> a >> Parser::To{9} >> b >> Parser::reset >> b;
    CHECK_EQUAL(a, "abc");
    CHECK_EQUAL(b, "abc");

    // Added in 32 bits, 2 + 0xFFFFFFFF would wrap round to 1; the position must stop at the end.
    IString("abc") >> 'b' >> a >> Parser::Forward{0xFFFFFFFF} >> b;
    CHECK_EQUAL(a, "bc");
    CHECK_EQUAL(b, "");
}

TEST("a section may have many targets")
{
    IString word[12];
    Parser parser(IString("x ").replicate(11) + "y z;");
    for (IString& target : word)
        parser >> target;
    parser >> ';';
    CHECK_EQUAL(word[10], "x");
    CHECK_EQUAL(word[11], "y z");
}
