// Loaded libraries and their resources.
#pragma once
#include "platform/kernel/errors.h"
#include <stddef.h>

using ModuleHandle = uint32_t; // 0 is the program itself where a resource is asked for

enum LibraryReason : uint32_t { LIBRARY_ATTACH, LIBRARY_DETACH };
using LibraryEntry = uint32_t (*)(ModuleHandle module, uint32_t reason);

enum ResourceKind : uint32_t {
    RESOURCE_STRING,
    RESOURCE_MESSAGE,
    RESOURCE_MENU,
    RESOURCE_DIALOG,
    RESOURCE_ACCELERATORS,
    RESOURCE_HELP_TABLE,
    RESOURCE_POINTER,
    RESOURCE_BITMAP,
    RESOURCE_DATA, // as the program knows it
};

struct Resource
{
    ResourceKind kind;
    uint32_t number;
    const void* data;
    size_t size;
};

// A module that is reached by number exports this table as "moduleOrdinals", ended by a null
// address.
struct ModuleOrdinal
{
    uint32_t ordinal;
    void* address;
};

LAYER_CALLS_BEGIN

// The fault is a text for people: what is wrong with the module, or the name of one that isn't there.
ReturnCode DosLoadModule(char* fault, size_t faultSize, const char* name, ModuleHandle* module);
// For a module that a user's settings name: refuses one that somebody else may have written.
ReturnCode loadTrustedModule(const char* name, ModuleHandle* module);
// Whether the program runs with more rights than its user's, who then has no say in what it loads.
bool hasMoreRightsThanUser();
ReturnCode DosFreeModule(ModuleHandle module);
ReturnCode DosQueryProcAddr(ModuleHandle module, uint32_t ordinal, const char* name,
                            void** address);
ReturnCode DosQueryProcType(ModuleHandle module, uint32_t ordinal, const char* name,
                            uint32_t* type);
ReturnCode DosQueryModuleName(ModuleHandle module, size_t size, char* name);
// Where the modules lie that were installed with the libraries. Ends in a separator.
ReturnCode installedModulesFolder(char* folder, size_t size);

// A library calls these from its constructor and destructor function. A refused attach ends the
// process.
void attachLibrary(const void* addressInLibrary, LibraryEntry entry);
void detachLibrary(const void* addressInLibrary, LibraryEntry entry);

// Called while a module is loaded. What is registered stays in place. The table is sorted by kind,
// then by number.
void registerResources(const void* addressInModule, const Resource* resources, size_t count);
// The resource compiler's output, which lies in the module.
void registerResourceBlock(const void* block, size_t size);
const Resource* findResource(ModuleHandle module, ResourceKind kind, uint32_t number);
LAYER_CALLS_END
