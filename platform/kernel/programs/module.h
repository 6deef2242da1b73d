// The layer's record of each loaded module.
#pragma once
#include "platform/kernel/base/futex.h"
#include "platform/kernel/base/wholefile.h"
#include "platform/kernel/files.h"
#include "platform/kernel/modules.h"
#include <link.h>
#include <string_view>

struct ResourceTable
{
    const Resource* resources;
    size_t count;
    ResourceTable* next;
    WholeFile file; // that the resources lie in, or none
};

struct Module
{
    ModuleHandle handle;
    link_map* host;  // null for a file that holds resources alone
    size_t identity; // of what the host has loaded
    char* path;
    uint32_t uses;  // by DosLoadModule
    uint32_t loads; // grows when the module is loaded anew while another thread frees it
    ResourceTable* tables;
    Module* next;
};

// Guards the list of modules and their tables.
extern Lock modulesLock;

// To be asked before the lock is taken: the host's loader has one, too, and calls modules under it.
link_map* hostModuleAt(const void* address);

// Both expect the lock to be held. Handle 0 is the program.
Module* findModule(ModuleHandle handle);
// For a module that has just been loaded. Null without memory.
Module* noteLoaded(link_map* host);

// What the host made of a file, and its words when it could not load it.
struct HostModule
{
    void* opened;
    const char* fault;
};
// Whether a file is one of our libraries or modules. Its name begins in the folder of the
// libraries.
bool isOurs(std::string_view file);
// Finds the file of a module whose name may lack folder, extension and the right case.
bool findModuleFile(const char* name, char* path, size_t size);
HostModule openModuleFile(const char* path);
// Loads what is open, whatever the path has come to mean since. The file stays open until the
// module has its record.
HostModule openModuleFile(const char* path, int file);
// Looks where the host looks for its libraries. Neither module nor fault when there is none.
HostModule openFromHost(const char* name);

// A file of resources alone, as the resource compiler writes it.
bool isResourceFile(const char* path);
ReturnCode readResourceFile(const char* path, ResourceTable** table);
void freeTables(ResourceTable* first);
