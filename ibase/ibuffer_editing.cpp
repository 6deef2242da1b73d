// Texts that are made of this one: its parts, and what it becomes by a change.
#include "ibuffer.hpp"
#include <algorithm>
#include <cstring>
#include <functional>
#include <numeric>
#include <vector>

// Positions count from 1, and a start of 0 means the same as 1. The pad fills what the text can't
// supply, so the result has count characters: from "abc", start 3 and count 4 give before 2 and
// taken 1, hence "c" and three pads.
IBuffer* IBuffer::subString(unsigned start, unsigned count, char pad) const
{
    unsigned before = start ? start - 1 : 0;
    // The comparison has to come first, as textLength - before would wrap for a start behind the
    // end.
    unsigned taken = before < textLength ? std::min(count, textLength - before) : 0;
    return newBuffer(contents() + before, taken, nullptr, count - taken, nullptr, 0, pad);
}

IBuffer* IBuffer::center(unsigned length, char pad)
{
    if (length == textLength)
        return unchanged();
    if (length < textLength)
        return part((textLength - length) / 2, length);
    // An odd pad goes to the right: "abc" centered in 6 gets one before it and two behind. A cut
    // leans the same way: "abcde" cut to 2 loses one character on the left and two on the right.
    unsigned left = (length - textLength) / 2;
    return newBuffer(nullptr, left, contents(), textLength, nullptr, length - textLength - left,
                     pad);
}

// All matches are found before anything is written, since their number decides the size of the
// result. With no match, as for an empty pattern or a maxChanges of 0, the text stays as it is.
IBuffer* IBuffer::change(const char* pattern, unsigned patternLength, const char* replacement,
                         unsigned replacementLength, unsigned start, unsigned maxChanges)
{
    std::vector<unsigned> found;
    unsigned position = maxChanges ? indexOf(pattern, patternLength, start) : 0;
    while (position) {
        found.push_back(position - 1);
        if (found.size() == maxChanges)
            break;
        // The search goes on behind the match, so matches don't overlap: "aa" is found once in
        // "aaa".
        position = indexOf(pattern, patternLength, position + patternLength);
    }
    if (found.empty())
        return unchanged();

    unsigned count = found.size();
    if (patternLength == replacementLength) {
        // The replacement may be a piece of this very text.
        std::less<const char*> before;
        // std::less orders even pointers into different arrays, which a plain < doesn't promise.
        bool isOwnText =
            !before(replacement, contents()) && !before(contents() + textLength, replacement);
        // Writing in place would spoil such a replacement for later matches: if "ab" in "abab"
        // becomes the "ba" at offset 1, the text is "baab" after the first match and the
        // replacement reads "aa".
        IBuffer* result = isOwnText ? part(0, textLength) : changeable();
        for (unsigned offset : found)
            std::memcpy(result->contents() + offset, replacement, replacementLength);
        return result;
    }

    // Matches are disjoint parts of the text, so this can't go below 0. For "a-b" with "::" in
    // place of "-", kept is 2 and total 4.
    unsigned kept = textLength - count * patternLength;
    unsigned total = kept;
    if (replacementLength)
        total = checkAddition(kept, checkMultiplication(count, replacementLength));
    if (!total)
        return emptyBuffer()->unchanged();

    IBuffer* result = allocate(total);
    char* place = result->contents();
    unsigned copied = 0;
    // Each round copies the gap since the last match and then the replacement; copied is the
    // offset in the old text behind what is done.
    for (unsigned offset : found) {
        place = std::copy_n(contents() + copied, offset - copied, place);
        place = std::copy_n(replacement, replacementLength, place);
        copied = offset + patternLength;
    }
    std::copy_n(contents() + copied, textLength - copied, place);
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
    // The filled part is the source of the next copy, so it doubles until the rest is smaller: 3
    // characters taken 5 times grow from 3 to 6, 12 and 15. As copied is at most filled, source
    // and target don't overlap.
    for (unsigned filled = textLength; filled < total;) {
        unsigned copied = std::min(filled, total - filled);
        std::memcpy(text + filled, text, copied);
        filled += copied;
    }
    return result;
}

IBuffer* IBuffer::insert(const char* text, unsigned length, unsigned position, char pad)
{
    // The position is the number of characters that stay before the new ones, so 0 inserts at the
    // front. Behind the end the gap is padded even if nothing is inserted.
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
    // The end of the text is what stays: "abc" becomes "bc" in 2 places, and gets two pads before
    // it in 5.
    return newBuffer(nullptr, length - kept, contents() + textLength - kept, kept, nullptr, 0, pad);
}

// Only the letters of ASCII change, whatever the locale.
IBuffer* IBuffer::flipCase(char firstLetter)
{
    auto isLetter = [=](char character) {
        // Characters below the first letter wrap to large values, so one comparison checks both
        // ends of the range.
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
    // The position counts from 1, so "abc" overlaid at 6 gets two pads first. Directly behind the
    // end, at 4, there is no gap and the new text is appended below.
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
    // Limiting the count before the addition keeps a huge one from overflowing; it then removes
    // all the rest.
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
    // Both ends count from 1 and are included. A 0 comes from a search that found nothing to keep,
    // so the result is empty. Otherwise first must not be greater than last.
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

    // Maps each character to itself unless the input mentions it. With "aba" and "xyz", 'a' gets
    // 'z' first and 'x' at last.
    char translations[256];
    std::iota(translations, std::end(translations), '\0');
    // From the end, so that the first mention of a character counts.
    for (unsigned i = inputLength; i-- > 0;)
        translations[static_cast<unsigned char>(input[i])] = i < outputLength ? output[i] : pad;

    // Input and output aren't read from here on, so they may be pieces of the text that changes.
    IBuffer* result = changeable();
    for (char& character : result->characters())
        character = translations[static_cast<unsigned char>(character)];
    return result;
}
