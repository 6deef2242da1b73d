/*
 * Keeps 16 bits of flags for each handle below 0x10000; other handles read as 0 and cannot be set.
 */
#include "runtime/files/handleflags.hpp"
#include "platform/kernel/files.h"

// The host gives it pages as handles appear.
static constinit uint16_t table[0x10000];

static bool hasEntry(int handle) { return handle >= 0 && handle < 0x10000; }

uint16_t handleFlags(int handle) { return hasEntry(handle) ? table[handle] : 0; }

bool setHandleFlags(int handle, uint16_t flags)
{
    if (!hasEntry(handle))
        return false;
    table[handle] = flags;
    return true;
}

bool addHandleFlags(int handle, uint16_t flags)
{
    return setHandleFlags(handle, handleFlags(handle) | flags);
}

// Moving to -1 from the end fails for an empty file. With 100 bytes, last is 99, which is also the
// new size. The pointer ends at the start either way.
bool cutCtrlZ(uint32_t handle)
{
    int64_t last, start;
    char byte;
    size_t count;
    bool wasCut = DosSetFilePtr(handle, -1, SEEK_FROM_END, &last) == NO_ERROR &&
                  DosRead(handle, &byte, 1, &count) == NO_ERROR && count == 1 && byte == CTRL_Z &&
                  DosSetFileSize(handle, last) == NO_ERROR;
    DosSetFilePtr(handle, 0, SEEK_FROM_START, &start);
    return wasCut;
}
