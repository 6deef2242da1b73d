// Finds the converter between two code sets.
#pragma once
#include <converter.h>

// Looks for a module, then for a translation table, in one directory after the other. Without
// either it joins two converters, by way of wide characters. NO_CONVERTER and errno on failure.
Converter* openConverter(const char* to, const char* from);

// The two steps of openConverter that make a converter of the run time's own.
Converter* openTable(const char* path); // null when the file is no translation table
Converter* openPair(const char* to, const char* from);
