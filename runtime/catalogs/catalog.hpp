// An open message catalogue: where the texts lie in its file, and those that were asked for.
#pragma once
#include "runtime/catalogs/catalogfile.hpp"
#include <stddef.h>

class Catalog
{
public:
    static Catalog* open(const char* path); // null when there is no such file
    bool load();                            // false when it is no catalogue
    void close();                           // and frees it

    // Null without such a message. The text is read when it is first asked for.
    char* text(int set, int number);

private:
    struct Entry
    {
        uint32_t key; // set and number
        CatalogMessage message;
        char* text;
    };

    static uint32_t keyOf(int set, int number) { return uint32_t(set) << 16 | number; }
    static int order(const void* one, const void* other);
    bool openFile();
    bool read(void* data, size_t size) const;
    bool loadSet(const CatalogSet& set);
    char* readText(const CatalogMessage& message);
    void release();

    char* path;
    uint32_t file;
    uint32_t process; // whose file it is
    Entry* entries;
    size_t count, room;
};
