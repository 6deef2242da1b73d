/*
 * Turns the bytes that a terminal sends into keys and lines, and writes text to it. readByte waits
 * for input, readKey makes keys of escape sequences and of characters beyond ASCII, and the Kbd
 * calls use it after enterKeyMode. What was read too far waits in earlyByte and earlyKey, which
 * the next read empties before it asks the terminal.
 */
#include "platform/kernel/base/hosterrors.h"
#include "platform/kernel/files.h"
#include "platform/kernel/system.h"
#include "platform/kernel/system/terminaltext.h"
#include "platform/kernel/threads/blockingcall.h"
#include "platform/kernel/threads/terminal.h"
#include "platform/kernel/utf8.h"
#include <poll.h>
#include <unistd.h>

enum : uint8_t { BACKSPACE = 8, ENTER = 13, ESCAPE = 27, DELETE = 127 };
enum { FOR_EVER = -1, WITHIN_SEQUENCE = 50 }; // milliseconds

// Scan codes of the keys that send an escape sequence, by its last letter or by its number.
struct SequenceKey
{
    char letter;
    // The number counts only for '~'; sequences with another last letter are known by that alone.
    uint8_t number, scanCode;
};
static constexpr SequenceKey sequenceKeys[] = {
    {'A', 0, 0x48},  {'B', 0, 0x50},  {'C', 0, 0x4D},  {'D', 0, 0x4B},  {'H', 0, 0x47},
    {'F', 0, 0x4F},  {'P', 0, 0x3B},  {'Q', 0, 0x3C},  {'R', 0, 0x3D},  {'S', 0, 0x3E},
    {'~', 1, 0x47},  {'~', 2, 0x52},  {'~', 3, 0x53},  {'~', 4, 0x4F},  {'~', 5, 0x49},
    {'~', 6, 0x51},  {'~', 11, 0x3B}, {'~', 12, 0x3C}, {'~', 13, 0x3D}, {'~', 14, 0x3E},
    {'~', 15, 0x3F}, {'~', 17, 0x40}, {'~', 18, 0x41}, {'~', 19, 0x42}, {'~', 20, 0x43},
    {'~', 21, 0x44}, {'~', 23, 0x85}, {'~', 24, 0x86},
};

// A byte, or a whole key, that was read too early.
static int earlyByte = -1;
// A status of 0 means that none waits, since each key that is read has KEY_COMPLETE.
static KeyRecord earlyKey;

static ReturnCode readByte(int timeout, uint8_t* byte)
{
    if (earlyByte >= 0) {
        *byte = earlyByte;
        earlyByte = -1;
        return NO_ERROR;
    }
    pollfd input = {terminal().input, POLLIN, 0};
    int ready = blockingCall([&] { return poll(&input, 1, timeout); });
    if (ready < 0)
        return lastHostError();
    if (ready == 0)
        return ERROR_TIMEOUT;
    // The end of the input, where read answers 0, is a read fault too; KbdStringIn relies on that.
    return read(input.fd, byte, 1) == 1 ? NO_ERROR : ERROR_READ_FAULT;
}

// The scan code of a sequence whose escape character has been read, or 0.
static uint8_t readSequence()
{
    uint8_t byte;
    if (readByte(WITHIN_SEQUENCE, &byte) != NO_ERROR)
        return 0;
    if (byte != '[' && byte != 'O') {
        // Escape and then another key are two keys, so this byte is kept for the next call.
        earlyByte = byte;
        return 0;
    }
    unsigned number = 0;
    bool isFirst = true;
    while (readByte(WITHIN_SEQUENCE, &byte) == NO_ERROR && byte < '@') {
        // Only the digits before the first other byte count. ESC [ 5 ; 2 ~ still gives 5 and the
        // scan code 0x49.
        isFirst = isFirst && byte >= '0' && byte <= '9';
        if (isFirst)
            number = number * 10 + byte - '0';
    }
    for (const SequenceKey& key : sequenceKeys)
        if (key.letter == byte && (byte != '~' || key.number == number))
            return key.scanCode;
    // An unknown sequence has been consumed by now, and readKey reports it as Escape.
    return 0;
}

// A character beyond ASCII that is typed for a classic code page. Its second byte comes next.
static ReturnCode readWideKey(uint8_t first, KeyRecord* key)
{
    char utf8[4] = {char(first)}, bytes[2];
    size_t known = 1;
    char32_t character;
    int length;
    uint8_t byte;
    // Terminal input is taken as UTF-8 here, whatever the process's code page. If the rest doesn't
    // come in time, the character counts as unknown.
    while ((length = decodeUtf8(character, utf8, known)) == INCOMPLETE_CHARACTER &&
           readByte(WITHIN_SEQUENCE, &byte) == NO_ERROR)
        utf8[known++] = byte;
    const size_t count = typedCharacter(length > 0 ? character : UNKNOWN_CHARACTER, bytes);
    *key = {uint8_t(bytes[0]), 0, KEY_COMPLETE};
    if (count > 1)
        earlyKey = {uint8_t(bytes[1]), 0, KEY_COMPLETE};
    return NO_ERROR;
}

static ReturnCode readKey(int timeout, KeyRecord* key)
{
    if (earlyKey.status) {
        *key = earlyKey;
        earlyKey = {};
        return NO_ERROR;
    }
    uint8_t byte;
    if (ReturnCode code = readByte(timeout, &byte))
        return code;
    // In a UTF-8 process each byte of a character is a key of its own.
    if (byte >= 0x80 && !isUtf8())
        return readWideKey(byte, key);
    uint8_t scanCode = byte == ESCAPE ? readSequence() : 0;
    if (scanCode)
        *key = {0, scanCode, KEY_COMPLETE | KEY_EXTENDED};
    else
        *key = {byte == DELETE ? uint8_t{BACKSPACE} : byte, 0, KEY_COMPLETE};
    return NO_ERROR;
}

ReturnCode KbdCharIn(KeyRecord* key, uint32_t wait)
{
    *key = {};
    enterKeyMode();
    ReturnCode code = readKey(wait ? FOR_EVER : 0, key);
    // Without waiting, no key is no error: the caller sees it by the status, which is still 0.
    return code == ERROR_TIMEOUT ? ReturnCode{NO_ERROR} : code;
}

ReturnCode KbdPeek(KeyRecord* key)
{
    ReturnCode code = KbdCharIn(key, 0);
    // Puts the key back for the next read. If none was there, the record is all zeros and earlyKey
    // stays empty.
    earlyKey = *key;
    return code;
}

ReturnCode VioWrtTTY(const char* text, size_t length)
{
    size_t written;
    return DosWrite(terminal().output, text, length, &written);
}

// A line that is being typed, and seen as far as there is somebody who types.
class Line
{
public:
    Line(char* buffer, size_t size) : buffer(buffer), size(size) {}

    void add(char character)
    {
        // A full line refuses the character with a beep, and typing goes on until Enter.
        if (length == size)
            return show("\a", 1);
        buffer[length++] = character;
        show(&character, 1);
    }
    void eraseLast()
    {
        if (!length)
            return;
        // Removes all bytes of the last character: with C3 A9 at the end, length - 1 points at A9,
        // and the cut moves back before C3.
        length = wholeCharacters(buffer, length - 1);
        show("\b \b", 3);
    }
    void eraseAll()
    {
        while (length)
            eraseLast();
    }
    void end() { show("\r\n", 2); }

    size_t length = 0;

private:
    static void show(const char* text, size_t count)
    {
        // Input that comes from another descriptor than the output goes to is not echoed.
        bool hasReader = terminal().input == terminal().output;
        if (hasReader)
            VioWrtTTY(text, count);
    }
    char* buffer;
    size_t size;
};

// The buffer gets neither the line end nor a closing zero; the count alone tells where the text
// ends.
ReturnCode KbdStringIn(char* buffer, size_t size, size_t* count, uint32_t wait)
{
    enterKeyMode();
    Line line(buffer, size);
    KeyRecord key;
    ReturnCode code;
    while ((code = readKey(wait ? FOR_EVER : 0, &key)) == NO_ERROR) {
        // Lines may end with either character, as those from a file or pipe usually have '\n'.
        if (key.character == ENTER || key.character == '\n') {
            line.end();
            break;
        }
        // Keys with a scan code have the character 0, so they fall through all branches, as other
        // control characters do.
        if (key.character == BACKSPACE)
            line.eraseLast();
        else if (key.character == ESCAPE)
            line.eraseAll();
        else if (key.character >= ' ')
            line.add(key.character);
    }
    *count = line.length;
    // Input that ends after some characters still gives a last line. The next call finds nothing
    // and reports the fault.
    bool hasEnded = code == ERROR_TIMEOUT || (code == ERROR_READ_FAULT && line.length);
    return hasEnded ? ReturnCode{NO_ERROR} : code;
}
