/*
 * Takes each byte for the character of the same number, so characters from 0x100 on have no bytes.
 */
#include "runtime/core/localetext.hpp"

constinit NumberStyle numberStyle = {'.', "", ""};

int characterToBytes(char* bytes, uint16_t character)
{
    *bytes = static_cast<char>(character);
    return character < 0x100 ? 1 : -1;
}

int bytesToCharacter(uint16_t* character, const char* bytes, int count)
{
    if (count == 0)
        return -2;
    *character = static_cast<uint8_t>(*bytes);
    return 1;
}
