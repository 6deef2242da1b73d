// Playing or recording that goes on, on a thread of its own.
#pragma once
#include <atomic>
#include <functional>
#include <thread>

class SoundRun
{
public:
    // Does the work and says from time to time how far it has come, until that is the end or the
    // run is cancelled.
    using Work = std::function<void(SoundRun& run)>;

    // The last function is called after a run that nobody has cancelled.
    SoundRun(size_t position, Work work, std::function<void()> whenEnded);
    ~SoundRun() { cancel(); }
    SoundRun(const SoundRun&) = delete;

    void cancel(); // returns when the work has stopped
    bool isCancelled() const { return state == State::cancelled; }
    bool hasEnded() const { return state == State::ended; }
    // For what the work calls, however deep: whether it still wants to go on.
    static bool isWanted() { return !current || !current->isCancelled(); }

    void moveTo(size_t newPosition) { place = newPosition; }
    size_t position() const { return place; }

private:
    enum class State { going, cancelled, ended };
    bool leaveFor(State next);

    // In the block that each thread has from the start: the module may be unloaded before a thread
    // ends, and what looks for leaks then would read a block that has gone.
    static thread_local constinit const SoundRun* current [[gnu::tls_model("initial-exec")]];
    std::atomic<State> state = State::going;
    std::atomic<size_t> place;
    std::thread thread;
};
