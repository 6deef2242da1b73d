// The character after the "~" in a text, which its item or control answers to. Two "~" are one
// character of the text.
#pragma once
#include <stdint.h>

// The character is a code point, in upper or lower case.
bool hasMnemonic(const char* text, uint32_t character);
