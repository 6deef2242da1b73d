// Locale modules that others bring.
#include "check.h"
#include "platform/kernel/files.h"
#include "platform/kernel/modules.h"
#include <collate.h>
#include <ctype.h>
#include <initializer_list>
#include <langinfo.h>
#include <locale.h>
#include <regex.h>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>
#include <time.h>

// Fetches a function from the very module that setlocale loads, so that the test can ask what the
// module's own code sees.
static void* entryOf(const char* name)
{
    ModuleHandle module;
    void* entry = nullptr;
    CHECK_EQUAL(DosLoadModule(nullptr, 0, TEST_LOCALE, &module), NO_ERROR);
    CHECK_EQUAL(DosQueryProcAddr(module, 0, name, &entry), NO_ERROR);
    return entry;
}

TEST("a module's objects serve, and its variables follow the current locale")
{
    CHECK(setlocale(LC_ALL, TEST_LOCALE));
    CHECK(isalpha(0xE4) && islower('a'));
    CHECK(toupper(0xE4) == 0xC4); // also where the compiler thinks it knows better
    struct tm noon = {0, 0, 12, 1, 0, 100, 0, 0, 0};
    char text[50];
    // %X stands for the module's time format "%r %%": "<>" comes from %r, the percent sign from
    // %%, and %Z adds IST, eight characters in all.
    CHECK_EQUAL(strftime(text, sizeof text, "%X %Z", &noon), 8);
    CHECK_EQUAL(text, "<> % IST"); // a format within itself is nothing
    time_t midnight = 946684800;
    CHECK_EQUAL(ctime(&midnight), "Sat Jan  1 05:30:00 2000\n");
    // Counted in seconds west of UTC, so five and a half hours east are negative. That is why
    // midnight UTC is printed as 05:30 above.
    CHECK_EQUAL(_timezone, -19800);
    CHECK(mblen("\x81\x40", 2) == 2); // lead bytes of its code set

    auto timeFormat = reinterpret_cast<const char* (*)()>(entryOf("timeFormatFollowed"));
    auto longest = reinterpret_cast<int (*)()>(entryOf("longestCharacterFollowed"));
    CHECK_EQUAL(timeFormat(), "%r %%");
    CHECK_EQUAL(longest(), 2);
    CHECK_EQUAL(nl_langinfo(T_FMT), "%r %%");
    CHECK_EQUAL(localeconv()->thousands_sep, "'");
    CHECK_EQUAL(localeconv()->currency_symbol, "");
    CHECK_EQUAL(_rpmatch("yes"), 1);
    CHECK(setlocale(LC_TIME, "C"));
    // The module's own function now returns the C format, so its variable follows the current
    // locale, not the module it lives in.
    CHECK_EQUAL(timeFormat(), "%H:%M:%S");

    CHECK(setlocale(LC_ALL, "C"));
    // The same two bytes were one character a moment ago and are now single ones.
    CHECK(!isalpha(0xE4) && mblen("\x81\x40", 2) == 1);
    CHECK_EQUAL(localeconv()->thousands_sep, "");
    CHECK(_timezone != -19800);
}

TEST("several characters may be one letter")
{
    // The first number behind the 256 byte values stands for the letter "ch".
    constexpr collel_t CH = 256;
    CHECK(setlocale(LC_ALL, TEST_LOCALE));
    const collel_t* list;
    CHECK(maxcoll() == CH && ismccollel(CH) == 1 && ismccollel(CH + 1) == -1);
    // The new letter sits directly behind 'c', which is why the range from 'c' to 'd' has three
    // elements.
    CHECK(collorder(&list) == 257 && list['c' + 1] == CH);
    CHECK(collequiv(CH, &list) == 1 && *list == CH);
    CHECK(collrange('c', 'd', &list) == 3 && list[1] == CH && list[2] == 'd');
    CHECK_EQUAL(colltostr(CH), "ch");
    CHECK(strtocoll("ch") == CH && strtocoll("c") == 'c' && strtocoll("cha") == 0xFFFF);

    char text[] = "chc", *at = text;
    // The pair is taken in one step, and the last 'c' alone, as no 'h' follows it.
    CHECK(getmccoll(&at) == CH && getmccoll(&at) == 'c' && !*at);
    wchar_t wide[] = L"chc", *next = wide;
    CHECK(getwmccoll(&next) == CH && getwmccoll(&next) == 'c' && !*next);

    // A start and end of -1 mean no match. "[ch]*" on "hch" ends at 1, because the set holds the
    // letters c and h, but the text goes on with the single letter "ch". "a[^c]" takes all of
    // "ach", as "ch" is not c.
    struct
    {
        const char *pattern, *text;
        int start, end;
    } cases[] = {
        {"[[.ch.]]", "c-ch", 2, 4}, {"[c-d]x", "chx", 0, 3},      {"a[^c]", "ach", 0, 3},
        {"[a-c]x", "chx", -1, -1},  {"[[=ch=]]*", "chch", 0, 4},  {"[[.ch.]-d]*", "dchc", 0, 3},
        {"[ch]*", "hch", 0, 1},     {"[[:alpha:]]*", "ch", 0, 0},
    };
    for (const auto& row : cases) {
        check::Case label(row.pattern);
        regex_t expression;
        CHECK_EQUAL(regcomp(&expression, row.pattern, 0), 0);
        // The result of regexec is not looked at, so these values must show when nothing matched.
        regmatch_t match = {-1, -1, {}};
        regexec(&expression, row.text, 1, &match, 0);
        CHECK_EQUAL(match.rm_so, row.start);
        CHECK_EQUAL(match.rm_eo, row.end);
        regfree(&expression);
    }
    setlocale(LC_ALL, "C");
}

TEST("LOCPATH names the folders of modules")
{
    static char path[500];
    // The first folder does not exist, so the search has to go on to the second. The line below
    // cuts off the file name and leaves the module's folder.
    sprintf(path, "LOCPATH=/nowhere;%s", TEST_LOCALE);
    *strrchr(path, '/') = '\0';
    // The bare name must fail before LOCPATH is set; otherwise the success afterwards would prove
    // nothing.
    CHECK(!setlocale(LC_ALL, "testlocale"));
    _putenv(path);
    CHECK_EQUAL(setlocale(LC_ALL, "testlocale"), "testlocale");
    setlocale(LC_ALL, "C");
}

TEST("what is no locale module is refused")
{
    static char isNone[] = "TEST_LOCALE_IS_NONE=1", isOne[] = "TEST_LOCALE_IS_NONE";
    _putenv(isNone);
    CHECK(!setlocale(LC_ALL, TEST_LOCALE));
    _putenv(isOne);
    CHECK(!setlocale(LC_ALL, "./CMakeCache.txt"));
    // Refused requests must leave the current locale as it was.
    CHECK_EQUAL(setlocale(LC_ALL, nullptr), "C");
}

TEST("a module that was cut off is refused")
{
    // The cuts fall at different depths, from a file of 50 bytes to one of 14,000, so that
    // different parts are missing.
    for (int size : {50, 600, 5000, 14'000}) {
        char command[1500];
        sprintf(command, "head -c %d '%s' > '%s.cut'", size, TEST_LOCALE, TEST_LOCALE);
        CHECK_EQUAL(system(command), 0);
        CHECK(!setlocale(LC_ALL, TEST_LOCALE ".cut"));
    }
    remove(TEST_LOCALE ".cut");
}

TEST("a module that neither the user nor the system owns is refused")
{
    char command[1500];
    sprintf(command, "cp '%s' '%s.other' && chown 4321 '%s.other' 2> /dev/null", TEST_LOCALE, TEST_LOCALE,
            TEST_LOCALE);
    // Without the right to change owners chown fails and the check is left out. The copy exists
    // even then, so it is removed in both cases.
    bool isForeign = system(command) == 0; // only the system may give files away
    if (isForeign)
        CHECK(!setlocale(LC_ALL, TEST_LOCALE ".other"));
    remove(TEST_LOCALE ".other");
}

TEST("a file in the current folder cannot take a module's place")
{
    char name[PATH_LIMIT], command[PATH_LIMIT + 10];
    // The full name, as the runtime writes it, serves the host's shell as a plain file name. The
    // empty file made with it is no locale module, so setlocale succeeds only if it opens the real
    // one.
    CHECK_EQUAL(DosQueryFullName(TEST_LOCALE, name, sizeof name), NO_ERROR);
    sprintf(command, "touch '%s'", name);
    CHECK_EQUAL(system(command), 0);
    CHECK(setlocale(LC_ALL, TEST_LOCALE));
    sprintf(command, "rm '%s'", name);
    CHECK_EQUAL(system(command), 0);
}
