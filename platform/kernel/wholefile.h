#pragma once
#include <stddef.h>

// The bytes of an ordinary file with a NUL behind them, for the caller to free. Null when the file
// cannot be read or is larger than expected.
char* readWholeFile(int file, size_t largest, size_t* size);
