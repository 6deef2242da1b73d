/*
 * Keeps the threads' records in a fixed table indexed by thread id. A record is reserved under the
 * table lock, made the thread's own by enterThread, and given back by leaveThread, which the host
 * calls through a thread-specific key when the thread ends. Threads that the layer did not start
 * get theirs on their first call, through enterForeignThread. Records are reused but not freed, so
 * a pointer to one stays valid yet may come to mean a later thread; the count in lives tells the
 * two apart.
 */
#include "platform/kernel/base/fork.h"
#include "platform/kernel/threads/criticalsection.h"
#include "platform/kernel/threads/dispatch.h"
#include "platform/kernel/threads/requests.h"
#include "platform/kernel/threads/thread.h"
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <pthread.h>
#include <unistd.h>

__thread Thread* callingThread;
Lock threadTableLock;
// The first end gets number 1, so a lastEnd of 0 is never newer than what a thread was told.
uint64_t threadEndCount;
FutexWord threadEnds;

static constinit Thread threads[THREAD_LIMIT]{}; // by id; entry 0 stays empty
static uint32_t lowestFreeId = MAIN_THREAD + 1;
static uint32_t highestId = MAIN_THREAD;

constexpr int HOOK_LIMIT = 16;
static ThreadExitHook exitHooks[HOOK_LIMIT];
static std::atomic<uint32_t> exitHookCount;

Thread* findThread(uint32_t id)
{
    return id < THREAD_LIMIT && threads[id].lives ? &threads[id] : nullptr;
}

uint32_t highestThreadId() { return highestId; }

static Thread* takeRecord(uint32_t id)
{
    Thread& thread = threads[id];
    thread.info = {nullptr, nullptr, &thread.second, nullptr};
    thread.second = {id, PRIORITY_REGULAR << 8};
    thread.toldEnds = threadEndCount;
    thread.waitsForAny = thread.isUnseen = false;
    thread.ownedMutexes = thread.undisturbed = 0;
    thread.startFrame = nullptr;
    thread.isLeaving = false;
    thread.hostId = 0;
    expectRequests(thread);
    ++thread.lives;
    return &thread;
}

Thread* reserveThread(ThreadFunction function, void* argument)
{
    Locked lock(threadTableLock);
    uint32_t id = lowestFreeId;
    // The id to start from may be taken. With 2 to 4 running, the end of 2 brings the start back
    // to 2; the next thread takes 2, and the one after it passes 3 and 4 and gets 5.
    while (id < THREAD_LIMIT && threads[id].isRunning())
        ++id;
    if (id == THREAD_LIMIT)
        return nullptr;
    lowestFreeId = id + 1;
    highestId = std::max(highestId, id);
    threads[id].function = function;
    threads[id].argument = argument;
    return takeRecord(id);
}

static Thread* reserveMainThread()
{
    Locked lock(threadTableLock);
    return takeRecord(MAIN_THREAD);
}

void releaseThread(Thread& thread)
{
    {
        Locked lock(threadTableLock);
        if (thread.function) {
            thread.lastEnd = ++threadEndCount;
            thread.collector = 0;
        }
        ++thread.lives;
        stopAsking(thread);
        lowestFreeId = std::min(lowestFreeId, thread.second.id);
        // Changed under the lock where waitForAny reads it: an end between its check and its sleep
        // makes the value it saw outdated, so the wake is not missed.
        ++threadEnds;
    }
    futexWake(thread.lives, EVERYBODY);
    futexWake(threadEnds, EVERYBODY);
}

void startLeaving(Thread& thread)
{
    Locked lock(threadTableLock);
    thread.isLeaving = true;
    thread.requests &= ~END_THREAD;
}

// A hook may run a program's code. When that asks for the thread's end once more, only the hook
// ends.
static void callExitHook(ThreadExitHook hook, Thread& thread)
{
    jmp_buf frame;
    // DosExit jumps to this frame. The frame in which the thread began is already gone, and each
    // hook needs one that still stands.
    thread.startFrame = &frame;
    if (!_setjmp(frame))
        hook(thread.second.id);
}

// The host calls this on every thread that ends, after the destructors of thread-local objects.
static void leaveThread(void* record)
{
    Thread& thread = *static_cast<Thread*>(record);
    startLeaving(thread);
    // The hook added last runs first, while the thread still has its record and whatever it owns.
    for (uint32_t i = exitHookCount; i-- > 0;)
        callExitHook(exitHooks[i], thread);
    while (isInCriticalSection(thread.second.id))
        DosExitCritSec();
    if (thread.ownedMutexes)
        abandonPrivateMutexes(thread.second.id);
    releaseFaults();
    // Must come before the release, after which another thread may be given this record.
    callingThread = nullptr;
    releaseThread(thread);
}

static pthread_key_t endOfThread;
static pthread_once_t prepared = PTHREAD_ONCE_INIT;
static void prepare()
{
    pthread_key_create(&endOfThread, leaveThread);
    prepareForForks();
}

void enterThread(Thread& thread)
{
    pthread_once(&prepared, prepare);
    pthread_setspecific(endOfThread, &thread);
    callingThread = &thread;
    {
        // A thread made by start waits here until its stack is noted, as start holds the lock
        // until then.
        Locked lock(threadTableLock);
        thread.hostId = gettid();
    }
    catchFaults();
}

void noteStack(ThreadInfo& info, pthread_t thread)
{
    pthread_attr_t attributes;
    if (pthread_getattr_np(thread, &attributes))
        return;
    size_t size;
    pthread_attr_getstack(&attributes, &info.stackBase, &size);
    info.stackLimit = static_cast<char*>(info.stackBase) + size;
    pthread_attr_destroy(&attributes);
}

Thread& enterForeignThread()
{
    Thread* thread = gettid() == getpid() ? reserveMainThread() : reserveThread();
    if (!thread) {
        std::fputs("Too many threads.\n", stderr);
        std::abort();
    }
    enterThread(*thread);
    noteStack(thread->info, pthread_self());
    return *thread;
}

void loseOtherThreads()
{
    for (uint32_t id = MAIN_THREAD; id <= highestId; ++id) {
        Thread& thread = threads[id];
        // Makes the count even without numbering an end, so a wait for any thread is not told of
        // these.
        if (&thread != callingThread && thread.isRunning())
            ++thread.lives;
    }
    lowestFreeId = MAIN_THREAD + 1;
    if (callingThread) {
        callingThread->hostId = gettid();
        expectRequests(*callingThread);
    }
}

uint32_t currentThreadId() { return currentThread().second.id; }

void workUnseen() { currentThread().isUnseen = true; }
bool worksUnseen() { return currentThread().isUnseen; }

ThreadInfo* threadInfo(uint32_t id)
{
    Thread* thread = findThread(id);
    return thread ? &thread->info : nullptr;
}

void addThreadExitHook(ThreadExitHook hook)
{
    Locked lock(threadTableLock);
    if (exitHookCount == HOOK_LIMIT) {
        std::fputs("Too many thread-exit hooks.\n", stderr);
        std::abort();
    }
    // Stored before it is counted, because leaveThread reads the count without the lock.
    exitHooks[exitHookCount] = hook;
    ++exitHookCount;
}
