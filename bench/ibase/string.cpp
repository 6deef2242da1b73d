// IString against std::string.
#include "bench/race.h"
#include "istring.hpp"
#include <sstream>
#include <string>
#include <vector>

// Runs the same text operations on IString and std::string, first on single values of two lengths,
// then on many small steps, and at last on a page of about 27 KB that both sides hold with equal
// content. What std::string has no single call for, such as counting words or replacing all
// matches, is done by small helpers here. The searches are chosen so that they have to cross
// nearly the whole page, and operations that change the page work on a fresh copy in each pass.
static const char shortText[] = "a short one";
static const char longText[] =
    "a text that is longer than what a string object holds within itself";

static void compareValues(const char* kind, const char* text)
{
    char name[60];
    // All names share one buffer, so a name lasts only until the next call; each race has to be
    // over before another is named.
    auto named = [&](const char* operation) {
        std::snprintf(name, sizeof name, "%s a %s text", operation, kind);
        return name;
    };
    IString ours(text);
    std::string theirs(text);
    raceOften(
        named("build"),
        [&] {
            IString made(text);
            keep(made);
        },
        [&] {
            std::string made(text);
            keep(made);
        });
    raceOften(
        named("copy"),
        [&] {
            IString copy(ours);
            keep(copy);
        },
        [&] {
            std::string copy(theirs);
            keep(copy);
        });
    // The targets outlive the passes. From the second pass on they already hold a text of the same
    // length, so std::string can reuse its storage, unlike in the copy race.
    IString ourTarget;
    std::string theirTarget;
    raceOften(
        named("assign"),
        [&] {
            ourTarget = ours;
            keep(ourTarget);
        },
        [&] {
            theirTarget = theirs;
            keep(theirTarget);
        });
    raceOften(
        named("join"),
        [&] {
            IString made = ours + "," + ours;
            keep(made);
        },
        [&] {
            std::string made = theirs + "," + theirs;
            keep(made);
        });
}

// Each of the 500 lines has 11 words and one "fox", which gives the 5500 words and 500
// replacements in the names below. With 52 characters before the number, the page comes to 27,890
// bytes. The two blanks after "over" make the word counters deal with a run of separators.
static std::string makePage()
{
    std::string page;
    for (int line = 0; line < 500; ++line)
        page +=
            "the quick brown fox jumps over  the lazy dog number " + std::to_string(line) + "\n";
    return page;
}

// Goes from the start of a word to its end and on to the next start, so runs of blanks count once.
// In "a  b" it stops at 0, goes to 1, finds the next start at 3 and then gets npos for the end,
// which becomes the size 4; nothing follows there and the result is 2. An empty or blank text
// gives 0.
static std::size_t countWords(const std::string& text)
{
    static const char space[] = "\t\n\v\f\r ";
    std::size_t count = 0;
    for (std::size_t at = text.find_first_not_of(space); at != text.npos;
         at = text.find_first_not_of(space, at)) {
        ++count;
        at = std::min(text.find_first_of(space, at), text.size());
    }
    return count;
}

// Goes on behind the inserted text, so a replacement that contains the search text isn't replaced
// again. The search text must not be empty, as that would be found at every place.
static void replaceAll(std::string& text, const std::string& from, const std::string& to)
{
    for (std::size_t at = text.find(from); at != text.npos; at = text.find(from, at + to.size()))
        text.replace(at, from.size(), to);
}

int main()
{
    raceOften(
        "build an empty text",
        [] {
            IString made;
            keep(made);
        },
        [] {
            std::string made;
            keep(made);
        });
    compareValues("short", shortText);
    compareValues("long", longText);
    race(
        "sort 1000 texts", 1,
        [] {
            std::vector<IString> texts;
            // 7919 and 1000 have no common factor, so each number from 0 to 999 comes once, in
            // disorder: 0, 919, 838 and so on.
            for (unsigned i = 0; i < 1000; ++i)
                texts.emplace_back(i * 7919 % 1000);
            std::sort(texts.begin(), texts.end());
            keep(texts);
        },
        [] {
            std::vector<std::string> texts;
            for (unsigned i = 0; i < 1000; ++i)
                texts.emplace_back(std::to_string(i * 7919 % 1000));
            std::sort(texts.begin(), texts.end());
            keep(texts);
        });
    race(
        "append 10000 characters", 1,
        [] {
            IString text;
            for (int i = 0; i < 10000; ++i)
                text += 'x';
            keep(text);
        },
        [] {
            // Nothing is reserved, so the repeated growth of the storage is part of the time.
            std::string text;
            for (int i = 0; i < 10000; ++i)
                text += 'x';
            keep(text);
        });
    race(
        "append 1000 short texts", 1,
        [] {
            IString text;
            for (int i = 0; i < 1000; ++i)
                text += shortText;
            keep(text);
        },
        [] {
            std::string text;
            for (int i = 0; i < 1000; ++i)
                text += shortText;
            keep(text);
        });

    const std::string theirs = makePage();
    const IString ours(theirs.c_str());
    race(
        "find a character in 27 KB", 1,
        [&] {
            // The page has no '#', so the search has to read all of it.
            auto at = ours.indexOf('#');
            keep(at);
        },
        [&] {
            auto at = theirs.find('#');
            keep(at);
        });
    race(
        "find a text in 27 KB", 1,
        [&] {
            // Only the last line has this number.
            auto at = ours.indexOf("number 499");
            keep(at);
        },
        [&] {
            auto at = theirs.find("number 499");
            keep(at);
        });
    race(
        "find a text from the end", 1,
        [&] {
            // Only the first line matches, so a search from the end passes the other 499.
            auto at = ours.lastIndexOf("number 0\n");
            keep(at);
        },
        [&] {
            auto at = theirs.rfind("number 0\n");
            keep(at);
        });
    race(
        "find one of three characters", 1,
        [&] {
            auto at = ours.indexOfAnyOf("#%@");
            keep(at);
        },
        [&] {
            auto at = theirs.find_first_of("#%@");
            keep(at);
        });
    race(
        "replace 500, longer", 1,
        [&] {
            // Without a new copy, the second pass would find no "fox" any more.
            IString text = ours;
            text.change("fox", "badger");
            keep(text);
        },
        [&] {
            std::string text = theirs;
            replaceAll(text, "fox", "badger");
            keep(text);
        });
    race(
        "replace 500, same length", 1,
        [&] {
            IString text = ours;
            text.change("fox", "cat");
            keep(text);
        },
        [&] {
            std::string text = theirs;
            replaceAll(text, "fox", "cat");
            keep(text);
        });
    race(
        "count 5500 words", 1,
        [&] {
            auto count = ours.wordCount();
            keep(count);
        },
        [&] {
            auto count = countWords(theirs);
            keep(count);
        });
    race(
        "upper case of 27 KB", 1,
        [&] {
            IString text = IString::upperCase(ours);
            keep(text);
        },
        [&] {
            std::string text = theirs;
            // toupper is undefined for negative values other than EOF, which a plain char can
            // have; hence the step through unsigned char.
            for (char& character : text)
                character = static_cast<char>(std::toupper(static_cast<unsigned char>(character)));
            keep(text);
        });
    raceOften(
        "a number as text",
        [] {
            IString made(1234567);
            keep(made);
        },
        [] {
            std::string made = std::to_string(1234567);
            keep(made);
        });
}
