// The word of an event semaphore, wherever it lies.
#pragma once
#include "platform/kernel/base/futex.h"

class Event
{
public:
    void start(bool posted)
    {
        word &= ~(POSTED | AWAITED);
        if (posted)
            word |= POSTED;
    }
    void post(Reach reach);
    void reset() { word &= ~POSTED; }
    ReturnCode wait(uint32_t timeout, Reach reach);

private:
    // The posts are counted: whoever waits is released by a post, even if a reset follows at once.
    enum : uint32_t { POSTED = 1, AWAITED = 2, ONE_POST = 4 };
    FutexWord word{0};
};
