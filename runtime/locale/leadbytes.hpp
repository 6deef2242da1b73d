#pragma once
#include "runtime/core/crtglobaldata.hpp"

// Whether a byte begins a character of two bytes in the process's code page.
inline bool isLeadByte(uint8_t byte)
{
    const uint8_t* range = crtGlobal.leadByteRanges;
    for (; range && *range; range += 2)
        if (byte >= range[0] && byte <= range[1])
            return true;
    return false;
}
