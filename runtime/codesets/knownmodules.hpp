// The converter modules that were found. They stay loaded, so while LOCPATH stays the same nobody
// needs to look for them in all directories again.
#pragma once
#include <converter.h>

Converter* findKnownModule(const char* conversion); // null when there is none
void keepKnownModule(const char* conversion, Converter* object);
