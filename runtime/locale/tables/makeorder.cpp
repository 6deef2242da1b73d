// Prints an order of all wide characters as tables for the run time: "makeorder letters" the one of
// dictionaries, "makeorder spanish" the same with ñ behind n, "makeorder japanese" with signs and
// kanji as Japanese code tables have them. Characters that are not listed follow as they are
// numbered.
#include <algorithm>
#include <clocale>
#include <cstdint>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <cwchar>
#include <cwctype>
#include <functional>
#include <span>
#include <string_view>
#include <vector>

constexpr int CHARACTERS = 0x10000;

struct Letter
{
    wchar_t character;
    std::wstring_view letters;
    std::string_view accents = "1";
    std::string_view forms = "1";
};
static const wchar_t signs[] =
#include "signs.inc"
    ;
static const wchar_t japanese[] =
#include "japanese.inc"
    ;
static constinit Letter letters[] = {
#include "letters.inc"
};

struct Unit
{
    int weights[3]; // letter, accent, form; 0 for none
};

static int placeInList(char place)
{
    static constexpr char places[] =
        "123456789abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ";
    return std::strchr(places, place) - places + 1;
}

class Order
{
public:
    Order()
        : units(CHARACTERS), places(CHARACTERS), starts(CHARACTERS), equals(CHARACTERS),
          numbers(CHARACTERS)
    {}

    // Letters have their weights before any character that counts as several is added.
    void number(const Letter& letter)
    {
        if (letter.letters.size() == 1 && letter.letters[0] == letter.character)
            numbers[letter.character] = ++lastLetter;
    }
    void addSign(wchar_t character) { add(character, {{0, 0, 0}}, true); }
    void addLetter(wchar_t character) { add(character, {{++lastLetter, 1, 1}}, true); }
    void add(const Letter& letter)
    {
        std::vector<Unit> its(std::max(letter.letters.size(), letter.accents.size()));
        for (size_t i = 0; i < letter.letters.size(); ++i)
            its[i].weights[0] = numbers[letter.letters[i]];
        for (size_t i = 0; i < letter.accents.size(); ++i) {
            its[i].weights[1] = placeInList(letter.accents[i]);
            its[i].weights[2] = i < letter.forms.size() ? placeInList(letter.forms[i]) : 1;
        }
        bool isForm = letter.letters.size() == 1 && !order.empty() &&
                      units[order.back()][0].weights[0] == its[0].weights[0];
        add(letter.character, its, !isForm);
    }
    void addRest()
    {
        for (int character = 1; character < CHARACTERS; ++character)
            if (units[character].empty())
                addLetter(character);
    }
    // Ranges in brackets go by this order: there small letters come before all capital ones.
    void putCapitalsLast()
    {
        auto isCapital = [](int character) { return towlower(character) != wint_t(character); };
        std::vector<int> sorted = order;
        std::stable_partition(sorted.begin(), sorted.end(), std::not_fn(isCapital));
        for (size_t i = 0; i < sorted.size(); ++i)
            places[sorted[i]] = i;
    }
    void print(const char* name) const;
    void printWeights(const char* name) const;

private:
    void add(wchar_t character, const std::vector<Unit>& its, bool isNewGroup)
    {
        units[character] = its;
        places[character] = order.size();
        starts[character] = isNewGroup ? order.size() : starts[order.back()];
        ++equals[starts[character]];
        order.push_back(character);
    }

    std::vector<std::vector<Unit>> units; // of each character
    std::vector<int> places, starts;      // of each character
    std::vector<int> equals;              // by start
    std::vector<int> order;
    std::vector<int> numbers; // of letters
    int lastLetter = 0;
};

void Order::print(const char* name) const
{
    std::printf("static constexpr CollatingCharacter %sCharacters[] = {{},\n", name);
    for (int character = 1; character < CHARACTERS; ++character)
        std::printf("{{{%d,%d}},nullptr,%d,%d},%s", units[character][0].weights[0],
                    places[character] + 1, starts[character], equals[starts[character]],
                    character % 8 ? "" : "\n");
    std::printf("};\nstatic constexpr uint16_t %sOrder[] = {", name);
    for (int character : order)
        std::printf("%d,", character);
    std::printf("};\n");
}

static void printWeights(const Unit& unit, size_t more)
{
    const auto& [letter, accent, form] = unit.weights;
    std::printf("{{%d,%d,%d},%zu},", letter, accent, form, more);
}

void Order::printWeights(const char* name) const
{
    std::vector<Unit> more(1);
    std::printf("static constexpr LetterWeights %sWeights[] = {{},\n", name);
    for (int character = 1; character < CHARACTERS; ++character) {
        const std::vector<Unit>& its = units[character];
        ::printWeights(its[0], its.size() > 1 ? more.size() : 0);
        if (its.size() > 1) {
            more.insert(more.end(), its.begin() + 1, its.end());
            more.push_back({});
        }
    }
    std::printf("};\nstatic constexpr LetterWeights %sMore[] = {", name);
    for (const Unit& unit : more)
        ::printWeights(unit, 0);
    std::printf("};\n");
}

// There ñ is a letter of its own, behind all that count as n.
static void makeSpanish()
{
    Letter* const next = std::ranges::find(letters, L'o', &Letter::character);
    Letter* const own = std::stable_partition(letters, next, [](const Letter& letter) {
        return letter.character != L'ñ' && letter.character != L'Ñ';
    });
    for (Letter& letter : std::span(own, next))
        letter.letters = L"ñ", letter.accents = "1";
}

int main(int, char** arguments)
{
    if (!std::setlocale(LC_CTYPE, "C.UTF-8")) {
        std::fprintf(stderr, "The host has no locale C.UTF-8.\n");
        return EXIT_FAILURE;
    }
    if (std::strcmp(arguments[1], "spanish") == 0)
        makeSpanish();
    Order order;
    const std::wstring_view own = std::strcmp(arguments[1], "japanese") == 0 ? japanese : L"";
    const size_t firstKanji = std::min(own.find(L'亜'), own.size());
    // A name that ends comes before a longer one: Schmid, Zora and Schmidt, Anna.
    for (const wchar_t* character = signs; *character; ++character)
        iswblank(*character) ? order.addLetter(*character) : order.addSign(*character);
    for (wchar_t character : own.substr(0, firstKanji))
        order.addLetter(character);
    for (const Letter& letter : letters)
        order.number(letter);
    for (const Letter& letter : letters)
        order.add(letter);
    for (wchar_t character : own.substr(firstKanji))
        order.addLetter(character);
    order.addRest();
    order.putCapitalsLast();
    order.printWeights(arguments[1]);
    order.print(arguments[1]);
}
