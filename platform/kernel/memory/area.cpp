#include "platform/kernel/memory/area.h"
#include "platform/kernel/memory/uses.h"
#include "platform/kernel/threads/thread.h"
#include <algorithm>
#include <cerrno>
#include <climits>
#include <cstddef>
#include <cstdio>
#include <cstdlib>
#include <fcntl.h>
#include <sys/mman.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <unistd.h>

// Free in plain processes and under the usual checking tools.
static void* const areaAddress = reinterpret_cast<void*>(0x7ea000000000);

// Raised whenever a record changes its meaning; a change of size tells by itself.
enum : unsigned { AREA_VERSION = 4 };

static std::atomic<Area*> mapped;

// Processes that do not see each other's ids or times, as in containers, have areas of their own.
static uint64_t namespaceOf(const char* kind)
{
    struct stat info;
    return stat(kind, &info) ? 0 : info.st_ino;
}

// Nobody else can have made or changed what lies in such a folder.
static bool isOwnFolder(const struct stat& info)
{
    return S_ISDIR(info.st_mode) && info.st_uid == geteuid() && !(info.st_mode & 022);
}

// Anybody may make folders there, and have taken the first names of this one.
static bool makeFolder(char* folder, size_t size)
{
    enum { NAMES = 100 };
    struct stat info;
    for (bool mayMake : {false, true})
        for (int i = 0; i < NAMES; ++i) {
            snprintf(folder, size, "/dev/shm/orvik-%u-%d", geteuid(), i);
            if (mayMake)
                mkdir(folder, 0700);
            if (!lstat(folder, &info) && isOwnFolder(info))
                return true;
        }
    return false;
}

// The environment may still name the folder of whoever started the program as another user, or one
// that went when he logged out.
static bool findFolder(char* folder, size_t size)
{
    struct stat info;
    const char* given = secure_getenv("XDG_RUNTIME_DIR");
    if (given && *given && !stat(given, &info) && info.st_uid == geteuid())
        return snprintf(folder, size, "%s", given) < static_cast<int>(size);
    snprintf(folder, size, "/run/user/%u", geteuid());
    return (!stat(folder, &info) && isOwnFolder(info)) || makeFolder(folder, size);
}

static bool nameFile(char* name, size_t size)
{
    char folder[PATH_MAX];
    if (!findFolder(folder, sizeof folder))
        return false;
    int length =
        snprintf(name, size, "%s/orvik-%u-%u-%zx-%lx-%lx", folder, geteuid(), AREA_VERSION,
                 sizeof(Area), namespaceOf("/proc/self/ns/pid"), namespaceOf("/proc/self/ns/time"));
    return length > 0 && static_cast<size_t>(length) < size;
}

void makeRobustLock(pthread_mutex_t& lock)
{
    pthread_mutexattr_t attributes;
    pthread_mutexattr_init(&attributes);
    pthread_mutexattr_setpshared(&attributes, PTHREAD_PROCESS_SHARED);
    pthread_mutexattr_setrobust(&attributes, PTHREAD_MUTEX_ROBUST);
    pthread_mutex_init(&lock, &attributes);
    pthread_mutexattr_destroy(&attributes);
}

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
    return true;
}

static constexpr size_t sizeWith(uint32_t pages) { return offsetof(Area, memory) + pages * PAGE; }

static bool allowAccess(void* start, size_t size)
{
    return !mprotect(start, wholePages(size), PROT_READ | PROT_WRITE);
}

static Area* map(void* address, uint32_t pages, int flags, int file)
{
    void* place =
        mmap(address, sizeWith(pages), PROT_NONE, MAP_SHARED | MAP_NORESERVE | flags, file, 0);
    if (place == MAP_FAILED || !allowAccess(place, offsetof(Area, runs)))
        return nullptr;
    return static_cast<Area*>(place);
}

// The host ends a process that makes a larger file than it may.
static bool mayCreateFile()
{
    rlimit limit;
    return getrlimit(RLIMIT_FSIZE, &limit) || limit.rlim_cur >= sizeof(Area);
}

// Under another name until it is complete: who opens the file finds a whole area.
static void createFile(const char* name)
{
    if (!mayCreateFile())
        return;
    char draft[PATH_MAX];
    if (snprintf(draft, sizeof draft, "%s.%d", name, getpid()) >= static_cast<int>(sizeof draft))
        return;
    unlink(draft);
    int file = open(draft, O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC, 0600);
    if (file < 0)
        return;
    if (!ftruncate(file, sizeof(Area))) {
        if (Area* area = map(nullptr, 0, 0, file)) {
            if (prepareArea(*area, MEMORY_PAGES))
                link(draft, name);
            munmap(area, sizeWith(0));
        }
    }
    close(file);
    unlink(draft);
}

static int openFile(const char* name)
{
    int file = open(name, O_RDWR | O_NOFOLLOW | O_CLOEXEC);
    struct stat info;
    if (file < 0)
        return -1;
    if (!fstat(file, &info) && S_ISREG(info.st_mode) && info.st_uid == geteuid() &&
        !(info.st_mode & 077) && info.st_size == sizeof(Area))
        return file;
    close(file);
    return -1;
}

static Area* mapShared()
{
    char name[PATH_MAX];
    if (!nameFile(name, sizeof name))
        return nullptr;
    int file = openFile(name);
    if (file < 0) {
        createFile(name);
        file = openFile(name);
    }
    if (file < 0)
        return nullptr;
    Area* area = map(areaAddress, MEMORY_PAGES, MAP_FIXED_NOREPLACE, file);
    close(file);
    return area;
}

// A process with little room for addresses gets by with less.
static Area* mapOwn()
{
    enum : uint32_t { FEW_PAGES = 16384 };
    for (uint32_t pages : {uint32_t{MEMORY_PAGES}, uint32_t{FEW_PAGES}}) {
        Area* area = map(nullptr, pages, MAP_ANONYMOUS, -1);
        if (area && prepareArea(*area, pages))
            return area;
    }
    fputs("There is no room for shared memory.\n", stderr);
    abort();
}

static void mapArea()
{
    Area* area = mapShared();
    if (!area)
        fputs("Locks, messages and memory cannot be shared with other programs here.\n", stderr);
    mapped = area ? area : mapOwn();
}

Area& area()
{
    if (Area* known = mapped)
        return *known;
    static pthread_once_t done = PTHREAD_ONCE_INIT;
    pthread_once(&done, mapArea);
    return *mapped;
}

bool isInArea(const void* address)
{
    const Area* area = mapped;
    return area && address >= area->memory && address < area->memory + area->pages;
}

static std::atomic<uint32_t> openedPages;

void openBlocks(uint32_t end)
{
    enum : uint32_t { STEP = 256 }; // most processes never need more than the first ones
    if (end <= openedPages)
        return;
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
    if (page < openedPages || page >= end)
        return false;
    openBlocks(end);
    return true;
}

AreaLocked::AreaLocked()
{
    int code = pthread_mutex_lock(&area().lock);
    openBlocks(area().endOfBlocks);
    if (code != EOWNERDEAD)
        return;
    pthread_mutex_consistent(&area().lock);
    endUnusedObjects(); // whoever died inside may have been making or ending one
}

AreaLocked::~AreaLocked() { pthread_mutex_unlock(&area().lock); }
