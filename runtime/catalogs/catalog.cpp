/*
 * Keeps an index of the messages in a catalog file and reads a text when it is asked for. After
 * open has made the object and the file handle, load must read the index in file order and sort it
 * by key, because text finds entries by binary search. Texts that were read stay in their entries
 * and belong to the catalog, so their pointers last until close frees everything, the object
 * included.
 */
#include "runtime/catalogs/catalog.hpp"
#include "platform/kernel/files.h"
#include "runtime/core/crtglobaldata.hpp"
#include <stdlib.h>
#include <string.h>

Catalog* Catalog::open(const char* path)
{
    auto* catalog = static_cast<Catalog*>(calloc(1, sizeof(Catalog)));
    if (!catalog)
        return nullptr;
    catalog->path = strdup(path);
    if (catalog->path && catalog->openFile())
        return catalog;
    catalog->release();
    return nullptr;
}

void Catalog::close()
{
    DosClose(file);
    release();
}

void Catalog::release()
{
    for (size_t i = 0; i < count; ++i)
        free(entries[i].text);
    free(entries);
    free(path);
    free(this);
}

bool Catalog::openFile()
{
    uint32_t action;
    process = crtGlobal.process->id;
    return DosOpen(path, &file, &action, FILE_NORMAL, OPEN_EXISTING,
                   ACCESS_READ | DENY_NONE | NOT_INHERITED) == NO_ERROR;
}

bool Catalog::read(void* data, size_t size) const
{
    size_t done = 0;
    // DosRead reports no error at the end of the file, so a short read shows only in done.
    return DosRead(file, data, size, &done) == NO_ERROR && done == size;
}

bool Catalog::load()
{
    CatalogHeader header;
    if (!read(&header, sizeof header) || header.magic != CatalogHeader::MAGIC)
        return false;
    for (int i = 0; i < header.setCount; ++i) {
        CatalogSet set;
        if (!read(&set, sizeof set) || set.number > header.highestSet || !loadSet(set))
            return false;
    }
    // An empty catalog has null entries, which qsort must not be given.
    if (count)
        qsort(entries, count, sizeof *entries, order);
    return true;
}

bool Catalog::loadSet(const CatalogSet& set)
{
    if (room - count < set.messageCount) {
        // Doubling alone would get nowhere from an empty start. With no room, 10 messages give 10
        // entries; 5 more then give 2 * 10 + 5 = 25.
        size_t more = room * 2 + set.messageCount;
        auto* larger = static_cast<Entry*>(realloc(entries, more * sizeof *entries));
        if (!larger)
            return false;
        entries = larger;
        room = more;
    }
    constexpr int AT_ONCE = 500;
    CatalogMessage messages[AT_ONCE];
    for (int left = set.messageCount; left > 0; left -= AT_ONCE) {
        int taken = left < AT_ONCE ? left : AT_ONCE;
        if (!read(messages, taken * sizeof *messages))
            return false;
        for (int i = 0; i < taken; ++i)
            entries[count++] = {keyOf(set.number, messages[i].number), messages[i], nullptr};
    }
    return true;
}

int Catalog::order(const void* one, const void* other)
{
    uint32_t a = static_cast<const Entry*>(one)->key, b = static_cast<const Entry*>(other)->key;
    // A difference of the unsigned keys could wrap when turned into an int and upset the order.
    return (a > b) - (a < b);
}

char* Catalog::text(int set, int number)
{
    if (set < 0 || set > 0xFFFF || number < 0 || number > 0xFFFF || !count)
        return nullptr;
    const Entry wanted = {keyOf(set, number), {}, nullptr};
    auto* entry = static_cast<Entry*>(bsearch(&wanted, entries, count, sizeof *entries, order));
    if (!entry || !entry->message.offset)
        return nullptr;
    // A failed read leaves this null, so the next call tries again.
    if (!entry->text)
        entry->text = readText(entry->message);
    return entry->text;
}

// A process made by a fork shares its parent's position in the file, so it opens the file again.
char* Catalog::readText(const CatalogMessage& message)
{
    if (process != crtGlobal.process->id && !openFile())
        return nullptr;
    // The byte after the text is read too and has to exist in the file; the terminator then
    // replaces it.
    const size_t size = message.length + 1;
    auto* text = static_cast<char*>(malloc(size));
    int64_t position;
    if (text && DosSetFilePtr(file, message.offset, SEEK_FROM_START, &position) == NO_ERROR &&
        read(text, size)) {
        text[message.length] = '\0';
        return text;
    }
    free(text);
    return nullptr;
}
