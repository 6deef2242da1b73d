// Files that live in the process's memory, found by name until they are removed.
#pragma once
#include "runtime/core/crtsem.hpp"
#include <stddef.h>

struct MemoryBlock
{
    enum : size_t { SIZE = 4088 };
    MemoryBlock* next;
    MemoryBlock* previous;
    size_t start; // its first byte's position in the file
    char data[SIZE];
};

// An offset of SIZE is the end of the block.
struct MemoryPlace
{
    MemoryBlock* block;
    size_t offset;
};

struct MemoryFile
{
    // Null without memory. The caller adds it to the list, or not, for one that nobody may find.
    static MemoryFile* make(const char* name);
    void destroy();

    MemoryPlace start() const { return {first, 0}; }
    MemoryPlace end() const { return {last, lastSize}; }
    size_t size() const { return positionOf(end()); }
    static size_t positionOf(MemoryPlace place) { return place.block->start + place.offset; }
    bool owns(const MemoryBlock* block) const;

    // Both move the place. Answers less than size at the end of the data, or without memory.
    size_t read(MemoryPlace& place, char* to, size_t size);
    size_t write(MemoryPlace& place, const char* from, size_t size);
    // False for a place behind the end, unless the file may grow and there is memory for it.
    bool find(size_t position, bool mayGrow, MemoryPlace& place);
    void clear();

    MemoryFile* newer; // the list of all that can be found
    MemoryFile* older;
    char* name;
    size_t uses; // streams that are open on it
    CrtSem lock; // for the data

private:
    bool addBlock();
    MemoryBlock* first;
    MemoryBlock* last;
    size_t lastSize; // bytes used in the last block
};

// The list; who asks or changes it owns the lock for file names.
MemoryFile* findMemoryFile(const char* name);
void addMemoryFile(MemoryFile* file);
void removeMemoryFile(MemoryFile* file); // from the list, and its memory
