// Two ways to do one thing, measured side by side in one run.
//
//   race("append", 1000, [] { ... ours ... }, [] { ... the alternative ... });
//
// The number says how many things one call does. Printed are nanoseconds for each thing, the best
// of several rounds in turn, and ours divided by theirs: below 1 we are ahead.
#pragma once
#include <algorithm>
#include <chrono>
#include <cstdio>

// Keeps the compiler from dropping a result or the work behind it.
template <class Value>
inline void keep(const Value& value)
{
    __asm__ volatile("" : : "g"(&value) : "memory");
}

template <class Work>
double nanoseconds(const Work& work)
{
    auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double, std::nano>(std::chrono::steady_clock::now() - start)
        .count();
}

template <class Ours, class Theirs>
void race(const char* name, double things, const Ours& ours, const Theirs& theirs)
{
    double best[2] = {1e30, 1e30};
    const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(300);
    for (int round = 0; round < 5 || std::chrono::steady_clock::now() < end; ++round) {
        best[0] = std::min(best[0], nanoseconds(ours));
        best[1] = std::min(best[1], nanoseconds(theirs));
    }
    std::printf("%-32s %10.1f ns %10.1f ns   x%.2f\n", name, best[0] / things, best[1] / things,
                best[0] / best[1]);
}

// For things that are over too soon to be measured one by one.
template <class Ours, class Theirs>
void raceOften(const char* name, const Ours& ours, const Theirs& theirs)
{
    static constexpr int times = 1000;
    auto often = [](const auto& work) {
        return [&work] {
            for (int i = 0; i < times; ++i)
                work();
        };
    };
    race(name, times, often(ours), often(theirs));
}
