// The texts that the run time writes itself.
#pragma once
#include <stddef.h>

// Writes a message and a line end to the message handle.
void printMessage(int number, const char* const* inserts = nullptr, size_t insertCount = 0);

// For bookkeeping that cannot go on: message 99 with the function's name and a line, exit code 99.
[[noreturn]] void internalError(const char* function, int line);
