// Single characters in UTF-8.
#pragma once
#include <stddef.h>
#include <stdint.h>

// Both are negative, so they cannot be taken for a length. The second means that the text stopped
// before the character did.
enum Utf8Result : int { NO_CHARACTER = -1, INCOMPLETE_CHARACTER = -2 };

inline bool isSurrogate(char32_t character) { return character >= 0xD800 && character < 0xE000; }

// The length of a character that has several bytes, or why there is none.
inline int decodeLongUtf8(char32_t& character, const char* text, size_t size)
{
    // The text needs at least one byte, as this one is read before the size is looked at.
    const uint8_t first = text[0];
    character = first;
    // 0x80 to 0xBF only continue a character, 0xC0 and 0xC1 could only begin overlong forms, and
    // above 0xF4 all would lie beyond 0x10FFFF.
    if (first < 0xC2 || first > 0xF4)
        return NO_CHARACTER;
    size_t length = first < 0xE0 ? 2 : first < 0xF0 ? 3 : 4;
    // Keeps the first byte's share: 5, 4 or 3 bits. For F0 9F 98 80 that is 0, and the loop makes
    // it 0x1F, 0x7D8 and 0x1F600.
    character &= 0x7F >> length;
    for (size_t i = 1; i < length; ++i) {
        if (i == size)
            return INCOMPLETE_CHARACTER;
        if ((text[i] & 0xC0) != 0x80)
            return NO_CHARACTER;
        character = character << 6 | (text[i] & 0x3F);
    }
    // By length, the least character that needs so many bytes. E0 80 80 gives 0, below 0x800, and
    // is refused.
    constexpr char32_t smallest[] = {0, 0, 0x80, 0x800, 0x10000};
    bool isValid =
        character >= smallest[length] && character <= 0x10FFFF && !isSurrogate(character);
    return isValid ? static_cast<int>(length) : int{NO_CHARACTER};
}

// The same for the text's first character, and quicker for up to three bytes.
inline int decodeUtf8(char32_t& character, const char* text, size_t size)
{
    const uint8_t first = text[0];
    if (first < 0x80) {
        character = first;
        return 1;
    }
    // One comparison checks and strips the marker: 0x82 becomes 2, but 0x41 becomes 0xC1, which is
    // too large.
    auto bitsOf = [text](int place) { return uint8_t(text[place]) ^ 0x80u; }; // below 64
    if (first >= 0xC2 && first < 0xE0 && size >= 2 && bitsOf(1) < 64) {
        character = (first & 0x1F) << 6 | bitsOf(1);
        return 2;
    }
    if (first >= 0xE0 && first < 0xF0 && size >= 3 && bitsOf(1) < 64 && bitsOf(2) < 64) {
        character = (first & 0xF) << 12 | bitsOf(1) << 6 | bitsOf(2);
        if (character >= 0x800 && !isSurrogate(character))
            return 3;
    }
    // Also reached when a quick check failed; it decodes afresh to tell a broken character from an
    // incomplete one.
    return decodeLongUtf8(character, text, size);
}

// Writes a character and answers its length.
inline int encodeUtf8(char* bytes, char32_t character)
{
    // For 0x20AC the shifts by 12, 6 and 0 give E2 82 AC. The first byte needs no mask, as the
    // branch bounds its bits.
    auto put = [&](int place, int first, int shift) {
        bytes[place] = first | (place ? character >> shift & 0x3F : character >> shift);
    };
    if (character < 0x80) {
        put(0, 0, 0);
        return 1;
    }
    if (character < 0x800) {
        put(0, 0xC0, 6);
        put(1, 0x80, 0);
        return 2;
    }
    if (isSurrogate(character))
        return NO_CHARACTER;
    if (character < 0x10000) {
        put(0, 0xE0, 12);
        put(1, 0x80, 6);
        put(2, 0x80, 0);
        return 3;
    }
    put(0, 0xF0, 18);
    put(1, 0x80, 12);
    put(2, 0x80, 6);
    put(3, 0x80, 0);
    return 4;
}
