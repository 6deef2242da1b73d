// The entries that programs call most.
#include "platform/kernel/memory.h"
#include "runtime/core/crtlocaldata.hpp"
#include "runtime/memory/threadheap.hpp"

static void* allocateHere(size_t size)
{
    if (void* memory = threadHeap->takeAtHand(size))
        return memory;
    return ThreadHeap::allocateHere(size);
}

void* malloc(size_t size)
{
    CrtHeap* heap = crtLocal.defaultHeap;
    return heap ? _umalloc(heap, size) : allocateHere(size);
}

void* _umalloc(CrtHeap* heap, size_t size)
{
    if (!heap || !heap->isSound())
        return nullptr;
    if (heap->ofThread)
        return allocateHere(size);
    ProgramHeapLock lock(*heap);
    return heap->allocate(size);
}

void* calloc(size_t count, size_t size)
{
    CrtHeap* heap = crtLocal.defaultHeap;
    return _ucalloc(heap ? heap : _reg_heap, count, size);
}

void* _ucalloc(CrtHeap* heap, size_t count, size_t size)
{
    size_t total;
    if (!heap || !heap->isSound() || __builtin_mul_overflow(count, size, &total))
        return nullptr;
    if (heap->ofThread) {
        if (void* memory = threadHeap->takeAtHand(total))
            return __builtin_memset(memory, 0, total);
        return ThreadHeap::allocateHere(total, true);
    }
    ProgramHeapLock lock(*heap);
    return heap->allocate(total, true);
}

// Apart from free, whose usual way is quicker without the registers that this needs.
[[gnu::noinline]] static void release(Block* block)
{
    CrtHeap& heap = *heapOf(block);
    if (heap.ofThread && block->state() != BLOCK_DEBUGGED) {
        heap.ofThread->takeBack(block);
        return;
    }
    ProgramHeapLock lock(heap);
    heap.free(block);
}

void free(void* memory)
{
    if (mayHaveHeader(memory) && threadHeap->keepAtHand(Block::of(memory)))
        return;
    if (Block* block = findUsedBlock(memory))
        release(block);
}

static void* move(Block* block, size_t size)
{
    void* moved = _umalloc(heapOf(block), size);
    if (!moved)
        return nullptr;
    size_t before = block->number();
    __builtin_memcpy(moved, block->memory(), before < size ? before : size);
    free(block->memory());
    return moved;
}

// What was copied of a very large block goes back at once, or it would take its memory twice.
static void copyAndDiscard(char* to, char* from, size_t size)
{
    constexpr size_t PART = 1 << 20;
    for (; size > PART; size -= PART, to += PART, from += PART) {
        __builtin_memcpy(to, from, PART);
        discardMemory(from, PART);
    }
    __builtin_memcpy(to, from, size);
}

// A large block of the run-time heap that grows is likely to go on. It stays where it is if there
// is room behind. Else room is left in its new place: a copy for each step would take ever longer.
[[gnu::noinline]] static void* growLarge(Block* block, size_t size)
{
    CrtHeap& heap = *heapOf(block);
    if (size > LARGEST_REQUEST)
        return nullptr;
    if (&heap == &heap.ofThread->large) {
        HeapLock lock(heap);
        if (heap.extend(block, size))
            return block->memory();
    }
    void* moved = _umalloc(&heap, roomySizeFor(size) - sizeof *block);
    if (!moved)
        return move(block, size);
    Block* roomy = Block::of(moved);
    heapOf(roomy)->resize(roomy, size, BLOCK_ROOMY);
    copyAndDiscard(static_cast<char*>(moved), static_cast<char*>(block->memory()), block->number());
    free(block->memory());
    return moved;
}

// A block that needs less room gives the rest back.
void* realloc(void* memory, size_t size)
{
    constexpr size_t LARGE = 4096;
    if (!memory)
        return malloc(size);
    Block* block = findUsedBlock(memory);
    if (!block)
        return nullptr;
    if (!size) {
        free(memory);
        return nullptr;
    }
    BlockState state = block->state();
    size_t before = CrtHeap::sizeOf(block), after = blockSizeFor(size);
    if (after > before && before > LARGE && heapOf(block)->ofThread)
        return growLarge(block, size);
    if (after > before || size > LARGEST_REQUEST || state == BLOCK_SEGMENT ||
        state == BLOCK_DEBUGGED)
        return move(block, size);

    CrtHeap& heap = *heapOf(block);
    if (state == BLOCK_ROOMY && size >= block->number()) {
        heap.resize(block, size, BLOCK_ROOMY);
    } else if (after < before) {
        HeapLock lock(heap);
        heap.shrink(block, size);
    } else {
        heap.resize(block, size);
    }
    return memory;
}

size_t _msize(const void* memory)
{
    Block* block = findUsedBlock(memory);
    return block ? block->number() : 0;
}

CrtHeap* _mheap(const void* memory)
{
    Block* block = findUsedBlock(memory);
    if (!block)
        return nullptr;
    return heapOf(block)->ofThread ? _reg_heap : heapOf(block);
}
