/*
 * Checks lead byte ranges, conversion of texts and country information. What depends on the code
 * page or locale of the process runs in children with their own environment. They answer by exit
 * code: tellsCodePage returns 1 for a match, the other two return 0 for success.
 */
#include "check.h"
#include "platform/kernel/characters.h"
#include <cstring>
#include <initializer_list>

static void checkRanges(uint32_t codePage, size_t size, const uint8_t (&expected)[6])
{
    check::Case name(codePage);
    CountryCode country = {0, codePage};
    uint8_t ranges[16];
    // The filling shows whether anything was written behind the given size.
    memset(ranges, 0xEE, sizeof ranges);
    CHECK_EQUAL(DosQueryDBCSEnv(size, &country, ranges), NO_ERROR);
    CHECK(memcmp(ranges, expected, size < 6 ? size : 6) == 0);
    CHECK_EQUAL(ranges[size], 0xEE);
}

TEST("lead bytes come in pairs, and the end pair always fits")
{
    checkRanges(932, 12, {0x81, 0x9F, 0xE0, 0xFC, 0, 0});
    // Four bytes hold one range and the end pair, so the second range is left out.
    checkRanges(932, 4, {0x81, 0x9F, 0, 0, 0, 0});
    checkRanges(950, 12, {0x81, 0xFE, 0, 0, 0, 0});
    checkRanges(850, 12, {0, 0, 0, 0, 0, 0});
    checkRanges(0, 12, {0, 0, 0, 0, 0, 0}); // the process's own
}

CHILD(tellsCodePage)
{
    uint32_t codePage;
    uint8_t ranges[12];
    DosQueryCp(&codePage);
    DosQueryDBCSEnv(sizeof ranges, nullptr, ranges);
    return codePage == 932 && ranges[0] == 0x81;
}

TEST("one setting switches the process to a classic code page")
{
    const char* japanese[] = {"ORVIK_CODEPAGE=932", nullptr};
    CHECK_EQUAL(check::run(tellsCodePage).exitCode, 0);
    CHECK_EQUAL(check::run(tellsCodePage, "", japanese).exitCode, 1);
}

// Bytes that look like ASCII, a character with several codes, and one that the code page lacks.
CHILD(convertsJapanese)
{
    CHECK_EQUAL(inProcessCodePage("表ソ∪…"), "\x95\x5C\x83\x5C\x81\xBE\x81\x63");
    // ∪ is written as 81 BE but also read from 87 9C, so the way there and back can change the
    // bytes.
    CHECK_EQUAL(inUtf8("\x95\x5C\x83\x5C\x87\x9C\x81\x63"), "表ソ∪…");
    CHECK_EQUAL(inProcessCodePage("a\u0E01b"), "a?b");
    // A lead byte with nothing behind it becomes the replacement character.
    CHECK_EQUAL(inUtf8("a\x81"), "a\uFFFD");
    const char text[] = "a\x95\x5C\x83\x5C";
    // Length 2 would split the first character and is cut to 1; length 4 would split the second
    // and is cut to 3.
    const size_t whole[] = {0, 1, 1, 3, 3, 5};
    for (size_t length = 0; length <= strlen(text); ++length)
        CHECK_EQUAL(wholeCharacters(text, length), whole[length]);
    return 0;
}

TEST("texts are converted and cut by whole characters")
{
    const char* japanese[] = {"ORVIK_CODEPAGE=932", nullptr};
    CHECK_EQUAL(check::run(convertsJapanese, "", japanese).exitCode, 0);
    // Here the text is UTF-8: é takes bytes 1 and 2, so length 2 would split it.
    CHECK_EQUAL(wholeCharacters("aé", 2), 1);
    CHECK_EQUAL(wholeCharacters("aé", 3), 3);
}

CHILD(tellsDateForm)
{
    // A plain char array could lie at any address, so the alignment of the structure is asked for.
    alignas(CountryInfo) char buffer[44];
    auto* info = reinterpret_cast<CountryInfo*>(buffer);
    CountryCode own = {};
    size_t length;
    if (DosQueryCtryInfo(sizeof buffer, &own, info, &length) != NO_ERROR)
        return 1;
    return *info->dateSeparator == '/' && info->fsDateFmt == 0 ? 0 : 2;
}

TEST("country information fits into 44 bytes and is there in any locale")
{
    for (const char* locale : {"LC_ALL=C", "LC_ALL=no_SUCH"}) {
        const char* variables[] = {locale, nullptr};
        CHECK_EQUAL(check::run(tellsDateForm, "", variables).exitCode, 0);
    }
}
