#include "ibuffer.hpp"
#include "idbcsbuf.hpp"
#include "iexcept.hpp"
#include "istring.hpp"
#include "platform/kernel/system.h"
#include "runtel.hpp"
#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <functional>
#include <numeric>
#include <vector>

constinit IBuffer* IBuffer::nullBufferInstance = nullptr;
constinit IBuffer* IBuffer::sbcsNullBufferInstance = nullptr;
constinit unsigned char IBuffer::leadByteTable[256] = {};

void IBuffer::overflow()
{
    IException::throwLibraryError(51, IExceptionLocation("ibuffer0", "IBuffer::overflow()", 450),
                                  IException::invalidRequest, IException::recoverable);
    __builtin_unreachable();
}

// The code page tells which bytes begin a double-byte character; where it has none, the environment
// may name them, each by itself.
IBase::Boolean IBuffer::readLeadBytes()
{
    unsigned char ranges[12] = {};
    const CountryCode current = {0, 0};
    if (DosQueryDBCSEnv(sizeof ranges, &current, ranges) == NO_ERROR && ranges[0]) {
        for (const unsigned char* range = ranges; range[0]; range += 2)
            for (unsigned byte = range[0]; byte <= range[1]; ++byte)
                leadByteTable[byte] = 1;
        return true;
    }
    const char* bytes = std::getenv("IDBCSTABLE");
    if (!bytes || !*bytes)
        return false;
    for (; *bytes; ++bytes)
        leadByteTable[static_cast<unsigned char>(*bytes)] = 1;
    return true;
}

IBuffer* IBuffer::initialize()
{
    IBuffer* buffer = new (0u) IBuffer(0);
    if (readLeadBytes()) {
        buffer->uses = notCounted;
        sbcsNullBufferInstance = buffer;
        buffer = new (0u) IDBCSBuffer(0);
    }
    setNullBuffer(buffer);
    return buffer;
}

void IBuffer::setNullBuffer(IBuffer* buffer)
{
    buffer->uses = notCounted;
    nullBufferInstance = buffer;
    IString::setNullBufferData(buffer->contents());
}

const char* IBuffer::className() const { return "IBuffer"; }

// An empty result is plain for a plain text, also where new texts know double-byte characters.
IBuffer* IBuffer::emptyBuffer() const
{
    bool isPlain = sbcsNullBufferInstance && className() == sbcsNullBufferInstance->className();
    return isPlain ? sbcsNullBufferInstance : nullBufferInstance;
}

static char* putPiece(char* place, const void* piece, unsigned length, char pad)
{
    if (!piece)
        return std::fill_n(place, length, pad);
    std::memcpy(place, piece, length);
    return place + length;
}

IBuffer* IBuffer::newBuffer(const void* first, unsigned firstLength, const void* second,
                            unsigned secondLength, const void* third, unsigned thirdLength,
                            char pad) const
{
    unsigned total = checkAddition(checkAddition(firstLength, secondLength), thirdLength);
    if (total == 0)
        return emptyBuffer()->unchanged();

    IBuffer* result = allocate(total);
    char* place = putPiece(result->contents(), first, firstLength, pad);
    place = putPiece(place, second, secondLength, pad);
    putPiece(place, third, thirdLength, pad);
    return result;
}

IBuffer* IBuffer::newBuffer(const void* text, unsigned length) const
{
    if (length == 0)
        return emptyBuffer()->unchanged();
    IBuffer* result = allocate(length);
    std::memcpy(result->contents(), text, length);
    return result;
}

IBuffer* IBuffer::newLongerBuffer(const void* text, unsigned length) const
{
    unsigned total = checkAddition(textLength, length);
    unsigned wanted = total;
    if (isUnshared())
        wanted = std::max(total, std::min(textLength, lengthLimit / 2) * 2);
    IBuffer* longer = allocate(wanted);
    std::memcpy(longer->contents(), contents(), textLength);
    std::memcpy(longer->contents() + textLength, text, length);
    longer->setLength(total);
    return longer;
}

IBuffer* IBuffer::changeable()
{
    return isUnshared() ? unchanged() : newBuffer(contents(), textLength);
}

IString IBuffer::asDebugInfo() const
{
    IString shown = contents();
    if (textLength >= 24)
        shown = IString(contents(), 10) + "..." + IString(contents() + textLength - 10, 10);
    return IString(className()) + "(@" + IString(reinterpret_cast<unsigned long>(this)) +
           ",refs=" + IString(useCount()) + ",len=" + IString(textLength) + ",data=[" + shown +
           "])";
}

int IBuffer::charType(unsigned) const { return 0; }
const char* IBuffer::nextCharacter(const char* character) const { return character; }
const char* IBuffer::nextCharacterStart(const char* character) const { return character; }

IBuffer* IBuffer::subString(unsigned start, unsigned count, char pad) const
{
    unsigned before = start ? start - 1 : 0;
    unsigned taken = before < textLength ? std::min(count, textLength - before) : 0;
    return newBuffer(contents() + before, taken, nullptr, count - taken, nullptr, 0, pad);
}

IBase::Boolean IBuffer::allPass(IStringTest::Function function) const
{
    return textLength && !indexOfAnyBut(IStringTest(function), 1);
}

IBase::Boolean IBuffer::isAlphanumeric() const { return allPass(runtel::isalnum); }
IBase::Boolean IBuffer::isAlphabetic() const { return allPass(runtel::isalpha); }
IBase::Boolean IBuffer::isControl() const { return allPass(runtel::iscntrl); }
IBase::Boolean IBuffer::isDigits() const { return allPass(runtel::isdigit); }
IBase::Boolean IBuffer::isGraphics() const { return allPass(runtel::isgraph); }
IBase::Boolean IBuffer::isHexDigits() const { return allPass(runtel::isxdigit); }
IBase::Boolean IBuffer::isLowerCase() const { return allPass(runtel::islower); }
IBase::Boolean IBuffer::isPrintable() const { return allPass(runtel::isprint); }
IBase::Boolean IBuffer::isPunctuation() const { return allPass(runtel::ispunct); }
IBase::Boolean IBuffer::isUpperCase() const { return allPass(runtel::isupper); }
IBase::Boolean IBuffer::isWhiteSpace() const { return allPass(runtel::isspace); }

IBase::Boolean IBuffer::isASCII() const
{
    return allPass([](int character) -> int { return character < 0x80; });
}

IBase::Boolean IBuffer::isDBCS() const { return false; }
IBase::Boolean IBuffer::isMBCS() const { return isDBCS(); }
IBase::Boolean IBuffer::isSBCS() const { return true; }
IBase::Boolean IBuffer::isValidDBCS() const { return true; }
IBase::Boolean IBuffer::isValidMBCS() const { return isValidDBCS(); }
IBase::Boolean IBuffer::includesDBCS() const { return false; }
IBase::Boolean IBuffer::includesMBCS() const { return includesDBCS(); }
IBase::Boolean IBuffer::includesSBCS() const { return true; }

unsigned IBuffer::startSearch(unsigned start, unsigned patternLength) const
{
    unsigned first = std::max(start, 1u);
    return first <= textLength && textLength - first + 1 >= patternLength ? first : 0;
}

unsigned IBuffer::startBackwardsSearch(unsigned start, unsigned patternLength) const
{
    if (textLength < patternLength)
        return 0;
    return std::min({start, textLength, textLength - patternLength + 1});
}

namespace {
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
    static constexpr CharacterSet whiteSpace(IString::whiteSpace, sizeof IString::whiteSpace - 1);
    return characters == IString::whiteSpace ? whiteSpace : CharacterSet(characters, length);
}

namespace {
struct Passes
{
    bool operator()(char character) const
    {
        return test.test(static_cast<unsigned char>(character)) != 0;
    }
    const IStringTest& test;
};
}

// The first position from the start on, and the last one down from it, whose character matches.
template <class Matches>
static unsigned search(const IBuffer& buffer, unsigned start, Matches matches)
{
    const char* text = buffer.contents();
    for (unsigned position = start; position && position <= buffer.length(); ++position)
        if (matches(text[position - 1]))
            return position;
    return 0;
}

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
        if (end - from < length)
            return nullptr;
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

IBuffer* IBuffer::center(unsigned length, char pad)
{
    if (length == textLength)
        return unchanged();
    if (length < textLength)
        return part((textLength - length) / 2, length);
    unsigned left = (length - textLength) / 2;
    return newBuffer(nullptr, left, contents(), textLength, nullptr, length - textLength - left,
                     pad);
}

IBuffer* IBuffer::change(const char* pattern, unsigned patternLength, const char* replacement,
                         unsigned replacementLength, unsigned start, unsigned maxChanges)
{
    std::vector<unsigned> found;
    unsigned position = maxChanges ? indexOf(pattern, patternLength, start) : 0;
    while (position) {
        found.push_back(position - 1);
        if (found.size() == maxChanges)
            break;
        position = indexOf(pattern, patternLength, position + patternLength);
    }
    if (found.empty())
        return unchanged();

    unsigned count = found.size();
    if (patternLength == replacementLength) {
        // The replacement may be a piece of this very text.
        std::less<const char*> before;
        bool isOwnText =
            !before(replacement, contents()) && !before(contents() + textLength, replacement);
        IBuffer* result = isOwnText ? part(0, textLength) : changeable();
        for (unsigned offset : found)
            std::memcpy(result->contents() + offset, replacement, replacementLength);
        return result;
    }

    unsigned kept = textLength - count * patternLength;
    unsigned total = kept;
    if (replacementLength)
        total = checkAddition(kept, checkMultiplication(count, replacementLength));
    if (!total)
        return emptyBuffer()->unchanged();

    IBuffer* result = allocate(total);
    char* place = result->contents();
    unsigned copied = 0;
    for (unsigned offset : found) {
        place = putPiece(place, contents() + copied, offset - copied, ' ');
        place = putPiece(place, replacement, replacementLength, ' ');
        copied = offset + patternLength;
    }
    putPiece(place, contents() + copied, textLength - copied, ' ');
    return result;
}

IBuffer* IBuffer::replicate(unsigned count)
{
    if (!textLength || count == 1)
        return unchanged();
    if (!count)
        return emptyBuffer()->unchanged();

    unsigned total = checkMultiplication(count, textLength);
    IBuffer* result = allocate(total);
    char* text = result->contents();
    std::memcpy(text, contents(), textLength);
    for (unsigned filled = textLength; filled < total;) {
        unsigned copied = std::min(filled, total - filled);
        std::memcpy(text + filled, text, copied);
        filled += copied;
    }
    return result;
}

IBuffer* IBuffer::insert(const char* text, unsigned length, unsigned position, char pad)
{
    if (position > textLength)
        return newBuffer(contents(), textLength, nullptr, position - textLength, text, length, pad);
    if (!length)
        return unchanged();
    return newBuffer(contents(), position, text, length, contents() + position,
                     textLength - position);
}

IBuffer* IBuffer::leftJustify(unsigned length, char pad)
{
    if (length == textLength)
        return unchanged();
    unsigned kept = std::min(length, textLength);
    return newBuffer(contents(), kept, nullptr, length - kept, nullptr, 0, pad);
}

IBuffer* IBuffer::rightJustify(unsigned length, char pad)
{
    if (length == textLength)
        return unchanged();
    unsigned kept = std::min(length, textLength);
    return newBuffer(nullptr, length - kept, contents() + textLength - kept, kept, nullptr, 0, pad);
}

// Only the letters of ASCII change, whatever the locale.
IBuffer* IBuffer::flipCase(char firstLetter)
{
    auto isLetter = [=](char character) {
        return static_cast<unsigned char>(character - firstLetter) < 26;
    };
    if (std::none_of(contents(), contents() + textLength, isLetter))
        return unchanged();
    IBuffer* result = changeable();
    for (char& character : result->characters())
        character ^= isLetter(character) ? 'a' ^ 'A' : 0;
    return result;
}

IBuffer* IBuffer::lowerCase() { return flipCase('A'); }
IBuffer* IBuffer::upperCase() { return flipCase('a'); }

IBuffer* IBuffer::overlayWith(const char* text, unsigned length, unsigned position, char pad)
{
    if (!length && position <= textLength)
        return unchanged();
    unsigned before = position ? position - 1 : 0;
    if (before > textLength)
        return newBuffer(contents(), textLength, nullptr, before - textLength, text, length, pad);
    unsigned covered = std::min(length, textLength - before);
    const char* rest = contents() + before + covered;
    return newBuffer(contents(), before, text, length, rest, textLength - before - covered);
}

IBuffer* IBuffer::remove(unsigned start, unsigned count)
{
    unsigned before = start ? start - 1 : 0;
    if (before >= textLength || !count)
        return unchanged();
    unsigned after = before + std::min(count, textLength - before);
    return newBuffer(contents(), before, contents() + after, textLength - after);
}

IBuffer* IBuffer::reverse()
{
    if (textLength < 2)
        return unchanged();
    IBuffer* result = changeable();
    std::reverse(result->contents(), result->contents() + textLength);
    return result;
}

IBuffer* IBuffer::between(unsigned first, unsigned last)
{
    if (!textLength || (first == 1 && last == textLength))
        return unchanged();
    return first && last ? part(first - 1, last - first + 1) : emptyBuffer()->unchanged();
}

IBuffer* IBuffer::strip(const char* set, unsigned length, int mode)
{
    return between(mode == trailing ? 1 : indexOfAnyBut(set, length, 1),
                   mode == leading ? textLength : lastIndexOfAnyBut(set, length, textLength));
}

IBuffer* IBuffer::strip(const IStringTest& test, int mode)
{
    return between(mode == trailing ? 1 : indexOfAnyBut(test, 1),
                   mode == leading ? textLength : lastIndexOfAnyBut(test, textLength));
}

IBuffer* IBuffer::translate(const char* input, unsigned inputLength, const char* output,
                            unsigned outputLength, char pad)
{
    if (!indexOfAnyOf(input, inputLength, 1))
        return unchanged();

    char translations[256];
    std::iota(translations, std::end(translations), '\0');
    // From the end, so that the first mention of a character counts.
    for (unsigned i = inputLength; i-- > 0;)
        translations[static_cast<unsigned char>(input[i])] = i < outputLength ? output[i] : pad;

    IBuffer* result = changeable();
    for (char& character : result->characters())
        character = translations[static_cast<unsigned char>(character)];
    return result;
}
