#pragma once
#include "platform/kernel/base/futex.h"

extern Lock criticalSection;
// Whoever is inside must not be stopped or ended: all others would hang.
bool isInCriticalSection(uint32_t threadId);
