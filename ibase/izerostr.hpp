// A string whose positions count from 0. A search that finds nothing answers notFound.
//
//   IZeroBasedString name = "Ada Byron";
//   const unsigned blank = name.indexOf(' '); // 3
#pragma once
#include "istring.hpp"
#include <utility>

// Shifts positions on their way into IString, which counts from 1, and shifts the answers back. It
// adds no data, so a text converts either way without change. Counts, word numbers and pad
// characters are not positions and pass unshifted.
class IZeroBasedString : public IString
{
public:
    // This is what toZeroBased() makes of the base's answer 0, since 0 - 1 wraps around to
    // 0xFFFFFFFF.
    static constexpr unsigned notFound = 0xFFFFFFFF;
    // The greatest index that can still be shifted: 0xFFFFFFFE becomes 0xFFFFFFFF, while notFound
    // would wrap to 0.
    static constexpr unsigned last = notFound - 1;

    using IString::IString;
    IZeroBasedString() = default;
    IZeroBasedString(const IString& text) : IString(text) {}
    IZeroBasedString(const IZeroBasedString&) = default;
    IZeroBasedString& operator=(const IZeroBasedString&) = default;
    virtual ~IZeroBasedString() = default;

    // Position 4 becomes 3. Position 0 wraps to notFound, so the searches need no branch for a
    // miss.
    static unsigned toZeroBased(unsigned position) { return position - 1; }
    // Index 3 becomes 4, and notFound wraps to 0. insert() depends on this wrap for its default,
    // whereas the index operators use indexed(), which does not wrap.
    static unsigned toOneBased(unsigned position) { return position + 1; }

    // clang-format off
    const char& operator[](unsigned index) const { return IString::operator[](indexed(index)); }
    // Only for characters that are there.
    char& operator[](unsigned index) { return std::as_const(*this)[index], IString::operator[](indexed(index)); }
    // Without narrowed(), an index of 4294967296 would be cut to 0 and reach the first character.
    const char& operator[](IWideNumber auto index) const { return (*this)[narrowed(index)]; }
    // Ends in the unsigned overload above, so the character is read through the const operator
    // first here, too.
    char& operator[](IWideNumber auto index) { return (*this)[narrowed(index)]; }
    int charType(unsigned index) const { return IString::charType(toOneBased(index)); }

    // What is sought is a text or a test.
    unsigned indexOf(const auto& sought, unsigned start = 0) const { return toZeroBased(IString::indexOf(sought, toOneBased(start))); }
    unsigned indexOfAnyOf(const auto& sought, unsigned start = 0) const { return toZeroBased(IString::indexOfAnyOf(sought, toOneBased(start))); }
    unsigned indexOfAnyBut(const auto& sought, unsigned start = 0) const { return toZeroBased(IString::indexOfAnyBut(sought, toOneBased(start))); }
    // Searches backwards; the default start becomes the base's 0xFFFFFFFF, which lies behind every
    // shorter text, so the whole text is searched.
    unsigned lastIndexOf(const auto& sought, unsigned start = last) const { return toZeroBased(IString::lastIndexOf(sought, toOneBased(start))); }
    unsigned lastIndexOfAnyOf(const auto& sought, unsigned start = last) const { return toZeroBased(IString::lastIndexOfAnyOf(sought, toOneBased(start))); }
    unsigned lastIndexOfAnyBut(const auto& sought, unsigned start = last) const { return toZeroBased(IString::lastIndexOfAnyBut(sought, toOneBased(start))); }
    // Only the start is shifted. The result is a number of finds, and 0 stays 0.
    unsigned occurrencesOf(const auto& sought, unsigned start = 0) const { return IString::occurrencesOf(sought, toOneBased(start)); }
    // Words keep their numbers from 1; only the character position that comes back is shifted.
    unsigned indexOfWord(unsigned number) const { return toZeroBased(IString::indexOfWord(number)); }
    unsigned indexOfPhrase(const IString& phrase, unsigned startWord = 1) const { return toZeroBased(IString::indexOfPhrase(phrase, startWord)); }

    IZeroBasedString subString(unsigned start) const { return IString::subString(toOneBased(start)); }
    // The count is a length and stays as it is: start 2 with count 3 asks the base for 3
    // characters from position 3.
    IZeroBasedString subString(unsigned start, unsigned count, char pad = ' ') const { return IString::subString(toOneBased(start), count, pad); }
    // Changes this text in place. same() gives the result this class's type, so that a further
    // call in a chain counts from 0 again.
    IZeroBasedString& change(const ITextual auto& pattern, const ITextual auto& replacement, unsigned start = 0, unsigned maxChanges = toEnd) { return same(IString::change(pattern, replacement, toOneBased(start), maxChanges)); }
    // Inserts behind the character with the index, by default in front of all.
    IZeroBasedString& insert(const ITextual auto& text, unsigned index = notFound, char pad = ' ') { return same(IString::insert(text, toOneBased(index), pad)); }
    IZeroBasedString& overlayWith(const ITextual auto& text, unsigned index = 0, char pad = ' ') { return same(IString::overlayWith(text, toOneBased(index), pad)); }
    IZeroBasedString& remove(unsigned start, unsigned count = toEnd) { return same(IString::remove(toOneBased(start), count)); }

    // The static forms work on a copy made from the argument and leave the caller's text as it
    // was.
    static IZeroBasedString change(const IString& text, const ITextual auto& pattern, const ITextual auto& replacement, unsigned start = 0, unsigned maxChanges = toEnd) { return IZeroBasedString(text).change(pattern, replacement, start, maxChanges); }
    static IZeroBasedString insert(const IString& text, const ITextual auto& inserted, unsigned index = notFound, char pad = ' ') { return IZeroBasedString(text).insert(inserted, index, pad); }
    static IZeroBasedString overlayWith(const IString& text, const ITextual auto& overlay, unsigned index = 0, char pad = ' ') { return IZeroBasedString(text).overlayWith(overlay, index, pad); }
    static IZeroBasedString remove(const IString& text, unsigned start, unsigned count = toEnd) { return IZeroBasedString(text).remove(start, count); }
    // clang-format on

private:
    // An index behind every text stays behind it.
    static unsigned indexed(unsigned index) { return index == notFound ? notFound : index + 1; }
    // Negative numbers and those above 0xFFFFFFFF become notFound, which indexed() then keeps: -1
    // and 4294967296 both end there.
    static unsigned narrowed(auto index) { return std::in_range<unsigned>(index) ? static_cast<unsigned>(index) : notFound; }
    // The argument is there to be evaluated: the base function has changed this object by the time
    // the body runs, and the reference it returned is not needed.
    IZeroBasedString& same(IString&) { return *this; }
};
