// What the host knows of a file, in the layer's records.
#pragma once
#include "platform/kernel/files.h"

// An empty path asks for the open handle itself.
ReturnCode queryFileInfo(int handle, const char* path, FileInfo* info);
PackedTime packTime(int64_t utc);
