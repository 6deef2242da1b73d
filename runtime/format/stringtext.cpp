// Formatted output to strings and input from them.
#include "runtime/format/printengine.hpp"
#include "runtime/format/scanengine.hpp"
#include <stdint.h>
#include <stdio.h>

_RT_BEGIN
// For the libraries above, which never write to a buffer without its size.
int snprintf(char* buffer, size_t size, const char* format, ...) _RT(snprintf);
int vsnprintf(char* buffer, size_t size, const char* format, va_list arguments) _RT(vsnprintf);
_RT_END

// The caller answers for the buffer's size.
static constexpr size_t UNKNOWN_SIZE = SIZE_MAX;

// The engine gets SIZE_MAX as the size, so no limit cuts the text short: the buffer must hold the
// whole of it and the NUL.
int vsprintf(char* buffer, const char* format, va_list arguments)
{
    return printToText(buffer, UNKNOWN_SIZE, format, arguments, PLAIN_FLOATS);
}

int _vsprintfieee(char* buffer, const char* format, va_list arguments)
{
    return printToText(buffer, UNKNOWN_SIZE, format, arguments, IEEE_FLOATS);
}

// With a size of 0 there is no place even for the NUL. The text then goes to a one-byte array of
// its own, so the length is still worked out while buffer stays untouched and may be null.
int vsnprintf(char* buffer, size_t size, const char* format, va_list arguments)
{
    char nothing[1];
    return size > 0 ? printToText(buffer, size, format, arguments, PLAIN_FLOATS)
                    : printToText(nothing, sizeof nothing, format, arguments, PLAIN_FLOATS);
}

int sprintf(char* buffer, const char* format, ...)
{
    va_list arguments;
    va_start(arguments, format);
    // The length is kept in a variable because va_end has to run after the arguments were read and
    // before the return.
    int length = vsprintf(buffer, format, arguments);
    va_end(arguments);
    return length;
}

int _sprintfieee(char* buffer, const char* format, ...)
{
    va_list arguments;
    va_start(arguments, format);
    int length = _vsprintfieee(buffer, format, arguments);
    va_end(arguments);
    return length;
}

int snprintf(char* buffer, size_t size, const char* format, ...)
{
    va_list arguments;
    va_start(arguments, format);
    int length = vsnprintf(buffer, size, format, arguments);
    va_end(arguments);
    return length;
}

int sscanf(const char* text, const char* format, ...)
{
    va_list arguments;
    va_start(arguments, format);
    // The arguments are pointers to store through. "%d %d" on "7 x" stores 7 and answers 1, since
    // x cannot begin a number.
    int count = scanText(text, format, arguments, PLAIN_FLOATS);
    va_end(arguments);
    return count;
}

int _sscanfieee(const char* text, const char* format, ...)
{
    va_list arguments;
    va_start(arguments, format);
    // Differs from sscanf only in the set of words for floats that the engine is given.
    int count = scanText(text, format, arguments, IEEE_FLOATS);
    va_end(arguments);
    return count;
}
