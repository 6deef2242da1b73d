/*
 * Finds, counts, cuts out and rearranges the words of a string, which are runs of characters other
 * than white space. WordCursor walks over them by positions that count from 1, so 0 is free to
 * mean that there is no such word. Methods that need one place step the cursor, while those that
 * compare or rebuild collect views of all words first. These views point into the string's own
 * text, which must not change while they are in use.
 */
#include "istring.hpp"
#include <algorithm>
#include <string_view>
#include <vector>

// Goes from word to word.
class IString::WordCursor
{
public:
    explicit WordCursor(const IString& text) : text(text) { advance(1); }

    explicit operator bool() const { return first != 0; }
    void next() { advance(end); }
    // Stops at the word with the number, or behind the last one. There is no word 0.
    WordCursor& skipTo(unsigned number)
    {
        if (number == 0)
            first = 0;
        for (unsigned passed = 1; passed < number && first; ++passed)
            next();
        return *this;
    }

    static std::vector<std::string_view> all(const IString& text)
    {
        std::vector<std::string_view> words;
        for (WordCursor word(text); word; word.next())
            words.emplace_back(text.text + word.first - 1, word.end - word.first);
        return words;
    }

    unsigned first = 0; // where the word begins, 0 behind the last one
    unsigned end = 0;   // behind the word

private:
    // Looks for the next word from the start position on. A word that ends the text has no white
    // space behind it, so its end becomes length + 1; end - first is thus the length in either
    // case.
    void advance(unsigned start)
    {
        first = text.indexOfAnyBut(whiteSpace, start);
        end = first ? text.indexOfAnyOf(whiteSpace, first) : 0;
        if (!end)
            end = text.length() + 1;
    }

    const IString& text;
};

unsigned IString::wordCount() const
{
    unsigned count = 0;
    for (WordCursor word(*this); word; word.next())
        ++count;
    return count;
}

unsigned IString::indexOfWord(unsigned number) const
{
    return WordCursor(*this).skipTo(number).first;
}

unsigned IString::wordLength(unsigned number) const
{
    WordCursor word(*this);
    return word.skipTo(number) ? word.end - word.first : 0;
}

IString IString::word(unsigned number) const { return words(number, 1); }

// Cuts one piece out of the text, so the white space between the words stays as it was. A first
// word of 0 counts as 1, and a count that is too large stops at the last word.
IString IString::words(unsigned first, unsigned count) const
{
    WordCursor word(*this);
    if (!count || !word.skipTo(std::max(first, 1u)))
        return IString();
    unsigned start = word.first, end = word.end;
    for (word.next(); word && --count; word.next())
        end = word.end;
    return subString(start, end - start);
}

IString& IString::removeWords(unsigned first, unsigned count)
{
    WordCursor word(*this);
    if (!count || !word.skipTo(first))
        return *this;
    unsigned start = word.first;
    while (word && count--)
        word.next();
    // The white space behind the removed words goes with them: "one two  three" without word 2
    // loses 5 characters from position 5 and becomes "one three". After the last word, everything
    // to the end goes.
    return remove(start, word ? word.first - start : toEnd);
}

IString& IString::normalizeSpacing(unsigned separatorLength, char pad)
{
    std::vector<std::string_view> words = WordCursor::all(*this);
    if (words.empty())
        return clear();

    unsigned total = 0;
    for (std::string_view word : words)
        total += word.size();
    // One word needs no separator, and the product is checked before it sizes the buffer.
    if (words.size() > 1 && separatorLength)
        total = IBuffer::checkAddition(
            total, IBuffer::checkMultiplication(separatorLength, words.size() - 1));

    IBuffer* result = buffer()->allocate(total);
    char* place = std::copy(words[0].begin(), words[0].end(), result->contents());
    for (unsigned i = 1; i < words.size(); ++i) {
        place = std::fill_n(place, separatorLength, pad);
        place = std::copy(words[i].begin(), words[i].end(), place);
    }
    // Must come after the copying, as the views still point into the old text.
    return take(result);
}

unsigned IString::wordNumberOfPhrase(const IString& phrase, unsigned startWord) const
{
    std::vector<std::string_view> words = WordCursor::all(*this), sought = WordCursor::all(phrase);
    unsigned before = startWord ? startWord - 1 : 0;
    // Keeps the start of the search within the list.
    if (before > words.size())
        return 0;
    // Compares whole words, so spacing does not matter: "quick  brown" is word 2 of "the quick
    // brown fox". A phrase without words is found at the start word.
    auto found = std::search(words.begin() + before, words.end(), sought.begin(), sought.end());
    return found == words.end() && !sought.empty() ? 0 : found - words.begin() + 1;
}

unsigned IString::indexOfPhrase(const IString& phrase, unsigned startWord) const
{
    return indexOfWord(wordNumberOfPhrase(phrase, startWord));
}
