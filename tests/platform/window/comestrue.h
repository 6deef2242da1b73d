// Waiting for what the program, the user or another program does in its own time.
#pragma once
#include "platform/window/testscreen.h"
#include <chrono>
#include <thread>

// Handles messages until the condition holds. False when it doesn't, however busy the machine is.
template <class Condition>
bool comesTrue(const Condition& condition)
{
    using namespace std::chrono;
    const auto end = steady_clock::now() + seconds(20);
    while (steady_clock::now() < end) {
        testRun();
        if (condition())
            return true;
        std::this_thread::sleep_for(milliseconds(1));
    }
    return false;
}
