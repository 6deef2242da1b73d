/*
 * Converts names between the character set of the process and the UTF-8 of the host. Where the
 * process can't express a character, processText writes each of its bytes as an escape of three,
 * and hostText turns these back, so the name still finds its file. Both return the full length
 * even if the text didn't fit.
 */
#include "platform/kernel/files/names.h"
#include "platform/kernel/utf8.h"
#include <algorithm>
#include <cstring>

namespace {

constexpr char ESCAPE = 0x1A;
constexpr char digits[] = "0123456789ABCDEF";

// Counts on where there is no more room.
class Buffer
{
public:
    Buffer(char* text, size_t size) : text(text), size(size) {}

    void put(const char* bytes, size_t count)
    {
        // The strict comparison keeps room for the null. After a piece that doesn't fit, later
        // ones are dropped, too, since the length has grown past the size.
        if (length + count < size)
            memcpy(text + length, bytes, count);
        length += count;
    }
    void putEscaped(const char* bytes, size_t count)
    {
        for (; count; --count, ++bytes) {
            // The byte 0xE9 becomes ESCAPE, 'E', '9'.
            const char escaped[] = {ESCAPE, digits[uint8_t(*bytes) >> 4], digits[*bytes & 0xF]};
            put(escaped, sizeof escaped);
        }
    }
    size_t finish()
    {
        if (length < size)
            text[length] = '\0';
        return length;
    }

private:
    char* text;
    size_t size, length = 0;
};

// The byte that the three of an escape stand for, else 0.
char escapedByte(const char* text)
{
    // strchr also finds the null at the end of digits, so the end of the text has to be ruled out
    // first.
    const char* const high = *text == ESCAPE && text[1] ? strchr(digits, text[1]) : nullptr;
    const char* const low = high && text[2] ? strchr(digits, text[2]) : nullptr;
    const char byte = low ? char((high - digits) << 4 | (low - digits)) : '\0';
    return byte & 0x80 || byte == ESCAPE ? byte : '\0';
}

}

bool endsInSeparator(const char* name, size_t length)
{
    return length && isSeparator(name[length - 1]) &&
           wholeCharacters(name, length - 1) == length - 1;
}

size_t hostText(const char* text, char* utf8, size_t size)
{
    Buffer buffer(utf8, size);
    if (isUtf8()) {
        buffer.put(text, strlen(text));
        return buffer.finish();
    }
    while (*text) {
        size_t length = 1;
        if (const char byte = escapedByte(text)) {
            buffer.put(&byte, 1);
            length = 3;
        } else {
            const char32_t character = readProcessCharacter(text, text[1] ? 2 : 1, &length);
            char bytes[4];
            // A byte without a known character passes unchanged and alone.
            if (character == UNKNOWN_CHARACTER)
                buffer.put(text, length = 1);
            else
                buffer.put(bytes, encodeUtf8(bytes, character));
        }
        text += length;
    }
    return buffer.finish();
}

size_t processText(const char* utf8, char* text, size_t size)
{
    Buffer buffer(text, size);
    if (isUtf8()) {
        buffer.put(utf8, strlen(utf8));
        return buffer.finish();
    }
    while (*utf8) {
        char32_t character;
        char bytes[LONGEST_CHARACTERS];
        const int taken = decodeUtf8(character, utf8, SIZE_MAX);
        // ESCAPE itself is escaped, too, or hostText could mistake it for the start of an escape.
        const size_t length =
            taken > 0 && character != ESCAPE ? writeProcessCharacter(character, bytes) : 0;
        if (length)
            buffer.put(bytes, length);
        else
            buffer.putEscaped(utf8, std::max(taken, 1));
        utf8 += std::max(taken, 1);
    }
    return buffer.finish();
}
