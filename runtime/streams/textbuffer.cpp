// Texts that live in one buffer, until it is full and begins anew.
#include "runtime/core/messages.hpp"
#include "runtime/format/printengine.hpp"
#include <stdarg.h>
#include <stdlib.h>
#include <stream.h>
#include <string.h>

enum { BUFFER_SIZE = 1024, WIDEST = 256, LEAST_ROOM_TO_FORMAT = 256 };

static constinit char texts[BUFFER_SIZE] = {};
static constinit int used = 0;

[[noreturn]] static void refuse()
{
    printMessage(MESSAGE_TEXT_TOO_LONG);
    abort();
}

// Room for so many characters and a NUL, which is there already.
static char* take(size_t length)
{
    if (length >= BUFFER_SIZE)
        refuse();
    if (length >= static_cast<size_t>(BUFFER_SIZE - used))
        used = 0;
    char* text = texts + used;
    used += static_cast<int>(length) + 1;
    text[length] = '\0';
    return text;
}

static char* alignRight(const char* text, int length, int width)
{
    char* field = take(width);
    int blanks = width > length ? width - length : 0;
    memset(field, ' ', blanks);
    memcpy(field + blanks, text + length - (width - blanks), width - blanks);
    return field;
}

static char* number(bool isNegative, unsigned long magnitude, int base, int width)
{
    char digits[24];
    char* end = digits + sizeof digits;
    char* first = end;
    do
        *--first = "0123456789abcdef"[magnitude % base];
    while (magnitude /= base);
    int length = static_cast<int>(end - first);
    if (width <= 0 || width > WIDEST)
        width = length + isNegative;
    if (isNegative && width > length) {
        *--first = '-';
        ++length;
    }
    return alignRight(first, length, width);
}

char* dec(long value, int width)
{
    unsigned long bits = value;
    return number(value < 0, value < 0 ? -bits : bits, 10, width);
}
char* oct(unsigned long value, int width) { return number(false, value, 8, width); }
char* hex(unsigned long value, int width) { return number(false, value, 16, width); }

char* chr(int character, int width)
{
    char shown = character < 0 || character > 127 ? ' ' : static_cast<char>(character);
    return alignRight(&shown, 1, width < 1 || width > WIDEST ? 1 : width);
}

char* str(const char* text, int width)
{
    size_t length = strlen(text);
    if (length >= BUFFER_SIZE)
        refuse();
    int whole = static_cast<int>(length);
    return alignRight(text, whole, width > whole && width <= WIDEST ? width : whole);
}

char* form(const char* format, ...)
{
    if (BUFFER_SIZE - used < LEAST_ROOM_TO_FORMAT)
        used = 0;
    for (;;) {
        int room = BUFFER_SIZE - used;
        va_list arguments;
        va_start(arguments, format);
        int length = printToText(texts + used, room, format, arguments, PLAIN_FLOATS);
        va_end(arguments);
        if (length < room)
            return take(length < 0 ? 0 : length);
        if (used == 0)
            refuse();
        used = 0;
    }
}
