#include "platform/kernel/windowhooks.h"
#include "platform/kernel/memory/area.h"
#include "platform/kernel/threads/processinfo.h"
#include <atomic>

static std::atomic<const WindowHooks*> table;

void setWindowHooks(const WindowHooks* hooks)
{
    table = hooks;
    hasArea(); // addresses of shared memory come in messages, and nobody makes a call to map them
    processInfo().type = hooks ? PROCESS_WINDOWS : PROCESS_TEXT;
}

const WindowHooks* windowHooks() { return table.load(std::memory_order_acquire); }
