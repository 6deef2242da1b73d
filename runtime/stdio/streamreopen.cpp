/*
 * Gives an open stream another file or mode while the FILE stays the same, so the pointer that the
 * program holds remains good when this succeeds. freopen takes the stream off with removeStream,
 * reopen does the work under the stream's guard, and the stream is then added again or freed. A
 * standard stream with no name at all only changes its mode.
 */
#include "runtime/stdio/streamopen.hpp"
#include <stdlib.h>

// The standard stream goes on with its handle, as text or as binary.
static bool changeMode(FILE* stream, const StreamMode& mode)
{
    if (mode.kind == MEMORY_FILE || mode.access != stream->access)
        return refuse(EMODE);
    flushStream(stream);
    setMode(stream, mode);
    testDevice(stream);
    return giveFullBuffer(stream, mode, StreamName());
}

// Without a name, the stream's own file is opened again, which stays in memory if it is there.
static bool findOldFile(FILE* stream, StreamMode& mode, StreamName& name)
{
    StreamKind before = stream->memory ? MEMORY_FILE : ANY_FILE;
    if (!stream->ddName && !stream->fileName)
        return refuse(EFILENAME);
    if (mode.kind == MEMORY_FILE && before != MEMORY_FILE)
        return refuse(EMODE);
    mode.kind = before;
    if (stream->ddName)
        return name.parse(stream->ddName, WITH_OPTIONS);
    name.fileName = stream->fileName;
    // Ownership moves to name, so the stream no longer holds the string when reopen closes it.
    stream->fileName = nullptr;
    return true;
}

static bool reopen(FILE* stream, StreamMode& mode, const char* newName)
{
    StreamName name;
    StreamGuard guard(stream);
    if (!*newName && stream->isStandard && !stream->ddName && !stream->fileName)
        return changeMode(stream, mode);
    if (*newName)
        stream->isTemporary = false;
    bool isKnown = *newName ? name.parse(newName, WITH_OPTIONS) : findOldFile(stream, mode, name);
    // findOldFile has to come first, as it reads fields of the open stream. The old file is closed
    // even when the name was refused.
    closeStream(stream);
    return isKnown && openStream(stream, mode, name);
}

FILE* freopen(const char* name, const char* mode, FILE* stream)
{
    if (!stream || !name || !mode) {
        errno = !stream ? ENULLSTREAM : !name ? EFILENAME : EMODE;
        return nullptr;
    }
    SignalHold hold;
    StreamMode how;
    if (!how.parse(mode) || !removeStream(stream))
        return nullptr;
    bool succeeds = reopen(stream, how, name);
    if (succeeds && !stream->isStandard)
        addStream(stream);
    // After a failure the caller's pointer is dead, except for a standard stream.
    if (!succeeds && !stream->isStandard)
        free(stream);
    return succeeds ? stream : nullptr;
}
