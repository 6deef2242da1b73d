/*
 * Maps the area that processes share, once, on the first call that needs it. The file's area is
 * tried first, at the fixed address; failing that, the process gets an anonymous one of its own.
 * Block pages start out inaccessible: openBlocks opens them in steps, and isNewBlock catches up
 * when another process has moved the end of the blocks.
 */
#include "platform/kernel/memory/area.h"
#include "platform/kernel/memory/areafile.h"
#include "platform/kernel/threads/thread.h"
#include <algorithm>
#include <cstddef>
#include <cstdio>
#include <cstdlib>
#include <sys/mman.h>
#include <unistd.h>

// Free in plain processes and under the usual checking tools.
static void* const areaAddress = reinterpret_cast<void*>(0x7ea000000000);

static std::atomic<Area*> mapped;

static bool prepareArea(Area& area, uint32_t pages)
{
    // The tables reserve their entries as they grow, but not their own first words.
    void* firstWords[] = {&area,         &area.uses,   &area.events,
                          &area.mutexes, &area.queues, &area.elements};
    for (void* start : firstWords)
        if (!commitMemory(start, sizeof(uint64_t)))
            return false;
    if (!commitMemory(&area.claims, offsetof(ClaimTable, entries)) ||
        !commitMemory(area.names, offsetof(Area, runs) - offsetof(Area, names)))
        return false;
    makeRobustLock(area.lock);
    area.pages = pages;
    // Written last, as openAreaFile takes a file with this mark for a complete area.
    area.mark = AREA_MARK;
    return true;
}

// With 0 pages this covers the tables alone, which is all that preparing a file needs.
static constexpr size_t sizeWith(uint32_t pages) { return offsetof(Area, memory) + pages * PAGE; }

static bool allowAccess(void* start, size_t size)
{
    return !mprotect(start, wholePages(size), PROT_READ | PROT_WRITE);
}

static Area* map(void* address, uint32_t pages, int flags, int file)
{
    // Only addresses are taken at first. Everything in front of runs is then opened; runs and
    // memory wait for openBlocks.
    void* place =
        mmap(address, sizeWith(pages), PROT_NONE, MAP_SHARED | MAP_NORESERVE | flags, file, 0);
    if (place == MAP_FAILED || !allowAccess(place, offsetof(Area, runs)))
        return nullptr;
    return static_cast<Area*>(place);
}

bool prepareAreaFile(int file)
{
    // The new file reads as zeros, which is what empty tables and chains look like.
    if (ftruncate(file, sizeof(Area)))
        return false;
    Area* area = map(nullptr, 0, 0, file);
    const bool isPrepared = area && prepareArea(*area, MEMORY_PAGES);
    if (area)
        munmap(area, sizeWith(0));
    return isPrepared;
}

static Area* mapShared()
{
    const int file = openAreaFile();
    if (file < 0)
        return nullptr;
    // Fails when something else lies there, instead of replacing it. The address must be the same
    // for all, since shared records hold pointers.
    Area* area = map(areaAddress, MEMORY_PAGES, MAP_FIXED_NOREPLACE, file);
    // The mapping lasts without the handle.
    close(file);
    return area;
}

// A process with little room for addresses gets by with less.
static Area* mapOwn()
{
    constexpr uint32_t FEW_PAGES = 16384;
    for (uint32_t pages : {uint32_t{MEMORY_PAGES}, FEW_PAGES}) {
        Area* area = map(nullptr, pages, MAP_ANONYMOUS, -1);
        if (area && prepareArea(*area, pages))
            return area;
    }
    return nullptr;
}

static bool isAlone;

static void mapArea()
{
    Area* const shared = mapShared();
    // Set before mapped, so whoever sees an area also sees whether it is shared.
    isAlone = !shared;
    mapped = shared ? shared : mapOwn();
}

bool hasArea()
{
    static pthread_once_t done = PTHREAD_ONCE_INIT;
    // Other threads wait here until the mapping is done. After a failure mapped stays null, and it
    // is not tried again.
    if (!mapped)
        pthread_once(&done, mapArea);
    return mapped;
}

Area& area()
{
    if (hasArea())
        return *mapped;
    fputs("There is no room for shared memory.\n", stderr);
    abort();
}

void tellIfAlone()
{
    static std::atomic<bool> isTold;
    if (hasArea() && isAlone && !isTold.exchange(true))
        fputs("Locks, messages and memory cannot be shared with other programs here.\n", stderr);
}

bool isInArea(const void* address)
{
    // Read directly, so that asking about an address does not map the area.
    const Area* area = mapped;
    return area && address >= area->memory && address < area->memory + area->pages;
}

// Access is granted per process, so this is not kept in the area, unlike endOfBlocks.
static std::atomic<uint32_t> openedPages;

void openBlocks(uint32_t end)
{
    constexpr uint32_t STEP = 256; // most processes never need more than the first ones
    if (end <= openedPages)
        return;
    // Rounds up to whole steps, 300 to 512, but not beyond the pages that are mapped.
    end = std::min((end + STEP - 1) / STEP * STEP, area().pages);
    allowAccess(area().runs, end * sizeof(PageRun));
    allowAccess(area().memory, end * PAGE);
    openedPages = end;
}

bool isNewBlock(const void* address)
{
    if (!isInArea(address))
        return false;
    auto page =
        static_cast<uint32_t>((static_cast<const char*>(address) - area().memory[0]) / PAGE);
    uint32_t end = area().endOfBlocks;
    // With 256 pages opened and endOfBlocks at 300, page 280 is new here, while page 310 belongs
    // to no block.
    if (page < openedPages || page >= end)
        return false;
    openBlocks(end);
    return true;
}
