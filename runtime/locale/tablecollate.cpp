/*
 * Orders texts by table weights, either by comparing them directly or by writing keys whose plain
 * comparison gives the same result. The functions at the end choose a reader for UTF-8, wide or
 * code page text, which hands out one character per take and 0 at the end. Weights turns these
 * characters into the weights of a single order. Both compare and writeKey run it once per order,
 * each time on a fresh copy of the reader, so a later order counts only where the earlier ones
 * tie. The collate object's data must be a LetterTables, since it is cast without a check.
 */
#include "runtime/locale/tablecollate.hpp"
#include "platform/kernel/system.h"
#include "runtime/locale/utf8.hpp"

namespace {

// Characters that the tables do not reach follow all others, bytes that are none come last.
enum : unsigned { BEYOND_TABLES = 0x10000, NO_CHARACTERS = 0x110000 };

class ByteText
{
public:
    explicit ByteText(const char* text) : next(text) {}

    // A byte that starts no valid character is taken alone and numbered by its value: 0xFF becomes
    // 0x1100FF. At the end next stays on the zero, so further calls return 0 again.
    unsigned take()
    {
        uint8_t first = *next;
        if (first < 0x80) {
            next += first != 0;
            return first;
        }
        char32_t character;
        int length = decodeUtf8(character, next, SIZE_MAX);
        next += length > 0 ? length : 1;
        return length > 0 ? character : NO_CHARACTERS + first;
    }

private:
    const char* next;
};

class OwnText
{
public:
    explicit OwnText(const char* text) : next(text) {}

    unsigned take()
    {
        const uint8_t first = *next;
        if (!first)
            return 0;
        size_t length;
        // The limit of 1 keeps a lead byte at the very end from taking the terminating zero along,
        // after which next would stand behind the text.
        const char32_t character = readProcessCharacter(next, next[1] ? 2 : 1, &length);
        next += length;
        return character == UNKNOWN_CHARACTER ? NO_CHARACTERS + first : character;
    }

private:
    const char* next;
};

class WideText
{
public:
    explicit WideText(const wchar_t* text) : next(text) {}
    unsigned take() { return *next ? takeWide(next) : 0; }

private:
    const wchar_t* next;
};

// Characters that are taken more than once need not be decoded each time.
class KnownText
{
public:
    explicit KnownText(const unsigned* characters) : next(characters) {}
    unsigned take() { return *next ? *next++ : 0; }

private:
    const unsigned* next;
};

enum Order { LETTERS, ACCENTS, FORMS, CHARACTERS };

const LetterTables& tablesOf(const CollateObject& collate)
{
    return *static_cast<const LetterTables*>(collate.data);
}

// The weights of a text in one order. What has none is passed over.
template <class Text>
class Weights
{
public:
    Weights(const CollateObject& collate, Text text, int order)
        : collate(collate), text(text), order(order)
    {}

    // 0 at the end
    unsigned take()
    {
        while (true) {
            // What is left of an expanded character comes before the next one, even if its first
            // weight in this order was 0.
            if (more)
                if (unsigned weight = takeMore())
                    return weight;
            unsigned character = text.take();
            if (!character)
                return 0;
            // These exceed every table weight, as those have 16 bits, and they count in all four
            // orders.
            if (character >= BEYOND_TABLES)
                return character;
            if (unsigned weight = weightOf(character))
                return weight;
        }
    }

private:
    unsigned weightOf(unsigned character)
    {
        // Returns before more is set, so in this last order a character that collates as several
        // letters still counts once.
        if (order == CHARACTERS)
            return collate.characters[character].weights.few[collate.orders];
        const LetterTables& tables = tablesOf(collate);
        const LetterWeights& entry = tables.characters[character];
        if (entry.more)
            more = &tables.more[entry.more];
        return entry.weights[order];
    }
    // An entry with neither letter nor accent ends the list. One that only lacks a weight in this
    // order is skipped.
    unsigned takeMore()
    {
        for (; more->weights[0] | more->weights[1]; ++more)
            if (more->weights[order])
                return more++->weights[order];
        more = nullptr;
        return 0;
    }

    const CollateObject& collate;
    Text text;
    const int order;
    const LetterWeights* more = nullptr; // of the last character
};

template <class Text>
int compare(const CollateObject& collate, Text one, Text other)
{
    for (int order = LETTERS; order <= CHARACTERS; ++order) {
        Weights ones(collate, one, order), others(collate, other, order);
        unsigned weight;
        do {
            // Where one text runs out first, its 0 is less than the other's weight, so it comes
            // first. The loop ends without a decision only when both return 0 together.
            weight = ones.take();
            unsigned otherWeight = others.take();
            if (weight != otherWeight)
                return weight < otherWeight ? -1 : 1;
        } while (weight);
    }
    return 0;
}

// A text whose plain comparison answers what that of the original would. Counts on where it has no
// more room.
template <class Character>
class Key
{
public:
    Key(Character* buffer, size_t size) : buffer(buffer), size(buffer ? size : 0) {}

    void put(unsigned unit)
    {
        if (length < size)
            buffer[length] = unit;
        ++length;
    }
    void putWeight(unsigned weight);
    // Returns the full length without the zero even if the buffer was too small: with room for 5
    // units and a key of 8, four units and a zero remain and the result is 8.
    size_t finish()
    {
        if (size)
            buffer[length < size ? length : size - 1] = 0;
        return length;
    }

private:
    Character* buffer;
    size_t size;
    size_t length = 0;
};

// The separator is less than any unit of a weight, so a text whose weights end sooner in one order
// also sorts first by its key.
enum : unsigned { END_OF_ORDER = 1, FIRST_UNIT = 2 };

// The most common letters take one byte, most others two.
template <>
void Key<char>::putWeight(unsigned weight)
{
    // Weights below 0xC0 give one byte up to 0xC1, the next 15494 give two led by 0xC2 to 0xFE,
    // the rest four led by 0xFF. The lead rises with the weight, which keeps the keys in order.
    // For 1000, 808 remains, which is 3 * 254 + 46, so the bytes are 0xC5 0x30.
    constexpr unsigned SHORT = 0xC0, UNITS = 0x100 - FIRST_UNIT, LONG = 0xFF;
    constexpr unsigned MIDDLE = (LONG - SHORT - FIRST_UNIT) * UNITS;
    if (weight < SHORT) {
        put(FIRST_UNIT + weight);
        return;
    }
    weight -= SHORT;
    if (weight < MIDDLE) {
        put(FIRST_UNIT + SHORT + weight / UNITS);
    } else {
        put(LONG);
        put(FIRST_UNIT + weight / UNITS / UNITS);
        weight %= UNITS * UNITS;
        put(FIRST_UNIT + weight / UNITS);
    }
    put(FIRST_UNIT + weight % UNITS);
}

template <>
void Key<wchar_t>::putWeight(unsigned weight)
{
    // Single units end at 0xFFFE, so 0xFFFF can lead the long form and sort behind them. 0x10000
    // becomes 0xFFFF, 0x12, 0x02.
    constexpr unsigned LONG = 0xFFFF;
    if (weight < LONG - FIRST_UNIT) {
        put(FIRST_UNIT + weight);
        return;
    }
    put(LONG);
    put(FIRST_UNIT + (weight >> 12));
    put(FIRST_UNIT + (weight & 0xFFF));
}

template <class Character, class Text>
size_t writeKey(const CollateObject& collate, Character* to, size_t size, Text text)
{
    Key<Character> key(to, size);
    for (int order = LETTERS; order <= CHARACTERS; ++order) {
        if (order > LETTERS)
            key.put(END_OF_ORDER);
        Weights weights(collate, text, order);
        while (unsigned weight = weights.take())
            key.putWeight(weight);
    }
    return key.finish();
}

template <class Character, class Text>
size_t makeKey(const CollateObject& collate, Character* to, size_t size, Text text)
{
    // Up to 99 characters fit with their ending zero and are decoded once. A longer text is
    // decoded anew for each order, from text, which the copy in rest has left at its beginning.
    constexpr int MOST = 100;
    unsigned characters[MOST];
    Text rest = text;
    for (unsigned& character : characters)
        if (!(character = rest.take()))
            return writeKey(collate, to, size, KnownText(characters));
    return writeKey(collate, to, size, text);
}

}

int compareByTable(const CollateObject* collate, const char* one, const char* other, int*)
{
    // What both begin with decides nothing.
    const char* const begin = one;
    while (*one && *one == *other)
        ++one, ++other;
    if (*one == *other)
        return 0;
    // The first difference can lie within a character: ä is C3 A4 and ö is C3 B6, so both go back
    // to C3. They can move in step because the bytes before are equal.
    while (one > begin && ((*one & 0xC0) == 0x80 || (*other & 0xC0) == 0x80))
        --one, --other;
    return compare(*collate, ByteText(one), ByteText(other));
}

int compareWideByTable(const CollateObject* collate, const wchar_t* one, const wchar_t* other, int*)
{
    return compare(*collate, WideText(one), WideText(other));
}

size_t keyByTable(const CollateObject* collate, char* to, const char* from, size_t size, int*)
{
    return makeKey(*collate, to, size, ByteText(from));
}

size_t wideKeyByTable(const CollateObject* collate, wchar_t* to, const wchar_t* from, size_t size,
                      int*)
{
    return makeKey(*collate, to, size, WideText(from));
}

// Reads from the start without skipping equal bytes: in a double-byte code page a byte's value
// alone does not tell whether a character begins there.
int compareOwnByTable(const CollateObject* collate, const char* one, const char* other, int*)
{
    return compare(*collate, OwnText(one), OwnText(other));
}

size_t ownKeyByTable(const CollateObject* collate, char* to, const char* from, size_t size, int*)
{
    return makeKey(*collate, to, size, OwnText(from));
}
