#pragma once
#include "platform/kernel/base/futex.h"
#include <ctime>

// The host has a lock of its own for its time zone, but leaves it locked in a process made by a
// fork.
extern Lock hostZoneLock;

// The host's local time, also after the machine's time zone has changed. False for times that no
// calendar has.
bool hostLocalTime(time_t seconds, tm& local);
