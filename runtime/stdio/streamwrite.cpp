// Writing streams. Text in a disk file ends its lines with a carriage return and a line feed.
#include "platform/kernel/threads.h"
#include "runtime/files/handleflags.hpp"
#include "runtime/stdio/stream.hpp"
#include <string.h>

// The order of the tests decides which errno the caller sees. After reading, writing may follow
// directly only when the end was reached.
static bool mayWriteNow(FILE* stream)
{
    if (stream->hasFailed)
        errno = ESTREAM;
    else if (!stream->mayWrite())
        errno = ENOTWRITE;
    else if (stream->operation == HAS_READ && !stream->hasEnded)
        errno = EWRITEAFTER;
    else
        return true;
    return false;
}

static bool prepareToWrite(FILE* stream)
{
    if (!mayWriteNow(stream))
        return false;
    // Changing direction: what the buffer holds from before is settled by flushStream before
    // emptyBuffer gives it to output.
    if (stream->operation != HAS_WRITTEN) {
        if (!flushStream(stream))
            return false;
        emptyBuffer(stream, HAS_WRITTEN);
    }
    // With a null limit the quick paths in putAllInBuffer and putInBuffer see no room, so each
    // write of an unbuffered stream comes through here.
    stream->writeLimit = stream->isUnbuffered() ? nullptr : stream->buffer + stream->bufferSize;
    return true;
}

namespace {

// Passes the bytes of one call on, and knows how many of them are safe when something fails.
class Output
{
public:
    explicit Output(FILE* stream) : stream(stream) {}

    bool put(const char* bytes, size_t size)
    {
        // What fills the buffer anyway goes straight to the file, but only after the waiting
        // bytes, or the order would change.
        if (size >= stream->bufferSize)
            return flush() && writePastBuffer(bytes, size);
        while (size > 0) {
            if (stream->next == stream->writeLimit && !flush())
                return false;
            // With 412 of 512 bytes filled, 250 new ones go in as 100, a flush and then 150.
            size_t room = stream->writeLimit - stream->next;
            size_t piece = room < size ? room : size;
            memcpy(stream->next, bytes, piece);
            stream->next += piece;
            bytes += piece;
            size -= piece;
            taken += piece;
        }
        return true;
    }

    bool putText(const char* text, size_t size)
    {
        // Each byte may become two, so the work area is twice the piece.
        constexpr size_t PIECE = 64 * 1024;
        char* lines = ownedBuffer(crtLocal.textLines, 2 * PIECE);
        if (!lines)
            return failStream(stream, ENOMEM) == 0;
        while (size > 0) {
            size_t known = taken, piece = size < PIECE ? size : PIECE;
            if (!put(lines, addReturns(lines, text, piece) - lines)) {
                // safe counts carriage returns here, but the caller must hear of its own bytes. If
                // "a\nb" went out as "a\r\nb" and 3 bytes are safe, that makes 2.
                if (safe > known)
                    safe = known + withoutReturns(text, safe - known);
                return false;
            }
            // put has counted the added carriage returns too; this goes back to the caller's
            // bytes.
            taken = known + piece;
            text += piece;
            size -= piece;
        }
        return true;
    }

    bool flush()
    {
        size_t waiting = stream->unwritten();
        // The buffer counts as empty even if the write fails, so waiting must be taken before
        // this.
        stream->next = stream->buffer;
        if (writeFile(stream, stream->buffer, waiting) != waiting)
            return false;
        safe = taken;
        return true;
    }

    // Without a failure, bytes still in the buffer count as written; after one, only those that
    // the file has.
    size_t count() const { return stream->hasFailed ? safe : taken; }

private:
    bool writePastBuffer(const char* bytes, size_t size)
    {
        size_t written = writeFile(stream, bytes, size);
        safe = taken += written;
        return written == size;
    }

    FILE* stream;
    size_t taken = 0;
    size_t safe = 0; // of these, the ones that the file has
};

}

// For "ab\ncd" this is 3; without a line feed it is 0.
static size_t throughLastLine(const char* text, size_t size)
{
    while (size > 0 && text[size - 1] != '\n')
        --size;
    return size;
}

// Most texts just go to the buffer.
static bool putAllInBuffer(FILE* stream, const char* bytes, size_t size, bool isText)
{
    // A limit at or below next means no room. Text needs twice its size, as each byte might be a
    // line feed: 100 free bytes take at most 50 of text.
    size_t room = stream->next < stream->writeLimit ? stream->writeLimit - stream->next : 0;
    if (stream->buffering != _IOFBF || size > (isText ? room / 2 : room))
        return false;
    if (isText) {
        stream->next = addReturns(stream->next, bytes, size);
    } else {
        memcpy(stream->next, bytes, size);
        stream->next += size;
    }
    return true;
}

size_t writeBytes(FILE* stream, const char* bytes, size_t size)
{
    bool isText = writesReturns(stream->handle, stream->translates(), stream->isDevice);
    if (size == 0 || putAllInBuffer(stream, bytes, size, isText))
        return size;
    if (!prepareToWrite(stream))
        return 0;
    Output output(stream);
    auto put = [&](const char* part, size_t length) {
        return isText ? output.putText(part, length) : output.put(part, length);
    };
    // A line buffered stream sends all through the last line feed at once and keeps the rest. If
    // the first part fails, the rest is not tried.
    size_t now = stream->buffering == _IOLBF ? throughLastLine(bytes, size) : 0;
    if (now == 0 || (put(bytes, now) && output.flush()))
        put(bytes + now, size - now);
    return output.count();
}

size_t fwrite(const void* data, size_t size, size_t count, FILE* stream)
{
    size_t total;
    if (!size || !count)
        return 0;
    if (__builtin_mul_overflow(size, count, &total)) {
        errno = EINVAL;
        return 0;
    }
    StreamGuard guard(stream);
    // The division drops an element written in part: 10 bytes of elements of 4 make 2.
    return guard ? writeBytes(stream, static_cast<const char*>(data), total) / size : 0;
}

// Most characters just go to the buffer.
static bool putInBuffer(char byte, FILE* stream)
{
    // A line feed is left to writeBytes, which may have to add a carriage return or send the line.
    if (stream->next >= stream->writeLimit || byte == '\n')
        return false;
    *stream->next++ = byte;
    return true;
}

[[gnu::noinline]] static int putOwned(char byte, FILE* stream)
{
    StreamGuard guard(stream);
    if (!guard)
        return EOF;
    // The buffer is tried again under the guard, since fputc also comes here when it merely isn't
    // the only thread.
    if (putInBuffer(byte, stream) || writeBytes(stream, &byte, 1) == 1)
        return static_cast<unsigned char>(byte);
    return failStream(stream, errno);
}

// A thread that is alone needs no lock.
int fputc(int character, FILE* stream)
{
    char byte = static_cast<char>(character);
    bool isDone = isOnlyThread() && putInBuffer(byte, stream);
    // The byte 0xFF answers 255 and so differs from EOF.
    return isDone ? static_cast<unsigned char>(byte) : putOwned(byte, stream);
}

[[gnu::alias("_R_fputc")]] int putc(int character, FILE* stream);
int putchar(int character) { return fputc(character, stdout); }
int _fputchar(int character) { return fputc(character, stdout); }

int fputs(const char* text, FILE* stream)
{
    if (!text)
        return EOF;
    StreamGuard guard(stream);
    if (!guard)
        return EOF;
    size_t length = strlen(text);
    return writeBytes(stream, text, length) == length ? static_cast<int>(length) : EOF;
}

int puts(const char* line)
{
    if (!line)
        return EOF;
    // Held over both writes, so that no other thread's output gets between the line and its end.
    StreamGuard guard(stdout);
    size_t length = strlen(line);
    bool succeeds = writeBytes(stdout, line, length) == length && writeBytes(stdout, "\n", 1) == 1;
    return succeeds ? static_cast<int>(length + 1) : EOF;
}
