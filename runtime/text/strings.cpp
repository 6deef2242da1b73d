// The functions on texts that wide registers do not help, or that are made of those they do help.
#include "runtime/core/crtlocaldata.hpp"
#include <ctype.h>
#include <stdint.h>
#include <stdlib.h>
#include <string.h>

// ---- Copying

void* memccpy(void* to, const void* from, int value, size_t size)
{
    // The byte looked for is copied too. With "abc", value 'b' and size 3 the length is 2, and the
    // result is to + 2, just behind the copied 'b'.
    const void* found = memchr(from, value, size);
    if (!found) {
        memcpy(to, from, size);
        return nullptr;
    }
    size_t length = static_cast<const char*>(found) + 1 - static_cast<const char*>(from);
    return static_cast<char*>(memcpy(to, from, length)) + length;
}

void _swab(const char* from, char* to, int size)
{
    for (int i = 0; i + 1 < size; i += 2) {
        char first = from[i];
        to[i] = from[i + 1];
        to[i + 1] = first;
    }
    // An odd last byte has no partner and becomes zero instead of being copied: size 5 swaps two
    // pairs and clears to[4]. The test for size > 0 keeps a negative odd size from writing before
    // the buffer.
    if (size > 0 && size % 2)
        to[size - 1] = '\0';
}

char* strcpy(char* to, const char* from)
{
    return static_cast<char*>(memcpy(to, from, strlen(from) + 1));
}

static size_t lengthUpTo(const char* text, size_t most)
{
    const void* end = memchr(text, '\0', most);
    return end ? static_cast<const char*>(end) - text : most;
}

char* strncpy(char* to, const char* from, size_t size)
{
    // With size 5, "abc" gets two zeros behind it. With size 3 it gets none, so the result then
    // has no terminator.
    size_t length = lengthUpTo(from, size);
    memcpy(to, from, length);
    memset(to + length, '\0', size - length);
    return to;
}

char* strcat(char* text, const char* added)
{
    strcpy(text + strlen(text), added);
    return text;
}

char* strncat(char* text, const char* added, size_t most)
{
    char* end = text + strlen(text);
    size_t length = lengthUpTo(added, most);
    memcpy(end, added, length);
    end[length] = '\0';
    return text;
}

char* strdup(const char* text)
{
    size_t size = strlen(text) + 1;
    void* copy = malloc(size);
    if (!copy) {
        errno = ENOMEM;
        return nullptr;
    }
    return static_cast<char*>(memcpy(copy, text, size));
}

// ---- Sets of characters

class CharacterSet
{
public:
    explicit CharacterSet(const char* characters)
    {
        for (; *characters; ++characters)
            add(*characters);
    }
    // One bit stands for each of the 256 byte values: 'a' is 97, so bit 33 of word 1. The uint8_t
    // parameter turns negative chars into 128 to 255, which keeps the index within the four words.
    void add(uint8_t character) { words[character / 64] |= uint64_t(1) << character % 64; }
    bool has(uint8_t character) const { return words[character / 64] >> character % 64 & 1; }

private:
    uint64_t words[4] = {};
};

size_t strspn(const char* text, const char* characters)
{
    CharacterSet set(characters);
    const char* end = text;
    // The set never holds zero, since its constructor stops there, so the loop ends at the
    // terminator at the latest.
    while (set.has(*end))
        ++end;
    return end - text;
}

size_t strcspn(const char* text, const char* characters)
{
    CharacterSet set(characters);
    set.add('\0');
    const char* end = text;
    while (!set.has(*end))
        ++end;
    return end - text;
}

char* strpbrk(const char* text, const char* characters)
{
    text += strcspn(text, characters);
    return *text ? const_cast<char*>(text) : nullptr;
}

char* strtok(char* text, const char* separators)
{
    char*& rest = crtLocal.tokens;
    if (!text && !(text = rest))
        return nullptr;
    text += strspn(text, separators);
    if (!*text) {
        rest = nullptr;
        return nullptr;
    }
    char* end = text + strcspn(text, separators);
    // Null ends the series: with rest behind the terminator, the next call would read past the
    // text. For "a,b" and "," the first call clears the comma and leaves rest at "b", the second
    // returns "b" and sets null, the third returns null.
    rest = *end ? end + 1 : nullptr;
    *end = '\0';
    return text;
}

// ---- Case

static int lower(char character) { return tolower(static_cast<uint8_t>(character)); }

int strnicmp(const char* one, const char* other, size_t most)
{
    for (; most; --most, ++one, ++other) {
        // Lower case decides the order too: '_' is 95 and comes before 'A', which counts as 97.
        int difference = lower(*one) - lower(*other);
        if (difference || !*one)
            return difference;
    }
    return 0;
}

int stricmp(const char* one, const char* other) { return strnicmp(one, other, SIZE_MAX); }

int memicmp(const void* oneVoid, const void* otherVoid, size_t size)
{
    auto* one = static_cast<const char*>(oneVoid);
    auto* other = static_cast<const char*>(otherVoid);
    for (; size; --size, ++one, ++other)
        if (int difference = lower(*one) - lower(*other))
            return difference;
    return 0;
}

char* strlwr(char* text)
{
    for (char* place = text; *place; ++place)
        *place = lower(*place);
    return text;
}

char* strupr(char* text)
{
    for (char* place = text; *place; ++place)
        *place = toupper(static_cast<uint8_t>(*place));
    return text;
}

// ---- In place

char* strrev(char* text)
{
    char* first = text;
    // last starts at the terminator and steps back before each comparison, so the terminator stays
    // put. The middle character of an odd length is left alone.
    for (char* last = text + strlen(text); first < --last; ++first) {
        char kept = *first;
        *first = *last;
        *last = kept;
    }
    return text;
}

char* strset(char* text, int character)
{
    return static_cast<char*>(memset(text, character, strlen(text)));
}

char* strnset(char* text, int character, size_t most)
{
    return static_cast<char*>(memset(text, character, lengthUpTo(text, most)));
}
