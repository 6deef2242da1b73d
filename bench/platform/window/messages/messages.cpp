// Messages and windows against what a program would write for itself with the standard library: a
// guarded queue of functions, and a tree of shared objects in a map.
#include "bench/race.h"
#include "platform/window/testscreen.h"
#include <condition_variable>
#include <deque>
#include <functional>
#include <future>
#include <memory>
#include <mutex>
#include <string>
#include <thread>
#include <unordered_map>
#include <vector>

// Times window messages and window creation against a queue of std::function and a tree of shared
// nodes. Every window is of the class "Counter", whose procedure adds the first parameter of
// messages from 0x1000 up to a running sum and leaves the others to WinDefWindowProc. Messages are
// first sent and posted within one thread, then sent to a second one that runs its own message
// loop.
static MessageWord count(WindowHandle window, uint32_t message, MessageWord p1, MessageWord p2)
{
    static MessageWord sum;
    return message >= 0x1000 ? sum += p1 : WinDefWindowProc(window, message, p1, p2);
}

// The class must be registered before the first call. The parent may be a window or one of the
// WINDOW_ constants.
static WindowHandle make(WindowHandle parent)
{
    return WinCreateWindow(parent, "Counter", "text", WS_VISIBLE, 0, 0, 10, 10, 0, WINDOW_BOTTOM, 0,
                           nullptr, nullptr);
}

class FunctionQueue
{
public:
    void post(std::function<void()> function)
    {
        {
            std::lock_guard guard(lock);
            functions.push_back(std::move(function));
        }
        // Notified after the lock is free, so the woken thread doesn't run straight into it.
        news.notify_one();
    }
    void runOne()
    {
        std::unique_lock guard(lock);
        // The test covers functions posted before the wait began as well as wakeups without cause.
        news.wait(guard, [this] { return !functions.empty(); });
        std::function<void()> function = std::move(functions.front());
        functions.pop_front();
        // Calls the function without the lock, so that it may post again and other threads aren't
        // held up meanwhile.
        guard.unlock();
        function();
    }

private:
    std::mutex lock;
    std::condition_variable news;
    std::deque<std::function<void()>> functions;
};

// Holds roughly what a window keeps. The 8 bytes of words match the 8 that main asks for in
// WinRegisterClass.
struct Node
{
    std::string text;
    std::vector<std::shared_ptr<Node>> children;
    std::vector<uint8_t> words = std::vector<uint8_t>(8);
    int x, y, cx, cy;
};

static void raceWithinThread(WindowHandle window)
{
    std::mutex lock;
    std::unordered_map<WindowHandle, std::function<MessageWord(MessageWord)>> receivers;
    MessageWord sum = 0;
    receivers[window] = [&](MessageWord p1) { return sum += p1; };

    raceOften(
        "send", [=] { keep(WinSendMsg(window, 0x1000, 1, 0)); },
        [&] {
            std::unique_lock guard(lock);
            // Copied under the lock and called outside it, so that a receiver could change the map
            // without blocking itself.
            const auto receiver = receivers[window];
            guard.unlock();
            keep(receiver(1));
        });

    constexpr int messages = 1000;
    FunctionQueue queue;
    race(
        "post, get and dispatch", messages,
        [=] {
            for (int i = 0; i < messages; ++i)
                WinPostMsg(window, 0x1000, 1, 0);
            QueueMessage message;
            // Takes exactly as many as were posted: one more and WinGetMsg would wait for good,
            // one fewer and the rest would pile up over the rounds.
            for (int i = 0; i < messages; ++i) {
                WinGetMsg(0, &message, 0, 0, 0);
                WinDispatchMsg(0, &message);
            }
        },
        [&] {
            for (int i = 0; i < messages; ++i)
                queue.post([&] { receivers[window](1); });
            for (int i = 0; i < messages; ++i)
                queue.runOne();
        });
}

static void raceBetweenThreads()
{
    std::promise<WindowHandle> ready;
    std::thread receiver([&] {
        // Made on this thread because a window belongs to the thread that creates it, and messages
        // sent to it are handled there.
        WinCreateMsgQueue(WinInitialize(0), 0);
        ready.set_value(make(WINDOW_OBJECT));
        QueueMessage message;
        while (WinGetMsg(0, &message, 0, 0, 0))
            WinDispatchMsg(0, &message);
    });
    // Waits until the window exists.
    const WindowHandle window = ready.get_future().get();

    FunctionQueue queue;
    bool running = true;
    std::thread other([&] {
        while (running)
            queue.runOne();
    });
    constexpr int messages = 200;
    race(
        "send to another thread", messages,
        [=] {
            for (int i = 0; i < messages; ++i)
                WinSendMsg(window, 0x1000, 1, 0);
        },
        [&] {
            for (int i = 0; i < messages; ++i) {
                // Waiting for an answer to each function makes this a send, like WinSendMsg, and
                // not just a post.
                std::promise<int> answer;
                queue.post([&] { answer.set_value(1); });
                answer.get_future().get();
            }
        });
    // The flag is cleared by a function on the thread that reads it, so it needs no lock, and the
    // post also wakes that thread from its wait.
    queue.post([&] { running = false; });
    other.join();
    // WM_QUIT makes WinGetMsg return 0, which ends the receiver's loop. Without it the join would
    // never return.
    WinPostQueueMsg(WinQueryWindowULong(window, QWL_QUEUE), WM_QUIT, 0, 0);
    receiver.join();
}

static void raceCreation(WindowHandle frame)
{
    constexpr int windows = 1000;
    race(
        "create and destroy a window", windows,
        [=] {
            const WindowHandle parent = make(frame);
            for (int i = 0; i < windows; ++i)
                make(parent);
            // Takes the children with it, so their destruction is timed too.
            WinDestroyWindow(parent);
        },
        [] {
            // Map and parent both hold each node; it is freed inside the timed work when both go
            // out of scope.
            std::unordered_map<int, std::shared_ptr<Node>> nodes;
            auto parent = std::make_shared<Node>();
            for (int i = 0; i < windows; ++i) {
                auto node = std::make_shared<Node>();
                node->text = "text";
                parent->children.push_back(node);
                nodes[i] = node;
            }
        });
}

int main()
{
    testScreenOpen(800, 600);
    WinCreateMsgQueue(WinInitialize(0), 0);
    WinRegisterClass(0, "Counter", count, 0, 8);
    const WindowHandle frame = make(WINDOW_DESKTOP);
    testRun();
    raceWithinThread(frame);
    raceBetweenThreads();
    raceCreation(frame);
}
