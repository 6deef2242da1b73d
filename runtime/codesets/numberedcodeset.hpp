// The file ccsid.tbl: this header, the code sets by their numbers, and again by their names, where
// one may have several.
#pragma once
#include <stdint.h>

struct CodeSetNumbersHeader
{
    uint32_t unused[6];
    uint32_t nameCount, numberCount;
};

struct NumberedCodeSet
{
    char name[12]; // filled up with zeros
    uint32_t number;
};
