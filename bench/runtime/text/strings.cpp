// The run time's functions on memory and texts, and qsort, against the host's.
#include <algorithm>
#include <array>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <string>
#include <vector>

#define OURS(name) __asm__("_R_" #name)
extern "C" {
void* ourMemcpy(void*, const void*, size_t) OURS(memcpy);
void* ourMemset(void*, int, size_t) OURS(memset);
int ourMemcmp(const void*, const void*, size_t) OURS(memcmp);
void* ourMemchr(const void*, int, size_t) OURS(memchr);
size_t ourStrlen(const char*) OURS(strlen);
int ourStrcmp(const char*, const char*) OURS(strcmp);
char* ourStrstr(const char*, const char*) OURS(strstr);
void* ourBsearch(const void*, const void*, size_t, size_t, int (*)(const void*, const void*))
    OURS(bsearch);
void ourQsort(void*, size_t, size_t, int (*)(const void*, const void*)) OURS(qsort);
}

template <class Work>
static double nanoseconds(long count, Work work)
{
    double best = 1e18;
    for (int round = 0; round < 5; ++round) {
        auto start = std::chrono::steady_clock::now();
        for (long i = 0; i < count; ++i)
            work(i);
        std::chrono::duration<double, std::nano> spent = std::chrono::steady_clock::now() - start;
        best = std::min(best, spent.count() / count);
    }
    return best;
}

template <class Ours, class Host>
static void compare(const char* name, const char* what, long count, Ours ours, Host host)
{
    double our = nanoseconds(count, ours), their = nanoseconds(count, host);
    std::printf("%-8s %-22s ours %10.1f ns  host %10.1f ns  ratio %.2f\n", name, what, our, their,
                our / their);
}

// The compiler must neither know a function nor drop its result.
template <class Function>
static Function* opaque(Function* function)
{
    __asm__ volatile("" : "+r"(function));
    return function;
}
template <class Value>
static void use(Value value)
{
    __asm__ volatile("" : : "r"(value) : "memory");
}

// Lengths as programs have them: many short ones, in no order that could be foreseen.
static std::vector<size_t> lengths(size_t shortest, size_t longest)
{
    std::vector<size_t> all(4096);
    for (size_t& length : all)
        length = shortest + std::rand() % (longest - shortest + 1);
    return all;
}

static void compareMemory(const char* label, size_t shortest, size_t longest, long count)
{
    static std::vector<char> from(8 << 20, 'a'), to(8 << 20);
    std::vector<size_t> sizes = lengths(shortest, longest);
    auto size = [&](long i) { return sizes[i % 4096]; };
    auto offset = [](long i) { return i * 7 % 64; };

    auto copy = [&](auto function) {
        return
            [=](long i) { function(to.data() + offset(i), from.data() + offset(i * 3), size(i)); };
    };
    compare("memcpy", label, count, copy(opaque(ourMemcpy)), copy(opaque(std::memcpy)));
    auto fill = [&](auto function) {
        return [=](long i) { function(to.data() + offset(i), 1, size(i)); };
    };
    compare("memset", label, count, fill(opaque(ourMemset)), fill(opaque(std::memset)));
    auto find = [&](auto function) {
        return [=](long i) { use(function(from.data() + offset(i), 'b', size(i))); };
    };
    compare("memchr", label, count, find(opaque(ourMemchr)),
            find(opaque(static_cast<const void* (*)(const void*, int, size_t)>(std::memchr))));
}

// Blocks of one length that are equal.
static void compareEqual(size_t size, long count)
{
    std::vector<char> one(size + 64, 'a'), other(size + 64, 'a');
    auto order = [&](auto function) {
        return [&, function](long i) { use(function(one.data() + i % 32, other.data(), size)); };
    };
    std::string label = std::to_string(size) + " bytes";
    compare("memcmp", label.c_str(), count, order(opaque(ourMemcmp)), order(opaque(std::memcmp)));
}

static void compareTexts(const char* label, size_t shortest, size_t longest, long count)
{
    std::vector<std::string> texts, copies;
    for (size_t length : lengths(shortest, longest))
        texts.push_back(std::string(length, 'a'));
    copies = texts;
    auto text = [&](long i) { return texts[i % 4096].c_str(); };
    auto copy = [&](long i) { return copies[i % 4096].c_str(); };

    auto measure = [&](auto function) { return [=](long i) { use(function(text(i))); }; };
    compare("strlen", label, count, measure(opaque(ourStrlen)), measure(opaque(std::strlen)));
    auto order = [&](auto function) { return [=](long i) { use(function(text(i), copy(i))); }; };
    compare("strcmp", label, count, order(opaque(ourStrcmp)), order(opaque(std::strcmp)));
}

static void compareSearch(const char* label, const std::string& text, const char* part, long count)
{
    auto find = [&](auto function) {
        return [=, &text](long) { use(function(text.c_str(), part)); };
    };
    compare("strstr", label, count, find(opaque(ourStrstr)),
            find(opaque(static_cast<const char* (*)(const char*, const char*)>(std::strstr))));
}

static int orderOfNumbers(const void* one, const void* other)
{
    int a = *static_cast<const int*>(one), b = *static_cast<const int*>(other);
    return (a > b) - (a < b);
}
struct Person
{
    char name[24];
    double weight;
};
static int orderOfPersons(const void* one, const void* other)
{
    return std::strcmp(static_cast<const Person*>(one)->name,
                       static_cast<const Person*>(other)->name);
}

template <class Element>
static void compareSort(const char* label, const std::vector<Element>& elements,
                        int (*order)(const void*, const void*))
{
    std::vector<Element> work;
    auto sort = [&](auto function) {
        return [&, function](long) {
            work = elements;
            function(work.data(), work.size(), sizeof(Element), order);
        };
    };
    compare("qsort", label, 3, sort(opaque(ourQsort)), sort(opaque(std::qsort)));
}

static int orderOfNames(const void* one, const void* other) { return std::memcmp(one, other, 20); }
static int ourOrderOfNames(const void* one, const void* other) { return ourMemcmp(one, other, 20); }

static void compareSearchInOrder()
{
    std::vector<std::array<char, 20>> names(10'000);
    for (size_t i = 0; i < names.size(); ++i)
        std::snprintf(names[i].data(), 20, "name %014zu", i * 3);
    auto find = [&](auto function, auto order) {
        return [&, function, order](long i) {
            const void* name = names[i * 7919 % names.size()].data();
            use(function(name, names.data(), names.size(), 20, order));
        };
    };
    compare("bsearch", "keys of 20 bytes", 300'000, find(opaque(ourBsearch), ourOrderOfNames),
            find(opaque(std::bsearch), orderOfNames));
}

int main()
{
    for (size_t size : {3, 8, 16, 20, 50, 200, 1024, 10'000})
        compareEqual(size, 1'000'000);
    compareSearchInOrder();
    compareMemory("1 to 32 bytes", 1, 32, 1'000'000);
    compareMemory("1 to 300 bytes", 1, 300, 1'000'000);
    compareMemory("4 KB", 4096, 4096, 200'000);
    compareMemory("1 MB", 1 << 20, 1 << 20, 300);
    compareMemory("7 MB", 7 << 20, 7 << 20, 30);
    compareTexts("1 to 30 characters", 1, 30, 1'000'000);
    compareTexts("1 to 500 characters", 1, 500, 1'000'000);
    compareTexts("10000 characters", 10000, 10000, 10'000);

    std::string prose;
    while (prose.size() < 100'000)
        prose += "the quick brown fox jumps over the lazy dog while " + std::to_string(std::rand());
    compareSearch("a word in 100 KB", prose + "needle", "needle", 300);
    compareSearch("a sentence in 100 KB", prose + "the lazy dog sleeps", "the lazy dog sleeps",
                  300);
    compareSearch("alike, 10 KB", std::string(10'000, 'a') + "b",
                  (std::string(50, 'a') + "b").c_str(), 300);
    compareSearch("20 characters", "some words in a line", "line", 1'000'000);

    std::vector<int> numbers(200'000);
    for (int& number : numbers)
        number = std::rand();
    compareSort("numbers in no order", numbers, orderOfNumbers);
    std::sort(numbers.begin(), numbers.end());
    compareSort("numbers in order", numbers, orderOfNumbers);
    for (int& number : numbers)
        number = std::rand() % 10;
    compareSort("few different numbers", numbers, orderOfNumbers);
    std::vector<Person> persons(50'000);
    for (Person& person : persons)
        std::snprintf(person.name, sizeof person.name, "%d", std::rand());
    compareSort("records by name", persons, orderOfPersons);
}
