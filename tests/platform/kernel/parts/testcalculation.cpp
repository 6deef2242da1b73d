// A library of the program's that lies beside ours, as installed ones do.
#include "platform/kernel/threads.h"
#include <atomic>

extern "C" uint32_t calculateUntil(const std::atomic<int>& event)
{
    while (!event)
        ;
    return currentThreadId();
}
