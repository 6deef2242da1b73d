// Threads that do anything to each other's windows, also from inside messages. Whatever comes of
// it, nothing crashes or hangs and no window outlives its thread.
#include "platform/graphics/fonts.h"
#include "platform/window/testscreen.h"
#include "tests/check.h"
#include <array>
#include <atomic>
#include <random>
#include <thread>
#include <vector>

// Thrown from the window procedure after some of the random actions, so that any call that sends a
// message may be left by an exception. It is caught in live.
struct Unlucky
{};

// Shared by all the threads without a lock. A slot may hold 0 or the handle of a window long gone,
// and such handles are meant to be used too.
static std::array<std::atomic<WindowHandle>, 64> windows;
// Each thread has its own generator, so its seed fixes the numbers it draws, though not how the
// threads interleave.
static thread_local std::mt19937 chance;
static thread_local int depth;
static thread_local bool careful; // near the end

// Gives 0 to limit - 1, so the limit must be above zero.
static int32_t below(int32_t limit) { return static_cast<int32_t>(chance() % limit); }
static WindowHandle anyWindow() { return windows[below(windows.size())]; }

static void make()
{
    const uint32_t styles[] = {0, WS_VISIBLE, WS_VISIBLE | WS_SYNCPAINT,
                               WS_VISIBLE | WS_CLIPCHILDREN};
    const WindowHandle parent = below(3) ? anyWindow() : WINDOW_DESKTOP;
    const WindowHandle made = WinCreateWindow(
        parent, "Anything", "text", styles[below(4)], below(300), below(300), below(300),
        below(300), below(2) ? anyWindow() : 0, WINDOW_TOP + below(2), below(9), nullptr, nullptr);
    // This may overwrite the handle of a living window, which then goes on without being listed.
    if (made)
        windows[below(windows.size())] = made;
}

static void draw(WindowHandle window)
{
    const PelRect area{0, 0, 100, 100};
    SpaceHandle space = WinGetPS(window);
    WinFillRect(space, &area, 3);
    WinReleasePS(space);
}

static void doAnything()
{
    const WindowHandle one = anyWindow(), other = anyWindow();
    // Creating has three of the 17 chances and destroying one, so there is usually something left
    // to act on.
    switch (below(17)) {
    case 0:
    case 1:
    case 2:
        make();
        break;
    case 3:
        WinDestroyWindow(one);
        break;
    case 4:
        WinSendMsg(one, 0x1000, 1, 2);
        break;
    case 5:
        WinPostMsg(one, 0x1000, 1, 2);
        break;
    case 6:
        WinSetWindowPos(one, other, below(300), below(300), below(300), below(300), below(32));
        break;
    case 7:
        WinSetParent(one, other, true);
        break;
    case 8:
        WinSetFocus(WINDOW_DESKTOP, one);
        break;
    case 9:
        WinInvalidateRect(one, nullptr, below(2));
        break;
    case 10:
        WinUpdateWindow(one);
        break;
    case 11:
        draw(one);
        break;
    case 12:
        WinSetPresParam(one, PP_FONT, 8, "10.Helv");
        break;
    case 13:
        WinEnableWindowUpdate(one, below(2));
        break;
    case 14:
        WinStartTimer(0, one, 1 + below(3), 10);
        break;
    case 15:
        WinSetCapture(WINDOW_DESKTOP, below(2) ? one : 0);
        break;
    case 16:
        testClick(below(500), below(500), 1 + below(3));
        break;
    }
}

static MessageWord procedure(WindowHandle window, uint32_t message, MessageWord p1, MessageWord p2)
{
    // Actions send messages that come back here, so the depth is limited to keep the stack from
    // growing without end.
    if (!careful && depth < 4 && !below(8)) {
        struct Deeper
        {
            Deeper() { ++depth; }
            // Counts down in a destructor because Unlucky may leave this block too.
            ~Deeper() { --depth; }
        } deeper;
        doAnything();
        if (!below(20))
            throw Unlucky();
        // Takes the queue away in the middle of a message. The next step in live makes a new one.
        if (!below(300))
            WinDestroyMsgQueue(QUEUE_CURRENT);
    }
    return WinDefWindowProc(window, message, p1, p2);
}

static void live(uint32_t seed)
{
    chance.seed(seed);
    for (int step = 0; step < 1500; ++step)
        try {
            WinCreateMsgQueue(0, 0); // it may be gone
            doAnything();
            QueueMessage message;
            // Five messages at most, so a full queue does not keep the thread from its next
            // action.
            for (int i = 0; i < 5 && WinPeekMsg(0, &message, 0, 0, 0, true); ++i)
                WinDispatchMsg(0, &message);
        } catch (const Unlucky&) {
        }
    // Messages still served while the thread ends get plain handling. An exception from here on
    // would be outside the try and end the program.
    careful = true;
}

TEST("threads may do anything to each other's windows")
{
    testScreenOpen(600, 500);
    CHECK(WinRegisterClass(0, "Anything", procedure, 0, 8));
    std::vector<std::thread> threads;
    for (uint32_t seed = 1; seed <= 4; ++seed)
        threads.emplace_back(live, seed);
    for (std::thread& thread : threads)
        thread.join();

    // All threads have been joined, so every handle still listed must be dead. The enumeration
    // below also finds windows whose slots were overwritten.
    for (const std::atomic<WindowHandle>& window : windows)
        CHECK(!WinIsWindow(0, window));
    const uint32_t list = WinBeginEnumWindows(WINDOW_DESKTOP);
    CHECK_EQUAL(WinGetNextWindow(list), 0);
    CHECK(WinEndEnumWindows(list));
}
