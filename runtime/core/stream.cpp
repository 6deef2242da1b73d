// The streams of the process, their buffers and their files.
#include "runtime/core/stream.hpp"
#include "platform/kernel/files.h"
#include "runtime/core/crtglobaldata.hpp"
#include "runtime/core/exceptionscope.hpp"
#include "runtime/core/handleflags.hpp"
#include <malloc.h>

enum : size_t { DEFAULT_BUFFER = BUFSIZ };

#define STANDARD_STREAM(number, mode)                                                              \
    {                                                                                              \
        .buffer = standard[number].smallBuffer, .access = mode, .buffering = _IONBF,               \
        .isText = true, .isStandard = true, .handle = number                                       \
    }

// Until the run time has started they have no buffers.
static constinit __file standard[3] = {
    STANDARD_STREAM(0, MODE_READ),
    STANDARD_STREAM(1, MODE_WRITE),
    STANDARD_STREAM(2, MODE_WRITE),
};
constinit FILE* stdin = &standard[0];
constinit FILE* stdout = &standard[1];
constinit FILE* stderr = &standard[2];

static constinit FILE* newest = nullptr;

// Sets only the older link of the new stream, which must arrive with a null newer; unlink takes
// that to mean the head of the chain.
void addStream(FILE* stream)
{
    CrtSemGuard guard(crtGlobal.locks.streams);
    stream->older = newest;
    if (newest)
        newest->newer = stream;
    newest = stream;
}

// The caller owns the lock for the chain.
static void unlink(FILE* stream)
{
    (stream->newer ? stream->newer->older : newest) = stream->older;
    if (stream->older)
        stream->older->newer = stream->newer;
    stream->newer = stream->older = nullptr;
}

// Compares addresses without reading through the caller's pointer, so a stream already gone from
// the chain is simply not found. A standard stream gives true but stays linked.
bool removeStream(FILE* stream)
{
    CrtSemGuard guard(crtGlobal.locks.streams);
    FILE* place = newest;
    while (place && place != stream)
        place = place->older;
    if (place && !place->isStandard)
        unlink(place);
    return place;
}

static bool isWaitingForInput(const FILE* stream)
{
    return __atomic_load_n(&stream->waitsForInput, __ATOMIC_RELAXED);
}

// The stream found leaves the chain under the chain's lock, so two callers cannot get the same
// one. isWanted runs under that lock too, without the stream's own.
FILE* removeNewest(bool (*isWanted)(const FILE* stream))
{
    CrtSemGuard guard(crtGlobal.locks.streams);
    FILE* stream = newest;
    while (stream && (stream->isStandard || isWaitingForInput(stream) || !isWanted(stream)))
        stream = stream->older;
    if (stream)
        unlink(stream);
    return stream;
}

// Tries for the lock in slices of 10 milliseconds and gives up only once the stream is marked as
// being inside DosRead, which may not return until input comes. Any other holder is waited for,
// however long it takes.
static bool ownUnlessWaiting(FILE* stream)
{
    enum { PATIENCE = 10 }; // milliseconds
    while (requestSem(&stream->lock, PATIENCE) != NO_ERROR)
        if (isWaitingForInput(stream))
            return false;
    return true;
}

// The lock order is the chain first, then one stream at a time. A thread that owns a stream and
// then asks for the chain's lock could therefore block against this walk for good.
int countStreams(bool (*function)(FILE* stream))
{
    SignalHold hold;
    CrtSemGuard guard(crtGlobal.locks.streams);
    int count = 0;
    for (FILE *stream = newest, *older; stream; stream = older) {
        older = stream->older;
        if (!ownUnlessWaiting(stream))
            continue;
        count += function(stream);
        releaseSem(&stream->lock);
    }
    return count;
}

bool startStreams()
{
    for (__file& stream : standard) {
        // Set before testDevice, which replaces it with line buffering for a character device:
        // standard output is fully buffered into a disk file but by line on a terminal.
        stream.buffering = &stream == stderr ? _IOLBF : _IOFBF;
        testDevice(&stream);
        addStream(&stream);
        if (!giveBuffer(&stream, DEFAULT_BUFFER))
            return false;
    }
    return true;
}

// Also after a failure: what still waits has not been tried yet.
static bool writeOut(FILE* stream)
{
    size_t waiting = stream->isTemporary ? 0 : stream->unwritten();
    if (waiting == 0)
        return true;
    // Resets only the pointers; the bytes stay at the start of the buffer for writeFile. Because
    // it comes first, a failed write is not tried again by a later flush.
    emptyBuffer(stream, HAS_FLUSHED);
    return writeFile(stream, stream->buffer, waiting) == waiting;
}

void flushStandardOutput()
{
    countStreams([](FILE* stream) { return stream->isStandard && writeOut(stream); });
}

// Other threads may still use them, so none is closed.
void endStreams() { countStreams(writeOut); }

int failStream(FILE* stream, int error)
{
    stream->hasFailed = true;
    stream->readLimit = stream->writeLimit = nullptr;
    errno = error;
    return -1;
}

int failStreamCall(FILE* stream, ReturnCode code)
{
    failStream(stream, EPLATFORM);
    setPlatformError(code);
    return -1;
}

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
    // Does not free an earlier buffer, so one that the stream owns must go through dropBuffer
    // first. A size of 1 allocates 2 bytes, but bufferSize stays 1.
    auto* buffer = static_cast<char*>(_umalloc(_reg_heap, size < 2 ? 2 : size));
    stream->ownsBuffer = buffer;
    stream->buffer = buffer ? buffer : stream->smallBuffer;
    stream->bufferSize = buffer ? size : 0;
    if (!buffer)
        stream->buffering = _IONBF;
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

void testDevice(FILE* stream)
{
    uint32_t type;
    stream->isDevice = DosQueryHType(stream->handle, &type) == NO_ERROR && type != HANDLE_DISK_FILE;
    if (stream->isDevice && type == HANDLE_CHARACTER_DEVICE)
        stream->buffering = _IOLBF;
}

// Moves the file back over bytes read ahead, so that its position matches what the program has
// consumed: with 512 read and 100 taken, unread is 412 and the move is -412. Devices are left
// alone.
static bool giveBack(FILE* stream, size_t unread)
{
    int64_t position;
    ReturnCode code = unread && !stream->isDevice
                          ? moveInFile(stream, -static_cast<int64_t>(unread), SEEK_CUR, &position)
                          : ReturnCode{NO_ERROR};
    return code == NO_ERROR || failStreamCall(stream, code) == 0;
}

bool flushStream(FILE* stream)
{
    if (stream->hasFailed) {
        errno = ESTREAM;
        return false;
    }
    if (stream->operation == NOT_USED)
        return true;
    size_t unread = stream->unread(), unwritten = stream->unwritten();
    if (stream->operation == HAS_READ)
        stream->isLogicallyOver = false;
    emptyBuffer(stream, HAS_FLUSHED);
    return giveBack(stream, unread) && writeFile(stream, stream->buffer, unwritten) == unwritten;
}

static bool closeFile(FILE* stream)
{
    uint32_t handle = stream->handle;
    stream->handle = -1; // the number may soon be another file's
    // Cleared while the handle is still open, because after DosClose the number can be given to a
    // new file, whose flags would then be wiped.
    setHandleFlags(handle, 0);
    ReturnCode code = DosClose(handle);
    return code == NO_ERROR || failStreamCall(stream, code) == 0;
}

// A memory file with a name outlives the stream and only loses a use; one without a name is
// destroyed here.
static void closeMemory(MemoryFile* file)
{
    CrtSemGuard guard(crtGlobal.locks.fileNames);
    if (*file->name)
        --file->uses;
    else
        file->destroy();
}

bool closeStream(FILE* stream)
{
    // Pending bytes go out while the buffer and file still exist. A failed write does not stop the
    // steps below; it only makes the result false.
    bool succeeds = writeOut(stream);
    if (stream->memory)
        closeMemory(stream->memory);
    else
        succeeds &= closeFile(stream);
    stream->memory = nullptr;
    dropBuffer(stream);
    stream->access = 0;
    return succeeds;
}

static size_t readMemory(FILE* stream, char* to, size_t size)
{
    CrtSemGuard guard(stream->memory->lock);
    return stream->memory->read(stream->place, to, size);
}

// A count of 0 means the end or a failure, told apart by hasEnded and hasFailed; a short count
// above 0 is normal.
size_t readFile(FILE* stream, char* to, size_t size)
{
    ExceptionScope hold(SignalHold::holdBack);
    size_t count = 0;
    ReturnCode code = NO_ERROR;
    if (stream->memory) {
        count = readMemory(stream, to, size);
    } else {
        // Lets ownUnlessWaiting and removeNewest pass over this stream while DosRead blocks. They
        // look without owning the stream's lock, hence the atomic access.
        __atomic_store_n(&stream->waitsForInput, true, __ATOMIC_RELAXED);
        code = DosRead(stream->handle, to, size, &count);
        __atomic_store_n(&stream->waitsForInput, false, __ATOMIC_RELAXED);
    }
    if (code != NO_ERROR) {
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
    // Found anew for each write under the file's lock, so data that another stream has added is
    // not overwritten.
    if (stream->access & MODE_APPEND)
        stream->place = stream->memory->end();
    return stream->memory->write(stream->place, from, size);
}

size_t writeFile(FILE* stream, const char* from, size_t size)
{
    enum : ReturnCode { WRITE_FAULT = 29 };
    // An empty write succeeds without moving an appending stream. flushStream relies on this after
    // giveBack has set the position, when nothing is unwritten.
    if (size == 0)
        return 0;
    ExceptionScope hold(SignalHold::holdBack);
    size_t count = 0;
    int64_t end;
    ReturnCode code = NO_ERROR;
    if (stream->memory) {
        count = writeMemory(stream, from, size);
        if (count < size)
            failStream(stream, ENOMEM);
        return count;
    }
    if (stream->access & MODE_APPEND && !stream->isDevice)
        code = moveInFile(stream, 0, SEEK_END, &end);
    if (code == NO_ERROR)
        code = DosWrite(stream->handle, from, size, &count);
    if (code == NO_ERROR && count < size)
        code = WRITE_FAULT;
    if (code != NO_ERROR)
        failStreamCall(stream, code);
    return count;
}

static ReturnCode moveInMemory(FILE* stream, int64_t offset, int origin, int64_t* position)
{
    CrtSemGuard guard(stream->memory->lock);
    int64_t from = origin == SEEK_CUR   ? MemoryFile::positionOf(stream->place)
                   : origin == SEEK_END ? stream->memory->size()
                                        : 0;
    *position = from + offset;
    // Only a binary stream with more than plain read access lets find grow the file. The position
    // is worked out first: in a file of 100 bytes, SEEK_END with -20 gives 80.
    bool mayGrow = !stream->isText && stream->access != MODE_READ;
    if (*position < 0 || !stream->memory->find(*position, mayGrow, stream->place))
        return ERROR_NEGATIVE_SEEK;
    return NO_ERROR;
}

ReturnCode moveInFile(FILE* stream, int64_t offset, int origin, int64_t* position)
{
    ExceptionScope hold(SignalHold::holdBack);
    return stream->memory
               ? moveInMemory(stream, offset, origin, position)
               : DosSetFilePtr(stream->handle, offset, static_cast<SeekOrigin>(origin), position);
}
