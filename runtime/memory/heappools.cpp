#include "runtime/memory/threadheap.hpp"

Block** HeapPools::list(size_t size) const
{
    if (!lists || size < blockSizeFor(minimum) || size > blockSizeFor(maximum))
        return nullptr;
    return &lists[(size - blockSizeFor(minimum)) / GRANULE];
}

bool CrtHeap::emptyPool(size_t size)
{
    Block** list = pools.list(size);
    if (!list)
        return false;
    while (Block* block = *list) {
        *list = block->nextAtHand();
        pools.bytes -= size;
        putBack(block, size);
    }
    return true;
}

void CrtHeap::emptyPools()
{
    for (size_t size = blockSizeFor(pools.minimum); emptyPool(size);)
        size += GRANULE;
}

int _uflush(CrtHeap* heap, size_t size)
{
    if (!heap || !heap->isSound())
        return 1;
    HeapLock lock(*heap);
    if (!heap->pools.lists)
        return 0;
    if (size)
        return !heap->emptyPool(blockSizeFor(size));
    heap->emptyPools();
    return 0;
}

// The threads' own lists serve as pools of the run-time heap, and have counted all along.
static void countFromNow(HeapPools& pools)
{
    _ustats_t before = {};
    for (ThreadHeap* part = ThreadHeap::first(); part; part = part->following())
        part->addOwnNumbers(before);
    pools.allocations = -before._pool_allocations;
    pools.frees = -before._pool_frees;
}

int _upool(CrtHeap* heap, size_t minimum, size_t maximum, unsigned option1, unsigned option2)
{
    if (!heap || !heap->isSound() || maximum < minimum || maximum > LARGEST_REQUEST)
        return 1;
    HeapLock lock(*heap);
    if (heap->pools.lists) {
        heap->emptyPools();
        Block* lists = Block::of(heap->pools.lists);
        heap->pools = {};
        heap->free(lists);
    }
    if (!minimum)
        return 0;
    size_t count = (blockSizeFor(maximum) - blockSizeFor(minimum)) / GRANULE + 1;
    void* lists = heap->allocate(count * sizeof(Block*), true);
    if (!lists)
        return 1;
    heap->pools = {.minimum = minimum,
                   .maximum = maximum,
                   .option1 = option1,
                   .option2 = option2,
                   .lists = static_cast<Block**>(lists)};
    if (heap->ofThread)
        countFromNow(heap->pools);
    return 0;
}
