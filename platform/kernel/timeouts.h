#pragma once
#include "platform/kernel/errors.h"

// For milliseconds in a wider number: the longest time there is when they are too many, and for
// ever when they are -1.
constexpr uint32_t timeOutOf(unsigned long milliseconds)
{
    const bool isTooLong = milliseconds > WAIT_FOREVER && milliseconds != -1UL;
    return isTooLong ? WAIT_FOREVER - 1 : static_cast<uint32_t>(milliseconds);
}
