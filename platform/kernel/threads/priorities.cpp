#include "platform/kernel/threads/thread.h"
#include <algorithm>
#include <cerrno>
#include <csignal>
#include <sys/resource.h>
#include <unistd.h>

enum { HIGHEST_LEVEL = 31 };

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

static void setPriority(Thread& thread, PriorityClass wanted, int32_t delta)
{
    uint16_t& word = thread.second.priority;
    auto priorityClass = wanted ? wanted : static_cast<PriorityClass>(word >> 8);
    int level = wanted ? delta : (word & 0xFF) + delta;
    word = priorityClass << 8 | std::clamp(level, 0, int{HIGHEST_LEVEL});
    if (wanted && hostLetsGoBack())
        setpriority(PRIO_PROCESS, thread.hostId, niceness(wanted));
}

static ReturnCode setThreadPriority(uint32_t id, PriorityClass priorityClass, int32_t delta)
{
    Locked lock(threadTableLock);
    Thread* thread = findThread(id);
    if (!thread || !thread->isRunning())
        return ERROR_INVALID_THREADID;
    setPriority(*thread, priorityClass, delta);
    return NO_ERROR;
}

// Children that are there already keep theirs; new ones begin with the process's.
static ReturnCode setOwnPriority(PriorityClass priorityClass, int32_t delta)
{
    Locked lock(threadTableLock);
    for (uint32_t id = MAIN_THREAD; id <= highestThreadId(); ++id) {
        Thread* thread = findThread(id);
        if (thread && thread->isRunning())
            setPriority(*thread, priorityClass, delta);
    }
    return NO_ERROR;
}

static ReturnCode setForeignPriority(pid_t process, PriorityClass priorityClass)
{
    if (kill(process, 0) && errno == ESRCH)
        return ERROR_INVALID_PARAMETER;
    if (priorityClass && hostLetsGoBack())
        setpriority(PRIO_PROCESS, process, niceness(priorityClass));
    return NO_ERROR;
}

ReturnCode DosSetPriority(PriorityScope scope, PriorityClass priorityClass, int32_t delta,
                          uint32_t id)
{
    const uint32_t caller = currentThreadId();
    if (priorityClass > PRIORITY_FOREGROUND_SERVER)
        return ERROR_INVALID_PARAMETER;
    if (scope == PRIORITY_THREAD)
        return setThreadPriority(id ? id : caller, priorityClass, delta);
    auto process = static_cast<pid_t>(id);
    if (!process || process == getpid())
        return setOwnPriority(priorityClass, delta);
    return setForeignPriority(process, priorityClass);
}
