// Reading text one character at a time.
#pragma once
#include <string>
#include <string_view>

namespace graphics {

inline constexpr char32_t UNKNOWN_CHARACTER = 0xFFFD;

char32_t takeWideCharacter(std::string_view& text);
bool isUtf8(); // the process's text

// Takes the next character off the text, which is not empty. Text is UTF-8, or in the classic code
// page that the process was switched to. A byte that begins no character counts as an unknown one.
inline char32_t takeCharacter(std::string_view& text)
{
    const auto byte = static_cast<unsigned char>(text[0]);
    if (byte >= 0x80)
        return takeWideCharacter(text);
    text.remove_prefix(1);
    return byte;
}

// As the process's texts are. Characters that its code page lacks become similar ones or "?".
std::string inProcessCodePage(std::string_view utf8);
std::string textOfCharacter(char32_t character);
// The process's text for others. Bytes that are no characters become unknown ones.
std::string inUtf8(std::string_view text);
// In every language.
bool isLetter(char32_t character);
char32_t lowerCase(char32_t character);
std::string lowerCase(std::string_view text);

}
