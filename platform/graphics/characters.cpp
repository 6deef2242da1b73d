/*
 * Turns text in the process's code page into Unicode characters and back. Decoding goes through
 * takeWideCharacter(), which reads UTF-8 directly and a classic code page from a table filled once
 * by iconv. The way back makes UTF-8 first and lets inProcessCodePage() convert that where needed.
 * inUtf8() and the lower case of a text are loops over both directions, one character at a time.
 */
#include "platform/graphics/characters.h"
#include "platform/kernel/system.h"
#include <algorithm>
#include <iconv.h>
#include <locale.h>
#include <string>
#include <vector>
#include <wctype.h>

namespace graphics {
namespace {

constexpr uint32_t UTF_8 = 1208;

// The text must not be empty. A lead byte tells the length and leaves its low bits: E2 82 AC has
// length 3 and gives 2, then 0x82, then 0x20AC. ASCII bytes have length 0 here and come out as
// UNKNOWN_CHARACTER, like stray followers.
char32_t takeUtf8(std::string_view& text)
{
    const auto byte = [&](size_t i) { return static_cast<unsigned char>(text[i]); };
    const unsigned char lead = byte(0);
    const size_t length = lead >= 0xF0 ? 4 : lead >= 0xE0 ? 3 : lead >= 0xC2 ? 2 : 0;
    static constexpr char32_t smallest[] = {0, 0, 0x80, 0x800, 0x10000};
    char32_t character = lead & 0x7F >> length;
    bool isWhole = length > 0 && length <= text.size();
    for (size_t i = 1; isWhole && i < length; ++i) {
        isWhole = (byte(i) & 0xC0) == 0x80;
        character = character << 6 | (byte(i) & 0x3F);
    }
    // The table of smallest values refuses forms that are longer than needed, such as E0 80 80.
    // After a failure one byte is dropped, so reading goes on at the very next one.
    if (!isWhole || character < smallest[length] || character > 0x10FFFF) {
        text.remove_prefix(1);
        return UNKNOWN_CHARACTER;
    }
    text.remove_prefix(length);
    return character;
}

// The host has no tables of its own for some code pages; their closest relatives do.
std::string hostName(uint32_t codePage)
{
    switch (codePage) {
    case 942:
        return "CP932";
    case 934:
    case 944:
        return "CP949";
    case 946:
    case 1381:
        return "CP936";
    case 938:
    case 948:
        return "CP950";
    }
    return "CP" + std::to_string(codePage);
}

// All characters of a classic code page, by one byte or two.
class CodePage
{
public:
    explicit CodePage(uint32_t number) : characters(0x10000, UNKNOWN_CHARACTER)
    {
        uint8_t ranges[12];
        const CountryCode code = {0, number};
        DosQueryDBCSEnv(sizeof ranges, &code, ranges);
        // The ranges are pairs of first and last lead byte, ended by a zero. They must be marked
        // before the table is filled, since both the loops and convert() ask isLead.
        for (const uint8_t* range = ranges; range[0]; range += 2)
            std::fill(isLead + range[0], isLead + range[1] + 1, true);

        const iconv_t converter = iconv_open("UTF-32LE", hostName(number).c_str());
        // Without a converter the whole table stays at UNKNOWN_CHARACTER, but take() still moves
        // on by the right number of bytes.
        if (converter == reinterpret_cast<iconv_t>(-1))
            return;
        for (size_t first = 0x80; first < 0x100; ++first)
            for (size_t second = 0; second < (isLead[first] ? 0x100u : 1u); ++second)
                characters[first << 8 | second] = convert(converter, first, second);
        iconv_close(converter);
    }

    char32_t take(std::string_view& text) const
    {
        const auto first = static_cast<unsigned char>(text[0]);
        // A lead byte at the end of the text is taken alone and looked up with 0 as its second
        // byte. The pair 83 41 is entry 0x8341, a single byte 0xE9 entry 0xE900.
        const bool isDouble = isLead[first] && text.size() > 1;
        const auto second = isDouble ? static_cast<unsigned char>(text[1]) : 0;
        text.remove_prefix(isDouble ? 2 : 1);
        return characters[static_cast<size_t>(first) << 8 | second];
    }

private:
    char32_t convert(iconv_t converter, size_t first, size_t second) const
    {
        char bytes[] = {static_cast<char>(first), static_cast<char>(second)};
        char32_t character = UNKNOWN_CHARACTER;
        char *from = bytes, *to = reinterpret_cast<char*>(&character);
        size_t fromLeft = isLead[first] ? 2 : 1, toLeft = sizeof character;
        const bool isDone =
            iconv(converter, &from, &fromLeft, &to, &toLeft) != size_t(-1) && !toLeft;
        // Puts the converter back into its initial state, so that a failed pair does not affect
        // the next.
        iconv(converter, nullptr, nullptr, nullptr, nullptr);
        return isDone ? character : UNKNOWN_CHARACTER;
    }

    bool isLead[256]{};
    std::vector<char32_t> characters;
};

}

static uint32_t processCodePage()
{
    // This value stands if the call does not set another.
    uint32_t codePage = UTF_8;
    DosQueryCp(&codePage);
    return codePage;
}

bool isUtf8() { return processCodePage() == UTF_8; }

char32_t takeWideCharacter(std::string_view& text)
{
    const uint32_t codePage = processCodePage();
    if (codePage == UTF_8)
        return takeUtf8(text);
    // Built at the first use and kept for good; the object is not destroyed at exit either.
    static const CodePage& classic = *new CodePage(codePage);
    return classic.take(text);
}

std::string inProcessCodePage(std::string_view utf8)
{
    constexpr size_t mostGrowth = 4; // by similar characters
    const uint32_t codePage = processCodePage();
    std::string text(utf8);
    if (codePage == UTF_8)
        return text;
    const iconv_t converter = iconv_open((hostName(codePage) + "//TRANSLIT").c_str(), "UTF-8");
    if (converter == reinterpret_cast<iconv_t>(-1))
        return text;
    std::string converted(mostGrowth * text.size(), '\0');
    char *from = text.data(), *to = converted.data();
    size_t fromLeft = text.size(), toLeft = converted.size();
    // The text is what was written before iconv() stopped, cut to that length below.
    iconv(converter, &from, &fromLeft, &to, &toLeft);
    iconv_close(converter);
    converted.resize(converted.size() - toLeft);
    return converted;
}

static std::string utf8Of(char32_t character)
{
    // Six bits for each following byte: 0x20AC becomes E2, then 82 with shift 6, then AC with
    // shift 0.
    const auto follower = [=](int shift) { return char(0x80 | (character >> shift & 0x3F)); };
    if (character < 0x80)
        return {char(character)};
    if (character < 0x800)
        return {char(0xC0 | character >> 6), follower(0)};
    if (character < 0x10000)
        return {char(0xE0 | character >> 12), follower(6), follower(0)};
    return {char(0xF0 | character >> 18), follower(12), follower(6), follower(0)};
}

std::string textOfCharacter(char32_t character) { return inProcessCodePage(utf8Of(character)); }

std::string inUtf8(std::string_view text)
{
    std::string utf8;
    while (!text.empty())
        utf8 += utf8Of(takeCharacter(text));
    return utf8;
}

static locale_t everyLanguage()
{
    // A locale object of its own makes the letter tests independent of the locale that the program
    // has set.
    static const locale_t only = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    return only;
}

bool isLetter(char32_t character) { return iswalpha_l(character, everyLanguage()); }
char32_t lowerCase(char32_t character) { return towlower_l(character, everyLanguage()); }

std::string lowerCase(std::string_view text)
{
    std::string result;
    while (!text.empty())
        result += textOfCharacter(lowerCase(takeCharacter(text)));
    return result;
}

}
