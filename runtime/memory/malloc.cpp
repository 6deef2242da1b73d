// The entries that programs call most.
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

static void release(Block* block)
{
    CrtHeap& heap = *heapOf(block);
    if (heap.ofThread && block->state() != BLOCK_DEBUGGED) {
        static_cast<ThreadHeap&>(heap).takeBack(block);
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

// Behind a large block of the run-time heap that grows, room is left to go on: a copy for each step
// would take ever longer.
static void* allocateForMove(const Block* block, size_t size)
{
    constexpr size_t LARGE = 4096;
    CrtHeap* heap = heapOf(block);
    bool grows = size > block->number() && size <= LARGEST_REQUEST;
    if (heap->ofThread && grows && block->number() >= LARGE) {
        if (void* moved = _umalloc(heap, roomySizeFor(size) - sizeof *block)) {
            Block* roomy = Block::of(moved);
            heapOf(roomy)->resize(roomy, size, BLOCK_ROOMY);
            return moved;
        }
    }
    return _umalloc(heap, size);
}

static void* move(Block* block, size_t size)
{
    void* moved = allocateForMove(block, size);
    if (!moved)
        return nullptr;
    size_t before = block->number();
    __builtin_memcpy(moved, block->memory(), before < size ? before : size);
    free(block->memory());
    return moved;
}

// A block that needs more room moves; one that needs less gives the rest back.
void* realloc(void* memory, size_t size)
{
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
