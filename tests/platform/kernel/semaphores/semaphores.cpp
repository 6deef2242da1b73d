/*
 * Checks events and mutexes, private and shared or named, between threads and between processes.
 * Helper threads run short functions that leave their result in codeOfOther, and child processes
 * get names or handles through environment variables and answer with their exit code. Short sleeps
 * give the others time to begin waiting. Many tests run the same steps for a private and a named
 * mutex, as both must behave alike. A thread gets pointers into its test's stack, so the test has
 * to wait for it before it returns.
 */
#include "platform/kernel/semaphores.h"
#include "check.h"
#include "platform/kernel/files.h"
#include "platform/kernel/queues.h"
#include "platform/kernel/threads.h"
#include "platform/kernel/windowhooks.h"
#include <atomic>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <string>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

static uint32_t start(ThreadFunction function, void* argument)
{
    uint32_t id = 0;
    CHECK_EQUAL(DosCreateThread(&id, function, argument, 0, 32768), NO_ERROR);
    return id;
}

// DosWaitThread takes the id by address; this is a copy, so the caller's id stays as it is.
static void waitFor(uint32_t id) { CHECK_EQUAL(DosWaitThread(&id, WAIT_UNTIL_ENDED), NO_ERROR); }

// Names of this run alone.
static std::string ownName(const char* key)
{
    // The process id sets the names of this run apart. A child has another id and could not build
    // the same name, so it is told the name in a variable.
    return "\\SEM32\\TEST\\" + std::to_string(getpid()) + "\\" + key;
}

static void waitForEvent(void* event)
{
    CHECK_EQUAL(DosWaitEventSem(*static_cast<uint32_t*>(event), WAIT_FOREVER), NO_ERROR);
}

TEST("an event stays posted until it is reset, private or shared")
{
    for (uint32_t attributes : {SEMAPHORE_PRIVATE, SEMAPHORE_SHARED}) {
        check::Case row(attributes);
        uint32_t event;
        CHECK_EQUAL(DosCreateEventSem(nullptr, &event, attributes, false), NO_ERROR);
        CHECK_EQUAL(DosWaitEventSem(event, 1), ERROR_TIMEOUT);
        // Everything is done twice: a second post or reset is no error, and a wait does not use up
        // the post.
        for (int i = 0; i < 2; ++i)
            CHECK_EQUAL(DosPostEventSem(event), NO_ERROR);
        for (int i = 0; i < 2; ++i)
            CHECK_EQUAL(DosWaitEventSem(event, 0), NO_ERROR);
        for (int i = 0; i < 2; ++i)
            CHECK_EQUAL(DosResetEventSem(event), NO_ERROR);
        CHECK_EQUAL(DosWaitEventSem(event, 0), ERROR_TIMEOUT);
        CHECK_EQUAL(DosCloseEventSem(event), NO_ERROR);
        CHECK_EQUAL(DosPostEventSem(event), ERROR_INVALID_HANDLE);
    }
}

TEST("a post releases all who wait, even if a reset follows at once")
{
    uint32_t event, waiters[4];
    DosCreateEventSem(nullptr, &event, SEMAPHORE_PRIVATE, false);
    for (uint32_t& waiter : waiters)
        waiter = start(waitForEvent, &event);
    // Time for the four threads to begin their waits, so that the post finds them waiting.
    DosSleep(10);
    DosPostEventSem(event);
    DosResetEventSem(event);
    // Whoever came late needs a post of its own.
    DosSleep(5);
    DosPostEventSem(event);
    for (uint32_t waiter : waiters)
        waitFor(waiter);
    DosCloseEventSem(event);
}

// A mutex of either kind.
struct Mutex
{
    // Without a key the mutex is private and has no name; with one it is named and others can open
    // it.
    explicit Mutex(const char* key)
    {
        if (key)
            name = ownName(key);
        CHECK_EQUAL(DosCreateMutexSem(key ? name.c_str() : nullptr, &handle, 0, false), NO_ERROR);
    }
    // Closes the handle, so a Mutex must not be copied: the second close of the same handle would
    // fail.
    ~Mutex() { CHECK_EQUAL(DosCloseMutexSem(handle), NO_ERROR); }
    std::string name;
    uint32_t handle;
};

// Not atomic: a test reads it only after waitFor has seen the end of the thread that wrote it.
static ReturnCode codeOfOther;
// Gives up after 2 milliseconds. It has no release because it is used only while another thread
// owns the mutex.
static void requestBriefly(void* mutex)
{
    codeOfOther = WinRequestMutexSem(static_cast<Mutex*>(mutex)->handle, 2);
}
static void requestAndRelease(void* mutex)
{
    CHECK_EQUAL(WinRequestMutexSem(static_cast<Mutex*>(mutex)->handle, WAIT_FOREVER), NO_ERROR);
    codeOfOther = DosReleaseMutexSem(static_cast<Mutex*>(mutex)->handle);
}
static void releaseOnly(void* mutex)
{
    codeOfOther = DosReleaseMutexSem(static_cast<Mutex*>(mutex)->handle);
}
// Ends without a release, so the mutex is left with an owner that no longer exists.
static void endAsOwner(void* mutex)
{
    codeOfOther = WinRequestMutexSem(static_cast<Mutex*>(mutex)->handle, WAIT_FOREVER);
}

TEST("a mutex belongs to its thread until as many releases as requests")
{
    // The cast gives the null a type; nullptr and a literal alone would not make a list of one
    // type.
    for (const char* key : {static_cast<const char*>(nullptr), "nested"}) {
        check::Case row(key ? "named" : "private");
        Mutex mutex(key);
        for (int i = 0; i < 3; ++i)
            CHECK_EQUAL(WinRequestMutexSem(mutex.handle, 0), NO_ERROR);
        // In each round the main thread still owns the mutex, with 3, 2 and then 1 requests open.
        // Another thread can neither get it nor release it, until the third release makes it free.
        for (int i = 0; i < 3; ++i) {
            waitFor(start(requestBriefly, &mutex));
            CHECK_EQUAL(codeOfOther, ERROR_TIMEOUT);
            waitFor(start(releaseOnly, &mutex));
            CHECK_EQUAL(codeOfOther, ERROR_NOT_OWNER);
            CHECK_EQUAL(DosReleaseMutexSem(mutex.handle), NO_ERROR);
        }
        CHECK_EQUAL(DosReleaseMutexSem(mutex.handle), ERROR_NOT_OWNER);
        waitFor(start(requestAndRelease, &mutex));
        CHECK_EQUAL(codeOfOther, NO_ERROR);
    }
}

TEST("whoever asks after an owner that ended is told, and then it is free")
{
    for (const char* key : {static_cast<const char*>(nullptr), "abandoned"}) {
        check::Case row(key ? "named" : "private");
        Mutex mutex(key);
        waitFor(start(endAsOwner, &mutex));
        CHECK_EQUAL(codeOfOther, NO_ERROR);
        // The death is reported once. The next request succeeds as usual.
        CHECK_EQUAL(WinRequestMutexSem(mutex.handle, WAIT_FOREVER), ERROR_OWNER_DIED);
        CHECK_EQUAL(WinRequestMutexSem(mutex.handle, 0), NO_ERROR);
        CHECK_EQUAL(DosReleaseMutexSem(mutex.handle), NO_ERROR);
    }
}

// The count is a plain int that only the mutex guards, so two owners at once would show as lost
// steps.
struct Counting
{
    Mutex mutex;
    int count = 0;
};

static void countUp(void* place)
{
    auto& counting = *static_cast<Counting*>(place);
    for (int i = 0; i < 5000; ++i) {
        WinRequestMutexSem(counting.mutex.handle, WAIT_FOREVER);
        ++counting.count;
        DosReleaseMutexSem(counting.mutex.handle);
    }
}

TEST("many threads take turns with a mutex")
{
    for (const char* key : {static_cast<const char*>(nullptr), "turns"}) {
        check::Case row(key ? "named" : "private");
        // The Mutex is built directly within counting, without a copy, so its handle is closed
        // once.
        Counting counting{Mutex(key)};
        uint32_t threads[6];
        for (uint32_t& thread : threads)
            thread = start(countUp, &counting);
        for (uint32_t thread : threads)
            waitFor(thread);
        // 6 threads with 5000 steps each.
        CHECK_EQUAL(counting.count, 30000);
    }
}

// Counts the calls of the first hook, which come from the waiting thread while the test looks on.
static std::atomic<int> served;
static constexpr WindowHooks hooks = {[] { ++served; }, nullptr, nullptr};

static void requestImpatiently(void* place)
{
    auto& counting = *static_cast<Counting*>(place);
    for (int i = 0; i < 300; ++i) {
        // Any code but zero means that the mutex was not obtained, so this turn must not release
        // it.
        if (WinRequestMutexSem(counting.mutex.handle, 1))
            continue;
        // Most owners let go at once, but when i is a multiple of 50 the mutex is held for 2
        // milliseconds. That is longer than the 1 millisecond others wait, so some give up just as
        // the mutex is handed on.
        DosSleep(i % 50 ? 0 : 2);
        DosReleaseMutexSem(counting.mutex.handle);
    }
}

TEST("nobody is forgotten when others give up waiting")
{
    Counting counting{Mutex(nullptr)};
    uint32_t threads[8];
    // The distance from the start of the array is the thread's index: 0 to 3 count, 4 to 7 ask
    // impatiently.
    for (uint32_t& thread : threads)
        thread = start(&thread - threads < 4 ? countUp : requestImpatiently, &counting);
    for (uint32_t thread : threads)
        waitFor(thread);
    // Only the 4 counting threads add to it, 5000 each. A waiter that was passed over would hang
    // in waitFor above.
    CHECK_EQUAL(counting.count, 20000);
}

// Starts a thread that waits on the handle, closes the handle under it and requires the thread to
// end. The thread reads the handle from this function's parameter, which lives until waitFor
// returns.
static void closeUnderWaiter(const char* kind, uint32_t handle, ThreadFunction wait,
                             ReturnCode (*close)(uint32_t handle))
{
    check::Case label(kind);
    uint32_t waiter = start(wait, &handle);
    DosSleep(20);
    CHECK_EQUAL(close(handle), NO_ERROR);
    waitFor(waiter);
}

TEST("nobody waits for ever on what was closed")
{
    // The lambdas capture nothing, so they can be passed as plain thread functions.
    auto await = [](void* event) {
        DosWaitEventSem(*static_cast<uint32_t*>(event), WAIT_FOREVER); // posted, or gone already
    };
    auto request = [](void* mutex) {
        CHECK_EQUAL(WinRequestMutexSem(*static_cast<uint32_t*>(mutex), WAIT_FOREVER),
                    ERROR_INVALID_HANDLE);
    };
    auto read = [](void* queue) {
        QueueElement element;
        CHECK_EQUAL(DosReadQueue(*static_cast<uint32_t*>(queue), &element, WAIT_FOREVER),
                    ERROR_INVALID_HANDLE);
    };
    uint32_t handle;
    DosCreateEventSem(nullptr, &handle, SEMAPHORE_PRIVATE, false);
    closeUnderWaiter("private event", handle, await, DosCloseEventSem);
    DosCreateEventSem(nullptr, &handle, SEMAPHORE_SHARED, false);
    closeUnderWaiter("shared event", handle, await, DosCloseEventSem);
    // The last argument makes this thread the owner from the start, so the other one has to wait
    // until the close.
    DosCreateMutexSem(nullptr, &handle, 0, true);
    closeUnderWaiter("private mutex", handle, request, DosCloseMutexSem);
    DosCreateMutexSem(ownName("closed").c_str(), &handle, 0, true);
    closeUnderWaiter("named mutex", handle, request, DosCloseMutexSem);
    DosCreateQueue(&handle, ownName("queue").c_str());
    closeUnderWaiter("queue", handle, read, DosCloseQueue);
}

TEST("sent messages are served while a thread waits for a mutex")
{
    setWindowHooks(&hooks);
    for (const char* key : {static_cast<const char*>(nullptr), "messages"}) {
        check::Case row(key ? "named" : "private");
        Mutex mutex(key);
        WinRequestMutexSem(mutex.handle, WAIT_FOREVER);
        served = 0;
        uint32_t waiter = start(requestAndRelease, &mutex);
        // Rings until the hook has run, since the first ring may come before the thread waits. The
        // mutex is still held here, so the hook can only have run during the request.
        while (!served) {
            ringBell(waiter);
            DosSleep(1);
        }
        DosReleaseMutexSem(mutex.handle);
        waitFor(waiter);
    }
    // The hooks are process-wide, so they are taken out again for the tests that follow.
    setWindowHooks(nullptr);
}

TEST("a named mutex lives while somebody has it open")
{
    const std::string name = ownName("open");
    uint32_t one, two, three;
    CHECK_EQUAL(DosOpenMutexSem(name.c_str(), &one), ERROR_SEMAPHORE_NOT_FOUND);
    CHECK_EQUAL(DosCreateMutexSem(name.c_str(), &one, 0, false), NO_ERROR);
    // Creating insists on a new name, while createOrOpenMutexSem below accepts the one that
    // exists.
    CHECK_EQUAL(DosCreateMutexSem(name.c_str(), &two, 0, false), ERROR_DUPLICATE_NAME);
    CHECK_EQUAL(DosOpenMutexSem(name.c_str(), &two), NO_ERROR);
    CHECK_EQUAL(createOrOpenMutexSem(name.c_str(), &three), NO_ERROR);

    // The count is the mutex's own, whatever handle was used.
    CHECK_EQUAL(WinRequestMutexSem(one, 0), NO_ERROR);
    // The same thread asks through another handle, and this counts as a second request instead of
    // waiting for the first.
    CHECK_EQUAL(WinRequestMutexSem(two, 0), NO_ERROR);
    CHECK_EQUAL(DosReleaseMutexSem(one), NO_ERROR);
    CHECK_EQUAL(DosReleaseMutexSem(two), NO_ERROR);

    for (uint32_t mutex : {one, two, three})
        CHECK_EQUAL(DosCloseMutexSem(mutex), NO_ERROR);
    // All three handles had to be closed before the name was free.
    CHECK_EQUAL(DosOpenMutexSem(name.c_str(), &one), ERROR_SEMAPHORE_NOT_FOUND);
}

CHILD(diesAsOwner)
{
    uint32_t mutex;
    if (DosOpenMutexSem(getenv("MUTEX"), &mutex) || WinRequestMutexSem(mutex, WAIT_FOREVER))
        return 1;
    // SIGKILL cannot be caught, so no code of the process runs to release the mutex.
    raise(SIGKILL);
    return 2;
}

TEST("a named mutex whose owner's process dies tells so and goes on")
{
    Mutex mutex("process");
    const std::string variable = "MUTEX=" + mutex.name;
    const char* variables[] = {variable.c_str(), nullptr};
    // The mutex outlives the child because this process has it open, too.
    CHECK_EQUAL(check::run(diesAsOwner, "", variables).signal, SIGKILL);
    CHECK_EQUAL(WinRequestMutexSem(mutex.handle, WAIT_FOREVER), ERROR_OWNER_DIED);
    CHECK_EQUAL(WinRequestMutexSem(mutex.handle, WAIT_FOREVER), NO_ERROR);
    CHECK_EQUAL(DosReleaseMutexSem(mutex.handle), NO_ERROR);
}

CHILD(diesWithMutexOpen)
{
    uint32_t mutex;
    if (DosCreateMutexSem(getenv("MUTEX"), &mutex, 0, true))
        return 1;
    // Ends as owner with the handle open, and _exit passes over the exit handlers as well.
    _exit(0);
}

TEST("a named mutex goes with the last process that has it open")
{
    const std::string name = ownName("last"), variable = "MUTEX=" + name;
    const char* variables[] = {variable.c_str(), nullptr};
    // The second child creates the same name. Had the mutex of the first remained, it would get
    // ERROR_DUPLICATE_NAME and end with 1.
    for (int i = 0; i < 2; ++i)
        CHECK_EQUAL(check::run(diesWithMutexOpen, "", variables).exitCode, 0);
    uint32_t mutex;
    CHECK_EQUAL(DosOpenMutexSem(name.c_str(), &mutex), ERROR_SEMAPHORE_NOT_FOUND);
}

// It knows the memory that programs share, but can't look at any of them.
CHILD(hasNoFileHandleLeft)
{
    uint32_t file, action, mutex;
    if (DosOpen("/proc/self/exe", &file, &action, 0, OPEN_EXISTING, ACCESS_READ | DENY_NONE))
        return 1;
    const rlimit few{64, 64};
    setrlimit(RLIMIT_NOFILE, &few);
    // Takes up every handle below the limit of 64, until dup fails.
    while (dup(0) >= 0)
        ;
    // The open is expected to fail: an error gives 0 and success gives 2.
    _exit(DosOpenMutexSem(getenv("MUTEX"), &mutex) ? 0 : 2); // a sanitizer would need files, too
}

TEST("a program that can't look at others takes nothing from them")
{
    Mutex mutex("unseen");
    const std::string variable = "MUTEX=" + mutex.name;
    const char* variables[] = {variable.c_str(), nullptr};
    CHECK_EQUAL(WinRequestMutexSem(mutex.handle, 0), NO_ERROR);
    CHECK_EQUAL(check::run(hasNoFileHandleLeft, "", variables).exitCode, 0);
    // The release succeeds only if this thread is still the owner, so the child's failed attempt
    // has changed nothing.
    CHECK_EQUAL(DosReleaseMutexSem(mutex.handle), NO_ERROR);
    CHECK_EQUAL(check::run(diesAsOwner, "", variables).signal, SIGKILL); // finds it
    CHECK_EQUAL(WinRequestMutexSem(mutex.handle, 0), ERROR_OWNER_DIED);
}

CHILD(answersEvents)
{
    uint32_t question = atoi(getenv("QUESTION")), answer = atoi(getenv("ANSWER"));
    // Without a name the event is opened by its handle, whose number the other process passed on.
    if (DosOpenEventSem(nullptr, &question) || DosOpenEventSem(nullptr, &answer))
        return 1;
    // Both calls return 0 on success, so the exit code is 0 only if the wait and the post
    // succeeded. The limit of 60 seconds turns a lost post into a failure instead of a hang.
    return DosWaitEventSem(question, 60'000) || DosPostEventSem(answer);
}

// Has a thread of its own because check::run returns only when the child has ended, and the child
// waits for a post from the test.
static void runAnsweringChild(void* variables)
{
    CHECK_EQUAL(check::run(answersEvents, "", static_cast<const char* const*>(variables)).exitCode,
                0);
}

TEST("a shared event wakes another process")
{
    uint32_t question, answer;
    DosCreateEventSem(nullptr, &question, SEMAPHORE_SHARED, false);
    DosCreateEventSem(nullptr, &answer, SEMAPHORE_SHARED, false);
    const std::string texts[] = {"QUESTION=" + std::to_string(question),
                                 "ANSWER=" + std::to_string(answer)};
    // Points into texts, which must live until the thread that starts the child has ended.
    const char* variables[] = {texts[0].c_str(), texts[1].c_str(), nullptr};
    uint32_t runner = start(runAnsweringChild, variables);
    // The child may or may not be waiting by now. Either way it is served, as the event stays
    // posted.
    DosSleep(10);
    DosPostEventSem(question);
    CHECK_EQUAL(DosWaitEventSem(answer, 60'000), NO_ERROR);
    waitFor(runner);
    DosCloseEventSem(question);
    DosCloseEventSem(answer);
}

TEST("the handle of a shared event that was closed means no other one soon")
{
    uint32_t closed, event;
    DosCreateEventSem(nullptr, &closed, SEMAPHORE_SHARED, false);
    CHECK_EQUAL(DosCloseEventSem(closed), NO_ERROR);
    for (int i = 0; i < 1000; ++i) {
        DosCreateEventSem(nullptr, &event, SEMAPHORE_SHARED, false);
        // A new event may take the place of the closed one, but must not get its handle within
        // these 1000 rounds. Otherwise somebody with the old handle would post an event that is
        // not theirs.
        CHECK(DosPostEventSem(closed) == ERROR_INVALID_HANDLE);
        DosCloseEventSem(event);
    }
}
