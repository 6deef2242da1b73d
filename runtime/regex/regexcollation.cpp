#include "runtime/regex/regexcollation.hpp"
#include <string.h>

// This byte begins a longer character in every code set that has some.
static bool hasLeadBytes() { return btowc(0xE5) == WEOF; }

// A locale without an order of its own may say nothing of characters above the bytes, yet have
// them.
static bool ordersOnlyBytes(const CollateObject& collate)
{
    return !collate.characters && collate.largest - collate.smallest < 256;
}

bool collatesByBytes(const CollateObject& collate)
{
    return ordersOnlyBytes(collate) && !hasLeadBytes();
}

WeightRange weightsOf(const CollateObject& collate)
{
    if (ordersOnlyBytes(collate))
        return {0, static_cast<uint16_t>(hasLeadBytes() ? WCHAR_MAX : 0xFF)};
    return {collate.smallestWeight, collate.largestWeight};
}

uint16_t characterWeight(const CollateObject& collate, wchar_t character)
{
    bool isListed = collate.characters && character <= collate.largest;
    return isListed ? weightIn(collate, collate.characters[character].weights, collate.orders)
                    : character;
}

uint16_t elementWeight(const CollateObject& collate, const uint8_t* text, int* length)
{
    wchar_t character = *text;
    *length = readCharacter(&character, text);
    if (*length < 1)
        *length = 1;
    if (!collate.characters || character > collate.largest)
        return character;

    auto* rest = reinterpret_cast<const char*>(text) + *length;
    const CollatingElement* element = collate.characters[character].elements;
    for (; element && element->text; ++element) {
        size_t size = strlen(element->text);
        if (strncmp(rest, element->text, size) == 0) {
            *length += size;
            return weightIn(collate, element->weights, collate.orders);
        }
    }
    return characterWeight(collate, character);
}
