/*
 * Converts single characters between the process's code page and Unicode, and cuts text without
 * splitting a character. UTF-8 goes straight to decodeUtf8 and encodeUtf8. For a classic page, the
 * first use fills one static table from the host's iconv and the lead bytes of DosQueryDBCSEnv,
 * and later reads and writes are lookups in it. Only the search for a similar character opens a
 * converter on each call.
 */
#include "platform/kernel/system.h"
#include "platform/kernel/utf8.h"
#include <cstdio>
#include <cstring>
#include <iconv.h>
#include <pthread.h>

namespace {

constexpr uint32_t ARABIC = 864;

// The host has no tables of its own for some code pages; their closest relatives do.
uint32_t hostPage(uint32_t codePage)
{
    switch (codePage) {
    case 942:
        return 932;
    case 934:
    case 944:
        return 949;
    case 946:
    case 1381:
        return 936;
    case 938:
    case 948:
        return 950;
    default:
        return codePage;
    }
}

class HostConverter
{
public:
    HostConverter(const char* to, const char* from) : converter(iconv_open(to, from)) {}
    // iconv_open reports failure by -1, not by null, and iconv_close may not be given that value.
    ~HostConverter()
    {
        if (isOpen())
            iconv_close(converter);
    }
    // A copy would close the same descriptor a second time.
    HostConverter(const HostConverter&) = delete;
    bool isOpen() const { return converter != reinterpret_cast<iconv_t>(-1); }

    // Answers how many bytes the converted text has, 0 if it can't be converted or doesn't fit.
    size_t convert(const char* text, size_t length, char* buffer, size_t size) const
    {
        char* from = const_cast<char*>(text);
        size_t left = size;
        // iconv answers how many characters it converted irreversibly, so every result but -1 is a
        // success.
        const bool isDone = iconv(converter, &from, &length, &buffer, &left) != size_t(-1);
        // Returns the converter to its initial state. One converter serves the whole table, and a
        // failed character must not influence the next.
        iconv(converter, nullptr, nullptr, nullptr, nullptr);
        return isDone ? size - left : 0;
    }

private:
    iconv_t converter;
};

// The classic code page for Arabic holds the forms that letters take beside each other. Text is
// joined as it is drawn, so any form stands for its letter.
char16_t letterOf(char16_t form)
{
    static constexpr struct
    {
        // The counts place each letter, so neither order nor count may change. The first five
        // entries take 1 + 2 + 2 + 2 + 2 = 9 forms, so those of 0x626 begin at 0xFE89; 0xFE91
        // falls into 0xFE8F to 0xFE92 and gives 0x628.
        char16_t letter, forms; // which follow each other from 0xFE80 on
    } letters[] = {{0x621, 1}, {0x622, 2}, {0x623, 2}, {0x624, 2}, {0x625, 2}, {0x626, 4},
                   {0x627, 2}, {0x628, 4}, {0x629, 2}, {0x62A, 4}, {0x62B, 4}, {0x62C, 4},
                   {0x62D, 4}, {0x62E, 4}, {0x62F, 2}, {0x630, 2}, {0x631, 2}, {0x632, 2},
                   {0x633, 4}, {0x634, 4}, {0x635, 4}, {0x636, 4}, {0x637, 4}, {0x638, 4},
                   {0x639, 4}, {0x63A, 4}, {0x641, 4}, {0x642, 4}, {0x643, 4}, {0x644, 4},
                   {0x645, 4}, {0x646, 4}, {0x647, 4}, {0x648, 2}, {0x649, 2}, {0x64A, 4}};
    char16_t first = 0xFE80;
    for (const auto& [letter, forms] : letters) {
        if (form >= first && form < first + forms)
            return letter;
        first += forms;
    }
    // Whatever lies outside 0xFE80 to 0xFEF4 stays as it is, also the 0 of a failed conversion.
    return form;
}

// The process's classic code page. Plain data, so that files can be named wherever a program may
// not allocate.
struct CodePage
{
    void read();
    void readCharacter(const HostConverter& toUnicode, uint8_t first, uint8_t second);

    uint32_t number;
    bool isLead[256];
    char16_t characters[0x10000]; // by their two bytes, the second of a single one being 0
    uint16_t codes[0x10000];      // of characters beyond ASCII, 0 for those that it lacks
};
// Static storage begins as zeros, and read() relies on it: it sets only the lead bytes and codes
// that exist.
CodePage codePage;

void CodePage::readCharacter(const HostConverter& toUnicode, uint8_t first, uint8_t second)
{
    const char bytes[] = {char(first), char(second)};
    char16_t character = 0;
    toUnicode.convert(bytes, isLead[first] ? 2 : 1, reinterpret_cast<char*>(&character),
                      sizeof character);
    if (number == ARABIC)
        character = letterOf(character);
    // A single byte 0x84 has the code 0x8400, the pair 0x81 0x40 has 0x8140.
    const uint16_t code = first << 8 | second;
    characters[code] = character ? character : char16_t{UNKNOWN_CHARACTER};
    // The lowest code wins at first, as when several Arabic forms become one letter; read() may
    // replace it afterwards.
    if (character >= 0x80 && !codes[character])
        codes[character] = code;
}

void CodePage::read()
{
    DosQueryCp(&number);
    uint8_t ranges[12];
    // This must come before the loop over the characters, since readCharacter learns from isLead
    // whether it converts one byte or two. At most two pairs are filled in, so zeros are left to
    // end the loop.
    DosQueryDBCSEnv(sizeof ranges, nullptr, ranges);
    for (const uint8_t* range = ranges; range[0]; range += 2)
        memset(isLead + range[0], true, range[1] - range[0] + 1);

    char name[20];
    snprintf(name, sizeof name, "CP%u", hostPage(number));
    // The units go straight into char16_t variables, so they have the byte order of a
    // little-endian host. Naming the order also keeps iconv from writing a byte order mark.
    const HostConverter toUnicode("UTF-16LE", name), fromUnicode(name, "UTF-16LE");
    // Bytes below 0x80 have no entries: readProcessCharacter answers them before it looks here.
    for (unsigned first = 0x80; first < 0x100; ++first)
        for (unsigned second = 0; second < (isLead[first] ? 0x100 : 1); ++second)
            if (toUnicode.isOpen())
                readCharacter(toUnicode, first, second);
            else
                characters[first << 8 | second] = UNKNOWN_CHARACTER;

    // Of several codes for a character, others expect the usual one.
    for (unsigned character = 0x80; character < 0x10000 && fromUnicode.isOpen(); ++character) {
        // Only characters that the page can also be read as get a code.
        if (!codes[character])
            continue;
        const char16_t unit = character;
        uint8_t bytes[2] = {};
        if (fromUnicode.convert(reinterpret_cast<const char*>(&unit), sizeof unit,
                                reinterpret_cast<char*>(bytes), sizeof bytes) &&
            bytes[0] >= 0x80)
            codes[character] = bytes[0] << 8 | bytes[1];
    }
}

// Threads that come during the first call wait in pthread_once until the table is complete.
const CodePage& classicPage()
{
    static pthread_once_t isRead = PTHREAD_ONCE_INIT;
    pthread_once(&isRead, [] { codePage.read(); });
    return codePage;
}

}

// The length is at least 1 even for bad bytes, so that a caller's loop moves on. A classic page
// needs a text of at least one byte, because the first is read before the size is looked at.
char32_t readProcessCharacter(const char* text, size_t size, size_t* length)
{
    if (isUtf8()) {
        char32_t character;
        const int decoded = decodeUtf8(character, text, size);
        *length = decoded > 0 ? decoded : 1;
        return decoded > 0 ? character : UNKNOWN_CHARACTER;
    }
    const uint8_t first = text[0];
    *length = 1;
    if (first < 0x80)
        return first;
    const CodePage& page = classicPage();
    // A lead byte at the end of the text counts as one byte and is looked up with 0 as its second.
    const bool isDouble = page.isLead[first] && size > 1;
    *length += isDouble;
    return page.characters[first << 8 | (isDouble ? uint8_t(text[1]) : 0)];
}

size_t writeProcessCharacter(char32_t character, char* bytes)
{
    if (character < 0x80 || isUtf8()) {
        const int length = encodeUtf8(bytes, character);
        return length > 0 ? length : 0;
    }
    const uint16_t code = character < 0x10000 ? classicPage().codes[character] : 0;
    bytes[0] = char(code >> 8);
    bytes[1] = char(code);
    // A low byte of 0 marks a single-byte code: 0x8400 writes one byte, 0x8140 two. Both bytes are
    // stored in any case, so the buffer needs room for two.
    return !code ? 0 : code & 0xFF ? 2 : 1;
}

size_t writeSimilarCharacters(char32_t character, char* bytes)
{
    char name[30];
    snprintf(name, sizeof name, "CP%u//TRANSLIT", hostPage(classicPage().number));
    const HostConverter converter(name, "UTF-32LE");
    const size_t length = converter.isOpen()
                              ? converter.convert(reinterpret_cast<const char*>(&character),
                                                  sizeof character, bytes, LONGEST_CHARACTERS)
                              : 0;
    if (length)
        return length;
    *bytes = '?';
    return 1;
}

// Looks at text[length] too, so that byte must be readable. In UTF-8 it steps back while the byte
// at the cut continues a character: C3 A9 cut at 1 leaves 0.
size_t wholeCharacters(const char* text, size_t length)
{
    if (isUtf8()) {
        while (length && (text[length] & 0xC0) == 0x80)
            --length;
        return length;
    }
    // In a classic page a second byte may look like a first one, so only a walk from the start
    // finds the borders. With 0x81 0x40 in page 932 and length 1, the character has 2 bytes, 2
    // exceeds 1, and 0 is left.
    size_t whole = 0, bytes = 0;
    while (whole + bytes <= length) {
        whole += bytes;
        readProcessCharacter(text + whole, length - whole + 1, &bytes);
    }
    return whole;
}
