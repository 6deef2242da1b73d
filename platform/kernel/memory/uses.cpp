#include "platform/kernel/memory/uses.h"
#include "platform/kernel/base/fork.h"
#include "platform/kernel/memory/sharedmemory.h"
#include <cerrno>
#include <csignal>
#include <cstdio>
#include <cstring>
#include <fcntl.h>
#include <unistd.h>

static uint32_t ownProcess;

enum class Life { gone, unseen, seen };

// Also when the host started the process, if that can be seen. Only the host's own word means that
// it is gone: where no file handle is free, for one, nobody can look.
static Life lifeOf(uint32_t processId, uint64_t* startTime)
{
    if (kill(static_cast<pid_t>(processId), 0) != 0 && errno == ESRCH)
        return Life::gone;
    char text[512];
    snprintf(text, sizeof text, "/proc/%u/stat", processId);
    int file = open(text, O_RDONLY | O_CLOEXEC);
    if (file < 0)
        return Life::unseen;
    ssize_t size = read(file, text, sizeof text - 1);
    close(file);
    text[size > 0 ? size : 0] = 0;

    // The program's name comes first, in parentheses, and may hold anything.
    const char* rest = strrchr(text, ')');
    char state;
    if (!rest || sscanf(rest,
                        ") %c %*s %*s %*s %*s %*s %*s %*s %*s %*s %*s %*s %*s %*s %*s %*s %*s %*s "
                        "%*s %lu",
                        &state, startTime) != 2)
        return Life::unseen;
    return state == 'Z' || state == 'X' ? Life::gone : Life::seen;
}

bool isAlive(uint32_t process)
{
    if (process == ownProcess)
        return true;
    const AreaProcess* record = area().processes.find(process);
    if (!record)
        return false;
    uint64_t startTime;
    const Life life = lifeOf(record->id, &startTime);
    return life == Life::unseen || (life == Life::seen && startTime == record->startTime);
}

static uint32_t* firstUseOf(uint32_t object)
{
    auto firstIn = [object](auto& table) -> uint32_t* {
        auto* record = table.find(object);
        return record ? &record->firstUse : nullptr;
    };
    switch (kindOf(object)) {
    case SHARED_EVENT:
        return firstIn(area().events);
    case NAMED_MUTEX:
        return firstIn(area().mutexes);
    case QUEUE:
        return firstIn(area().queues);
    case SHARED_MEMORY:
        return &runOf(object).firstUse;
    default:
        return nullptr;
    }
}

// Nobody waits for ever on what is gone.
static void endObject(uint32_t object)
{
    switch (kindOf(object)) {
    case SHARED_EVENT:
        area().events.find(object)->event.post(Reach::machine);
        return area().events.remove(object);
    case NAMED_MUTEX:
        return endNamedMutex(object);
    case QUEUE:
        return endQueue(object);
    case SHARED_MEMORY:
        return endSharedMemory(object);
    default:
        return;
    }
}

// The link that leads to the process's use of the object, or to 0.
static uint32_t* findUse(uint32_t* link, uint32_t process)
{
    while (*link) {
        Use* use = area().uses.find(*link);
        if (use->process == process)
            break;
        link = &use->next;
    }
    return link;
}

bool hasUse(uint32_t object, uint32_t process)
{
    uint32_t* first = firstUseOf(object);
    return first && *findUse(first, process);
}

bool addUse(uint32_t object, uint32_t process)
{
    uint32_t* first = firstUseOf(object);
    if (!first || !process)
        return false;
    if (uint32_t known = *findUse(first, process)) {
        ++area().uses.find(known)->count;
        return true;
    }
    uint32_t handle;
    Use* use = area().uses.add(&handle);
    if (!use)
        return false;
    *use = {object, process, 1, *first};
    *first = handle;
    return true;
}

static void endUse(uint32_t* link)
{
    uint32_t handle = *link;
    Use* use = area().uses.find(handle);
    uint32_t object = use->object;
    *link = use->next;
    area().uses.remove(handle);
    if (!*firstUseOf(object))
        endObject(object);
}

bool dropUse(uint32_t object, uint32_t process)
{
    uint32_t* first = firstUseOf(object);
    uint32_t* link = first ? findUse(first, process) : nullptr;
    if (!link || !*link)
        return false;
    if (--area().uses.find(*link)->count == 0)
        endUse(link);
    return true;
}

static void endProcess(uint32_t process)
{
    area().uses.forEach([process](uint32_t handle, Use& use) {
        if (use.process != process)
            return;
        uint32_t* first = firstUseOf(use.object);
        uint32_t* link = first ? findUse(first, process) : nullptr;
        if (link && *link)
            endUse(link);
        else // the process died before the object knew of it
            area().uses.remove(handle);
    });
    area().processes.remove(process);
}

bool isInUse(uint32_t object)
{
    for (;;) {
        const uint32_t* first = firstUseOf(object);
        if (!first || !*first)
            return false;
        uint32_t user = area().uses.find(*first)->process;
        if (isAlive(user))
            return true;
        endProcess(user);
    }
}

void sweepArea()
{
    area().processes.forEach([](uint32_t process, AreaProcess&) {
        if (!isAlive(process))
            endProcess(process);
    });
    endClosedMutexes();
}

void endUnusedObjects()
{
    area().events.forEach([](uint32_t event, const SharedEvent& record) {
        if (!record.firstUse)
            endObject(event);
    });
    area().mutexes.forEach([](uint32_t mutex, const NamedMutex& record) {
        if (!record.firstUse && !record.isClosed)
            endObject(mutex);
    });
    area().queues.forEach([](uint32_t queue, const QueueRecord& record) {
        if (!record.firstUse)
            endObject(queue);
    });
    endUnusedMemory();
}

uint32_t processInArea(uint32_t processId)
{
    uint64_t startTime;
    if (lifeOf(processId, &startTime) != Life::seen)
        return 0;
    uint32_t handle = 0;
    area().processes.forEach([&](uint32_t known, const AreaProcess& process) {
        if (process.id == processId && process.startTime == startTime)
            handle = known;
    });
    if (handle)
        return handle;
    if (AreaProcess* process = area().processes.add(&handle))
        *process = {processId, startTime};
    return handle;
}

uint32_t ownProcessInArea()
{
    if (area().processes.find(ownProcess)) // else another took this process for dead
        return ownProcess;
    ownProcess = processInArea(getpid());
    if (ownProcess)
        sweepArea();
    return ownProcess;
}

void forgetOwnProcess() { ownProcess = 0; }

// At an orderly end nothing waits for the next process to sweep.
[[gnu::destructor]] static void leaveArea()
{
    if (!ownProcess)
        return;
    AreaLocked lock;
    endProcess(ownProcess);
    ownProcess = 0;
}
