// The run time's locks against the host's mutexes.
#include "runtime/core/crtsem.hpp"
#include <algorithm>
#include <chrono>
#include <cstdio>
#include <pthread.h>
#include <thread>
#include <vector>

static CrtSem ours;
static pthread_mutex_t hosts = PTHREAD_MUTEX_INITIALIZER;

static void lockOurs() { requestSem(&ours, WAIT_FOREVER); }
static void unlockOurs() { releaseSem(&ours); }
static void lockHosts() { pthread_mutex_lock(&hosts); }
static void unlockHosts() { pthread_mutex_unlock(&hosts); }

// Nanoseconds for one turn. Each takes the lock for a moment, then works a little outside of it.
static double measure(void (*lock)(), void (*unlock)(), int threadCount, int turns)
{
    static volatile long shared;
    auto takeTurns = [=] {
        for (int turn = 0; turn < turns; ++turn) {
            lock();
            shared = shared + 1;
            unlock();
            if (threadCount > 1)
                for (int work = 0; work < 50; ++work)
                    __asm__ volatile("");
        }
    };
    auto start = std::chrono::steady_clock::now();
    std::vector<std::thread> others;
    for (int i = 1; i < threadCount; ++i)
        others.emplace_back(takeTurns);
    takeTurns();
    for (std::thread& other : others)
        other.join();
    std::chrono::duration<double, std::nano> time = std::chrono::steady_clock::now() - start;
    return time.count() / turns / threadCount;
}

int main()
{
    std::printf("%-12s %10s %10s %7s\n", "threads", "ours ns", "host ns", "ratio");
    for (int threads : {1, 2, 4, 8}) {
        int turns = threads == 1 ? 20'000'000 : 2'000'000 / threads;
        double best[2] = {1e9, 1e9};
        for (int round = 0; round < 5; ++round) {
            best[0] = std::min(best[0], measure(lockOurs, unlockOurs, threads, turns));
            best[1] = std::min(best[1], measure(lockHosts, unlockHosts, threads, turns));
        }
        std::printf("%-12d %10.1f %10.1f %7.2f\n", threads, best[0], best[1], best[0] / best[1]);
    }
}
