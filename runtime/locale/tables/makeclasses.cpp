// Prints the classes and the case of all wide characters, as the host knows them, as tables for the
// run time.
#include "runtime/locale/tables/printblocks.hpp"
#include <clocale>
#include <cstdlib>
#include <cwchar>
#include <cwctype>

// The name serves both to ask the host and to name the printed tables. The masks must stay
// distinct from each other and from the column bits, as all are joined in one value.
struct Class
{
    const char* name;
    uint32_t mask;
};
static constexpr Class classes[] = {
    {"alnum", 0x800}, {"alpha", 0x100}, {"blank", 0x1000}, {"cntrl", 0x20},
    {"digit", 0x2},   {"graph", 0x200}, {"lower", 0x40},   {"print", 0x400},
    {"punct", 0x10},  {"space", 0x8},   {"upper", 0x80},   {"xdigit", 0x1},
};
enum : uint32_t { NO_COLUMNS = 0x10000, TWO_COLUMNS = 0x20000 };

static bool isSurrogate(uint32_t character) { return character >= 0xD800 && character < 0xE000; }

// Surrogates get no class bits but are still asked for their width. A width of 1 or -1 sets no
// column bit. 'A' gives 0xF81: alnum, print, graph, alpha, upper and xdigit.
static uint32_t classesOf(uint32_t character)
{
    uint32_t mask = 0;
    for (const Class& kind : classes)
        if (!isSurrogate(character) && iswctype(character, wctype(kind.name)))
            mask |= kind.mask;
    int width = wcwidth(character);
    return mask | (width == 0 ? uint32_t{NO_COLUMNS} : width == 2 ? uint32_t{TWO_COLUMNS} : 0);
}

static uint32_t upperOf(uint32_t character)
{
    uint32_t upper = towupper(character);
    // The table holds 16 bits, so a partner beyond them is dropped and the character stands for
    // itself.
    return upper < 0x10000 ? upper : character;
}

static uint32_t lowerOf(uint32_t character)
{
    uint32_t lower = towlower(character);
    return lower < 0x10000 ? lower : character;
}

static void printMembers(const Class& kind)
{
    int count = 0;
    std::printf("static constexpr wchar_t %sMembers[] = {", kind.name);
    for (uint32_t character = 0; character < 0x10000; ++character)
        if (classesOf(character) & kind.mask) {
            std::printf("%u,", character);
            ++count;
        }
    std::printf("};\nstatic constexpr CharacterClass %sClass = {\"%s\", %u, %sMembers, %d};\n",
                kind.name, kind.name, kind.mask, kind.name, count);
}

int main()
{
    // Must come first, as iswctype, wcwidth, towupper and towlower all answer by the current
    // locale.
    if (!std::setlocale(LC_CTYPE, "C.UTF-8")) {
        std::fprintf(stderr, "The host has no locale C.UTF-8.\n");
        return EXIT_FAILURE;
    }
    printBlocks("class", "uint32_t", classesOf, [](uint32_t, uint32_t value) { return !value; });
    // Blocks in which each character maps to itself share block 0, which is printed as zeros.
    // Users of the case tables must therefore read index 0 as "unchanged".
    auto isItself = [](uint32_t character, uint32_t value) { return character == value; };
    printBlocks("upper", "uint16_t", upperOf, isItself);
    printBlocks("lower", "uint16_t", lowerOf, isItself);
    for (const Class& kind : classes)
        printMembers(kind);
    // Comes after the single classes because its initializer names them.
    std::printf("static constexpr CharacterClass unicodeClasses[] = {");
    for (const Class& kind : classes)
        std::printf("%sClass,", kind.name);
    std::printf("};\n");
}
