/*
 * Runs text and memory functions beside the host's on the same random input, then checks wide,
 * case-blind and in-place functions against fixed results. A table of variants lets one loop test
 * the library's own choice and the sets for 16 and 32 byte registers. The random inputs lie in
 * islands, pages whose neighbours are not accessible, so that a step past an edge faults rather
 * than passing unseen.
 */
#include "check.h"
#include "platform/kernel/memory.h"
#include "runtime/text/hashsearch.cpp"
#include "runtime/text/stringsavx2.cpp"
#include "runtime/text/stringssse2.cpp"
#include <errno.h>
#include <malloc.h>
#include <string.h>
#include <wchar.h>

// The host's functions show what is right.
#define HOST(name) __asm__(#name)
extern "C" {
void* hostMemcpy(void*, const void*, size_t) HOST(memcpy);
void* hostMemmove(void*, const void*, size_t) HOST(memmove);
void* hostMemset(void*, int, size_t) HOST(memset);
int hostMemcmp(const void*, const void*, size_t) HOST(memcmp);
void* hostMemchr(const void*, int, size_t) HOST(memchr);
size_t hostStrlen(const char*) HOST(strlen);
char* hostStrchr(const char*, int) HOST(strchr);
char* hostStrrchr(const char*, int) HOST(strrchr);
int hostStrcmp(const char*, const char*) HOST(strcmp);
int hostStrncmp(const char*, const char*, size_t) HOST(strncmp);
char* hostStrstr(const char*, const char*) HOST(strstr);
size_t hostStrspn(const char*, const char*) HOST(strspn);
size_t hostStrcspn(const char*, const char*) HOST(strcspn);
}

// Bytes between two pages that nobody may touch.
class Island
{
public:
    enum : size_t { PAGE = 4096, SIZE = PAGE };

    Island()
    {
        // Reserves three pages without committing them; only the middle one is committed next, and
        // touching either of the others faults.
        DosAllocMem(&block, 3 * PAGE, MEMORY_READ | MEMORY_WRITE);
        DosSetMem(start(), PAGE, MEMORY_READ | MEMORY_WRITE | MEMORY_COMMIT);
    }
    ~Island() { DosFreeMem(block); }
    Island(const Island&) = delete;
    char* start() const { return static_cast<char*>(block) + PAGE; }
    char* end() const { return start() + SIZE; }

private:
    void* block;
};

class Random
{
public:
    size_t below(size_t limit)
    {
        state = state * 6364136223846793005 + 1442695040888963407;
        // The low bits of such a generator repeat after short periods, so the upper ones are used.
        // The limit must not be 0.
        return (state >> 33) % limit;
    }
    // Mostly short, sometimes up to the limit.
    size_t length(size_t limit) { return below(1 + below(10) ? 70 : limit); }

private:
    uint64_t state = 1;
};

static int sign(int number) { return (number > 0) - (number < 0); }

// A text at one end of the island; few letters, so that many places are alike.
static char* place(const Island& island, Random& random, size_t length)
{
    // About half the texts end with their zero on the island's last byte: a length of 10 gives
    // offset 4096 - 10 - 1 = 4085. The others start anywhere from 0 to that offset.
    size_t offset =
        random.below(2) ? Island::SIZE - length - 1 : random.below(Island::SIZE - length);
    char* text = island.start() + offset;
    // The byte E4 is negative where char is signed, so a comparison that does not treat bytes as
    // unsigned gives the wrong sign.
    for (size_t i = 0; i < length; ++i)
        text[i] = "aaaaaaaaaaab\xE4"[random.below(13)];
    text[length] = '\0';
    return text;
}

// The functions of the library, and those that it would use with narrow registers.
struct Functions
{
    const char* name;
    void* (*move)(void*, const void*, size_t);
    void* (*set)(void*, int, size_t);
    int (*compareMemory)(const void*, const void*, size_t);
    void* (*findByte)(const void*, int, size_t);
    size_t (*length)(const char*);
    char* (*find)(const char*, int);
    char* (*findLast)(const char*, int);
    int (*compare)(const char*, const char*);
    int (*compareStart)(const char*, const char*, size_t);
    char* (*findText)(const char*, const char*);
};
// The names must follow the order of the fields above. find and findLast share a type, so the
// compiler would accept them exchanged.
#define VARIANT(name, from)                                                                        \
    {                                                                                              \
        name, from::memmove, from::memset, from::memcmp, from::memchr, from::strlen, from::strchr, \
            from::strrchr, from::strcmp, from::strncmp, from::strstr                               \
    }
static const Functions variants[] = {
    {"chosen", memmove, memset, memcmp, memchr, strlen, strchr, strrchr, strcmp, strncmp, strstr},
    VARIANT("16 bytes", sse2),
    VARIANT("32 bytes", avx2),
};

static bool isPossible(const Functions& functions)
{
    // The row for 32 bytes is known by its strlen; without these processor features its
    // instructions would fault. The other rows always run.
    return functions.length != avx2::strlen ||
           (__builtin_cpu_supports("avx2") && __builtin_cpu_supports("bmi"));
}

TEST("searches and comparisons agree with the host's at every alignment and at the ends of pages")
{
    Island one, other;
    for (const Functions& ours : variants) {
        if (!isPossible(ours))
            continue;
        check::Case label(ours.name);
        Random random;
        for (int round = 0; round < 100'000; ++round) {
            size_t length = random.length(3000);
            const char* text = place(one, random, length);
            char* second = place(other, random, random.length(40));
            // This may be the zero, which strchr must find at the end, or c, which no text
            // contains, or E4, which arrives as a negative int where char is signed and must be
            // cut to a byte.
            int letter = "ab\xE4\0c"[random.below(5)];
            // At most length + 1, so the zero is the last byte that a function may see.
            size_t size = random.below(length + 2);

            CHECK(ours.length(text) == hostStrlen(text));
            CHECK(ours.find(text, letter) == hostStrchr(text, letter));
            CHECK(ours.findLast(text, letter) == hostStrrchr(text, letter));
            CHECK(ours.findByte(text, letter, size) == hostMemchr(text, letter, size));
            CHECK(ours.findText(text, second) == hostStrstr(text, second));
            CHECK(strspn(text, second) == hostStrspn(text, second));
            CHECK(strcspn(text, second) == hostStrcspn(text, second));

            second = other.end() - length - 1;
            hostMemcpy(second, text, length + 1);
            // below(0) would divide by zero, hence the test of length. The new byte may equal the
            // old one, or be a zero that ends the text early.
            if (length && random.below(2))
                second[random.below(length)] = letter;
            CHECK(sign(ours.compare(text, second)) == sign(hostStrcmp(text, second)));
            CHECK(sign(ours.compareStart(text, second, size)) ==
                  sign(hostStrncmp(text, second, size)));
            CHECK(sign(ours.compareMemory(text, second, size)) ==
                  sign(hostMemcmp(text, second, size)));

            // A text without an end ends where the comparison does.
            char* unended = other.end() - size;
            // Overwrites second. The copy holds no zero unless size is length + 1, and it stops at
            // the page's edge, so reading one byte too many faults.
            hostMemcpy(unended, text, size);
            CHECK_EQUAL(ours.compareStart(text, unended, size), 0);
        }
    }
}

TEST("copies and fills agree with the host's, overlapping or not")
{
    Island one, other;
    for (const Functions& ours : variants) {
        if (!isPossible(ours))
            continue;
        check::Case label(ours.name);
        Random random;
        for (int round = 0; round < 50'000; ++round) {
            size_t size = random.length(Island::SIZE);
            size_t to = random.below(Island::SIZE - size + 1);
            size_t from = random.below(Island::SIZE - size + 1);
            // Fills would slowly wipe out the variety, so both islands get the same new bytes
            // every 500 rounds; in between, a round works on what the last one left.
            if (round % 500 == 0)
                for (size_t i = 0; i < Island::SIZE; ++i)
                    one.start()[i] = other.start()[i] = random.below(256);
            if (random.below(4)) {
                CHECK(ours.move(one.start() + to, one.start() + from, size) == one.start() + to);
                hostMemmove(other.start() + to, other.start() + from, size);
            } else {
                // A fill uses the low byte of its number: round 300 writes 44.
                CHECK(ours.set(one.start() + to, round, size) == one.start() + to);
                hostMemset(other.start() + to, round, size);
            }
            // The whole page is compared, so a stray write beside the target shows too.
            if (hostMemcmp(one.start(), other.start(), Island::SIZE) != 0) {
                check::fail(__FILE__, __LINE__, "the memories differ");
                return;
            }
        }
    }
}

TEST("a search takes no longer than the text is long, however much is alike")
{
    static char text[1'000'000], part[20'000];
    memset(text, 'a', sizeof text - 1);
    memset(part, 'a', sizeof part - 1);
    // The b follows 10,000 letters a. A plain search would match all of these at each of some
    // 980,000 places before it failed.
    part[sizeof part / 2] = 'b';
    CHECK(!strstr(text, part));
    // Copies the zero too, so the only match ends exactly where the text does.
    hostMemcpy(text + sizeof text - sizeof part, part, sizeof part);
    CHECK(strstr(text, part) == text + sizeof text - sizeof part);

    static wchar_t wideText[sizeof text], widePart[sizeof part];
    mbstowcs(wideText, text, sizeof text);
    mbstowcs(widePart, part, sizeof part);
    CHECK(wcsstr(wideText, widePart) == wideText + sizeof text - sizeof part);
}

TEST("texts are compared and changed without regard to case")
{
    CHECK(stricmp("ABC", "abd") < 0);
    CHECK_EQUAL(stricmp("a", "A"), 0);
    CHECK_EQUAL(stricmp("ab", "A"), 'b');
    CHECK_EQUAL(strnicmp("abX", "ABy", 2), 0);
    CHECK_EQUAL(strnicmp("a", "b", 0), 0);
    CHECK_EQUAL(memicmp("a\0B", "A\0b", 3), 0);
    CHECK(memicmp("a\0B", "A\0c", 3) < 0);
    char text[] = "Grad 7\xC4";
    CHECK_EQUAL(strupr(text), "GRAD 7\xC4");
    CHECK_EQUAL(strlwr(text), "grad 7\xC4");
}

TEST("texts are copied, joined and changed in place")
{
    char text[20] = "abc";
    CHECK_EQUAL(strcat(text, "def"), "abcdef");
    const char* volatile added = "ghi";
    CHECK_EQUAL(strncat(text, added, 2), "abcdefgh");
    CHECK_EQUAL(strrev(text), "hgfedcba");
    CHECK_EQUAL(strnset(text, '-', 3), "---edcba");
    CHECK_EQUAL(strset(text, '*'), "********");
    // Pads with zeros up to five bytes; the three stars behind them and the old end stay.
    strncpy(text, "xy", 5);
    CHECK(hostMemcmp(text, "xy\0\0\0***", 9) == 0);
    CHECK(memccpy(text, "12345", '3', 5) == text + 3);
    CHECK(!memccpy(text, "12345", '9', 5));
    CHECK_EQUAL(strpbrk("a,b;c", ";,"), ",b;c");
    CHECK(!strpbrk("abc", ";,"));
    // Five is odd: two pairs are exchanged, and the '5' left at index 4 by the call above has to
    // become 0.
    _swab("abcde", text, 5);
    CHECK(hostMemcmp(text, "badc", 5) == 0);
    char* copy = strdup("kept");
    CHECK_EQUAL(copy, "kept");
    free(copy);
}

TEST("tokens continue where the last call ended")
{
    char text[] = "--one-two--", other[] = "a b";
    wchar_t wide[] = L"x,y", *rest;
    CHECK_EQUAL(strtok(text, "-"), "one");
    // The wide function keeps its place in rest, so it does not disturb the place that strtok
    // remembers between its calls.
    CHECK(*wcstok(wide, L",", &rest) == 'x');
    CHECK_EQUAL(strtok(nullptr, "-"), "two");
    CHECK(!strtok(nullptr, "-"));
    CHECK(!strtok(nullptr, "-"));
    CHECK(*wcstok(nullptr, L",", &rest) == 'y');
    CHECK_EQUAL(strtok(other, " "), "a");
}

static bool same(const wchar_t* one, const wchar_t* other) { return wcscmp(one, other) == 0; }

TEST("wide texts behave like others")
{
    wchar_t text[20] = L"abc";
    CHECK(same(wcscat(text, L"def"), L"abcdef"));
    CHECK(same(wcsncat(text, L"ghi", 2), L"abcdefgh"));
    CHECK_EQUAL(wcslen(text), 8);
    CHECK(wcschr(text, 'c') == text + 2);
    CHECK(wcschr(text, 0) == text + 8);
    CHECK(!wcschr(text, 'x'));
    CHECK(wcsrchr(text, 'h') == text + 7);
    CHECK(wcsstr(text, L"def") == text + 3);
    CHECK(wcswcs(text, L"") == text);
    CHECK(!wcsstr(text, L"dex"));
    CHECK(wcspbrk(text, L"xfe") == text + 4);
    CHECK(!wcspbrk(text, L"xyz"));
    CHECK_EQUAL(wcsspn(text, L"cba"), 3);
    CHECK_EQUAL(wcscspn(text, L"ed"), 3);
    // Wide characters count as unsigned: FF21 would be negative as a signed 16-bit number.
    CHECK(wcscmp(L"ab", L"\xFF21") < 0);
    CHECK_EQUAL(wcsncmp(L"abc", L"abd", 2), 0);
    wcsncpy(text, L"xy", 4);
    CHECK(wmemcmp(text, L"xy\0\0efgh", 8) == 0);
    CHECK(wmemchr(text, 'e', 8) == text + 4);
    CHECK(!wmemchr(text, 'e', 4));
    // Source and target overlap by two characters: x, y and 0 must arrive whole behind the first
    // x.
    wmemmove(text + 1, text, 3);
    CHECK(wmemcmp(text, L"xxy\0e", 5) == 0);
}
