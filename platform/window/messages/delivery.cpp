/*
 * Brings a message to the procedure of its window and the answer back to the sender. A window of
 * the calling thread is called directly; for one of another thread the message goes into that
 * thread's queue and its bell rings; what isn't found in this program may go to a peer. Who waits
 * for an answer serves what others sent to him meanwhile, so two threads that send to each other
 * both get on. The core lock guards windows and queues, and it is open while a procedure runs.
 * Posted messages have their own list and no answer.
 */
#include "platform/window/messages/delivery.h"
#include "platform/graphics/errors.h"
#include "platform/kernel/threads.h"
#include "platform/kernel/windowhooks.h"
#include "platform/kernel/windowprograms.h"
#include "platform/services/drag.h"
#include "platform/window/messages/peers.h"
#include "platform/window/messages/queues.h"
#include "platform/window/painting/painting.h"
#include "platform/window/windowclass.h"
#include "platform/window/windows/focus.h"
#include <algorithm>
#include <memory>
#include <time.h>

// Numbers above are requests between threads.
constexpr uint32_t HIGHEST_MESSAGE = 0xFFFF;

// Milliseconds cut to 32 bits, which begin again at 0 after some 49 days. Only differences count:
// from 0xFFFFFFF0 to 0x10 the unsigned subtraction still gives 32.
static uint32_t messageTime()
{
    timespec now;
    clock_gettime(CLOCK_MONOTONIC_COARSE, &now);
    return static_cast<uint32_t>(now.tv_sec * 1000 + now.tv_nsec / 1000000);
}

void wake(const MessageQueue& queue)
{
    if (&queue != ownQueue)
        ringBell(queue.thread);
}

// A window that dies in its own procedure stays in memory until the outermost call has returned.
class ProcedureScope
{
public:
    ProcedureScope(Window& window, uint32_t message)
        : window(window), paints(message == WM_PAINT), around(innermost)
    {
        // The newest call heads the chain, and around leads to the one that it interrupted. The
        // count goes up before anything else runs, so an inner call can't delete the window under
        // this one.
        innermost = this;
        ++window.calls;
        if (paints) {
            CoreLock lock(coreMutex);
            beginPaintMessage(window);
        }
    }
    ~ProcedureScope()
    {
        if (paints) {
            CoreLock lock(coreMutex);
            endPaintMessage(window);
        }
        // Leaves the chain before the window may go, so find() can't meet it once it is deleted.
        // Of two nested calls for a dying window, the inner one brings calls from 2 to 1 and the
        // outer one from 1 to 0, which deletes it.
        innermost = around;
        if (--window.calls == 0 && window.dead)
            delete &window;
    }
    ProcedureScope(const ProcedureScope&) = delete;
    ProcedureScope& operator=(const ProcedureScope&) = delete;

    static void endAll()
    {
        while (innermost)
            std::destroy_at(innermost);
    }

    // Of the calls that the thread is in, the one for this window; null when there is none.
    static Window* find(WindowHandle handle)
    {
        const ProcedureScope* scope = innermost;
        while (scope && scope->window.handle != handle)
            scope = scope->around;
        return scope ? &scope->window : nullptr;
    }

private:
    Window& window;
    const bool paints;
    ProcedureScope* const around;
    static __thread ProcedureScope* innermost __attribute__((tls_model("initial-exec")));
};
__thread ProcedureScope* ProcedureScope::innermost;

__thread SharedScope* SharedScope::innermost;
void SharedScope::endAll()
{
    while (innermost)
        std::destroy_at(innermost);
}

void endWhereItStands()
{
    endOwnQueue();
    // Procedures end before the replies, as in a normal return: painting and call counts are
    // settled before a waiting sender goes on.
    ProcedureScope::endAll();
    SharedScope::endAll();
}

ClassData* classData(WindowHandle window)
{
    // A program may destroy the window in a message and pass that on to the class all the same.
    if (const Window* called = ProcedureScope::find(window))
        return called->data.get();
    CoreLock lock(coreMutex);
    const Window* target = findWindow(window);
    return target ? target->data.get() : nullptr;
}

static MessageWord callProcedure(Window& window, uint32_t message, MessageWord p1, MessageWord p2)
{
    if (window.silent)
        return 0;
    if (message >= WM_DISCARDOBJECT && message <= WM_ENDCONVERSATION &&
        !isAboutLivingItem(message, p1))
        return 0;
    // The scope stays until the answer is there, and it ends also when the procedure throws, so
    // painting and the count of calls are closed either way.
    ProcedureScope scope(window, message);
    return window.procedure.load(std::memory_order_relaxed)(window.handle, message, p1, p2);
}

MessageWord callProcedure(CoreLock& lock, Window& window, uint32_t message, MessageWord p1,
                          MessageWord p2)
{
    // Noted while the lock still protects the window: WinSendMsg asks findRecentWindow first and
    // then gets by without the lock.
    recentPlaceOf(window.handle) = &window;
    lock.unlock();
    return callProcedure(window, message, p1, p2);
}

void release(SentMessage& message)
{
    // The release store pairs with the acquire in awaitAnswer, so who sees done also sees the
    // answer. It comes before the bell: a sender woken earlier would find nothing done and go to
    // sleep again. With a sender of 0, no thread here is rung.
    message.done.store(true, std::memory_order_release);
    if (message.sender)
        ringBell(message.sender);
    if (message.program)
        answerPeer(message);
}

// Releases the sender, also when an exception leaves the receiving procedure.
class Reply : public SharedScope
{
public:
    explicit Reply(std::shared_ptr<SentMessage> message) : message(std::move(message)) {}
    ~Reply() override { release(*message); }

private:
    std::shared_ptr<SentMessage> message;
};

// On the window's own thread.
static MessageWord run(CoreLock& lock, Window& window, uint32_t message, MessageWord p1,
                       MessageWord p2)
{
    if (message <= HIGHEST_MESSAGE)
        return callProcedure(lock, window, message, p1, p2);

    // Taken while the lock is held, since the window itself may be gone once it is open. Both
    // branches return with the lock open, and a caller that needs it must lock again.
    const WindowHandle handle = window.handle;
    const WindowClass& kind = *window.kind;
    lock.unlock();
    switch (message) {
    case REQUEST_DESTROY:
        return WinDestroyWindow(handle);
    case REQUEST_UPDATE:
        return WinUpdateWindow(handle);
    case REQUEST_TELL_ACTIVE:
        tellActive(handle, p1, p2);
        return 0;
    case REQUEST_TELL_FOCUS:
        tellFocus(handle, p1, p2);
        return 0;
    case REQUEST_MOVE_FOCUS:
        if (kind.focusMoved)
            kind.focusMoved(handle, p1);
        return 0;
    case REQUEST_RUN:
        (*reinterpret_cast<const std::function<void()>*>(p1))();
        return 0;
    default:
        return 0;
    }
}

static bool isOfPeerDrag(const SentMessage& message)
{
    return message.program && message.id >= WM_DROPHELP && message.id <= WM_DROP;
}

// While a window still works on its answer to a drag over it, the rest of the drag waits: after the
// program was busy, the end may be here already.
class DragAnswer
{
public:
    explicit DragAnswer(const SentMessage& message) : before(isUnderWay)
    {
        // A nested message of another kind leaves the mark as it is, and the destructor puts back
        // what was there before, so only the outermost drag answer clears it.
        if (message.program && message.id == WM_DRAGOVER)
            isUnderWay = true;
    }
    ~DragAnswer() { isUnderWay = before; }
    DragAnswer(const DragAnswer&) = delete;

    static __thread bool isUnderWay;

private:
    const bool before;
};
__thread bool DragAnswer::isUnderWay;

// Null when there is none that may be served now.
static std::shared_ptr<SentMessage> takeSentMessage(MessageQueue& queue)
{
    // The oldest goes first, but a peer's drag is passed over while one is answered. With a peer's
    // WM_DROP ahead of a WM_PAINT, say, a procedure that waits inside WM_DRAGOVER is given the
    // WM_PAINT, and the drop stays queued for later.
    const auto next = std::ranges::find_if(queue.sent, [](const auto& message) {
        return !DragAnswer::isUnderWay || !isOfPeerDrag(*message);
    });
    if (next == queue.sent.end())
        return nullptr;
    std::shared_ptr<SentMessage> message = std::move(*next);
    queue.sent.erase(next);
    return message;
}

void serveSentMessages(CoreLock& lock)
{
    while (ownQueue) {
        const std::shared_ptr<SentMessage> message = takeSentMessage(*ownQueue);
        if (!message)
            return;
        {
            const DragAnswer answer(*message);
            // At the end of the block this releases the sender whatever happened: the window
            // answered, was gone or threw, or the drag was no longer current.
            Reply reply(message);
            bool isCurrent = true;
            if (message->program) {
                lock.unlock();
                isCurrent = watchDrag(*message);
                lock.lock();
            }
            // The window may have died while the message was queued, so its handle is looked up
            // only now.
            if (Window* window = isCurrent ? findWindow(message->window) : nullptr) {
                message->answer = run(lock, *window, message->id, message->p1, message->p2);
                lock.lock();
            }
        }
    }
}

void serveSentMessages()
{
    if (!ownQueue)
        return;
    CoreLock lock(coreMutex);
    serveSentMessages(lock);
}

static void deliver(CoreLock& lock, MessageQueue& queue, std::shared_ptr<SentMessage> message)
{
    queue.sent.push_back(std::move(message));
    // Read before unlocking: afterwards the receiver may take the message, end, and take its queue
    // along. The bell rings with the lock open, so the woken thread doesn't run straight into it.
    const uint32_t receiver = queue.thread;
    lock.unlock();
    ringBell(receiver);
}

static std::shared_ptr<SentMessage> deliver(CoreLock& lock, Window& window, uint32_t message,
                                            MessageWord p1, MessageWord p2, uint32_t sender)
{
    auto sent = std::make_shared<SentMessage>(window.handle, message, p1, p2, sender);
    deliver(lock, *window.queue, sent);
    return sent;
}

// The receiver may use the sender's memory until it has answered. So whatever an exception from
// serving others wants, it waits that long.
MessageWord awaitAnswer(const SentMessage& message, uint32_t program, uint32_t patience)
{
    constexpr uint32_t interval = 500; // between looks whether the program lives
    const auto isDone = [&] { return message.done.load(std::memory_order_acquire); };
    const uint32_t start = messageTime();
    const uint64_t key = program ? keyOfWindowProgram(program) : 0; // the next one has its number
    PendingException exception;
    for (;;) {
        // Taken before the look at the answer: a bell between the look and the wait then counts as
        // new, and awaitBell doesn't sleep through it.
        const uint32_t heard = bellCount();
        if (isDone())
            break;
        if (!exception.run([] { serveSentMessages(); }))
            continue; // others may wait still, and no bell tells of them again
        if (isDone())
            break;
        const uint32_t waited = messageTime() - start;
        if (waited >= patience)
            break;
        // With a patience of 1200 the rests are 500, 500 and 200 when no bell rings. Without a
        // program there is no life to check, and the thread sleeps until a bell.
        const uint32_t rest = program ? std::min(interval, patience - waited) : WAIT_FOREVER;
        // A timeout alone doesn't end the waiting while the program still has the same key. With
        // another key, or none from the start, nobody is left to answer.
        if (awaitBell(heard, rest) == ERROR_TIMEOUT && (!key || keyOfWindowProgram(program) != key))
            break;
    }
    exception.raise();
    return isDone() ? message.answer : 0;
}

bool deliverFromPeer(WindowHandle window, uint32_t message, MessageWord p1, MessageWord p2,
                     uint32_t program, uint32_t number)
{
    CoreLock lock(coreMutex);
    const Window* receiver = findWindow(window);
    // Numbers above HIGHEST_MESSAGE mean something only among threads of this program;
    // REQUEST_RUN, for one, takes p1 for an address here.
    if (!receiver || !receiver->queue || message > HIGHEST_MESSAGE)
        return false;
    // No thread here waits, so the sender is 0; release sees the program and calls answerPeer
    // instead.
    auto sent = std::make_shared<SentMessage>(window, message, p1, p2, 0);
    sent->program = program;
    sent->number = number;
    deliver(lock, *receiver->queue, std::move(sent));
    return true;
}

MessageWord requestFromOwner(CoreLock& lock, Window& window, ThreadRequest request)
{
    return awaitAnswer(*deliver(lock, window, request, 0, 0, currentThreadId()));
}

MessageWord WinSendMsg(WindowHandle window, uint32_t message, MessageWord p1, MessageWord p2)
{
    if (message > HIGHEST_MESSAGE)
        return 0;
    if (Window* recent = findRecentWindow(window))
        return callProcedure(*recent, message, p1, p2);
    CoreLock lock(coreMutex);
    Window* receiver = findWindow(window);
    if (!receiver || !receiver->queue) {
        lock.unlock();
        return isForeign(window) ? sendToPeer(window, message, p1, p2) : 0;
    }
    if (receiver->queue == ownQueue)
        return callProcedure(lock, *receiver, message, p1, p2);
    return awaitAnswer(*deliver(lock, *receiver, message, p1, p2, currentThreadId()));
}

void tellKeyUsed(WindowHandle control, WindowHandle around)
{
    while (around && around != WINDOW_DESKTOP && !WinSendMsg(around, WM_KEYUSED, control, 0))
        around = WinQueryWindow(around, QW_PARENT);
}

// When a message has led the user to another control, what lies around both brings it into sight.
static void followFocus(WindowHandle from)
{
    const WindowHandle to = WinQueryFocus(WINDOW_DESKTOP);
    // With a field in group A, another in group B and both groups in one dialog, the climb from B
    // ends at the dialog, the first window that also holds the old focus. When the focus stayed,
    // around is 0 and nobody is told.
    WindowHandle around = to == from ? 0 : WinQueryWindow(to, QW_PARENT);
    while (around && !WinIsChild(from, around))
        around = WinQueryWindow(around, QW_PARENT);
    tellKeyUsed(to, around);
}

MessageWord WinDispatchMsg(AnchorBlock, const QueueMessage* message)
{
    if (!message)
        return 0;
    const bool mayLead = message->id == WM_CHAR || message->id == WM_COMMAND;
    const WindowHandle focus = mayLead ? WinQueryFocus(WINDOW_DESKTOP) : 0;
    const MessageWord answer = WinSendMsg(message->window, message->id, message->p1, message->p2);
    if (focus)
        followFocus(focus);
    return answer;
}

void notifyWindow(WindowHandle window, uint32_t message, MessageWord p1, MessageWord p2)
{
    CoreLock lock(coreMutex);
    Window* receiver = findWindow(window);
    if (!receiver || !receiver->queue)
        return;
    // Here the procedure runs at once, before notifyWindow returns; elsewhere no answer is
    // awaited. Thread requests pass too, since the number isn't limited.
    if (receiver->queue == ownQueue)
        run(lock, *receiver, message, p1, p2);
    else
        deliver(lock, *receiver, message, p1, p2, 0);
}

std::shared_ptr<const SentMessage> sendAndGoOn(WindowHandle window, uint32_t message,
                                               MessageWord p1, MessageWord p2,
                                               std::shared_ptr<const void> held)
{
    auto sent = std::make_shared<SentMessage>(window, message, p1, p2, currentThreadId());
    sent->held = std::move(held);
    CoreLock lock(coreMutex);
    const Window* receiver = findWindow(window);
    if (receiver && receiver->queue) {
        // Even a window of this thread gets it through the queue, so its procedure runs when the
        // thread next serves sent messages, not inside this call.
        deliver(lock, *receiver->queue, sent);
        return sent;
    }
    lock.unlock();
    // Nobody took the message, so it counts as answered at once; who waits for the returned one
    // would wait for ever otherwise.
    if (!isForeign(window) || !leaveWithPeer(sent))
        release(*sent);
    return sent;
}

static bool isOwn(WindowHandle window)
{
    CoreLock lock(coreMutex);
    const Window* target = findWindow(window);
    return target && target->queue == ownQueue;
}

void runFor(WindowHandle window, std::function<void()> work)
{
    if (isOwn(window))
        return work();
    // p1 carries only the bare address. The same function goes along as held, so it lives as long
    // as the message does.
    const auto held = std::make_shared<const std::function<void()>>(std::move(work));
    sendAndGoOn(window, REQUEST_RUN, reinterpret_cast<MessageWord>(held.get()), 0, held);
}

static void post(MessageQueue& queue, WindowHandle window, uint32_t message, MessageWord p1,
                 MessageWord p2)
{
    // Time and pointer are those of the posting, not of the fetching. Needs the lock, for the
    // queue and for inputFocus.
    queue.posted.push_back({window, message, p1, p2, messageTime(), inputFocus.pointer});
}

static bool postAndWake(CoreLock& lock, MessageQueue& queue, WindowHandle window, uint32_t message,
                        MessageWord p1, MessageWord p2)
{
    post(queue, window, message, p1, p2);
    uint32_t thread = queue.thread;
    bool isOwn = &queue == ownQueue;
    lock.unlock();
    if (!isOwn)
        ringBell(thread);
    return true;
}

bool WinPostMsg(WindowHandle window, uint32_t message, MessageWord p1, MessageWord p2)
{
    if (message > HIGHEST_MESSAGE)
        return fail(WINERR_INVALID_PARAMETER);
    CoreLock lock(coreMutex);
    Window* receiver = findWindow(window);
    if (!receiver || !receiver->queue) {
        lock.unlock();
        return isForeign(window) ? postToPeer(window, message, p1, p2)
                                 : fail(WINERR_INVALID_WINDOW);
    }
    return postAndWake(lock, *receiver->queue, window, message, p1, p2);
}

bool WinPostQueueMsg(QueueHandle queue, uint32_t message, MessageWord p1, MessageWord p2)
{
    if (message > HIGHEST_MESSAGE)
        return fail(WINERR_INVALID_PARAMETER);
    CoreLock lock(coreMutex);
    MessageQueue* receiver = findQueue(queue);
    if (!receiver)
        return fail(WINERR_INVALID_QUEUE);
    return postAndWake(lock, *receiver, 0, message, p1, p2);
}

static void collectReceivers(const Window& window, uint32_t flags, std::vector<WindowHandle>& found)
{
    // Handles are kept, not windows, since they are used after the lock is open. A window that is
    // no frame is left out under BROADCAST_FRAMES, but its children are still looked at when
    // descendants are wanted.
    for (const Window* child = window.topChild; child; child = child->below) {
        if (!(flags & BROADCAST_FRAMES) || child->kind->number == CLASS_FRAME)
            found.push_back(child->handle);
        if (flags & BROADCAST_DESCENDANTS)
            collectReceivers(*child, flags, found);
    }
}

static bool postToAllQueues(uint32_t message, MessageWord p1, MessageWord p2)
{
    CoreLock lock(coreMutex);
    for (MessageQueue* queue : allQueues()) {
        post(*queue, 0, message, p1, p2);
        wake(*queue);
    }
    return true;
}

bool WinBroadcastMsg(WindowHandle window, uint32_t message, MessageWord p1, MessageWord p2,
                     uint32_t flags)
{
    if (message > HIGHEST_MESSAGE)
        return fail(WINERR_INVALID_PARAMETER);
    // BROADCAST_QUEUES overrides the other flags; the window isn't even looked up.
    if (flags & BROADCAST_QUEUES)
        return postToAllQueues(message, p1, p2);

    std::vector<WindowHandle> receivers;
    {
        CoreLock lock(coreMutex);
        const Window* top = findWindow(window);
        if (!top)
            return fail(WINERR_INVALID_WINDOW);
        collectReceivers(*top, flags, receivers);
    }
    // A window that dies meanwhile is none of the caller's failures.
    for (WindowHandle receiver : receivers)
        if (flags & BROADCAST_SEND)
            WinSendMsg(receiver, message, p1, p2);
        else if (WinIsWindow(0, receiver))
            WinPostMsg(receiver, message, p1, p2);
    return true;
}

// ---- For the kernel part

[[gnu::constructor]] static void offerHooks()
{
    // Static, so that the address given to setWindowHooks stays good after this function, which
    // runs at load time, before main.
    static constexpr WindowHooks hooks{serveSentMessages, [](uint32_t) { return takeLastError(); },
                                       [](uint32_t) { return lastErrorText(); }, endWhereItStands};
    setWindowHooks(&hooks);
}
