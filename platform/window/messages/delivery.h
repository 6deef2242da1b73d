// How messages reach window procedures.
#pragma once
#include "platform/window/core/core.h"
#include <cxxabi.h>
#include <exception>
#include <functional>
#include <utility>

// The window's own thread runs its procedure. The held lock is open from then on.
MessageWord callProcedure(CoreLock& lock, Window& window, uint32_t message, MessageWord p1,
                          MessageWord p2);
// As WinSendMsg, but nobody waits for a window of another thread.
void notifyWindow(WindowHandle window, uint32_t message, MessageWord p1, MessageWord p2);
// Goes on at once, whatever thread or program has the window. What is held goes when the window has
// dealt with the message, or is gone.
std::shared_ptr<const SentMessage> sendAndGoOn(WindowHandle window, uint32_t message,
                                               MessageWord p1, MessageWord p2,
                                               std::shared_ptr<const void> held);
// On the window's own thread. When that is another one, nobody waits for it.
void runFor(WindowHandle window, std::function<void()> work);
// All that wait for the calling thread. The held lock is open while programs' code runs.
void serveSentMessages(CoreLock& lock);
void serveSentMessages();

// Requests between the threads of the window system travel like sent messages, under numbers that
// programs cannot use.
enum ThreadRequest : uint32_t {
    REQUEST_DESTROY = 0x10000,
    REQUEST_UPDATE,
    REQUEST_TELL_ACTIVE, // p1: whether it is; p2: PositionFlag bits of what that changed
    REQUEST_TELL_FOCUS,  // p1: the other window; p2: whether the focus comes from there
    REQUEST_MOVE_FOCUS,  // for focusMoved of the window's class: from p1
    REQUEST_RUN,         // p1: the function
};
// Serves others meanwhile. The program is that of the receiver when it is another one, whose end
// ends the waiting, and so does the given time in milliseconds; the answer is 0 then.
MessageWord awaitAnswer(const SentMessage& message, uint32_t program = 0,
                        uint32_t patience = WAIT_FOREVER);
// False when there is no such window.
bool deliverFromPeer(WindowHandle window, uint32_t message, MessageWord p1, MessageWord p2,
                     uint32_t program, uint32_t number);
MessageWord requestFromOwner(CoreLock& lock, Window& window, ThreadRequest request);

// Tells who waits for the answer that it is there.
void release(SentMessage& message);

// Wakes the queue's thread, which has something new. Needs no lock.
void wake(const MessageQueue& queue);

// Which messages a program asks for.
struct MessageFilter
{
    WindowHandle window;
    uint32_t first, last;

    bool acceptsAll() const { return !window && !first && !last; }
    bool accepts(WindowHandle itsWindow, uint32_t id) const
    {
        return (!window || window == itsWindow) &&
               ((!first && !last) || (first <= id && id <= last));
    }
};

// Keeps the first exception of several calls until all are done.
class PendingException
{
public:
    // False when the call threw one.
    template <class Call>
    bool run(Call&& call)
    {
        try {
            call();
            return true;
        } catch (abi::__forced_unwind&) { // the thread is being ended
            throw;
        } catch (...) {
            if (!first)
                first = std::current_exception();
            return false;
        }
    }
    void raise()
    {
        if (first)
            std::rethrow_exception(std::exchange(first, nullptr));
    }

private:
    std::exception_ptr first;
};

// An object on a thread's stack that concerns other threads. It also ends when the thread does so
// in the middle of its block.
class SharedScope
{
public:
    SharedScope() : around(std::exchange(innermost, this)) {}
    virtual ~SharedScope() { innermost = around; }
    SharedScope(const SharedScope&) = delete;
    SharedScope& operator=(const SharedScope&) = delete;

    static void endAll();

private:
    SharedScope* const around;
    static __thread SharedScope* innermost;
};
// For a thread that ends inside of calls, from which it never returns. Their objects still stand.
void endWhereItStands();
