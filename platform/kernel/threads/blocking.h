// How a thread sleeps inside a call of the layer.
#pragma once
#include "platform/kernel/base/futex.h"

// Like futexWait. What other threads or the host ask of the thread is served meanwhile.
// ERROR_INTERRUPT after a signal; the caller passes it on.
ReturnCode sleepOn(FutexWord& word, uint32_t expected, const Deadline& deadline,
                   Reach reach = Reach::process);
