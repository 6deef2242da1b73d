// What makes converters: modules and tables that were found, and pairs where there are none. They
// stay, so while LOCPATH stays the same nobody needs to look in all directories again.
#pragma once
#include <converter.h>

Converter* findKnownModule(const char* conversion); // null when there is none
void keepKnownModule(const char* conversion, Converter* object);
