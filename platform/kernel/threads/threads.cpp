#include "platform/kernel/threads.h"
#include "platform/kernel/base/pages.h"
#include "platform/kernel/threads/blocking.h"
#include "platform/kernel/threads/dispatch.h"
#include "platform/kernel/threads/requests.h"
#include "platform/kernel/threads/thread.h"
#include "platform/kernel/windowhooks.h"
#include <algorithm>
#include <cstdlib>
#include <pthread.h>
#include <sched.h>
#include <unistd.h>

// Host libraries need more room than programs ask for.
static constexpr size_t SMALLEST_STACK = 1 << 20;

// The first frame of every thread that the layer starts. One that is ended early jumps back here.
static void* live(void* record)
{
    Thread& self = *static_cast<Thread*>(record);
    enterThread(self);
    jmp_buf frame;
    if (!_setjmp(frame)) {
        self.startFrame = &frame;
        doWhatIsAsked();
        self.function(self.argument);
    }
    startLeaving(self);
    return nullptr;
}

static bool start(Thread& thread, size_t stackSize)
{
    stackSize = std::max(wholePages(stackSize), SMALLEST_STACK);
    pthread_attr_t attributes;
    pthread_attr_init(&attributes);
    pthread_attr_setstacksize(&attributes, stackSize);

    // The new thread comes no further than this lock before its record is complete.
    Locked lock(threadTableLock);
    pthread_t host;
    bool started = pthread_create(&host, &attributes, live, &thread) == 0;
    if (started) {
        noteStack(thread.info, host);
        pthread_detach(host);
    }
    pthread_attr_destroy(&attributes);
    return started;
}

ReturnCode DosCreateThread(uint32_t* id, ThreadFunction function, void* argument, uint32_t,
                           uint32_t stackSize)
{
    Thread* thread = reserveThread(function, argument);
    if (!thread)
        return ERROR_SYSTEM_LIMIT;
    *id = thread->second.id;
    if (start(*thread, stackSize))
        return NO_ERROR;
    releaseThread(*thread);
    return ERROR_SYSTEM_LIMIT;
}

// The process ends once, on the first thread that asks for it. Asked for again from in there, as by
// the destructor of a static object, it goes on ending, with the new result.
[[noreturn]] static void endProcess(uint32_t result)
{
    static std::atomic<uint32_t> endingThread;
    const uint32_t self = currentThreadId();
    uint32_t first = 0;
    if (endingThread.compare_exchange_strong(first, self))
        unwindForEnd();
    else if (first != self)
        for (;;)
            pause();
    exit(result);
}

void DosExit(ExitScope scope, uint32_t result)
{
    Thread& self = currentThread();
    if (scope == EXIT_PROCESS || self.second.id == MAIN_THREAD)
        endProcess(result);
    startLeaving(self);
    if (!self.startFrame) {
        unwindForEnd();
        pthread_exit(nullptr); // unwinds the frames
    }
    // No destructor runs on the way back to the first frame. So the windows go here, while their
    // objects still stand.
    if (const WindowHooks* hooks = windowHooks())
        hooks->endWhereItStands();
    unwindForEnd();
    longjmp(*self.startFrame, 1);
}

ReturnCode DosKillThread(uint32_t id)
{
    if (id == currentThreadId())
        DosExit(EXIT_THREAD, 0);
    return askThread(id, END_THREAD);
}

// A thread that is busy in the host's code stands still when it comes out of there: nobody waits
// for that, nor for one that cannot be interrupted.
static void awaitStanding(Thread& thread)
{
    enum { VAIN_INTERRUPTIONS = 10, INTERVAL = 5, PATIENCE = 1000 };
    const uint32_t life = thread.lives;
    const Deadline end(PATIENCE);
    uint32_t seen;
    while (((seen = thread.requests) & (STAND_STILL | STANDING)) == STAND_STILL &&
           thread.lives == life && thread.vainInterruptions < VAIN_INTERRUPTIONS && end.left())
        futexWait(thread.requests, seen, Deadline(INTERVAL));
}

ReturnCode DosSuspendThread(uint32_t id)
{
    ReturnCode result = askThread(id, STAND_STILL);
    if (result)
        return result;
    if (id == currentThreadId())
        doWhatIsAsked();
    else
        awaitStanding(*findThread(id));
    return NO_ERROR;
}

ReturnCode DosResumeThread(uint32_t id)
{
    Locked lock(threadTableLock);
    Thread* thread = findThread(id);
    if (!thread || !thread->isRunning())
        return ERROR_INVALID_THREADID;
    thread->requests &= ~STAND_STILL;
    futexWake(thread->requests, EVERYBODY);
    return NO_ERROR;
}

ReturnCode DosSleep(uint32_t milliseconds)
{
    if (!milliseconds) {
        sched_yield();
        return doWhatIsAsked();
    }
    FutexWord nobodyWakes;
    const Deadline end(milliseconds);
    for (;;)
        if (ReturnCode result = sleepOn(nobodyWakes, 0, end))
            return result == ERROR_TIMEOUT ? ReturnCode{NO_ERROR} : result;
}
