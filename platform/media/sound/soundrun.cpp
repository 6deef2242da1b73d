/*
 * Starts a thread with signals blocked and lets whichever leaves State::going first, the end of
 * the work or a cancel, decide whether whenEnded is called.
 */
#include "platform/media/sound/soundrun.h"
#include <signal.h>

thread_local constinit const SoundRun* SoundRun::current = nullptr;

SoundRun::SoundRun(size_t position, Work work, std::function<void()> whenEnded) : place(position)
{
    // Signals are for the program's own threads.
    sigset_t all, before;
    sigfillset(&all);
    pthread_sigmask(SIG_SETMASK, &all, &before);
    thread = std::thread([this, work = std::move(work), whenEnded = std::move(whenEnded)] {
        current = this;
        work(*this);
        if (leaveFor(State::ended))
            whenEnded();
    });
    pthread_sigmask(SIG_SETMASK, &before, nullptr);
}

bool SoundRun::leaveFor(State next)
{
    State expected = State::going;
    return state.compare_exchange_strong(expected, next);
}

// Has to come from another thread, as none can join itself. It also waits for a whenEnded that has
// begun.
void SoundRun::cancel()
{
    leaveFor(State::cancelled);
    if (thread.joinable())
        thread.join();
}
