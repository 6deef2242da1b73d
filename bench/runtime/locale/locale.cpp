// Dates as text and the order of texts, against the host's. Where the host lacks the locale its
// plainer "C.UTF-8" takes part.
#include "bench/race.h"
#include "runtel.hpp"
#include <clocale>
#include <cstdlib>
#include <cstring>
#include <ctime>
#include <random>
#include <string>
#include <vector>

static std::vector<std::string> words()
{
    static constexpr const char* syllables[] = {"an", "be", "Ca", "dü", "el", "fö", "gra", "ß",
                                                "in", "ka", "lo", "mé", "no", "-",  "re",  "st"};
    std::mt19937 random(1);
    std::vector<std::string> all(2000);
    for (std::string& word : all)
        for (int count = 2 + random() % 4; count; --count)
            word += syllables[random() % std::size(syllables)];
    return all;
}

template <class Compare>
static auto sortWith(const std::vector<std::string>& words, Compare compare)
{
    return [&words, compare] {
        std::vector<const char*> order;
        for (const std::string& word : words)
            order.push_back(word.c_str());
        std::sort(order.begin(), order.end(),
                  [=](const char* one, const char* other) { return compare(one, other) < 0; });
        keep(order[0]);
    };
}

template <class MakeKey>
static auto keysWith(const std::vector<std::string>& words, MakeKey makeKey)
{
    return [&words, makeKey] {
        char key[500];
        for (const std::string& word : words)
            keep(makeKey(key, word.c_str(), sizeof key));
    };
}

static void compareDates(const char* name, const char* format)
{
    runtel::tm ours = {9, 5, 14, 29, 1, 124, 4, 59, 0};
    std::tm theirs = {};
    std::memcpy(&theirs, &ours, sizeof ours);
    char text[200];
    raceOften(
        name, [&] { keep(runtel::strftime(text, sizeof text, format, &ours)); },
        [&] { keep(std::strftime(text, sizeof text, format, &theirs)); });
}

int main()
{
    const std::vector<std::string> all = words();
    for (const char* locale : {"C", "de_DE.UTF-8"}) {
        runtel::setlocale(runtel::ALL_CATEGORIES, locale);
        const char* host = std::setlocale(LC_ALL, locale);
        std::printf("%s, host %s\n", locale, host ? host : std::setlocale(LC_ALL, "C.UTF-8"));
        race("sort 2000 words by strcoll", all.size(), sortWith(all, runtel::strcoll),
             sortWith(all, std::strcoll));
        race("strxfrm", all.size(), keysWith(all, runtel::strxfrm), keysWith(all, std::strxfrm));
        compareDates("strftime %Y-%m-%d %H:%M:%S", "%Y-%m-%d %H:%M:%S");
        compareDates("strftime %A, %d %B %Y", "%A, %d %B %Y");
        compareDates("strftime %c", "%x %X");
    }
}
