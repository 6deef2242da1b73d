// Files that are written anew.
#pragma once
#include "platform/kernel/calls.h"
#include <functional>
#include <string>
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
// Where a link of the user's own leads, also when nothing is there yet. Such links stay; where
// others may have laid one, it gives way to the new file.
std::string behindOwnLink(const char* path);
// The file's name with an ending behind it, cut before that where it would be too long.
std::string nameBeside(const std::string& path, std::string_view ending);
bool writeAll(int file, std::string_view text);
LAYER_CALLS_END
