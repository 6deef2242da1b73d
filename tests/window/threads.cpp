/*
 * Checks message loops, thread objects and timers, above all what is left when a thread ends,
 * exits or is stopped from outside. Messages from TestHandler::testMessage upward drive the
 * handlers, and stopProcessingMsgs makes processMsgs return to its caller. Results that several
 * threads touch are atomic or are read only after a wait or a join. Some tests stop threads at
 * awkward moments or need a process in which the library is still unused; these run as a CHILD in
 * a process of their own, and the parent checks how it ended.
 */
#include "platform/kernel/threads.h"
#include "check.h"
#include "itimer.hpp"
#include "testwindow.h"
#include <algorithm>
#include <array>
#include <atomic>
#include <memory>
#include <thread>
#include <vector>

static constexpr unsigned long message = TestHandler::testMessage;

TEST("loops nest, and each stop ends the innermost")
{
    TestWindow window;
    int depth = 0, deepest = 0;
    TestHandler handler([&](IEvent& event) {
        if (event.eventId() == message) {
            deepest = std::max(deepest, ++depth);
            // The handler runs a loop inside the loop that called it. Steps 0, 0 go down to depth
            // 2; the three steps 1 then end the loop at depth 2, the one at depth 1 and the
            // outermost one.
            IThread::current().processMsgs();
            --depth;
        } else {
            IThread::current().stopProcessingMsgs();
        }
        return true;
    });
    handler.handleEventsFor(&window);
    for (unsigned long step : {0, 0, 1, 1, 1})
        window.postEvent(message + step);
    IThread::current().processMsgs();
    CHECK(depth == 0 && deepest == 2);
    // No loop is running any more, so there is nothing to stop.
    CHECK_THROWS(IInvalidRequest, IThread::current().stopProcessingMsgs());
}

TEST("the last primary window ends the loop; a quit for one window only closes that")
{
    auto* first = new TestWindow;
    auto* second = new TestWindow;
    struct CloseHandler : IHandler
    {
        Boolean dispatchHandlerEvent(IEvent& event) override
        {
            // The quit that names a window arrives there as WM_SYSCOMMAND, and deleting the window
            // is the handler's answer to it.
            if (event.eventId() != WM_SYSCOMMAND)
                return false;
            delete event.window();
            return true;
        }
    } handler;
    handler.handleEventsFor(first);
    handler.handleEventsFor(second);
    const IWindowHandle survivor = second->handle();
    // Posted before the message for the second window. If this quit ended the whole loop, that
    // message would stay unread and the second window would survive.
    first->messageQueue().postEvent(WM_QUIT, 0, first->handle().value());
    TestHandler closeSecond([&](IEvent&) { return delete second, true; });
    closeSecond.handleEventsFor(second);
    second->postEvent(message);
    IThread::current().processMsgs();
    CHECK(!survivor.isValid());
}

TEST("four threads have windows and loops of their own")
{
    std::atomic<int> sum = 0;
    struct Worker : IThreadFn
    {
        explicit Worker(std::atomic<int>& sum) : sum(sum) {}
        void run() override
        {
            TestWindow window;
            int received = 0;
            TestHandler handler([&](IEvent&) {
                // Each worker counts its own 1000 messages and stops only its own loop, while the
                // sum is shared and reaches 4 times 1000.
                if (++received == 1000)
                    IThread::current().stopProcessingMsgs();
                sum += 1;
                return true;
            });
            handler.handleEventsFor(&window);
            for (int i = 0; i < 1000; ++i)
                window.postEvent(message);
            IThread::current().processMsgs();
        }
        std::atomic<int>& sum;
    };
    std::vector<IThread> threads;
    for (int i = 0; i < 4; ++i)
        threads.emplace_back(IReference<IThreadFn>(new Worker(sum)), true);
    for (IThread& thread : threads)
        IThread::current().waitFor(thread);
    CHECK_EQUAL(sum, 4000);
}

TEST("a thread object can start again once its thread has ended")
{
    std::atomic<int> runs = 0;
    auto count = [](void* runs) { ++*static_cast<std::atomic<int>*>(runs); };
    IThread thread(count, &runs, false);
    IThread::current().waitFor(thread);
    // The wait may return a little before the object notes the end, and a new start needs an
    // object that is no longer started.
    while (thread.isStarted())
        IThread::current().sleep(1);
    // An object without a thread shows 2^32 - 1 as its id.
    CHECK_EQUAL(thread.asString(), "IThread(4294967295)");
    thread.start(count, &runs, false);
    IThread::current().waitFor(thread);
    CHECK_EQUAL(runs, 2);
    CHECK_THROWS(IInvalidParameter, IThread(IThreadId(4711)));
}

TEST("a thread starts with a message queue or without one as it was told before")
{
    auto look = [](void* hasQueue) {
        *static_cast<bool*>(hasQueue) = IThread::current().isGUIInitialized();
    };
    for (bool withQueue : {true, false}) {
        // Begins with the opposite of what is expected, so a thread that did not run would fail
        // the check too.
        bool hasQueue = !withQueue;
        IThread thread;
        thread.setAutoInitGUI(withQueue);
        // The call says nothing about a queue, so the setting made before decides.
        thread.start(look, &hasQueue);
        IThread::current().waitFor(thread);
        CHECK_EQUAL(hasQueue, withQueue);
    }
}

TEST("windows that a thread leaves behind go with it")
{
    const auto leaveWindow = [](void* deletions) {
        struct Left : TestWindow
        {
            explicit Left(void* deletions) : deletions(*static_cast<std::atomic<int>*>(deletions))
            {
                // Nobody deletes the object by hand. It goes when its window is destroyed, which
                // must happen as the thread ends.
                setAutoDeleteObject();
            }
            ~Left() override { ++deletions; }
            std::atomic<int>& deletions;
        };
        new Left(deletions);
    };
    std::atomic<int> deletions = 0;
    std::thread(leaveWindow, &deletions).join();
    // With the thread of the standard library above, three threads each leave one window, hence
    // three deletions.
    for (const bool withQueue : {true, false})
        IThread::current().waitFor(IThread(leaveWindow, &deletions, withQueue));
    CHECK_EQUAL(deletions, 3);
}

TEST("a stopped thread may start again at once, and its function lives as long as it runs")
{
    struct Sleeper : IThreadFn
    {
        // If the function were deleted while its thread still runs, the loop in run would end and
        // reach the failure below.
        ~Sleeper() override { isAlive = false; }
        void run() override
        {
            while (isAlive)
                IThread::current().sleep(1);
            check::fail(__FILE__, __LINE__, "the function lives while it runs");
        }
        std::atomic<bool> isAlive = true;
    };
    IThread thread;
    for (int i = 0; i < 60; ++i) {
        // The queue alternates with i % 2 and the pause runs from 0 to 2 with i % 3, so the 60
        // rounds try each of the six pairs ten times, from a thread barely started to one asleep.
        thread.start(new Sleeper, i % 2);
        IThread::current().sleep(i % 3);
        thread.stop();
        CHECK(!thread.isStarted());
    }
}

TEST("a thread that has just ended may still be stopped, but none that was never started")
{
    IThread thread;
    void (IThread::*const calls[])() = {&IThread::suspend, &IThread::resume, &IThread::stop};
    // Before the first start each of the three calls must throw; after the thread has ended the
    // same calls must pass quietly.
    for (const auto& call : calls)
        CHECK_THROWS(IException, (thread.*call)());
    thread.start([](void*) {}, nullptr, false);
    while (thread.isStarted())
        IThread::current().sleep(1);
    for (const auto& call : calls)
        (thread.*call)();
}

// Waits until it has ended, also when it was stopped.
static void awaitEnd(const IThreadId& id)
{
    // DosWaitThread takes the address of the id and may write to it, so it gets a copy.
    uint32_t thread = id;
    DosWaitThread(&thread, WAIT_UNTIL_ENDED);
}

// What such an end leaves on the thread's stack is lost, which a leak check would tell of.
static void runWithoutLeakCheck(check::ChildBody body)
{
    static const char* const variables[] = {"ASAN_OPTIONS=detect_leaks=0", nullptr};
    const check::Ending ending = check::run(body, "", variables);
    CHECK_EQUAL(ending.exitCode, 0);
    CHECK_EQUAL(ending.errors, "");
}

CHILD(exitsAndStopsWithWindows)
{
    // Static, because a local class and a lambda without captures cannot use the function's
    // ordinary variables.
    static std::atomic<int> standing, farewells, ticks;
    struct Frame : TestWindow
    {
        Frame() { handler.handleEventsFor(this); }
        struct Handler : IHandler
        {
            Boolean dispatchHandlerEvent(IEvent& event) override
            {
                // Counts a farewell only if the window object is still known when its window is
                // destroyed.
                if (event.eventId() == WM_DESTROY)
                    farewells += event.window() != nullptr;
                return false;
            }
        } handler;
    };
    const auto exitWithWindow = [](void*) {
        Frame frame;
        // The call does not return, so the frame is not left in the usual way and must still be
        // taken down with the thread.
        IThread::current().exit(0);
    };
    const auto standWithWindow = [](void*) {
        Frame frame;
        ++standing;
        IThread::current().processMsgs();
    };
    struct Tick : ITimerFn
    {
        void run(unsigned long) override
        {
            ++ticks;
            IThread::current().stopProcessingMsgs();
        }
    };
    const auto hearTimer = [](void*) {
        ITimer timer(new Tick, 1);
        IThread::current().processMsgs();
        timer.stop();
    };
    TestWindow first;
    for (int i = 1; i <= 20; ++i) {
        awaitEnd(IThread(exitWithWindow, nullptr, true).id());
        IThread thread(standWithWindow, nullptr, true);
        const IThreadId id = thread.id();
        // Waits until the new thread has its window; a stop before that would find nothing to
        // clean up and spoil the count.
        while (standing < i)
            IThread::current().sleep(1);
        thread.stop();
        awaitEnd(id);
        // Each round ends two frames, one by exit and one by stop, so round 3 must have reached 6.
        CHECK_EQUAL(farewells, 2 * i);
        CHECK_THROWS(IInvalidParameter, IThread(id));
        // A timer or a stop left over from the ended thread would reach this one through the
        // shared id. Just one tick in each round shows that none did.
        awaitEnd(IThread(hearTimer, nullptr, true).id()); // with the same id
        CHECK_EQUAL(ticks, i);
    }
    return 0;
}

TEST("a thread that exits or is stopped takes the windows on its stack along, and leaves nothing")
{
    runWithoutLeakCheck(exitsAndStopsWithWindows);
}

CHILD(stopsAndHaltsBusyThreads)
{
    struct Nothing : ITimerFn
    {
        void run(unsigned long) override {}
    };
    const auto work = [](void*) {
        // Makes and drops timers and windows without end, so a stop can hit the thread in the
        // middle of any of these steps.
        for (;;) {
            ITimer timer(new Nothing, 1000);
            TestWindow window;
            window.postEvent(message);
            timer.stop();
        }
    };
    TestWindow first;
    for (int i = 0; i < 50; ++i) {
        IThread threads[] = {{work, nullptr, true}, {work, nullptr, true}, {work, nullptr, true}};
        IThread::current().sleep(i % 5);
        // One thread is halted and one stopped before this thread makes a window and a timer
        // itself. If either still held a lock that these need, the child would hang here.
        threads[0].suspend();
        threads[1].stop();
        TestWindow window;
        ITimer(new Nothing, 1000).stop();
        threads[2].stop();
        threads[0].stop();
    }
    return 0;
}

TEST("threads are stopped and halted only where that harms no other")
{
    runWithoutLeakCheck(stopsAndHaltsBusyThreads);
}

TEST("a start that needs an impossible stack fails")
{
    IThread thread;
    // 2^46 bytes are 64 TiB, more than a thread's stack can get, so the start itself has to fail
    // and leave the object unstarted.
    thread.setStackSize(1ul << 46);
    unsigned long error = 0;
    try {
        thread.start([](void*) {}, nullptr, false);
    } catch (const IOutOfSystemResource& exception) {
        error = exception.errorId();
    }
    CHECK_EQUAL(error, 4294967295);
    CHECK(!thread.isStarted());
}

CHILD(findsTheMainThread)
{
    unsigned long first = 0;
    std::thread([&] {
        // The comma first calls IThread::current(), which makes this second thread known, and then
        // passes true to the cursor. The main thread has not asked for its own object, yet must
        // come first with id 1.
        IThread::Cursor cursor((IThread::current(), true));
        first = cursor.setToFirst() ? cursor.threadId().asUnsigned() : 0;
    }).join();
    return first == 1 ? 0 : 1;
}
TEST("the main thread is known though it never asked")
{
    CHECK_EQUAL(check::run(findsTheMainThread).exitCode, 0);
}

CHILD(sharesTheLibrary)
{
    std::atomic<int> ready = 0;
    std::array<IResourceLibrary*, 4> libraries{};
    std::vector<std::thread> threads;
    for (IResourceLibrary*& library : libraries)
        threads.emplace_back([&] {
            // Holds each thread until all four have arrived, so that they ask for the library as
            // nearly at once as possible.
            for (++ready; ready < 4;)
                std::this_thread::yield();
            // Each thread writes to its own place in the array, which is read only after the
            // joins.
            library = &IApplication::current().resourceLibrary();
        });
    for (std::thread& thread : threads)
        thread.join();
    return std::ranges::count(libraries, libraries[0]) == 4 ? 0 : 1;
}

TEST("threads that are the first to use the library's pictures all get the same ones")
{
    // First use happens once in a process, so each try needs a new child.
    for (int i = 0; i < 5; ++i)
        CHECK_EQUAL(check::run(sharesTheLibrary).exitCode, 0);
}

TEST("threads of the standard library are known while they run")
{
    auto knownThreads = [] {
        int count = 0;
        IThread::Cursor cursor;
        for (bool more = cursor.setToFirst(); more; more = cursor.setToNext())
            ++count;
        return count;
    };
    IThread::current().setVariable("name", "main");
    const int before = knownThreads();
    std::thread([&] {
        // Variables belong to one thread: the name set by the main thread is not seen here, and
        // the one set here does not change it.
        CHECK_EQUAL(IThread::current().variable("name"), "");
        IThread::current().setVariable("name", "other");
        CHECK_EQUAL(knownThreads(), before + 1);
    }).join();
    CHECK_EQUAL(knownThreads(), before);
    CHECK_EQUAL(IThread::current().variable("name"), "main");

    std::atomic<unsigned long> id = 0;
    std::atomic<bool> isKnown = false;
    std::thread silent([&] {
        // This thread only asks for its id and then waits, so the main thread can reach it by
        // number while it surely still runs.
        id = IThread::currentId();
        while (!isKnown)
            IThread::current().sleep(1);
    });
    while (!id)
        IThread::current().sleep(1);
    IThread(IThreadId(id)).setVariable("name", "silent");
    isKnown = true;
    silent.join();
    CHECK_EQUAL(knownThreads(), before);
}

TEST("a timer calls its function until it is stopped")
{
    struct Function : ITimerFn
    {
        explicit Function(int& calls) : calls(calls) {}
        void run(unsigned long id) override
        {
            if (++calls == 3) {
                // The function stops its own timer, known only by the id it is passed, while that
                // timer is calling it.
                ITimer(id).stop();
                IThread::current().stopProcessingMsgs();
            }
        }
        int& calls;
    };
    TestWindow window;
    int calls = 0;
    ITimer timer(new Function(calls), 10);
    // A timer that runs cannot be started again; the interval and the function of the first start
    // stay in force.
    CHECK_THROWS(IInvalidRequest, timer.start(new Function(calls)));
    IThread::current().processMsgs();
    CHECK(calls == 3 && !timer.isStarted());
    CHECK_THROWS(IInvalidParameter, ITimer(timer.id()));

    ITimer ours(new Function(calls), 1000);
    std::thread([&] { ours.stop(); }).join(); // though its thread cannot answer
    CHECK(!ours.isStarted());
}

TEST("a timer ends with its thread")
{
    struct Function : ITimerFn
    {
        explicit Function(std::atomic<int>& lives) : lives(lives) { ++lives; }
        ~Function() override { --lives; }
        void run(unsigned long) override {}
        std::atomic<int>& lives;
    };
    std::atomic<int> lives = 0;
    ITimer timer;
    // The timer object belongs to the test, but the thread that started it ends here. That must
    // stop the timer and delete its function, though the 1000 have not passed.
    std::thread([&] { timer.start(new Function(lives), 1000); }).join();
    CHECK(lives == 0 && !timer.isStarted());
    // The same object can start again on another thread, and stop deletes the function before it
    // was ever due.
    timer.start(new Function(lives)).stop();
    CHECK_EQUAL(lives, 0);
}

TEST("a new timer has the usual interval, whatever the one before it had")
{
    // The temporary timer takes its setting with it, so the next one begins at 1000 again.
    ITimer().setInterval(60'000);
    CHECK_EQUAL(ITimer().interval(), 1000);
}
