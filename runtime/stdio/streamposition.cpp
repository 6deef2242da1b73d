// Where a stream stands.
#include "platform/kernel/files.h"
#include "runtime/stdio/stream.hpp"

static void succeed(FILE* stream)
{
    stream->hasEnded = false;
    stream->isLogicallyOver = false;
    // HAS_POSITIONED replaces HAS_WRITTEN, which is what lets a stream be read after it was
    // written.
    emptyBuffer(stream, HAS_POSITIONED);
}

// The position of the next byte, which lies before the start when more was pushed back than read.
static ReturnCode findPlace(FILE* stream, int64_t* position)
{
    // Appended bytes still in the buffer will land at the end of the file, wherever the handle
    // stands now, so they are counted from there.
    bool goesToEnd =
        stream->access & MODE_APPEND && stream->operation == HAS_WRITTEN && !stream->memory;
    ReturnCode code = moveInFile(stream, 0, goesToEnd ? SEEK_END : SEEK_CUR, position);
    // The handle is ahead of the program when reading and behind it when writing. At 512 with 112
    // bytes unread and 2 pushed back the place is 398; at 100 with 20 unwritten it is 120.
    if (code == NO_ERROR)
        *position += stream->unwritten() - stream->unread() - stream->pushedCount;
    return code;
}

static long tell(FILE* stream)
{
    int64_t position;
    ReturnCode code = findPlace(stream, &position);
    if (code == NO_ERROR && position >= 0)
        return position;
    // The file answered, but the place lies before its start. Only errno is set, and the stream
    // stays usable.
    if (code == NO_ERROR)
        errno = EPOSITION;
    else
        setPlatformError(code);
    return -1;
}

long ftell(FILE* stream)
{
    StreamGuard guard(stream);
    return guard ? tell(stream) : -1;
}

static bool isPossible(FILE* stream, long offset, int origin)
{
    // In text the program sees fewer bytes than the file has, so a distance from the current place
    // or the end cannot be counted on unless it is 0. A refusal here sets errno and leaves the
    // stream as it was.
    bool isKnownPlace = offset == 0 || origin == SEEK_SET;
    if (origin < SEEK_SET || origin > SEEK_END || (origin == SEEK_SET && offset < 0))
        errno = ESEEK;
    else if (stream->hasFailed)
        errno = ESTREAM;
    else if (stream->isDevice)
        errno = ESPIPE;
    else if (stream->isText && !isKnownPlace)
        errno = ESEEK;
    else
        return true;
    return false;
}

// Behind the end of a binary file that may grow lie zeros. Who only reads stops at the end.
static ReturnCode moveBehindEnd(FILE* stream, int64_t target, int64_t end)
{
    // With a file of 100 bytes and a target of 150, mode "rb" ends up at 100 and still succeeds,
    // while "rb+" makes the file 150 bytes long.
    if (stream->access == MODE_READ)
        return moveInFile(stream, 0, SEEK_END, &end);
    ReturnCode code = DosSetFileSize(stream->handle, target);
    return code == NO_ERROR ? moveInFile(stream, target, SEEK_SET, &target) : code;
}

static int moveTo(FILE* stream, long offset, int origin, int64_t here)
{
    int64_t end, target;
    // Finding the end moves the handle there, so each way on must place it again; after a failure
    // fseek does that.
    ReturnCode code = moveInFile(stream, 0, SEEK_END, &end);
    if (code != NO_ERROR)
        return failStreamCall(stream, code);
    int64_t base = origin == SEEK_CUR ? here : origin == SEEK_END ? end : 0;
    // The sum may overflow in either direction, and a target before the start is refused just the
    // same.
    if (__builtin_add_overflow(base, offset, &target) || target < 0)
        return failStream(stream, ESEEK);

    bool isBehindEnd = target > end && !stream->memory;
    if (isBehindEnd && stream->isText)
        return failStream(stream, ESEEK);
    code = isBehindEnd ? moveBehindEnd(stream, target, end)
                       : moveInFile(stream, target, SEEK_SET, &target);
    if (code == ERROR_NEGATIVE_SEEK)
        return failStream(stream, ESEEK);
    return code == NO_ERROR ? 0 : failStreamCall(stream, code);
}

// A file reaches at least as far as the stream did, so its end matters only to moves behind that.
static bool moveWithin(FILE* stream, long base, long offset)
{
    int64_t target;
    // Up to handlePosition one move is enough, where moveTo needs two. False is no error yet,
    // because fseek then tries moveTo, which reports what is wrong.
    return !__builtin_add_overflow(base, offset, &target) && target >= 0 &&
           target <= stream->handlePosition &&
           moveInFile(stream, target, SEEK_SET, &target) == NO_ERROR;
}

// What was read ahead need not be given back.
static bool writeBeforeMove(FILE* stream)
{
    if (stream->operation == HAS_WRITTEN)
        return flushStream(stream);
    emptyBuffer(stream, HAS_FLUSHED);
    return true;
}

int fseek(FILE* stream, long offset, int origin)
{
    StreamGuard guard(stream);
    if (!guard || !isPossible(stream, offset, origin))
        return -1;
    int64_t here;
    // Must come before writeBeforeMove, which empties the buffer and with it the counts that the
    // place is worked out from.
    ReturnCode code = findPlace(stream, &here);
    if (code != NO_ERROR)
        return failStreamCall(stream, code);
    int64_t base = origin == SEEK_CUR ? here : 0;
    // Happens with SEEK_CUR only, for instance when a byte is pushed back at the very start and
    // the place is -1.
    if (base < 0) {
        errno = EPOSITION;
        return -1;
    }
    if (!writeBeforeMove(stream))
        return -1;
    bool isWithin = origin != SEEK_END && moveWithin(stream, base, offset);
    if (!isWithin && moveTo(stream, offset, origin, here) != 0) {
        // The bytes read ahead are gone, so the handle returns to where the program was, or to 0
        // if that lay before the start.
        moveInFile(stream, here < 0 ? 0 : here, SEEK_SET, &here);
        return -1;
    }
    succeed(stream);
    return 0;
}

void rewind(FILE* stream)
{
    StreamGuard guard(stream);
    if (!guard)
        return;
    // Unwritten bytes that cannot be written are dropped, and rewinding goes on.
    if (!flushStream(stream))
        emptyBuffer(stream, HAS_FLUSHED);
    int64_t position;
    ReturnCode code = moveInFile(stream, 0, SEEK_SET, &position);
    if (code != NO_ERROR) {
        failStreamCall(stream, code);
        return;
    }
    // Cleared only after the move has worked; a stream that cannot be moved stays failed.
    stream->hasFailed = false;
    stream->lossError = 0;
    succeed(stream);
}

int fgetpos(FILE* stream, fpos_t* position)
{
    SignalHold hold;
    StreamGuard guard(stream);
    // The memory file is stored along with the offset, and fsetpos compares it, so a position does
    // not fit a stream on another file.
    long offset = guard ? tell(stream) : -1;
    if (offset < 0)
        return -1;
    *position = {stream->memory, offset};
    return 0;
}

static bool isPossible(FILE* stream, const fpos_t& position)
{
    if (position._offset < 0 || position._file != stream->memory)
        return false;
    if (!stream->memory)
        return true;
    // Other streams on the same memory file may change its size, hence the lock. The place right
    // at the end is allowed.
    CrtSemGuard data(stream->memory->lock);
    return static_cast<size_t>(position._offset) <= stream->memory->size;
}

int fsetpos(FILE* stream, const fpos_t* position)
{
    SignalHold hold;
    StreamGuard guard(stream);
    if (!guard)
        return -1;
    if (!flushStream(stream))
        return -1;
    // Unlike a refused fseek, a position that does not fit marks the stream as failed.
    if (!isPossible(stream, *position))
        return failStream(stream, EPOSITION);
    int64_t reached;
    ReturnCode code = moveInFile(stream, position->_offset, SEEK_SET, &reached);
    if (code != NO_ERROR)
        return failStreamCall(stream, code);
    succeed(stream);
    return 0;
}
