#include "runtime/locale/localeobjects.hpp"

// Made by tables/makeorder.cpp
#include "letterorder.inc"

constinit const CollateObject letterCollate = {
    .strcoll = compareByTable,
    .strxfrm = keyByTable,
    .wcscoll = compareWideByTable,
    .wcsxfrm = wideKeyByTable,
    .units = lettersUnits,
    .orders = 3,
    .largest = WCHAR_MAX,
    .largestWeight = WCHAR_MAX,
    .characters = lettersCharacters,
    .order = lettersOrder,
    .orderLength = sizeof lettersOrder / sizeof *lettersOrder,
};
