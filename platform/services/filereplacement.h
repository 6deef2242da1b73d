// Files that are written anew.
#pragma once
#include "platform/kernel/calls.h"
#include <functional>
#include <sys/types.h>

LAYER_CALLS_BEGIN
// Whoever opens the file finds the old one or the new one, never half of it. The function writes
// the new one and answers whether all of it is there. The mode is for a name that is free so far.
bool writeFileAnew(const char* path, mode_t mode, const std::function<bool(int file)>& write);
LAYER_CALLS_END
