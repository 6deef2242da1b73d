// Formatted output to any place that takes runs of characters.
//
//   static bool send(void* stream, const char* text, size_t length) { ... }
//   int vfprintf(FILE* stream, const char* format, va_list arguments)
//   {
//       return printTo({stream, send}, format, arguments, PLAIN_FLOATS);
//   }
#pragma once
#include <stdarg.h>
#include <stddef.h>

enum FloatWords {
    PLAIN_FLOATS, // the entries with plain names
    IEEE_FLOATS   // the entries with "ieee" in their name: %F, and infinities and NaNs when reading
};

// What %n and the scanning conversions do with their pointers.
inline void storeInteger(void* place, char lengthModifier, long value)
{
    if (lengthModifier == 'b')
        *static_cast<signed char*>(place) = static_cast<signed char>(value);
    else if (lengthModifier == 'h')
        *static_cast<short*>(place) = static_cast<short>(value);
    else if (lengthModifier == 'l')
        *static_cast<long*>(place) = value;
    else
        *static_cast<int*>(place) = static_cast<int>(value);
}

struct TextTarget
{
    void* where;
    // Takes all of the text, or answers false, which ends the call with -1.
    bool (*write)(void* where, const char* text, size_t length);
    // What %n stores, where that is not the number of bytes written.
    size_t (*position)(void* where) = nullptr;
};

// Answers the number of bytes written, or a negative value. Short texts go out together, the last
// before this returns. Takes no lock and sets no errno.
int printTo(const TextTarget& target, const char* format, va_list arguments, FloatWords words);

// Writes at most size bytes, at least 1, the last one a NUL, and answers the length of the whole
// text.
int printToText(char* buffer, size_t size, const char* format, va_list arguments, FloatWords words);
