// Files that are written anew.
#pragma once
#include "platform/kernel/calls.h"
#include <functional>
#include <string_view>
#include <sys/types.h>

LAYER_CALLS_BEGIN
// Whoever opens the file finds the old one or the new one, never half of it. The function writes
// the new one and answers whether all of it is there. The mode is for a name that is free so far.
// A file that no other can replace is written over, once there is room. After a failure errno says
// why.
bool writeFileAnew(const char* path, mode_t mode, const std::function<bool(int file)>& write);
bool writeTextAnew(const char* path, mode_t mode, std::string_view text);
// False where no other file can be made beside it or take its place.
bool mayBeReplaced(const char* path);
bool writeAll(int file, std::string_view text);
LAYER_CALLS_END
