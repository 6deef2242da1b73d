#include "platform/kernel/memory.h"
#include "platform/kernel/base/pages.h"
#include "platform/kernel/memory/memoryblocks.h"
#include "platform/kernel/memory/sharedmemory.h"
#include "platform/kernel/memory/uses.h"
#include <cerrno>
#include <cstring>
#include <sys/mman.h>

// Texts are written through blocks of one page that live for a moment. A few stay at hand: clearing
// one is much cheaper than a new one from the host.
constexpr size_t SPARE_PAGES = 64;
static void* sparePages[SPARE_PAGES];
static size_t sparePageCount;

constexpr int READ_WRITE = PROT_READ | PROT_WRITE;
static int protection(uint32_t flags)
{
    if (!(flags & MEMORY_COMMIT))
        return PROT_NONE;
    return flags & MEMORY_WRITE ? READ_WRITE : PROT_READ;
}

#ifdef __SANITIZE_ADDRESS__
#include <sanitizer/lsan_interface.h>
// Pointers to the host's memory may lie in ours.
static void showToLeakCheck(void* address, size_t size)
{
    __lsan_register_root_region(address, size);
}
static void hideFromLeakCheck(void* address, size_t size)
{
    __lsan_unregister_root_region(address, size);
}
#else
static void showToLeakCheck(void*, size_t) {}
static void hideFromLeakCheck(void*, size_t) {}
#endif

static void* takeSparePage()
{
    Locked lock(memoryBlocksLock);
    if (!sparePageCount || !addMemoryBlock({sparePages[sparePageCount - 1], PAGE, true}))
        return nullptr;
    return sparePages[--sparePageCount];
}

static void* newBlock(size_t size, int access)
{
    // There may be more addresses set aside than the machine has memory. What is to be used at once
    // the host refuses now, or it would end the program later.
    const int reserve = access == PROT_NONE ? MAP_NORESERVE : 0;
    void* block = mmap(nullptr, size, access, MAP_PRIVATE | MAP_ANONYMOUS | reserve, -1, 0);
    if (block == MAP_FAILED)
        return nullptr;
    Locked lock(memoryBlocksLock);
    if (!addMemoryBlock({block, size, access == READ_WRITE})) {
        munmap(block, size);
        return nullptr;
    }
    showToLeakCheck(block, size);
    return block;
}

ReturnCode DosAllocMem(void** address, size_t size, uint32_t flags)
{
    *address = nullptr;
    if (!size || size > SIZE_MAX - PAGE)
        return ERROR_INVALID_PARAMETER;

    size = wholePages(size);
    int access = protection(flags);
    if (size == PAGE && access == READ_WRITE)
        if (void* page = takeSparePage())
            *address = memset(page, 0, PAGE);
    if (!*address)
        *address = newBlock(size, access);
    return *address ? NO_ERROR : ERROR_NOT_ENOUGH_MEMORY;
}

ReturnCode DosSetMem(void* address, size_t size, uint32_t flags)
{
    if (isInArea(address))
        return commitMemory(address, size) ? NO_ERROR : ERROR_NOT_ENOUGH_MEMORY;
    auto start = reinterpret_cast<uintptr_t>(address) & ~(PAGE - 1);
    auto end = wholePages(reinterpret_cast<uintptr_t>(address) + size);
    auto* firstPage = reinterpret_cast<void*>(start);
    {
        Locked lock(memoryBlocksLock);
        if (MemoryBlock* block = findMemoryBlock(firstPage))
            block->plain = false;
    }
    if (!mprotect(firstPage, end - start, protection(flags)))
        return NO_ERROR;
    return errno == ENOMEM ? ERROR_INVALID_ADDRESS : ERROR_ACCESS_DENIED;
}

// Answers how much of the host's memory is to be given back.
static size_t forgetBlock(MemoryBlock* block)
{
    size_t size = block->size;
    bool spare = size == PAGE && block->plain && sparePageCount < SPARE_PAGES;
    if (spare)
        sparePages[sparePageCount++] = block->address;
    removeMemoryBlock(block);
    return spare ? 0 : size;
}

void discardMemory(void* address, size_t size)
{
    const uintptr_t start = reinterpret_cast<uintptr_t>(address);
    const uintptr_t first = wholePages(start), end = (start + size) & ~(PAGE - 1);
    if (first < end)
        madvise(reinterpret_cast<void*>(first), end - first, MADV_DONTNEED);
}

ReturnCode DosFreeMem(void* address)
{
    if (isInArea(address)) {
        AreaLocked lock;
        return dropMemoryUse(address, ownProcessInArea());
    }
    size_t size;
    {
        Locked lock(memoryBlocksLock);
        MemoryBlock* block = findMemoryBlock(address);
        if (!block)
            return ERROR_INVALID_ADDRESS;
        size = forgetBlock(block);
    }
    if (size) {
        hideFromLeakCheck(address, size);
        munmap(address, size);
    }
    return NO_ERROR;
}
