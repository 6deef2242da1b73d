// Prints what an operation takes with us and with the obvious alternative, and the ratio.
#pragma once
#include <algorithm>
#include <chrono>
#include <cstdio>

// Makes the compiler believe that the value is used, and may have been changed.
template <class Value>
void use(Value& value)
{
    __asm__ volatile("" : : "r"(&value) : "memory");
}

// Nanoseconds for one call.
template <class Operation>
double measure(Operation operation, int calls)
{
    auto start = std::chrono::steady_clock::now();
    for (int call = 0; call < calls; ++call)
        operation();
    std::chrono::duration<double, std::nano> time = std::chrono::steady_clock::now() - start;
    return time.count() / calls;
}

inline void printHeading(const char* alternative)
{
    std::printf("%-40s %10s %10s %7s\n", "nanoseconds", "ours", alternative, "ratio");
}

// The best of several rounds, taken in turns.
template <class Ours, class Theirs>
void compare(const char* name, Ours ours, Theirs theirs)
{
    int calls = 1;
    while (measure(theirs, calls) * calls < 5e6)
        calls *= 2;
    double best[2] = {1e18, 1e18};
    for (int round = 0; round < 9; ++round) {
        best[0] = std::min(best[0], measure(ours, calls));
        best[1] = std::min(best[1], measure(theirs, calls));
    }
    std::printf("%-40s %10.1f %10.1f %7.2f\n", name, best[0], best[1], best[0] / best[1]);
}
