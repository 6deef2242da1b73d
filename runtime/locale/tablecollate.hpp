// Order by tables: first by letters, then by accents, then by forms, and at last by the characters
// themselves.
#pragma once
#include <localeobjects.h>

struct LetterWeights
{
    uint16_t weights[3]; // letter, accent, form; 0 for none
    uint16_t more; // where further ones begin, for a character that collates as several letters
};

// What a collate object's data is.
struct LetterTables
{
    const LetterWeights* characters;
    const LetterWeights* more; // each character's end with zeros
};

#pragma GCC visibility push(default)
int compareByTable(const CollateObject*, const char*, const char*, int*);
int compareWideByTable(const CollateObject*, const wchar_t*, const wchar_t*, int*);
size_t keyByTable(const CollateObject*, char*, const char*, size_t, int*);
size_t wideKeyByTable(const CollateObject*, wchar_t*, const wchar_t*, size_t, int*);
#pragma GCC visibility pop

template <size_t COUNT>
constexpr CollateObject collateByTable(const LetterTables& tables,
                                       const CollatingCharacter* characters,
                                       const uint16_t (&order)[COUNT])
{
    return {
        .strcoll = compareByTable,
        .strxfrm = keyByTable,
        .wcscoll = compareWideByTable,
        .wcsxfrm = wideKeyByTable,
        .data = &tables,
        .orders = 1,
        .largest = WCHAR_MAX,
        .largestWeight = WCHAR_MAX,
        .characters = characters,
        .order = order,
        .orderLength = COUNT,
    };
}

// The same for texts in the process's classic code page.
int compareOwnByTable(const CollateObject*, const char*, const char*, int*);
size_t ownKeyByTable(const CollateObject*, char*, const char*, size_t, int*);
