/*
 * Gives libraries their module handles and calls their entry functions when they come and go. An
 * address in the library leads to the loader's link_map, by which the list knows the module.
 * Nothing is taken off the list here, so detaching passes the same handle as attaching.
 */
#include "platform/kernel/modules.h"
#include <cstdio>
#include <cstdlib>
#include <dlfcn.h>
#include <link.h>
#include <pthread.h>
#include <unistd.h>

struct Module
{
    link_map* host;
    ModuleHandle handle;
    Module* next;
};

static constinit pthread_mutex_t lock = PTHREAD_MUTEX_INITIALIZER;
static constinit Module* modules = nullptr;

static link_map* hostModuleAt(const void* address)
{
    Dl_info info;
    link_map* map = nullptr;
    dladdr1(address, &info, reinterpret_cast<void**>(&map), RTLD_DL_LINKMAP);
    return map;
}

static ModuleHandle handleOf(link_map* host)
{
    pthread_mutex_lock(&lock);
    Module* module = modules;
    while (module && module->host != host)
        module = module->next;
    // The newest module is in front with the highest handle, so one more is always unused: 1, 2,
    // 3. Without memory the handle is 0.
    if (!module && (module = static_cast<Module*>(malloc(sizeof *module)))) {
        *module = {host, modules ? modules->handle + 1 : 1, modules};
        modules = module;
    }
    ModuleHandle handle = module ? module->handle : 0;
    pthread_mutex_unlock(&lock);
    return handle;
}

void attachLibrary(const void* addressInLibrary, LibraryEntry entry)
{
    link_map* host = hostModuleAt(addressInLibrary);
    if (entry(handleOf(host), LIBRARY_ATTACH))
        return;
    fprintf(stderr, "%s could not start.\n", host->l_name);
    // Skips exit handlers and destructors, which would otherwise run in libraries whose start
    // isn't finished.
    _exit(EXIT_FAILURE);
}

void detachLibrary(const void* addressInLibrary, LibraryEntry entry)
{
    entry(handleOf(hostModuleAt(addressInLibrary)), LIBRARY_DETACH);
}
