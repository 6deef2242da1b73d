// What formatted input and output need of a stream, which they hold for a whole call. Whoever
// answers false or -1 has set errno.
#pragma once
#include <stdio.h>

bool holdStream(FILE* stream);
void releaseStream(FILE* stream);

// On a stream that is held:
bool writeHeld(void* stream, const char* text, size_t length);
int readHeld(void* stream);
void pushBackHeld(void* stream, int character);
