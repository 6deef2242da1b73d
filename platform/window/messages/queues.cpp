#include "platform/window/messages/queues.h"
#include "platform/graphics/errors.h"
#include "platform/kernel/system.h"
#include "platform/kernel/threads.h"
#include "platform/services/clipboard.h"
#include "platform/window/messages/delivery.h"
#include "platform/window/windows/windows.h"
#include <algorithm>

AnchorBlock WinInitialize(uint32_t) { return currentThreadId(); }
bool WinTerminate(AnchorBlock) { return true; }

QueueHandle WinCreateMsgQueue(AnchorBlock, int32_t)
{
    if (ownQueue)
        return fail(WINERR_QUEUE_EXISTS);
    auto* queue = new MessageQueue{};
    queue->thread = currentThreadId();
    CoreLock lock(coreMutex);
    enterQueue(*queue);
    ownQueue = queue;
    return queue->handle;
}

static void releaseSenders(MessageQueue& queue)
{
    for (const std::shared_ptr<SentMessage>& message : queue.sent)
        release(*message);
}

static void endQueue(PendingException& exception)
{
    MessageQueue& queue = *ownQueue;
    destroyOwnWindows(exception);
    CoreLock lock(coreMutex);
    removeQueue(queue);
    ownQueue = nullptr;
    releaseSenders(queue);
    delete &queue;
    const bool isLast = allQueues().empty();
    lock.unlock();
    if (isLast)
        handOverClipboard();
}

bool WinDestroyMsgQueue(QueueHandle queue)
{
    if (!ownQueue || ownQueue->ending || (queue != QUEUE_CURRENT && queue != ownQueue->handle))
        return fail(WINERR_INVALID_QUEUE);
    PendingException exception;
    endQueue(exception);
    exception.raise();
    return true;
}

void endOwnQueue()
{
    PendingException exception;
    if (ownQueue)
        endQueue(exception);
}

[[gnu::constructor]] static void watchThreads()
{
    addThreadExitHook([](uint32_t) { endOwnQueue(); });
}

// A question: that there is no such queue is no error.
bool WinQueryQueueInfo(QueueHandle queue, void*, uint32_t)
{
    CoreLock lock(coreMutex);
    return findQueue(queue) != nullptr;
}

uint32_t WinQueryCp(QueueHandle)
{
    uint32_t codePage = 0;
    DosQueryCp(&codePage);
    return codePage;
}

ErrorInfo* WinGetErrorInfo(AnchorBlock)
{
    const char* text = lastErrorText();
    return text ? new (std::nothrow) ErrorInfo{1, takeLastError(), text} : nullptr;
}

bool WinFreeErrorInfo(ErrorInfo* info)
{
    delete info;
    return info;
}

// ---- Hooks. Newest last.

bool WinSetHook(AnchorBlock, QueueHandle, int32_t kind, HelpHook hook, uint32_t)
{
    if (!ownQueue)
        return fail(WINERR_NO_QUEUE);
    if (kind != HK_HELP || !hook)
        return fail(WINERR_INVALID_PARAMETER);
    ownQueue->helpHooks.push_back(hook);
    return true;
}

bool WinReleaseHook(AnchorBlock, QueueHandle, int32_t kind, HelpHook hook, uint32_t)
{
    if (!ownQueue)
        return fail(WINERR_NO_QUEUE);
    std::vector<HelpHook>& hooks = ownQueue->helpHooks;
    auto newest = std::find(hooks.rbegin(), hooks.rend(), hook);
    if (kind != HK_HELP || newest == hooks.rend())
        return fail(WINERR_NOT_FOUND);
    hooks.erase(std::next(newest).base());
    return true;
}

bool callHelpHooks(int32_t mode, uint32_t topic, uint32_t subtopic, const PelRect* rectangle)
{
    if (!ownQueue)
        return false;
    const std::vector<HelpHook> hooks = ownQueue->helpHooks; // a hook may release itself
    return std::any_of(hooks.rbegin(), hooks.rend(),
                       [=](HelpHook hook) { return hook(mode, topic, subtopic, rectangle); });
}
