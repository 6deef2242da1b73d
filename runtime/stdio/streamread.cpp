// The functions that read streams.
#include "platform/kernel/threads.h"
#include "runtime/stdio/stream.hpp"
#include <string.h>

size_t fread(void* data, size_t size, size_t count, FILE* stream)
{
    size_t total;
    // Settled before the division below, which a size of 0 would break.
    if (!size || !count)
        return 0;
    if (__builtin_mul_overflow(size, count, &total)) {
        errno = EINVAL;
        return 0;
    }
    StreamGuard guard(stream);
    // Only whole items count: with a size of 4 and 10 bytes left the answer is 2, though all 10
    // bytes are taken from the stream and stored.
    return guard ? readBytes(stream, static_cast<char*>(data), total) / size : 0;
}

// Most characters are just in the buffer. EOF for one that needs a closer look.
static int getFromBuffer(FILE* stream)
{
    // A carriage return goes to readByte even in binary streams, which sorts it out there. The
    // cast keeps byte 0xFF at 255, apart from EOF.
    bool isPlain = stream->next < stream->readLimit && *stream->next != '\r';
    return isPlain ? static_cast<unsigned char>(*stream->next++) : EOF;
}

[[gnu::noinline]] static int getOwned(FILE* stream)
{
    StreamGuard guard(stream);
    if (!guard)
        return EOF;
    // Looks again under the lock, as another thread may have filled the buffer in the meantime.
    int byte = getFromBuffer(stream);
    return byte != EOF ? byte : readByte(stream);
}

// A thread that is alone needs no lock.
int fgetc(FILE* stream)
{
    int byte = isOnlyThread() ? getFromBuffer(stream) : EOF;
    return byte != EOF ? byte : getOwned(stream);
}

[[gnu::alias("_R_fgetc")]] int getc(FILE* stream);
int getchar() { return fgetc(stdin); }
int _fgetchar() { return fgetc(stdin); }

// Takes a piece of a line, up to and with its line feed. Answers 0 when the next byte needs a
// closer look.
static size_t takePiece(FILE* stream, char* to, size_t room)
{
    const char* from = stream->next;
    // readLimit may be null or behind next, so the difference is taken only after the comparison.
    size_t there = from < stream->readLimit ? stream->readLimit - from : 0;
    if (room > there)
        room = there;
    auto* end = static_cast<const char*>(memchr(from, '\n', room));
    size_t length = end ? end - from : room;
    bool endsInReturn = length && from[length - 1] == '\r';
    // Before a line feed the carriage return is dropped from text and kept in binary. At the end
    // of a piece it is left in the stream, since a line feed may follow. With "ab\r\n" and room
    // for 3, the first piece is "ab" and readByte then gives the line feed.
    if (endsInReturn && (!end || stream->mayHoldReturns))
        --length;
    memcpy(to, from, length);
    stream->next = const_cast<char*>(end ? end + 1 : from + length);
    if (!end)
        return length;
    to[length] = '\n';
    return length + 1;
}

// Answers where the line ends.
static char* readPieces(FILE* stream, char* to, size_t room)
{
    while (room) {
        size_t length = takePiece(stream, to, room);
        if (length == 0) {
            int byte = readByte(stream);
            if (byte == EOF)
                break;
            *to = static_cast<char>(byte);
            length = 1;
        }
        to += length;
        room -= length;
        if (to[-1] == '\n')
            break;
    }
    return to;
}

static char* readLine(FILE* stream, char* to, size_t room)
{
    // The answer is kept so that stopReadingAhead runs only after a start that worked.
    bool readsAhead =
        stream->isUnbuffered() && !stream->isDevice && !stream->memory && startReadingAhead(stream);
    char* end = readPieces(stream, to, room);
    if (readsAhead)
        stopReadingAhead(stream);
    return end;
}

char* fgets(char* line, int size, FILE* stream)
{
    // There is room for the terminator only, so the stream is not touched, even at its end.
    if (size == 1) {
        *line = '\0';
        return line;
    }
    StreamGuard guard(stream);
    if (!guard)
        return nullptr;
    if (size <= 0) {
        failStream(stream, EINVAL);
        return nullptr;
    }
    char* end = readLine(stream, line, size - 1);
    // A last line without a line feed still counts as a line. After a failure the answer is null
    // even if some bytes have been stored.
    if (end == line || stream->hasFailed)
        return nullptr;
    *end = '\0';
    return line;
}

char* gets(char* line)
{
    StreamGuard guard(stdin);
    char* end = readLine(stdin, line, SIZE_MAX);
    if (end == line || stdin->hasFailed)
        return nullptr;
    // Reading end[-1] needs at least one byte, which the test above ensures. For "abc\n" the
    // terminator replaces the line feed.
    end[end[-1] == '\n' ? -1 : 0] = '\0';
    return line;
}

bool mayPushBack(FILE* stream)
{
    if (stream->hasFailed)
        errno = ESTREAM;
    else if (stream->operation == HAS_WRITTEN)
        failStream(stream, EPUSHWRITE);
    else if (!stream->mayRead())
        failStream(stream, ENOTREAD);
    else if (stream->pushedCount >= __file::PUSHBACK_LIMIT)
        errno = EPUSHBACK;
    else
        return true;
    return false;
}

int ungetc(int character, FILE* stream)
{
    StreamGuard guard(stream);
    if (!guard)
        return EOF;
    // Tested before the cast, which would turn EOF into the ordinary byte 0xFF.
    if (character == EOF) {
        errno = EPUSHEOF;
        return EOF;
    }
    char byte = static_cast<char>(character);
    if (!mayPushBack(stream))
        return EOF;
    // The answer can be ignored because mayPushBack has found room; this holds while
    // PUSHBACK_LIMIT is no larger than LONGEST_PUSHBACK.
    pushBytesBack(stream, &byte, 1);
    return static_cast<unsigned char>(byte);
}
