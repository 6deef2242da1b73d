// The start of a file with the extension .XLT, which translates single bytes.
#pragma once
#include <stdint.h>

struct TranslationTable
{
    enum Kind : char { PLAIN = '1', CHECKED = '2' };
    Kind kind;
    // What follows is told by values in the table, and only when it is checked.
    uint8_t hasInvalid, invalid; // for bytes that are no character
    uint8_t countsSubstitutes;
    uint8_t substitute; // written for characters that the other code set lacks
    uint8_t missing;    // for these characters
    uint8_t unused[26];
    uint8_t output[256];
};
static_assert(sizeof(TranslationTable) == 288);
