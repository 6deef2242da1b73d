/*
 * Handles texts whose characters take one or two bytes, while positions and lengths go on counting
 * bytes. Whether a byte begins a character can't be told from its value alone, so isTrailByteAt
 * looks at the bytes before it, and the rest builds on that. Searches move to the start of a
 * character and then go on by whole characters, with a small function object that decides what
 * matches. Most edits let IBuffer do the work on bytes and then have coverHalves overwrite what is
 * left of characters that were cut. That step compares the result with this text, which must still
 * be as it was before the edit.
 */
#include "idbcsbuf.hpp"
#include "runtel.hpp"
#include <algorithm>
#include <cstring>
#include <string>

IBuffer* IDBCSBuffer::allocate(unsigned length) const
{
    // A length at or above the limit goes to overflow() before any memory is taken.
    return length < lengthLimit ? new (length) IDBCSBuffer(length) : (overflow(), nullptr);
}

unsigned IDBCSBuffer::maxCharLength() { return runtel::_mb_cur_max; }

const char* IDBCSBuffer::className() const { return "IDBCSBuffer"; }

// Every byte that is no lead byte ends a character. So the bytes since then decide, which may all
// be lead bytes by their value: they pair up.
IBase::Boolean IDBCSBuffer::isTrailByteAt(unsigned position) const
{
    // Goes back to the first of the lead bytes that stand directly before the position. The cost
    // grows with that run, not with the text.
    unsigned first = position;
    while (first > 1 && isLeadByteAt(first - 1))
        --first;
    // An odd number of them leaves the last without a partner, and this byte is it. After three
    // lead bytes the fourth byte is a second one; the third byte, after two, begins a character.
    return (position - first) % 2 != 0;
}

// 0 is a character of one byte or a position outside the text, 1 a first byte and 2 a second one.
// The second byte is tested for first because it may have the value of a lead byte.
int IDBCSBuffer::charType(unsigned position) const
{
    if (!position || position > length())
        return 0;
    return isTrailByteAt(position) ? 2 : isLeadByteAt(position);
}

// The pointer must be at the first byte of a character, as the width is read from there without a
// look at what comes before.
const char* IDBCSBuffer::nextCharacter(const char* character) const
{
    return character + charLength(character);
}

const char* IDBCSBuffer::nextCharacterStart(const char* character) const
{
    return nextCharacter(character);
}

// The position is that of a character's first byte. Two bytes have to lie before it, hence the 3.
IBase::Boolean IDBCSBuffer::previousIsDoubleByte(unsigned position) const
{
    return position >= 3 && isTrailByteAt(position - 1);
}

unsigned IDBCSBuffer::previousCharacterLength(unsigned position) const
{
    return previousIsDoubleByte(position) ? 2 : 1;
}

// The set is read character by character. A two-byte member whose second byte equals 'A' therefore
// doesn't put 'A' into the set.
IBase::Boolean IDBCSBuffer::isCharacterInSet(unsigned position, const char* set,
                                             unsigned length) const
{
    const char* character = contents() + position - 1;
    unsigned width = charLength(character);
    const char* end = set + length;
    // Stops when the rest of the set is shorter than the character, which also keeps the
    // comparison within the set. If half a character ends the set, the step may pass its end; the
    // difference is negative then and the loop ends.
    while (end - set >= width) {
        unsigned memberWidth = charLength(set);
        if (memberWidth == width && std::memcmp(set, character, width) == 0)
            return true;
        set += memberWidth;
    }
    return false;
}

IBase::Boolean IDBCSBuffer::isSBCS() const
{
    // A character of two bytes has to begin with a lead byte, so it is enough that there is none
    // at all.
    return std::none_of(contents(), contents() + length(), isLeadByte);
}

IBase::Boolean IDBCSBuffer::isDBCS() const
{
    // Looking at every other byte is enough: as long as all before were lead bytes, each odd
    // position begins a character.
    for (unsigned position = 1; position <= length(); position += 2)
        if (!isLeadByteAt(position))
            return false;
    return true;
}

// A character without its second byte meets the NUL behind the text.
IBase::Boolean IDBCSBuffer::isValidDBCS() const
{
    for (unsigned position = 1; position <= length(); position += 2)
        if (!isLeadByteAt(position) || !contents()[position])
            return false;
    return true;
}

// An empty text counts as both SBCS and DBCS, so it includes neither.
IBase::Boolean IDBCSBuffer::includesDBCS() const { return !isSBCS(); }
IBase::Boolean IDBCSBuffer::includesSBCS() const { return !isDBCS(); }

unsigned IDBCSBuffer::startSearch(unsigned start, unsigned patternLength) const
{
    unsigned first = IBuffer::startSearch(start, patternLength);
    // A start in the middle of a character moves on to the next one. That may lead behind the text
    // or leave too little room for the pattern; the first is checked below, the second by indexOf
    // itself.
    if (first && isTrailByteAt(first))
        ++first;
    return first <= length() ? first : 0;
}

unsigned IDBCSBuffer::startBackwardsSearch(unsigned start, unsigned patternLength) const
{
    unsigned last = IBuffer::startBackwardsSearch(start, patternLength);
    // Backwards, a start in the middle moves to the first byte of the same character, so that this
    // one is still looked at.
    return last && isTrailByteAt(last) ? last - 1 : last;
}

template <class Matches>
unsigned IDBCSBuffer::search(unsigned start, Matches matches) const
{
    unsigned position = startSearch(start, 1);
    // The last step may pass the end by a byte if the text ends with half a character.
    while (position && position <= length()) {
        if (matches(position))
            return position;
        position += charLengthAt(position);
    }
    return 0;
}

template <class Matches>
unsigned IDBCSBuffer::searchBackwards(unsigned start, unsigned patternLength, Matches matches) const
{
    unsigned position = startBackwardsSearch(start, patternLength);
    while (position && !matches(position))
        position -= previousCharacterLength(position);
    return position;
}

// A set of one byte is compared with first bytes: a lead byte in it stands for all its characters,
// and excludes none.
auto IDBCSBuffer::isIn(const char* set, unsigned length) const
{
    return [=, this](unsigned position) {
        return length == 1 ? contents()[position - 1] == *set
                           : isCharacterInSet(position, set, length);
    };
}

auto IDBCSBuffer::isNotIn(const char* set, unsigned length) const
{
    bool excludesNone = length == 1 && isLeadByte(*set);
    return [=, this](unsigned position) { return excludesNone || !isIn(set, length)(position); };
}

auto IDBCSBuffer::passes(const IStringTest& test, bool wanted) const
{
    // Of a character of two bytes only the first is tested. The test is held by reference and must
    // live as long as the function object.
    return [this, &test, wanted](unsigned position) {
        return (test.test(static_cast<unsigned char>(contents()[position - 1])) != 0) == wanted;
    };
}

unsigned IDBCSBuffer::indexOf(const char* pattern, unsigned patternLength, unsigned start) const
{
    // A single lead byte as pattern thus finds any character that begins with it, and an empty
    // pattern finds nothing.
    if (patternLength < 2)
        return indexOfAnyOf(pattern, patternLength, start);
    return search(start, [=, this](unsigned position) {
        // The search was started for one byte only, so each position has to check that the pattern
        // still fits before it is compared.
        return patternLength <= length() - position + 1 &&
               std::memcmp(contents() + position - 1, pattern, patternLength) == 0;
    });
}

unsigned IDBCSBuffer::indexOf(const IStringTest& test, unsigned start) const
{
    return indexOfAnyOf(test, start);
}

unsigned IDBCSBuffer::indexOfAnyOf(const char* set, unsigned length, unsigned start) const
{
    return length ? search(start, isIn(set, length)) : 0;
}

unsigned IDBCSBuffer::indexOfAnyOf(const IStringTest& test, unsigned start) const
{
    return search(start, passes(test, true));
}

unsigned IDBCSBuffer::indexOfAnyBut(const char* set, unsigned length, unsigned start) const
{
    return search(start, isNotIn(set, length));
}

unsigned IDBCSBuffer::indexOfAnyBut(const IStringTest& test, unsigned start) const
{
    return search(start, passes(test, false));
}

unsigned IDBCSBuffer::lastIndexOf(const char* pattern, unsigned length, unsigned start) const
{
    if (!length)
        return 0;
    // No check of the length is needed here: the start already leaves room for the pattern, and
    // the positions only get smaller.
    return searchBackwards(start, length, [=, this](unsigned position) {
        return std::memcmp(contents() + position - 1, pattern, length) == 0;
    });
}

unsigned IDBCSBuffer::lastIndexOf(const IStringTest& test, unsigned start) const
{
    return lastIndexOfAnyOf(test, start);
}

unsigned IDBCSBuffer::lastIndexOfAnyOf(const char* set, unsigned length, unsigned start) const
{
    return length ? searchBackwards(start, 1, isIn(set, length)) : 0;
}

unsigned IDBCSBuffer::lastIndexOfAnyOf(const IStringTest& test, unsigned start) const
{
    return searchBackwards(start, 1, passes(test, true));
}

unsigned IDBCSBuffer::lastIndexOfAnyBut(const char* set, unsigned length, unsigned start) const
{
    return searchBackwards(start, 1, isNotIn(set, length));
}

unsigned IDBCSBuffer::lastIndexOfAnyBut(const IStringTest& test, unsigned start) const
{
    return searchBackwards(start, 1, passes(test, false));
}

// Offsets count from 0; a cut lies before the byte with its offset.
IBase::Boolean IDBCSBuffer::splitsCharacter(unsigned cut) const
{
    // With 'a' and a two-byte character, only the cut at 2 splits: the byte behind it is the
    // third, a second half. Cuts at 0 and at the end split nothing.
    return cut < length() && isTrailByteAt(cut + 1);
}

// A piece of this text lies in the result. Where a cut left half a character at an end of it, the
// pad covers that half.
IBuffer* IDBCSBuffer::coverHalves(IBuffer* result, unsigned place, unsigned offset, unsigned length,
                                  char pad) const
{
    // The same buffer means that nothing was cut, and its text must not be written to.
    if (result == this || !length)
        return result;
    // Place counts in the result, offset in this text. Here the piece begins with a second byte;
    // below, it ends with a first one.
    if (splitsCharacter(offset))
        result->contents()[place] = pad;
    if (splitsCharacter(offset + length))
        result->contents()[place + length - 1] = pad;
    return result;
}

IBuffer* IDBCSBuffer::subString(unsigned start, unsigned count, char pad) const
{
    unsigned before = start ? start - 1 : 0;
    // These are the same limits as in IBuffer::subString, to know which piece it took. From two
    // characters of two bytes, start 2 and count 2 take a half of each, so both bytes become pads.
    unsigned taken = before < length() ? std::min(count, length() - before) : 0;
    return coverHalves(IBuffer::subString(start, count, pad), 0, before, taken, pad);
}

IBuffer* IDBCSBuffer::leftJustify(unsigned wanted, char pad)
{
    unsigned kept = std::min(wanted, length());
    return coverHalves(IBuffer::leftJustify(wanted, pad), 0, 0, kept, pad);
}

IBuffer* IDBCSBuffer::rightJustify(unsigned wanted, char pad)
{
    unsigned kept = std::min(wanted, length());
    // The pads come first, so the piece begins behind them, and it was taken from the end of this
    // text.
    return coverHalves(IBuffer::rightJustify(wanted, pad), wanted - kept, length() - kept, kept,
                       pad);
}

IBuffer* IDBCSBuffer::center(unsigned wanted, char pad)
{
    if (wanted >= length())
        return IBuffer::center(wanted, pad);
    unsigned offset = (length() - wanted) / 2;
    // Moving the piece one byte to the left gives it a whole character at its beginning. Of three
    // two-byte characters cut to 4 bytes, offset 1 becomes 0 and two stay whole, where 1 would cut
    // at both ends.
    if (splitsCharacter(offset))
        --offset;
    return coverHalves(part(offset, wanted), 0, offset, wanted, pad);
}

IBuffer* IDBCSBuffer::remove(unsigned start, unsigned count)
{
    IBuffer* result = IBuffer::remove(start, count);
    unsigned before = start ? start - 1 : 0;
    // What follows the removed part has this length in the result and is the end of this text,
    // which gives its offset there.
    unsigned rest = result->length() - std::min(before, result->length());
    // The two pieces are treated one by one, since each may have lost half a character where they
    // meet. Two two-byte characters without their bytes 2 and 3 leave two blanks.
    coverHalves(result, 0, 0, before, ' ');
    return coverHalves(result, before, length() - rest, rest, ' ');
}

// The parameter textLength is the length of the new text; that of this one is length().
IBuffer* IDBCSBuffer::overlayWith(const char* text, unsigned textLength, unsigned position,
                                  char pad)
{
    IBuffer* result = IBuffer::overlayWith(text, textLength, position, pad);
    unsigned before = position ? position - 1 : 0;
    // Nothing of this text was covered, so no character was cut.
    if (before >= length())
        return result;
    unsigned after = before + std::min(textLength, length() - before);
    // The half that stays before the new text becomes a blank, the one behind it the pad.
    coverHalves(result, 0, 0, before, ' ');
    return coverHalves(result, after, after, length() - after, pad);
}

IBuffer* IDBCSBuffer::insert(const char* text, unsigned textLength, unsigned position, char pad)
{
    // Inside a character the position moves before it, so that insertion destroys nothing. Only a
    // position above 0 can split one, so it doesn't wrap.
    if (textLength && splitsCharacter(position))
        --position;
    return IBuffer::insert(text, textLength, position, pad);
}

IBuffer* IDBCSBuffer::flipCase(char firstLetter)
{
    IBuffer* result = nullptr;
    // Going by whole characters skips second bytes, which may have the value of a letter.
    for (unsigned position = 1; position <= length(); position += charLengthAt(position)) {
        const bool isLetter =
            static_cast<unsigned char>(contents()[position - 1] - firstLetter) < 26;
        if (!isLetter || isLeadByteAt(position))
            continue;
        // The first letter that changes asks for the buffer, so a text without one is left alone.
        if (!result)
            result = changeable();
        result->contents()[position - 1] ^= 'a' ^ 'A';
    }
    return result ? result : unchanged();
}

IBuffer* IDBCSBuffer::lowerCase() { return flipCase('A'); }
IBuffer* IDBCSBuffer::upperCase() { return flipCase('a'); }

IBuffer* IDBCSBuffer::reverse()
{
    if (length() < 2)
        return unchanged();
    // A copy is needed, because the characters are read from this text while the result is written
    // from its end. Each keeps the order of its own bytes.
    IBuffer* result = part(0, length());
    char* place = result->contents() + length();
    for (unsigned offset = 0; offset < length();) {
        // A lead byte at the very end has no partner, so its width must be cut to what is left.
        unsigned width = std::min(charLengthAt(offset + 1), length() - offset);
        place -= width;
        std::memcpy(place, contents() + offset, width);
        offset += width;
    }
    return result;
}

// The last byte of the character that begins at the position, for a search that found one.
unsigned IDBCSBuffer::endOfCharacter(unsigned position) const
{
    // A 0 stays 0, so that between() still sees that nothing was found.
    return position ? std::min(position + charLengthAt(position) - 1, length()) : 0;
}

IBuffer* IDBCSBuffer::strip(const char* set, unsigned setLength, int mode)
{
    unsigned first = mode == trailing ? 1 : indexOfAnyBut(set, setLength, 1);
    // The search gives the first byte of the last character to keep, but between() wants its last
    // byte. For 'a', a two-byte character and a blank to strip, 2 becomes 3.
    unsigned last =
        mode == leading ? length() : endOfCharacter(lastIndexOfAnyBut(set, setLength, length()));
    return between(first, last);
}

IBuffer* IDBCSBuffer::strip(const IStringTest& test, int mode)
{
    unsigned first = mode == trailing ? 1 : indexOfAnyBut(test, 1);
    unsigned last = mode == leading ? length() : endOfCharacter(lastIndexOfAnyBut(test, length()));
    return between(first, last);
}

std::vector<std::string_view> IDBCSBuffer::split(std::string_view text)
{
    std::vector<std::string_view> characters;
    while (!text.empty()) {
        // substr stops at the end, so half a character there becomes a piece of one byte. The
        // pieces point into the given text, which has to outlive them.
        characters.push_back(text.substr(0, charLength(text.data())));
        text.remove_prefix(characters.back().size());
    }
    return characters;
}

IBuffer* IDBCSBuffer::translate(const char* input, unsigned inputLength, const char* output,
                                unsigned outputLength, char pad)
{
    std::vector<std::string_view> from = split({input, inputLength});
    std::vector<std::string_view> to = split({output, outputLength});
    // Characters without a counterpart become the pad. It is one byte even in place of two, so the
    // text may get shorter.
    to.resize(std::max(to.size(), from.size()), std::string_view(&pad, 1));

    std::string result;
    bool isChanged = false;
    for (std::string_view character : split({contents(), length()})) {
        // The first mention of a character counts, as in IBuffer::translate. One that is found
        // marks the text as changed even if it is replaced by itself.
        auto found = std::find(from.begin(), from.end(), character);
        isChanged |= found != from.end();
        result += found == from.end() ? character : to[found - from.begin()];
    }
    return isChanged ? newBuffer(result.data(), result.size()) : unchanged();
}
