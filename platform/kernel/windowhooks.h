// What the kernel part asks of the window part. The window part fills the table when it is loaded;
// without it a wait simply waits and there are no window errors.
#pragma once
#include "platform/kernel/calls.h"
#include <stdint.h>

struct WindowHooks
{
    // Serves the sent messages that wait for the calling thread. Programs' code runs in it.
    void (*serveSentMessages)();
    // The calling thread's last error, which is cleared by this; 0 when there is none.
    uint32_t (*lastError)(uint32_t anchorBlock);
    // Its text, or null. Asked for first; it stays until the thread's next call.
    const char* (*lastErrorText)(uint32_t anchorBlock);
    // The calling thread is about to jump out of all calls that it is in. Its windows go, and hear
    // of it.
    void (*endWhereItStands)();
};

LAYER_CALLS_BEGIN
void setWindowHooks(const WindowHooks* hooks);
const WindowHooks* windowHooks(); // null without a window part
LAYER_CALLS_END
