// Searches in a text, for a piece of it or for characters of a set.
#include "ibuffer.hpp"
#include "istring.hpp"
#include <algorithm>
#include <cstring>
#include <functional>

// Gives the position, counted from 1, where a search may begin, or 0 if the pattern no longer fits
// from there on. In a text of 4, a pattern of 2 can start at 3 but not at 4.
unsigned IBuffer::startSearch(unsigned start, unsigned patternLength) const
{
    unsigned first = std::max(start, 1u);
    // The first comparison keeps the subtraction from wrapping.
    return first <= textLength && textLength - first + 1 >= patternLength ? first : 0;
}

// A start of 0 stays 0 here and finds nothing, while a forward search takes it as 1. A start too
// far back moves to the last place where the pattern fits: for 5 characters and a pattern of 2, 9
// becomes 4.
unsigned IBuffer::startBackwardsSearch(unsigned start, unsigned patternLength) const
{
    if (textLength < patternLength)
        return 0;
    return std::min({start, textLength, textLength - patternLength + 1});
}

namespace {
// One bit for each of the 256 characters, so that a test costs the same for any size of set.
// Characters that are mentioned twice do no harm.
class CharacterSet
{
public:
    constexpr CharacterSet(const char* characters, unsigned length)
    {
        for (const char* character = characters; character != characters + length; ++character)
            word(*character) |= bit(*character);
    }
    bool operator()(char character) { return word(character) & bit(character); }

private:
    constexpr std::uint64_t& word(char character)
    {
        // A char may be negative, so it has to become unsigned before it selects a word. 'A',
        // which is 65, is bit 1 of word 1.
        return words[static_cast<unsigned char>(character) / 64];
    }
    static constexpr std::uint64_t bit(char character)
    {
        return std::uint64_t{1} << (character & 63);
    }

    std::uint64_t words[4] = {};
};
}

// Words are looked for all the time, so their set is ready.
static CharacterSet setOf(const char* characters, unsigned length)
{
    // The size without 1 leaves out the NUL at the end of the array, which would otherwise count
    // as white space.
    static constexpr CharacterSet whiteSpace(IString::whiteSpace, sizeof IString::whiteSpace - 1);
    // The address is compared, not the characters. The length isn't looked at then, so whoever
    // passes this array means all of it.
    return characters == IString::whiteSpace ? whiteSpace : CharacterSet(characters, length);
}

namespace {
struct Passes
{
    bool operator()(char character) const
    {
        return test.test(static_cast<unsigned char>(character)) != 0;
    }
    // Only a reference, so the test has to outlive the search.
    const IStringTest& test;
};
}

// The first position from the start on, and the last one down from it, whose character matches.
template <class Matches>
static unsigned search(const IBuffer& buffer, unsigned start, Matches matches)
{
    const char* text = buffer.contents();
    // A start of 0, which startSearch gives when there is nothing to search, ends the loop at once
    // and is the answer, too.
    for (unsigned position = start; position && position <= buffer.length(); ++position)
        if (matches(text[position - 1]))
            return position;
    return 0;
}

// The start must not lie behind the text, as only the lower end is checked; startBackwardsSearch
// sees to that. Running down to 0 means that nothing matched.
template <class Matches>
static unsigned searchBackwards(const IBuffer& buffer, unsigned start, Matches matches)
{
    const char* text = buffer.contents();
    unsigned position = start;
    while (position && !matches(text[position - 1]))
        --position;
    return position;
}

unsigned IBuffer::positionOf(const void* found) const
{
    return found ? static_cast<const char*>(found) - contents() + 1 : 0;
}

// Looking for the first character starts faster, and memmem stays fast when that is frequent.
static const void* find(const char* from, const char* end, const char* pattern, unsigned length)
{
    for (int falseStarts = 0; falseStarts < 8; ++falseStarts) {
        // Without this the length given to memchr would wrap. The pattern needs at least one
        // character, as its first is read below.
        if (end - from < length)
            return nullptr;
        // Looks only where the whole pattern still fits, so that the comparison stays within the
        // text. For "ab" in "aab" that is the first two characters: the first is a false start,
        // the second the match.
        auto* start =
            static_cast<const char*>(std::memchr(from, *pattern, end - from - length + 1));
        if (!start || std::memcmp(start, pattern, length) == 0)
            return start;
        from = start + 1;
    }
    return memmem(from, end - from, pattern, length);
}

unsigned IBuffer::indexOf(const char* pattern, unsigned length, unsigned start) const
{
    if (length == 1)
        return indexOfAnyOf(pattern, length, start);
    // The full name keeps the plain rule for bytes, whatever a derived class makes of startSearch.
    unsigned first = IBuffer::startSearch(start, length);
    if (!first || !length)
        return 0;
    return positionOf(find(contents() + first - 1, contents() + textLength, pattern, length));
}

unsigned IBuffer::indexOf(const IStringTest& test, unsigned start) const
{
    return indexOfAnyOf(test, start);
}

unsigned IBuffer::indexOfAnyOf(const char* set, unsigned length, unsigned start) const
{
    unsigned first = IBuffer::startSearch(start, 1);
    if (!first || !length)
        return 0;
    if (length == 1)
        return positionOf(std::memchr(contents() + first - 1, *set, textLength - first + 1));
    return search(*this, first, setOf(set, length));
}

unsigned IBuffer::indexOfAnyOf(const IStringTest& test, unsigned start) const
{
    return search(*this, IBuffer::startSearch(start, 1), Passes{test});
}

// An empty set needs no check of its own: no character is in it, so the one at the start is found.
unsigned IBuffer::indexOfAnyBut(const char* set, unsigned length, unsigned start) const
{
    return search(*this, IBuffer::startSearch(start, 1), std::not_fn(setOf(set, length)));
}

unsigned IBuffer::indexOfAnyBut(const IStringTest& test, unsigned start) const
{
    return search(*this, IBuffer::startSearch(start, 1), std::not_fn(Passes{test}));
}

unsigned IBuffer::lastIndexOf(const char* pattern, unsigned length, unsigned start) const
{
    if (!length)
        return 0;
    unsigned position = IBuffer::startBackwardsSearch(start, length);
    while (position) {
        // Finds the last place, at or before the position, of the pattern's first character. For
        // "ab" in "abac" that is 3, which fails, and then 1. The start was limited to where the
        // pattern fits, so the comparison doesn't run over the end.
        position = positionOf(memrchr(contents(), *pattern, position));
        if (!position || std::memcmp(contents() + position - 1, pattern, length) == 0)
            break;
        --position;
    }
    return position;
}

unsigned IBuffer::lastIndexOf(const IStringTest& test, unsigned start) const
{
    return lastIndexOfAnyOf(test, start);
}

unsigned IBuffer::lastIndexOfAnyOf(const char* set, unsigned length, unsigned start) const
{
    return searchBackwards(*this, IBuffer::startBackwardsSearch(start, 1), setOf(set, length));
}

unsigned IBuffer::lastIndexOfAnyOf(const IStringTest& test, unsigned start) const
{
    return searchBackwards(*this, IBuffer::startBackwardsSearch(start, 1), Passes{test});
}

unsigned IBuffer::lastIndexOfAnyBut(const char* set, unsigned length, unsigned start) const
{
    return searchBackwards(*this, IBuffer::startBackwardsSearch(start, 1),
                           std::not_fn(setOf(set, length)));
}

unsigned IBuffer::lastIndexOfAnyBut(const IStringTest& test, unsigned start) const
{
    return searchBackwards(*this, IBuffer::startBackwardsSearch(start, 1),
                           std::not_fn(Passes{test}));
}
