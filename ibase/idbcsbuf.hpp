// The storage of strings where the code page has double-byte characters: a lead byte and a trail
// byte. Searches find only where characters begin, and no change leaves half of one.
#pragma once
#include "ibuffer.hpp"
#include <string_view>
#include <vector>

// Stores text whose characters take one or two bytes, and overrides the queries, searches and
// edits of IBuffer to suit them. Positions count bytes from 1, not characters. The lead byte
// table, asked through isLeadByte, judges a byte by its value alone, so the length helpers are
// right only where a character begins. Code that walks the text therefore starts at a known
// beginning and steps by the length of each character. The private templates take the matching
// rule as a parameter, which lets searches for patterns, sets and tests share one walk.
class IDBCSBuffer : public IBuffer
{
public:
    static Boolean isSingleByteCharacter(const char* character)
    {
        return charLength(character) == 1;
    }
    // Reads just the first byte. A lead byte gives 2 with no look at what follows, so near the end
    // of a text the caller has to know that the second byte is there.
    static unsigned charLength(const char* character) { return isLeadByte(*character) ? 2 : 1; }
    // In the current locale.
    static unsigned maxCharLength();
    // Position 1 reads contents()[0]. Position 0 is not allowed, as the unsigned subtraction would
    // wrap to a huge index.
    Boolean isLeadByteAt(unsigned position) const { return isLeadByte(contents()[position - 1]); }
    // With a lead byte at position 3 the answer is 2, and the next character begins at 5.
    unsigned charLengthAt(unsigned position) const { return isLeadByteAt(position) ? 2 : 1; }
    Boolean previousIsDoubleByte(unsigned position) const;
    // Of the character that ends before the position.
    unsigned previousCharacterLength(unsigned position) const;
    // The set is read character by character, too.
    Boolean isCharacterInSet(unsigned position, const char* set, unsigned length) const;

    // 0 for a single-byte character, 1 for a lead byte, 2 for a trail byte.
    int charType(unsigned position) const override;
    const char* nextCharacter(const char* character) const override;
    const char* nextCharacterStart(const char* character) const override;
    IBuffer* subString(unsigned start, unsigned count, char pad) const override;

    Boolean isDBCS() const override;
    Boolean isSBCS() const override;
    Boolean isValidDBCS() const override;
    Boolean includesDBCS() const override;
    Boolean includesSBCS() const override;

    // clang-format off
    unsigned indexOf(const char* pattern, unsigned length, unsigned start) const override;
    // Both overloads of a name are overridden together. If one were left out, the other would hide
    // it from calls made through this class.
    unsigned indexOf(const IStringTest& test, unsigned start) const override;
    unsigned indexOfAnyBut(const char* set, unsigned length, unsigned start) const override;
    unsigned indexOfAnyBut(const IStringTest& test, unsigned start) const override;
    unsigned indexOfAnyOf(const char* set, unsigned length, unsigned start) const override;
    unsigned indexOfAnyOf(const IStringTest& test, unsigned start) const override;
    unsigned lastIndexOf(const char* pattern, unsigned length, unsigned start) const override;
    unsigned lastIndexOf(const IStringTest& test, unsigned start) const override;
    unsigned lastIndexOfAnyBut(const char* set, unsigned length, unsigned start) const override;
    unsigned lastIndexOfAnyBut(const IStringTest& test, unsigned start) const override;
    unsigned lastIndexOfAnyOf(const char* set, unsigned length, unsigned start) const override;
    unsigned lastIndexOfAnyOf(const IStringTest& test, unsigned start) const override;

    IBuffer* center(unsigned length, char pad) override;
    IBuffer* insert(const char* text, unsigned length, unsigned position, char pad) override;
    IBuffer* leftJustify(unsigned length, char pad) override;
    IBuffer* lowerCase() override;
    IBuffer* overlayWith(const char* text, unsigned length, unsigned position, char pad) override;
    IBuffer* remove(unsigned start, unsigned count) override;
    IBuffer* reverse() override;
    IBuffer* rightJustify(unsigned length, char pad) override;
    IBuffer* strip(const char* set, unsigned length, int mode) override;
    IBuffer* strip(const IStringTest& test, int mode) override;
    IBuffer* translate(const char* input, unsigned inputLength, const char* output, unsigned outputLength, char pad) override;
    IBuffer* upperCase() override;
    // clang-format on

    unsigned startSearch(unsigned start, unsigned patternLength) const override;
    unsigned startBackwardsSearch(unsigned start, unsigned patternLength) const override;
    IBuffer* allocate(unsigned length) const override;
    const char* className() const override;

private:
    friend class IBuffer;
    // Being private, it leaves the making of these buffers to IBuffer, the friend above, and to
    // the members of this class.
    explicit IDBCSBuffer(unsigned length) : IBuffer(length) {}

    Boolean isTrailByteAt(unsigned position) const;
    Boolean splitsCharacter(unsigned cut) const;
    IBuffer* coverHalves(IBuffer* result, unsigned place, unsigned offset, unsigned length,
                         char pad) const;
    unsigned endOfCharacter(unsigned position) const;
    IBuffer* flipCase(char firstLetter);
    // The views own no bytes: the text they point into must outlive the vector and stay unchanged
    // while they are used.
    static std::vector<std::string_view> split(std::string_view text);

    template <class Matches>
    unsigned search(unsigned start, Matches matches) const;
    template <class Matches>
    unsigned searchBackwards(unsigned start, unsigned patternLength, Matches matches) const;
    // The answer's type is deduced from the body, so the definition has to stand before the first
    // use in a source file. The same holds for the next two.
    auto isIn(const char* set, unsigned length) const;
    auto isNotIn(const char* set, unsigned length) const;
    auto passes(const IStringTest& test, bool wanted) const;

    // Where char is signed, a byte such as 0x81 is -127 and would index before the table; the cast
    // makes it 129.
    static Boolean isLeadByte(char byte) { return leadByteTable[static_cast<unsigned char>(byte)]; }
};
