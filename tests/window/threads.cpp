#include "check.h"
#include "itimer.hpp"
#include "testwindow.h"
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
            if (event.eventId() != WM_SYSCOMMAND)
                return false;
            delete event.window();
            return true;
        }
    } handler;
    handler.handleEventsFor(first);
    handler.handleEventsFor(second);
    const IWindowHandle survivor = second->handle();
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
    while (thread.isStarted())
        IThread::current().sleep(1);
    thread.start(count, &runs, false);
    IThread::current().waitFor(thread);
    CHECK_EQUAL(runs, 2);
    CHECK_THROWS(IInvalidParameter, IThread(IThreadId(4711)));
}

TEST("windows that a thread leaves behind go with it")
{
    const auto leaveWindow = [](void* deletions) {
        struct Left : TestWindow
        {
            explicit Left(void* deletions) : deletions(*static_cast<std::atomic<int>*>(deletions))
            {
                setAutoDeleteObject();
            }
            ~Left() override { ++deletions; }
            std::atomic<int>& deletions;
        };
        new Left(deletions);
    };
    std::atomic<int> deletions = 0;
    std::thread(leaveWindow, &deletions).join();
    for (const bool withQueue : {true, false})
        IThread::current().waitFor(IThread(leaveWindow, &deletions, withQueue));
    CHECK_EQUAL(deletions, 3);
}

TEST("a stopped thread may start again at once, and its function lives as long as it runs")
{
    struct Sleeper : IThreadFn
    {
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
        thread.start(new Sleeper, i % 2);
        IThread::current().sleep(i % 3);
        thread.stop();
        CHECK(!thread.isStarted());
    }
}

CHILD(findsTheMainThread)
{
    unsigned long first = 0;
    std::thread([&] {
        IThread::Cursor cursor((IThread::current(), true));
        first = cursor.setToFirst() ? cursor.threadId().asUnsigned() : 0;
    }).join();
    return first == 1 ? 0 : 1;
}
TEST("the main thread is known though it never asked")
{
    CHECK_EQUAL(check::run(findsTheMainThread).exitCode, 0);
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
        CHECK_EQUAL(IThread::current().variable("name"), "");
        IThread::current().setVariable("name", "other");
        CHECK_EQUAL(knownThreads(), before + 1);
    }).join();
    CHECK_EQUAL(knownThreads(), before);
    CHECK_EQUAL(IThread::current().variable("name"), "main");
}

TEST("a timer calls its function until it is stopped")
{
    struct Function : ITimerFn
    {
        explicit Function(int& calls) : calls(calls) {}
        void run(unsigned long id) override
        {
            if (++calls == 3) {
                ITimer(id).stop();
                IThread::current().stopProcessingMsgs();
            }
        }
        int& calls;
    };
    TestWindow window;
    int calls = 0;
    ITimer timer(new Function(calls), 10);
    CHECK_THROWS(IInvalidRequest, timer.start(new Function(calls)));
    IThread::current().processMsgs();
    CHECK(calls == 3 && !timer.isStarted());
    CHECK_THROWS(IInvalidParameter, ITimer(timer.id()));
}
