#include "platform/kernel/programs.h"
#include <atomic>
#include <chrono>
#include <stdlib.h>
#include <thread>
#include <unistd.h>

static std::atomic<bool> hasFailed;
static int exitStatus = EXIT_FAILURE;

void markAsFailed(bool failed)
{
    [[maybe_unused]] static const int isNoted =
        on_exit([](int status, void*) { exitStatus = status; }, nullptr);
    hasFailed = failed;
}

// After all others. The host's library goes on where it was, with the other status, and writes what
// is left in streams. Some versions then wait for ever for a stream that another thread reads, while
// nobody is left to end the program.
[[gnu::destructor(101)]] static void endAsFailed()
{
    static constexpr std::chrono::seconds timeToWrite{10};
    if (!hasFailed.exchange(false))
        return;
    const int status = exitStatus ? exitStatus : EXIT_FAILURE;
    std::thread([=] {
        std::this_thread::sleep_for(timeToWrite);
        _exit(status);
    }).detach();
    exit(status);
}
