#include "runtime/memory/heapfault.hpp"
#include "runtime/core/messages.hpp"
#include "runtime/core/numbertext.hpp"
#include <stdlib.h>

enum HeapMessage : int {
    MESSAGE_SIZES = 70,
    MESSAGE_SEGMENT_SIZES = 71,
    MESSAGE_NOT_A_BLOCK = 72,
    MESSAGE_OVERRUN = 73,
    MESSAGE_OWN_DATA = 74,
    MESSAGE_NOT_A_HEAP = 75,
    MESSAGE_DESTROYED = 76,
    MESSAGE_FREE_BLOCK = 77,
    MESSAGE_USED_BLOCK = 80,
    MESSAGE_CALL = 81,
    MESSAGE_LAST_CHECK = 82,
    MESSAGE_BYTES = 156,
    MESSAGE_ORIGIN = 166,
};

static HeapMessage messageFor(HeapFaultKind kind)
{
    switch (kind) {
    case HEAP_SIZES_DO_NOT_ADD_UP:
        return MESSAGE_SIZES;
    case HEAP_SEGMENTS_DO_NOT_ADD_UP:
        return MESSAGE_SEGMENT_SIZES;
    case HEAP_FREE_BLOCK_DAMAGED:
        return MESSAGE_FREE_BLOCK;
    case HEAP_USED_BLOCK_DAMAGED:
        return MESSAGE_USED_BLOCK;
    case HEAP_BLOCK_OVERRUN:
        return MESSAGE_OVERRUN;
    case HEAP_NOT_A_BLOCK:
        return MESSAGE_NOT_A_BLOCK;
    case HEAP_NOT_A_HEAP:
        return MESSAGE_NOT_A_HEAP;
    case HEAP_DESTROYED:
        return MESSAGE_DESTROYED;
    default:
        return MESSAGE_OWN_DATA;
    }
}

constexpr int MOST_REPORTS = 8;
static constinit _heap_report_t reports[MOST_REPORTS + 1]{};
static constinit int reportCount = 0;

bool heapReportsAreKept()
{
    static constinit int answer = -1;
    int known = __atomic_load_n(&answer, __ATOMIC_RELAXED);
    if (known < 0) {
        known = getenv("KWT7XDBG") != nullptr;
        __atomic_store_n(&answer, known, __ATOMIC_RELAXED);
    }
    return known;
}

const _heap_report_t* keptHeapReports() { return reports; }
void clearHeapReports()
{
    reportCount = 0;
    reports[0]._message = 0;
}

template <size_t SIZE>
static void copyInsert(char (&to)[SIZE], const char* from)
{
    size_t length = 0;
    for (; from[length] && length < SIZE - 1; ++length)
        to[length] = from[length];
    to[length] = '\0';
}

static int insertCount(int message)
{
    switch (message) {
    case MESSAGE_SIZES:
    case MESSAGE_SEGMENT_SIZES:
        return 0;
    case MESSAGE_OVERRUN:
    case MESSAGE_USED_BLOCK:
    case MESSAGE_CALL:
    case MESSAGE_LAST_CHECK:
    case MESSAGE_ORIGIN:
        return 2;
    default:
        return 1;
    }
}

static void tell(int message, const char* first, const char* second)
{
    if (!heapReportsAreKept()) {
        printMessage(message, first, second);
        return;
    }
    if (reportCount == MOST_REPORTS)
        return;
    _heap_report_t& report = reports[reportCount++];
    const int count = insertCount(message);
    report = {._message = message, ._insert_count = count};
    if (count > 0)
        copyInsert(report._insert1, first);
    if (count > 1)
        copyInsert(report._insert2, second);
    reports[reportCount]._message = 0;
}

static void tellPlace(int message, const SourcePlace& place)
{
    if (place.file)
        tell(message, NumberText::decimal(place.line), place.file);
}

// What stands there now, often tells who wrote it.
static void tellBytes(const void* address)
{
    uint64_t bytes;
    __builtin_memcpy(&bytes, address, sizeof bytes);
    tell(MESSAGE_BYTES, NumberText::hex(__builtin_bswap64(bytes), 16), "");
}

void tellHeapFault(const HeapFault& fault, const SourcePlace& lastCheck, const SourcePlace& call)
{
    tell(messageFor(fault.kind), NumberText::address(fault.address),
         NumberText::address(fault.block));
    if (fault.kind == HEAP_BLOCK_OVERRUN || fault.kind == HEAP_USED_BLOCK_DAMAGED)
        tellBytes(fault.address);
    tellPlace(MESSAGE_ORIGIN, fault.origin);
    tellPlace(MESSAGE_LAST_CHECK, lastCheck);
    tellPlace(MESSAGE_CALL, call);
}
