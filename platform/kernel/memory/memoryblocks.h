// Which private blocks exist: the host wants a block's size back when it is freed.
#pragma once
#include "platform/kernel/base/futex.h"
#include <stddef.h>

struct MemoryBlock
{
    void* address;
    size_t size;
    bool plain; // committed, to be read and written, from the start until now
};

// All under the lock. A block's place changes when others come and go.
extern Lock memoryBlocksLock;
bool addMemoryBlock(const MemoryBlock& block);
MemoryBlock* findMemoryBlock(const void* address);
void removeMemoryBlock(MemoryBlock* block);
