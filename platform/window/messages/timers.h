// Timers belong to the queue of their window and are looked at when its thread fetches messages: no
// other thread has to run, and a timer never has more than one message waiting.
#pragma once
#include "platform/window/messages/delivery.h"

// With the lock.
bool takeTimer(MessageQueue& queue, const MessageFilter& filter, bool remove,
               QueueMessage& message);
void dropTimers(Window& window);
// Milliseconds until the calling thread's next timer that it asks for is due. Needs no lock.
uint32_t timeToNextTimer(const MessageFilter& filter);
