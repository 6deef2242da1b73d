// What a program in a classic code page writes to a terminal, and what is typed there for it.
// Terminals speak UTF-8.
#pragma once
#include "platform/kernel/errors.h"
#include <stddef.h>
#include <sys/types.h>

bool isForeignTerminal(int file); // in such a program

using WriteBytes = ReturnCode (*)(uint32_t file, const void* bytes, size_t size, size_t* count);
ReturnCode writeToTerminal(uint32_t file, const char* text, size_t size, size_t* count,
                           WriteBytes write);

using ReadBytes = ssize_t (*)(int file, void* bytes, size_t size);
ssize_t readFromTerminal(int file, char* text, size_t size, ReadBytes read);

// As the process has it, in at most two bytes: a similar one or "?" for what its code page lacks.
size_t typedCharacter(char32_t character, char* bytes);
