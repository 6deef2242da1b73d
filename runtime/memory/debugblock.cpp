#include "runtime/memory/debugblock.hpp"
#include <string.h>

HeapFault DebugRecord::check(const CrtHeap& heap)
{
    Block* inner = innerHeader();
    if (signature != SOUND || (dumped != 'N' && dumped != 'Y'))
        return {HEAP_DEBUG_RECORD_DAMAGED, this};
    if (!inner->belongsTo(&heap) || inner->state() != BLOCK_DEBUGGED ||
        sizeWith(size()) != block()->number())
        return {HEAP_USED_BLOCK_DAMAGED, inner, memory(), {file, line}};
    uint32_t guard;
    __builtin_memcpy(&guard, trailer(), sizeof guard);
    if (guard != TRAILER)
        return {HEAP_BLOCK_OVERRUN, trailer(), memory(), {file, line}};
    return {};
}

void DebugRecord::enter(CrtHeap& heap)
{
    newer = nullptr;
    older = heap.debugRecords;
    if (older)
        older->newer = this;
    heap.debugRecords = this;
}

void DebugRecord::leave(CrtHeap& heap)
{
    (newer ? newer->older : heap.debugRecords) = older;
    if (older)
        older->newer = newer;
    signature = 0;
    innerHeader()->keepAtHand(0, nullptr); // or a second free would find a block in use
}

struct DebugFileName
{
    static constexpr uint32_t SOUND = 0xBEEFDDDD;
    uint32_t signature;
    DebugFileName* next; // in alphabetical order
    char text[];
};

const char* keepFileName(CrtHeap& heap, const char* name)
{
    if (!name)
        return nullptr;
    DebugFileName** place = &heap.fileNames;
    int order = 1;
    while (*place && (order = strcmp(name, (*place)->text)) > 0)
        place = &(*place)->next;
    if (*place && order == 0)
        return (*place)->text;

    size_t length = strlen(name) + 1;
    auto* entry = static_cast<DebugFileName*>(heap.allocate(sizeof(DebugFileName) + length));
    if (!entry)
        return nullptr;
    entry->signature = DebugFileName::SOUND;
    entry->next = *place;
    memcpy(entry->text, name, length);
    *place = entry;
    return entry->text;
}
