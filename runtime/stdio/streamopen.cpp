// Opening streams.
#include "runtime/stdio/streamopen.hpp"
#include "platform/kernel/files.h"
#include "runtime/core/crtglobaldata.hpp"
#include "runtime/core/platformcall.hpp"
#include "runtime/files/handleflags.hpp"
#include <malloc.h>
#include <string.h>

struct HandleAccess
{
    uint32_t access;
    OpenAction action;
};

static HandleAccess handleAccess(uint8_t access)
{
    switch (access) {
    case MODE_READ:
        return {ACCESS_READ, OPEN_EXISTING};
    case MODE_READ | MODE_UPDATE:
        return {ACCESS_READ_WRITE, OPEN_EXISTING};
    case MODE_WRITE:
        return {ACCESS_WRITE, REPLACE_OR_CREATE};
    case MODE_WRITE | MODE_UPDATE:
        return {ACCESS_READ_WRITE, REPLACE_OR_CREATE};
    default: // adding to a text needs a look at its end
        return {ACCESS_READ_WRITE, OPEN_OR_CREATE};
    }
}

// Puts a disk file where the first transfer takes place.
static bool goToStart(FILE* stream)
{
    int64_t position;
    ReturnCode code = NO_ERROR;
    // A device has no place to move to, so it always succeeds here.
    if (!stream->isDevice)
        code = moveInFile(stream, 0, stream->access & MODE_APPEND ? SEEK_END : SEEK_SET, &position);
    return code == NO_ERROR || failStreamCall(stream, code) == 0;
}

static bool openHandle(FILE* stream, const StreamName& name)
{
    static constexpr ErrorMeaning meanings[] = {
        {ERROR_SHARING_VIOLATION, EBUSY},
        {ERROR_OPEN_FAILED, EOPEN},
    };
    HandleAccess wanted = handleAccess(stream->access);
    // A temporary name that is already taken must fail rather than replace somebody's file.
    if (stream->isTemporary)
        wanted.action = CREATE_NEW;
    uint32_t mode = wanted.access | name.share | ERRORS_RETURNED;
    if (name.writesThrough)
        mode |= WRITE_THROUGH;
    // Child processes use what the standard streams lead to.
    if (!stream->isStandard)
        mode |= NOT_INHERITED;
    OpenedFile file;
    ReturnCode code = withEnoughHandles([&] {
        return openFile(name.fileName, &file, stream->isTemporary ? FILE_UNNAMED : FILE_NORMAL,
                        wanted.action, mode);
    });
    if (code != NO_ERROR)
        return failWith(code, meanings) == 0;
    stream->handle = file.handle;
    if (!stream->isStandard) {
        // Standard streams keep the UNKNOWN from setMode, because a child process that shares the
        // handle can move it.
        if (file.type == HANDLE_DISK_FILE)
            stream->handlePosition = 0;
        setHandleFlags(stream->handle, HANDLE_NAMED);
    }
    setDevice(stream, file.type);
    // Only a stream that may add to or change an existing text has its end cut. One that just
    // reads leaves the Ctrl-Z in the file, and the reading code holds it back at the end; isEndCut
    // switches that off.
    bool maySeeEnd = stream->isText && stream->access & (MODE_APPEND | MODE_UPDATE);
    if (file.taken == FILE_EXISTED && maySeeEnd && !stream->isDevice)
        stream->isEndCut = cutCtrlZ(stream->handle);
    // This comes after the cut, so that an appending stream goes to the end as the cut left it.
    if (!(stream->access & MODE_APPEND) || goToStart(stream))
        return true;
    // The caller only frees the stream after a failure, so the handle must be closed here.
    DosClose(stream->handle);
    return false;
}

// The current directory may change before the stream is opened again.
static void makeAbsolute(char*& name)
{
    char path[PATH_LIMIT];
    if (*name == '/' || DosQueryFullName(name, path, sizeof path) != NO_ERROR)
        return;
    // The old name is freed only once the new one has its memory. If any step fails, the name
    // stays as given, which works as long as the directory does not change.
    if (auto* absolute = static_cast<char*>(_umalloc(_reg_heap, strlen(path) + 1))) {
        free(name);
        name = strcpy(absolute, path);
    }
}

// The caller owns the lock for file names.
static bool openMemory(FILE* stream, const char* name)
{
    MemoryFile* file = findMemoryFile(name);
    // Writing anew clears the file, which must not happen while other streams use it. Reading and
    // appending may share it, and each stream adds one to uses.
    if (file && file->uses && stream->access & MODE_WRITE)
        return refuse(EBUSY);
    if (!file && stream->access & MODE_READ)
        return refuse(EOPEN);
    if (!file) {
        file = MemoryFile::make(name);
        if (!file)
            return refuse(ENOMEM);
        // A temporary file stays out of the list, so no other stream can find it by name.
        if (!stream->isTemporary)
            addMemoryFile(file);
    } else if (stream->access & MODE_WRITE) {
        file->clear();
    }
    ++file->uses;
    stream->memory = file;
    stream->memoryPosition = 0;
    return true;
}

// False when the file is none in memory, or could not be opened there; then errno is set.
static bool openIfMemory(FILE* stream, const StreamMode& mode, const StreamName& name,
                         bool* isMemory)
{
    // Held over both the search and the opening. Otherwise two threads could each miss the name
    // and make the file twice.
    CrtSemGuard guard(crtGlobal.locks.fileNames);
    *isMemory = mode.kind == MEMORY_FILE || name.isMemory || findMemoryFile(name.fileName);
    return *isMemory && openMemory(stream, name.fileName);
}

// Also used on streams that were open before, so it resets flags, buffer and position. It does not
// itself touch the handle, the names or isTemporary.
void setMode(FILE* stream, const StreamMode& mode)
{
    stream->access = mode.access;
    stream->isText = mode.isText;
    stream->hasEnded = stream->hasFailed = false;
    stream->lossError = 0;
    stream->isLogicallyOver = stream->isEndCut = false;
    dropBuffer(stream);
    stream->operation = NOT_USED;
    stream->width = 0;
    stream->handlePosition = __file::UNKNOWN;
    stream->isHandleElsewhere = false;
}

bool giveFullBuffer(FILE* stream, const StreamMode& mode, const StreamName& name)
{
    // The size in the mode wins over the one in the name: 512 in the mode and 4096 in the variable
    // give 512. A size of 0 in the mode gives BUFSIZ and does not fall back to the name.
    long size = mode.sizes.block != RecordSizes::NOT_GIVEN ? mode.sizes.block : name.sizes.block;
    // Line buffering survives; anything else becomes full buffering.
    stream->buffering = stream->buffering == _IOLBF ? _IOLBF : _IOFBF;
    return giveBuffer(stream, size > 0 ? size : BUFSIZ) || refuse(ENOMEM);
}

bool openStream(FILE* stream, const StreamMode& mode, StreamName& name)
{
    setMode(stream, mode);
    bool isMemory;
    if (!openIfMemory(stream, mode, name, &isMemory)) {
        // When isMemory is set the opening in memory has failed, and the disk must not be tried
        // instead.
        if (isMemory || !openHandle(stream, name))
            return false;
        makeAbsolute(name.fileName);
        if (!giveFullBuffer(stream, mode, name)) {
            closeStream(stream);
            return false;
        }
    }
    // The stream keeps the names, for reopening.
    stream->ddName = name.ddName;
    stream->fileName = name.fileName;
    // The stream owns the strings now; without the nulls the destructor of name would free them as
    // well. After a failure they still belong to name.
    name.ddName = name.fileName = nullptr;
    return true;
}

static FILE* makeStream()
{
    // The memory must be zeroed, because setMode drops the old buffer before anything has set
    // those fields.
    auto* stream = static_cast<FILE*>(_ucalloc(_reg_heap, 1, sizeof(FILE)));
    if (!stream)
        errno = ENOMEM;
    return stream;
}

FILE* openNew(const StreamMode& mode, StreamName& name, bool isTemporary)
{
    FILE* stream = makeStream();
    if (!stream)
        return nullptr;
    stream->isTemporary = isTemporary;
    if (openStream(stream, mode, name)) {
        // Added only when complete, so whoever goes through the list finds no half-opened stream.
        // After a failure openStream has closed what it opened, and freeing is enough.
        addStream(stream);
        return stream;
    }
    free(stream);
    return nullptr;
}

FILE* fopen(const char* name, const char* mode)
{
    if (!name || !*name || !mode) {
        errno = name && *name ? EMODE : EFILENAME;
        return nullptr;
    }
    // This may wait for another program that is stopped, and the user may want to end it meanwhile.
    SignalHold hold(SignalHold::holdBackFromActions);
    StreamMode how;
    StreamName where;
    // Both texts are parsed before anything is opened, so a bad mode cannot empty a file.
    return how.parse(mode) && where.parse(name, WITH_OPTIONS) ? openNew(how, where, false)
                                                              : nullptr;
}

// Whether a handle that the program has opened can serve a stream.
static bool isFit(uint32_t handle, uint8_t access)
{
    uint32_t platformAccess;
    if (queryFileAccess(handle, &platformAccess) != NO_ERROR)
        return false;
    bool appends = handleFlags(handle) & HANDLE_APPEND;
    if (access == MODE_READ)
        return platformAccess != ACCESS_WRITE;
    if (access & MODE_UPDATE && platformAccess != ACCESS_READ_WRITE)
        return false;
    // A handle that appends can serve only an appending stream, since others must be able to write
    // in the middle. The reverse is allowed: mode "a" takes a handle without HANDLE_APPEND.
    return platformAccess != ACCESS_READ && (access & MODE_APPEND || !appends);
}

FILE* _fdopen(int handle, const char* mode)
{
    StreamMode how;
    if (mode && !how.parse(mode))
        return nullptr;
    if (!mode || how.kind == MEMORY_FILE || !isFit(handle, how.access)) {
        // EBADF is left for a good mode that the handle does not suit. A mode that cannot be
        // parsed has already set errno above.
        errno = mode && how.kind != MEMORY_FILE ? EBADF : EMODE;
        return nullptr;
    }
    FILE* stream = makeStream();
    if (!stream)
        return nullptr;
    setMode(stream, how);
    stream->handle = handle;
    testDevice(stream);
    // After a failure only the stream is freed; the handle stays open, as it belongs to the
    // program.
    if (!goToStart(stream) || !giveFullBuffer(stream, how, StreamName())) {
        free(stream);
        return nullptr;
    }
    // Must follow setMode, which clears the flag. The handle remembers a cut made before there was
    // a stream.
    stream->isEndCut = handleFlags(handle) & HANDLE_END_CUT;
    addStream(stream);
    return stream;
}
