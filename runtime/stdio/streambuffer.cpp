// What waits in a stream's buffer.
#include "runtime/stdio/stream.hpp"
#include <malloc.h>
#include <string.h>

// Manages the bytes between a stream and its file. The pointers tell how much is unread or
// unwritten, and the last operation tells which of the two counts. Emptying resets the pointers
// but leaves the bytes in place, so callers take the counts first and can still write from the
// buffer afterwards. Bytes read ahead are given back by moving the file position.
void emptyBuffer(FILE* stream, StreamOperation operation)
{
    stream->next = stream->dataEnd = stream->buffer;
    stream->readLimit = stream->writeLimit = nullptr;
    stream->pushedCount = 0;
    stream->operation = operation;
}

// Text needs two bytes to understand a line end.
bool giveBuffer(FILE* stream, size_t size)
{
    // An earlier buffer is not freed here; dropBuffer does that.
    auto* buffer = static_cast<char*>(_umalloc(_reg_heap, size < 2 ? 2 : size));
    stream->ownsBuffer = buffer;
    stream->buffer = buffer ? buffer : stream->smallBuffer;
    stream->bufferSize = buffer ? size : 0;
    if (!buffer)
        stream->buffering = _IONBF;
    // Comes last, because the pointers must be set to the new buffer.
    emptyBuffer(stream, stream->operation);
    return buffer;
}

void dropBuffer(FILE* stream)
{
    if (stream->ownsBuffer)
        free(stream->buffer);
    stream->ownsBuffer = false;
    stream->buffer = stream->smallBuffer;
    stream->bufferSize = 0;
    stream->buffering = _IONBF;
    emptyBuffer(stream, stream->operation);
}

static bool giveBack(FILE* stream, size_t unread)
{
    int64_t position;
    // After 512 bytes were read and 100 used, the position goes back by 412. Devices cannot go
    // back.
    ReturnCode code = unread && !stream->isDevice
                          ? moveInFile(stream, -static_cast<int64_t>(unread), SEEK_CUR, &position)
                          : ReturnCode{NO_ERROR};
    return code == NO_ERROR || failStreamCall(stream, code) == 0;
}

bool startReadingAhead(FILE* stream)
{
    constexpr size_t BLOCK = 4088;
    // A block from an earlier round is still owned and is used again. Otherwise the unread bytes
    // move into the new one.
    if (!stream->ownsBuffer) {
        auto* block = static_cast<char*>(_umalloc(_reg_heap, BLOCK));
        if (!block)
            return false;
        size_t unread = stream->unread();
        memcpy(block, stream->next, unread);
        stream->buffer = stream->next = block;
        stream->dataEnd = block + unread;
        stream->readLimit = nullptr;
        stream->ownsBuffer = true;
    }
    stream->bufferSize = BLOCK;
    return true;
}

void stopReadingAhead(FILE* stream)
{
    // Counted before the pointers are reset. The block stays allocated, and size 0 makes the
    // stream unbuffered again.
    size_t unread = stream->unread();
    stream->next = stream->dataEnd = stream->buffer;
    stream->readLimit = nullptr;
    stream->bufferSize = 0;
    giveBack(stream, unread);
}

bool writeOut(FILE* stream)
{
    size_t waiting = stream->isTemporary ? 0 : stream->unwritten();
    if (waiting == 0)
        return true;
    // Emptied before the write, so bytes that fail are not written a second time.
    emptyBuffer(stream, HAS_FLUSHED);
    return writeFile(stream, stream->buffer, waiting) == waiting;
}

bool flushStream(FILE* stream)
{
    if (stream->hasFailed) {
        errno = ESTREAM;
        return false;
    }
    if (stream->operation == NOT_USED)
        return true;
    // At most one of the two is above zero, so one of the steps below does nothing.
    size_t unread = stream->unread(), unwritten = stream->unwritten();
    if (stream->operation == HAS_READ)
        stream->isLogicallyOver = false;
    emptyBuffer(stream, HAS_FLUSHED);
    return giveBack(stream, unread) && writeFile(stream, stream->buffer, unwritten) == unwritten;
}
