#include "platform/kernel/programs.h"
#include <atomic>
#include <stdio.h>
#include <stdlib.h>
#include <unistd.h>

static std::atomic<bool> hasFailed;
static int exitStatus = EXIT_FAILURE;

void markAsFailed(bool failed)
{
    [[maybe_unused]] static const int isNoted =
        on_exit([](int status, void*) { exitStatus = status; }, nullptr);
    hasFailed = failed;
}

// After all others, so that nothing is left to do.
[[gnu::destructor(101)]] static void endAsFailed()
{
    if (!hasFailed || exitStatus != 0)
        return;
    fflush(nullptr);
    _exit(EXIT_FAILURE);
}
