// Choosing a locale, and what follows it.
#include "check.h"
#include <ctype.h>
#include <initializer_list>
#include <langinfo.h>
#include <limits.h>
#include <locale.h>
#include <localeobjects.h>
#include <monetary.h>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>
#include <time.h>

static constexpr struct tm AFTERNOON = {9, 5, 14, 29, 1, 124, 4, 59, 0}; // 29 February 2024

static const char* dateText(const char* format)
{
    static char text[200];
    strftime(text, sizeof text, format, &AFTERNOON);
    return text;
}

TEST("a program begins in the C locale")
{
    CHECK_EQUAL(setlocale(LC_ALL, nullptr), "C");
    CHECK_EQUAL(nl_langinfo(CODESET), "Mirex-850");
    CHECK_EQUAL(nl_langinfo(0), "");
    CHECK_EQUAL(nl_langinfo(DAY_1), "Sunday");
    CHECK_EQUAL(nl_langinfo(RADIXCHAR), ".");
    CHECK_EQUAL(nl_langinfo(NOEXPR), "[nN][[:alpha:]]*");
    CHECK(!nl_langinfo(51) && !nl_langinfo(-1));
    CHECK_EQUAL(localeconv()->decimal_point, ".");
    CHECK_EQUAL(localeconv()->int_curr_symbol, "");
    CHECK_EQUAL(localeconv()->frac_digits, CHAR_MAX);
    CHECK_EQUAL(localdtconv()->month_names[11], "December");
    struct syntx syntax = *getsyntx();
    CHECK(syntax.backslash == '\\' && syntax.left_brace == '{' && syntax.right_bracket == ']' &&
          syntax.circumflex == '^' && syntax.grave_accent == '`');
    CHECK_EQUAL(_rpmatch("Yes"), 1);
    CHECK_EQUAL(_rpmatch("no"), 0);
    CHECK_EQUAL(_rpmatch(""), -1);
}

TEST("each category follows its own locale")
{
    CHECK_EQUAL(setlocale(LC_ALL, "de_DE.UTF-8"), "de_DE.UTF-8");
    CHECK_EQUAL(dateText("%A, %e. %B %x %X"), "Donnerstag, 29. Februar 29.02.2024 14:05:09");
    CHECK_EQUAL(nl_langinfo(MON_3), "März");
    CHECK_EQUAL(nl_langinfo(CODESET), "UTF-8");
    CHECK_EQUAL(getsyntx()->codeset, "UTF-8");
    CHECK_EQUAL(_rpmatch("ja"), 1);
    char text[50];
    sprintf(text, "%.2f", 1.5);
    CHECK_EQUAL(text, "1,50");
    CHECK_EQUAL(strtod("2,5", nullptr), 2.5);

    CHECK_EQUAL(setlocale(LC_NUMERIC, "C"), "C");
    CHECK_EQUAL(setlocale(LC_TIME, "ja_JP"), "ja_JP");
    sprintf(text, "%.2f", 1.5);
    CHECK_EQUAL(text, "1.50");
    CHECK_EQUAL(dateText("%Ex %p"), "令和6年02月29日 午後");
    CHECK_EQUAL(localeconv()->decimal_point, ".");
    CHECK_EQUAL(localeconv()->mon_decimal_point, ",");
    CHECK_EQUAL(nl_langinfo(DAY_1), "日曜日");

    static constexpr char all[] =
        "de_DE.UTF-8,de_DE.UTF-8,C,de_DE.UTF-8,ja_JP,de_DE.UTF-8,de_DE.UTF-8,de_DE.UTF-8";
    CHECK_EQUAL(setlocale(LC_ALL, nullptr), all);
    CHECK_EQUAL(setlocale(LC_ALL, "POSIX"), "POSIX");
    CHECK_EQUAL(dateText("%A"), "Thursday");
    CHECK_EQUAL(setlocale(LC_ALL, all), all);
    CHECK_EQUAL(dateText("%a"), "木");
    CHECK_EQUAL(setlocale(LC_TIME, all), "ja_JP");

    setlocale(LC_ALL, "C");
    setlocale(LC_COLLATE, "de_DE.UTF-8");
    CHECK_EQUAL(nl_langinfo(CODESET), "UTF-8");
    setlocale(LC_CTYPE, "C");
    CHECK_EQUAL(nl_langinfo(CODESET), "Mirex-850");
    setlocale(LC_ALL, "C");
}

TEST("years of an era are read back, also the first one, which has no number")
{
    setlocale(LC_ALL, "ja_JP");
    for (int year : {2024, 2019, 1989, 1988, 1926, 1912, 1900}) {
        struct tm date = {0, 0, 0, 28, 11, year - 1900, 0, 0, 0}, read = {};
        char text[50];
        strftime(text, sizeof text, "%Ex", &date);
        check::Case label(text);
        CHECK_EQUAL(strptime(text, "%Ex", &read), "");
        CHECK_EQUAL(read.tm_year, year - 1900);
    }
    setlocale(LC_ALL, "C");
}

TEST("a locale that cannot be had changes nothing")
{
    setlocale(LC_ALL, "C");
    setlocale(LC_TIME, "de_DE");
    const char* const refused[] = {"xx_XX",  "de_DE.Mirex-437@euro", "posix", "C,C,C",
                                   "./none", "de_DE,C,C,C,C,C,xx_XX"};
    for (const char* name : refused) {
        check::Case label(name);
        CHECK(!setlocale(LC_ALL, name));
        CHECK_EQUAL(setlocale(LC_ALL, nullptr), "C,C,C,C,de_DE,C,C,C");
        CHECK_EQUAL(nl_langinfo(DAY_1), "Sonntag");
    }
    CHECK(!setlocale(LC_CTYPE, "C,C,C,C,C,C,C"));
    CHECK_EQUAL(setlocale(LC_ALL, "C,C,,C,de_DE,C,C"), "C,C,C,C,de_DE,C,C,C");
    CHECK(!setlocale(8, "C") && !setlocale(-2, nullptr));
    setlocale(LC_ALL, "C");
}

TEST("the expressions for yes and no list characters and words")
{
    static constexpr const char *words = "^(oui|o)$", *both = "^([+1yY]|はい)";
    struct
    {
        const char *yes, *answer;
        bool fits;
    } cases[] = {
        {words, "oui", true},   {words, "o", true},        {words, "ici", false},
        {words, "onze", false}, {words, "", false},        {both, "yes", true},
        {both, "はい。", true}, {both, "\xE3\x81", false}, {"[yY][[:alpha:]]*", "a", false},
        {"", "", false},
    };
    for (auto& [yes, answer, fits] : cases) {
        check::Case label(answer);
        const ResponseObject response = {.yes = yes, .no = "^[nN]"};
        CHECK_EQUAL(matchResponse(&response, answer), fits ? 1 : -1);
    }
}

static void setVariable(char* entry) { _putenv(entry); }

TEST("an empty name asks the environment")
{
    static char all[] = "LC_ALL=", language[] = "LANG=de_DE.utf8", messages[] = "LC_MESSAGES=C",
                allJapanese[] = "LC_ALL=ja_JP.UTF-8", unknown[] = "LC_ALL=xx_XX.UTF-8";
    setVariable(all);
    setVariable(language);
    setVariable(messages);
    CHECK_EQUAL(setlocale(LC_TIME, ""), "de_DE.utf8");
    CHECK_EQUAL(setlocale(LC_MESSAGES, ""), "C");
    setVariable(allJapanese);
    CHECK_EQUAL(setlocale(LC_ALL, ""), "ja_JP.UTF-8");
    setVariable(unknown);
    CHECK(!setlocale(LC_ALL, ""));
    CHECK_EQUAL(setlocale(LC_ALL, nullptr), "ja_JP.UTF-8");
    CHECK_EQUAL(_rpmatch("はい"), 1);
    CHECK_EQUAL(_rpmatch("いいえ"), 0);
    CHECK_EQUAL(_rpmatch("Ｎ"), 0);
    setlocale(LC_ALL, "C");
}

TEST("amounts of money are written as the locale does")
{
    struct
    {
        const char *locale, *format;
        double value;
        const char* text;
    } cases[] = {
        {"C", "%n", 1234.567, "1234.57"},
        {"C", "%=*#6n", 12.3, "****12.30"},
        {"C", "%n", -1234.5, "-1234.50"},
        {"en_US", "%n|%%", -1234567.891, "-$1,234,567.89|%"},
        {"en_US", "%i", 1234.5, "USD 1,234.50"},
        {"en_US", "%(n", -0.05, "$(0.05)"},
        {"en_US", "%Cn", -1234.5, "$1,234.50-"},
        {"en_US", "%=*#6n", 1234.5, "$**1,234.50"},
        {"en_US", "%=0#6n", 12, "$000,012.00"},
        {"en_US", "%^!.0n", 1234567, "1234567"},
        {"en_US", "[%12n][%-12n]", 1, "[       $1.00]["},
        {"de_DE", "%n", 1234.5, "1.234,50 €"},
        {"de_DE", "%i", -1234.5, "-1.234,50 EUR"},
        {"it_IT", "%i|", -1234.5, "-EUR 1.234,50|"},
        {"es_ES", "%n", 1234.5, "1.234,50 €"},
        {"fr_FR", "%n", 1234.5, "1\u202F234,50 €"},
        {"ja_JP", "%n", -98765.4, "￥-98,765"},
        {"en_US", "%q %5", 1, "%q %5"},
    };
    char text[100];
    for (auto& row : cases) {
        check::Case label(row.format);
        setlocale(LC_ALL, row.locale);
        long length = strfmon(text, sizeof text, row.format, row.value, 2.0);
        CHECK(strncmp(text, row.text, strlen(row.text)) == 0);
        CHECK_EQUAL(length, strlen(text));
    }
    CHECK_EQUAL(strfmon(text, 6, "%n", 10.0), -1);
    CHECK_EQUAL(strfmon(text, 20, "%30n", 10.0), -1);
    setlocale(LC_ALL, "C");
}

// "漢" is 8A BF, "金" 8B E0, "￥" 81 8F.
CHILD(usesItsCodePage)
{
    CHECK_EQUAL(setlocale(LC_ALL, ""), "ja_JP");
    CHECK_EQUAL(nl_langinfo(CODESET), "Mirex-932");
    CHECK_EQUAL(getsyntx()->codeset, "Mirex-932");
    CHECK(mblen("\x8A\xBF", 2) == 2 && mblen("\x8A", 1) == -1);
    wchar_t wide[3];
    CHECK(mbstowcs(wide, "\x8A\xBF", 3) == 1 && wide[0] == u'漢');
    CHECK_EQUAL(dateText("%a"), "\x96\xD8");
    char text[20], keys[2][50];
    strfmon(text, sizeof text, "%n", 1'500'000.0);
    CHECK_EQUAL(text, "\x81\x8F"
                      "1,500,000");
    const char *const wada = "\x82\xED\x82\xBE", *const asahi = "\x83\x41\x82\xB3\x82\xD0";
    CHECK(strcoll(asahi, wada) < 0 && strcoll("Zoo", asahi) < 0);
    strxfrm(keys[0], asahi, sizeof *keys);
    strxfrm(keys[1], wada, sizeof *keys);
    CHECK(strcmp(keys[0], keys[1]) < 0);

    CHECK(setlocale(LC_ALL, "C") && setlocale(LC_ALL, "ja_JP"));
    CHECK_EQUAL(nl_langinfo(ABDAY_5), "\x96\xD8");
    CHECK(setlocale(LC_ALL, "ja_JP.UTF-8") && mblen("漢", 3) == 3); // who asks for it gets it
    return 0;
}

// "ä" is E4, "Ä" C4.
CHILD(knowsItsLetters)
{
    CHECK(!isalpha(0xE4) && setlocale(LC_ALL, "de_DE"));
    CHECK(isalpha(0xE4) && isupper(0xC4) && !isalpha(0xA7));
    CHECK(toupper(0xE4) == 0xC4 && tolower(0xC4) == 0xE4 && toupper(0xDF) == 0xDF);
    CHECK_EQUAL(nl_langinfo(CRNCYSTR), "\x80");
    return 0;
}

TEST("in a classic code page locales speak that one")
{
    const char* const western[] = {"ORVIK_CODEPAGE=1252", nullptr};
    CHECK_EQUAL(check::run(knowsItsLetters, "", western).exitCode, 0);
    const char* const japanese[] = {"ORVIK_CODEPAGE=932", "LC_ALL=", "LANG=ja_JP.UTF-8", nullptr};
    const check::Ending ending = check::run(usesItsCodePage, "", japanese);
    CHECK_EQUAL(ending.exitCode, 0);
    CHECK_EQUAL(ending.errors, "");
}
