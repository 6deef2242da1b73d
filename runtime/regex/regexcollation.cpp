#include "runtime/regex/regexcollation.hpp"

uint16_t characterWeight(const CollateObject& collate, wchar_t character)
{
    bool isListed = collate.characters && character <= collate.largest;
    return isListed ? collate.characters[character].weights[collate.orders] : character;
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
            return element->value;
        }
    }
    return characterWeight(collate, character);
}
