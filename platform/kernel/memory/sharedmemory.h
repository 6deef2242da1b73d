// Blocks of the area that processes hand each other.
#pragma once
#include "platform/kernel/memory/area.h"

// The description of a block, known by its handle.
PageRun& runOf(uint32_t block);
// One use of a process goes. Under the area's lock.
ReturnCode dropMemoryUse(const void* address, uint32_t process);
