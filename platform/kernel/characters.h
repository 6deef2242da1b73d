// Reading text one character at a time, and taking it across the process's border: inside, texts
// are in the process's code page, outside in UTF-8.
#pragma once
#include "platform/kernel/files.h"
#include "platform/kernel/system.h"
#include "platform/kernel/utf8.h"
#include <string>
#include <string_view>

// Each library has these for itself, whatever a program calls so.
#pragma GCC visibility push(hidden)

// Takes the next character off the text, which is not empty. Text is UTF-8, or in the classic code
// page that the process was switched to. A byte that begins no character counts as an unknown one.
inline char32_t takeCharacter(std::string_view& text)
{
    const auto byte = static_cast<unsigned char>(text[0]);
    size_t length = 1;
    const char32_t character =
        byte < 0x80 ? byte : readProcessCharacter(text.data(), text.size(), &length);
    text.remove_prefix(length);
    return character;
}

// As the process's texts are. Characters that its code page lacks become similar ones or "?".
inline std::string textOfCharacter(char32_t character)
{
    char bytes[LONGEST_CHARACTERS];
    size_t length = writeProcessCharacter(character, bytes);
    if (!length)
        length = writeSimilarCharacters(character, bytes);
    return {bytes, length};
}
inline std::string inProcessCodePage(std::string_view utf8)
{
    if (isUtf8())
        return std::string(utf8);
    std::string text;
    while (!utf8.empty()) {
        char32_t character;
        const int length = decodeUtf8(character, utf8.data(), utf8.size());
        text += textOfCharacter(length > 0 ? character : UNKNOWN_CHARACTER);
        utf8.remove_prefix(length > 0 ? length : 1);
    }
    return text;
}

// The process's text for others. Bytes that are no characters become unknown ones.
inline std::string inUtf8(std::string_view text)
{
    std::string utf8;
    while (!text.empty()) {
        char bytes[4];
        utf8.append(bytes, encodeUtf8(bytes, takeCharacter(text)));
    }
    return utf8;
}

// The same without loss, as files.h tells, for names of files and what may hold them.
inline std::string hostText(const std::string& text)
{
    std::string utf8(hostText(text.c_str(), nullptr, 0), '\0');
    hostText(text.c_str(), utf8.data(), utf8.size() + 1);
    return utf8;
}
inline std::string processText(const std::string& utf8)
{
    std::string text(processText(utf8.c_str(), nullptr, 0), '\0');
    processText(utf8.c_str(), text.data(), text.size() + 1);
    return text;
}

#pragma GCC visibility pop
