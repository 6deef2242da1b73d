// Formatted output to any place that takes runs of characters.
//
//   static bool send(void* stream, const char* text, size_t length) { ... }
//   int vfprintf(FILE* stream, const char* format, va_list arguments)
//   {
//       return printTo(stream, send, format, arguments, PLAIN_FLOATS);
//   }
#pragma once
#include <stdarg.h>
#include <stddef.h>

enum FloatWords {
    PLAIN_FLOATS, // the entries with plain names
    IEEE_FLOATS   // the entries with "ieee" in their name: %F, and infinities and NaNs when reading
};

// Takes all of the text, or answers false, which ends the call with -1.
using TextWriter = bool (*)(void* where, const char* text, size_t length);

// Answers the number of characters, or a negative value. Text goes out in pieces of up to 512
// characters, the last one before this returns. Takes no lock and sets no errno for the writer.
int printTo(void* where, TextWriter write, const char* format, va_list arguments, FloatWords words);

// Writes at most size bytes, the last one a NUL, and answers the length of the whole text.
int printToText(char* buffer, size_t size, const char* format, va_list arguments, FloatWords words);
