/*
 * Declares the lock eventsLock for whoever includes this header.
 */
#pragma once
#include "platform/kernel/futex.h"

extern Lock eventsLock;
