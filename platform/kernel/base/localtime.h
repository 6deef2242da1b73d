#pragma once
#include <ctime>

// The host's local time, also after the machine's time zone has changed. False for times that no
// calendar has.
bool hostLocalTime(time_t seconds, tm& local);
