// Formatted output to wide strings and input from them. The engines know bytes only, so characters
// are converted on their way.
#include "runtime/format/narrowformat.hpp"
#include "runtime/format/scanengine.hpp"
#include <wchar.h>

namespace {

// Stores characters as their bytes arrive, and passes over those that find no room.
class WideWriter
{
public:
    WideWriter(wchar_t* buffer, size_t size) : begin(buffer), next(buffer), end(buffer + size - 1)
    {}

    static bool write(void* writer, const char* text, size_t length)
    {
        return static_cast<WideWriter*>(writer)->add(text, length);
    }
    static size_t position(void* writer) { return static_cast<WideWriter*>(writer)->count; }

    int finish()
    {
        *next = 0;
        return pending > 0 ? -1 : static_cast<int>(next - begin);
    }

private:
    bool add(const char* text, size_t length)
    {
        for (; length > 0; --length) {
            uint16_t character;
            bytes[pending++] = *text++;
            int size = bytesToCharacter(&character, bytes, pending);
            if (size == -1)
                return false;
            if (size == -2)
                continue;
            pending = 0;
            ++count;
            if (next != end)
                *next++ = character;
        }
        return true;
    }

    wchar_t* begin;
    wchar_t* next;
    wchar_t* end; // where the last character goes
    size_t count = 0;
    char bytes[LONGEST_CHARACTER];
    int pending = 0;
};

// Gives the bytes of one character after the other.
class WideReader
{
public:
    explicit WideReader(const wchar_t* text) : begin(text), next(text) {}

    static int get(void* reader) { return static_cast<WideReader*>(reader)->getByte(); }
    static void giveBack(void* reader, int) { --static_cast<WideReader*>(reader)->at; }
    static size_t position(void* reader)
    {
        const WideReader* self = static_cast<WideReader*>(reader);
        return static_cast<size_t>(self->next - self->begin) - (self->at < self->length);
    }

    bool failed = false; // at a character without bytes

private:
    int getByte()
    {
        if (at == length) {
            if (*next == 0)
                return -1;
            length = characterToBytes(bytes, *next);
            failed = length < 0;
            if (failed) {
                length = at = 0;
                return -1;
            }
            at = 0;
            ++next;
        }
        return static_cast<unsigned char>(bytes[at++]);
    }

    const wchar_t* begin;
    const wchar_t* next;
    char bytes[LONGEST_CHARACTER];
    int length = 0;
    int at = 0;
};

}

static int printWide(wchar_t* buffer, size_t size, const wchar_t* wideFormat, va_list arguments,
                     FloatWords words)
{
    NarrowFormat format(wideFormat);
    if (!format || !buffer || size == 0)
        return -1;
    WideWriter writer(buffer, size);
    int length =
        printTo({&writer, WideWriter::write, WideWriter::position}, format, arguments, words);
    int stored = writer.finish();
    return length == -1 ? -1 : stored; // a character without bytes is left out
}

static int scanWide(const wchar_t* text, const wchar_t* wideFormat, va_list arguments,
                    FloatWords words)
{
    NarrowFormat format(wideFormat);
    if (!format || !text)
        return -1;
    WideReader reader(text);
    int count = scanFrom({&reader, WideReader::get, WideReader::giveBack, WideReader::position},
                         format, arguments, words);
    return reader.failed ? -1 : count;
}

int vswprintf(wchar_t* buffer, size_t size, const wchar_t* format, va_list arguments)
{
    return printWide(buffer, size, format, arguments, PLAIN_FLOATS);
}

int _vswprintfieee(wchar_t* buffer, size_t size, const wchar_t* format, va_list arguments)
{
    return printWide(buffer, size, format, arguments, IEEE_FLOATS);
}

int swprintf(wchar_t* buffer, size_t size, const wchar_t* format, ...)
{
    va_list arguments;
    va_start(arguments, format);
    int length = printWide(buffer, size, format, arguments, PLAIN_FLOATS);
    va_end(arguments);
    return length;
}

int _swprintfieee(wchar_t* buffer, size_t size, const wchar_t* format, ...)
{
    va_list arguments;
    va_start(arguments, format);
    int length = printWide(buffer, size, format, arguments, IEEE_FLOATS);
    va_end(arguments);
    return length;
}

int swscanf(const wchar_t* text, const wchar_t* format, ...)
{
    va_list arguments;
    va_start(arguments, format);
    int count = scanWide(text, format, arguments, PLAIN_FLOATS);
    va_end(arguments);
    return count;
}

int _swscanfieee(const wchar_t* text, const wchar_t* format, ...)
{
    va_list arguments;
    va_start(arguments, format);
    int count = scanWide(text, format, arguments, IEEE_FLOATS);
    va_end(arguments);
    return count;
}
