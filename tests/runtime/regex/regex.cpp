/*
 * Checks regcomp, regexec, regerror and regfree with tables of patterns, texts and expected
 * results. search() does the whole round of compiling, matching and freeing, and returns the
 * places as text, so that one string comparison covers the match and its groups. Further tests
 * look at errors, limits of memory and time, and characters of several bytes. Offsets count bytes,
 * and "error 1" stands for no match.
 */
#include "check.h"
#include "platform/kernel/threads.h"
#include <locale.h>
#include <malloc.h>
#include <process.h>
#include <regex.h>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>

constexpr size_t GROUPS_SHOWN = 10;

// Owns a compiled pattern for the length of a scope. A pattern that fails to compile is still a
// valid object, so look at error before using compiled.
class Expression
{
public:
    // regcomp fills in compiled while error is being initialised, which is why compiled is
    // declared first.
    explicit Expression(const char* pattern, int flags = 0)
        : error(regcomp(&compiled, pattern, flags))
    {}
    ~Expression()
    {
        if (!error)
            regfree(&compiled);
    }
    // A copy would free the same pattern a second time.
    Expression(const Expression&) = delete;

    regex_t compiled;
    const int error;
};

// Where the expression and its groups match, as in "0-4 1-2", or the error.
static const char* search(const char* pattern, int flags, const char* text, int textFlags = 0)
{
    // The next call overwrites the result. Ten pairs of six-digit offsets, at most 14 characters
    // each, fit in.
    static char result[200];
    Expression expression(pattern, flags);
    regmatch_t matches[GROUPS_SHOWN];
    int code = expression.error
                   ? expression.error
                   : regexec(&expression.compiled, text, GROUPS_SHOWN, matches, textFlags);
    if (code) {
        sprintf(result, "error %d", code);
        return result;
    }
    char* end = result;
    // Entry 0 is the whole match, so there is one more than re_nsub says. A group without a match
    // prints as -1--1.
    for (size_t i = 0; i <= expression.compiled.re_nsub && i < GROUPS_SHOWN; ++i)
        end += sprintf(end, i ? " %d-%d" : "%d-%d", matches[i].rm_so, matches[i].rm_eo);
    return result;
}

TEST("patterns match where they should")
{
    constexpr int E = REG_EXTENDED, N = REG_NEWLINE, I = REG_ICASE;
    // A group that took no characters counts as unmatched: in (a*|b)c on "c" it gives -1--1. A |
    // with nothing on one side is an ordinary character, so (a|) matches "a|" as a whole. In the
    // basic syntax the same holds for a * at the start of a pattern or group.
    struct
    {
        const char* pattern;
        int flags;
        const char *text, *result;
        int textFlags = 0;
    } cases[] = {
        {"", 0, "abc", "0-0"},
        {"a*", 0, "baaa", "0-0"},
        {"abc*d", 0, "xabcccd", "1-7"},
        // The alternative counts that lets the whole match end last, the earlier one if they tie.
        {"ab|abcd", E, "abcde", "0-4"},
        {"(a|ab)(c|bcd)(d*)", E, "abcd", "0-4 0-1 1-4 -1--1"},
        {"(ab|a)b?", E, "ab", "0-2 0-2"},
        // Repetitions take what they can, also where less would let the match end later.
        {"a?(ab)?", E, "ab", "0-1 -1--1"},
        {"(a*)(ab)*b*", E, "abb", "0-3 0-1 -1--1"},
        {"(a*)*|b", E, "b", "0-1 -1--1"},
        {"(a*)+b", E, "aab", "0-3 0-2"},
        {"(a|b|ab)*c", E, "ababc", "0-5 3-4"},
        // What a group needs at least is counted anew each time the group is entered.
        {"(x(a){2})*", E, "xaaxa", "0-3 0-3 2-3"},
        {"(x(a*)+)*y", E, "xaxy", "0-4 2-3 -1--1"},
        {"\\(a*\\)b", 0, "b", "0-1 -1--1"},
        {"\\(ab*\\)\\1", 0, "abbabb", "0-6 0-3"},
        {"\\(a\\)*\\1b", 0, "b", "0-1 -1--1"},
        {"\\(aB\\)\\1", I, "abAb", "0-4 0-2"},
        {"x\\{2,\\}", 0, "xx", "0-2"},
        {"a{2}b{0,1}c{1,2}", E, "aabccc", "0-5"},
        {"a{2", E, "a{2", "0-3"},
        {"a{x}", E, "a{x}", "0-4"},
        {"a+{2}", E, "a", "0-1"},
        {"*a", 0, "*a", "0-2"},
        {"\\(*a\\)", 0, "*a", "0-2 0-2"},
        {"a^b$c", 0, "a^b$c", "0-5"},
        {"\\(^a\\)", 0, "ba", "error 1"},
        {"|a", E, "|a", "0-2"},
        {"a||b", E, "|b", "0-2"},
        {"(a|)", E, "a|", "0-2 0-2"},
        {"^|b", E, "ab", "0-0"},
        {"x*(a|b)", E, "b", "0-1 0-1"},
        {"(a*|b)c", E, "c", "0-1 -1--1"},
        {"(^a)+b", E, "ab", "0-2 0-1"},
        {"x*^x", E, "xy", "0-1"},
        {"^b", 0, "ab", "error 1"},
        {"^b", N, "a\nb", "2-3"},
        {"a$", N, "a\nb", "0-1"},
        {"a$", 0, "a", "error 1", REG_NOTEOL},
        {"^a", 0, "a", "error 1", REG_NOTBOL},
        {"$", 0, "", "0-0"},
        {"a.b", N, "a\nb", "error 1"},
        {"a[^x]b", N, "a\nb", "error 1"},
        {"a[^x]b", 0, "a\nb", "0-3"},
        {"HeLLo w[o]rld", I, "say hello World", "4-15"},
        {"[]a]*", 0, "a]a-", "0-3"},
        {"[a-]*", 0, "a-ab", "0-3"},
        {"[^]a]", 0, "]ab", "2-3"},
        {"[a-c-e]*", 0, "c-ed", "0-3"},
        {"[[:alpha:]_][[:alnum:]_]*", 0, "1 _x9+", "2-5"},
        {"[[=a=][.-.]]*", 0, "a-ab", "0-3"},
        {"[x-z]*", I, "XyZa", "0-3"},
    };
    for (const auto& row : cases) {
        check::Case label(row.pattern);
        CHECK_EQUAL(search(row.pattern, row.flags, row.text, row.textFlags), row.result);
    }
}

TEST("a wrong pattern has an error and its place")
{
    constexpr int E = REG_EXTENDED;
    // The place counts from 0. With ten pairs of parentheses it is 18, where the tenth opens, as
    // nine groups are the most there can be. A count may go up to 255, so 256 is refused at its
    // first digit.
    struct
    {
        const char* pattern;
        int flags, code;
        unsigned place;
    } cases[] = {
        {"a\\", 0, REG_EESCAPE, 2},
        {"a*\\{2\\}", 0, REG_BADBR, 4},
        {"*a", E, REG_BADRPT, 0},
        {"a|*b", E, REG_BADRPT, 2},
        {"{2}", E, REG_BADBR, 0},
        {"a)", E, REG_EPAREN, 1},
        {"(a", E, REG_EPAREN, 2},
        {"()()()()()()()()()()", E, REG_EPAREN, 18},
        {"a$b", E, REG_EANCHOREOL, 1},
        {"\\(a\\1\\)", 0, REG_ESUBREG, 4},
        {"a\\{x\\}", 0, REG_BADBR, 3},
        {"a\\{2x", 0, REG_BADBR, 4},
        {"a\\{2,3x", 0, REG_EBRACE, 6},
        {"a\\{3,2\\}", 0, REG_BADBR, 3},
        {"a\\{256\\}", 0, REG_BADBR, 3},
        {"[a", 0, REG_EBRACK, 2},
        {"[[:alpha", 0, REG_EBRACK, 8},
        {"[[:Alpha:]]", 0, REG_ECTYPE, 10},
        {"[[.ab.]]", 0, REG_ECOLLATE, 7},
        {"[z-a]", 0, REG_ERANGE, 4},
        {"[[:digit:]-z]", 0, REG_ERANGE, 10},
    };
    for (const auto& row : cases) {
        check::Case label(row.pattern);
        Expression expression(row.pattern, row.flags);
        CHECK_EQUAL(expression.error, row.code);
        CHECK_EQUAL(expression.compiled.re_erroff, row.place);
        CHECK_EQUAL(expression.compiled.re_comp, nullptr);
    }
}

TEST("errors have texts, cut to the buffer")
{
    char buffer[100] = "untouched";
    // Codes without a text give 0 and leave the buffer alone.
    CHECK_EQUAL(regerror(0, nullptr, buffer, sizeof buffer), 0);
    CHECK_EQUAL(regerror(17, nullptr, buffer, sizeof buffer), 0);
    // The result is the size the whole text needs with its terminator, however small the buffer
    // is. Of 5 bytes, four hold characters.
    CHECK_EQUAL(regerror(REG_EBRACK, nullptr, buffer, 0), 13);
    CHECK_EQUAL(buffer, "untouched");
    CHECK_EQUAL(regerror(REG_EBRACK, nullptr, buffer, 5), 13);
    CHECK_EQUAL(buffer, "[] i");
    CHECK_EQUAL(regerror(REG_ESPACE, nullptr, buffer, sizeof buffer), 14);
    CHECK_EQUAL(buffer, "out of memory");
}

TEST("only what was asked for is filled in")
{
    regmatch_t matches[20];
    // A value that no match gives, so that entries left untouched can be told from those set to
    // -1.
    memset(matches, 0x55, sizeof matches);
    Expression silent("\\(a\\)", REG_NOSUB);
    CHECK_EQUAL(silent.compiled.re_nsub, 0);
    CHECK_EQUAL(regexec(&silent.compiled, "a", 20, matches, 0), 0);
    CHECK_EQUAL(matches[0].rm_so, 0x55555555);

    Expression expression("b");
    CHECK_EQUAL(regexec(&expression.compiled, "ab", 20, matches, 0), 0);
    CHECK_EQUAL(matches[0].rm_so, 1);
    // Entries 0 to 9 are filled in, with -1 where there is no group. From 10 on nothing is
    // written, although the caller offers 20.
    CHECK_EQUAL(matches[9].rm_so, -1);
    CHECK_EQUAL(matches[10].rm_so, 0x55555555);

    // The destructor will call regfree once more, so a second call must do no harm.
    regfree(&expression.compiled);
    CHECK_EQUAL(regexec(&expression.compiled, "ab", 20, matches, 0), REG_BADPAT);
}

// One string made of count copies of part, which it allocates and frees itself. It cannot be
// copied, since both objects would free the same memory.
class LongText
{
public:
    LongText(const char* part, size_t count)
        : text(static_cast<char*>(malloc(strlen(part) * count + 1)))
    {
        size_t length = strlen(part);
        for (size_t i = 0; i < count; ++i)
            memcpy(text + i * length, part, length);
        text[count * length] = '\0';
    }
    ~LongText() { free(text); }
    LongText(const LongText&) = delete;
    char* text;
};

TEST("alternatives that are too long for their distance are refused")
{
    LongText pattern("ab+", 20'000);
    // The last "b+" gives way to "|c", which is as long and so fits in. The first alternative is
    // then 59,998 characters long.
    strcpy(pattern.text + strlen(pattern.text) - 2, "|c");
    CHECK_EQUAL(Expression(pattern.text, REG_EXTENDED).error, REG_ESPACE);
}

TEST("a search without memory for all its ways back ends with an error")
{
    static char memory[128 * 1024];
    Expression expression("((a+)b)*", REG_EXTENDED);
    LongText text("aab", 2000);
    // Six sizes, from 128 KB halved down to 4 KB, so that memory runs out at different points of
    // the search.
    for (size_t size = sizeof memory; size >= 4096; size /= 2) {
        // Pattern and text were allocated before, so what is taken from the small heap is for the
        // search alone.
        CrtHeap* heap = _ucreate(memory, size, 0, _UHEAP_REGULAR, nullptr, nullptr);
        CrtHeap* before = _udefault(heap);
        regmatch_t match;
        const int error = regexec(&expression.compiled, text.text, 1, &match, 0);
        // The earlier heap has to be back before this one is destroyed and before CHECK_EQUAL may
        // allocate anything.
        _udefault(before);
        _udestroy(heap, 1);
        CHECK_EQUAL(error, REG_ESPACE);
    }
}

TEST("long texts and nested repetitions neither exhaust the stack nor take for ever")
{
    LongText same("a", 60'000), pairs("ab", 30'000), longer("a", 500'000);
    // Most rows could be matched in a vast number of ways, all of which fail. (a*)*b can divide
    // "aaa" into runs in 4 ways, and each further letter doubles that, so trying them one by one
    // would not end. Where (a|b)* does match, its group holds the last round, 59999-60000.
    struct
    {
        const char* pattern;
        const char* text;
        const char* result;
    } cases[] = {
        {"(a|b)*", same.text, "0-60000 59999-60000"},
        {"((a|b)*c?)*d", pairs.text, "error 1"},
        {"(a*)*b", same.text, "error 1"},
        {"(a|b)*c", same.text, "error 1"},
        {"(a*b|a)*c", longer.text, "error 1"},
        {"a*b", same.text, "error 1"},
        {".*a.*c", pairs.text, "error 1"},
        {"(a|a)(a|a)(a|a)(a|a)(a|a)(a|a)(a|a)(a|a)(a|a)", same.text,
         "0-9 0-1 1-2 2-3 3-4 4-5 5-6 6-7 7-8 8-9"},
        {"((ab|a)(b|ab)*)*c", pairs.text, "error 1"},
        {"a{2,}", same.text, "0-255"}, // an open interval ends there
    };
    for (const auto& row : cases) {
        check::Case label(row.pattern);
        CHECK_EQUAL(search(row.pattern, REG_EXTENDED, row.text), row.result);
    }
}

extern "C" int hostRaise(int number) __asm__("raise");
constexpr int HOST_TERMINATE = 15;

CHILD(searchesForEver)
{
    _beginthread(
        [](void*) {
            // Gives the search time to get going, so that the signal arrives in the middle of it.
            DosSleep(50);
            hostRaise(HOST_TERMINATE);
        },
        nullptr, 0, nullptr);
    // The text has no b, so the search has to go through the ways to divide the letters between
    // the group and its back-reference. Should it return after all, the child ends without a
    // signal and the test fails.
    LongText same("a", 3000);
    search("\\(a*\\)*\\1b", 0, same.text);
    return 0;
}
TEST("a request to end the program does not wait for a search")
{
    CHECK_EQUAL(check::run(searchesForEver).signal, HOST_TERMINATE);
}

TEST("a back-reference finds its match far into a long line")
{
    // The size is that of the repeated piece without a terminator. The only tag that is closed
    // starts at 1000 * 18 = 18000; each <p> before it has to be tried and given up.
    enum : size_t { TAGS = 1000, TAG_SIZE = 18 };
    static char text[TAGS * TAG_SIZE + 10];
    for (size_t i = 0; i < TAGS; ++i)
        memcpy(text + i * TAG_SIZE, "<p>some more words", TAG_SIZE);
    strcpy(text + TAGS * TAG_SIZE, "<b>x</b>");
    CHECK_EQUAL(search("<\\([a-z]*\\)>.*</\\1>", 0, text), "18000-18008 18001-18002");
}

TEST("characters of several bytes are matched whole")
{
    setlocale(LC_ALL, "de_DE.UTF-8");
    constexpr int E = REG_EXTENDED, I = REG_ICASE;
    // Here ä has 2 bytes, € has 3 and 😀 has 4, so "xää€" matches ä+ at 1-5. Ranges follow the
    // locale's order and not the character codes: x lies in [à-ý], and Ö in [A-Z].
    struct
    {
        const char* pattern;
        int flags;
        const char *text, *result;
    } cases[] = {
        {"^.$", 0, "ä", "0-2"},
        {"^[äöü]*$", 0, "öäü", "0-6"},
        {"[äöü]", 0, "aß", "error 1"},
        {"^[^a]$", 0, "€", "0-3"},
        {"ä+", E, "xää€", "1-5"},
        {"Straße Ä", I, "STRAßE ä", "0-10"},
        {"ẞ+", E | I, "aßẞb", "1-6"},  // their lengths differ
        {"[à-ý]+", E, "1xäöÄ", "1-6"}, // small letters
        {"[A-Z]+", E, "zÖBa", "1-4"},
        {"[a-z]+", E | I, "1ÄöB1", "1-6"},
        {"[[:alpha:]]+", E, "1äbß_", "1-6"},
        {"[[=ä=]b]+", E, "caäb", "1-5"},
        {"(.*)b(.)", E, "a€äbö", "0-9 0-6 7-9"},
        {"\\(ä.\\)\\1", I, "äbÄB", "0-6 0-3"},
        {"^.[^a]$", 0, "😀😀", "0-8"},
        {"😀+", E, "a😀😀", "1-9"},
        {"[😀]", 0, "😀", "error 14"}, // has no place in an order
    };
    for (const auto& row : cases) {
        check::Case label(row.pattern);
        CHECK_EQUAL(search(row.pattern, row.flags, row.text), row.result);
    }
    // The locale holds for the whole process and would change what later tests match.
    setlocale(LC_ALL, "C");
}

TEST("no list in brackets has the text's end")
{
    setlocale(LC_ALL, "C.UTF-8");
    // An octal escape takes three digits at most, so the text is "1", a terminator and another
    // "1". A match beyond 0-1 would have run over the end.
    CHECK_EQUAL(search("[[:digit:]--]*", 0, "1\0001"), "0-1"); // a range from the class on
    CHECK_EQUAL(search("[^b]*", 0, "a\0a"), "0-1");
    setlocale(LC_ALL, "C");
}
