/*
 * Checks the string class by its results: construction, shared text, indexing, searching,
 * comparing, changing, number conversion, words, bits and streams. Larger groups are tables whose
 * strings are computed when the table is built and compared afterwards in a loop. Positions count
 * from 1, and a search gives 0 for "not found". A text may hold null characters, so expected
 * values that contain them are built with an explicit length.
 */
#include "check.h"
#include "iexcept.hpp"
#include "istring.hpp"
#include <climits>
#include <functional>
#include <iostream>
#include <sstream>

static const unsigned end = IString::toEnd;

// Keeps null characters, at which a plain C text would end.
static IString bytes(const char* text, unsigned length) { return IString(text, length); }

TEST("strings are made of texts, pieces and numbers")
{
    // A null pointer gives an empty text, or as many pad characters as its length says: "ab" and a
    // null piece of length 2 with '-' give "ab--". Floating-point numbers get at most 15
    // significant digits, so 0.1 shows no rounding noise.
    struct
    {
        IString made;
        const char* expected;
    } const cases[] = {
        {IString(), ""},
        {IString(static_cast<const char*>(nullptr)), ""},
        {IString('x'), "x"},
        {IString(nullptr, 3, '*'), "***"},
        {IString("ab", 2, nullptr, 2, '-'), "ab--"},
        {IString("ab", 2, "cd", 1, "ef", 2), "abcef"},
        {IString(-5), "-5"},
        {IString(4000000000u), "4000000000"},
        {IString(short{-1}), "-1"},
        {IString(static_cast<unsigned short>(65535)), "65535"},
        {IString(LONG_MIN), "-9223372036854775808"},
        {IString(0.1), "0.1"},
        {IString(1.0 / 3), "0.333333333333333"},
    };
    for (const auto& each : cases)
        CHECK_EQUAL(each.made, each.expected);
    // A null character is a character like others, so this string is not empty.
    CHECK_EQUAL(IString('\0').length(), 1);
    CHECK_EQUAL(sizeof(IString), sizeof(char*));
    // Empty strings share one buffer, however they were made.
    CHECK_EQUAL(IString(nullptr, 0).buffer(), IString().buffer());
}

TEST("copies share their text until one of them changes")
{
    IString original = "some text";
    IString copy = original;
    CHECK_EQUAL(copy.buffer(), original.buffer());
    // Copying only raises the use count; the text itself is copied by the first change, here
    // upperCase(), which leaves each string with a count of 1.
    CHECK_EQUAL(original.buffer()->useCount(), 2);

    copy.upperCase();
    CHECK_EQUAL(original, "some text");
    CHECK_EQUAL(copy, "SOME TEXT");
    CHECK_EQUAL(original.buffer()->useCount(), 1);

    const IBuffer* buffer = copy.buffer();
    copy.lowerCase().reverse().translate("e", "E");
    // With no other user the text is changed in place, so the buffer stays the same through three
    // changes.
    CHECK_EQUAL(copy.buffer(), buffer);
    CHECK_EQUAL(copy, "txEt Emos");

    copy = *&copy;
    CHECK_EQUAL(copy.buffer()->useCount(), 1);
}

TEST("appending keeps what others share and may append a text to itself")
{
    IString text = "ab", shared = text;
    // Source and target are the same text, and it is shared as well: the old characters must stay
    // readable until both halves are written, and shared must keep "ab".
    text += text;
    text += 'c';
    text += "";
    // A number is appended as its digits, not as the character with that code.
    text += 5;
    CHECK_EQUAL(text, "ababc5");
    CHECK_EQUAL(shared, "ab");
    for (int i = 0; i < 6; ++i)
        text += text;
    // Six doublings make 64 copies of the 6 characters.
    CHECK_EQUAL(text.length(), 6 * 64);
    CHECK_EQUAL(text.occurrencesOf("ababc5"), 64);
    CHECK_EQUAL("<" + shared + '|' + IString(7) + ">", "<ab|7>");
    CHECK_EQUAL('<' + shared + '>', "<ab>");
}

TEST("an index counts from 1; writing behind the end makes a string longer")
{
    const IString fixed = "abc", empty;
    // Index 0 stands for the first character, just as 1 does, but an empty string has none to give
    // and throws.
    CHECK_EQUAL(fixed[0], 'a');
    CHECK_EQUAL(fixed[1u], 'a');
    CHECK_EQUAL(fixed[3], 'c');
    CHECK_EQUAL(fixed[std::size_t(3)], 'c');
    CHECK_THROWS(IInvalidRequest, fixed[4]);
    CHECK_THROWS(IInvalidRequest, fixed[-1]);
    CHECK_THROWS(IInvalidRequest, empty[0]);

    IString text = fixed;
    // The gap is filled with blanks: position 4 gets one before 'x' goes to 5.
    text[5] = 'x';
    CHECK_EQUAL(text, "abc x");
    text[1] = 'A';
    CHECK_EQUAL(text, "Abc x");
    // text shared its buffer with fixed until the first write, which must not show here.
    CHECK_EQUAL(fixed, "abc");
    // Only positions behind the end can be made by writing; a negative one throws in each integer
    // type instead of turning into a huge unsigned index.
    CHECK_THROWS(IInvalidRequest, text[-1]);
    CHECK_THROWS(IInvalidRequest, text[-1L]);
}

TEST("searches find positions")
{
    const IString text = "abcabc";
    const IString nul = bytes("a\0b\0", 4);
    // A start of 0 means 1 when searching forwards, but finds nothing when searching backwards. An
    // empty text is never found, while an empty set excludes no character, so indexOfAnyBut("", 3)
    // gives 3. Backwards, the start limits where a match may begin: from 4, "bc" at 5 is passed
    // over for the one at 2. Occurrences don't overlap, so "aaaa" holds "aa" twice.
    struct
    {
        unsigned found, expected;
    } const cases[] = {
        {text.indexOf("bc"), 2},
        {text.indexOf("bc", 3), 5},
        {text.indexOf("bc", 0), 2},
        {text.indexOf('c', 4), 6},
        {text.indexOf("abcabcd"), 0},
        {text.indexOf("c", 7), 0},
        {text.indexOf(""), 0},
        {text.indexOfAnyOf("xcb"), 2},
        {text.indexOfAnyOf(""), 0},
        {text.indexOfAnyBut("ab"), 3},
        {text.indexOfAnyBut("", 3), 3},
        {text.indexOfAnyBut("abc"), 0},
        {text.lastIndexOf("bc"), 5},
        {text.lastIndexOf("bc", 4), 2},
        {text.lastIndexOf("bc", 0), 0},
        {text.lastIndexOf("abcabc"), 1},
        {text.lastIndexOf(""), 0},
        {text.lastIndexOfAnyOf("ab"), 5},
        {text.lastIndexOfAnyOf('a', 3), 1},
        {text.lastIndexOfAnyBut("bc"), 4},
        {text.lastIndexOfAnyBut("", 3), 3},
        {text.indexOf(isdigit), 0},
        {IString("ab1c2").indexOfAnyOf(isdigit), 3},
        {IString("ab1c2").lastIndexOf(isdigit), 5},
        {IString("12a").indexOfAnyBut(isdigit), 3},
        {nul.indexOf('\0', 3), 4},
        {text.occurrencesOf('a'), 2},
        {IString("aaaa").occurrencesOf("aa"), 2},
        {IString("a1b22").occurrencesOf(isdigit), 3},
        {IString().indexOfAnyBut("x"), 0},
    };
    for (const auto& each : cases) {
        // Gives the index of the row, as the cases share one check.
        check::Case row(&each - cases);
        CHECK_EQUAL(each.found, each.expected);
    }
    CHECK(text.includes("cab") && !text.includes("cb"));
}

TEST("strings compare byte by byte, unsigned, the shorter one first")
{
    // Each string is compared with each, itself included, and its place in the array tells the
    // expected answer. The last entry needs unsigned bytes: 0xE9 is 233 and comes after 'z' with
    // 122, but as a signed char it would be negative and come first.
    const IString ascending[] = {"", bytes("\0", 1), "a", "ab", "abc", "b", "z", "\xE9"};
    for (const IString& left : ascending)
        for (const IString& right : ascending) {
            CHECK_EQUAL(left < right, &left < &right);
            CHECK_EQUAL(left >= right, &left >= &right);
            CHECK_EQUAL(left == right, &left == &right);
        }
    CHECK("ab" < IString("b") && IString("b") > "ab" && IString("x") != "y" && "x" == IString("x"));
    // The result is a code, not a sign: 1 for greater and 2 for less, so a test for "< 0" would
    // never hold.
    CHECK_EQUAL(IString("b").compare("a"), 1);
    CHECK_EQUAL(IString("a").compare("b"), 2);
}

TEST("tests ask about every character")
{
    CHECK(IString("aB1").isAlphanumeric() && !IString("a b").isAlphanumeric());
    // An empty string fails isDigits() and isASCII() but passes isBinaryDigits(), so callers can't
    // rely on one rule for empty input.
    CHECK(!IString().isDigits() && IString("019").isDigits() && !IString("-1").isDigits());
    CHECK(IString("fF0").isHexDigits() && IString(" \t").isWhiteSpace() &&
          IString("!?").isPunctuation());
    CHECK(IString("\x7F").isASCII() && !IString("\x80").isASCII() && !IString().isASCII());
    CHECK(IString().isBinaryDigits() && IString("0110").isBinaryDigits() &&
          !IString("012").isBinaryDigits());
    // The second argument is the least length an abbreviation must have: "ab" passes with 2 and
    // fails with 3.
    CHECK(IString("ab").isAbbreviationOf("abc") && IString("ab").isAbbreviationOf("abc", 2));
    CHECK(!IString("ab").isAbbreviationOf("abc", 3) && !IString("abcd").isAbbreviationOf("abc"));
}

TEST("patterns with wildcards")
{
    // '*' stands for any run of characters, even none, and '?' for exactly one. In "xabyabz" the
    // first "ab" fits "*ab?" only up to the 'y', so the match has to go back and let '*' take
    // more.
    struct
    {
        const char *text, *pattern;
        bool matches;
    } const cases[] = {
        {"abbbc", "a*c", true},    {"abcd", "a*c", false}, {"", "*", true},
        {"abc", "a?c", true},      {"abbc", "a?c", false}, {"ac", "a?c", false},
        {"xabyabz", "*ab?", true}, {"aab", "*ab", true},   {"abab", "a*b*b", true},
        {"a", "a**", true},        {"", "", true},         {"a", "", false},
    };
    for (const auto& each : cases) {
        check::Case row(each.pattern);
        CHECK_EQUAL(IString(each.text).matchesPattern(each.pattern), each.matches);
    }
}

TEST("changes give the documented texts")
{
    // An odd rest goes to the right: "ab" centered in 5 gets one blank before and two behind, and
    // "abcd" cut to 1 loses one character in front and two behind. insert() puts the text behind
    // the given position, overlayWith() starts at it, and both pad a gap. In translate()
    // characters without a partner become the pad character, and the first of two equal entries
    // wins. Case changes leave bytes outside ASCII alone. The static forms at the end return a
    // changed copy.
    struct
    {
        IString changed, expected;
    } const cases[] = {
        {IString("ab").center(5), " ab  "},
        {IString("abcd").center(1), "b"},
        {IString("abcd").leftJustify(6, '.'), "abcd.."},
        {IString("abcd").leftJustify(2), "ab"},
        {IString("abcd").rightJustify(6, '.'), "..abcd"},
        {IString("abcd").rightJustify(2), "cd"},
        {IString("aaaa").change("aa", "b"), "bb"},
        {IString("abcabc").change("bc", "x", 3), "abcax"},
        {IString("abcabc").change('a', 'x', 1, 1), "xbcabc"},
        {IString("abcabc").change("abc", ""), ""},
        {IString("abcabc").change("", "x"), "abcabc"},
        {IString("abcabc").change("b", "bb", 1, 0), "abcabc"},
        {IString("ab").replicate(3), "ababab"},
        {IString("ab").replicate(0), ""},
        {IString("ab").insert("x", 5, '-'), "ab---x"},
        {IString("ab").insert("x"), "xab"},
        {IString("ab").insert('x', 1), "axb"},
        {IString("ab").insert("", 4, '-'), "ab--"},
        {IString("ab").overlayWith("xy", 4, '-'), "ab-xy"},
        {IString("abc").overlayWith("xy", 0), "xyc"},
        {IString("abc").overlayWith("xy", 3), "abxy"},
        {IString("abcd").remove(2, 100), "a"},
        {IString("abcd").remove(0, 1), "bcd"},
        {IString("abcd").remove(5), "abcd"},
        {IString("abcd").remove(2, 2), "ad"},
        {IString("abc").reverse(), "cba"},
        {IString("  a b ").strip(), "a b"},
        {IString("   ").strip(), ""},
        {IString("100").stripTrailing('0'), "1"},
        {IString("xxaxx").stripLeading("yx"), "axx"},
        {IString("12a3").strip(isdigit), "a"},
        {IString("aabbcc").translate("abc", "x", '-'), "xx----"},
        {IString("aa").translate("aa", "xy"), "xx"},
        {IString("aB1\xE9").upperCase(), "AB1\xE9"},
        {IString("aB1\xC9").lowerCase(), "ab1\xC9"},
        {IString("abcd").subString(3, 4, '*'), "cd**"},
        {IString("abcd").subString(0), "abcd"},
        {IString("abcd").subString(5), ""},
        {IString("abcd").subString(9, 2, '*'), "**"},
        {IString::change(IString("abc"), 'b', 'x'), "axc"},
        {IString::insert(IString("abc"), 'x', 3), "abcx"},
        {IString::strip("--a-", "-"), "a"},
        {IString::translate("abc", "a", "x"), "xbc"},
    };
    for (const auto& each : cases) {
        check::Case row(&each - cases);
        CHECK_EQUAL(each.changed, each.expected);
    }
}

TEST("a change may take its operands from the text that it changes")
{
    IString text = "abcabc";
    // Both operands point into the text being changed: offset 4 is a 'b' and the start is an 'a',
    // so each 'b' becomes 'a'.
    text.change(static_cast<const char*>(text) + 4, 1, text, 1, 1, end);
    CHECK_EQUAL(text, "aacaac");
    text = "abc";
    // The insertion makes "aabcbc", and overlayWith() then lays this new text over itself from
    // position 3: "aa" and "aabcbc".
    text.insert(text, 1).overlayWith(text, 3);
    CHECK_EQUAL(text, "aaaabcbc");
    text ^= text;
    CHECK_EQUAL(text, IString(nullptr, 8, '\0'));
}

TEST("characters and digits of numbers")
{
    // Bytes stand with the highest first, so "256" becomes 1 and 0. Missing digits are filled up
    // in front, as in "1aB" to 01 AB, and input with a wrong digit gives an empty string. Numbers
    // may exceed the built-in types: the longest decimal here is 2^128 - 1, which is 32 times F.
    struct
    {
        IString converted, expected;
    } const cases[] = {
        {bytes("\x01\xAB", 2).charsToHex(), "01AB"},
        {IString("1aB").hexToChars(), bytes("\x01\xAB", 2)},
        {IString("xy").hexToChars(), ""},
        {IString("256").decimalToChars(), bytes("\x01\0", 2)},
        {IString("000").decimalToChars(), bytes("\0", 1)},
        {IString("-1").decimalToChars(), ""},
        {IString("4294967296").decimalToChars(), bytes("\x01\0\0\0\0", 5)},
        {bytes("\x01\0\0\0\0", 5).charsToDecimal(), "4294967296"},
        {bytes("\0\0\0\0\0", 5).charsToDecimal(), "0"},
        {IString("\x05").charsToBinary(), "00000101"},
        {IString("101").binaryToChars(), "\x05"},
        {IString("100000000").binaryToChars(), bytes("\x01\0", 2)},
        {IString("").binaryToChars(), ""},
        {IString("255").decimalToHex(), "FF"},
        {IString("FF").hexToDecimal(), "255"},
        {IString("340282366920938463463374607431768211455").decimalToHex(),
         IString('F').replicate(32)},
        {IString('F').replicate(32).hexToDecimal(), "340282366920938463463374607431768211455"},
        {IString("1010").binaryToDecimal(), "10"},
        {IString("5").decimalToBinary(), "00000101"},
    };
    for (const auto& each : cases) {
        check::Case row(&each - cases);
        CHECK_EQUAL(each.converted, each.expected);
    }
    // Leading blanks are skipped, and reading stops at the first character that is no digit.
    CHECK_EQUAL(IString(" -12x").asInt(), -12);
    CHECK_EQUAL(IString("4000000000").asUnsigned(), 4000000000u);
    CHECK_EQUAL(IString("1.5e3").asDouble(), 1500.0);
}

TEST("words")
{
    const IString text = "  one two  three ";
    CHECK_EQUAL(text.wordCount(), 3);
    CHECK_EQUAL(text.word(2), "two");
    // Word 0 counts as word 1 here, yet indexOfWord(0) below gives 0.
    CHECK_EQUAL(text.word(0), "one");
    CHECK_EQUAL(text.word(4), "");
    // The blanks between the chosen words stay as they are; those around them go.
    CHECK_EQUAL(text.words(2, 2), "two  three");
    CHECK_EQUAL(text.words(2), "two  three");
    CHECK_EQUAL(text.words(1, 0), "");
    CHECK_EQUAL(text.indexOfWord(3), 12);
    CHECK_EQUAL(text.indexOfWord(0), 0);
    CHECK_EQUAL(text.wordLength(3), 5);
    CHECK_EQUAL(IString::normalizeSpacing(text), "one two three");
    CHECK_EQUAL(IString::normalizeSpacing(text, 2, '-'), "one--two--three");
    CHECK_EQUAL(IString("  ").normalizeSpacing(), "");
    // The blanks behind a removed word go with it, and those before it stay.
    CHECK_EQUAL(IString::removeWords(text, 2, 1), "  one three ");
    CHECK_EQUAL(IString::removeWords(text, 2), "  one ");
    // Words are compared one by one, so the two blanks in the text match the single one in the
    // phrase. Only whole words count, which is why "tw" is not found further down.
    CHECK_EQUAL(text.indexOfPhrase("two three"), 7);
    CHECK_EQUAL(text.wordNumberOfPhrase("two three"), 2);
    CHECK_EQUAL(text.wordNumberOfPhrase("two three", 3), 0);
    CHECK_EQUAL(text.wordNumberOfPhrase("tw"), 0);
    CHECK_EQUAL(text.wordNumberOfPhrase("", 4), 4);
    // Word number 0, the answer for a phrase not found, removes nothing, so the two calls can be
    // combined without a test in between.
    CHECK_EQUAL(IString::removeWords(text, text.wordNumberOfPhrase("tw"), 1), text);
}

TEST("bits are combined with a mask that repeats")
{
    // The blank is 0x20, the bit in which upper and lower case letters differ in ASCII: 0x61
    // becomes 0x41.
    CHECK_EQUAL(IString("ab") ^ ' ', "AB");
    CHECK_EQUAL(IString("abcd") & bytes("\xFF\0", 2), bytes("a\0c\0", 4));
    CHECK_EQUAL("AB" | IString(' '), "ab");
    CHECK_EQUAL(~~IString("abc"), "abc");
    // An empty mask has nothing to repeat and leaves the text unchanged, even with &.
    CHECK_EQUAL(IString("ab") & "", "ab");
}

TEST("streams write texts and read words and lines")
{
    std::ostringstream out;
    out << IString("one") << ' ' << IString(2);
    CHECK_EQUAL(out.str(), "one 2");

    std::istringstream in("word rest of it\n\nlast");
    IString text;
    in >> text;
    CHECK_EQUAL(text, "word");
    // The blank behind "word" is already gone and does not start the line.
    CHECK_EQUAL(IString::lineFrom(in), "rest of it");
    CHECK_EQUAL(IString::lineFrom(in), "");
    CHECK_EQUAL(IString::lineFrom(in), "last");
    CHECK_EQUAL(IString::lineFrom(in), "");
    std::istringstream blanks("  word");
    blanks >> text;
    // Unlike the standard string, this one does not skip leading blanks: the first one ends the
    // word at once.
    CHECK_EQUAL(text, "");
}

TEST("a length that does not fit is an error and changes nothing")
{
    IString text(nullptr, 70000, 'x');
    // 70000 times 70000 is 4900000000, above the largest 32-bit length of 4294967295. Wrapped
    // round, it would pass as 605032704 and give a buffer far too small for the text.
    CHECK_THROWS(IInvalidRequest, text.replicate(70000));
    // Each of the 70000 characters would become 70000, which leads to the same total by way of a
    // replacement.
    CHECK_THROWS(IInvalidRequest, text.change("x", text));
    CHECK_THROWS(IInvalidRequest, text.leftJustify(0xFFFFFFFF));
    CHECK_EQUAL(text.length(), 70000);
}

TEST("debug texts show short texts whole and long ones by their ends")
{
    IString text("0123456789abcdefghijABCDEFGHIJ");
    CHECK(text.asDebugInfo().includes(",len=30,data=[0123456789...ABCDEFGHIJ])"));
    // At 23 characters the ends of 10 each and the three dots would be just as long, so the text
    // is still shown whole.
    CHECK(text.subString(1, 23).asDebugInfo().includes(",data=[0123456789abcdefghijABC])"));
}
