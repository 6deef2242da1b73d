/*
 * Walks through heaps in search of damage and, when it finds some, reports it and ends the
 * program. Calls from the debug functions pass through checkAtCall, which lets only some of them
 * reach the full walk in checkAlways. The semaphore checking guards the walks and the counters for
 * skipping; findFault expects its caller to hold it. Each heap keeps the place of its last passed
 * check, which a report can set beside the place where the fault came to light. The status query
 * at the end uses the same walk but returns its finding.
 */
#include "runtime/heapchecks/debugcheck.hpp"
#include "runtime/core/crtglobaldata.hpp"
#include "runtime/heapchecks/heapreader.hpp"
#include "runtime/memory/threadheap.hpp"
#include <stdlib.h>

// One check at a time, so that reports do not mix.
static constinit CrtSem& checking = crtGlobal.locks.heapChecks;

// Expects checking to be held and releases it before the program ends.
[[noreturn]] static void endProgram(const HeapFault& fault, const SourcePlace& lastCheck,
                                    const SourcePlace& call)
{
    tellHeapFault(fault, lastCheck, call);
    releaseSem(&checking);
    if (heapReportsAreKept())
        __asm__ volatile("int3");
    abort();
}

static HeapFault findFault(CrtHeap* heap)
{
    if (!heap)
        return {HEAP_NOT_A_HEAP, heap};
    // The signature is judged before the parts are visited, since the walk would follow pointers
    // out of something that is no heap.
    if (!heap->isSound())
        return {heap->signature == CrtHeap::DESTROYED ? HEAP_DESTROYED : HEAP_NOT_A_HEAP, heap};
    HeapFault fault = {};
    eachPart(*heap, [&](CrtHeap& part) {
        HeapReader reader(part);
        // The body is empty because next does the checking as it moves on; fault then tells why it
        // stopped.
        while (reader.next()) {
        }
        fault = reader.fault();
        return fault ? 1 : 0;
    });
    return fault;
}

void checkAlways(CrtHeap* heap, const SourcePlace& call)
{
    requestSem(&checking, WAIT_FOREVER);
    HeapFault fault = findFault(heap);
    if (fault)
        endProgram(fault, heap && heap->isSound() ? heap->lastCheck : SourcePlace{}, call);
    // A call without a file leaves the earlier place standing. The heap cannot be null here, as
    // that counts as a fault.
    if (call.file)
        heap->lastCheck = call;
    releaseSem(&checking);
}

struct Skips
{
    unsigned long first; // calls that are not checked at all
    unsigned long every; // of the others one in so many is
};

// "5" checks each fifth call; "5,100" leaves out the first 100 and then checks calls 105, 110 and
// so on. Text that gives 0 or no number keeps the default of checking each call.
static Skips readSkips()
{
    Skips skips = {0, 1};
    const char* text = getenv("KWT7_HEAP_SKIP");
    if (!text)
        return skips;
    char* end;
    if (unsigned long every = strtoul(text, &end, 10)) {
        skips.every = every;
        if (*end == ',')
            skips.first = strtoul(end + 1, nullptr, 10);
    }
    return skips;
}

static bool isDue()
{
    static constinit Skips skips = {};
    static constinit unsigned long calls = 0;
    requestSem(&checking, WAIT_FOREVER);
    // A zero in every means that the environment was not read yet. readSkips does not answer 0, so
    // this happens once and the division below is sound.
    if (!skips.every)
        skips = readSkips();
    ++calls;
    bool due = calls > skips.first && (calls - skips.first) % skips.every == 0;
    releaseSem(&checking);
    return due;
}

void checkAtCall(CrtHeap* heap, const SourcePlace& call)
{
    // A null or unsound heap goes to the full check at once, without being counted by isDue.
    if (!heap || !heap->isSound() || isDue())
        checkAlways(heap, call);
}

Block* checkedBlock(const void* memory, const SourcePlace& call)
{
    Block* block = findUsedBlock(memory);
    if (block)
        return block;
    // It may be one whose header was written over.
    requestSem(&checking, WAIT_FOREVER);
    CrtHeap* heap = _udefault(nullptr);
    // A damaged heap explains the bad pointer better, so it is reported first; only if the walk
    // finds nothing is the pointer itself blamed.
    HeapFault damage = findFault(heap);
    endProgram(damage ? damage : HeapFault{HEAP_NOT_A_BLOCK, memory}, heap->lastCheck, call);
}

void __uheap_check(CrtHeap* heap) { checkAlways(heap, {}); }
void _uheap_check(CrtHeap* heap, const char* file, size_t line) { checkAlways(heap, {file, line}); }
void __heap_check() { checkAlways(_udefault(nullptr), {}); }
void _heap_check(const char* file, size_t line) { checkAlways(_udefault(nullptr), {file, line}); }
void __theap_check() { checkAlways(&tiledHeap, {}); }
void _theap_check(const char* file, size_t line) { checkAlways(&tiledHeap, {file, line}); }

// Only a probe: the lock is released again at once and may be taken by another thread right after.
static bool isBusy(CrtSem& lock)
{
    if (requestSem(&lock, 0) != NO_ERROR)
        return true;
    releaseSem(&lock);
    return false;
}

const _heap_status_t* _xdbg_heap_check()
{
    static constinit _heap_status_t status = {};
    status._reports = keptHeapReports();
    CrtHeap* heap = _udefault(nullptr);
    CrtHeap& own = heap->ofThread ? ThreadHeap::ofCaller() : *heap;
    // Both requests return without waiting. If the heap's lock is busy, checking is not asked for,
    // so the early return has nothing to release.
    status._busy = isBusy(own.lock) || requestSem(&checking, 0) != NO_ERROR;
    if (status._busy)
        return &status;

    // Comes after the busy test, so a busy answer leaves the kept reports as they were.
    clearHeapReports();
    status._active = 1;
    HeapFault fault = findFault(heap);
    if (fault)
        tellHeapFault(fault, heap->lastCheck, {});
    status._sound = !fault;
    status._active = 0;
    releaseSem(&checking);
    return &status;
}
