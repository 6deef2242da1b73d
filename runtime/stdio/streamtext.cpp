// Formatted output to streams and input from them.
#include "runtime/format/narrowformat.hpp"
#include "runtime/format/scanengine.hpp"
#include "runtime/stdio/stream.hpp"
#include <errno.h>
#include <wchar.h>

// What printTo calls for each piece of output. A short write marks the stream through failStream
// with the errno it left, and the comparison with 0 turns that answer into false.
static bool write(void* stream, const char* text, size_t length)
{
    FILE* file = static_cast<FILE*>(stream);
    return writeBytes(file, text, length) == length || failStream(file, errno) == 0;
}

// This and giveBack are the input side for scanFrom, which may read one byte too many and hand it
// back.
static int read(void* stream) { return readByte(static_cast<FILE*>(stream)); }

static void giveBack(void* stream, int byte) { unreadByte(static_cast<FILE*>(stream), byte); }

// The printf functions for streams all end here. The guard is held for the whole format, so
// another thread can't write in the middle of one call's output.
static int print(FILE* stream, const char* format, va_list arguments, FloatWords words)
{
    if (!format)
        return -1;
    StreamGuard guard(stream);
    return guard ? printTo({stream, write}, format, arguments, words) : -1;
}

static int scan(FILE* stream, const char* format, va_list arguments, FloatWords words)
{
    // A missing format answers 0, as nothing was assigned, while a refused guard answers -1. In
    // print both give -1.
    if (!format)
        return 0;
    StreamGuard guard(stream);
    return guard ? scanFrom({stream, read, giveBack}, format, arguments, words) : -1;
}

int vfprintf(FILE* stream, const char* format, va_list arguments)
{
    return print(stream, format, arguments, PLAIN_FLOATS);
}

int vprintf(const char* format, va_list arguments) { return vfprintf(stdout, format, arguments); }

int _vfprintfieee(FILE* stream, const char* format, va_list arguments)
{
    // Differs from vfprintf only in the FloatWords value that goes on to printTo.
    return print(stream, format, arguments, IEEE_FLOATS);
}

int _vprintfieee(const char* format, va_list arguments)
{
    return _vfprintfieee(stdout, format, arguments);
}

int vfwprintf(FILE* stream, const wchar_t* format, va_list arguments)
{
    // The temporary NarrowFormat lives until the full expression ends, so the narrow text is there
    // for all of print. Keeping a pointer to it beyond this statement would not work.
    return print(stream, NarrowFormat(format), arguments, PLAIN_FLOATS);
}

int vwprintf(const wchar_t* format, va_list arguments)
{
    return vfwprintf(stdout, format, arguments);
}

// Passes the arguments behind the format on to the call.
#define WITH_ARGUMENTS(call)                                                                       \
    va_list arguments;                                                                             \
    va_start(arguments, format);                                                                   \
    int result = call;                                                                             \
    va_end(arguments);                                                                             \
    return result;

int fprintf(FILE* stream, const char* format, ...)
{
    // The macro declares arguments and result and returns, so it must be the whole body, and the
    // parameter before the dots must be called format. The call runs between va_start and va_end.
    WITH_ARGUMENTS(vfprintf(stream, format, arguments))
}

int printf(const char* format, ...) { WITH_ARGUMENTS(vprintf(format, arguments)) }

int _fprintfieee(FILE* stream, const char* format, ...)
{
    WITH_ARGUMENTS(_vfprintfieee(stream, format, arguments))
}

int _printfieee(const char* format, ...) { WITH_ARGUMENTS(_vprintfieee(format, arguments)) }

int fwprintf(FILE* stream, const wchar_t* format, ...)
{
    WITH_ARGUMENTS(vfwprintf(stream, format, arguments))
}

int wprintf(const wchar_t* format, ...) { WITH_ARGUMENTS(vwprintf(format, arguments)) }

int fscanf(FILE* stream, const char* format, ...)
{
    // The scanf functions call scan directly, without a va_list function between as for output.
    WITH_ARGUMENTS(scan(stream, format, arguments, PLAIN_FLOATS))
}

int scanf(const char* format, ...) { WITH_ARGUMENTS(scan(stdin, format, arguments, PLAIN_FLOATS)) }

int _fscanfieee(FILE* stream, const char* format, ...)
{
    WITH_ARGUMENTS(scan(stream, format, arguments, IEEE_FLOATS))
}

int _scanfieee(const char* format, ...)
{
    WITH_ARGUMENTS(scan(stdin, format, arguments, IEEE_FLOATS))
}

int fwscanf(FILE* stream, const wchar_t* format, ...)
{
    // Here too the narrowed format lasts until scan has returned, as it is part of the same
    // expression.
    WITH_ARGUMENTS(scan(stream, NarrowFormat(format), arguments, PLAIN_FLOATS))
}

int wscanf(const wchar_t* format, ...)
{
    WITH_ARGUMENTS(scan(stdin, NarrowFormat(format), arguments, PLAIN_FLOATS))
}
