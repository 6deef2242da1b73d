// What ends together with a thread: its windows, and what other threads wait for.
#pragma once
#include "platform/window/messages/delivery.h"

// All of the calling thread's, which makes no new ones from then on.
void destroyOwnWindows(PendingException& exception);
// With the queue, if the thread has one. Nobody hears of exceptions.
void endOwnQueue();
// For a thread that ends inside of calls, from which it never returns. Their objects still stand.
void endWhereItStands();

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
