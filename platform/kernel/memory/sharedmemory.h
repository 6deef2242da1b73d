// Blocks of the area that processes hand each other.
#pragma once
#include "platform/kernel/memory/area.h"

// The description of a block, known by its handle.
PageRun& runOf(uint32_t block);
// For a process that is known to live. Under the area's lock, as the next.
ReturnCode allocateFor(uint32_t process, void** address, size_t size, bool commit);
// One use of a process goes.
ReturnCode dropMemoryUse(const void* address, uint32_t process);
