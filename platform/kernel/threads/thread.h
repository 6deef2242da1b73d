// The layer's own record of each thread.
#pragma once
#include "platform/kernel/base/futex.h"
#include "platform/kernel/threads.h"
#include <csetjmp>
#include <ctime>
#include <sys/types.h>

struct Thread
{
    ThreadInfo info;
    ThreadInfo2 second;
    FutexWord lives; // counts starts and ends of threads of this id: odd while one runs
    std::atomic<pid_t> hostId;
    FutexWord bell; // rings, counted from the second bit on, and whether the thread sleeps

    // What is asked of the thread from outside, and the timer that interrupts it until it is done.
    FutexWord requests;
    std::atomic<timer_t> interrupter;        // made when it is first needed
    std::atomic<uint32_t> vainInterruptions; // since it was last asked
    int64_t waitsInHostSince;                // as interruptions have seen it, in milliseconds, or 0
    bool isInBlockingCall;                   // of the layer, which an interruption ends

    // Of threads that the layer started; null for others.
    ThreadFunction function;
    void* argument;
    jmp_buf* startFrame; // also of others, while their exit hooks run
    bool isLeaving;      // ends already, and need not be asked to

    // The ends of threads are numbered, so that a wait for any thread misses none.
    uint64_t lastEnd;   // when the last thread of this id ended
    uint64_t toldEnds;  // up to which end this thread knows
    uint32_t collector; // who has waited for the last thread of this very id
    bool waitsForAny;
    bool isUnseen; // by the user

    // Of private mutex semaphores.
    uint32_t ownedMutexes;
    uint32_t undisturbed; // how many of them keep the thread from being halted or ended
    Thread* nextWaiter;   // for the same one

    bool isRunning() const { return lives % 2; }
};

enum : uint32_t { MAIN_THREAD = 1, THREAD_LIMIT = 32768 };

// Null until the thread's first call.
extern __thread Thread* callingThread __attribute__((tls_model("initial-exec")));

// Gives a thread that the layer did not start its record.
Thread& enterForeignThread();

inline Thread& currentThread()
{
    Thread* thread = callingThread;
    return thread ? *thread : enterForeignThread();
}

// The record of a thread that lives or has lived, or null.
Thread* findThread(uint32_t id);

// Guards who runs and who has ended.
extern Lock threadTableLock;
uint32_t highestThreadId();
// Numbers the ends of threads, and wakes who waits for any.
extern uint64_t threadEndCount;
extern FutexWord threadEnds;

// A record with the lowest free id for a thread about to start, or null when there are too many.
Thread* reserveThread(ThreadFunction function = nullptr, void* argument = nullptr);
void releaseThread(Thread& thread);
// From now on nobody can ask the calling thread to end, which it is doing already.
void startLeaving(Thread& thread);
// Makes the record the calling thread's own until it ends.
void enterThread(Thread& thread);
void noteStack(ThreadInfo& info, pthread_t thread);

// What the rooms above do for threads.

// For a thread that ends and still owns mutexes: whoever asks for them next is told.
void abandonPrivateMutexes(uint32_t threadId);
// Whether a fault only tells that another process has made a block of shared memory. The block is
// accessible now.
bool isNewBlock(const void* address);
