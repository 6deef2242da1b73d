// Finds the converter between two code sets.
#pragma once
#include <converter.h>

// Looks for a module, then for a translation table, in one directory after the other. Without
// either it joins two converters, by way of wide characters. NO_CONVERTER and errno on failure.
Converter* openConverter(const char* to, const char* from);

// The run time's own converters. Null when the file is no translation table; what is read there
// makes converters like those of a module.
Converter* readTable(const char* path);
Converter* openPair(Converter* object, const char* to, const char* from);
