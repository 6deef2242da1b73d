#include "platform/window/messages/timers.h"
#include "platform/graphics/errors.h"
#include "platform/kernel/errors.h"
#include <algorithm>
#include <time.h>

constexpr uint32_t SHORTEST_INTERVAL = 10;

static uint64_t milliseconds()
{
    timespec now;
    clock_gettime(CLOCK_MONOTONIC, &now);
    return now.tv_sec * 1000ULL + now.tv_nsec / 1000000;
}

static std::vector<Timer>::iterator findTimer(MessageQueue& queue, WindowHandle window, uint32_t id)
{
    return std::find_if(queue.timers.begin(), queue.timers.end(),
                        [=](const Timer& t) { return t.window == window && t.id == id; });
}

uint32_t WinStartTimer(AnchorBlock, WindowHandle window, uint32_t id, uint32_t interval)
{
    CoreLock lock(coreMutex);
    Window* receiver = findWindow(window);
    if (!receiver || !receiver->queue)
        return fail(WINERR_INVALID_WINDOW);
    MessageQueue& queue = *receiver->queue;

    interval = std::max<uint32_t>(interval, SHORTEST_INTERVAL);
    Timer timer{window, id, interval, milliseconds() + interval};
    auto running = findTimer(queue, window, id);
    if (running == queue.timers.end())
        queue.timers.push_back(timer);
    else
        *running = timer;
    wake(queue); // it may sleep past this one
    return id ? id : 1;
}

bool WinStopTimer(AnchorBlock, WindowHandle window, uint32_t id)
{
    CoreLock lock(coreMutex);
    Window* receiver = findWindow(window);
    if (!receiver || !receiver->queue)
        return fail(WINERR_INVALID_WINDOW);
    auto running = findTimer(*receiver->queue, window, id);
    if (running == receiver->queue->timers.end())
        return fail(WINERR_NOT_FOUND);
    receiver->queue->timers.erase(running);
    return true;
}

void dropTimers(Window& window)
{
    std::erase_if(window.queue->timers, [&](const Timer& t) { return t.window == window.handle; });
}

bool takeTimer(MessageQueue& queue, const MessageFilter& filter, bool remove, QueueMessage& message)
{
    if (queue.timers.empty())
        return false;
    uint64_t now = milliseconds();
    Timer* next = nullptr;
    for (Timer& timer : queue.timers)
        if (timer.due <= now && filter.accepts(timer.window, WM_TIMER) &&
            (!next || timer.due < next->due))
            next = &timer;
    if (!next)
        return false;
    if (remove) {
        next->due = std::max(next->due + next->interval, now + 1);
        ++queue.paintRound;
        queue.isTimersTurn = false;
    }
    message = {next->window, WM_TIMER, next->id, 0, static_cast<uint32_t>(now), inputFocus.pointer};
    return true;
}

uint32_t timeToNextTimer(const MessageFilter& filter)
{
    CoreLock lock(coreMutex);
    if (!ownQueue || ownQueue->timers.empty())
        return WAIT_FOREVER;
    uint64_t next = UINT64_MAX;
    for (const Timer& timer : ownQueue->timers)
        if (filter.accepts(timer.window, WM_TIMER))
            next = std::min(next, timer.due);
    if (next == UINT64_MAX)
        return WAIT_FOREVER;
    uint64_t now = milliseconds();
    return next > now ? static_cast<uint32_t>(next - now) : 0;
}
