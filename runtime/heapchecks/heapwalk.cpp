#include "runtime/core/crtglobaldata.hpp"
#include "runtime/exceptions/signalhold.hpp"
#include "runtime/heapchecks/heapreader.hpp"
#include "runtime/memory/debugblock.hpp"
#include "runtime/memory/threadheap.hpp"

enum { GO_ON = 0, STOPPED = -1 };

static int show(Block* block, _uvisitor_t visitor)
{
    auto used = [&](const void* address, size_t size, const char* file = nullptr, size_t line = 0) {
        return visitor(address, size, _UBLOCK_USED, _UHEAP_SOUND, file, line);
    };
    switch (block->state()) {
    case BLOCK_FREE:
    case BLOCK_CLEAN:
    case BLOCK_AT_HAND:
    case BLOCK_ON_WAY:
    case BLOCK_PIECE:
        return visitor(block, CrtHeap::sizeOf(block), _UBLOCK_FREE, _UHEAP_SOUND, nullptr, 0);
    case BLOCK_DEBUG: {
        DebugRecord* record = DebugRecord::in(block);
        int answer = used(record, sizeof *record);
        return answer ? answer : used(record->memory(), record->size(), record->file, record->line);
    }
    default:
        return used(block->memory(), block->number());
    }
}

static void fillFree(Block* block, int fill)
{
    if (block->state() == BLOCK_PIECE) {
        PieceLists::fill(block, fill);
    } else if (block->isFree()) {
        Block* end = block->after(FreeTree::sizeOf(block));
        const bool isSealed = PieceLists::isBehindLarge(end);
        FreeTree::fill(block, fill);
        if (isSealed)
            PieceLists::sealLarge(end);
    }
}

// Visits each block of a heap, or of each part of the run-time heap.
template <class Visit>
static int walk(CrtHeap* heap, _uvisitor_t visitor, Visit visit)
{
    if (!heap || !heap->isSound())
        return _UHEAP_INVALID;
    bool empty = true;
    int status = eachPart(*heap, [&](CrtHeap& part) -> int {
        HeapReader reader(part);
        while (Block* block = reader.next()) {
            empty = false;
            if (visit(block))
                return STOPPED;
        }
        HeapFault fault = reader.fault();
        if (!fault)
            return GO_ON;
        if (visitor)
            visitor(fault.address, 0,
                    fault.kind == HEAP_FREE_BLOCK_DAMAGED ? _UBLOCK_FREE : _UBLOCK_USED,
                    _UHEAP_DAMAGED, nullptr, 0);
        return _UHEAP_DAMAGED;
    });
    if (status == STOPPED)
        return _UHEAP_SOUND;
    return status == GO_ON && empty ? _UHEAP_EMPTY : status;
}

int _uheap_walk(CrtHeap* heap, _uvisitor_t visitor)
{
    // The visitor is the program's, and the heap is locked. It may print, so a fork, which locks
    // the streams and then the heaps, waits for the end of the walk first.
    SignalHold hold(SignalHold::holdBackFromActions);
    CrtSemGuard guard(crtGlobal.locks.heapChecks);
    return walk(heap, visitor,
                [=](Block* block) { return visitor ? show(block, visitor) : GO_ON; });
}

int _uheapchk(CrtHeap* heap)
{
    return walk(heap, nullptr, [](Block*) { return GO_ON; });
}

int _uheapset(CrtHeap* heap, unsigned fill)
{
    return walk(heap, nullptr, [=](Block* block) {
        fillFree(block, fill);
        return GO_ON;
    });
}

int _heap_walk(_uvisitor_t visitor) { return _uheap_walk(_udefault(nullptr), visitor); }
int _heapchk() { return _uheapchk(_udefault(nullptr)); }
int _heapset(unsigned fill) { return _uheapset(_udefault(nullptr), fill); }
