/*
 * Checks that the library's general stream operators step back where a class derived from a
 * library class brings its own. Money, Place and Tag define theirs for the standard streams and
 * for the run time's, and each of the two tests sends the same objects through one of these
 * families.
 */
#include "check.h"
#include "ipair.hpp"
#include <fstream.h>
#include <fstream>
#include <sstream>
#include <strstream.h>

// A program's own classes with their own operators, which the general ones leave alone.
struct Money : IVBase
{};
std::ostream& operator<<(std::ostream& stream, const Money&) { return stream << "12.34"; }
::ostream& operator<<(::ostream& stream, const Money&) { return stream << "12.34"; }

struct Place : IPoint
{
    using IPoint::IPoint;
};
std::ostream& operator<<(std::ostream& stream, const Place&) { return stream << "here"; }
::ostream& operator<<(::ostream& stream, const Place&) { return stream << "here"; }

struct Tag : IString
{};
std::istream& operator>>(std::istream& stream, Tag& tag)
{
    // Removes from position 1 to the end, which empties the tag; the input is then skipped up to
    // and including '>'.
    tag.remove(1);
    return stream.ignore(100, '>');
}
::istream& operator>>(::istream& stream, Tag& tag)
{
    tag.remove(1);
    return stream.ignore(100, '>');
}

// No stream at all, but a class with its own << for any value. The library's operators must
// neither take these calls over nor make them ambiguous.
struct Log
{
    template <class Value>
    Log& operator<<(const Value&)
    {
        ++values;
        return *this;
    }
    int values = 0;
};

TEST("a program's own stream operators come before those for all objects")
{
    std::ostringstream out;
    out << Money() << ' ' << Place(1, 2) << ' ' << IPoint(1, 2) << ' ' << IString("text");
    CHECK_EQUAL(out.str(), "12.34 here (1,2) text");
    Log log;
    log << IString("text") << IPoint(1, 2);
    CHECK_EQUAL(log.values, 2);

    std::istringstream in("<b>word rest");
    Tag tag;
    IString word;
    in >> tag >> word;
    // Read as a plain string, the tag would have swallowed "<b>word" and left "rest" for the word.
    CHECK_EQUAL(word, "word");
}

TEST("the run time's streams take objects as the standard library's do")
{
    char text[100] = {};
    ostrstream out(text, sizeof text);
    out << Money() << ' ' << Place(1, 2) << ' ' << IPoint(1, 2) << ' ' << IString("text") << ends;
    CHECK_EQUAL(IString(text), "12.34 here (1,2) text");

    char source[] = "<b>word rest\nline";
    istrstream in(source);
    Tag tag;
    IString word;
    in >> tag >> word;
    CHECK_EQUAL(word, "word");
    CHECK_EQUAL(IString::lineFrom(in), "rest");
}
