// Collating elements as regular expressions see them: by the weight that orders and identifies
// them.
#pragma once
#include "runtime/regex/regexcharacters.hpp"
#include <localeobjects.h>

struct WeightRange
{
    uint16_t smallest, largest;
};

// Whether bytes serve as well as weights.
bool collatesByBytes(const CollateObject& collate);
WeightRange weightsOf(const CollateObject& collate);
inline uint16_t weightIn(const CollateObject& collate, const CollatingWeights& weights, int order)
{
    return collate.orders > 1 ? weights.many[order] : weights.few[order];
}
uint16_t characterWeight(const CollateObject& collate, wchar_t character);
// The element that a text begins with; its bytes are counted.
uint16_t elementWeight(const CollateObject& collate, const uint8_t* text, int* length);
