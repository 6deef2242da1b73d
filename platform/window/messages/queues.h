// What belongs to a thread's queue beside its messages.
#pragma once
#include "platform/window/records.h"

// With the thread's windows; if it has a queue. Nobody hears of exceptions.
void endOwnQueue();

// The thread's help hooks, the newest first, until one answers true.
bool callHelpHooks(int32_t mode, uint32_t topic, uint32_t subtopic, const PelRect* rectangle);
