#pragma once
#include "platform/kernel/errors.h"
#include <stddef.h>

struct FileInfo;

// Finds an ordinary file. Programs have no extension on this host, so ".EXE" is cut off a name that
// is only found without.
ReturnCode findProgramOrFile(char* name, FileInfo* info);
