#pragma once
#include <wctype.h>

// Classes of our own beside those of ctype.h.
enum : unsigned {
    NO_COLUMNS = 0x10000,  // drawn over the character before
    TWO_COLUMNS = 0x20000, // as wide as two Latin letters
};

unsigned unicodeClassesOf(wchar_t character);
