// The memory that all processes of a user share, at one address: who lives, what they hold, and the
// blocks they hand each other. When it cannot be mapped there, the process has an area to itself.
#pragma once
#include "platform/kernel/base/handletable.h"
#include "platform/kernel/threads/event.h"
#include <pthread.h>
#include <stddef.h>
#include <sys/types.h>

constexpr size_t MEMORY_PAGES = 4 << 20;

struct AreaProcess
{
    uint32_t id;
    uint64_t startTime; // tells it from a later process of that id
};

// A process's uses of an object. Objects end with their last use, and processes lose theirs.
struct Use
{
    uint32_t object, process, count;
    uint32_t next; // of the same object
};

struct SharedEvent
{
    uint32_t firstUse;
    Event event;
};

struct NamedMutex
{
    uint32_t firstUse;
    uint32_t nextName; // with the same hash
    char name[264];
    std::atomic<bool> isClosed; // by all, while a thread still owns it
    pthread_mutex_t lock;
    std::atomic<pid_t> owner; // the host's thread id
    uint32_t depth;
};

struct QueueRecord
{
    uint32_t firstUse; // its reader's
    char name[64];
    uint32_t firstElement, lastElement;
    FutexWord writes;
};

struct ElementRecord
{
    uint32_t next;
    uint32_t senderId, request;
    int32_t size;
    void* address;
    uint32_t priority;
};

struct FileNumber
{
    dev_t device;
    ino_t number;
    bool operator==(const FileNumber&) const = default;
};

struct Claim
{
    FileNumber file;
    uint32_t process; // 0 in a free entry, and when it was given up
    int handle;
    uint32_t mode;
    uint32_t next; // of the same chain, or free; 0 ends both
};

struct ClaimTable
{
    enum : uint32_t { CHAINS = 4093, LIMIT = 1 << 18 };
    uint32_t chains[CHAINS];
    uint32_t firstFree, highest;
    Claim entries[LIMIT]; // place 0 stays empty
};

// The entry of a block's first page describes it; all others are empty.
struct PageRun
{
    uint32_t pages;
    uint32_t firstUse;
    uint32_t spare; // bytes at the end that nobody asked for
};

constexpr uint32_t NAME_CHAINS = 1024;

// A process with windows.
struct WindowProgram
{
    uint32_t process;
    uint64_t key; // that nobody else's processes know
};
constexpr uint32_t WINDOW_PROGRAMS = 127;

// A device that a process has open.
struct DeviceUser
{
    uint32_t process, number;
    uint32_t sharing; // a DeviceSharing
    bool wants;       // to use it now
};
enum : uint32_t { DEVICE_USERS = 500, DEVICE_LINES = 16 };
struct DeviceLine
{
    uint64_t device;
    uint32_t state;
    uint32_t count; // 0 in a free entry
    DeviceUser users[DEVICE_USERS];
};

constexpr uint64_t AREA_MARK = 0x616572416b766972;

struct Area
{
    pthread_mutex_t lock;
    uint64_t mark; // of a whole one
    HandleTable<AreaProcess, PROCESS, 1 << 12> processes;
    HandleTable<Use, USE, 1 << 16> uses;
    HandleTable<SharedEvent, SHARED_EVENT, 1 << 16> events;
    HandleTable<NamedMutex, NAMED_MUTEX, 1 << 12> mutexes;
    HandleTable<QueueRecord, QUEUE, 1 << 6> queues;
    HandleTable<ElementRecord, QUEUE_ELEMENT, 1 << 13> elements;
    ClaimTable claims;
    uint32_t names[NAME_CHAINS];
    WindowProgram programs[WINDOW_PROGRAMS]; // place 0 stays empty
    uint32_t latestProgram;
    DeviceLine deviceLines[DEVICE_LINES];
    FutexWord deviceLineChanges;
    uint32_t pages; // that are mapped
    uint32_t lowestFreePage;
    uint32_t endOfBlocks; // all pages from here on are free
    alignas(PAGE) PageRun runs[MEMORY_PAGES];
    alignas(PAGE) char memory[MEMORY_PAGES][PAGE];
};

// Mapped on the first call.
Area& area();
// False where no room for addresses is left, not even for this process alone.
bool hasArea();
// Tells the user, once, when others see nothing of what the program shares.
void tellIfAlone();
bool isInArea(const void* address);

// Pages that nobody has used yet cannot be accessed: whoever reads all memory would take as much of
// the host's. This makes those in front of the end accessible.
void openBlocks(uint32_t end);

// A lock between processes that comes free when its owner dies.
void makeRobustLock(pthread_mutex_t& lock);
// The host's answer; ETIMEDOUT or EBUSY when nobody has given it back by then.
int lockBefore(pthread_mutex_t& lock, const Deadline& end);

// Among the threads of this process, before the area's own.
extern Lock ownAreaLock;

// No other thread of any process changes the area meanwhile, and Ctrl-Z waits.
class AreaLocked
{
public:
    AreaLocked();
    ~AreaLocked();
    AreaLocked(const AreaLocked&) = delete;
};
