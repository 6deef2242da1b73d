/*
 * Converts between the process's code page and a terminal's UTF-8, in both directions. Writing
 * collects converted characters in a small block and hands it to the caller's write function;
 * reading converts in place in the caller's buffer. When a two-byte character is split between
 * calls, its odd byte waits in an atomic that the whole process shares, one for each direction.
 */
#include "platform/kernel/system/terminaltext.h"
#include "platform/kernel/system.h"
#include "platform/kernel/utf8.h"
#include <algorithm>
#include <atomic>
#include <cstring>
#include <unistd.h>

bool isForeignTerminal(int file) { return !isUtf8() && isatty(file); }

// The first byte of a character whose second comes with the next text.
static constinit std::atomic<char> firstByte = 0;

// The count is in bytes of the caller's text, not of the UTF-8 that was sent.
ReturnCode writeToTerminal(uint32_t file, const char* text, size_t size, size_t* count,
                           WriteBytes write)
{
    *count = 0;
    char joined[2] = {firstByte.exchange(0)};
    while (*count < size) {
        char utf8[512];
        size_t used = 0, taken = *count;
        // A character takes up to four bytes in UTF-8, so a block ends while there is still room
        // for one.
        while (taken < size && used + 4 <= sizeof utf8) {
            const bool isJoined = joined[0];
            joined[1] = text[taken];
            const size_t left = isJoined ? 2 : size - taken;
            size_t length;
            const char32_t character =
                readProcessCharacter(isJoined ? joined : text + taken, left, &length);
            joined[0] = 0;
            // A kept byte is not part of this text: a joined pair of length 2 takes one byte from
            // it, and length 1 takes none, so that the byte is read again by itself.
            taken += length - isJoined;
            if (character == UNKNOWN_CHARACTER && left == 1)
                firstByte = text[taken - 1];
            else
                used += encodeUtf8(utf8 + used, character);
        }
        size_t written;
        // Nothing is written when the text was only a first byte. An error after an earlier block
        // is reported as success with the smaller count.
        if (const ReturnCode code = used ? write(file, utf8, used, &written) : NO_ERROR)
            return *count ? ReturnCode{NO_ERROR} : code;
        *count = taken;
    }
    return NO_ERROR;
}

size_t typedCharacter(char32_t character, char* bytes)
{
    char similar[LONGEST_CHARACTERS];
    if (const size_t length = writeProcessCharacter(character, bytes))
        return length;
    *bytes = writeSimilarCharacters(character, similar) == 1 ? *similar : '?';
    return 1;
}

// The second byte of a character that had room for the first.
static constinit std::atomic<char> secondByte = 0;

// Characters never grow, so that they can be converted where they were read.
ssize_t readFromTerminal(int file, char* text, size_t size, ReadBytes read)
{
    if (!size)
        return 0;
    // Given out without a read, which could block although a byte is ready.
    if (const char second = secondByte.exchange(0)) {
        *text = second;
        return 1;
    }
    const ssize_t got = read(file, text, size);
    size_t length = 0;
    for (ssize_t taken = 0; taken < got;) {
        char whole[4] = {}, bytes[2];
        size_t known = std::min<size_t>(got - taken, sizeof whole);
        memcpy(whole, text + taken, known);
        char32_t character;
        int count;
        // The rest of a character that was cut is there already.
        while ((count = decodeUtf8(character, whole, known)) == INCOMPLETE_CHARACTER &&
               read(file, whole + known, 1) == 1)
            ++known;
        // A malformed byte is skipped alone, so the loop moves on.
        taken += std::max(count, 1);
        const size_t converted = typedCharacter(count > 0 ? character : UNKNOWN_CHARACTER, bytes);
        text[length++] = bytes[0];
        // With size 1, a character of two bytes gives the first now and the second at the next
        // call.
        if (converted == 2 && length < size)
            text[length++] = bytes[1];
        else if (converted == 2)
            secondByte = bytes[1];
    }
    return got > 0 ? static_cast<ssize_t>(length) : got;
}
