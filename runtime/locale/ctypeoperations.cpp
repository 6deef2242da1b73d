/*
 * Looks up classes and case in the tables of a given ctype object. Each lookup tries the object's
 * blocks first and falls back to its byte table, which covers characters up to 0xFF only. Classes
 * are bits, so a name is turned into a mask once and then tested against a character's bits.
 */
#include "runtime/locale/ctypeoperations.hpp"
#include <string.h>

// The place of a wide character in the blocks, or 0 when it is in none.
static int placeOf(const uint8_t* index, wint_t character)
{
    if (!index || character > WCHAR_MAX)
        return 0;
    int block = index[character >> 8];
    // If the index has block 2 for high byte 0x03, the character 0x0391 lies at 0x291. Blocks
    // count from 1, which leaves 0 free to mean none.
    return block ? block << 8 | (character & 0xFF) : 0;
}

unsigned classesOf(const CtypeObject* ctype, wint_t character)
{
    if (int place = placeOf(ctype->classIndex, character))
        return ctype->masks[place];
    if (character > 0xFF)
        return 0;
    unsigned more = ctype->moreByteClasses ? ctype->moreByteClasses[character] : 0;
    // The second table's classes take the bits from 16 up, out of the way of the first's.
    return ctype->byteClasses[character] | more << 16;
}

wint_t upperOf(const CtypeObject* ctype, wint_t character)
{
    if (int place = placeOf(ctype->upperIndex, character))
        return ctype->upper[place];
    // byteClasses must be laid out like ByteTable: 'a' is 97, and 97 + 257 = 354 holds 'A'.
    // Characters beyond a byte stay as they are.
    return character <= 0xFF ? ctype->byteClasses[character + 257] : character;
}

wint_t lowerOf(const CtypeObject* ctype, wint_t character)
{
    if (int place = placeOf(ctype->lowerIndex, character))
        return ctype->lower[place];
    return character <= 0xFF ? ctype->byteClasses[character + 514] : character;
}

const CharacterClass* findClass(const CtypeObject* ctype, const char* name)
{
    for (int i = 0; i < ctype->classCount; ++i)
        if (strcmp(ctype->classes[i].name, name) == 0)
            return &ctype->classes[i];
    return nullptr;
}

wctype_t classNamed(const CtypeObject* ctype, const char* name)
{
    const CharacterClass* found = findClass(ctype, name);
    // A mask of 0 has no bits, so isInClass then answers 0 for every character.
    return found ? found->mask : 0;
}

int isInClass(const CtypeObject* ctype, wint_t character, wctype_t mask)
{
    return classesOf(ctype, character) & mask;
}
