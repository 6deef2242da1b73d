/*
 * Takes a snapshot of the program's visible frames under the core lock, then talks to them one by
 * one after the lock is released, so their own code can run freely. saveFrames only sends its
 * message; closeFrames also waits for what a frame posted to itself before it judges whether that
 * frame is gone.
 */
#include "platform/window/frames/sessionend.h"
#include "platform/window/core/core.h"
#include <algorithm>
#include <thread>

// From the top, so that dialogs come before their owners.
static std::vector<WindowHandle> openFrames()
{
    std::vector<WindowHandle> open;
    CoreLock lock(coreMutex);
    for (const Window* top = desktop().topChild; top; top = top->below)
        if (top->kind->number == CLASS_FRAME && top->has(WS_VISIBLE))
            open.push_back(top->handle);
    return open;
}

static bool isPosted(WindowHandle window, MessageWord mark)
{
    CoreLock lock(coreMutex);
    const Window* target = findWindow(window);
    // A window that is destroyed, or has no queue, counts as having nothing posted, so awaitPosted
    // stops waiting for it.
    return target && target->queue &&
           std::ranges::any_of(target->queue->posted, [=](const QueueMessage& message) {
               return message.window == window && message.id == WM_NULL && message.p1 == mark;
           });
}

// Frames may post their end to themselves.
static void awaitPosted(WindowHandle window)
{
    constexpr MessageWord mark = 0x5E55;
    constexpr auto interval = std::chrono::milliseconds(10);
    WinPostMsg(window, WM_NULL, mark, 0);
    while (isPosted(window, mark))
        std::this_thread::sleep_for(interval);
}

void saveFrames()
{
    for (const WindowHandle frame : openFrames())
        WinSendMsg(frame, WM_SAVEAPPLICATION, 0, 0);
}

bool closeFrames()
{
    for (const WindowHandle frame : openFrames()) {
        WinSendMsg(frame, WM_SYSCOMMAND, SC_CLOSE, 0);
        awaitPosted(frame);
        // Hidden is as good as destroyed here: only a frame still visible stops the round, and
        // those below it aren't asked.
        if (WinIsWindowVisible(frame))
            return false;
    }
    return openFrames().empty(); // one may have opened to ask
}
