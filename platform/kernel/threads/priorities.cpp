#include "platform/kernel/threads/thread.h"
#include <algorithm>
#include <cerrno>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <dirent.h>
#include <sys/resource.h>
#include <unistd.h>

constexpr int HIGHEST_LEVEL = 31;

static int niceness(PriorityClass priorityClass)
{
    switch (priorityClass) {
    case PRIORITY_IDLE_TIME:
        return 19;
    case PRIORITY_FOREGROUND_SERVER:
        return -5;
    case PRIORITY_TIME_CRITICAL:
        return -10;
    default:
        return 0;
    }
}

// An ordinary user may slow a thread down but not bring it back: then the host is left alone.
static bool hostLetsGoBack()
{
    rlimit limit;
    return geteuid() == 0 || (!getrlimit(RLIMIT_NICE, &limit) && limit.rlim_cur >= 20);
}

// Level and class as the program asks for them.
static void note(Thread& thread, PriorityClass wanted, int32_t delta)
{
    uint16_t& word = thread.second.priority;
    auto priorityClass = wanted ? wanted : static_cast<PriorityClass>(word >> 8);
    int level = wanted ? delta : (word & 0xFF) + delta;
    word = priorityClass << 8 | std::clamp(level, 0, HIGHEST_LEVEL);
}

static ReturnCode setThreadPriority(uint32_t id, PriorityClass priorityClass, int32_t delta)
{
    Locked lock(threadTableLock);
    Thread* thread = findThread(id);
    if (!thread || !thread->isRunning())
        return ERROR_INVALID_THREADID;
    note(*thread, priorityClass, delta);
    if (priorityClass && hostLetsGoBack())
        setpriority(PRIO_PROCESS, thread->hostId, niceness(priorityClass));
    return NO_ERROR;
}

static void noteForAll(PriorityClass priorityClass, int32_t delta)
{
    Locked lock(threadTableLock);
    for (uint32_t id = MAIN_THREAD; id <= highestThreadId(); ++id) {
        Thread* thread = findThread(id);
        if (thread && thread->isRunning())
            note(*thread, priorityClass, delta);
    }
}

static void setNiceness(pid_t process, int wanted, bool withDescendants);

static void setNicenessOfChildren(pid_t thread, int wanted)
{
    char name[60];
    snprintf(name, sizeof name, "/proc/%d/task/%d/children", thread, thread);
    FILE* const children = fopen(name, "re");
    for (pid_t child; children && fscanf(children, "%d", &child) == 1;)
        setNiceness(child, wanted, true);
    if (children)
        fclose(children);
}

// The host's call reaches one thread at a time.
static void setNiceness(pid_t process, int wanted, bool withDescendants)
{
    char name[40];
    snprintf(name, sizeof name, "/proc/%d/task", process);
    DIR* const threads = opendir(name);
    while (const dirent* entry = threads ? readdir(threads) : nullptr) {
        const pid_t thread = atoi(entry->d_name);
        if (!thread) // "." or ".."
            continue;
        setpriority(PRIO_PROCESS, thread, wanted);
        if (withDescendants)
            setNicenessOfChildren(thread, wanted);
    }
    if (threads)
        closedir(threads);
}

ReturnCode DosSetPriority(PriorityScope scope, PriorityClass priorityClass, int32_t delta,
                          uint32_t id)
{
    const uint32_t caller = currentThreadId();
    if (priorityClass > PRIORITY_FOREGROUND_SERVER)
        return ERROR_INVALID_PARAMETER;
    if (scope == PRIORITY_THREAD)
        return setThreadPriority(id ? id : caller, priorityClass, delta);
    const pid_t process = id ? static_cast<pid_t>(id) : getpid();
    if (process == getpid())
        noteForAll(priorityClass, delta);
    else if (kill(process, 0) && errno == ESRCH)
        return ERROR_INVALID_PARAMETER;
    if (priorityClass && hostLetsGoBack())
        setNiceness(process, niceness(priorityClass), scope == PRIORITY_PROCESS_TREE);
    return NO_ERROR;
}
