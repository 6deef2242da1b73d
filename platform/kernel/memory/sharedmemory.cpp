#include "platform/kernel/memory/sharedmemory.h"
#include "platform/kernel/memory.h"
#include "platform/kernel/memory/uses.h"
#include <algorithm>

constexpr uint32_t PLACE = 0x0FFFFFFF;

PageRun& runOf(uint32_t block) { return area().runs[block & PLACE]; }

static void* addressOf(uint32_t block) { return area().memory[block & PLACE]; }

// 0 for an address where no block starts.
static uint32_t blockAt(const void* address)
{
    if (!isInArea(address))
        return 0;
    size_t offset = static_cast<const char*>(address) - area().memory[0];
    auto page = static_cast<uint32_t>(offset / PAGE);
    bool isStart = offset % PAGE == 0 && page < area().endOfBlocks && area().runs[page].pages;
    return isStart ? SHARED_MEMORY << 28 | page : 0;
}

// The first gap that is wide enough; the end of the area when there is none.
static uint32_t findGap(uint32_t pages)
{
    uint32_t start = area().lowestFreePage;
    for (uint32_t page = start; page < area().endOfBlocks && page - start < pages;) {
        uint32_t taken = area().runs[page].pages;
        page += taken ? taken : 1;
        if (taken)
            start = page;
    }
    return start + pages <= area().pages ? start : area().pages;
}

// Who looks for a gap reads every entry up to the end, also where no block starts. So all of them
// get real memory first.
static bool reachTo(uint32_t end)
{
    const uint32_t old = area().endOfBlocks;
    if (end <= old)
        return true;
    openBlocks(end);
    if (!commitMemory(&area().runs[old], (end - old) * sizeof(PageRun)))
        return false;
    area().endOfBlocks = end;
    return true;
}

static uint32_t addBlock(size_t size, bool commit)
{
    const size_t whole = wholePages(size);
    const auto pages = static_cast<uint32_t>(whole / PAGE);
    uint32_t start = findGap(pages);
    if (start == area().pages)
        return 0;
    if (!reachTo(start + pages))
        return 0;
    area().runs[start] = {pages, 0, static_cast<uint32_t>(whole - size)};
    if (start == area().lowestFreePage)
        area().lowestFreePage = start + pages;

    uint32_t block = SHARED_MEMORY << 28 | start;
    if (!commit || commitMemory(addressOf(block), whole))
        return block;
    endSharedMemory(block);
    return 0;
}

void endSharedMemory(uint32_t block)
{
    uint32_t start = block & PLACE, pages = runOf(block).pages;
    decommitMemory(addressOf(block), pages * PAGE);
    runOf(block).pages = 0;
    area().lowestFreePage = std::min(area().lowestFreePage, start);
    if (start + pages == area().endOfBlocks)
        area().endOfBlocks = start;
}

void endUnusedMemory()
{
    for (uint32_t page = 0; page < area().endOfBlocks; ++page) {
        const PageRun& run = area().runs[page];
        if (run.pages && !run.firstUse)
            endSharedMemory(SHARED_MEMORY << 28 | page);
    }
}

ReturnCode dropMemoryUse(const void* address, uint32_t process)
{
    uint32_t block = blockAt(address);
    return block && dropUse(block, process) ? NO_ERROR : ERROR_INVALID_ADDRESS;
}

ReturnCode allocateFor(uint32_t process, void** address, size_t size, bool commit)
{
    uint32_t block = addBlock(size, commit);
    if (!block)
        return ERROR_NOT_ENOUGH_MEMORY;
    if (!addUse(block, process)) {
        endSharedMemory(block);
        return ERROR_SYSTEM_LIMIT;
    }
    *address = addressOf(block);
    return NO_ERROR;
}

ReturnCode DosAllocSharedMem(void** address, const char* name, size_t size, uint32_t flags)
{
    if (name)
        return ERROR_NOT_SUPPORTED;
    if (!size || size > MEMORY_PAGES * PAGE)
        return ERROR_INVALID_PARAMETER;
    return takeFromArea(
        [=] { return allocateFor(ownProcessInArea(), address, size, flags & MEMORY_COMMIT); });
}

ReturnCode DosGiveSharedMem(void* address, uint32_t processId, uint32_t)
{
    return takeFromArea([=]() -> ReturnCode {
        uint32_t block = blockAt(address);
        if (!block)
            return ERROR_INVALID_ADDRESS;
        uint32_t taker = processInArea(processId);
        if (!taker)
            return ERROR_INVALID_PARAMETER;
        return addUse(block, taker) ? NO_ERROR : ERROR_SYSTEM_LIMIT;
    });
}

ReturnCode DosGetSharedMem(void* address, uint32_t)
{
    return takeFromArea([=]() -> ReturnCode {
        const uint32_t process = ownProcessInArea();
        uint32_t block = blockAt(address);
        if (!block)
            return ERROR_INVALID_ADDRESS;
        return addUse(block, process) ? NO_ERROR : ERROR_SYSTEM_LIMIT;
    });
}

size_t sizeOfSharedMem(const void* address)
{
    AreaLocked lock;
    const uint32_t block = blockAt(address);
    return block ? runOf(block).pages * PAGE - runOf(block).spare : 0;
}
