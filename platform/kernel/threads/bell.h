#pragma once
#include "platform/kernel/threads/thread.h"

void ring(Thread& thread);
// Sleeps until the bell has rung since the count was taken. Does nothing that is asked of the
// thread meanwhile, but returns for it.
ReturnCode sleepUntilBell(Thread& self, uint32_t seenCount, const Deadline& deadline);
