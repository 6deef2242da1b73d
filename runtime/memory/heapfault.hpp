// What can be wrong with a heap or a pointer into it, and how the debug functions tell it.
#pragma once
#include <malloc.h>

enum HeapFaultKind {
    HEAP_NO_FAULT,
    HEAP_SEGMENT_DAMAGED,
    HEAP_SEGMENTS_DO_NOT_ADD_UP,
    HEAP_SIZES_DO_NOT_ADD_UP,
    HEAP_FREE_BLOCK_DAMAGED,
    HEAP_USED_BLOCK_DAMAGED,
    HEAP_DEBUG_RECORD_DAMAGED,
    HEAP_BLOCK_OVERRUN,
    HEAP_NOT_A_BLOCK,
    HEAP_NOT_A_HEAP,
    HEAP_DESTROYED,
};

// A place in a program's source; the file may be null.
struct SourcePlace
{
    const char* file;
    size_t line;
};

struct HeapFault
{
    explicit operator bool() const { return kind != HEAP_NO_FAULT; }

    HeapFaultKind kind;
    const void* address;
    const void* block = nullptr; // the program's, and where it was asked for
    SourcePlace origin = {};
};

void tellHeapFault(const HeapFault& fault, const SourcePlace& lastCheck, const SourcePlace& call);

// With a debugger that asks for them, reports are kept instead of being printed.
bool heapReportsAreKept();
const _heap_report_t* keptHeapReports();
void clearHeapReports();
