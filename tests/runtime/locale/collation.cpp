// The order of texts and characters.
#include "check.h"
#include "platform/kernel/language.h"
#include <collate.h>
#include <errno.h>
#include <locale.h>
#include <stdlib.h>
#include <string.h>
#include <wchar.h>

// Comparison functions promise no more than the sign of their result, so 7 becomes 1 and -3
// becomes -1 before comparing.
static int sign(int value) { return (value > 0) - (value < 0); }

// Every word comes before all that follow it, by comparison and by keys.
template <size_t COUNT>
static void checkOrder(const char* locale, const char* const (&words)[COUNT])
{
    check::Case label(locale);
    CHECK(setlocale(LC_ALL, locale));
    char keys[COUNT][100];
    wchar_t wide[COUNT][30], wideKeys[COUNT][100];
    for (size_t i = 0; i < COUNT; ++i) {
        size_t length = strxfrm(keys[i], words[i], sizeof keys[i]);
        // A key that did not fit would be shorter than the length returned, so this also proves
        // that 100 bytes were enough.
        CHECK_EQUAL(strlen(keys[i]), length);
        CHECK_EQUAL(strxfrm(nullptr, words[i], 0), length);
        // A result below 30 means that the text was converted with its end; the error value,
        // size_t(-1), is far larger.
        CHECK(mbstowcs(wide[i], words[i], 30) < 30);
        length = wcsxfrm(wideKeys[i], wide[i], 100);
        CHECK_EQUAL(wcslen(wideKeys[i]), length);
    }
    for (size_t i = 0; i < COUNT; ++i)
        for (size_t j = 0; j < COUNT; ++j) {
            check::Case pair(words[i]);
            // The position in the list is the expected order: words 2 and 5 must give -1, 5 and 2
            // give 1, and a word equals only itself. No two words of a list may therefore compare
            // equal.
            int order = (i > j) - (i < j);
            CHECK_EQUAL(sign(strcoll(words[i], words[j])), order);
            CHECK_EQUAL(sign(strcmp(keys[i], keys[j])), order);
            CHECK_EQUAL(sign(wcscoll(wide[i], wide[j])), order);
            CHECK_EQUAL(sign(wcscmp(wideKeys[i], wideKeys[j])), order);
        }
    // The locale belongs to the whole program, so the next test must find "C" again.
    setlocale(LC_ALL, "C");
}

TEST("words are ordered as in the locale's dictionaries")
{
    checkOrder("C", {"", "Z", "a", "ab", "b"});
    // Letters decide first, then accents from the left, then case. ß counts as ss, so "straße"
    // comes before "Strassen" because of the additional n, in spite of the capital.
    checkOrder("de_DE", {"",       "-",        "42",      "a",    "A",    "ä",    "Ä",    "a-b",
                         "ab",     "aB",       "b",       "cote", "coté", "côte", "côté", "strasse",
                         "straße", "Strassen", "Straßen", "ω",    "Ж",    "日",   "本",   "😀"});
    // Blanks and commas count before letters; if they were skipped, "Ben Zola" would follow
    // "Benjamin Abel".
    checkOrder("fr_FR", {"Ben Zola", "Benjamin Abel", "Schmid, Zora", "Schmidt, Anna"});
    // A hyphen weighs even less than case: "CO-OP" comes after "coop", although "co-op" comes
    // before it.
    checkOrder("en_US", {"co-op", "coop", "CO-OP", "cop", "resume", "résumé", "Résumé", "resumes"});
    // Here ñ is a letter of its own between n and o, so "nuz" precedes "ñame", whereas ú is just
    // an accented u.
    checkOrder("es_ES", {"nube", "nuez", "Núñez", "nuz", "ñame", "Ñame", "oca"});
    // ガ differs from カ only as an accented letter would, so both come before the longer かい.
    checkOrder("ja_JP", {"apple", "Ärger", "Zoo", "あ", "ア", "アリー", "い", "カ", "ガ", "かい",
                         "わだ", "亜", "山田", "日", "本", "熙"});
}

TEST("what is no text in the locale's code set still has its order")
{
    setlocale(LC_ALL, "de_DE");
    const char* const damaged[] = {"a", "z", "z\xC3", "z\xFF", "\xFE"};
    // Compares neighbours in both directions. The loop stops one short of the end, as word[1]
    // reads the next entry.
    for (const char* const* word = damaged; word < damaged + 4; ++word)
        CHECK(strcoll(word[0], word[1]) < 0 && strcoll(word[1], word[0]) > 0);
    setlocale(LC_ALL, "C");
}

TEST("a key that does not fit is cut, and its whole length told")
{
    // The last element lies beyond the size passed below and must keep its 4.
    char key[4] = {1, 2, 3, 4};
    CHECK_EQUAL(strxfrm(key, "abcdef", 3), 6);
    CHECK_EQUAL(key, "ab");
    CHECK_EQUAL(key[3], 4);
    setlocale(LC_ALL, "de_DE");
    size_t length = strxfrm(nullptr, "abcdef", 0);
    // Keys of this locale are not the text itself, so only the length and the cut can be checked,
    // not the contents.
    CHECK_EQUAL(strxfrm(key, "abcdef", 3), length);
    CHECK(strlen(key) == 2 && key[3] == 4);
    setlocale(LC_ALL, "C");
}

TEST("characters of the C locale collate by their values")
{
    const collel_t* list;
    CHECK_EQUAL(maxcoll(), 255);
    CHECK(collorder(&list) == 256 && list[0] == 0 && list[255] == 255);
    CHECK(collequiv('a', &list) == 1 && list[0] == 'a');
    CHECK(collrange('a', 'c', &list) == 3 && list[0] == 'a');
    CHECK_EQUAL(collrange('c', 'a', &list), 0);
    // An end beyond the last element is cut to 255, which leaves 246 elements from 10 on; a start
    // beyond it is an error, -1.
    CHECK_EQUAL(collrange(10, 300, &list), 246);
    CHECK_EQUAL(collrange(300, 10, &list), -1);
    CHECK(ismccollel('a') == 0 && ismccollel(300) == -1 && !colltostr(65));
    // A text that is not exactly one collating element gives 0xFFFF.
    CHECK(strtocoll("a") == 'a' && strtocoll("ab") == 0xFFFF);
    char text[] = "ab", *at = text;
    // The calls run from left to right, each moving the pointer on. At the end it stays in place
    // and 0 is returned.
    CHECK(getmccoll(&at) == 'a' && getmccoll(&at) == 'b' && getmccoll(&at) == 0 && at == text + 2);
    wchar_t wide[] = L"\x3042", *next = wide;
    CHECK(getwmccoll(&next) == 0x3042 && getwmccoll(&next) == 0 && next == wide + 1);
}

TEST("equal letters and ranges come from the locale's order")
{
    setlocale(LC_ALL, "de_DE");
    const collel_t* list;
    // Captures list by reference, so it searches whatever the latest call put there.
    auto holds = [&](int count, collel_t wanted) {
        for (int i = 0; i < count; ++i)
            if (list[i] == wanted)
                return true;
        return false;
    };
    int count = collequiv('a', &list);
    // 0xE4 is ä and, further down, 0xC4 is Ä: elements are numbered by character, not by their
    // bytes in UTF-8.
    CHECK(holds(count, 'a') && holds(count, 'A') && holds(count, 0xE4) && !holds(count, 'b'));
    CHECK_EQUAL(collequiv('-', &list), 1);
    count = collrange('a', 'c', &list);
    CHECK(holds(count, 0xC4) && holds(count, 'B') && !holds(count, 'd') && !holds(count, '1'));
    CHECK_EQUAL(collrange('c', 'a', &list), 0);
    CHECK_EQUAL(strtocoll("ä"), 0xE4);
    char text[] = "äb", *at = text;
    CHECK(getmccoll(&at) == 0xE4 && *at == 'b');
    setlocale(LC_ALL, "C");
}

// By plain byte values Ä would come after Z, so a true result shows that a language's order is in
// use.
static bool isUmlautInPlace() { return compareTexts("Ärger", "Zoo") < 0; }

CHILD(sortsForUser) { return isUmlautInPlace() && compareTexts("apple", "Zoo") < 0 ? 0 : 1; }
CHILD(sortsByItsLocale)
{
    // The order of the operands matters: the first call must run before setlocale, while plain
    // values still decide.
    return !isUmlautInPlace() && setlocale(LC_ALL, "de_DE") && isUmlautInPlace() ? 0 : 1;
}
CHILD(sortsJapanese)
{
    const char* const sorted[] = {"\x82\xA0\x82\xB3\x82\xD0", "\x82\xB3\x82\xC6\x82\xA4",
                                  "\x82\xB6\x82\xE3\x82\xA4", "\x82\xED\x82\xBE"};
    for (int i = 1; i < 4; ++i)
        CHECK(compareTexts(sorted[i - 1], sorted[i]) < 0);
    return 0;
}

TEST("lists are ordered as in the program's language, else in the user's")
{
    const char* const german[] = {"LC_ALL=de_DE.UTF-8", nullptr};
    // A language that nobody knows must still sort like a dictionary, not by byte values.
    const char* const unknown[] = {"LC_ALL=xx_XX.UTF-8", nullptr};
    const char* const none[] = {"LC_ALL=C", nullptr};
    const char* const japanese[] = {"LC_ALL=ja_JP.UTF-8", "ORVIK_CODEPAGE=932", nullptr};
    CHECK_EQUAL(check::run(sortsForUser, "", german).exitCode, 0);
    CHECK_EQUAL(check::run(sortsForUser, "", unknown).exitCode, 0);
    CHECK_EQUAL(check::run(sortsByItsLocale, "", none).exitCode, 0);
    CHECK_EQUAL(check::run(sortsJapanese, "", japanese).exitCode, 0);
}
