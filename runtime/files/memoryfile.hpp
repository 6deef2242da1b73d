// Files that live in the process's memory, found by name until they are removed.
#pragma once
#include "runtime/core/crtsem.hpp"
#include <stddef.h>

struct MemoryFile
{
    // Null without memory. The caller adds it to the list, or not, for one that nobody may find.
    static MemoryFile* make(const char* name);
    void destroy();

    // Both move the position. Answers less than size at the end of the data, or without memory.
    size_t read(size_t& position, char* to, size_t size) const;
    size_t write(size_t& position, const char* from, size_t size);
    // Up to there the file is filled with zeros. False without memory.
    bool growTo(size_t newSize);
    void clear();

    size_t size;
    MemoryFile* newer; // the list of all that can be found
    MemoryFile* older;
    char* name;
    size_t uses; // streams that are open on it
    CrtSem lock; // for the data

private:
    static constexpr size_t BLOCK_SIZE = 4088;
    bool addBlock();
    char** blocks;
    size_t blockCount;
    size_t blockLimit; // for which the table has room
};

// The list; who asks or changes it owns the lock for file names.
MemoryFile* findMemoryFile(const char* name);
void addMemoryFile(MemoryFile* file);
void removeMemoryFile(MemoryFile* file); // from the list, and its memory
