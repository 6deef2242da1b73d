// Calls of the host that may block.
#pragma once
#include "platform/kernel/threads/requests.h"
#include <cerrno>

// Serves what is asked of the thread meanwhile, then goes on. Fails with EINTR only when a signal
// was taken.
template <class Call>
auto blockingCall(Call call) -> decltype(call())
{
    for (;;) {
        if (doWhatIsAsked() == ERROR_INTERRUPT) {
            errno = EINTR;
            return -1;
        }
        auto result = call();
        if (result >= 0 || errno != EINTR)
            return result;
    }
}
