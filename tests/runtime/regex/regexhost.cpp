// Generated patterns and texts, with the host's regular expressions as the judge. The host takes
// the longest match there is; ours may end earlier. Everything else is the same.
#include "check.h"
#include "tests/runtime/randomvalues.h"
#include <locale.h>
#include <regex.h>
#include <stdio.h>
#include <string.h>

// As glibc has them.
struct HostExpression
{
    // Just room for the host's regcomp to write into; nothing here reads it.
    alignas(16) char bytes[64];
};
struct HostMatch
{
    int start, end;
};
extern "C" {
int hostRegcomp(HostExpression*, const char*, int) __asm__("regcomp");
int hostRegexec(const HostExpression*, const char*, size_t, HostMatch*, int) __asm__("regexec");
void hostRegfree(HostExpression*) __asm__("regfree");
char* hostSetlocale(int, const char*) __asm__("setlocale");
}
constexpr int HOST_LC_CTYPE = 0;
enum : int { HOST_NOTBOL = 1, HOST_NOTEOL = 2 };

// What patterns and texts are made of, nine of each.
struct Alphabet
{
    // An entry that is listed twice is drawn twice as often, which makes matches likelier.
    const char* atoms[9];
    const char* characters[9];
};
static constexpr Alphabet ascii = {{"a", "a", "b", "b", "c", ".", "[ab]", "[^a]", "[b-c]"},
                                   {"a", "a", "b", "b", "c", "A", "B", "d", "\n"}};
static constexpr Alphabet unicode = {{"a", "ä", "ä", "€", "😀", ".", "[aä]", "[^ä]", "[[:alpha:]]"},
                                     {"a", "ä", "ä", "Ä", "€", "€", "😀", "b", "\n"}};

// Writes patterns that both understand alike.
class PatternWriter
{
public:
    // Keeps references, so both arguments have to outlive the writer.
    PatternWriter(Random& random, const Alphabet& alphabet) : random(random), alphabet(alphabet) {}

    // Returns the writer's own buffer, which the next call overwrites. The buffer is emptied first
    // because put() appends to it.
    const char* write(bool extended)
    {
        isExtended = extended;
        groups = 0;
        *pattern = '\0';
        writeAlternatives(2);
        return pattern;
    }

private:
    void put(const char* text) { strcat(pattern, text); }
    void putEither(const char* extended, const char* basic) { put(isExtended ? extended : basic); }

    // Each group passes on a depth one lower, and at 0 no more are opened, so groups nest two deep
    // at most. Only the extended syntax gets alternatives.
    void writeAlternatives(int depth)
    {
        writeSequence(depth);
        while (isExtended && random.below(3) == 0) {
            put("|");
            writeSequence(depth);
        }
    }

    void writeSequence(int depth)
    {
        for (int atoms = 1 + random.below(4); atoms > 0; --atoms) {
            writeAtom(depth);
            writeRepetition();
        }
    }

    void writeAtom(int depth)
    {
        // Of 14 choices, 9 to 13 open a group. Eight groups are the limit, because
        // compareGenerated puts another around the whole and regcomp takes no more than nine.
        unsigned choice = random.below(depth > 0 && groups < 8 ? 14 : 9);
        if (choice < 9)
            return put(alphabet.atoms[choice]);
        ++groups;
        putEither("(", "\\(");
        writeAlternatives(depth - 1);
        putEither(")", "\\)");
    }

    void writeRepetition()
    {
        static const char* const extended[] = {"*", "*", "+", "?", "{2}", "{1,3}", "{2,}", "{0,2}"};
        static const char* const basic[] = {"*", "*", "*", "*", "\\{2\\}", "\\{1,3\\}", "\\{2,\\}"};
        unsigned choice = random.below(14);
        // Higher choices leave the atom without a repetition. Both tables are read whichever
        // syntax is in use, so the remainder keeps choice 7 inside the shorter one.
        if (choice < (isExtended ? 8 : 7))
            putEither(extended[choice], basic[choice % 7]);
    }

    Random& random;
    const Alphabet& alphabet;
    bool isExtended = true;
    int groups = 0;
    char pattern[10'000];
};

static void writeText(Random& random, const Alphabet& alphabet, char* text)
{
    *text = '\0';
    for (int length = random.below(14); length > 0; --length)
        strcat(text, alphabet.characters[random.below(9)]);
}

static void compare(const char* pattern, int flags, Random& random, const Alphabet& alphabet)
{
    HostExpression host;
    regex_t ours;
    // Both get the same flags, so the REG_ constants for compiling must have the host's values.
    // Those for matching are translated below.
    CHECK_EQUAL(hostRegcomp(&host, pattern, flags), 0);
    CHECK_EQUAL(regcomp(&ours, pattern, flags), 0);
    for (int i = 0; i < 8; ++i) {
        // At most 13 characters of up to 4 bytes come to 52, and the terminator.
        char text[60];
        writeText(random, alphabet, text);
        // In one of 16 texts neither end counts as a line's, in another only the start does.
        int ends = random.below(16);
        HostMatch expected;
        regmatch_t match;
        bool isMatch =
            hostRegexec(&host, text, 1, &expected,
                        (ends == 0 ? HOST_NOTBOL : 0) | (ends < 2 ? HOST_NOTEOL : 0)) == 0;
        int result = regexec(&ours, text, 1, &match,
                             (ends == 0 ? REG_NOTBOL : 0) | (ends < 2 ? REG_NOTEOL : 0));
        check::Case label(text);
        CHECK_EQUAL(result, isMatch ? 0 : REG_NOMATCH);
        if (isMatch && result == 0) {
            CHECK_EQUAL(match.rm_so, expected.start);
            CHECK(match.rm_eo <= expected.end);
        }
    }
    hostRegfree(&host);
    regfree(&ours);
}

// A pattern from one end of the text to the other leaves no choice where to end.
static void compareGenerated(const Alphabet& alphabet)
{
    // Listing 0 twice leaves half of the patterns without a special flag.
    static constexpr int flags[] = {0, 0, REG_ICASE, REG_NEWLINE};
    Random random;
    PatternWriter writer(random, alphabet);
    for (int i = 0; i < 3000; ++i) {
        bool isExtended = random.below(3) > 0;
        const char* pattern = writer.write(isExtended);
        check::Case label(pattern);
        int patternFlags = flags[random.below(4)] | (isExtended ? REG_EXTENDED : 0);
        compare(pattern, patternFlags, random, alphabet);
        // The anchors and the group add six characters at most to the longest pattern the writer
        // can hold.
        char whole[10'010];
        sprintf(whole, isExtended ? "^(%s)$" : "^\\(%s\\)$", pattern);
        compare(whole, patternFlags, random, alphabet);
    }
}

TEST("generated patterns match what they match on the host") { compareGenerated(ascii); }

TEST("so do patterns with characters of several bytes")
{
    // The run time and the host each keep a locale of their own, and both have to read the bytes
    // as UTF-8 to agree.
    CHECK(setlocale(LC_ALL, "C.UTF-8") && hostSetlocale(HOST_LC_CTYPE, "C.UTF-8"));
    compareGenerated(unicode);
}
