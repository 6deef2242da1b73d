// Closing streams.
#include "platform/kernel/files.h"
#include "runtime/core/crtglobaldata.hpp"
#include "runtime/files/handleflags.hpp"
#include "runtime/stdio/stream.hpp"
#include <stdlib.h>

// Closes streams in a fixed order: out of the chain, then waiting bytes written, the file closed,
// the buffer and names freed, and last the stream itself. Taking it out of the chain first lets
// only one caller close it.
static bool closeFile(FILE* stream)
{
    uint32_t handle = stream->handle;
    stream->handle = -1; // the number may soon be another file's
    setHandleFlags(handle, 0);
    ReturnCode code = DosClose(handle);
    return code == NO_ERROR || failStreamCall(stream, code) == 0;
}

static void closeMemory(MemoryFile* file)
{
    CrtSemGuard guard(crtGlobal.locks.fileNames);
    // A file without a name cannot be found again, so it goes with its stream. A named one stays
    // until it is removed.
    if (*file->name)
        --file->uses;
    else
        file->destroy();
}

bool closeStream(FILE* stream)
{
    // The result is not needed: a failed write is kept in lossError, which is looked at below.
    writeOut(stream);
    bool succeeds = true;
    if (stream->memory)
        closeMemory(stream->memory);
    else
        succeeds = closeFile(stream);
    if (stream->lossError) { // what came after it tells less
        errno = stream->lossError;
        _doserrno = stream->lossCode;
        succeeds = false;
    }
    stream->memory = nullptr;
    dropBuffer(stream);
    // Neither reading nor writing is allowed from here on, which matters for standard streams, as
    // they are not freed.
    stream->access = 0;
    free(stream->ddName);
    free(stream->fileName);
    stream->ddName = stream->fileName = nullptr;
    return succeeds;
}

// A function of its own, so that the guard has let go of the lock before closeAndFree frees the
// stream that contains it.
static bool closeOwned(FILE* stream)
{
    StreamGuard guard(stream);
    return closeStream(stream);
}

static bool closeAndFree(FILE* stream)
{
    bool succeeds = closeOwned(stream);
    if (!stream->isStandard)
        free(stream);
    return succeeds;
}

int fclose(FILE* stream)
{
    if (!stream) {
        errno = ENULLSTREAM;
        return EOF;
    }
    return removeStream(stream) && closeAndFree(stream) ? 0 : EOF;
}

int _fcloseall()
{
    int count = 0;
    while (FILE* stream = removeNewest([](const FILE*) { return true; })) {
        if (!closeAndFree(stream))
            return -1;
        ++count;
    }
    return count;
}

int _rmtmp()
{
    int count = 0;
    while (FILE* stream = removeNewest([](const FILE* each) { return each->isTemporary; }))
        count += closeAndFree(stream);
    return count;
}
