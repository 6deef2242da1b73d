// Reading text one character at a time.
#pragma once
#include <string_view>

namespace graphics {

inline constexpr char32_t UNKNOWN_CHARACTER = 0xFFFD;

// Takes the next character off the text, which is not empty. A byte that begins none counts as one
// unknown character.
inline char32_t takeCharacter(std::string_view& text)
{
    auto byte = [&](size_t i) { return static_cast<unsigned char>(text[i]); };
    const unsigned char lead = byte(0);
    if (lead < 0x80) {
        text.remove_prefix(1);
        return lead;
    }
    const size_t length = lead >= 0xF0 ? 4 : lead >= 0xE0 ? 3 : lead >= 0xC2 ? 2 : 0;
    static constexpr char32_t smallest[] = {0, 0, 0x80, 0x800, 0x10000};
    char32_t character = length ? lead & (0x7F >> length) : UNKNOWN_CHARACTER;
    bool isWhole = length > 0 && length <= text.size();
    for (size_t i = 1; isWhole && i < length; ++i) {
        isWhole = (byte(i) & 0xC0) == 0x80;
        character = character << 6 | (byte(i) & 0x3F);
    }
    if (!isWhole || character < smallest[length] || character > 0x10FFFF) {
        text.remove_prefix(1);
        return UNKNOWN_CHARACTER;
    }
    text.remove_prefix(length);
    return character;
}

}
