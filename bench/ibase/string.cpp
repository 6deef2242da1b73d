// IString against std::string.
#include "bench/compare.hpp"
#include "istring.hpp"
#include <sstream>
#include <string>
#include <vector>

static const char shortText[] = "a short one";
static const char longText[] =
    "a text that is longer than what a string object holds within itself";

static void compareValues(const char* kind, const char* text)
{
    char name[60];
    auto named = [&](const char* operation) {
        std::snprintf(name, sizeof name, "%s a %s text", operation, kind);
        return name;
    };
    IString ours(text);
    std::string theirs(text);
    compare(
        named("build"),
        [&] {
            IString made(text);
            use(made);
        },
        [&] {
            std::string made(text);
            use(made);
        });
    compare(
        named("copy"),
        [&] {
            IString copy(ours);
            use(copy);
        },
        [&] {
            std::string copy(theirs);
            use(copy);
        });
    IString ourTarget;
    std::string theirTarget;
    compare(
        named("assign"),
        [&] {
            ourTarget = ours;
            use(ourTarget);
        },
        [&] {
            theirTarget = theirs;
            use(theirTarget);
        });
    compare(
        named("join"),
        [&] {
            IString made = ours + "," + ours;
            use(made);
        },
        [&] {
            std::string made = theirs + "," + theirs;
            use(made);
        });
}

static std::string makePage()
{
    std::string page;
    for (int line = 0; line < 500; ++line)
        page +=
            "the quick brown fox jumps over  the lazy dog number " + std::to_string(line) + "\n";
    return page;
}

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

static void replaceAll(std::string& text, const std::string& from, const std::string& to)
{
    for (std::size_t at = text.find(from); at != text.npos; at = text.find(from, at + to.size()))
        text.replace(at, from.size(), to);
}

int main()
{
    printHeading("std");
    compare(
        "build an empty text",
        [] {
            IString made;
            use(made);
        },
        [] {
            std::string made;
            use(made);
        });
    compareValues("short", shortText);
    compareValues("long", longText);
    compare(
        "sort 1000 texts",
        [] {
            std::vector<IString> texts;
            for (unsigned i = 0; i < 1000; ++i)
                texts.emplace_back(i * 7919 % 1000);
            std::sort(texts.begin(), texts.end());
            use(texts);
        },
        [] {
            std::vector<std::string> texts;
            for (unsigned i = 0; i < 1000; ++i)
                texts.emplace_back(std::to_string(i * 7919 % 1000));
            std::sort(texts.begin(), texts.end());
            use(texts);
        });
    compare(
        "append 10000 characters",
        [] {
            IString text;
            for (int i = 0; i < 10000; ++i)
                text += 'x';
            use(text);
        },
        [] {
            std::string text;
            for (int i = 0; i < 10000; ++i)
                text += 'x';
            use(text);
        });
    compare(
        "append 1000 short texts",
        [] {
            IString text;
            for (int i = 0; i < 1000; ++i)
                text += shortText;
            use(text);
        },
        [] {
            std::string text;
            for (int i = 0; i < 1000; ++i)
                text += shortText;
            use(text);
        });

    const std::string theirs = makePage();
    const IString ours(theirs.c_str());
    compare(
        "find a character in 27 KB",
        [&] {
            auto at = ours.indexOf('#');
            use(at);
        },
        [&] {
            auto at = theirs.find('#');
            use(at);
        });
    compare(
        "find a text in 27 KB",
        [&] {
            auto at = ours.indexOf("number 499");
            use(at);
        },
        [&] {
            auto at = theirs.find("number 499");
            use(at);
        });
    compare(
        "find a text from the end",
        [&] {
            auto at = ours.lastIndexOf("number 0\n");
            use(at);
        },
        [&] {
            auto at = theirs.rfind("number 0\n");
            use(at);
        });
    compare(
        "find one of three characters",
        [&] {
            auto at = ours.indexOfAnyOf("#%@");
            use(at);
        },
        [&] {
            auto at = theirs.find_first_of("#%@");
            use(at);
        });
    compare(
        "replace 500 texts by longer ones",
        [&] {
            IString text = ours;
            text.change("fox", "badger");
            use(text);
        },
        [&] {
            std::string text = theirs;
            replaceAll(text, "fox", "badger");
            use(text);
        });
    compare(
        "replace 500 texts of the same length",
        [&] {
            IString text = ours;
            text.change("fox", "cat");
            use(text);
        },
        [&] {
            std::string text = theirs;
            replaceAll(text, "fox", "cat");
            use(text);
        });
    compare(
        "count 5500 words",
        [&] {
            auto count = ours.wordCount();
            use(count);
        },
        [&] {
            auto count = countWords(theirs);
            use(count);
        });
    compare(
        "upper case of 27 KB",
        [&] {
            IString text = IString::upperCase(ours);
            use(text);
        },
        [&] {
            std::string text = theirs;
            for (char& character : text)
                character = static_cast<char>(std::toupper(static_cast<unsigned char>(character)));
            use(text);
        });
    compare(
        "a number as text",
        [] {
            IString made(1234567);
            use(made);
        },
        [] {
            std::string made = std::to_string(1234567);
            use(made);
        });
}
