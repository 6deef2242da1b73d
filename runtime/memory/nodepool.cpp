#include "runtime/memory/nodepool.hpp"
#include "platform/kernel/memory.h"

bool NodePool::grow()
{
    constexpr size_t SIZE = 65536;
    void* memory;
    if (DosAllocMem(&memory, SIZE, MEMORY_READ | MEMORY_WRITE | MEMORY_COMMIT) != NO_ERROR)
        return false;
    unused = static_cast<Node*>(memory);
    end = unused + SIZE / sizeof(Node);
    return true;
}
