#include "platform/kernel/memory.h"
#include <cerrno>
#include <sys/syscall.h>
#include <unistd.h>

// The host reads the new signal mask before it finds that it does not know what to do with it.
bool isReadable(const void* address)
{
    enum { UNKNOWN_ACTION = -1, MASK_SIZE = 8 };
    auto start = reinterpret_cast<uintptr_t>(address) & ~uintptr_t(MASK_SIZE - 1);
    int savedError = errno;
    syscall(SYS_rt_sigprocmask, UNKNOWN_ACTION, start, nullptr, MASK_SIZE);
    bool answer = errno != EFAULT;
    errno = savedError;
    return answer;
}
