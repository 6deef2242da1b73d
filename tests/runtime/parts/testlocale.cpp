// A locale module that brings its own characters, with "ch" as a letter between c and d, leaves the
// rest out, follows the current locale, and can be told to be none.
#include <localeobjects.h>
#include <stdlib.h>

// Three tables in one block, reached through a single pointer, so they have to stay contiguous.
// Each has an entry for -1 in front, which puts character c at c + 1.
static unsigned short bytes[3][257];
static CtypeObject ctype;
static CharmapObject charmap;
static CollateObject collate;
static constexpr TimeObject summerTime = {.timeFormat = "%r %%", .halfDayFormat = "<%r>"};
static constexpr NumericObject numeric = {.separator = "'"};
// Counted westwards, so India, 5 hours and 30 minutes east, has -330.
static constexpr TodObject india = {.rule = {.minutesWest = -330, .standardName = "IST"}};
static LocaleObject locale = {
    .charmap = &charmap,
    .collate = &collate,
    .ctype = &ctype,
    .numeric = &numeric,
    .time = &summerTime,
    .tod = &india,
};

// There is one value for each type, so places in the mirror with the same type share it. The time
// and the longest character have types of their own and can be read back.
template <class Value>
static Value* followed()
{
    static Value value;
    return &value;
}
using Bytes = const unsigned char*;
using Words = const unsigned short*;
static const LocaleMirror mirror = {
    followed<const LocaleObject*>(),
    followed<const CtypeObject*>(),
    followed<const CharmapObject*>(),
    followed<const CollateObject*>(),
    followed<const MonetaryObject*>(),
    followed<const NumericObject*>(),
    followed<const TimeObject*>(),
    followed<const ResponseObject*>(),
    followed<const SyntaxObject*>(),
    followed<const TodObject*>(),
    followed<Words>(),
    followed<Bytes>(),
    followed<Bytes>(),
    followed<Words>(),
    followed<Words>(),
    followed<Bytes>(),
    followed<Words>(),
    followed<const unsigned*>(),
    followed<int>(),
};

constexpr uint16_t CH = 256;

// Characters have even weights, which leaves room for a letter between them.
static void orderLetters()
{
    static uint16_t order[257];
    static CollatingCharacter characters[256];
    static uint16_t weights[257][3]; // of two orders, and the elements' own
    static constexpr CollatingElement ch = {"ch", {.many = weights[CH]}, CH, 'c' + 1, 1};
    // What may follow a 'c' to make another letter; the empty element ends the list.
    static constexpr CollatingElement behindC[] = {{"h", ch.weights, ch.value, ch.start, 1}, {}};

    for (uint16_t c = 0; c < 256; ++c) {
        // Characters behind 'c' move up by one: 'd' goes from 100 to 101, and 100 is free for
        // "ch".
        const uint16_t place = c + (c > 'c');
        order[place] = c;
        characters[c] = {.weights = {.many = weights[c]}, .start = place, .equals = 1};
        weights[c][0] = weights[c][2] = 2 * c;
    }
    order[ch.start] = CH;
    // 'c' weighs 198 and 'd' 200, so "ch" gets 199.
    weights[CH][2] = 2 * 'c' + 1;
    characters[+'c'].elements = behindC;

    // Copies the whole object, so the fields set below have to come after it.
    collate = plainCollate;
    collate.orders = 2;
    collate.largestWeight = 2 * 255;
    collate.characters = characters;
    collate.elementCount = 1;
    collate.elements = &ch;
    collate.order = order;
    collate.orderLength = 257;
}

extern "C" LocaleObject* instantiate(const RuntimeCallbacks* callbacks, const LocaleMirror** slot)
{
    void* block = callbacks->malloc(10);
    // With the variable set, the number is 1 instead of 19523, which marks this as no locale.
    locale.header.magic = getenv("TEST_LOCALE_IS_NONE") ? 1 : callbacks->atoi("19523");
    callbacks->free(block);

    ctype = plainCtype;
    // The source has the same layout: c = 0 reads index -1, the entry in front of its first table.
    for (int c = 0; c < 257; ++c)
        for (int part = 0; part < 3; ++part)
            bytes[part][c] = plainCtype.byteClasses[c - 1 + part * 257];
    bytes[0][1 + 0xE4] = _CTYPE_ALPHA | _CTYPE_ALNUM | _CTYPE_LOWER | _CTYPE_GRAPH | _CTYPE_PRINT;
    bytes[1][1 + 0xE4] = 0xC4;
    // Points at character 0, so that index -1 still lies within the block.
    ctype.byteClasses = &bytes[0][1];
    orderLetters();
    charmap = doubleByteCharmap;
    charmap.codeSet = "Mirex-932";
    *slot = &mirror;
    return &locale;
}

extern "C" int longestCharacterFollowed() { return *mirror.longestCharacter; }
// The pointer starts out null, so a locale has to be current before this is called.
extern "C" const char* timeFormatFollowed() { return (*mirror.time)->timeFormat; }
