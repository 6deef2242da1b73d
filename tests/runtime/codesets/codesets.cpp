// Converting text between code sets, with the host's iconv as one of the judges.
#include "check.h"
#include "tests/runtime/randomvalues.h"
#include "tests/runtime/scratch.h"
#include <errno.h>
#include <iconv.h>
#include <initializer_list>
#include <langinfo.h>
#include <stdint.h>
#include <stdlib.h>
#include <string.h>

extern "C" {
// The labels bind these names to the host's symbols, so that both implementations can be called
// side by side in one program.
iconv_t hostOpen(const char*, const char*) __asm__("iconv_open");
size_t hostConvert(iconv_t, char**, size_t*, char**, size_t*) __asm__("iconv");
int hostClose(iconv_t) __asm__("iconv_close");
}
static const iconv_t NONE = reinterpret_cast<iconv_t>(-1);
static const size_t FAILED = -1;

// A conversion with how it ended.
struct Converted
{
    Converted(const char* to, const char* from, const char* text, size_t room = 99)
        : Converted(to, from, text, strlen(text), room)
    {}
    // Does the whole conversion, from opening to closing, and keeps the outcome in the fields. The
    // length is passed apart for texts that contain zeros. room may be 99 at most, because the
    // ending zero needs the last of the 100 bytes.
    Converted(const char* to, const char* from, const char* text, size_t length, size_t room)
        : left(length)
    {
        iconv_t converter = iconv_open(to, from);
        CHECK(converter != NONE);
        char *in = const_cast<char*>(text), *out = bytes;
        size_t outLeft = room;
        errno = 0;
        count = iconv(converter, &in, &left, &out, &outLeft);
        // Taken at once, before the checks and iconv_close() can change errno.
        error = errno;
        // What was consumed and what is left must add up to the whole, on both sides, also when
        // the conversion stopped early.
        CHECK_EQUAL(in - text + left, length);
        CHECK_EQUAL(out - bytes + outLeft, room);
        size = out - bytes;
        bytes[size] = '\0';
        CHECK_EQUAL(iconv_close(converter), 0);
    }
    char bytes[100];
    size_t size, count, left;
    int error;
};

TEST("text is converted, and what the code set lacks is replaced and counted")
{
    // The count is that of replaced characters, not of bytes: the emoji takes four bytes in UTF-8
    // but yields a single question mark and a count of 1.
    struct
    {
        const char *to, *from, *text, *expected;
        size_t count;
    } cases[] = {
        {"Mirex-850", "UTF-8", "größt: 5 €", "gr\x94\xE1t: 5 ?", 1},
        {"utf-8", "cp850", "gr\x94\xE1t", "größt", 0},
        {"Mirex-850", "ISO8859-1", "gr\xF6\xDFt", "gr\x94\xE1t", 0},
        {"Mirex-437", "Mirex-1252", "\x80 5", "? 5", 1},
        {"Latin1", "ISO8859-15", "\xA4 5 \xE4", "? 5 \xE4", 1},
        {"Shift_JIS", "UTF-8", "日本ｶﾅ abc", "\x93\xFA\x96\x7B\xB6\xC5 abc", 0},
        {"UTF-8", "Mirex-932", "\x93\xFA\x96\x7B\xB6\xC5 abc", "日本ｶﾅ abc", 0},
        {"UTF-8", "UTF-8", "a 😀 b", "a 😀 b", 0},
        {"ISO8859-1", "UTF-8", "a 😀 b", "a ? b", 1},
        {"us-ascii", "Windows-1252", "5 \x80", "5 ?", 1},
        {"utf-8", "X-SJIS", "\x93\xFA", "日", 0},
    };
    for (const auto& row : cases) {
        check::Case label(row.text);
        Converted result(row.to, row.from, row.text);
        CHECK_EQUAL(result.bytes, row.expected);
        CHECK_EQUAL(result.count, row.count);
        CHECK_EQUAL(result.error, 0);
    }
}

TEST("texts are converted with their zeros")
{
    // With the literal's own ending zero these are four bytes, three of them zero. In UCS-2 they
    // become eight, so the way back has to use the size and not strlen().
    static constexpr char text[] = "\0a\0";
    for (const char* codeSet : {"Mirex-850", "Shift_JIS", "UTF-8", "UCS-2"}) {
        check::Case label(codeSet);
        Converted there(codeSet, "UTF-8", text, sizeof text, 99);
        Converted back("UTF-8", codeSet, there.bytes, there.size, 99);
        CHECK_EQUAL(there.count + back.count, 0);
        CHECK(back.size == sizeof text && memcmp(back.bytes, text, sizeof text) == 0);
    }
}

TEST("a conversion stops at the character that it cannot do")
{
    struct
    {
        const char *to, *from, *text;
        size_t room;
        const char* expected;
        size_t left;
        int error;
    } cases[] = {
        {"Mirex-850", "ISO8859-1", "0123456789", 4, "0123", 6, E2BIG},
        {"Mirex-850", "Mirex-1252", "ab\x81xy", 99, "ab", 3, EILSEQ},
        {"Mirex-850", "Mirex-1252", "ab\x81xy", 2, "ab", 3, EILSEQ},
        {"UTF-8", "ISO8859-1", "a\xE4\xE4", 4, "aä", 1, E2BIG},
        {"ISO8859-1", "UTF-8", "aäzä", 3, "a\xE4z", 2, E2BIG},
        {"ISO8859-1", "UTF-8", "aä\xFFz", 99, "a\xE4", 2, EILSEQ},
        {"ISO8859-1", "UTF-8", "aä\xE2\x82", 99, "a\xE4", 2, EINVAL},
        {"UTF-8", "Shift_JIS", "a\x93\xFA\x93", 99, "a日", 1, EINVAL},
        {"UTF-8", "UTF-8", "a\xED\xA0\x80", 99, "a", 3, EILSEQ},
        {"UTF-8", "UTF-8", "a😀😀", 8, "a😀", 4, E2BIG},
    };
    for (const auto& row : cases) {
        check::Case label(row.text);
        Converted result(row.to, row.from, row.text, row.room);
        CHECK_EQUAL(result.bytes, row.expected);
        CHECK_EQUAL(result.left, row.left);
        CHECK_EQUAL(result.count, FAILED);
        CHECK_EQUAL(result.error, row.error);
    }
    // In little-endian order these are 0xD83D, a high surrogate whose partner may still come, then
    // 0xDE00, a low one without a partner, and last half a unit.
    CHECK_EQUAL(Converted("UTF-8", "UCS-2", "\x3D\xD8", 2, 99).error, EINVAL);
    CHECK_EQUAL(Converted("UTF-8", "UCS-2", "\x00\xDE", 2, 99).error, EILSEQ);
    CHECK_EQUAL(Converted("UTF-8", "UCS-2", "\xE4", 1, 99).error, EINVAL);
}

// Runs the same text through both implementations and compares lengths and bytes. The text must
// convert completely and without replacements, since a count of 0 is expected of both; how
// characters are replaced is not compared.
static void compareWithHost(const char* to, const char* from, char* text, size_t size)
{
    constexpr size_t ROOM = 50'000;
    static char ours[ROOM], theirs[ROOM];
    struct
    {
        iconv_t (*open)(const char*, const char*);
        size_t (*convert)(iconv_t, char**, size_t*, char**, size_t*);
        int (*close)(iconv_t);
        char* out;
    } sides[] = {{iconv_open, iconv, iconv_close, ours},
                 {hostOpen, hostConvert, hostClose, theirs}};
    size_t lengths[2];
    for (int i = 0; i < 2; ++i) {
        auto [open, convert, close, out] = sides[i];
        char *in = text, *end = out;
        size_t inLeft = size, outLeft = ROOM;
        iconv_t converter = open(to, from);
        CHECK_EQUAL(convert(converter, &in, &inLeft, &end, &outLeft), 0);
        CHECK_EQUAL(inLeft, 0);
        close(converter);
        lengths[i] = end - out;
    }
    CHECK_EQUAL(lengths[0], lengths[1]);
    CHECK_EQUAL(memcmp(ours, theirs, lengths[0]), 0);
}

TEST("long texts are converted as the host does it")
{
    // CP932 has characters of two bytes; the others have one byte for each.
    static constexpr const char* codeSets[] = {"ISO8859-1", "ISO8859-15", "CP437",
                                               "CP850",     "CP1252",     "CP932"};
    Random random;
    for (const char* codeSet : codeSets) {
        check::Case label(codeSet);
        // 9000 bytes give at most 9000 characters of up to three bytes in UTF-8, thus 27,000,
        // which fits.
        static char text[9000], utf8[40'000];
        iconv_t converter = hostOpen("UTF-8", codeSet);
        char* out = utf8;
        for (size_t i = 0; i < sizeof text; ++i) {
            // Two of three bytes are printable ASCII, from the blank to 0x7E; the rest lie between
            // 0x80 and 0xFF.
            const bool isPlain = random.below(3) > 0;
            text[i] = isPlain ? ' ' + random.below(95) : 0x80 + random.below(128);
        }
        // What the code set does not have is left out.
        for (size_t i = 0, outLeft = sizeof utf8; i < sizeof text - 2;) {
            char* in = text + i;
            size_t inLeft = 2;
            // Looks at two bytes, enough for a character of CP932. The result is not checked, as
            // failures are expected here: if in moved, the loop goes on behind what was converted;
            // if not, it skips one byte. A good byte before a bad one thus moves i by one, and the
            // next round drops the bad one.
            hostConvert(converter, &in, &inLeft, &out, &outLeft);
            i = in > text + i ? in - text : i + 1;
        }
        hostClose(converter);
        compareWithHost(codeSet, "UTF-8", utf8, out - utf8);
        compareWithHost("UTF-16LE", "UTF-8", utf8, out - utf8);
    }
}

TEST("without a converter of their own, two code sets meet in wide characters, part by part")
{
    // The room is 7 bytes less than there are omegas, so the conversion has to stop far into the
    // text.
    enum : int { COUNT = 5000, ROOM = COUNT - 7 };
    // The single a shifts the pairs to odd offsets, so a part of even length would cut through one
    // of them.
    static char text[1 + 2 * COUNT] = "a", result[ROOM];
    for (int i = 0; i < COUNT; ++i)
        memcpy(text + 1 + 2 * i, "\x83\xB6", 2); // omega
    char *in = text, *out = result;
    size_t inLeft = sizeof text, outLeft = ROOM;
    iconv_t converter = iconv_open("Mirex-437", "Shift_JIS");
    CHECK_EQUAL(iconv(converter, &in, &inLeft, &out, &outLeft), FAILED);
    CHECK_EQUAL(errno, E2BIG);
    CHECK_EQUAL(outLeft, 0);
    // The a takes one byte of the 4993, which leaves 4992 for omegas. Eight of the 5000 remain, 16
    // bytes. What was read ahead into wide characters but found no room must not count as
    // consumed.
    CHECK_EQUAL(inLeft, 2 * (COUNT - (ROOM - 1)));
    CHECK(result[0] == 'a' && result[1] == '\xEA' && result[ROOM - 1] == '\xEA');
    CHECK_EQUAL(iconv_close(converter), 0);
}

TEST("tables and lists in the directories of LOCPATH are used")
{
    Scratch folder;
    // The empty entry in front stands for the current folder, where ONE_TWO.XLT lies; the other
    // tables are found through sub.
    static char path[] = "LOCPATH=;sub";
    _putenv(path);
    system("mkdir -p iconvTab sub/iconv sub/iconvTab");
    // A table is a head of 32 bytes and a map of 256, here one that turns a into x and leaves the
    // other bytes as they are.
    char table[288] = {'1', 1, 'x', 1, '?', 'x'};
    for (int i = 0; i < 256; ++i)
        table[32 + i] = i == 'a' ? 'x' : i;
    putFile("iconvTab/ONE_TWO.XLT", table, sizeof table);
    // In a table that starts with 2, an x from the map is no plain result as it is with 1. Byte 1
    // chooses what happens: set, the conversion stops, so banana gives b; zero, a question mark is
    // written and counted, so it gives b?n?n? and 3.
    table[0] = '2';
    putFile("sub/iconvTab/checked", table, sizeof table);
    table[1] = 0;
    putFile("sub/iconvTab/counted", table, sizeof table);
    // One byte short of the full size, which must be enough to refuse it. The table that starts
    // with 3 is refused as well.
    putFile("sub/iconvTab/SHORT_TWO.XLT", table, sizeof table - 1);
    table[0] = '3';
    putFile("sub/iconvTab/OTHER_TWO.XLT", table, sizeof table);
    // A line that names no table does not hide a later one for the same pair. Blanks in front,
    // tabs and comments behind are accepted. A table named by a path is refused, and a line that
    // starts with a semicolon does not count.
    static const char list[] =
        "# comment\nTHREE_TWO\nTHREE_TWO checked # more\n FOUR_TWO\tcounted\n"
        "UP_TWO ../sub/iconvTab/checked\n; FIVE_TWO checked\n";
    putFile("sub/iconvTab/iconv.lst", list, strlen(list));

    // The file is called ONE_TWO.XLT, so the case of the code sets' names does not matter.
    CHECK_EQUAL(Converted("two", "one", "banana").bytes, "bxnxnx");
    CHECK_EQUAL(Converted("two", "three", "banana").bytes, "b");
    CHECK_EQUAL(Converted("two", "four", "banana").bytes, "b?n?n?");
    CHECK_EQUAL(Converted("two", "four", "banana").count, 3);
    // Names with slashes or backslashes must not lead to a file, though sub/iconvTab exists.
    // Mirex-850x shows that a known name with something behind it is not accepted.
    struct
    {
        const char *to, *from;
    } refused[] = {{"TWO", "FIVE"},  {"TWO", "UP"},          {"TWO", "SHORT"},
                   {"TWO", "OTHER"}, {"TWO@x", "ONE"},       {"TWO", "sub/iconvTab/ONE"},
                   {"TWO", ""},      {"TWO", "..\\..\\ONE"}, {"Mirex-850", "Mirex-850x"}};
    for (const auto& row : refused) {
        check::Case label(row.from);
        errno = 0;
        CHECK(iconv_open(row.to, row.from) == NONE);
        CHECK_EQUAL(errno, EINVAL);
    }
    static char none[] = "LOCPATH";
    _putenv(none);
}

TEST("what no file or folder can be called is too long")
{
    // 300 characters are more than a file name may have. The static arrays are filled with zeros,
    // which end both strings.
    static char name[301], folder[5000] = "LOCPATH=", none[] = "LOCPATH";
    memset(name, 'x', sizeof name - 1);
    CHECK(iconv_open(name, "UTF-8") == NONE);
    CHECK_EQUAL(errno, ENAMETOOLONG);
    memset(folder + strlen(folder), 'x', sizeof folder - 1 - strlen(folder));
    _putenv(folder);
    errno = 0;
    // Both code sets are known and convert elsewhere without a table, yet the long folder makes
    // opening fail, so LOCPATH is not skipped in their favour.
    CHECK(iconv_open("Mirex-850", "UTF-8") == NONE);
    CHECK_EQUAL(errno, ENAMETOOLONG);
    _putenv(none);
}

TEST("no converter is a bad descriptor")
{
    // Both the failure value of iconv_open() and null are refused. errno is cleared between the
    // calls, so that the second check cannot pass on the error of the first.
    for (iconv_t converter : {NONE, iconv_t(nullptr)}) {
        errno = 0;
        CHECK_EQUAL(iconv(converter, nullptr, nullptr, nullptr, nullptr), FAILED);
        CHECK_EQUAL(errno, EBADF);
        errno = 0;
        CHECK_EQUAL(iconv_close(converter), -1);
        CHECK_EQUAL(errno, EBADF);
    }
}

TEST("code sets have numbers")
{
    CHECK_EQUAL(cstoccsid(nl_langinfo(CODESET)), 850);
    CHECK_EQUAL(cstoccsid("UTF-8"), 1208);
    // The whole name has to match, not just its beginning; 0 means unknown.
    CHECK_EQUAL(cstoccsid("ISO8859-15, or so"), 0);
    // The name is allocated and the caller frees it. For a number without a code set the result is
    // null.
    char* name = ccsidtocs(819);
    CHECK_EQUAL(name, "ISO8859-1");
    free(name);
    CHECK(!ccsidtocs(1));
}
