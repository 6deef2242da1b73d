#pragma once
#include <stddef.h>

// The bytes of an ordinary file and a NUL behind them, in pages of their own: needs no heap. The
// bytes are null when the file cannot be read or is larger than expected.
struct WholeFile
{
    char* bytes;
    size_t size; // without the NUL
};
WholeFile readWholeFile(int file, size_t largest);
void freeWholeFile(const WholeFile& file);
