// What the host knows of a file, in the layer's records.
#pragma once
#include "platform/kernel/files.h"

// An empty path asks for the open handle itself. The flags are the host's.
ReturnCode queryFileInfo(int handle, const char* path, FileInfo* info, int flags = 0);
PackedTime packTime(int64_t utc);
