/*
 * Cuts preprocessed source into words, numbers, texts and symbols, and notes the file and line of
 * each. Cutter moves next through a string that ends in NUL: skipToToken passes white space and
 * directives, and takeToken cuts what follows. Line directives of the preprocessor set place, so
 * that tokens point into the sources as they were written. An end token closes the list, and
 * readers stop at it.
 */
#include "tokens.h"
#include <algorithm>
#include <charconv>
#include <ctype.h>
#include <stdlib.h>
#include <string.h>

namespace {

// The ctype functions are undefined for most negative values, which bytes above 0x7F have where
// char is signed.
bool startsWord(char c) { return isalpha(static_cast<unsigned char>(c)) || c == '_'; }
bool isInWord(char c) { return isalnum(static_cast<unsigned char>(c)) || c == '_'; }

// The code point 0xE9 gives 0xC0 | 3 and 0x80 | 0x29, the bytes C3 A9.
std::string inUtf8(uint32_t codePoint)
{
    const auto follower = [=](int shift) { return char(0x80 | (codePoint >> shift & 0x3F)); };
    if (codePoint < 0x80)
        return {char(codePoint)};
    if (codePoint < 0x800)
        return {char(0xC0 | codePoint >> 6), follower(0)};
    if (codePoint < 0x10000)
        return {char(0xE0 | codePoint >> 12), follower(6), follower(0)};
    return {char(0xF0 | codePoint >> 18), follower(12), follower(6), follower(0)};
}

class Cutter
{
public:
    explicit Cutter(const std::string& text) : next(text.c_str()) {}

    std::vector<Token> cut()
    {
        while (skipToToken())
            tokens.push_back(takeToken());
        tokens.push_back({Token::end, "end of the file", 0, place});
        return std::move(tokens);
    }

private:
    bool skipToToken()
    {
        // White space doesn't clear atLineStart, so an indented # starts a directive too.
        for (bool atLineStart = next == start || next[-1] == '\n'; *next; ++next) {
            if (*next == '#' && atLineStart)
                takeDirective();
            if (*next == '\n') {
                ++place.line;
                atLineStart = true;
            } else if (isspace(static_cast<unsigned char>(*next)))
                continue;
            else
                return *next;
        }
        return false;
    }

    // # 12 "sales.h" 1, written by the preprocessor: the next line's place. Pragmas are left in.
    void takeDirective()
    {
        const char* const end = next + strcspn(next, "\n");
        int line;
        const auto number = std::from_chars(next + strspn(next, "# "), end, line);
        if (number.ec == std::errc()) {
            next = number.ptr + strcspn(number.ptr, "\"\n");
            if (*next == '"')
                place.file = std::make_shared<std::string>(takeQuoted());
            // The line break still to come adds the 1 again, so the line after # 12 is 12.
            place.line = line - 1;
        }
        next = end;
    }

    Token takeToken()
    {
        const char* first = next;
        if (startsWord(*next)) {
            while (isInWord(*next))
                ++next;
            return {Token::word, {first, next}, 0, place};
        }
        if (isdigit(static_cast<unsigned char>(*next)))
            return takeNumber();
        if (*next == '"')
            return {Token::text, takeQuoted(), 0, place};
        ++next;
        return {Token::symbol, {first, next}, 0, place};
    }

    Token takeNumber()
    {
        const char* first = next;
        // Base 0 reads 0x10 as 16 and 010 as 8. A number beyond TOO_LARGE is cut down to it.
        const auto given = strtoull(first, const_cast<char**>(&next), 0);
        const auto value = static_cast<int64_t>(std::min<uint64_t>(given, TOO_LARGE));
        while (*next && strchr("uUlL", *next))
            ++next;
        // 1.5 and 12ab become one symbol each, so that they aren't read as the numbers 1 and 12.
        const bool isWhole = !isInWord(*next) && *next != '.';
        while (isInWord(*next) || *next == '.')
            ++next;
        return {isWhole ? Token::number : Token::symbol, {first, next}, value, place};
    }

    std::string takeQuoted()
    {
        std::string text;
        // A text that is left open ends with its line.
        for (++next; *next && *next != '"' && *next != '\n';)
            text += *next == '\\' ? takeEscape() : std::string{*next++};
        if (*next == '"')
            ++next;
        return text;
    }

    std::string takeEscape()
    {
        const char letter = *++next;
        // The first digit isn't passed yet, as it counts among the three: \101 gives 65, the
        // letter A.
        if (letter >= '0' && letter <= '7')
            return {char(takeDigits(8, 3))};
        // Stepping over the closing NUL would leave the string.
        if (letter)
            ++next;
        switch (letter) {
        case 'x':
            // Two digits at most, so \x414 gives A and then 4, where C++ would take all three.
            return {char(takeDigits(16, 2))};
        case 'u':
            return inUtf8(takeDigits(16, 4));
        case 'U':
            return inUtf8(takeDigits(16, 8));
        case 'n':
            return "\n";
        case 't':
            return "\t";
        case 'r':
            return "\r";
        case '\0':
            return "";
        }
        return {letter};
    }

    uint32_t takeDigits(int base, size_t most)
    {
        uint32_t value = 0;
        next = std::from_chars(next, next + strnlen(next, most), value, base).ptr;
        return value;
    }

    const char* next;
    // Members are initialized in the order of their declaration, so start has to stay behind next.
    const char* const start = next;
    // The empty name doesn't end in .resdef, so a source without line directives fails
    // Script::isPreprocessed.
    Place place{std::make_shared<std::string>(""), 1};
    std::vector<Token> tokens;
};

}

std::vector<Token> cutIntoTokens(const std::string& text) { return Cutter(text).cut(); }
