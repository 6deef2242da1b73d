#pragma once
#include "runtime/core/localetext.hpp"
#include <stdlib.h>

// A wide format as bytes; null when it has a character without any, or memory is short.
class NarrowFormat
{
public:
    explicit NarrowFormat(const wchar_t* format)
    {
        size_t length = 0;
        while (format && format[length] != 0)
            ++length;
        bytes = format ? static_cast<char*>(malloc(length * LONGEST_CHARACTER + 1)) : nullptr;
        char* to = bytes;
        while (bytes && *format) {
            int size = takeBytes(to, format);
            if (size < 0) {
                free(bytes);
                bytes = nullptr;
            } else {
                to += size;
            }
        }
        if (bytes)
            *to = '\0';
    }
    ~NarrowFormat() { free(bytes); }
    NarrowFormat(const NarrowFormat&) = delete;
    operator const char*() const { return bytes; }

private:
    char* bytes;
};
