/*
 * Loads, counts, queries and frees modules, and keeps a list of records both for what the host's
 * loader has loaded and for files that hold resources alone. A name leads to a file, the host
 * opens it or its resources are read, and the resulting record gives the caller a handle. Calls
 * into the host's loader are made with modulesLock free, as the loader has a lock of its own and
 * may run module code that needs this one. Freeing therefore goes in three steps, under the lock,
 * in the host and under the lock again, and the last one checks what has changed meanwhile.
 */
#include "platform/kernel/files/drives.h"
#include "platform/kernel/programs/module.h"
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <dlfcn.h>
#include <fcntl.h>
#include <functional>
#include <sys/auxv.h>
#include <sys/stat.h>
#include <unistd.h>

Lock modulesLock;
static Module* modules;
// Raised before each use, so the first record gets 1 and 0 stays free to mean the program.
static ModuleHandle lastHandle;

static link_map* program() { return _r_debug.r_map; }

template <class Matches>
static Module* findWhere(Matches matches)
{
    Module* module = modules;
    while (module && !matches(*module))
        module = module->next;
    return module;
}

link_map* hostModuleAt(const void* address)
{
    Dl_info info;
    link_map* host = nullptr;
    dladdr1(address, &info, reinterpret_cast<void**>(&host), RTLD_DL_LINKMAP);
    return host;
}

// The host's record of a module that has gone may serve the next one.
static size_t identityOf(ElfW(Addr) base, const char* name)
{
    return base ^ std::hash<std::string_view>()(name);
}
static size_t identityOf(const link_map* host) { return identityOf(host->l_addr, host->l_name); }

// Expects the lock to be held. Null also when the path can't be resolved; no handle is used up
// then.
static Module* addModule(link_map* host, const char* path)
{
    auto* module = static_cast<Module*>(malloc(sizeof(Module)));
    char* ownPath = realpath(path, nullptr);
    if (!module || !ownPath) {
        free(module);
        free(ownPath);
        return nullptr;
    }
    *module = {++lastHandle, host, host ? identityOf(host) : 0, ownPath, 0, 0, nullptr, modules};
    modules = module;
    return module;
}

static Module* moduleOf(link_map* host)
{
    const size_t identity = identityOf(host);
    if (Module* known = findWhere([=](Module& module) { return module.identity == identity; }))
        return known;
    return addModule(host, host == program() ? "/proc/self/exe" : host->l_name);
}

Module* noteLoaded(link_map* host)
{
    Module* const module = moduleOf(host);
    if (module) {
        // The record may have been found by its identity and still hold the pointer of an earlier
        // load. The raised count tells a DosFreeModule that is under way that its copy is out of
        // date.
        module->host = host;
        ++module->loads;
    }
    return module;
}

Module* findModule(ModuleHandle handle)
{
    // The program gets its record when it is first asked for, so even handle 0 can give null when
    // there is no memory.
    return handle ? findWhere([=](Module& module) { return module.handle == handle; })
                  : moduleOf(program());
}

static void removeModule(Module& module)
{
    // Points to the link that leads to the module, so the head of the list needs no case of its
    // own. The module must be on the list, as nothing else ends the loop.
    Module** place = &modules;
    while (*place != &module)
        place = &(*place)->next;
    *place = module.next;
    freeTables(module.tables);
    free(module.path);
    free(&module);
}

static ModuleHandle handleOf(link_map* host, Module* (&find)(link_map*))
{
    Locked lock(modulesLock);
    const Module* module = find(host);
    return module ? module->handle : 0;
}

void attachLibrary(const void* addressInLibrary, LibraryEntry entry)
{
    link_map* const host = hostModuleAt(addressInLibrary);
    // The lock is free again when the entry runs, so the entry may call the functions here.
    if (entry(handleOf(host, noteLoaded), LIBRARY_ATTACH))
        return;
    fprintf(stderr, "%s could not start.\n", host->l_name);
    _exit(EXIT_FAILURE);
}

void detachLibrary(const void* addressInLibrary, LibraryEntry entry)
{
    // With noteLoaded, a detach during dlclose would raise the loads, and DosFreeModule would then
    // keep the record of a module that has gone.
    entry(handleOf(hostModuleAt(addressInLibrary), moduleOf), LIBRARY_DETACH);
}

static ReturnCode countUse(Module* module, ModuleHandle* handle)
{
    if (!module)
        return ERROR_NOT_ENOUGH_MEMORY;
    ++module->uses;
    *handle = module->handle;
    return NO_ERROR;
}

static ReturnCode loadResources(const char* path, ModuleHandle* handle)
{
    // Held from the search to the new record, so that two threads can't both add the same file.
    Locked lock(modulesLock);
    char* known = realpath(path, nullptr);
    Module* module =
        findWhere([=](Module& other) { return known && strcmp(other.path, known) == 0; });
    free(known);
    if (module)
        return countUse(module, handle);

    ResourceTable* table;
    ReturnCode code = readResourceFile(path, &table);
    if (code != NO_ERROR)
        return code;
    module = addModule(nullptr, path);
    if (module)
        module->tables = table;
    else
        freeTables(table);
    return countUse(module, handle);
}

static link_map* hostModuleOf(void* opened)
{
    link_map* host = nullptr;
    dlinfo(opened, RTLD_DI_LINKMAP, &host);
    return host;
}

static ReturnCode countHostModule(const HostModule& module, ModuleHandle* handle)
{
    link_map* const host = hostModuleOf(module.opened);
    Locked lock(modulesLock);
    return countUse(noteLoaded(host), handle);
}

ReturnCode DosLoadModule(char* fault, size_t faultSize, const char* name, ModuleHandle* handle)
{
    char path[PATH_LIMIT];
    bool isFound = findModuleFile(name, path, sizeof path);
    if (isFound && isResourceFile(path))
        return loadResources(path, handle);

    // The host searches only when no file was found: a damaged file is reported, not replaced by a
    // library of the same name.
    HostModule module = isFound ? openModuleFile(path) : openFromHost(name);
    if (module.opened)
        return countHostModule(module, handle);
    if (fault && faultSize)
        snprintf(fault, faultSize, "%s", module.fault ? module.fault : name);
    return module.fault ? ERROR_BAD_FORMAT : ERROR_FILE_NOT_FOUND;
}

bool hasMoreRightsThanUser() { return getauxval(AT_SECURE); }

static bool isTrusted(int file)
{
    // Asks the open file, not its path, which may lead elsewhere by now. In a program that runs
    // with a borrowed group, the effective user is still the one who started it, so that user's
    // files don't count there.
    struct stat status;
    return fstat(file, &status) == 0 &&
           (status.st_uid == 0 || (status.st_uid == geteuid() && !hasMoreRightsThanUser()));
}

ReturnCode loadTrustedModule(const char* name, ModuleHandle* handle)
{
    // With a drive's letter it could also be the name of a file in the current folder.
    char hostName[PATH_LIMIT], ownName[PATH_LIMIT], path[PATH_LIMIT];
    const bool isFound = translateName(HostText(name), hostName, sizeof hostName) == NO_ERROR &&
                         processText(hostName, ownName, sizeof ownName) < sizeof ownName &&
                         findModuleFile(ownName, path, sizeof path);
    // Without O_NONBLOCK, opening a pipe would wait for a writer.
    const int file = isFound ? open(path, O_RDONLY | O_CLOEXEC | O_NONBLOCK) : -1;
    if (file < 0)
        return ERROR_FILE_NOT_FOUND;
    ReturnCode code = ERROR_ACCESS_DENIED;
    if (isTrusted(file)) {
        const HostModule module = openModuleFile(path, file);
        code = module.opened ? countHostModule(module, handle) : ReturnCode{ERROR_BAD_FORMAT};
    }
    // Not earlier: the host may know the module by a name under /proc that leads through this
    // descriptor, and addModule resolves that name.
    close(file);
    return code;
}

static bool isLoaded(size_t identity)
{
    const auto isSame = [](dl_phdr_info* module, size_t, void* wanted) -> int {
        return identityOf(module->dlpi_addr, module->dlpi_name) == *static_cast<size_t*>(wanted);
    };
    // The walk stops at the first match and returns its 1, or 0 after the last module.
    return dl_iterate_phdr(isSame, &identity);
}

ReturnCode DosFreeModule(ModuleHandle handle)
{
    Module freed;
    {
        Locked lock(modulesLock);
        Module* module = findModule(handle);
        if (!handle || !module || !module->uses)
            return ERROR_INVALID_HANDLE;
        --module->uses;
        // A shallow copy: once the lock is free, another thread may remove the record, so its path
        // and tables must not be used.
        freed = *module;
    }
    // The host counts uses as well, and calls the module's end in here.
    if (freed.host)
        dlclose(freed.host);
    if (freed.host && isLoaded(freed.identity))
        return NO_ERROR;

    Locked lock(modulesLock);
    // Searched anew, as the record may be gone. If it was copied with loads 1 and another thread
    // has since loaded and freed the module, uses is 0 again but loads is 2, and the record is
    // left to that thread.
    Module* module = findModule(handle);
    if (module && !module->uses && module->loads == freed.loads)
        removeModule(*module);
    return NO_ERROR;
}

// Only what the module itself offers, not what the libraries that it uses do.
static void* ownSymbol(link_map* host, const char* name)
{
    void* address = dlsym(host, name);
    return address && hostModuleAt(address) == host ? address : nullptr;
}

static void* findOrdinal(const ModuleOrdinal* entry, uint32_t ordinal)
{
    // An entry without an address ends the table, and its null is then the answer.
    while (entry && entry->address && entry->ordinal != ordinal)
        ++entry;
    return entry ? entry->address : nullptr;
}

ReturnCode DosQueryProcAddr(ModuleHandle handle, uint32_t ordinal, const char* name, void** address)
{
    link_map* host;
    {
        Locked lock(modulesLock);
        Module* module = findModule(handle);
        if (!module)
            return ERROR_INVALID_HANDLE;
        host = module->host;
    }
    if (!host)
        return ERROR_PROCEDURE_NOT_FOUND;
    void* found;
    // An ordinal other than 0 goes before the name, which is then ignored.
    if (ordinal)
        found =
            findOrdinal(static_cast<ModuleOrdinal*>(ownSymbol(host, "moduleOrdinals")), ordinal);
    else
        found = name ? ownSymbol(host, name) : nullptr;
    if (!found)
        return ERROR_PROCEDURE_NOT_FOUND;
    *address = found;
    return NO_ERROR;
}

ReturnCode DosQueryProcType(ModuleHandle handle, uint32_t ordinal, const char* name, uint32_t* type)
{
    constexpr int ENTRY_32_BIT = 1; // of the two kinds that there once were
    void* address;
    ReturnCode code = DosQueryProcAddr(handle, ordinal, name, &address);
    if (code == NO_ERROR)
        *type = ENTRY_32_BIT;
    return code;
}

ReturnCode DosQueryModuleName(ModuleHandle handle, size_t size, char* name)
{
    Locked lock(modulesLock);
    Module* module = findModule(handle);
    if (!module)
        return ERROR_INVALID_HANDLE;
    return processText(module->path, name, size) < size ? NO_ERROR : ERROR_BUFFER_OVERFLOW;
}
