// Buffering, flushing, and the marks for the end and for failures.
#include "runtime/files/handleflags.hpp"
#include "runtime/stdio/stream.hpp"

// Whoever flushes a device that is read wants to forget what was typed. Whoever flushes all streams
// does not.
static bool flushAmongAll(FILE* stream)
{
    return (stream->isDevice && stream->operation == HAS_READ) || flushStream(stream);
}

int fflush(FILE* stream)
{
    if (stream) {
        StreamGuard guard(stream);
        return flushStream(stream) ? 0 : EOF;
    }
    // The callback answers true for a failed flush, so the streams counted are the failures, and
    // one is enough for EOF. The others are still flushed.
    return countStreams([](FILE* each) { return !flushAmongAll(each); }) ? EOF : 0;
}

int _flushall()
{
    // A stream counts whether or not its flush succeeds.
    return countStreams([](FILE* stream) { return flushAmongAll(stream) || true; });
}

int feof(FILE* stream) { return stream->hasEnded; }

int ferror(FILE* stream)
{
    constexpr int FAILED = 2;
    return stream->hasFailed ? FAILED : 0;
}

void clearerr(FILE* stream)
{
    StreamGuard guard(stream);
    if (!guard)
        return;
    // Guard first, then all three marks together, so that no other thread sees half of them
    // cleared.
    stream->hasEnded = stream->hasFailed = false;
    stream->lossError = 0;
}

// Answers the errno for a refusal, or 0. A given buffer of size 0 is refused, but size 0 without a
// buffer passes and becomes BUFSIZ in setvbuf.
static int bufferingError(const FILE* stream, const char* buffer, int mode, size_t size)
{
    if (mode != _IOFBF && mode != _IOLBF && mode != _IONBF)
        return EBUFMODE;
    if (mode != _IONBF && buffer && size == 0)
        return EBUFSIZE;
    if (stream->memory)
        return EMEMFILE;
    // Once the stream was read or written, its buffer may hold data, so it can't be exchanged.
    return stream->operation == NOT_USED ? 0 : EBUFLATE;
}

int setvbuf(FILE* stream, char* buffer, int mode, size_t size)
{
    StreamGuard guard(stream);
    if (!guard)
        return 1;
    if (int error = bufferingError(stream, buffer, mode, size)) {
        errno = error;
        return 1;
    }
    dropBuffer(stream);
    if (mode == _IONBF)
        return 0;
    stream->buffering = mode;
    // A given buffer of one byte is not used; the stream gets one of its own of that size.
    if (buffer && size > 1) {
        stream->buffer = buffer;
        stream->bufferSize = size;
        emptyBuffer(stream, NOT_USED);
    } else if (!giveBuffer(stream, size ? size : BUFSIZ)) {
        errno = ENOMEM;
        return 1;
    }
    return 0;
}

void setbuf(FILE* stream, char* buffer)
{
    // The outcome is lost here. A given buffer must have room for BUFSIZ bytes.
    setvbuf(stream, buffer, buffer ? _IOFBF : _IONBF, buffer ? BUFSIZ : 0);
}

// The functions for handles learn what the stream knows.
int _fileno(FILE* stream)
{
    StreamGuard guard(stream);
    if (!guard)
        return -1;
    if (stream->memory) {
        errno = EMEMFILE;
        return -1;
    }
    moveHandle(stream);
    // Whoever gets the handle can move it, so the remembered position no longer counts.
    stream->handlePosition = __file::UNKNOWN;
    // Only HANDLE_NAMED survives from the old flags; the rest are rebuilt from the stream. A text
    // stream that appends to a disk file gets HANDLE_TEXT and HANDLE_APPEND.
    setHandleFlags(stream->handle, (handleFlags(stream->handle) & HANDLE_NAMED) |
                                       (stream->isDevice ? HANDLE_DEVICE : 0) |
                                       (stream->isText ? HANDLE_TEXT : 0) |
                                       (stream->access & MODE_APPEND ? HANDLE_APPEND : 0) |
                                       (stream->isEndCut ? HANDLE_END_CUT : 0));
    return stream->handle;
}
