#include "runtime/locale/tablecollate.hpp"

// Made by tables/makeorder.cpp
#include "letterorder.inc"

static constexpr LetterTables tables = {lettersWeights, lettersMore};

constinit const CollateObject letterCollate = {
    .strcoll = compareByTable,
    .strxfrm = keyByTable,
    .wcscoll = compareWideByTable,
    .wcsxfrm = wideKeyByTable,
    .data = &tables,
    .orders = 1,
    .largest = WCHAR_MAX,
    .largestWeight = WCHAR_MAX,
    .characters = lettersCharacters,
    .order = lettersOrder,
    .orderLength = sizeof lettersOrder / sizeof *lettersOrder,
};
