// Calls of the host that may block.
#pragma once
#include "platform/kernel/threads/requests.h"
#include "platform/kernel/threads/thread.h"
#include <cerrno>

// While it blocks, whatever is asked of the thread ends it with EINTR.
template <class Call>
auto interruptibleCall(Call call) -> decltype(call())
{
    Thread& self = currentThread();
    self.isInBlockingCall = true;
    auto result = call();
    self.isInBlockingCall = false;
    return result;
}

// Serves what is asked of the thread, then goes on. Fails with EINTR only when a signal was taken
// while it blocked.
template <class Call>
auto blockingCall(Call call) -> decltype(call())
{
    doWhatIsAsked();
    for (;;) {
        auto result = interruptibleCall(call);
        if (result >= 0 || errno != EINTR)
            return result;
        if (doWhatIsAsked() == ERROR_INTERRUPT) {
            errno = EINTR;
            return result;
        }
    }
}
