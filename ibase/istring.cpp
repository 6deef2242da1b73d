/*
 * Builds the string on IBuffer: searches pass their text and length to the buffer, and edits give
 * the buffer that comes back to take(). Positions count from 1, and a search answers 0 when it
 * finds nothing. Buffers may be shared between strings, so code that writes into the characters of
 * an existing text calls makeUnique() first.
 */
#include "istring.hpp"
#include "iexcept.hpp"
#include "librarymessages.h"
#include "runtel.hpp"
#include <charconv>
#include <functional>

constinit char* IString::nullBufferData = nullptr;

const char* const IString::emptyText = "";
const char* const IString::zeroText = "0";
const char* const IString::maxLongText = "2147483647";

// The shorter forms pass null and 0 for the missing parts; the one with three parts makes the
// buffer.
IString::IString(const void* data, unsigned length, char pad)
    : IString(data, length, nullptr, 0, pad)
{}

IString::IString(const void* first, unsigned firstLength, const void* second, unsigned secondLength,
                 char pad)
    : IString(first, firstLength, second, secondLength, nullptr, 0, pad)
{}

IString::IString(const void* first, unsigned firstLength, const void* second, unsigned secondLength,
                 const void* third, unsigned thirdLength, char pad)
    : IString(IBuffer::nullBuffer()->newBuffer(first, firstLength, second, secondLength, third,
                                               thirdLength, pad))
{}

template <class Number>
IBuffer* IString::decimal(Number number)
{
    // Room for the longest: 18446744073709551615 has 20 digits, -9223372036854775808 has 19 and a
    // sign.
    constexpr unsigned mostDigits = 20;
    IBuffer* result = IBuffer::nullBuffer()->allocate(mostDigits);
    char* digits = result->contents();
    // std::to_chars returns the end of what it wrote, so 42 sets the length to 2. The room
    // suffices, so its error code isn't asked for.
    result->setLength(std::to_chars(digits, digits + mostDigits, number).ptr - digits);
    return result;
}

IString::IString(long number) : IString(decimal(number)) {}

IString::IString(unsigned long number) : IString(decimal(number)) {}

IString::IString(double number) : IString()
{
    // 15 significant digits take at most 22 characters, as in -1.23456789012345e-100, so the area
    // has room for the end mark, too.
    char area[32];
    *this = IString(area, runtel::snprintf(area, sizeof area, "%.*g", 15, number));
}

long IString::asInt() const { return runtel::strtol(text, nullptr, 10); }
unsigned long IString::asUnsigned() const { return runtel::strtoul(text, nullptr, 10); }
double IString::asDouble() const { return runtel::strtod(text, nullptr); }

IString IString::asDebugInfo() const
{
    return "IString(@" + IString(reinterpret_cast<unsigned long>(this)) + ",pBuffer->" +
           buffer()->asDebugInfo() + ")";
}

[[noreturn]] static void throwBadIndex(const char* function, unsigned long line)
{
    IException::throwLibraryError(LibraryMessage::outsideText,
                                  IExceptionLocation::in("istring5", function, line));
    __builtin_unreachable();
}

const char& IString::operator[](unsigned position) const
{
    // Positions 0 and 1 both give the first character. Reading behind the last one throws, and an
    // empty text has nothing to give.
    if (position > length() || length() == 0)
        throwBadIndex("IString::operator[](unsigned int) const", 123);
    return text[position ? position - 1 : 0];
}

const char& IString::operator[](int position) const
{
    if (position < 0)
        throwBadIndex("IString::operator[](int) const", 167);
    if (static_cast<unsigned>(position) > length() || length() == 0)
        throwBadIndex("IString::operator[](int) const", 177);
    return text[position ? position - 1 : 0];
}

char& IString::operator[](unsigned position)
{
    unsigned offset = position ? position - 1 : 0;
    // Writing behind the end lengthens the text: position 5 in "ab" has offset 4, so 3 pad
    // characters are added.
    if (offset >= length())
        append(IString(nullptr, offset + 1 - length()));
    // The caller may write through the reference, so no other string may share the buffer. The
    // member text is read last, as append() and makeUnique() can replace the buffer.
    makeUnique();
    return text[offset];
}

char& IString::operator[](int position)
{
    // As unsigned, -1 would be 4294967295, and the text would be lengthened to that.
    if (position < 0)
        throwBadIndex("IString::operator[](int)", 190);
    return (*this)[static_cast<unsigned>(position)];
}

void IString::makeUnique()
{
    if (!buffer()->isUnshared())
        take(buffer()->changeable());
}

static IString joined(ITextView left, ITextView right)
{
    return IString(left.data, left.length, right.data, right.length);
}

IString IString::operator+(const IString& other) const& { return joined(*this, other); }
IString IString::operator+(const char* other) const& { return joined(*this, other); }
IString operator+(const char* left, const IString& right) { return joined(left, right); }

// Defines both forms of a search, for a text and for a test of characters, each by the buffer's
// method of the same name.
#define SEARCH(operation)                                                                          \
    unsigned IString::operation(ITextView sought, unsigned start) const                            \
    {                                                                                              \
        return buffer()->operation(sought.data, sought.length, start);                             \
    }                                                                                              \
    unsigned IString::operation(const IStringTest& test, unsigned start) const                     \
    {                                                                                              \
        return buffer()->operation(test, start);                                                   \
    }

SEARCH(indexOf)
SEARCH(indexOfAnyOf)
SEARCH(indexOfAnyBut)
SEARCH(lastIndexOf)
SEARCH(lastIndexOfAnyOf)
SEARCH(lastIndexOfAnyBut)

unsigned IString::occurrencesOf(ITextView pattern, unsigned start) const
{
    unsigned count = 0;
    // Goes on behind each match, so matches don't overlap: "aa" is found twice in "aaaa", at 1 and
    // 3.
    for (unsigned at = indexOf(pattern, start); at; at = indexOf(pattern, at + pattern.length))
        ++count;
    return count;
}

unsigned IString::occurrencesOf(const IStringTest& test, unsigned start) const
{
    unsigned count = 0;
    for (unsigned at = indexOf(test, start); at; at = indexOf(test, at + 1))
        ++count;
    return count;
}

IBase::Boolean IString::isBinaryDigits() const { return !indexOfAnyBut("01"); }

IBase::Boolean IString::isAbbreviationOf(ITextView fullText, unsigned minimumLength) const
{
    // The lengths are compared first, so std::memcmp doesn't read beyond fullText. "app"
    // abbreviates "apple" with a minimum of 3, but not of 4.
    return length() >= minimumLength && length() <= fullText.length &&
           std::memcmp(text, fullText.data, length()) == 0;
}

// Goes through text and pattern together and, after a mismatch, goes back only to the last
// zeroOrMore, so it needs no recursion. For "aab" and "*ab", with * as zeroOrMore, the b fails
// against the second a; the star then takes the first a, and "ab" matches the rest.
IBase::Boolean IString::matchesPattern(ITextView pattern, char zeroOrMore, char anyOne) const
{
    unsigned at = 0, next = 0;
    // Behind the last zeroOrMore, and where the text that follows it was last tried.
    unsigned resume = 0, tried = 0;
    while (at < length()) {
        bool hasMore = next < pattern.length;
        char wanted = hasMore ? pattern.data[next] : '\0';
        if (hasMore && wanted == zeroOrMore) {
            // Behind a zeroOrMore this is at least 1, so 0 can mean that there was none yet.
            resume = ++next;
            tried = at;
        } else if (hasMore && (wanted == anyOne || wanted == text[at])) {
            ++next;
            ++at;
        } else if (resume) {
            next = resume;
            at = ++tried;
        } else {
            return false;
        }
    }
    // A zeroOrMore left at the end stands for nothing: "ab" matches "ab*", and an empty text
    // matches "*".
    while (next < pattern.length && pattern.data[next] == zeroOrMore)
        ++next;
    return next == pattern.length;
}

IString& IString::center(unsigned length, char pad) { return take(buffer()->center(length, pad)); }
IString& IString::leftJustify(unsigned length, char pad)
{
    return take(buffer()->leftJustify(length, pad));
}
IString& IString::rightJustify(unsigned length, char pad)
{
    return take(buffer()->rightJustify(length, pad));
}
IString& IString::lowerCase() { return take(buffer()->lowerCase()); }
IString& IString::upperCase() { return take(buffer()->upperCase()); }
IString& IString::reverse() { return take(buffer()->reverse()); }
IString& IString::replicate(unsigned count) { return take(buffer()->replicate(count)); }
IString& IString::remove(unsigned start, unsigned count)
{
    return take(buffer()->remove(start, count));
}

IString& IString::changeText(ITextView pattern, ITextView replacement, unsigned start,
                             unsigned maxChanges)
{
    return take(buffer()->change(pattern.data, pattern.length, replacement.data, replacement.length,
                                 start, maxChanges));
}

IString& IString::insertText(ITextView inserted, unsigned position, char pad)
{
    return take(buffer()->insert(inserted.data, inserted.length, position, pad));
}

IString& IString::overlayText(ITextView overlay, unsigned position, char pad)
{
    return take(buffer()->overlayWith(overlay.data, overlay.length, position, pad));
}

IString& IString::translateText(ITextView input, ITextView output, char pad)
{
    return take(buffer()->translate(input.data, input.length, output.data, output.length, pad));
}

bool IString::isSpace(char character)
{
    // isspace() takes the values of unsigned char; a negative char would be outside of its range.
    return runtel::isspace(static_cast<unsigned char>(character));
}

IString& IString::strip(const char* set, unsigned length, int mode)
{
    return take(buffer()->strip(set, length, mode));
}

#define STRIP(operation, mode)                                                                     \
    IString& IString::operation() { return operation(IStringTest(runtel::isspace)); }              \
    IString& IString::operation(ITextView set) { return strip(set.data, set.length, mode); }       \
    IString& IString::operation(const IStringTest& test)                                           \
    {                                                                                              \
        return take(buffer()->strip(test, mode));                                                  \
    }

STRIP(strip, IBuffer::both)
STRIP(stripLeading, IBuffer::leading)
STRIP(stripTrailing, IBuffer::trailing)

IString IString::subString(unsigned start) const
{
    // 0 starts at the first character, like 1. From 4 in "hello", 5 - 4 + 1 leaves 2 characters,
    // "lo"; a start behind the end gives an empty text.
    unsigned first = start ? start : 1;
    return first > length() ? IString() : subString(first, length() - first + 1);
}

IString IString::subString(unsigned start, unsigned count, char pad) const
{
    return IString(buffer()->subString(start, count, pad));
}

template <class Combine>
IString& IString::combine(ITextView mask, Combine combineBytes)
{
    // Without this, the loop would read the first byte of an empty mask.
    if (!mask.length)
        return *this;
    // The mask may lie in this very text, so the old text stays until the end.
    IString old(*this);
    makeUnique();
    unsigned next = 0;
    for (char& character : buffer()->characters()) {
        character = combineBytes(character, mask.data[next]);
        // A short mask starts over: two bytes go over five characters as 0, 1, 0, 1, 0.
        next = next + 1 == mask.length ? 0 : next + 1;
    }
    return *this;
}

IString& IString::operator&=(ITextView mask) { return combine(mask, std::bit_and<char>()); }
IString& IString::operator|=(ITextView mask) { return combine(mask, std::bit_or<char>()); }
IString& IString::operator^=(ITextView mask) { return combine(mask, std::bit_xor<char>()); }

// A mask of eight set bits, repeated over the text, turns each bit around: 0x41 becomes 0xBE.
IString IString::operator~() const { return *this ^ '\xFF'; }
