// A library that tests load by name.
#include "platform/kernel/modules.h"
#include <cstdlib>

extern "C" int timesTwo(int value) { return 2 * value; }
extern "C" int NEGATE(int value) { return -value; }
// Only timesTwo has a number, so 306 finds it and 307 finds nothing.
extern "C" const ModuleOrdinal moduleOrdinals[] = {{306, reinterpret_cast<void*>(timesTwo)},
                                                   {0, nullptr}};
ModuleHandle ownHandle;

static uint32_t entry(ModuleHandle module, uint32_t reason)
{
    ownHandle = module;
    setenv("TEST_MODULE", reason == LIBRARY_ATTACH ? "attached" : "detached", 1);
    // The variable's mere presence refuses the attach, whatever its value; zero is the refusal.
    return !getenv("TEST_MODULE_REFUSES");
}

static const Resource resources[] = {{RESOURCE_STRING, 7, "seven", 5}, {RESOURCE_MENU, 7, "m", 1}};

[[gnu::constructor]] static void load()
{
    // The address of the table stands for this library in both calls, and unload passes the same
    // one.
    registerResources(resources, resources, 2);
    attachLibrary(resources, entry);
}
[[gnu::destructor]] static void unload() { detachLibrary(resources, entry); }
