/*
 * Turns text in the process's code page into Unicode characters and back, with special care for
 * the Arabic code page. takeWideCharacter() reads UTF-8 directly and other code pages from one
 * table, filled by iconv at the first use. inProcessCodePage() goes the other way, mostly through
 * iconv, but for Arabic it first searches that same table, whose letter forms have been replaced
 * by plain letters. inUtf8(), textOfCharacter() and the lower case of a text are built from these
 * two directions.
 */
#include "platform/graphics/fonts/characters.h"
#include "platform/kernel/system.h"
#include <algorithm>
#include <iconv.h>
#include <locale.h>
#include <string>
#include <vector>
#include <wctype.h>

namespace graphics {
namespace {

constexpr uint32_t UTF_8 = 1208, ARABIC = 864;

// Needs at least one byte, and one beyond ASCII to succeed: ASCII bytes get length 0 and end as
// UNKNOWN_CHARACTER, so callers have to deal with them before.
char32_t takeUtf8(std::string_view& text)
{
    const auto byte = [&](size_t i) { return static_cast<unsigned char>(text[i]); };
    const unsigned char lead = byte(0);
    const size_t length = lead >= 0xF0 ? 4 : lead >= 0xE0 ? 3 : lead >= 0xC2 ? 2 : 0;
    static constexpr char32_t smallest[] = {0, 0, 0x80, 0x800, 0x10000};
    // The shift comes before the mask: a length of 2 keeps 5 bits of the lead byte, 3 keeps 4, and
    // 4 keeps 3.
    char32_t character = lead & 0x7F >> length;
    bool isWhole = length > 0 && length <= text.size();
    for (size_t i = 1; isWhole && i < length; ++i) {
        isWhole = (byte(i) & 0xC0) == 0x80;
        character = character << 6 | (byte(i) & 0x3F);
    }
    // A value below the smallest for its length was written too long, as in E0 80 80, and is
    // refused. Only one byte is then skipped, so that a whole character right behind a broken one
    // is still found.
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

// The classic code page for Arabic holds the forms that letters take beside each other. Text is
// joined as it is drawn, so any form stands for its letter.
char32_t letterOf(char32_t form)
{
    static constexpr struct
    {
        char32_t letter, forms; // which follow each other from 0xFE80 on
    } letters[] = {{0x621, 1}, {0x622, 2}, {0x623, 2}, {0x624, 2}, {0x625, 2}, {0x626, 4},
                   {0x627, 2}, {0x628, 4}, {0x629, 2}, {0x62A, 4}, {0x62B, 4}, {0x62C, 4},
                   {0x62D, 4}, {0x62E, 4}, {0x62F, 2}, {0x630, 2}, {0x631, 2}, {0x632, 2},
                   {0x633, 4}, {0x634, 4}, {0x635, 4}, {0x636, 4}, {0x637, 4}, {0x638, 4},
                   {0x639, 4}, {0x63A, 4}, {0x641, 4}, {0x642, 4}, {0x643, 4}, {0x644, 4},
                   {0x645, 4}, {0x646, 4}, {0x647, 4}, {0x648, 2}, {0x649, 2}, {0x64A, 4}};
    // Each entry takes the next few forms, so the order and the counts of the table matter: a
    // wrong count would shift all letters behind it. 0xFE91 passes the seven entries before 0x628,
    // which cover 0xFE80 to 0xFE8E, and falls into that letter's 0xFE8F to 0xFE92. Characters
    // outside the table's forms come back unchanged.
    char32_t first = 0xFE80;
    for (const auto& [letter, forms] : letters) {
        if (form >= first && form < first + forms)
            return letter;
        first += forms;
    }
    return form;
}

// All characters of a classic code page, by one byte or two.
class CodePage
{
public:
    // The table has an entry for each pair of bytes, with a single byte in the upper half of the
    // index and 0 in the lower. ASCII is not filled in, as the loop begins at 0x80.
    explicit CodePage(uint32_t number) : characters(0x10000, UNKNOWN_CHARACTER)
    {
        uint8_t ranges[12];
        const CountryCode code = {0, number};
        DosQueryDBCSEnv(sizeof ranges, &code, ranges);
        for (const uint8_t* range = ranges; range[0]; range += 2)
            std::fill(isLead + range[0], isLead + range[1] + 1, true);

        const iconv_t converter = iconv_open("UTF-32LE", hostName(number).c_str());
        if (converter == reinterpret_cast<iconv_t>(-1))
            return;
        for (size_t first = 0x80; first < 0x100; ++first)
            for (size_t second = 0; second < (isLead[first] ? 0x100u : 1u); ++second)
                characters[first << 8 | second] = convert(converter, first, second);
        iconv_close(converter);
        // Afterwards several bytes can stand for the same letter. find() then answers the lowest
        // of them.
        if (number == ARABIC)
            std::ranges::transform(characters, characters.begin(), letterOf);
    }

    char32_t take(std::string_view& text) const
    {
        const auto first = static_cast<unsigned char>(text[0]);
        // A lead byte that ends the text has no partner; it is taken alone, so the text is not
        // read beyond its end.
        const bool isDouble = isLead[first] && text.size() > 1;
        const auto second = isDouble ? static_cast<unsigned char>(text[1]) : 0;
        text.remove_prefix(isDouble ? 2 : 1);
        return characters[static_cast<size_t>(first) << 8 | second];
    }

    // The byte of a character that has one beyond ASCII, else 0.
    char find(char32_t character) const
    {
        // Looks at the entries with 0 as second byte, where single bytes are kept. As the search
        // begins at 0x80, an answer of 0 cannot be mistaken for a byte found.
        for (size_t byte = 0x80; byte < 0x100; ++byte)
            if (characters[byte << 8] == character)
                return static_cast<char>(byte);
        return 0;
    }

private:
    char32_t convert(iconv_t converter, size_t first, size_t second) const
    {
        char bytes[] = {static_cast<char>(first), static_cast<char>(second)};
        char32_t character = UNKNOWN_CHARACTER;
        char *from = bytes, *to = reinterpret_cast<char*>(&character);
        size_t fromLeft = isLead[first] ? 2 : 1, toLeft = sizeof character;
        // Success needs both no error and all four bytes of one character. Otherwise the variable
        // may be partly written or hold the first of several characters, so it is not used.
        const bool isDone =
            iconv(converter, &from, &fromLeft, &to, &toLeft) != size_t(-1) && !toLeft;
        // Clears any state that the last bytes left, since one converter serves the whole table.
        iconv(converter, nullptr, nullptr, nullptr, nullptr);
        return isDone ? character : UNKNOWN_CHARACTER;
    }

    bool isLead[256]{};
    std::vector<char32_t> characters;
};

}

static uint32_t processCodePage()
{
    uint32_t codePage = UTF_8;
    DosQueryCp(&codePage);
    return codePage;
}

bool isUtf8() { return processCodePage() == UTF_8; }

static const CodePage& classicPage()
{
    // The code page at the first call decides the table for the rest of the process. Callers make
    // sure beforehand that it is not UTF-8. Reading and find() share this table, so both see the
    // same letters.
    static const CodePage& only = *new CodePage(processCodePage());
    return only;
}

char32_t takeWideCharacter(std::string_view& text)
{
    return isUtf8() ? takeUtf8(text) : classicPage().take(text);
}

static std::string converted(std::string_view utf8, uint32_t codePage)
{
    constexpr size_t mostGrowth = 4; // by similar characters
    std::string text(utf8);
    const iconv_t converter = iconv_open((hostName(codePage) + "//TRANSLIT").c_str(), "UTF-8");
    if (converter == reinterpret_cast<iconv_t>(-1))
        return text;
    // The buffer holds four bytes for each byte of input, as a substitute may be longer than its
    // character. What iconv() left unused is cut off: 3 bytes of text get 12, and if 11 are left,
    // 1 remains.
    std::string converted(mostGrowth * text.size(), '\0');
    char *from = text.data(), *to = converted.data();
    size_t fromLeft = text.size(), toLeft = converted.size();
    iconv(converter, &from, &fromLeft, &to, &toLeft);
    iconv_close(converter);
    converted.resize(converted.size() - toLeft);
    return converted;
}

static std::string utf8Of(char32_t character)
{
    // Takes six bits from the given place and marks them as a following byte: for 0x20AC, shift 6
    // gives 82 and shift 0 gives AC, behind the lead byte E2.
    const auto follower = [=](int shift) { return char(0x80 | (character >> shift & 0x3F)); };
    if (character < 0x80)
        return {char(character)};
    if (character < 0x800)
        return {char(0xC0 | character >> 6), follower(0)};
    if (character < 0x10000)
        return {char(0xE0 | character >> 12), follower(6), follower(0)};
    return {char(0xF0 | character >> 18), follower(12), follower(6), follower(0)};
}

std::string inProcessCodePage(std::string_view utf8)
{
    const uint32_t codePage = processCodePage();
    if (codePage == UTF_8)
        return std::string(utf8);
    if (codePage != ARABIC)
        return converted(utf8, codePage);
    std::string text;
    while (!utf8.empty()) {
        // The comparison counts on char being signed, so that bytes from 0x80 on are negative.
        // ASCII is copied here because neither takeUtf8() nor find() knows it.
        if (utf8[0] >= 0) { // ASCII
            text += utf8[0];
            utf8.remove_prefix(1);
            continue;
        }
        const char32_t character = takeUtf8(utf8);
        const char byte = classicPage().find(character);
        // The table knows plain letters, which the code page has only as forms. Whatever it does
        // not find, such as a form given as such, is left to iconv and its similar characters.
        text += byte ? std::string(1, byte) : converted(utf8Of(character), codePage);
    }
    return text;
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
    // Made once and kept, apart from the program's own locale, so the answers for a character do
    // not depend on the user's language.
    static const locale_t only = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    return only;
}

bool isLetter(char32_t character) { return iswalpha_l(character, everyLanguage()); }
char32_t lowerCase(char32_t character) { return towlower_l(character, everyLanguage()); }

std::string lowerCase(std::string_view text)
{
    std::string result;
    // Each character is read, lowered and written again on its own, so the result can differ from
    // the text in its length in bytes.
    while (!text.empty())
        result += textOfCharacter(lowerCase(takeCharacter(text)));
    return result;
}

}
