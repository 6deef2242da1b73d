// Wide characters and their bytes, in the "C" locale and in UTF-8.
#include "check.h"
#include <ctype.h>
#include <errno.h>
#include <locale.h>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>
#include <wctype.h>

static bool sameText(const wchar_t* one, const wchar_t* other) { return wcscmp(one, other) == 0; }

TEST("wide characters of the C locale are its bytes")
{
    setlocale(LC_ALL, "C");
    CHECK(iswalpha('x') && iswblank('\t') && !iswgraph(' ') && !iswalpha(0x4E00));
    CHECK(!iswalpha(WEOF));
    CHECK_EQUAL(towupper('x'), 'X');
    CHECK_EQUAL(towupper(WEOF), WEOF);
    CHECK_EQUAL(towupper(0xE4), 0xE4);
    CHECK_EQUAL(wctype("alpha"), 0x100);
    CHECK_EQUAL(wctype("Alpha"), 0);
    CHECK(iswctype('7', wctype("digit")));
    CHECK_EQUAL(towctrans('Q', wctrans("tolower")), 'q');
    const wchar_t* members;
    CHECK_EQUAL(cclass("space", &members), 6);
    CHECK(memcmp(members, L"\t\n\v\f\r ", 6 * sizeof *members) == 0);
    CHECK_EQUAL(cclass("punct", &members), 32);
    CHECK_EQUAL(cclass("none", &members), -1);
    CHECK(wctob(0x100) == -1 && wctob(0xE4) == 0xE4 && btowc('a') == 'a' && btowc(-1) == WEOF);
    CHECK_EQUAL(MB_CUR_MAX, 2);
    CHECK(mblen("", 1) == 0 && mblen("a", 0) == -1 && mblen("a", 1) == 1 && !mblen(nullptr, 1));
    CHECK(wcwidth('\n') == 1 && wcwidth(0) == 0 && wcwidth(0x8140) == -1);
}

CHILD(shiftJis)
{
    wchar_t character;
    CHECK_EQUAL(mbtowc(&character, "\x81\x40", 2), 2);
    CHECK_EQUAL(character, 0x8140);
    CHECK_EQUAL(mbtowc(&character, "\x81", 2), -1);
    errno = 0;
    CHECK_EQUAL(mbrtowc(&character, "\x81", 1, nullptr), size_t(-2));
    CHECK_EQUAL(errno, EILSEQ);
    char bytes[8];
    CHECK(wctomb(bytes, 0x8140) == 2 && memcmp(bytes, "\x81\x40", 2) == 0);
    CHECK(wctomb(bytes, 0x8100) == -1 && wctomb(bytes, 0x81) == -1);
    CHECK(wcwidth(0x8140) == 2 && wcswidth(L"a\x8140", 9) == 3);
    wchar_t wide[8];
    CHECK_EQUAL(mbstowcs(wide, "a\x81\x40z", 8), 3);
    CHECK(sameText(wide, L"a\x8140z"));
    CHECK_EQUAL(wcstombs(bytes, L"a\x8140z", 2), 1); // no character is cut in two
    CHECK_EQUAL(wcstombs(nullptr, wide, 0), 4);
    return 0;
}

TEST("in a double-byte code page a lead byte takes the next byte with it")
{
    const char* const japanese[] = {"ORVIK_CODEPAGE=932", nullptr};
    check::Ending ending = check::run(shiftJis, "", japanese);
    CHECK_EQUAL(ending.exitCode, 0);
    CHECK_EQUAL(ending.errors, "");
}

TEST("UTF-8 is read and written, and what is no UTF-8 refused")
{
    CHECK(setlocale(LC_CTYPE, "C.UTF-8"));
    CHECK_EQUAL(MB_CUR_MAX, 4);
    struct
    {
        const char* bytes;
        const wchar_t* text;
    } cases[] = {
        {"a\xC3\xA4\xE2\x82\xAC", L"a\u00E4\u20AC"},
        {"\xF0\x9F\x98\x80!", L"\xD83D\xDE00!"},
        {"\xEF\xBF\xBD\xED\x9F\xBF", L"\uFFFD\uD7FF"},
        {"", L""},
    };
    for (auto& row : cases) {
        check::Case label(row.bytes);
        wchar_t wide[20];
        char bytes[20];
        CHECK_EQUAL(mbstowcs(nullptr, row.bytes, 0), wcslen(row.text));
        CHECK_EQUAL(mbstowcs(wide, row.bytes, 20), wcslen(row.text));
        CHECK(sameText(wide, row.text));
        CHECK_EQUAL(wcstombs(bytes, row.text, 20), strlen(row.bytes));
        CHECK_EQUAL(bytes, row.bytes);
    }
    const char* const invalid[] = {"\x80",
                                   "\xC0\x80",
                                   "\xC3",
                                   "\xC3(",
                                   "\xE3",
                                   "\xE0\x80\x80",
                                   "\xED\xA0\x80",
                                   "\xF5\x80\x80\x80",
                                   "\xF4\x90\x80\x80",
                                   "\xFF"};
    wchar_t wide[20];
    for (const char* bytes : invalid) {
        check::Case label(bytes);
        CHECK_EQUAL(mbstowcs(wide, bytes, 20), size_t(-1));
    }

    // Bytes that come one by one
    mbstate_t state = {};
    CHECK_EQUAL(mbrtowc(wide, "\xE2", 1, &state), size_t(-2));
    CHECK(!mbsinit(&state));
    CHECK_EQUAL(mbrtowc(wide, "\x82", 1, &state), size_t(-2));
    CHECK_EQUAL(mbrtowc(wide, "\xAC", 1, &state), 1);
    CHECK(mbsinit(&state) && wide[0] == 0x20AC);
    setlocale(LC_ALL, "C");
}

TEST("a character of two wide ones goes through formats, streams and file names")
{
    setlocale(LC_CTYPE, "C.UTF-8");
    const char bytes[] = "a\xF0\x9F\x98\x80z";
    const wchar_t text[] = L"a\xD83D\xDE00z";
    wchar_t wide[20];
    char narrow[300];
    CHECK_EQUAL(swprintf(wide, 20, L"\xD83D\xDE00 %s", bytes), 7);
    CHECK(sameText(wide, L"\xD83D\xDE00 a\xD83D\xDE00z"));
    CHECK_EQUAL(swprintf(wide, 3, L"%s", bytes), 1); // it is not cut in two
    CHECK(sameText(wide, L"a"));
    const char* wholeAndCut = "%S|%.4S";
    CHECK_EQUAL(sprintf(narrow, wholeAndCut, text, text), 8);
    CHECK_EQUAL(narrow, "a\xF0\x9F\x98\x80z|a");
    int count;
    CHECK_EQUAL(swscanf(text, L"%[^z]%n", narrow, &count), 1);
    CHECK(strcmp(narrow, "a\xF0\x9F\x98\x80") == 0 && count == 3);
    CHECK_EQUAL(sscanf(bytes, "%S", wide), 1);
    CHECK(sameText(wide, text));

    FILE* file = tmpfile();
    CHECK_EQUAL(fputws(text, file), 4);
    rewind(file);
    CHECK(fgetws(wide, 3, file) && sameText(wide, L"a"));
    CHECK(fgetws(wide, 20, file) && sameText(wide, text + 1));
    rewind(file);
    CHECK(fgetwc(file) == 'a' && fgetwc(file) == WEOF && errno == EILSEQ && fgetwc(file) == 'z');
    fclose(file);

    CHECK(_fullpath(narrow, bytes, sizeof narrow));
    setlocale(LC_ALL, "C");
}

TEST("in UTF-8 wide characters have their classes, and bytes above 127 none")
{
    setlocale(LC_CTYPE, "de_DE");
    CHECK(iswalpha(0xE4) && iswupper(0xC4) && iswalpha(0x4E00) && iswpunct(0x20AC));
    CHECK(iswspace(0x2003) && !iswprint(0x80) && !iswalpha(WEOF) && !iswalpha(0x10061));
    CHECK_EQUAL(towupper(0xE4), 0xC4);
    CHECK_EQUAL(towlower(0x0416), 0x0436);
    CHECK_EQUAL(towupper('a'), 'A');
    CHECK(wcwidth(0x4E00) == 2 && wcwidth(0x301) == 0 && wcwidth('\n') == -1 && wcwidth(0xE4) == 1);
    for (int byte = 128; byte < 256; ++byte)
        CHECK(toupper(byte) == byte && tolower(byte) == byte && !isalpha(byte) && !isspace(byte));
    const wchar_t* members;
    CHECK_EQUAL(cclass("digit", &members), 10);
    int letters = cclass("alpha", &members);
    CHECK(letters > 40'000 && members[52] == 0xAA);

    char text[20];
    CHECK_EQUAL(sprintf(text, "%ls|%lc", L"\u00E4\u20AC", 0x4E00), 9);
    CHECK_EQUAL(text, "ä€|一");
    wchar_t read;
    CHECK(sscanf("ß", "%lc", &read) == 1 && read == 0xDF);
    setlocale(LC_ALL, "C");
}
