/*
 * Remembers in a linked list which object served a conversion under which list of directories, so
 * that after a change of LOCPATH an object found under the old one is not used. Entries are added
 * in front, under a lock, and stay.
 */
#include "runtime/codesets/knownmodules.hpp"
#include "runtime/core/crtglobaldata.hpp"
#include "runtime/core/crtlocaldata.hpp"
#include "runtime/locale/modulefiles.hpp"
#include <stdlib.h>
#include <string.h>

struct KnownModule
{
    KnownModule* next;
    Converter* object;
    char* directories;
    char* conversion;
};
static constinit KnownModule* modules = nullptr;

Converter* findKnownModule(const char* conversion)
{
    const char* const list = listedLocaleFolders();
    CrtSemGuard guard(crtGlobal.locks.codeSets);
    for (const KnownModule* module = modules; module; module = module->next)
        if (strcmp(module->conversion, conversion) == 0 && strcmp(module->directories, list) == 0)
            return module->object;
    return nullptr;
}

void keepKnownModule(const char* conversion, Converter* object)
{
    // findKnownModule() takes the lock itself and releases it on return, so it is called before
    // the lock is taken here. A different object for the same names goes in front and is found
    // instead of the old one.
    if (findKnownModule(conversion) == object)
        return;
    OwnMemory memory;
    auto* const module = static_cast<KnownModule*>(malloc(sizeof(KnownModule)));
    char *const list = strdup(listedLocaleFolders()), *const name = strdup(conversion);
    if (!module || !list || !name) {
        free(module);
        free(list);
        free(name);
        return;
    }
    CrtSemGuard guard(crtGlobal.locks.codeSets);
    *module = {modules, object, list, name};
    modules = module;
}
