// Formatted input from any place that gives characters and takes one back.
//
//   int vfscanf(FILE* stream, const char* format, va_list arguments)
//   {
//       return scanFrom({stream, readByte, pushBack}, format, arguments, PLAIN_FLOATS);
//   }
#pragma once
#include "runtime/format/printengine.hpp"

struct CharacterSource
{
    void* where;
    int (*get)(void* where);                      // 0 to 255, or -1 at the end or after an error
    void (*giveBack)(void* where, int character); // the one just read; never -1, never two in a row
    // What %n stores, where that is not the number of bytes read.
    size_t (*position)(void* where) = nullptr;
};

// Answers the number of fields stored, or -1 when the input ends before the first. Takes no lock.
int scanFrom(const CharacterSource& source, const char* format, va_list arguments,
             FloatWords words);
int scanText(const char* text, const char* format, va_list arguments, FloatWords words);
