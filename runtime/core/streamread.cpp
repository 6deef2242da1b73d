// Reading streams. A line end of text is a line feed, alone or behind a carriage return.
#include "platform/kernel/threads.h"
#include "runtime/core/handleflags.hpp"
#include "runtime/core/stream.hpp"
#include <string.h>

static bool prepareToRead(FILE* stream)
{
    if (stream->hasFailed)
        errno = ESTREAM;
    else if (stream->operation == HAS_WRITTEN)
        failStream(stream, EREADAFTER);
    else if (!stream->mayRead())
        failStream(stream, ENOTREAD);
    else
        stream->operation = HAS_READ;
    return !stream->hasFailed;
}

// What a byte of text means can depend on the next: a line feed, or the end of the file.
static bool needsNext(const FILE* stream, char byte)
{
    return byte == '\r' || (byte == CTRL_Z && !stream->isDevice && !stream->isEndCut);
}

// Offers what the buffer holds. False when the file must be read first.
static bool openWindow(FILE* stream)
{
    // While next is below readLimit, bytes may be taken without a look at what follows the buffer.
    // A last byte that needs its successor is kept out: "ab\r" opens a window of "ab", and with
    // the carriage return alone there is no window, so refill must fetch the next byte first.
    stream->readLimit = stream->dataEnd;
    if (stream->next < stream->dataEnd && stream->translates() &&
        needsNext(stream, stream->dataEnd[-1]))
        --stream->readLimit;
    return stream->next < stream->readLimit;
}

static bool isOver(FILE* stream)
{
    if (!stream->isLogicallyOver)
        return false;
    stream->hasEnded = true;
    errno = EENDOFFILE;
    return true;
}

// Text from a device ends at its first Ctrl-Z.
static size_t endAtCtrlZ(FILE* stream, const char* text, size_t size)
{
    auto* end = static_cast<const char*>(memchr(text, CTRL_Z, size));
    if (!end)
        return size;
    // Bytes before the Ctrl-Z are still delivered, and the next refill reports the end. When it
    // comes first there is nothing to deliver, so isOver reports the end at once. For "ab",
    // Ctrl-Z, "cd" the answer is 2, and "cd" is dropped.
    stream->isLogicallyOver = true;
    return end == text && isOver(stream) ? 0 : end - text;
}

// Reads on behind the one byte that may be left.
static bool refill(FILE* stream)
{
    if (isOver(stream))
        return false;
    // At most 1, since openWindow has failed: either nothing is left or just the byte it kept out.
    // It moves to the front so that its successor lands right behind it.
    size_t left = stream->dataEnd - stream->next;
    if (left)
        *stream->buffer = *stream->next;
    char* end = stream->buffer + left;
    stream->next = stream->buffer;
    stream->dataEnd = end;
    // Closes the window. After a successful read, readByte goes round again and openWindow sets it
    // anew.
    stream->readLimit = nullptr;
    // With a one-byte buffer whose byte is still left, the room is 1 and not 0, so the buffer's
    // memory must reach one byte beyond bufferSize.
    size_t room = stream->bufferSize > left ? stream->bufferSize - left : 1;
    size_t count = readFile(stream, end, room);
    if (stream->isDevice && stream->translates())
        count = endAtCtrlZ(stream, end, count);
    stream->dataEnd = end + count;
    // One search for each refill spares the readers all care for carriage returns when there are
    // none. It starts at the buffer, to include the byte left over.
    stream->mayHoldReturns =
        stream->translates() && memchr(stream->buffer, '\r', stream->dataEnd - stream->buffer);
    return count;
}

static int takeByte(FILE* stream)
{
    unsigned char byte = *stream->next++;
    bool isLineEnd = byte == '\r' && stream->next < stream->dataEnd && *stream->next == '\n' &&
                     stream->mayHoldReturns;
    return isLineEnd ? *stream->next++ : byte;
}

int readByte(FILE* stream)
{
    for (;;) {
        if (stream->next < stream->readLimit)
            return takeByte(stream);
        if (!prepareToRead(stream))
            return EOF;
        // Pushed bytes come before the buffer, last pushed first. This must precede openWindow, so
        // that a window is never open while pushed bytes wait.
        if (stream->pushedCount)
            return static_cast<unsigned char>(stream->pushedBack[--stream->pushedCount]);
        int before = errno;
        if (openWindow(stream) || refill(stream))
            continue;
        // Nothing follows any more. A carriage return that was kept out is then an ordinary byte
        // and is delivered, while a Ctrl-Z in the last place counts as the end and stays where it
        // is.
        bool endsInReturn =
            !stream->hasFailed && stream->next < stream->dataEnd && *stream->next == '\r';
        if (!endsInReturn)
            return EOF;
        // The refill may have noted the end, but this call still has a byte to give. The next call
        // meets the end again.
        stream->hasEnded = false;
        errno = before;
        return takeByte(stream);
    }
}

void unreadByte(FILE* stream, int byte)
{
    // Stepping back costs no pushback space, but is only right while nothing is pushed, for pushed
    // bytes are read first. It also works for a line feed that stood behind a carriage return:
    // next is behind the line feed, and only that is read again.
    if (!stream->pushedCount && stream->next > stream->buffer &&
        static_cast<unsigned char>(stream->next[-1]) == byte) {
        --stream->next;
        return;
    }
    char pushed = static_cast<char>(byte);
    pushBytesBack(stream, &pushed, 1);
}

bool pushBytesBack(FILE* stream, const char* bytes, int count)
{
    // All of the bytes fit or none is taken.
    if (stream->pushedCount + count > int{__file::LONGEST_PUSHBACK})
        return false;
    // Stored from the last to the first, because readByte takes from the end: "abc" is stored as
    // c, b, a and read as a, b, c.
    while (count > 0)
        stream->pushedBack[stream->pushedCount++] = bytes[--count];
    // With the window closed, every reader has to go through readByte, which looks at the pushed
    // bytes first.
    stream->readLimit = nullptr;
    stream->hasEnded = false;
    stream->operation = HAS_READ;
    return true;
}

// Copies text, in place too, without the carriage returns before line feeds.
static size_t dropReturns(char* to, const char* from, size_t size)
{
    char* start = to;
    const char* end = from + size;
    // Each round moves the text before a carriage return, then drops the return or copies it.
    // "a\r\nb\rc" becomes "a\nb\rc", 5 bytes of 6. A return in the last place is kept, since its
    // successor is not in sight.
    while (from < end) {
        auto* found = static_cast<const char*>(memchr(from, '\r', end - from));
        size_t length = (found ? found : end) - from;
        if (to != from)
            memmove(to, from, length);
        to += length;
        from += length;
        if (found && found + 1 < end && found[1] == '\n')
            ++from;
        else if (found)
            *to++ = *from++;
    }
    return to - start;
}

// A carriage return at the end of a piece is left to readByte, which looks at what follows.
static size_t takeText(FILE* stream, char* to, size_t size)
{
    // The caller must pass a size of at least 1. If the carriage return is all there is, it is
    // taken here: an answer of 0 would keep readBytes going round without progress.
    if (stream->next[size - 1] == '\r' && --size == 0) {
        *to = static_cast<char>(takeByte(stream));
        return 1;
    }
    const char* from = stream->next;
    stream->next += size;
    return dropReturns(to, from, size);
}

static size_t takeBytes(FILE* stream, char* to, size_t size)
{
    size_t there = stream->readLimit - stream->next;
    if (size > there)
        size = there;
    if (stream->mayHoldReturns)
        return takeText(stream, to, size);
    memcpy(to, stream->next, size);
    stream->next += size;
    return size;
}

static bool mayPassBuffer(const FILE* stream, size_t size)
{
    // Text from a device must go through refill, which looks for the Ctrl-Z. Bytes pushed or still
    // in the buffer come first, so both must be used up.
    return size >= stream->bufferSize && !stream->pushedCount && stream->next == stream->dataEnd &&
           !(stream->isDevice && stream->translates());
}

// Large blocks go straight to the program. False when nothing more comes.
static bool readPastBuffer(FILE* stream, char* to, size_t size, size_t* count)
{
    *count = readFile(stream, to, size);
    if (*count == 0)
        return false;
    emptyBuffer(stream, HAS_READ);
    if (!stream->translates())
        return true;
    // The last byte waits in the buffer until readByte sees its successor. If it was the only one,
    // the count becomes 0, and readBytes still goes on, since the buffer is no longer empty.
    if (needsNext(stream, to[*count - 1])) {
        *stream->buffer = to[--*count];
        stream->dataEnd = stream->buffer + 1;
        stream->mayHoldReturns = true;
    }
    *count = dropReturns(to, to, *count);
    return true;
}

size_t readBytes(FILE* stream, char* to, size_t size)
{
    size_t done = 0;
    while (done < size) {
        // The window is the quick way. Without one, a large rest is read straight into place, and
        // otherwise readByte settles a single byte; if it had to refill, the next round finds a
        // window again.
        if (stream->next < stream->readLimit) {
            done += takeBytes(stream, to + done, size - done);
        } else if (mayPassBuffer(stream, size - done)) {
            size_t count;
            if (!prepareToRead(stream) || !readPastBuffer(stream, to + done, size - done, &count))
                break;
            done += count;
        } else {
            int byte = readByte(stream);
            if (byte == EOF)
                break;
            to[done++] = static_cast<char>(byte);
        }
    }
    return done;
}

size_t fread(void* data, size_t size, size_t count, FILE* stream)
{
    size_t total;
    if (!size || !count)
        return 0;
    if (__builtin_mul_overflow(size, count, &total)) {
        errno = EINVAL;
        return 0;
    }
    StreamGuard guard(stream);
    // The division drops an item that is not whole: with a size of 4, 10 bytes answer 2, though
    // the last 2 bytes are in data and gone from the stream.
    return guard ? readBytes(stream, static_cast<char*>(data), total) / size : 0;
}

// Most characters are just in the buffer. EOF for one that needs a closer look.
static int getFromBuffer(FILE* stream)
{
    // A byte 0xFF is answered as 255 and cannot be mistaken for EOF. Pushed bytes are never
    // missed, as they keep the window closed.
    bool isPlain = stream->next < stream->readLimit && *stream->next != '\r';
    return isPlain ? static_cast<unsigned char>(*stream->next++) : EOF;
}

[[gnu::noinline]] static int getOwned(FILE* stream)
{
    StreamGuard guard(stream);
    if (!guard)
        return EOF;
    // With several threads fgetc has not looked at the buffer, so the quick way is tried here,
    // under the guard.
    int byte = getFromBuffer(stream);
    return byte != EOF ? byte : readByte(stream);
}

// A thread that is alone needs no lock.
int fgetc(FILE* stream)
{
    int byte = isOnlyThread() ? getFromBuffer(stream) : EOF;
    return byte != EOF ? byte : getOwned(stream);
}

// An alias must name a symbol defined in the same object, so this is tied to the symbol name that
// fgetc gets.
[[gnu::alias("_R_fgetc")]] int getc(FILE* stream);
int getchar() { return fgetc(stdin); }
int _fgetchar() { return fgetc(stdin); }

// Takes a piece of a line, up to and with its line feed. Answers 0 when the next byte needs a
// closer look.
static size_t takePiece(FILE* stream, char* to, size_t room)
{
    const char* from = stream->next;
    size_t there = from < stream->readLimit ? stream->readLimit - from : 0;
    if (room > there)
        room = there;
    auto* end = static_cast<const char*>(memchr(from, '\n', room));
    size_t length = end ? end - from : room;
    // In "ab\r\ncd" the line feed is at 3, the return before it is dropped, and "ab\n" is answered
    // as 3. Without a line feed, a return in the last place stays in the stream; if it is alone
    // the answer is 0, and readLine has readByte decide.
    bool endsInReturn = length && from[length - 1] == '\r';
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
static char* readLine(FILE* stream, char* to, size_t room)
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

char* fgets(char* line, int size, FILE* stream)
{
    // There is only room for the null, so the stream is neither locked nor read.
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
    // After a failure the answer is null even if part of a line was read. With nothing read, the
    // line is left unchanged.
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
    // Replaces the line feed, or goes behind the text when the file ended without one.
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
    if (character == EOF) {
        errno = EPUSHEOF;
        return EOF;
    }
    char byte = static_cast<char>(character);
    if (!mayPushBack(stream))
        return EOF;
    // The answer can be ignored as long as PUSHBACK_LIMIT is not above LONGEST_PUSHBACK:
    // mayPushBack has just found room.
    pushBytesBack(stream, &byte, 1);
    return static_cast<unsigned char>(byte);
}
