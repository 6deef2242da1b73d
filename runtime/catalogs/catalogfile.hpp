// The file of a message catalogue, in little-endian numbers: a header, then for each set its number
// and how many messages it has, and for each of these the number, the length of the text and where
// it is. An offset of 0 marks a message that is absent. Texts end in a NUL.
#pragma once
#include <stdint.h>

struct CatalogHeader
{
    static constexpr uint32_t MAGIC = 505;
    uint32_t magic;
    uint16_t setCount;
    uint16_t highestSet;
    uint8_t unused[20];
};

struct CatalogSet
{
    uint16_t number;
    uint16_t messageCount;
};

struct CatalogMessage
{
    uint16_t number;
    uint16_t length;
    uint32_t offset;
};
