/*
 * Runs the string class with a table of double-byte characters, which has to be in place before
 * the tests make their strings. Static initialisers arrange this, and text() then turns a readable
 * notation into the real bytes, one for one, so that positions can be counted in the written form.
 * The tests go from the type of each byte through questions and searches to changes, and expect
 * that no character is matched by its second byte or cut in half.
 */
#include "check.h"
#include "idbcsbuf.hpp"
#include "istring.hpp"
#include <cctype>
#include <cstdlib>
#include <cstring>

// In this program the bytes 0x81 and 0x82 begin double-byte characters. In the tables below they
// are written as < and >, so "<a" is one character whose second byte is a letter.
static IBuffer* const bufferBefore = IBuffer::nullBuffer();
// Initialisers in one file run from top to bottom, so bufferBefore has already taken the earlier
// buffer when the variable is set and initialize() makes the new one. Swapping the two would leave
// nothing to compare.
static IBuffer* const doubleByteBuffer = [] {
    setenv("IDBCSTABLE", "\x81\x82", true);
    return IBuffer::initialize();
}();

static IString text(const char* written)
{
    IString result(written);
    // Strings count from 1, so the last index is the length itself.
    for (unsigned i = 1; i <= result.length(); ++i)
        if (result[i] == '<' || result[i] == '>')
            result[i] = result[i] == '<' ? '\x81' : '\x82';
    return result;
}

TEST("new strings know double-byte characters")
{
    CHECK(bufferBefore != doubleByteBuffer);
    CHECK_EQUAL(IString("a").buffer()->className(), "IDBCSBuffer");
    // Stripping leaves an empty string, which must have the double-byte buffer too.
    CHECK_EQUAL((IString("a") + "b").strip("ab").buffer()->className(), "IDBCSBuffer");

    const IString mixed = text("A<aB<>");
    // 0 is a single byte, 1 the first and 2 the second of a pair. At position 6 stands 0x82, which
    // could begin a character but here ends one.
    const int types[] = {0, 1, 2, 0, 1, 2};
    for (unsigned position = 1; position <= 6; ++position)
        CHECK_EQUAL(mixed.charType(position), types[position - 1]);
    CHECK_EQUAL(mixed.charType(7), 0);
}

TEST("tests tell which characters a text has")
{
    struct
    {
        const char* written;
        // Validity asks for whole double-byte characters only: "<a<" counts as double, yet its
        // last byte has no partner. The empty text passes all three.
        bool isDouble, isSingle, isValid;
    } const cases[] = {
        {"", true, true, true},     {"<a", true, false, true},   {"A<a", false, false, false},
        {"AB", false, true, false}, {"<a<", true, false, false}, {"<<>>", true, false, true},
    };
    for (const auto& each : cases) {
        check::Case row(each.written);
        IString tested = text(each.written);
        CHECK_EQUAL(tested.isDBCS(), each.isDouble);
        CHECK_EQUAL(tested.isMBCS(), each.isDouble);
        CHECK_EQUAL(tested.includesSBCS(), !each.isDouble);
        CHECK_EQUAL(tested.isSBCS(), each.isSingle);
        CHECK_EQUAL(tested.includesDBCS(), !each.isSingle);
        CHECK_EQUAL(tested.isValidDBCS(), each.isValid);
    }
}

TEST("searches find characters, never their second bytes")
{
    // The letter a stands at 3 as a second byte and at 7 as a character, B at 4 and 8. Searches
    // for a must therefore pass over 3, and one that goes back from 6 finds nothing.
    const IString mixed = text("A<aB<>aB");
    struct
    {
        unsigned found, expected;
    } const cases[] = {
        {mixed.indexOf('a'), 7},
        {mixed.indexOf('a', 3), 7},
        {mixed.indexOf(text("<>")), 5},
        {mixed.indexOf(text("aB")), 7},
        {mixed.indexOfAnyOf(text("x<a")), 2},
        {mixed.indexOfAnyOf(text(">")), 0},
        {mixed.indexOfAnyOf(text("<")), 2},
        {mixed.indexOfAnyBut(text("<aA")), 4},
        {mixed.indexOfAnyBut(text("<")), 1},
        {mixed.indexOfAnyOf(islower), 7},
        {mixed.lastIndexOf('a', 6), 0},
        {mixed.lastIndexOf(text("<a")), 2},
        {mixed.lastIndexOf('B', 7), 4},
        {mixed.lastIndexOfAnyOf(text("A<a")), 2},
        {mixed.lastIndexOfAnyBut(text("aB<>")), 2},
        {IString("AB").lastIndexOfAnyBut(text("<")), 2},
        {IString("AB").lastIndexOfAnyBut(""), 2},
        {mixed.occurrencesOf('B'), 2},
    };
    for (const auto& each : cases) {
        // The label is the row's index from 0, as the searched texts aren't kept in the table.
        check::Case row(&each - cases);
        CHECK_EQUAL(each.found, each.expected);
    }
}

TEST("changes leave no half characters")
{
    struct
    {
        IString changed;
        const char* expected;
    } const cases[] = {
        {text("A<aB").subString(3, 2, '*'), "*B"},
        {text("A<aB").subString(1, 2, '*'), "A*"},
        {text("A<aB").subString(2, 2), "<a"},
        {text("A<aB").subString(3, 4, '*'), "*B**"},
        {text("A<aB").remove(3, 1), "A B"},
        {text("A<aB").remove(2, 1), "A B"},
        {text("A<aB").remove(2, 2), "AB"},
        {text("A<aB").remove(9, 1), "A<aB"},
        {text("A<aB").leftJustify(2, '*'), "A*"},
        {text("A<aB").leftJustify(6, '*'), "A<aB**"},
        {text("A<aB").rightJustify(2, '*'), "*B"},
        {text("A<aB").rightJustify(5, '*'), "*A<aB"},
        {text("<a<b<c").center(4, '*'), "<a<b"},
        {text("A<a<b").center(3, '*'), "<a*"},
        {text("A<aB").overlayWith("x", 3, '*'), "A xB"},
        {text("A<aB").overlayWith("x", 2, '*'), "Ax*B"},
        {text("A<aB").overlayWith("x", 6, '*'), "A<aB*x"},
        {text("A<aB").insert("x", 2), "Ax<aB"},
        {text("A<aB").reverse(), "B<aA"},
        {text("a<aa").upperCase(), "A<aA"},
        {text("A<AA").lowerCase(), "a<Aa"},
        {text("  <a ").strip(), "<a"},
        {text("a<ba").strip('a'), "<b"},
        {text("<a<b").strip(text("<a")), "<b"},
        {text("A<aB").translate(text("<a"), "A"), "AAB"},
        {text("A<aB").translate("AB", text("<b")), "<b<a "},
        {text("A<aB").translate("a", "x"), "A<aB"},
        {text("a<aa").change('a', text("<>")), "<><a<>"},
    };
    for (const auto& each : cases) {
        check::Case row(&each - cases);
        // The expected text is in the notation with < and > and needs converting, whereas the
        // changed one already has the real bytes.
        CHECK_EQUAL(each.changed, text(each.expected));
    }
}
