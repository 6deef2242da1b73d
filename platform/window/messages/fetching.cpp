// How a thread gets its messages.
#include "platform/graphics/errors.h"
#include "platform/kernel/threads.h"
#include "platform/window/messages/input.h"
#include "platform/window/messages/timers.h"
#include "platform/window/painting/painting.h"
#include <algorithm>

static bool takeFrom(std::deque<QueueMessage>& messages, const MessageFilter& filter, bool remove,
                     bool quitToo, QueueMessage& message)
{
    auto found = std::find_if(messages.begin(), messages.end(), [&](const QueueMessage& m) {
        return filter.accepts(m.window, m.id) && (quitToo || m.id != WM_QUIT);
    });
    if (found == messages.end())
        return false;
    message = *found;
    if (remove && found == messages.begin())
        messages.pop_front();
    else if (remove)
        messages.erase(found);
    return true;
}

// Input gets its window when it is looked at: a key that the user types ahead must wait until the
// focus is where the program puts it. Its numbers lie in two groups.
static bool includesInput(const MessageFilter& filter)
{
    const auto includesAny = [&](uint32_t first, uint32_t last) {
        return filter.first <= last && filter.last >= first;
    };
    return (!filter.first && !filter.last) || includesAny(WM_MOUSEMOVE, WM_CHAR) ||
           includesAny(WM_CHORD, WM_CONTEXTMENU);
}

// What was painted is whole when each window had its turn. It is shown then, since a program that
// is always busy begins the next picture without waiting.
static void showPainted()
{
    if (!ownQueue || !ownQueue->hasPainted)
        return;
    {
        CoreLock lock(coreMutex);
        QueueMessage message;
        const Window* next = findPaint(*ownQueue, {}, message);
        if (next && next->paintRound != ownQueue->paintRound)
            return;
        ++ownQueue->paintRound;
        ownQueue->isTimersTurn = true;
    }
    ownQueue->hasPainted = false;
    showDrawings();
    if (Host* host = screen().host)
        host->awaitPresented();
}

// Finds the next message in the order in which they are due. Programs' code may run before the
// answer is known, so everything is looked at anew after each such call.
static bool takeMessage(const MessageFilter& filter, bool remove, bool quitToo,
                        QueueMessage& message)
{
    showPainted();
    CoreLock lock(coreMutex);
    for (;;) {
        serveSentMessages(lock);
        if (!ownQueue)
            return false;
        MessageQueue& queue = *ownQueue;
        if (takeFrom(queue.posted, filter, remove, quitToo, message) ||
            takeFrom(queue.ready, filter, remove, true, message))
            break;
        if (includesInput(filter) && !queue.input.empty()) {
            InputEvent event = queue.input.front();
            queue.input.pop_front();
            lock.unlock();
            resolveInput(event);
            lock.lock();
            continue;
        }
        // Each window paints once before the next timer. One that is due again at once, as when an
        // animation takes longer than its interval, would leave the others blank.
        Window* painter = findPaint(queue, filter, message);
        const bool paintsFirst =
            painter && painter->paintRound != queue.paintRound && !queue.isTimersTurn;
        if (!paintsFirst && takeTimer(queue, filter, remove, message))
            break;
        if (!painter)
            return false;
        if (remove) {
            painter->paintRound = queue.paintRound;
            queue.hasPainted = true;
        }
        break;
    }
    if (remove) {
        ownQueue->messagePosition = message.pointer;
        ownQueue->messageTime = message.time;
    }
    return true;
}

static bool hasWindowForUser()
{
    CoreLock lock(coreMutex);
    const Window* top = desktop().topChild;
    while (top && !(top->queue == ownQueue && top->has(WS_VISIBLE)))
        top = top->below;
    return top;
}

// The thread shows the user something, but there is no display. The layer's own threads don't wait
// for him.
static bool isUserMissing()
{
    if (!screen().standsIn || worksUnseen() || !hasWindowForUser())
        return false;
    tellOfMissingDisplay();
    return true;
}

bool WinGetMsg(AnchorBlock, QueueMessage* message, WindowHandle window, uint32_t first,
               uint32_t last)
{
    if (!message)
        return fail(WINERR_INVALID_PARAMETER);
    const MessageFilter filter{window, first, last};
    while (ownQueue) {
        if (takeMessage(filter, true, true, *message))
            return message->id != WM_QUIT;
        if (!ownQueue)
            break;
        showDrawings();
        uint32_t heard = bellCount();
        if (takeMessage(filter, true, true, *message))
            return message->id != WM_QUIT;
        // Who started the program from a script would wait for ever. A loop for certain messages
        // only doesn't wait for the user.
        if (filter.acceptsAll() && isUserMissing())
            DosExit(EXIT_PROCESS, EXIT_FAILURE);
        awaitBell(heard, timeToNextTimer(filter));
    }
    *message = {};
    return fail(WINERR_NO_QUEUE);
}

// Who polls without ever waiting leaves the processor to others.
static void restBetweenPeeks(uint32_t heard)
{
    if (ownQueue->idle) {
        isUserMissing(); // which a program that only polls hears, too
        showDrawings();
        awaitBell(heard, 1);
    }
    ownQueue->idle = true;
}

bool WinPeekMsg(AnchorBlock, QueueMessage* message, WindowHandle window, uint32_t first,
                uint32_t last, bool remove)
{
    if (!message)
        return fail(WINERR_INVALID_PARAMETER);
    if (!ownQueue)
        return fail(WINERR_NO_QUEUE);
    // A program that only polls for a while must not swallow the end of its main loop.
    const MessageFilter filter{window, first, last};
    uint32_t heard = bellCount();
    if (takeMessage(filter, remove, !filter.acceptsAll(), *message)) {
        ownQueue->idle = false;
        return true;
    }
    if (ownQueue && filter.acceptsAll())
        restBetweenPeeks(heard);
    return false;
}

bool WinQueryMsgPos(AnchorBlock, PelPoint* point)
{
    if (!point)
        return fail(WINERR_INVALID_PARAMETER);
    if (!ownQueue)
        return fail(WINERR_NO_QUEUE);
    *point = ownQueue->messagePosition;
    return true;
}

uint32_t WinQueryMsgTime(AnchorBlock) { return ownQueue ? ownQueue->messageTime : 0; }
