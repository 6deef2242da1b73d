// What the debug functions put around the bytes that they hand out:
// a block's header, this record, an inner header, the program's bytes, a trailer.
#pragma once
#include "runtime/memory/heap.hpp"
#include "runtime/memory/heapfault.hpp"

struct DebugRecord
{
    enum : uint32_t { SOUND = 0xBEEFCCCC, TRAILER = 0xBADDBEEF };

    static size_t sizeWith(size_t request)
    {
        return sizeof(DebugRecord) + sizeof(Block) + request + sizeof(uint32_t);
    }
    static DebugRecord* in(Block* block) { return static_cast<DebugRecord*>(block->memory()); }
    static DebugRecord* of(Block* innerHeader)
    {
        return reinterpret_cast<DebugRecord*>(innerHeader) - 1;
    }

    Block* block() { return Block::of(this); }
    Block* innerHeader() { return reinterpret_cast<Block*>(this + 1); }
    char* memory() { return static_cast<char*>(innerHeader()->memory()); }
    size_t size() { return innerHeader()->number(); }
    void* trailer() { return memory() + size(); }

    HeapFault check(const CrtHeap& heap);
    // On the heap's list.
    void enter(CrtHeap& heap);
    void leave(CrtHeap& heap);

    uint32_t signature;
    uint32_t line : 24;
    uint32_t dumped : 8; // 'Y' once a dump has shown it, 'N' before
    const char* file;
    DebugRecord* newer;
    DebugRecord* older;
};

// A shared heap keeps file names of its own: the program's are not there in other processes. Null
// without memory.
const char* keepFileName(CrtHeap& heap, const char* name);
