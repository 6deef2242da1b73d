// A lock under contention: threads take turns, each holding it for a moment and then working a
// little outside of it.
#pragma once
#include <algorithm>
#include <chrono>
#include <cstdio>
#include <thread>
#include <vector>

// Nanoseconds for one turn.
template <class Lock, class Unlock>
double measureTurns(const Lock& lock, const Unlock& unlock, int threadCount, int turns)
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

// One line for each number of threads: ours, the host's, and the ratio.
template <class LockOurs, class UnlockOurs, class LockHosts, class UnlockHosts>
void raceTurns(const LockOurs& lockOurs, const UnlockOurs& unlockOurs, const LockHosts& lockHosts,
               const UnlockHosts& unlockHosts)
{
    std::printf("%-12s %10s %10s %7s\n", "threads", "ours ns", "host ns", "ratio");
    for (int threads : {1, 2, 4, 8}) {
        int turns = threads == 1 ? 10'000'000 : 2'000'000 / threads;
        double best[2] = {1e9, 1e9};
        for (int round = 0; round < 5; ++round) {
            best[0] = std::min(best[0], measureTurns(lockOurs, unlockOurs, threads, turns));
            best[1] = std::min(best[1], measureTurns(lockHosts, unlockHosts, threads, turns));
        }
        std::printf("%-12d %10.1f %10.1f %7.2f\n", threads, best[0], best[1], best[0] / best[1]);
    }
}
