#include "runtime/core/nodepool.hpp"
#include "platform/kernel/memory.h"

bool NodePool::grow()
{
    constexpr size_t SIZE = 65536;
    void* memory;
    if (DosAllocMem(&memory, SIZE, MEMORY_READ | MEMORY_WRITE | MEMORY_COMMIT) != NO_ERROR)
        return false;
    auto* nodes = static_cast<Node*>(memory);
    for (size_t i = 0; i < SIZE / sizeof(Node); ++i)
        drop(&nodes[i]);
    return true;
}
