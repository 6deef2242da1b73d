// Pages of memory, private or shared between processes at one address.
#pragma once
#include "platform/kernel/errors.h"
#include <stddef.h>

enum MemoryFlags : uint32_t {
    MEMORY_READ = 0x1,
    MEMORY_WRITE = 0x2,
    MEMORY_COMMIT = 0x10,
    MEMORY_TILED = 0x40,
    MEMORY_GIVEABLE = 0x200,
};

LAYER_CALLS_BEGIN

// Whole pages that read as zero. Without MEMORY_COMMIT the range is only reserved.
ReturnCode DosAllocMem(void** address, size_t size, uint32_t flags);
ReturnCode DosSetMem(void* address, size_t size, uint32_t flags);
// Private memory goes at once, shared memory when its last use goes.
ReturnCode DosFreeMem(void* address);
bool isReadable(const void* address);
// Gives back what whole pages of private memory held. They read as zero.
void discardMemory(void* address, size_t size);

ReturnCode DosAllocSharedMem(void** address, const char* name, size_t size, uint32_t flags);
ReturnCode DosGiveSharedMem(void* address, uint32_t processId, uint32_t access);
ReturnCode DosGetSharedMem(void* address, uint32_t access);
// As it was asked for; 0 for an address where no shared memory starts.
size_t sizeOfSharedMem(const void* address);
LAYER_CALLS_END
