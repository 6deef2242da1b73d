/*
 * Starts, waits for, kills, suspends and forks real threads and checks what each call reports. The
 * tests run in one process and share its thread ids and its ended threads, so those that check
 * waiting for any thread first drain what earlier tests left. A Gate or a static flag holds a
 * thread at a known point until the test acts. What would end or alter the test process itself
 * runs in a child, through check::run or fork.
 */
#include "platform/kernel/threads.h"
#include "check.h"
#include "platform/kernel/exceptions.h"
#include "platform/kernel/semaphores.h"
#include <atomic>
#include <cstdlib>
#include <cstring>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

static uint32_t start(ThreadFunction function, void* argument = nullptr, uint32_t stackSize = 32768)
{
    uint32_t id = 0;
    CHECK_EQUAL(DosCreateThread(&id, function, argument, 0, stackSize), NO_ERROR);
    return id;
}

static ReturnCode waitFor(uint32_t id) { return DosWaitThread(&id, WAIT_UNTIL_ENDED); }

// Polls without blocking. Any answer but this one code reads as not alive, so an id that no thread
// has gives false too.
static bool isAlive(uint32_t id)
{
    return DosWaitThread(&id, WAIT_NOT) == ERROR_THREAD_NOT_TERMINATED;
}

// An event that lives as long as a test.
struct Gate
{
    // The event starts unposted. Once posted it stays so, which is why a single open() lets two
    // waiting threads through.
    Gate() { DosCreateEventSem(nullptr, &event, SEMAPHORE_PRIVATE, false); }
    ~Gate() { DosCloseEventSem(event); }
    void open() { DosPostEventSem(event); }
    void await() { DosWaitEventSem(event, WAIT_FOREVER); }
    uint32_t event;
};

static void awaitGate(void* gate) { static_cast<Gate*>(gate)->await(); }

// Takes the ends of earlier tests' threads.
static void forgetEnds()
{
    uint32_t id = 0;
    // The call writes the id it found, so id goes back to 0, which asks for any thread. A thread
    // that still runs gives another code and ends the loop.
    while (DosWaitThread(&id, WAIT_NOT) == NO_ERROR)
        id = 0;
}

TEST("the main thread has id 1 and true stack limits")
{
    ThreadInfo* thread;
    ProcessInfo* process;
    DosGetInfoBlocks(&thread, &process);
    CHECK_EQUAL(currentThreadId(), 1);
    CHECK_EQUAL(thread->second->id, 1);
    CHECK(thread->stackBase < &thread && &thread < thread->stackLimit);
    CHECK_EQUAL(process->id, static_cast<uint32_t>(getpid()));
    CHECK_EQUAL(process->type, PROCESS_TEXT);
}

CHILD(tellsWhatItWasGiven)
{
    ProcessInfo* process;
    DosGetInfoBlocks(nullptr, &process);
    // The parent expects the old value in the output, so the block must not follow later changes
    // to the host's environment.
    setenv("GREETING", "changed", 1);
    for (const char* text = process->environment; *text; text += strlen(text) + 1)
        puts(text);
    puts(process->commandLine);
    // A second string follows the first one's zero: after "test" the arguments begin at 4 + 1 = 5.
    puts(process->commandLine + strlen(process->commandLine) + 1);
    return 0;
}

TEST("a process finds its command line and its environment as it was given them")
{
    const char* variables[] = {"GREETING=good morning", nullptr};
    check::Ending ending = check::run(tellsWhatItWasGiven, "", variables);
    CHECK(ending.wrote("GREETING=good morning\n"));
    CHECK(ending.wrote("COMSPEC="));
    CHECK(ending.wrote("\ntest\n--child tellsWhatItWasGiven\n"));
}

TEST("threads get the lowest free id, and their blocks stay readable")
{
    Gate gate;
    uint32_t first = start(awaitGate, &gate), second = start(awaitGate, &gate);
    // These numbers hold only if earlier tests have left no thread with id 2 or 3.
    CHECK_EQUAL(first, 2);
    CHECK_EQUAL(second, 3);
    ThreadInfo* info = threadInfo(first);
    CHECK(static_cast<char*>(info->stackLimit) - static_cast<char*>(info->stackBase) >= 256 * 1024);
    CHECK(isAlive(first));
    gate.open();
    CHECK_EQUAL(waitFor(first), NO_ERROR);
    CHECK_EQUAL(waitFor(second), NO_ERROR);
    CHECK(!isAlive(first));
    // info was fetched while the thread ran and is read after its end, so the block must outlast
    // the thread.
    CHECK_EQUAL(info->second->id, first);
    CHECK_EQUAL(start([](void*) {}), first);
    CHECK_EQUAL(waitFor(first), NO_ERROR);
    CHECK_EQUAL(waitFor(99), ERROR_INVALID_THREADID);
}

static std::atomic<uint32_t> hookedId;

TEST("a thread of the host's own gets a record that goes with it")
{
    static std::atomic<uint32_t> id;
    addThreadExitHook([](uint32_t ended) { hookedId = ended; });
    // Asking for its id is what gives a std::thread its record. The check after join() requires
    // that the hook has run by then.
    std::thread([] { id = currentThreadId(); }).join();
    CHECK(id > 1);
    CHECK_EQUAL(hookedId.load(), id.load());
    CHECK(!isAlive(id));
}

TEST("waiting for any thread tells every end once, then that none is left")
{
    forgetEnds();
    Gate gate;
    uint32_t early = start([](void*) {}), late = start(awaitGate, &gate);
    uint32_t id = 0;
    CHECK_EQUAL(DosWaitThread(&id, WAIT_UNTIL_ENDED), NO_ERROR);
    CHECK_EQUAL(id, early);
    gate.open();
    id = 0;
    CHECK_EQUAL(DosWaitThread(&id, WAIT_UNTIL_ENDED), NO_ERROR);
    CHECK_EQUAL(id, late);
    id = 0;
    CHECK_EQUAL(DosWaitThread(&id, WAIT_UNTIL_ENDED), ERROR_INVALID_THREADID);
}

TEST("who waits for any thread doesn't wait for the host's own")
{
    forgetEnds();
    Gate begun, gate;
    std::thread servant([&] {
        currentThreadId(); // has a record from now on
        begun.open();
        gate.await();
    });
    // The record must exist before the wait below. The servant is then still held at its gate, so
    // a wait that counted it would hang.
    begun.await();
    uint32_t id = 0;
    CHECK_EQUAL(DosWaitThread(&id, WAIT_UNTIL_ENDED), ERROR_INVALID_THREADID);
    gate.open();
    servant.join();
    CHECK_EQUAL(DosWaitThread(&id, WAIT_NOT), ERROR_INVALID_THREADID);
}

static void watchThreads(void* count)
{
    // When nothing is left to wait for, the call returns an error, and this ends the loop.
    for (uint32_t id = 0; DosWaitThread(&id, WAIT_UNTIL_ENDED) == NO_ERROR; id = 0)
        ++*static_cast<int*>(count);
}

TEST("two who wait for any thread do not wait for each other")
{
    forgetEnds();
    Gate gate;
    int watched = 0;
    start(awaitGate, &gate);
    start(watchThreads, &watched);
    gate.open();
    int ended = 0;
    watchThreads(&ended);
    CHECK(ended >= 1);
    // The thread at the gate is the one end the watcher can hear of, so it must count exactly 1,
    // even if the main thread was told of the same end.
    CHECK_EQUAL(watched, 1);
}

static void blockInSleep(void*) { DosSleep(WAIT_FOREVER - 1); }
static void blockInEvent(void*)
{
    Gate never;
    never.await();
}
static void blockInWatch(void*)
{
    for (uint32_t id = 0;; id = 0)
        DosWaitThread(&id, WAIT_UNTIL_ENDED);
}
static std::atomic<bool> turns;
static void turnRound(void*)
{
    for (;;) {
        turns = true;
        // The empty asm statement keeps the compiler from dropping the loop, which makes no call
        // at which it could be stopped.
        for (int i = 0; i < 1000; ++i)
            asm volatile("");
    }
}

TEST("a thread is ended wherever it is")
{
    struct
    {
        const char* name;
        ThreadFunction function;
    } cases[] = {{"sleep", blockInSleep},
                 {"event", blockInEvent},
                 {"wait for any thread", blockInWatch},
                 {"loop", turnRound}};
    Gate gate;
    // Without a thread that goes on living, the wait for any thread would return an error instead
    // of blocking.
    uint32_t companion = start(awaitGate, &gate);
    for (auto& place : cases) {
        check::Case row(place.name);
        uint32_t id = start(place.function);
        DosSleep(5);
        CHECK_EQUAL(DosKillThread(id), NO_ERROR);
        CHECK_EQUAL(waitFor(id), NO_ERROR);
    }
    gate.open();
    waitFor(companion);
}

static std::atomic<int> announcements, unwindings;
static std::atomic<bool> holdsLock;

static int32_t putOffEnd(ExceptionReport* report, ExceptionRegistration*, ExceptionContext*, void*)
{
    if (report->flags & EXCEPTION_EXIT_UNWINDING)
        ++unwindings;
    if (report->number != XCPT_ASYNC_PROCESS_TERMINATE)
        return XCPT_CONTINUE_SEARCH;
    ++announcements;
    // While the lock is held the end is put off and the thread goes on; afterwards the end takes
    // its course. The first announcement finds holdsLock true, a later one finds it false, hence
    // at least 2 announcements but a single unwinding.
    return holdsLock ? XCPT_CONTINUE_EXECUTION : XCPT_CONTINUE_SEARCH;
}

static void workWithLock(void*)
{
    ExceptionRegistration registration = {nullptr, putOffEnd};
    DosSetExceptionHandler(&registration);
    // Set after the handler is in place, since the test kills the thread as soon as it sees this.
    holdsLock = true;
    while (!announcements)
        DosSleep(1);
    holdsLock = false;
    blockInSleep(nullptr);
}

TEST("a handler can put the end of its thread off, but not for ever")
{
    uint32_t id = start(workWithLock);
    while (!holdsLock)
        DosSleep(1);
    CHECK_EQUAL(DosKillThread(id), NO_ERROR);
    CHECK_EQUAL(waitFor(id), NO_ERROR);
    CHECK(announcements >= 2);
    CHECK_EQUAL(unwindings.load(), 1);
}

TEST("a thread is ended only after it has given an undisturbed mutex back")
{
    static uint32_t mutex;
    static std::atomic<bool> isOwned, isDone;
    DosCreateMutexSem(nullptr, &mutex, MUTEX_UNDISTURBED, false);
    uint32_t id = start([](void*) {
        WinRequestMutexSem(mutex, WAIT_FOREVER);
        isOwned = true;
        DosSleep(20);
        // Set before the release: once the mutex is free the thread may be ended at any moment,
        // and a later line might not run.
        isDone = true;
        DosReleaseMutexSem(mutex);
        blockInSleep(nullptr);
    });
    while (!isOwned)
        DosSleep(1);
    CHECK_EQUAL(DosKillThread(id), NO_ERROR);
    CHECK_EQUAL(waitFor(id), NO_ERROR);
    CHECK(isDone);
    CHECK_EQUAL(WinRequestMutexSem(mutex, 0), NO_ERROR);
    DosCloseMutexSem(mutex);
}

TEST("a suspended thread stands still until it is resumed")
{
    uint32_t id = start(turnRound);
    while (!turns)
        DosSleep(1);
    CHECK_EQUAL(DosSuspendThread(id), NO_ERROR);
    turns = false;
    DosSleep(10);
    CHECK(!turns);
    CHECK_EQUAL(DosResumeThread(id), NO_ERROR);
    while (!turns)
        DosSleep(1);
    DosKillThread(id);
    CHECK_EQUAL(waitFor(id), NO_ERROR);
}

TEST("priorities show in the thread's block")
{
    uint16_t& word = threadInfo(1)->second->priority;
    CHECK_EQUAL(DosSetPriority(PRIORITY_THREAD, PRIORITY_TIME_CRITICAL, 7, 1), NO_ERROR);
    // The class is in the high byte, the level in the low one. The next call keeps the class and
    // adds -3 to the level, 7 - 3 = 4.
    CHECK_EQUAL(word, PRIORITY_TIME_CRITICAL << 8 | 7);
    CHECK_EQUAL(DosSetPriority(PRIORITY_THREAD, PRIORITY_NO_CHANGE, -3, 1), NO_ERROR);
    CHECK_EQUAL(word, PRIORITY_TIME_CRITICAL << 8 | 4);
    CHECK_EQUAL(DosSetPriority(PRIORITY_PROCESS, PRIORITY_REGULAR, 0, 0), NO_ERROR);
    CHECK_EQUAL(word, PRIORITY_REGULAR << 8);
    CHECK_EQUAL(DosSetPriority(PRIORITY_THREAD, PRIORITY_REGULAR, 0, 99), ERROR_INVALID_THREADID);
}

static int sharedCount;
static void countInside(void*)
{
    for (int i = 0; i < 10000; ++i) {
        DosEnterCritSec();
        DosEnterCritSec();
        ++sharedCount;
        DosExitCritSec();
        DosExitCritSec();
    }
}

TEST("one thread at a time is in the critical section")
{
    uint32_t ids[4];
    for (uint32_t& id : ids)
        id = start(countInside);
    for (uint32_t id : ids)
        waitFor(id);
    // sharedCount is a plain int, so lost updates would leave it short of 4 * 10000. The sum also
    // requires that countInside has not run before this test.
    CHECK_EQUAL(sharedCount, 40000);
    CHECK_EQUAL(DosExitCritSec(), ERROR_NOT_OWNER);

    // Whoever ends in there lets the others in.
    waitFor(start([](void*) { DosEnterCritSec(); }));
    CHECK_EQUAL(DosEnterCritSec(), NO_ERROR);
    CHECK_EQUAL(DosExitCritSec(), NO_ERROR);
}

static void answerBell(void* rounds)
{
    auto& done = *static_cast<std::atomic<int>*>(rounds);
    for (int i = 0; i < 1000; ++i) {
        // An odd done means that it is this thread's turn, an even one the main thread's. The bell
        // count is read before done is looked at, so a ring between the look and the sleep changes
        // the count and awaitBell returns at once. Read the other way round, both threads could
        // sleep for ever.
        uint32_t seen = bellCount();
        while (done % 2 == 0 && awaitBell(seen, WAIT_FOREVER) == NO_ERROR)
            seen = bellCount();
        ++done;
        ringBell(1);
    }
}

TEST("no ring is lost between the look and the sleep")
{
    std::atomic<int> done = 0;
    uint32_t partner = start(answerBell, &done);
    for (int i = 0; i < 1000; ++i) {
        ++done;
        ringBell(partner);
        uint32_t seen = bellCount();
        while (done % 2 == 1 && awaitBell(seen, WAIT_FOREVER) == NO_ERROR)
            seen = bellCount();
    }
    CHECK_EQUAL(waitFor(partner), NO_ERROR);
    CHECK_EQUAL(awaitBell(bellCount(), 1), ERROR_TIMEOUT);
}

CHILD(endsOnSecondThread)
{
    atexit([] { puts("exit functions ran"); });
    start([](void*) { DosExit(EXIT_PROCESS, 7); });
    for (;;)
        DosSleep(1000);
}

TEST("any thread can end the process in an orderly way")
{
    check::Ending ending = check::run(endsOnSecondThread);
    CHECK_EQUAL(ending.exitCode, 7);
    CHECK(ending.wrote("exit functions ran"));
}

#ifdef __SANITIZE_THREAD__
// ThreadSanitizer by default stops a process that starts a thread after a fork from several
// threads, as liveAfterFork does.
extern "C" const char* __tsan_default_options() { return "die_after_fork=0"; }
#endif

static int liveAfterFork()
{
    ProcessInfo* process;
    DosGetInfoBlocks(nullptr, &process);
    bool isWhole = process->id == static_cast<uint32_t>(getpid()) && !isAlive(2);
    // busy may have been in the critical section at the moment of the fork. If the child inherited
    // it as taken, this would hang.
    DosEnterCritSec();
    DosExitCritSec();
    uint32_t id = start([](void*) {});
    return isWhole && waitFor(id) == NO_ERROR ? 0 : 1;
}

TEST("a forked process goes on with one thread and free locks")
{
    std::atomic<bool> stop = false;
    uint32_t busy = start(
        [](void* stop) {
            while (!*static_cast<std::atomic<bool>*>(stop))
                countInside(nullptr);
        },
        &stop);
    for (int i = 0; i < 20; ++i) {
        pid_t child = fork();
        // _exit keeps the child from running the parent's exit functions and the rest of the
        // tests.
        if (child == 0)
            _exit(liveAfterFork());
        int status;
        waitpid(child, &status, 0);
        CHECK_EQUAL(status, 0);
    }
    // stop lives in this frame, so busy must have ended before the test returns.
    stop = true;
    waitFor(busy);
}
