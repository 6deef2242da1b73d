// The allocation functions that keep an eye on the program.
#include "runtime/heapchecks/debugcheck.hpp"
#include "runtime/memory/debugblock.hpp"
#include "runtime/memory/threadheap.hpp"

// The patterns other than zero make memory that is read before it is set, or after it was freed,
// easy to recognize.
enum Fill : int { FILL_NEW = 0xAA, FILL_ZERO = 0, FILL_FREED = 0xFB };

// Under the heap's lock.
static void* allocateGuarded(CrtHeap& heap, size_t size, const SourcePlace& call)
{
    const char* file = heap.shared ? keepFileName(heap, call.file) : call.file;
    // No name is fine if the caller gave none. If one was given but could not be kept, the request
    // fails before memory is taken.
    if (!file && call.file)
        return nullptr;
    void* outer = heap.allocate(DebugRecord::sizeWith(size), false, BLOCK_DEBUG);
    if (!outer)
        return nullptr;
    // Only the low 24 bits of the line are kept: 16777217 becomes 1. The 'N' makes the next delta
    // dump list this block.
    auto* record = static_cast<DebugRecord*>(outer);
    *record = {.signature = DebugRecord::SOUND,
               .line = static_cast<uint32_t>(call.line) & 0xFFFFFF,
               .dumped = 'N',
               .file = file};
    record->enter(heap);
    // The inner header makes the program's pointer lead to a block of its own, with the size asked
    // for and not that of the outer block.
    record->innerHeader()->use(&heap, size, BLOCK_DEBUGGED);
    constexpr uint32_t trailer = DebugRecord::TRAILER;
    // The trailer follows the last byte asked for, which can be an odd address, hence a copy by
    // bytes.
    __builtin_memcpy(record->trailer(), &trailer, sizeof trailer);
    return record->memory();
}

static void* allocate(CrtHeap* heap, size_t size, Fill fill, const SourcePlace& call)
{
    // Comes before the lock and before heap is used: a null or unsound heap ends the program here.
    // Requests refused below are checked and counted as well.
    checkAtCall(heap, call);
    if (!size || size > LARGEST_REQUEST)
        return nullptr;
    CrtHeap& part = heap->ofThread ? ThreadHeap::ofCaller() : *heap;
    HeapLock lock(part);
    void* memory = allocateGuarded(part, size, call);
    return memory ? __builtin_memset(memory, fill, size) : nullptr;
}

void* _debug_umalloc(CrtHeap* heap, size_t size, const char* file, size_t line)
{
    return allocate(heap, size, FILL_NEW, {file, line});
}

void* _debug_ucalloc(CrtHeap* heap, size_t count, size_t size, const char* file, size_t line)
{
    size_t total;
    // With a 32-bit size_t, 65536 times 65537 would wrap to 65536, and the program would get far
    // less than it asked for.
    if (__builtin_mul_overflow(count, size, &total))
        return nullptr;
    return allocate(heap, total, FILL_ZERO, {file, line});
}

void _debug_free(void* memory, const char* file, size_t line)
{
    if (!memory)
        return;
    // Does not return for a pointer that leads to no used block, so the length used for filling
    // below comes from a real header.
    Block* block = checkedBlock(memory, {file, line});
    checkAtCall(_mheap(memory), {file, line});
    // Has to precede free, after which the memory belongs to the heap again.
    __builtin_memset(memory, FILL_FREED, block->number());
    free(memory);
}

void* _debug_realloc(void* memory, size_t size, const char* file, size_t line)
{
    if (!memory)
        return _debug_malloc(size, file, line);
    Block* block = checkedBlock(memory, {file, line});
    if (!size) {
        _debug_free(memory, file, line);
        return nullptr;
    }
    // The block moves even when it shrinks, so old pointers to it go stale each time. If there is
    // no memory, the old block stays as it was and null is returned.
    void* moved = _debug_umalloc(_mheap(memory), size, file, line);
    if (moved) {
        size_t before = block->number();
        // From 100 to 40 bytes copies 40; from 40 to 100 copies 40 and leaves the other 60 with
        // FILL_NEW.
        __builtin_memcpy(moved, memory, before < size ? before : size);
        __builtin_memset(memory, FILL_FREED, before);
        free(memory);
    }
    return moved;
}

int _debug_uheapmin(CrtHeap* heap, const char* file, size_t line)
{
    checkAtCall(heap, {file, line});
    return _uheapmin(heap);
}

void* _debug_malloc(size_t size, const char* file, size_t line)
{
    return _debug_umalloc(_udefault(nullptr), size, file, line);
}
void* _debug_calloc(size_t count, size_t size, const char* file, size_t line)
{
    return _debug_ucalloc(_udefault(nullptr), count, size, file, line);
}
int _debug_heapmin(const char* file, size_t line)
{
    return _debug_uheapmin(_udefault(nullptr), file, line);
}

void* _debug_tmalloc(size_t size, const char* file, size_t line)
{
    return _debug_umalloc(&tiledHeap, size, file, line);
}
void* _debug_tcalloc(size_t count, size_t size, const char* file, size_t line)
{
    return _debug_ucalloc(&tiledHeap, count, size, file, line);
}
void* _debug_trealloc(void* memory, size_t size, const char* file, size_t line)
{
    // Only a null pointer needs the tiled heap named; otherwise the new block comes from the heap
    // that the old one is in.
    return memory ? _debug_realloc(memory, size, file, line) : _debug_tmalloc(size, file, line);
}
void _debug_tfree(void* memory, const char* file, size_t line) { _debug_free(memory, file, line); }
int _debug_theapmin(const char* file, size_t line)
{
    return _debug_uheapmin(&tiledHeap, file, line);
}
