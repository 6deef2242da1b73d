// Modules and tables that locales bring: where they lie, and how they are loaded.
#pragma once
#include "platform/kernel/files.h"
#include "platform/kernel/modules.h"
#include "runtime/files/pathlist.hpp"

// A path that is put together; one that grows too long stays empty.
class ModulePath
{
public:
    ModulePath() { *text = '\0'; }
    ModulePath& add(const char* part, size_t length);
    ModulePath& add(const char* part) { return add(part, strlen(part)); }
    ModulePath& addUpper(const char* part, size_t length);
    operator const char*() const { return text; }

private:
    char text[PATH_LIMIT];
    size_t used = 0;
    bool isWhole = true;
};

// What LOCPATH holds, nothing in a program with more rights than its user's.
const char* listedLocaleFolders();

// The folders that it lists, an empty one being the current, and the installed one.
class LocaleFolders
{
public:
    LocaleFolders();
    bool next();
    ModulePath pathOf(const char* file) const;

private:
    PathList listed;
    char installed[PATH_LIMIT];
    bool isAtInstalled = false;
};

// Refuses a file that neither the user nor the system owns.
bool loadModuleFile(const char* name, ModuleHandle* module);
