/*
 * Keeps tables of resources for each module and finds entries in them by kind and number. Tables
 * come from arrays in a module, from a block in memory that is laid out like a resource file, or
 * from such a file itself. The first two go through enter, which adds them to their module's list
 * under modulesLock; readResourceFile hands its table to the caller instead. The binary search
 * needs each table sorted by kind, then by number.
 */
#include "platform/kernel/base/hosterrors.h"
#include "platform/kernel/base/wholefile.h"
#include "platform/kernel/programs/module.h"
#include "platform/kernel/resourcefile.h"
#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <fcntl.h>
#include <unistd.h>

static void append(Module& module, ResourceTable& table)
{
    ResourceTable** place = &module.tables;
    while (*place)
        place = &(*place)->next;
    *place = &table;
}

// Takes over the table: it ends up in the module's list or is freed. The module is noted as loaded
// even when the table is null.
static void enter(const void* addressInModule, ResourceTable* table)
{
    link_map* const host = hostModuleAt(addressInModule);
    Locked lock(modulesLock);
    Module* module = noteLoaded(host);
    if (module && table)
        append(*module, *table);
    else
        free(table);
}

void registerResources(const void* addressInModule, const Resource* resources, size_t count)
{
    auto* table = static_cast<ResourceTable*>(malloc(sizeof(ResourceTable)));
    if (table)
        *table = {resources, count, nullptr, {}};
    enter(addressInModule, table);
}

static bool comesBefore(const Resource& one, const Resource& other)
{
    return one.kind != other.kind ? one.kind < other.kind : one.number < other.number;
}

// New tables go to the end of the list, so of two equal entries the one registered first wins.
const Resource* findResource(ModuleHandle handle, ResourceKind kind, uint32_t number)
{
    const Resource wanted = {kind, number, nullptr, 0};
    Locked lock(modulesLock);
    Module* module = findModule(handle);
    for (ResourceTable* table = module ? module->tables : nullptr; table; table = table->next) {
        const Resource* end = table->resources + table->count;
        const Resource* found = std::lower_bound(table->resources, end, wanted, comesBefore);
        // lower_bound gives the first entry that doesn't come before the wanted one. With numbers
        // 1 and 3, a search for 2 stops at 3, and this test rejects it.
        if (found != end && !comesBefore(wanted, *found))
            return found;
    }
    return nullptr;
}

void freeTables(ResourceTable* table)
{
    while (table) {
        ResourceTable* next = table->next;
        freeWholeFile(table->file);
        // An entry array made by makeTable lies in the same block and goes with it.
        free(table);
        table = next;
    }
}

bool isResourceFile(const char* path)
{
    size_t length = strlen(path);
    return length > 4 && strcasecmp(path + length - 4, ".res") == 0;
}

// Null when an entry says that its data lies outside the file, or where numbers can't be read.
static ResourceTable* makeTable(const WholeFile& file)
{
    // The header and the count are read unchecked, so hasWholeDirectory must have accepted the
    // file first.
    auto* header = reinterpret_cast<const ResourceFileHeader*>(file.bytes);
    auto* entries = reinterpret_cast<const ResourceFileEntry*>(header + 1);
    size_t count = header->count;
    auto* table =
        static_cast<ResourceTable*>(malloc(sizeof(ResourceTable) + count * sizeof(Resource)));
    if (!table)
        return nullptr;

    auto* resources = reinterpret_cast<Resource*>(table + 1);
    *table = {resources, count, nullptr, file};
    for (size_t i = 0; i < count; ++i) {
        const ResourceFileEntry& entry = entries[i];
        // The offset is compared first, so that the subtraction can't wrap. In a file of 100
        // bytes, offset 96 leaves 4, and an entry of size 8 is refused.
        if (entry.offset % RESOURCE_ALIGNMENT || entry.offset > file.size ||
            entry.size > file.size - entry.offset) {
            free(table);
            return nullptr;
        }
        // The data isn't copied, so the file's bytes must live as long as the table.
        resources[i] = {ResourceKind(entry.kind), entry.number, file.bytes + entry.offset,
                        entry.size};
    }
    return table;
}

static bool hasWholeDirectory(const WholeFile& file)
{
    if (!file.bytes || file.size < sizeof(ResourceFileHeader))
        return false;
    auto* header = reinterpret_cast<const ResourceFileHeader*>(file.bytes);
    // Dividing the room avoids a product that could overflow. A file of 60 bytes has (60 - 16) /
    // 16 = 2 whole entries, so a count of 3 is refused.
    size_t room = (file.size - sizeof *header) / sizeof(ResourceFileEntry);
    return header->magic == RESOURCE_FILE_MAGIC && header->version == RESOURCE_FILE_VERSION &&
           header->count <= room;
}

void registerResourceBlock(const void* block, size_t size)
{
    const WholeFile whole = {static_cast<char*>(const_cast<void*>(block)), size};
    ResourceTable* table = hasWholeDirectory(whole) ? makeTable(whole) : nullptr;
    if (table)
        table->file = {}; // the module's, not ours to free
    enter(block, table);
}

ReturnCode readResourceFile(const char* path, ResourceTable** table)
{
    constexpr size_t LARGEST_FILE = 1 << 30;
    int handle = open(path, O_RDONLY | O_CLOEXEC);
    if (handle < 0)
        return lastHostError();
    WholeFile file = readWholeFile(handle, LARGEST_FILE);
    close(handle);

    *table = hasWholeDirectory(file) ? makeTable(file) : nullptr;
    // makeTable leaves the bytes alone when it fails; after success they belong to the table, and
    // freeTables releases them.
    if (!*table)
        freeWholeFile(file);
    return *table ? NO_ERROR : ERROR_BAD_FORMAT;
}
