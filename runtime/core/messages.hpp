// The texts that the run time writes itself.
#pragma once
#include <stddef.h>

enum MessageNumber : int {
    MESSAGE_TEXT_TOO_LONG = 91,
    MESSAGE_INTERNAL_ERROR = 99,
    MESSAGE_START_FAILED = 100,
    MESSAGE_ASSERTION = 101,
    MESSAGE_JUMP_FAILED = 122,
    MESSAGE_UNCAUGHT_EXCEPTION = 146,
};

// Writes a message and a line end to the message handle.
void printMessage(int number, const char* const* inserts = nullptr, size_t insertCount = 0);
template <class... Texts>
void printMessage(int number, const char* first, const Texts&... others)
{
    const char* inserts[] = {first, others...};
    printMessage(number, inserts, 1 + sizeof...(others));
}
void printText(const char* text);
// Without the line end. Answers how many characters that were.
size_t printMessageStart(int number);

// For bookkeeping that cannot go on: message 99 with the function's name and a line, exit code 99.
[[noreturn]] void internalError(const char* function, int line);
