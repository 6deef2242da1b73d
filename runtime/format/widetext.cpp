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
    // One place is held back for the closing zero, so size must be at least 1; printWide turns 0
    // away beforehand.
    WideWriter(wchar_t* buffer, size_t size) : begin(buffer), next(buffer), end(buffer + size - 1)
    {}

    static bool write(void* writer, const char* text, size_t length)
    {
        return static_cast<WideWriter*>(writer)->add(text, length);
    }
    // Counts whole characters, including those that found no room. One that takes two places
    // counts once.
    static size_t position(void* writer) { return static_cast<WideWriter*>(writer)->count; }

    int finish()
    {
        *next = 0;
        // Bytes still pending mean that the text broke off inside a character. Otherwise the
        // answer is the number of places stored, without the closing zero.
        return pending > 0 ? -1 : static_cast<int>(next - begin);
    }

private:
    // The engine may split a character between two calls, so its bytes gather in the object until
    // bytesToPlaces can convert them. On -2 the loop waits for another byte; on -1 it gives up,
    // which the engine sees as a failed write.
    bool add(const char* text, size_t length)
    {
        for (; length > 0; --length) {
            wchar_t places[2];
            bytes[pending++] = *text++;
            int needed = bytesToPlaces(places, bytes, pending);
            if (needed == -1)
                return false;
            if (needed == -2)
                continue;
            pending = 0;
            ++count;
            // Moving end down closes the buffer for good, so that no later, shorter character
            // slips in behind a gap. With size 4 and two places filled, a character of two places
            // does not fit in the one left; a following one-place character is then dropped too.
            if (end - next < needed) {
                end = next;
                continue;
            }
            *next++ = places[0];
            if (needed == 2)
                *next++ = places[1];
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
    explicit WideReader(const wchar_t* text) : begin(text), current(text), next(text) {}

    static int get(void* reader) { return static_cast<WideReader*>(reader)->getByte(); }
    // Stepping back is enough, because bytes are replaced only when the next get finds them used
    // up. The byte just read is therefore still there, even if it was the last of its character.
    static void giveBack(void* reader, int) { --static_cast<WideReader*>(reader)->at; }
    static size_t position(void* reader)
    {
        const WideReader* self = static_cast<WideReader*>(reader);
        // Counts places of the wide text. A character with bytes left to read counts as unread:
        // after "ab" is read and b given back, at is 0 and length 1, so the answer is 1.
        return (self->at < self->length ? self->current : self->next) - self->begin;
    }

    bool failed = false; // at a character without bytes

private:
    int getByte()
    {
        if (at == length) {
            // next stays at the closing zero, so further calls answer -1 again.
            if (*next == 0)
                return -1;
            current = next;
            length = takeBytes(bytes, next);
            at = 0;
            failed = length < 0;
            if (failed) {
                // Keeps at equal to length, so the negative result is not taken for a number of
                // bytes.
                length = 0;
                return -1;
            }
        }
        return static_cast<unsigned char>(bytes[at++]);
    }

    const wchar_t* begin;
    const wchar_t* current; // the character that the bytes are of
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
    // Must come before the writer is made: with a size of 0 its end would lie in front of the
    // buffer.
    if (!format || !buffer || size == 0)
        return -1;
    WideWriter writer(buffer, size);
    int length =
        printTo({&writer, WideWriter::write, WideWriter::position}, format, arguments, words);
    // Called even if the engine failed, so that the buffer gets its closing zero in either case.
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
    // A character that could not be converted outweighs the count. Fields stored before it keep
    // their new values although the answer is -1.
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
    // The answer is the number of places stored, not the length that the full text would have had
    // as with snprintf.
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
    // "%d%n" on "12 ab" stores 12 and then 2: the blank that ended the number was given back and
    // does not count.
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
