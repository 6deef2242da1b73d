// The user's processes that have windows. Each has a small number, which is part of its windows'
// handles, and a key by which the others reach it.
#pragma once
#include "platform/kernel/calls.h"
#include <stdint.h>

LAYER_CALLS_BEGIN
// The calling process's, from the first call on; 0 when there is none left.
uint32_t ownWindowProgram();
// 0 for one that does not live.
uint32_t processOfWindowProgram(uint32_t program);
uint64_t keyOfWindowProgram(uint32_t program);
LAYER_CALLS_END
