#include "platform/kernel/programs.h"
#include <atomic>
#include <stdlib.h>

static std::atomic<bool> hasFailed;
static int exitStatus = EXIT_FAILURE;

void markAsFailed(bool failed)
{
    [[maybe_unused]] static const int isNoted =
        on_exit([](int status, void*) { exitStatus = status; }, nullptr);
    hasFailed = failed;
}

// After all others. The host's library goes on where it was, with the other status, and writes what
// is left in streams, also while a thread waits for one.
[[gnu::destructor(101)]] static void endAsFailed()
{
    if (hasFailed.exchange(false) && exitStatus == 0)
        exit(EXIT_FAILURE);
}
