// Regular expressions against the host's, and against those of PCRE2 where that is installed.
#include "bench/race.h"
#include <cstdint>
#include <regex.h>
#include <string>

#ifdef WITH_PCRE2
#define PCRE2_CODE_UNIT_WIDTH 8
#include <pcre2.h>
#endif

struct OurExpression // regex_t of the run time's header
{
    std::size_t groups;
    void* program;
    std::uint32_t flags, errorPlace, length;
    std::uint16_t weights[2];
    void* places[20];
    std::uint8_t firstBytes[256];
};
struct OurMatch
{
    int start, end;
    short unused[2];
};
extern "C" {
int ourRegcomp(OurExpression*, const char*, int) __asm__("_R_regcomp");
int ourRegexec(const OurExpression*, const char*, std::size_t, OurMatch*,
               int) __asm__("_R_regexec");
void ourRegfree(OurExpression*) __asm__("_R_regfree");
}

// Finds all matches in a text, and answers how many there are.
struct Ours
{
    explicit Ours(const char* pattern) { ourRegcomp(&expression, pattern, REG_EXTENDED); }
    ~Ours() { ourRegfree(&expression); }
    long count(const std::string& text) const
    {
        long found = 0;
        OurMatch match;
        for (const char* at = text.c_str(); ourRegexec(&expression, at, 1, &match, 0) == 0; ++found)
            at += match.end;
        return found;
    }
    OurExpression expression;
};

struct Host
{
    explicit Host(const char* pattern) { regcomp(&expression, pattern, REG_EXTENDED); }
    ~Host() { regfree(&expression); }
    long count(const std::string& text) const
    {
        long found = 0;
        regmatch_t match;
        for (const char* at = text.c_str(); regexec(&expression, at, 1, &match, 0) == 0; ++found)
            at += match.rm_eo;
        return found;
    }
    regex_t expression;
};

#ifdef WITH_PCRE2
struct Pcre
{
    explicit Pcre(const char* pattern)
    {
        int error;
        std::size_t place;
        code = pcre2_compile(reinterpret_cast<PCRE2_SPTR>(pattern), PCRE2_ZERO_TERMINATED, 0,
                             &error, &place, nullptr);
        data = pcre2_match_data_create_from_pattern(code, nullptr);
    }
    ~Pcre()
    {
        pcre2_match_data_free(data);
        pcre2_code_free(code);
    }
    long count(const std::string& text) const
    {
        long found = 0;
        auto* subject = reinterpret_cast<PCRE2_SPTR>(text.c_str());
        for (std::size_t at = 0; pcre2_match(code, subject, text.size(), at, 0, data, nullptr) > 0;
             ++found)
            at = pcre2_get_ovector_pointer(data)[1];
        return found;
    }
    pcre2_code* code;
    pcre2_match_data* data;
};
#endif

static void search(const char* name, const char* pattern, const std::string& text)
{
    const Ours ours(pattern);
    const Host host(pattern);
    if (ours.count(text) != host.count(text))
        std::printf("%s: %ld matches, on the host %ld\n", name, ours.count(text), host.count(text));
    race(
        name, 1, [&] { keep(ours.count(text)); }, [&] { keep(host.count(text)); });
#ifdef WITH_PCRE2
    const Pcre pcre(pattern);
    race(
        "  PCRE2", 1, [&] { keep(ours.count(text)); }, [&] { keep(pcre.count(text)); });
#endif
}

int main()
{
    static const char* const words[] = {"the",        "window", "opens",         "slowly",
                                        "2026-12-24", "and",    "user@host.org", "list",
                                        "of",         "items",  "returned",      "42"};
    std::string prose;
    for (unsigned i = 0, word = 1; i < 2000; ++i) {
        word = word * 1103515245 + 12345;
        prose += words[(word >> 16) % 12];
        prose += i % 12 ? ' ' : '\n';
    }
    search("a word", "returned", prose);
    search("a word of three", "(list|items|window) of", prose);
    search("numbers", "[0-9]+", prose);
    search("dates", "([0-9]{4})-([0-9]{2})-([0-9]{2})", prose);
    search("addresses", "[[:alnum:]_.]+@[[:alnum:]_.]+", prose);
    search("line by line", "[^\n]*slowly[^\n]*\n", prose);
    search("nothing there", "x[a-z]*y|[A-Z]+", prose);
    search("a short text", "^([a-z]+)=(.*)$", "name=value");

    raceOften(
        "compile", [] { Ours("^([a-z]+)=(.*)$|[0-9]+"); }, [] { Host("^([a-z]+)=(.*)$|[0-9]+"); });
}
