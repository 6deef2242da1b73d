/*
 * Checks how messages are queued, filtered, sent between threads and dropped, and what happens
 * when a window, queue or thread ends in the middle of it. Tests with one thread post to their own
 * windows and run a loop. The others start a Neighbour, a second thread whose handler answers in
 * that thread, and Neighbour::prepare must come before it because it registers the window class.
 * Where a queue or the whole program is to end, the code runs as a CHILD through check::run and
 * reports by its exit code, with 0 for success.
 */
#include "platform/kernel/semaphores.h"
#include "platform/kernel/threads.h"
#include "tests/platform/window/recorder.h"
#include <atomic>
#include <chrono>
#include <stdexcept>
#include <thread>

TEST("posted messages keep their order and come before timers")
{
    TestWindow window("w", WINDOW_OBJECT, {});
    std::string order;
    window.on([&](uint32_t message, MessageWord p1, MessageWord) {
        if (message == WM_TIMER)
            order += 't';
        if (message == 0)
            order += static_cast<char>('0' + p1);
        // Posted while 2 and 3 are already waiting, so it comes after them and the order is 1234.
        if (message == 0 && p1 == 1)
            WinPostMsg(window, 0, 4, 0); // after the present one and those before
        return false;
    });
    WinStartTimer(0, window, 1, 10);
    // The timer is due after 10 ms and so is ready before the first message is posted. It still
    // has to wait until the queue is empty.
    std::this_thread::sleep_for(std::chrono::milliseconds(15));
    for (MessageWord i = 1; i <= 3; ++i)
        CHECK(WinPostMsg(window, 0, i, 0));
    CHECK(testRun());
    CHECK_EQUAL(order.substr(0, 5), "1234t"); // the timer may have come again
    CHECK(WinStopTimer(0, window, 1));
    // Stopping reports whether there was a timer, so the second call fails.
    CHECK(!WinStopTimer(0, window, 1));
}

TEST("peek strips one kind of message and leaves the end of the loop alone")
{
    TestWindow window("w", WINDOW_OBJECT, {}), other("o", WINDOW_OBJECT, {});
    QueueMessage message;
    WinPostMsg(window, 0x34D, 1, 0);
    WinPostMsg(other, 0x34D, 2, 0);
    WinPostMsg(window, 0x500, 3, 0);
    // Looks without removing, so the next call finds the same message again.
    CHECK(WinPeekMsg(0, &message, window, 0x34D, 0x34D, false));
    CHECK(WinPeekMsg(0, &message, window, 0x34D, 0x34D, true));
    CHECK_EQUAL(message.p1, 1);
    // The other window has a message of this kind waiting, but the filter asks for both the window
    // and the kind.
    CHECK(!WinPeekMsg(0, &message, window, 0x34D, 0x34D, true));
    CHECK(WinPeekMsg(0, &message, 0, 0, 0, true));
    CHECK_EQUAL(message.p1, 2);
    CHECK(WinPeekMsg(0, &message, 0, 0, 0, true));

    WinPostQueueMsg(QUEUE_CURRENT, WM_QUIT, 0, window);
    // The quit message counts as nothing for a peek and stays in the queue, even when asked to
    // remove. WinGetMsg then takes it and returns false, with the message filled in.
    CHECK(!WinPeekMsg(0, &message, 0, 0, 0, true));
    CHECK(!WinGetMsg(0, &message, 0, 0, 0));
    CHECK_EQUAL(message.id, uint32_t{WM_QUIT});
    CHECK_EQUAL(message.p2, window);
}

TEST("quit ends the innermost loop")
{
    TestWindow window("w", WINDOW_OBJECT, {});
    auto loop = [] {
        QueueMessage message;
        while (WinGetMsg(0, &message, 0, 0, 0))
            WinDispatchMsg(0, &message);
    };
    std::string order;
    window.on([&](uint32_t message, MessageWord, MessageWord) {
        if (message != 0x1000)
            return false;
        // This handler runs inside the outer loop. The first quit is used up by the inner loop, so
        // a second one is needed to end the outer loop.
        WinPostQueueMsg(QUEUE_CURRENT, WM_QUIT, 0, 0);
        loop();
        order += "inner ";
        WinPostQueueMsg(QUEUE_CURRENT, WM_QUIT, 0, 0);
        return true;
    });
    WinPostMsg(window, 0x1000, 0, 0);
    loop();
    CHECK_EQUAL(order + "outer", "inner outer");
}

TEST("messages for dead windows vanish, also those fetched already")
{
    TestWindow window("w", WINDOW_OBJECT, {});
    QueueMessage message;
    WinPostMsg(window, 0x1000, 0, 0);
    WinPostMsg(window, 0x1001, 0, 0);
    // Takes the first message out and leaves the second in the queue, so that the window dies with
    // one of each kind.
    CHECK(WinGetMsg(0, &message, 0, 0, 0));
    WinDestroyWindow(window);
    CHECK_EQUAL(WinDispatchMsg(0, &message), 0);
    CHECK(!WinPeekMsg(0, &message, 0, 0, 0, true));
    CHECK(!WinPostMsg(window, 0x1000, 0, 0));
}

// A thread with a queue and a window of its own, until the end of the test.
class Neighbour
{
public:
    // Returns only when the thread has its window. The window is stored last, so by then the queue
    // and the id are set as well. Without the class from prepare there would be no window to wait
    // for.
    explicit Neighbour(Handler handler)
        : handler(std::move(handler)), thread([this] {
              queue = WinCreateMsgQueue(WinInitialize(0), 0);
              // Must be set before the window is created, because creation already sends messages
              // to the procedure. It points to the member, as the parameter of the same name has
              // been moved from.
              current = &this->handler;
              id = currentThreadId();
              window = WinCreateWindow(WINDOW_DESKTOP, "Neighbour", "", 0, 0, 0, 10, 10, 0,
                                       WINDOW_TOP, 0, nullptr, nullptr);
              QueueMessage message;
              try {
                  while (WinGetMsg(0, &message, 0, 0, 0))
                      WinDispatchMsg(0, &message);
              } catch (const std::runtime_error&) {
                  caught = true;
              }
          }) // the queue and the window go with the thread
    {
        while (!window)
            std::this_thread::yield();
    }
    ~Neighbour() { end(); }
    // May be called early and again by the destructor, as a thread already joined is left alone.
    // Joining here keeps the handler and the other members alive until the thread has finished
    // with them.
    void end()
    {
        if (!thread.joinable())
            return;
        WinPostQueueMsg(queue, WM_QUIT, 0, 0);
        thread.join();
    }

    static void prepare()
    {
        openTestScreen();
        // A static local is set once, so the class is registered the first time only, however many
        // tests call this.
        static const bool registered = WinRegisterClass(0, "Neighbour", procedure, 0, 8);
        (void)registered;
    }

    std::atomic<QueueHandle> queue = 0;
    std::atomic<WindowHandle> window = 0;
    std::atomic<uint32_t> id = 0;
    std::atomic<bool> caught = false;

private:
    static MessageWord procedure(WindowHandle window, uint32_t message, MessageWord p1,
                                 MessageWord p2)
    {
        // True from the handler becomes the answer 1, and the usual handling is left out.
        return (*current)(message, p1, p2) ? 1 : WinDefWindowProc(window, message, p1, p2);
    }
    // One for each thread, so the one static procedure finds the handler of the neighbour in whose
    // thread it runs.
    static inline thread_local const Handler* current;
    const Handler handler;
    // Stands last because members are set up in order of declaration: the thread starts at once
    // and uses the handler and the atomics above.
    std::thread thread;
};

TEST("threads that send to each other don't hang")
{
    Neighbour::prepare();
    TestWindow mine("m", WINDOW_OBJECT, {});
    std::atomic<int> served = 0;
    mine.on([&](uint32_t message, MessageWord, MessageWord) {
        served += message == 0x1001;
        return message == 0x1001;
    });
    Neighbour neighbour([&](uint32_t message, MessageWord, MessageWord) {
        // While the test waits for its answer, the neighbour sends back to the test's window. Both
        // would wait forever if a waiting sender did not serve what comes in.
        return message == 0x1000 && WinSendMsg(mine, 0x1001, 0, 0) == 1;
    });
    for (int i = 0; i < 200; ++i)
        CHECK_EQUAL(WinSendMsg(neighbour.window, 0x1000, 0, 0), 1);
    CHECK_EQUAL(served, 200);

    uint32_t process = 0, thread = 0;
    CHECK(WinQueryWindowProcess(neighbour.window, &process, &thread));
    CHECK_EQUAL(thread, neighbour.id);
    CHECK(WinQueryAnchorBlock(neighbour.window) != 0);
}

TEST("who waits for a mutex goes on serving what its owner sends")
{
    Neighbour::prepare();
    TestWindow mine("m", WINDOW_OBJECT, {});
    std::atomic<bool> owned = false, served = false;
    mine.on([&](uint32_t message, MessageWord, MessageWord) {
        // The assignment happens only for 0x1001 and gives true, which is also the answer to the
        // sender.
        return message == 0x1001 && (served = true);
    });
    uint32_t mutex = 0;
    CHECK_EQUAL(DosCreateMutexSem(nullptr, &mutex, SEMAPHORE_PRIVATE, false), NO_ERROR);
    Neighbour neighbour([&](uint32_t message, MessageWord, MessageWord) {
        if (message != 0x1000)
            return false;
        WinRequestMutexSem(mutex, WAIT_FOREVER);
        owned = true;
        // Sent while the mutex is held, so it is released only after the test's thread has
        // answered.
        WinSendMsg(mine, 0x1001, 0, 0);
        return DosReleaseMutexSem(mutex) == NO_ERROR;
    });
    WinPostMsg(neighbour.window, 0x1000, 0, 0);
    // Serves no messages, so the neighbour stays in its call until the test asks for the mutex
    // below. That wait has a limit, which makes a deadlock a failed check and not a hang.
    while (!owned)
        std::this_thread::yield();
    CHECK_EQUAL(WinRequestMutexSem(mutex, 10000), NO_ERROR);
    CHECK(served);
    DosReleaseMutexSem(mutex);
    DosCloseMutexSem(mutex);
}

TEST("a sender is released when the receiver throws or ends")
{
    Neighbour::prepare();
    Neighbour neighbour([](uint32_t message, MessageWord, MessageWord) {
        if (message == 0x1000)
            throw std::runtime_error("in the receiver");
        return false;
    });
    // The receiver never gives an answer, so the sender gets 0 and does not wait on.
    CHECK_EQUAL(WinSendMsg(neighbour.window, 0x1000, 0, 0), 0);
    neighbour.end();
    CHECK(neighbour.caught);
    CHECK_EQUAL(WinQueryAnchorBlock(neighbour.window), 0);
    CHECK_EQUAL(WinSendMsg(neighbour.window, 0x1000, 0, 0), 0);
}

// Two messages wait for a thread, and whom it sends to needs the second.
TEST("who waits for an answer serves all others, also after one of them threw")
{
    Neighbour::prepare();
    TestWindow mine("m", WINDOW_DESKTOP, {0, 0, 10, 10});
    WinSetFocus(WINDOW_DESKTOP, mine);
    std::atomic<bool> hasFocus = false, heard = false, heardInTime = false;
    mine.on([&](uint32_t message, MessageWord p1, MessageWord p2) {
        // This is the first of the two messages, thrown from in the test's own thread while it
        // waits for the answer to 0x1001.
        if (message == WM_SETFOCUS && !lowHalf(p2))
            throw std::runtime_error("as the focus goes");
        heard = heard || (message == WM_ACTIVATE && !lowHalf(p1));
        return false;
    });
    Neighbour neighbour([&](uint32_t message, MessageWord, MessageWord) {
        if (message == 0x1000)
            hasFocus = WinSetFocus(WINDOW_DESKTOP, neighbour.window);
        // Holds back the answer until the second message has been heard, for at most 1000 times 5
        // ms. If the exception kept the second message from being served, heard would still be
        // false at the end.
        for (int i = 0; message == 0x1001 && !heard && i < 1000; ++i)
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
        heardInTime = heardInTime || (message == 0x1001 && heard);
        return false;
    });
    WinPostMsg(neighbour.window, 0x1000, 0, 0);
    // WinSetFocus comes back in the neighbour though nothing is served here, so both messages
    // about the loss are still waiting when the test goes on.
    while (!hasFocus)
        std::this_thread::yield();
    try {
        WinSendMsg(neighbour.window, 0x1001, 0, 0);
        // A string literal is never null, so this check fails whenever it is reached, and its text
        // says why.
        CHECK(!"the exception comes out where the thread waits");
    } catch (const std::runtime_error&) {
    }
    CHECK(heardInTime);
}

// The thread learns of the loss only after that.
TEST("who has taken the focus back from another thread's window is not told that it is lost")
{
    Neighbour::prepare();
    TestWindow mine("m", WINDOW_DESKTOP, {0, 0, 10, 10});
    WinSetFocus(WINDOW_DESKTOP, mine);
    Recorder::taken();
    std::atomic<bool> hasFocus = false;
    Neighbour neighbour([&](uint32_t message, MessageWord, MessageWord) {
        if (message == 0x1000)
            hasFocus = WinSetFocus(WINDOW_DESKTOP, neighbour.window);
        return false;
    });
    WinPostMsg(neighbour.window, 0x1000, 0, 0);
    // Only yields and serves nothing, so the news of the loss is still undelivered when the focus
    // is taken back.
    while (!hasFocus)
        std::this_thread::yield();
    WinSetFocus(WINDOW_DESKTOP, mine);
    testRun();
    // Neither focus0 nor activate0 appears, since both would tell of a state that is over by then.
    CHECK_EQUAL(Recorder::taken(), "m:activate1 m:pos4! m:focus1 m:paint");
}

TEST("a button that comes up over another thread's window is no longer held")
{
    Neighbour::prepare();
    TestWindow mine("m", WINDOW_DESKTOP, {100, 100, 100, 100});
    Neighbour neighbour([](uint32_t, MessageWord, MessageWord) { return false; });
    WinShowWindow(neighbour.window, true);
    testPointerTo(150, 150);
    testButton(1, true);
    testRun();
    // This point is in the neighbour's window, which covers 0 to 10 both ways, so the release goes
    // to the other thread. If button 1 still counted as held here, the right click would bring no
    // menu.
    testPointerTo(5, 5);
    testButton(1, false);
    testRun();
    Recorder::taken();
    testClick(150, 150, 3);
    testRun();
    CHECK_EQUAL(Recorder::taken(), "m:down2 m:up2 m:click2 m:menu");
}

TEST("a window is destroyed from another thread, on its own")
{
    Neighbour::prepare();
    std::atomic<uint32_t> destroyedOn = 0;
    Neighbour neighbour([&](uint32_t message, MessageWord, MessageWord) {
        // Notes the thread in which the message is handled. It must be the owner's, though the
        // test's thread asks for the destruction.
        if (message == WM_DESTROY)
            destroyedOn = currentThreadId();
        return false;
    });
    const WindowHandle window = neighbour.window;
    // A window of this thread inside the neighbour's one, which has to go together with its
    // parent.
    TestWindow child("c", window, {});
    WinDestroyWindow(window);
    CHECK(!WinIsWindow(0, window));
    CHECK(!WinIsWindow(0, child));
    CHECK_EQUAL(destroyedOn, neighbour.id);
}

TEST("messages go to all descendants, to frames or to all queues")
{
    TestWindow top("t", WINDOW_OBJECT, {}), child("c", top, {}), inner("i", child, {});
    // The top window itself is not among its descendants. Sent messages are recorded before the
    // call returns, while posted ones show up only after testRun.
    CHECK(WinBroadcastMsg(top, WM_SYSCOMMAND, 0, 0, BROADCAST_SEND | BROADCAST_DESCENDANTS));
    CHECK_EQUAL(Recorder::taken(), "c:syscommand i:syscommand");
    CHECK(WinBroadcastMsg(top, WM_SYSCOMMAND, 0, 0, BROADCAST_DESCENDANTS));
    CHECK_EQUAL(Recorder::taken(), "");
    CHECK(testRun());
    CHECK_EQUAL(Recorder::taken(), "c:syscommand i:syscommand");
    // There is no frame among the descendants. The call still succeeds, but nobody gets the
    // message.
    CHECK(WinBroadcastMsg(top, WM_SYSCOMMAND, 0, 0, BROADCAST_SEND | BROADCAST_FRAMES));
    CHECK_EQUAL(Recorder::taken(), "");

    QueueMessage message;
    // A message to queues belongs to no window, so it is fetched with window 0 and not dispatched.
    CHECK(WinBroadcastMsg(0, 0x1000, 5, 0, BROADCAST_QUEUES));
    CHECK(WinPeekMsg(0, &message, 0, 0x1000, 0x1000, true));
    CHECK_EQUAL(message.p1, 5);
    CHECK_EQUAL(message.window, 0);
    CHECK(!WinBroadcastMsg(0, 0x1000, 5, 0, BROADCAST_DESCENDANTS));
}

CHILD(endsItsQueueInside)
{
    openTestScreen();
    TestWindow frame("f", WINDOW_DESKTOP, {0, 0, 100, 100}), child("c", frame, {0, 0, 50, 50});
    // Destroys the queue from inside the loop that is handing out this message, so testRun has to
    // find its way out without queue or windows.
    child.on([](uint32_t message, MessageWord, MessageWord) {
        return message == 0x1000 && WinDestroyMsgQueue(QUEUE_CURRENT);
    });
    WinPostMsg(child, 0x1000, 0, 0);
    testRun();
    // Gives 0 only if the frame is gone and the thread no longer has a queue.
    return WinIsWindow(0, frame) || WinQueryQueueInfo(QUEUE_CURRENT, nullptr, 0);
}
TEST("a queue may be destroyed in the middle of a message")
{
    const check::Ending ending = check::run(endsItsQueueInside);
    CHECK_EQUAL(ending.exitCode, 0);
    CHECK_EQUAL(ending.errors, "");
}

CHILD(waitsWithoutQueue)
{
    QueueMessage message;
    // Asking for the queue must fail without leaving an error behind, because a thread may ask
    // before it has one.
    const bool isAsked = !WinQueryQueueInfo(QUEUE_CURRENT, nullptr, 0) && !WinGetErrorInfo(0);
    // Both calls must return at once with nothing. A wait in WinGetMsg would never end, as no
    // queue could bring a message.
    return !isAsked || WinGetMsg(0, &message, 0, 0, 0) ||
           WinCreateWindow(WINDOW_OBJECT, className(CLASS_BUTTON), "", 0, 0, 0, 0, 0, 0, WINDOW_TOP,
                           0, nullptr, nullptr);
}
TEST("a thread without a queue gets errors, not a wait, and may ask whether it has one")
{
    CHECK_EQUAL(check::run(waitsWithoutQueue).exitCode, 0);
}

CHILD(waitsWithoutDisplay)
{
    WinCreateMsgQueue(WinInitialize(0), 0);
    const WindowHandle window = WinCreateWindow(WINDOW_DESKTOP, className(CLASS_FRAME), "", 0, 0, 0,
                                                100, 100, 0, WINDOW_TOP, 0, nullptr, nullptr);
    // The window is shown if the variable has any text, so "SHOWS=" means hidden. The variable
    // itself must be set.
    WinShowWindow(window, *getenv("SHOWS") != 0);
    testRun(); // until there is nothing left to do
    WinStartTimer(0, window, 1, 50);
    QueueMessage message{};
    // The timer is all that can end this loop normally. With a visible window and no screen, the
    // program has to end here before that.
    while (message.id != WM_TIMER)
        WinGetMsg(0, &message, 0, 0, 0);
    return 0;
}
TEST("a program ends where it waits for a user who can't see it, and goes on where it needs none")
{
    // Only a visible window without a screen needs a user who can't be there. A screen of a given
    // size, or a hidden window, lets the program reach its timer and return 0.
    const struct
    {
        const char *shows, *screen;
        int exitCode;
    } cases[] = {
        {"SHOWS=1", "ORVIK_SCREEN=", 1},
        {"SHOWS=1", "ORVIK_SCREEN=800x600", 0},
        {"SHOWS=", "ORVIK_SCREEN=", 0},
    };
    for (const auto& [shows, screen, exitCode] : cases) {
        check::Case label(shows);
        // The list ends with a null pointer, and DISPLAY is emptied so that the display of whoever
        // runs the tests is not used.
        const char* variables[] = {shows, screen, "DISPLAY=", nullptr};
        const check::Ending ending = check::run(waitsWithoutDisplay, "", variables);
        CHECK_EQUAL(ending.exitCode, exitCode);
        CHECK_EQUAL(ending.wrote("There is no display"), exitCode != 0);
    }
}
