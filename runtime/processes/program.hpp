#pragma once
#include "platform/kernel/files.h"

enum Search : bool { AS_GIVEN, IN_PATH };

// A program's file, made out from what the caller wrote.
class Program
{
public:
    bool find(const char* name, Search search); // false with errno set
    operator const char*() const { return path; }

private:
    bool complete(const char* name);
    bool isPath() const { return *path == '\\' || *path == '/' || path[1] == ':'; }
    bool findAsGiven();
    bool findInPath();

    char path[PATH_LIMIT];
};
