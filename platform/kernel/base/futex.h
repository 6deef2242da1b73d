// Sleeping on a word of memory until somebody changes it, and the layer's own lock.
#pragma once
#include "platform/kernel/errors.h"
#include <atomic>
#include <ctime>

using FutexWord = std::atomic<uint32_t>;

// Whether a word is looked at by this process alone, or lies in memory shared with others.
enum class Reach { process, machine };

// The moment a time-out runs out; none for WAIT_FOREVER.
class Deadline
{
public:
    explicit Deadline(uint32_t timeout);
    const timespec* moment() const { return endless ? nullptr : &end; }
    uint32_t left() const; // milliseconds, 0 when it has passed

private:
    bool endless;
    timespec end;
};

// Sleeps while the word holds the expected value. NO_ERROR says only that it is time to look again;
// otherwise ERROR_TIMEOUT, or ERROR_INTERRUPT when the host ran a signal handler on the thread.
ReturnCode futexWait(FutexWord& word, uint32_t expected, const Deadline& deadline,
                     Reach reach = Reach::process);
void futexWake(FutexWord& word, uint32_t count, Reach reach = Reach::process);
constexpr uint32_t EVERYBODY = 0x7FFFFFFF;

// Guards the layer's own tables for a few instructions. No code of a program runs under one.
class Lock
{
public:
    void take()
    {
        uint32_t seen = open;
        if (!state.compare_exchange_strong(seen, taken, std::memory_order_acquire))
            takeSlowly();
    }
    void giveBack()
    {
        if (state.exchange(open, std::memory_order_release) == contended)
            futexWake(state, 1);
    }

private:
    enum : uint32_t { open, taken, contended };
    void takeSlowly();
    FutexWord state{open};
};

class Locked
{
public:
    explicit Locked(Lock& lock) : lock(lock) { lock.take(); }
    ~Locked() { lock.giveBack(); }
    Locked(const Locked&) = delete;

private:
    Lock& lock;
};
