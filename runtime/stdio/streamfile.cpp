// The file behind a stream: a handle, or a file in memory.
#include "platform/kernel/files.h"
#include "runtime/exceptions/exceptionscope.hpp"
#include "runtime/stdio/stream.hpp"
#include <initializer_list>

// Moves bytes between a stream and its file, which is a memory file or a handle. For a handle
// whose position is known, seeks only note the target: reads then name the position themselves,
// and writes move the handle first. Transfers add their count to the noted position. Failures mark
// the stream and clear both limits, so that the next byte takes the long way.
int failStream(FILE* stream, int error)
{
    stream->hasFailed = true;
    stream->readLimit = stream->writeLimit = nullptr;
    errno = error;
    return -1;
}

// Always answers -1, so callers compare it with 0 to get false.
int failStreamCall(FILE* stream, ReturnCode code)
{
    failStream(stream, EPLATFORM);
    setPlatformError(code);
    return -1;
}

void setDevice(FILE* stream, uint32_t type)
{
    // Pipes count as devices too, but only character devices other than the null device change to
    // line buffering.
    stream->isDevice = type != HANDLE_DISK_FILE;
    if (type == HANDLE_CHARACTER_DEVICE && !isNullDevice(stream->handle))
        stream->buffering = _IOLBF;
}

void testDevice(FILE* stream)
{
    // Set beforehand, as the result of the query is not looked at.
    uint32_t type = HANDLE_DISK_FILE;
    DosQueryHType(stream->handle, &type);
    setDevice(stream, type);
}

// A question must be seen before the answer can come.
static void showQuestion(FILE* reader)
{
    if (!reader->isDevice || reader->buffering == _IOFBF)
        return;
    for (FILE* stream : {stdout, stderr})
        if (stream->buffering == _IOLBF && stream->unwritten() &&
            requestSem(&stream->lock, 0) == NO_ERROR) {
            writeOut(stream);
            releaseSem(&stream->lock);
        }
}

// Notes that a transfer has moved the handle.
static void passBytes(FILE* stream, size_t count, ReturnCode code)
{
    // After a failed transfer at the handle's own position nobody knows where it stands. A read
    // that named its position did not depend on the handle, so the noted one still holds.
    if (code != NO_ERROR && !stream->isHandleElsewhere)
        stream->handlePosition = __file::UNKNOWN;
    else if (stream->handlePosition != __file::UNKNOWN)
        stream->handlePosition += count;
}

static size_t readMemory(FILE* stream, char* to, size_t size)
{
    CrtSemGuard guard(stream->memory->lock);
    return stream->memory->read(stream->memoryPosition, to, size);
}

size_t readFile(FILE* stream, char* to, size_t size)
{
    ExceptionScope hold(SignalHold::holdBack);
    size_t count = 0;
    ReturnCode code = NO_ERROR;
    if (stream->memory) {
        count = readMemory(stream, to, size);
    } else {
        showQuestion(stream);
        // Lets other threads that walk the chain skip this stream while the read may block.
        __atomic_store_n(&stream->waitsForInput, true, __ATOMIC_RELAXED);
        code = stream->isHandleElsewhere
                   ? readFileAt(stream->handle, stream->handlePosition, to, size, &count)
                   : DosRead(stream->handle, to, size, &count);
        __atomic_store_n(&stream->waitsForInput, false, __ATOMIC_RELAXED);
        passBytes(stream, count, code);
    }
    if (code != NO_ERROR) {
        // No bytes without an error means the end, so callers must ask for at least one byte.
        failStreamCall(stream, code);
    } else if (count == 0) {
        stream->hasEnded = true;
        errno = EENDOFFILE;
    }
    return count;
}

static size_t writeMemory(FILE* stream, const char* from, size_t size)
{
    CrtSemGuard guard(stream->memory->lock);
    // Done under the file's lock, so that bytes another stream has added are not overwritten.
    if (stream->access & MODE_APPEND)
        stream->memoryPosition = stream->memory->size;
    return stream->memory->write(stream->memoryPosition, from, size);
}

static void noteLoss(FILE* stream)
{
    // The first loss is kept for closeStream. This must follow the failure directly, since it
    // copies errno.
    if (stream->lossError)
        return;
    stream->lossError = errno;
    stream->lossCode = _doserrno;
}

size_t writeFile(FILE* stream, const char* from, size_t size)
{
    constexpr ReturnCode WRITE_FAULT = 29;
    if (size == 0)
        return 0;
    ExceptionScope hold(SignalHold::holdBack);
    size_t count = 0;
    int64_t end;
    ReturnCode code = NO_ERROR;
    if (stream->memory) {
        count = writeMemory(stream, from, size);
        if (count < size) {
            failStream(stream, ENOMEM);
            noteLoss(stream);
        }
        return count;
    }
    // Appending looks for the end before each write, because others may have made the file longer.
    if (stream->access & MODE_APPEND && !stream->isDevice)
        code = moveInFile(stream, 0, SEEK_END, &end);
    else
        code = moveHandle(stream);
    if (code == NO_ERROR)
        code = DosWrite(stream->handle, from, size, &count);
    // Comes before a short write is turned into an error. If 30 of 50 bytes are written at 100,
    // the position becomes 130; with an error code it would become unknown.
    passBytes(stream, count, code);
    if (code == NO_ERROR && count < size)
        code = WRITE_FAULT;
    if (code != NO_ERROR)
        failStreamCall(stream, code);
    if (count < size)
        noteLoss(stream);
    return count;
}

static ReturnCode moveInMemory(FILE* stream, int64_t offset, int origin, int64_t* position)
{
    MemoryFile& file = *stream->memory;
    CrtSemGuard guard(file.lock);
    // In a file of 10 bytes, an offset of -3 from the end gives 7.
    int64_t from = origin == SEEK_CUR ? stream->memoryPosition : origin == SEEK_END ? file.size : 0;
    int64_t target = from + offset;
    bool mayGrow = !stream->isText && stream->access != MODE_READ;
    bool isBehindEnd = target > static_cast<int64_t>(file.size);
    // The file grows only for a target behind its end, and only for a binary stream that may
    // write. Otherwise the move is refused and the position stays.
    if (target < 0 || (isBehindEnd && !(mayGrow && file.growTo(target))))
        return ERROR_NEGATIVE_SEEK;
    *position = stream->memoryPosition = target;
    return NO_ERROR;
}

ReturnCode moveHandle(FILE* stream)
{
    int64_t position;
    if (!stream->isHandleElsewhere)
        return NO_ERROR;
    // Cleared even if the move fails; passBytes then sees an error at the handle's own position
    // and makes it unknown.
    stream->isHandleElsewhere = false;
    return DosSetFilePtr(stream->handle, stream->handlePosition, SEEK_FROM_START, &position);
}

// The host is asked for the end alone.
static ReturnCode moveLater(FILE* stream, int64_t target, int64_t* position)
{
    if (target < 0)
        return ERROR_NEGATIVE_SEEK;
    // Once set, the mark stays: a second move to the same target equals the noted position, though
    // the handle itself has not been moved yet.
    stream->isHandleElsewhere |= target != stream->handlePosition;
    *position = stream->handlePosition = target;
    return NO_ERROR;
}

ReturnCode moveInFile(FILE* stream, int64_t offset, int origin, int64_t* position)
{
    bool isKnown = stream->handlePosition != __file::UNKNOWN;
    // The noted position lies behind the bytes read ahead, and relative moves count from there.
    if (isKnown && origin != SEEK_END)
        return moveLater(stream, origin == SEEK_CUR ? stream->handlePosition + offset : offset,
                         position);
    ExceptionScope hold(SignalHold::holdBack);
    // A memory stream gets here for all origins only while its handle position is unknown.
    if (stream->memory)
        return moveInMemory(stream, offset, origin, position);
    ReturnCode code =
        DosSetFilePtr(stream->handle, offset, static_cast<SeekOrigin>(origin), position);
    // The handle really was moved, so nothing is left for moveHandle to do.
    if (isKnown && code == NO_ERROR) {
        stream->handlePosition = *position;
        stream->isHandleElsewhere = false;
    }
    return code;
}
