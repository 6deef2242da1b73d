// Collating elements as regular expressions see them: by the weight that orders and identifies
// them.
#pragma once
#include "runtime/regex/regexlocale.hpp"

// Whether bytes serve as well as weights.
inline bool collatesByBytes(const CollateObject& collate)
{
    return !collate.characters && collate.largest - collate.smallest < 256;
}

uint16_t characterWeight(const CollateObject& collate, wchar_t character);
// The element that a text begins with; its bytes are counted.
uint16_t elementWeight(const CollateObject& collate, const uint8_t* text, int* length);
